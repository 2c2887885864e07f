// Makes the examples: ExampleMaker stage|rig|library FILE

#include "Library/ArchiveWriter.h"
#include "Library/ExampleFixtures.h"
#include "Library/ExampleRig.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Stage.h"

#include <cstdio>
#include <string_view>

using Core::Types::String;

namespace {

// Adds the fixtures, then the accessory symbols; path is used only by the final Save, whose result
// is returned.
bool SaveLibrary(const String& path) {
    Library::ArchiveWriter writer;
    for (const auto& fixture : Library::ExampleFixtures::MakeAll(nullptr)) writer.AddItem(*fixture);
    for (const auto& symbol : Library::ExampleFixtures::MakeAccessorySymbols()) writer.AddItem(*symbol);
    return writer.Save(path);
}

} // namespace

int main(int argumentCount, char** arguments) {
    // With any other count, what and path stay empty, no name matches and arguments[2] is not
    // read, so control falls through to the usage text.
    const std::string_view what = argumentCount == 3 ? arguments[1] : "";
    const String path = String::FromNative(what.empty() ? "" : arguments[2]);
    // The negation turns success into exit code 0 and failure into 1; wrong usage gives 2.
    if (what == "stage") return !Model::Base::ProjectFile::Save(*MakeStage(), path);
    if (what == "rig") return !Model::Base::ProjectFile::Save(*Library::MakeExampleRig(), path);
    if (what == "library") return !SaveLibrary(path);
    std::fputs("ExampleMaker stage|rig|library FILE\n", stderr);
    return 2;
}
