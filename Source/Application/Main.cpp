#include "Core/EventManager.h"
#include "Core/Log.h"
#include "Core/Networking/Network.h"
#include "Core/Process.h"

using namespace Core;

int main() {
    Process process;
    Logger::SetFile(u"/dev/stderr"_s);
    Logger::SetEnabled(true);
    if (!Networking::Network::Startup() || !EventManager::Create(u"Application"_s)) return 1;
    Log(LogLevel::Information, u"Application"_s, u"Lumivex "_s + Types::String::FromLatin1(LUMIVEX_VERSION));
    return 0;
}
