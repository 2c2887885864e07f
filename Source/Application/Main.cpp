#include <cstdio>

int main() {
    std::puts("Lumivex " LUMIVEX_VERSION);
    return 0;
}
