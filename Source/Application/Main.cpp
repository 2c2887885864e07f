/*
 * Runs the program from the command line to the exit code. It starts the application, reads the
 * arguments once that has succeeded, picks the project and hands over to the window loop; Shutdown
 * follows in both cases.
 */
#include "Application/Lumivex.h"
#include "Application/Resources/EmbeddedResources.h"
#include "Platform/LeakCheck.h"

#include <filesystem>
#include <string_view>

/// Lumivex [-applicationDirectory FOLDER] [-mru] [-new] [PROJECT]
/// With -new the project opens without its name, so that saving leaves the file alone.
int main(int argumentCount, char** arguments) {
    using Core::Types::String;
    // Must precede the application, whose constructor looks up its texts in this table.
    Core::Resources::SetTable(EmbeddedResources);
    Application::Lumivex application;
    int exitCode = 1;
    if (application.Startup(argumentCount, arguments)) {
        String project;
        bool usesMostRecent = false;
        for (int i = 1; i < argumentCount; ++i) {
            std::string_view argument = arguments[i];
            if (argument == "-applicationDirectory" && i + 1 < argumentCount) {
                // The increment skips the folder, which would otherwise be taken for the project.
                application.SetApplicationDirectory(String::FromNative(arguments[++i]));
            } else if (argument == "-mru") {
                usesMostRecent = true;
            } else if (argument == "-new") {
                application.SetOpensCopy();
            } else if (argument == "-genDat") {
                // Old shortcuts have it. It does nothing.
            } else if (!argument.empty()) {
                // With an error code, absolute reports a failure there instead of throwing; the
                // argument is then used as typed. The last project given wins.
                std::error_code error;
                std::filesystem::path path = std::filesystem::absolute(argument, error);
                project = String::FromNative(error ? std::string(argument) : path.native());
            }
        }
        // A project on the command line beats -mru.
        if (project.IsNull() && usesMostRecent && !application.GetMostRecentProject().IsEmpty()) {
            project = application.GetMostRecentProject();
        }
        application.Start(0, project);
        exitCode = application.Run();
    }
    application.Shutdown();
    CheckForLeaks();
    return exitCode;
}
