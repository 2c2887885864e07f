/*
 * Reads the sources as plain text and checks which files include which. The first test holds
 * direct includes against the layers that CMakeLists.txt declares, and the second follows includes
 * through any number of headers to find folders that depend on each other. Both share one map from
 * each file's path to the names it includes in quotes.
 */
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>
#include <sstream>

namespace {

using Names = std::set<std::string>;

std::string ReadFile(const std::filesystem::path& path) {
    std::ifstream stream(path);
    return std::string(std::istreambuf_iterator<char>(stream), {});
}

/// What each file below Source includes of the others there.
const std::map<std::string, Names>& GetIncludes() {
    // Built at the first call and kept, so the tree is read once for both tests and all the
    // lookups in AddAll.
    static const auto includes = [] {
        std::map<std::string, Names> result;
        const std::regex include("#include \"([^\"]+)\"");
        for (const auto& entry : std::filesystem::recursive_directory_iterator(LUMIVEX_SOURCE)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
            const std::string text = ReadFile(entry.path());
            Names& names = result[std::filesystem::relative(entry.path(), LUMIVEX_SOURCE)];
            for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found) {
                names.insert((*found)[1]);
            }
        }
        return result;
    }();
    return includes;
}

void AddAll(const std::string& file, Names& reached) {
    auto at = GetIncludes().find(file);
    if (at == GetIncludes().end()) return;
    for (const std::string& included : at->second) {
        // Going on only with names that are new ends the walk in a circle: if a.h and b.h include
        // each other, starting at a.h adds b.h, then a.h, and stops when b.h turns up again.
        if (reached.insert(included).second) AddAll(included, reached);
    }
}

} // namespace

/// The linker finds only what is called, and the program has all layers.
TEST(IncludesTest, LeadToTheSameLayerOrOneBelow) {
    std::map<std::string, std::string> layers; // by their folders
    std::map<std::string, Names> below;
    const std::string text = ReadFile(LUMIVEX_SOURCE "/../CMakeLists.txt");
    const std::regex layer("add_layer\\((\\w+)\\s+FOLDER (\\S+)\\s+([^)]*)\\)");
    for (std::sregex_iterator found(text.begin(), text.end(), layer), end; found != end; ++found) {
        const std::string name = (*found)[1];
        layers[(*found)[2].str() + "/"] = name;
        Names& reached = below[name] = {name};
        std::istringstream links((*found)[3]);
        for (std::string link; links >> link;) {
            // Takes over everything the linked layer reaches: if B links A and C links B, C ends
            // up with C, B and A. This relies on a layer being declared after those it links, as
            // unknown words are skipped.
            if (below.contains(link)) reached.insert(below[link].begin(), below[link].end());
        }
    }
    // Fails if the pattern no longer fits the build file, which would leave nothing to compare
    // with.
    ASSERT_GT(layers.size(), 10u);
    auto getLayer = [&](const std::string& file) {
        std::string nearest;
        for (const auto& [folder, name] : layers) {
            // The longest folder wins, so a layer for Model/Base/ takes precedence over one for
            // Model/.
            if (file.starts_with(folder) && folder.size() > nearest.size()) nearest = folder;
        }
        return nearest.empty() ? nearest : layers[nearest];
    };
    for (const auto& [file, includes] : GetIncludes()) {
        // A file outside all layers gets an empty set, so whatever it includes in quotes is
        // reported.
        const Names& allowed = below[getLayer(file)];
        for (const std::string& include : includes) {
            EXPECT_TRUE(allowed.contains(getLayer(include))) << file << " includes " << include;
        }
    }
}

TEST(IncludesTest, HeadersOfTwoRoomsDoNotIncludeEachOther) {
    for (const std::string divided : {"Model/Base/", "UI/Gx/", "UI/Support/"}) {
        auto getRoom = [&](const std::string& file) {
            // The room is the first folder below the divided one: UI/Support/Cells/StreamCell.h is
            // in UI/Support/Cells. Files directly in the divided folder have none.
            const size_t end = file.find('/', divided.size());
            return file.starts_with(divided) && end != file.npos ? file.substr(0, end) : std::string();
        };
        std::map<std::pair<std::string, std::string>, std::string> ways; // from room to room, with an example
        for (const auto& [file, includes] : GetIncludes()) {
            const std::string from = getRoom(file);
            if (from.empty() || !file.ends_with(".h")) continue;
            Names reached;
            AddAll(file, reached);
            for (const std::string& include : reached) {
                const std::string to = getRoom(include);
                if (!to.empty() && to != from) ways.emplace(std::pair(from, to), file + " leads to " + include);
            }
        }
        // Without any way between rooms the check below would pass for nothing, for instance after
        // a folder was renamed.
        EXPECT_FALSE(ways.empty()) << divided;
        for (const auto& [way, example] : ways) {
            // The message is put together only on failure, when back does point to an entry.
            auto back = ways.find({way.second, way.first});
            EXPECT_TRUE(back == ways.end()) << example << ", and " << back->second;
        }
    }
}
