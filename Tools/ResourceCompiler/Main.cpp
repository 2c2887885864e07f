// Makes the table of named blocks that is linked into the program: ResourceCompiler FOLDER OUTPUT.
// FOLDER/Manifest says what goes in and how its lines are written. OUTPUT receives Resources.S, Resources.pack, and
// Resources.d with the names of all files that were read.

#include "Core/Imaging/Image.h"
#include "ShaderSource.h"
#include "UI/Gx/Drawing/ShaderPack.h"

#include <atomic>
#include <sstream>
#include <thread>
#include <zlib.h>

namespace fs = std::filesystem;

namespace {

// One entry of the table. ReadManifest fills words, variant and name before the threads start;
// then one thread fills data, files and problem. An empty problem means success.
struct Resource {
    std::string name;
    std::string data;
    std::vector<fs::path> files;
    std::string problem;

    std::vector<std::string> words;   // of its line in the manifest
    std::vector<std::string> variant; // the define taken from each A|B
};

// Set before the threads start and only read by them, so they need no lock.
fs::path folder, output;
std::vector<fs::path> iconLists;

/// Where the work on a resource is kept for the next build.
fs::path GetKeptFile(const Resource& resource) {
    // A name may contain folders, which are created here. Two resources of the same name would
    // share this file, so names have to be unique.
    fs::path path = output / "Kept" / resource.name;
    fs::create_directories(path.parent_path());
    return path;
}

/// A count of 32 bits, then the text, both deflated.
std::string Deflate(const std::string& text) {
    // Counts the text alone, without these four bytes. As the count is deflated too, a reader has
    // to inflate the beginning to learn the size.
    uint32_t count = uint32_t(text.size());
    std::string whole(reinterpret_cast<const char*>(&count), sizeof count);
    whole += text;
    // compressBound gives the largest size possible, so the buffer suffices. compress2 replaces
    // size by the real one, to which the string is then cut.
    uLongf size = compressBound(whole.size());
    std::string deflated(size, 0);
    compress2(reinterpret_cast<Bytef*>(deflated.data()), &size, reinterpret_cast<const Bytef*>(whole.data()),
              whole.size(), Z_BEST_COMPRESSION);
    deflated.resize(size);
    return deflated;
}

/// NAME [FILE.glsl] [DEFINE...]
void CompileShader(Resource& resource) {
    const std::string& program = resource.words[1];
    // By default the file has the name of the program without its last two letters: "LampVS" comes
    // from "Lamp.glsl". ReadManifest lets through only names longer than that.
    std::string file = program.substr(0, program.size() - 2) + ".glsl";
    // The defines chosen for this variant come first, then those written plainly on the line.
    std::vector<std::string> defines = resource.variant;
    for (size_t i = 2; i < resource.words.size(); ++i) {
        const std::string& word = resource.words[i];
        if (word.ends_with(".glsl")) {
            file = word;
        } else {
            defines.push_back(word);
        }
    }
    ShaderSource source(folder / "Shaders", program.ends_with("VS"));
    // Check runs only if loading succeeded, and data stays empty if either fails. The files and
    // the problem are taken over in both cases.
    if (source.Load(file, defines) && source.Check(GetKeptFile(resource))) {
        resource.data = Deflate(source.GetText());
    }
    resource.files = source.GetFiles();
    resource.problem = source.GetProblem();
}

/// Pixels without a colour of their own take that of their neighbours, white mostly. Drawn between pixels, an icon
/// would have a dark rim otherwise.
bool SpreadColors(const fs::path& picture) {
    using namespace Core;
    auto path = Types::String::FromNative(picture.string());
    Types::Ref<Imaging::Image> image = Imaging::Image::LoadFromFile(path, true, false);
    if (!image) return false;
    uint32_t width = image->GetWidth(), height = image->GetHeight();
    // Neighbours are read from this copy. Read from the image itself, a colour just spread could
    // be carried on, and the result would depend on the order of the pixels.
    std::vector<Types::Color> before(image->GetPixels().begin(), image->GetPixels().end());
    for (uint32_t i = 0; i < before.size(); ++i) {
        if (before[i].alpha) continue;
        // White stays if no neighbour is visible. Alpha remains 0, so the drawing keeps its
        // outline.
        Types::Color& color = image->GetPixels()[i] = {255, 255, 255, 0};
        uint32_t left = i % width, top = i / width;
        // Unsigned numbers would wrap around below 0, so at the border nothing is subtracted. In a
        // picture 24 high, row 0 looks at rows 0 and 1, and row 23 at 22 and 23.
        for (uint32_t y = top - (top > 0); y <= std::min(top + 1, height - 1); ++y) {
            for (uint32_t x = left - (left > 0); x <= std::min(left + 1, width - 1); ++x) {
                const Types::Color& neighbor = before[y * width + x];
                // If several neighbours are visible, the last one in reading order wins.
                if (neighbor.alpha) color = {neighbor.red, neighbor.green, neighbor.blue, 0};
            }
        }
    }
    return image->SaveToFile(path);
}

/// NAME FILE.svg WIDTH HEIGHT
void DrawIcon(Resource& resource) {
    const std::vector<std::string>& words = resource.words;
    fs::path source = folder / words[2], picture = GetKeptFile(resource);
    resource.files = {source};
    std::error_code missing;
    // With an error code, a picture that doesn't exist yet sets a flag instead of throwing, and is
    // then drawn.
    auto drawn = fs::last_write_time(picture, missing);
    // The picture must be strictly newer than its source; with equal times it is drawn again.
    bool isCurrent = !missing && drawn > fs::last_write_time(source, missing);
    std::string messages;
    // A current picture skips both steps. Otherwise the colours are spread only after the drawing
    // succeeded, and a failure of either becomes the problem.
    if (isCurrent || (Run({"rsvg-convert", "-w", words[3], "-h", words[4], "-o", picture, source}, messages) &&
                      SpreadColors(picture))) {
        resource.data = ReadFile(picture);
    } else {
        resource.problem = source.string() + ": error: " + messages + "\n";
    }
}

/// Writes each icon's drawing next to its finished picture.
bool AddIcons(std::vector<Resource>& resources, const std::string& file) {
    // A line reads NAME SIZE|PATH|DOTS. PATH is the data of an SVG path in a square of 24 units,
    // and DOTS, which may be missing, are circles.
    std::istringstream lines(ReadFile(folder / file));
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        if (line.empty() || line[0] == '#') continue;
        std::istringstream parts(line);
        std::string name, size, path, dots;
        if (!(parts >> name) || !std::getline(parts >> std::ws, size, '|') || !std::getline(parts, path, '|')) {
            fprintf(stderr, "%s:%d: error: not an icon\n", (folder / file).c_str(), number);
            return false;
        }
        std::getline(parts, dots);
        // A leading "=" means an area to fill instead of a line to stroke. As a number isFilled is
        // 1, so substr below skips just that sign.
        bool isFilled = path.starts_with('=');
        std::string drawing = "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 24 24\" fill=\"none\" "
                              "stroke=\"#fff\" stroke-width=\"2\" stroke-linecap=\"round\" stroke-linejoin=\"round\">"
                              "<path d=\"" +
                              path.substr(isFilled) + (isFilled ? "\" fill=\"#fff\" stroke=\"none\"/>" : "\"/>");
        std::istringstream circles(dots);
        // Dots are "X Y RADIUS" separated by semicolons: "12 5 1.5;12 19 1.5" makes two circles.
        for (std::string dot; std::getline(circles, dot, ';');) {
            std::string x, y, radius;
            std::istringstream(dot) >> x >> y >> radius;
            drawing += "<circle cx=\"" + x + "\" cy=\"" + y + "\" r=\"" + radius + "\" fill=\"#fff\" stroke=\"none\"/>";
        }
        Resource resource;
        resource.name = name + ".png";
        fs::path source = GetKeptFile(resource) += ".svg";
        if (!WriteFile(source, drawing + "</svg>\n")) return false;
        // The same words that an "icon" line of the manifest would give, with one size for both
        // sides, so DrawIcon handles both. DrawIcon puts FOLDER before the path, which an absolute
        // path overrides; OUTPUT should therefore be absolute when there are icon lists.
        resource.words = {"icon", resource.name, source, size, size};
        resources.push_back(resource);
    }
    return true;
}

