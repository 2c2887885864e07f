#include "Platform/LeakCheck.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <sys/stat.h>

#ifdef __SANITIZE_THREAD__
// These libraries were built without the sanitizer, which can't see how they lock: the software renderer, by both its
// names, the decoders of films and the toolkit.
extern "C" const char* __tsan_default_suppressions() {
    return "race:swrast_dri.so\nrace:libgallium\nmutex:libgallium\nrace:libavutil.so\nrace:libavcodec.so\n"
           "race:^QEvent::type\n"
           "called_from_lib:libQt6Core.so.6\ncalled_from_lib:libQt6Gui.so.6\ncalled_from_lib:libQt6Widgets.so.6\n";
}
#endif

/// Settings, logs and caches of a test go to a folder of its own, and windows to no display.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    setenv("QT_QPA_PLATFORM", "offscreen", false);
    // The driver would still write into the folder, on threads of its own, while the program ends.
    setenv("MESA_SHADER_CACHE_DISABLE", "true", false);

    umask(077); // Qt wants a runtime folder of its own
    std::string home = (std::filesystem::temp_directory_path() / "lumivex-test-XXXXXX").string();
    if (!mkdtemp(home.data())) return 1;
    for (const char* name : {"CONFIG_HOME", "CONFIG_DIRS", "DATA_HOME", "STATE_HOME", "CACHE_HOME", "RUNTIME_DIR"}) {
        std::string folder = home + "/" + name;
        std::filesystem::create_directory(folder);
        setenv((std::string("XDG_") + name).c_str(), folder.c_str(), true);
    }
    int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(home, ignored);
    CheckForLeaks();
    return result;
}