/// NAME FILE
void CopyFile(Resource& resource) {
    fs::path source = folder / resource.words[2];
    resource.files = {source};
    resource.data = ReadFile(source);
    // An empty file is allowed, so empty data doesn't tell that the file is missing.
    if (!fs::exists(source)) resource.problem = source.string() + ": error: there is no such file\n";
}

void Make(Resource& resource) {
    const std::string& kind = resource.words[0];
    // Whatever is neither shader nor icon is copied. ReadManifest has already refused unknown
    // kinds.
    kind == "shader" ? CompileShader(resource) : kind == "icon" ? DrawIcon(resource) : CopyFile(resource);
}

/// Adds one resource for each way to take one define out of every "A|B".
void AddVariants(std::vector<Resource>& resources, Resource& resource, const std::vector<std::string>& choices) {
    // The length of variant is the depth of the recursion. Choices "A|B" and "C|D" give A C, A D,
    // B C and B D; without choices the resource is added once.
    if (resource.variant.size() < choices.size()) {
        std::istringstream alternatives(choices[resource.variant.size()]);
        for (std::string define; std::getline(alternatives, define, '|');) {
            resource.variant.push_back(define);
            AddVariants(resources, resource, choices);
            // Takes the define back before the next alternative, since all levels work on the same
            // resource.
            resource.variant.pop_back();
        }
        return;
    }
    // The pointers lead into resource.variant, which doesn't change until the name is made.
    std::vector<const char*> defines;
    for (const std::string& define : resource.variant) defines.push_back(define.c_str());
    resource.name =
        UI::Gx::GetShaderResourceName(resource.words[1], choices.empty() ? nullptr : defines.data(), defines.size());
    resources.push_back(resource);
}

bool ReadManifest(std::vector<Resource>& resources) {
    fs::path path = folder / "Manifest";
    std::istringstream lines(ReadFile(path));
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        Resource resource;
        std::vector<std::string> choices;
        // Everything from "#" on is a comment. Without one, find returns npos and the whole line
        // stays.
        std::istringstream words(line.substr(0, line.find('#')));
        for (std::string word; words >> word;) {
            (word.find('|') == word.npos ? resource.words : choices).push_back(word);
        }
        // Words with "|" went to choices and aren't counted here, so they don't upset the checks
        // of length below.
        size_t count = resource.words.size();
        if (count == 0) continue;
        const std::string& kind = resource.words[0];
        if (kind == "shader" && count >= 2 && resource.words[1].size() > 2) {
            AddVariants(resources, resource, choices);
        } else if (kind == "icons" && count == 2) {
            if (!AddIcons(resources, resource.words[1])) return false;
            // The list itself belongs to no resource, so it is remembered for WriteTable, which
            // makes it a dependency.
            iconLists.push_back(folder / resource.words[1]);
        } else if ((kind == "icon" && count == 5) || (kind == "file" && count == 3)) {
            resource.name = resource.words[1];
            resources.push_back(resource);
        } else {
            fprintf(stderr, "%s:%d: error: not a line of this file\n", path.c_str(), number);
            return false;
        }
    }
    return true;
}

void MakeAll(std::vector<Resource>& resources) {
    std::atomic<size_t> next = 0;
    auto work = [&] {
        // The atomic counter hands each index to one thread, so no two work on the same resource.
        // The vector must not grow meanwhile.
        for (size_t i; (i = next++) < resources.size();) Make(resources[i]);
    };
    std::vector<std::jthread> threads;
    // hardware_concurrency may return 0, so at least one thread is started. The threads are
    // declared last and thus destroyed first, and std::jthread joins then: next and work outlive
    // them, and all resources are finished on return.
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency() / 2, 1u); ++i) threads.emplace_back(work);
}

bool WriteTable(const std::vector<Resource>& resources) {
    std::string pack, names, table, dependencies = (output / "Resources.S").string() + ":";
    // A set, because many resources can read the same file, and each is to be listed once.
    std::set<fs::path> files(iconLists.begin(), iconLists.end());
    files.insert(folder / "Manifest");
    for (size_t i = 0; i < resources.size(); ++i) {
        const Resource& resource = resources[i];
        std::string number = std::to_string(i);
        names += "name" + number + ": .asciz \"" + resource.name + "\"\n";
        // A row is three numbers of 8 bytes: the address of the name, the size and the address of
        // the data. The offset is read before the data is appended.
        table += ".quad name" + number + ", " + std::to_string(resource.data.size()) + ", pack + " +
                 std::to_string(pack.size()) + "\n";
        pack += resource.data;
        // Rounds up to a multiple of 16, so 20 becomes 32. As the pack itself is aligned to 16,
        // each block is too. The size in the table stays without the padding.
        pack.resize((pack.size() + 15) / 16 * 16);
        files.insert(resource.files.begin(), resource.files.end());
    }
    for (const fs::path& file : files) dependencies += " \\\n " + file.string();
    // The table holds addresses that may be adjusted at loading, so it lies in .data.rel.ro
    // instead of .rodata. A row of zeros marks its end.
    std::string assembly = ".section .rodata\n.balign 16\npack: .incbin \"" + (output / "Resources.pack").string() +
                           "\"\n" + names + ".section .data.rel.ro, \"aw\"\n.balign 8\n" +
                           ".global EmbeddedResources\nEmbeddedResources:\n" + table + ".quad 0, 0, 0\n" +
                           ".section .note.GNU-stack, \"\", %progbits\n";
    return WriteFile(output / "Resources.pack", pack) && WriteFile(output / "Resources.S", assembly) &&
           WriteFile(output / "Resources.d", dependencies + "\n");
}

} // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 3) return 2;
    folder = arguments[1];
    output = arguments[2];
    fs::create_directories(output);

    std::vector<Resource> resources;
    if (!ReadManifest(resources)) return 1;
    MakeAll(resources);
    // Variants of a shader often fail with the same message, which the set prints once. Successful
    // resources put in an empty text, which is taken out again.
    std::set<std::string> problems;
    for (const Resource& resource : resources) problems.insert(resource.problem);
    problems.erase("");
    for (const std::string& problem : problems) fputs(problem.c_str(), stderr);
    // The table is written only if nothing failed, so a failed run leaves the output files of the
    // last build as they were.
    return problems.empty() && WriteTable(resources) ? 0 : 1;
}
