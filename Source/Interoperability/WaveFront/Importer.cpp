/*
 * Reads a model line by line and hands its lines, triangles and quads to a conveyor as it meets
 * them. ParseLines drives both models and material libraries: it cuts each line into tokens and
 * passes them to a handler. Positions, normals and texture coordinates gather in lists, to which
 * later faces and lines refer by numbers. A library is read in the middle of the model, at the
 * statement that names it, so that its materials are there for what follows.
 */
#include "Interoperability/WaveFront/Importer.h"

#include "Core/IO/File.h"
#include "Core/Resources.h"
#include "External/EarcutHelper.h"
#include "Platform/Clock.h"

#include <charconv>
#include <filesystem>
#include <limits>

namespace Interoperability::WaveFront {

using namespace Core;
using Types::String;
using Types::Composite::Vector2f;
using Types::Composite::Vector3f;

// --- texts and numbers ---

namespace {

constexpr std::u16string_view Blanks = u" \t";

/// At blanks, which names between double quotes may contain.
void Split(std::u16string_view line, std::vector<std::u16string_view>& tokens) {
    tokens.clear();
    for (size_t at = 0; (at = line.find_first_not_of(Blanks, at)) < line.size();) {
        bool isQuoted = line[at] == u'"';
        at += isQuoted;
        size_t end = std::min(isQuoted ? line.find(u'"', at) : line.find_first_of(Blanks, at), line.size());
        tokens.push_back(line.substr(at, end - at));
        at = end + isQuoted;
    }
}

/// Many programs write names with blanks in them, but no quotes.
void JoinName(std::vector<std::u16string_view>& tokens) {
    constexpr std::u16string_view Naming[] = {u"mtllib", u"newmtl", u"usemtl", u"map_Kd"};
    if (tokens.size() < 3 || std::ranges::find(Naming, tokens[0]) == std::end(Naming)) return;
    if (tokens[1].starts_with(u'-')) return; // options of a picture
    // Both tokens are views of the same line, so one view can span from the first to the last,
    // with the blanks between them: usemtl Dark Oak gives the name Dark Oak.
    tokens[1] = {tokens[1].data(), tokens.back().data() + tokens.back().size()};
    tokens.resize(2);
}

/// Up to the first character that belongs to no number; 0 when there is none.
template<class T>
T ParseNumber(std::u16string_view token) {
    if (token.starts_with(u'+')) token.remove_prefix(1);
    char text[64];
    size_t length = std::min(token.size(), sizeof text);
    std::transform(token.begin(), token.begin() + length, text,
                   [](char16_t unit) { return unit < 128 ? char(unit) : '?'; });
    T value = 0;
    // Without a number, or with one too large for T, from_chars leaves the value alone and 0
    // stays. As an index, 0 is then refused by Find.
    std::from_chars(text, text + length, value);
    return value;
}

/// The numbers behind the keyword. False when there are fewer, or one that isn't finite.
bool ParseNumbers(const std::vector<std::u16string_view>& tokens, std::span<float> numbers) {
    if (tokens.size() <= numbers.size()) return false;
    for (size_t i = 0; i < numbers.size(); ++i) {
        double number = ParseNumber<double>(tokens[i + 1]);
        // Written so that NaN fails too, since from_chars accepts nan and inf. 1e39 fits a double
        // but not a float, and is refused as well.
        if (!(std::abs(number) <= std::numeric_limits<float>::max())) return false;
        numbers[i] = float(number);
    }
    return true;
}

// Numbers in the file count from 1. Null for 0, for negative ones and for those beyond what has
// been read so far.
template<class T>
const T* Find(const std::vector<T>& items, int32_t number) {
    return number >= 1 && size_t(number) <= items.size() ? &items[number - 1] : nullptr;
}

} // namespace

void Importer::ReportLine(const char16_t* problem) {
    Report(Severity::Error, String::FromWide(problem) + u" statement on line " + String::FromInteger(line_) + u".");
}

template<class F>
bool Importer::ParseLines(IO::StreamReader& reader, F&& parse) {
    Tokens tokens;
    uint32_t progress = Platform::GetMilliseconds();
    for (line_ = 1; reader.GetRemaining() && !reader.HasError(); ++line_) {
        if (IsCancelled()) return false;
        // The tokens point into this string, so a handler must copy what it wants to keep.
        String line = reader.ReadUtf8Line();
        Split(line.View(), tokens);
        JoinName(tokens);
        if (!tokens.empty()) parse(tokens, line.View());
        if (line_ % 1000 == 0 && Platform::GetMilliseconds() - progress > 1000) {
            ReportProgress();
            progress = Platform::GetMilliseconds();
        }
    }
    return true;
}

// --- models ---

bool Importer::LoadModel(const String& name, ImportConveyor& conveyor) {
    Report(Severity::Information, u"Loading model file '"_s + name + u"'..");
    const Resources::Entry* entry = Resources::FindByName(name);
    if (!entry) {
        Report(Severity::Error, u"Failed to locate resource '"_s + name + u"'.");
        return false;
    }
    IO::MemoryStreamReader reader(entry->AsBytes());
    bool isComplete = ParseModel(SourceKind::ResourcePack, reader, IO::File::GetDirectory(name), conveyor);
    ReportProgress();
    return isComplete;
}

// Nothing from an earlier call is cleared: the numbers in a second model would lead to the
// vertices of the first, so each model takes an importer of its own.
bool Importer::ParseModel(SourceKind source, IO::StreamReader& reader, const String& directory,
                          ImportConveyor& conveyor) {
    source_ = source;
    directory_ = directory;
    bool isComplete = ParseLines(
        reader, [&](const Tokens& tokens, std::u16string_view line) { ParseModelStatement(tokens, line, conveyor); });
    // Comes after a cancelled import too, so a conveyor can't take it as a sign that the model is
    // whole.
    conveyor.Finish();
    return isComplete;
}

void Importer::ParseModelStatement(const Tokens& tokens, std::u16string_view line, ImportConveyor& conveyor) {
    // A broken line counts all the same: later statements refer to the others by their numbers.
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    std::u16string_view keyword = tokens[0];
    float numbers[3] = {};
    if (keyword == u"v") {
        bool isUsable = ParseNumbers(tokens, numbers);
        // NaN marks the place as unusable: FindPosition turns it down, so what refers to it is
        // reported instead of drawn.
        positions_.push_back(isUsable ? Vector3f{numbers[0], numbers[1], numbers[2]} : Vector3f{nan, nan, nan});
        if (!isUsable) ReportLine(u"Broken vertex 'v'");
    } else if (keyword == u"vt") {
        bool isUsable = ParseNumbers(tokens, std::span(numbers).first<2>());
        textureCoordinates_.push_back(isUsable ? Vector2f{numbers[0], numbers[1]} : Vector2f());
        if (!isUsable) ReportLine(u"Broken or unsupported texture coordinate 'vt'");
    } else if (keyword == u"vn") {
        bool isUsable = ParseNumbers(tokens, numbers);
        normals_.push_back(isUsable ? Vector3f{numbers[0], numbers[1], numbers[2]} : Vector3f());
        if (!isUsable) ReportLine(u"Broken normal 'vn'");
    } else if (keyword == u"f") {
        ParseFace(tokens, conveyor);
    } else if (keyword == u"l") {
        ParsePolyline(tokens, conveyor);
    } else if (keyword == u"g") {
        // The name is the rest of the line behind the keyword and one blank: with two blanks
        // before the g it starts at 2 + 2 = 4. A lone g gets an empty name.
        size_t name = size_t(keyword.data() - line.data()) + 2;
        conveyor.BeginGroup(String::FromView(line.substr(std::min(name, line.size()))));
        material_ = nullptr;
    } else if (keyword == u"usemtl") {
        UseMaterial(tokens);
    } else if (keyword == u"mtllib") {
        if (tokens.size() != 2) return ReportLine(u"Broken material library 'mtllib'");
        // ParseLines counts the library's lines in line_ too, so the model's number has to be put
        // back for later reports.
        uint32_t line = line_;
        LoadMaterialLibrary(IO::File::CombinePath(directory_, IO::File::FromForeignPath(String::FromView(tokens[1]))));
        line_ = line;
        ReportProgress();
    }
}

void Importer::UseMaterial(const Tokens& tokens) {
    if (tokens.size() != 2) return ReportLine(u"Broken material reference 'usemtl'");
    auto at = materialsByName_.find(tokens[1]);
    material_ = at == materialsByName_.end() ? nullptr : at->second;
    if (!material_) Report(Severity::Error, u"Missing material '"_s + String::FromView(tokens[1]) + u"'.");
}

// Splits 7/3/5 into position 7, texture coordinate 3 and normal 5. In 7//5 the empty middle keeps
// its -1; a plain 7 is used up after the first round, and both others keep theirs. Text that's no
// number gives 0, which is refused when the vertex is looked up.
void Importer::ReadFaceVertices(const Tokens& tokens) {
    vertices_.clear();
    for (std::u16string_view token : std::span(tokens).subspan(1)) {
        FaceVertex vertex;
        for (int32_t* index : {&vertex.position, &vertex.textureCoordinate, &vertex.normal}) {
            size_t end = std::min(token.find(u'/'), token.size());
            if (end) *index = ParseNumber<int32_t>(token.substr(0, end));
            token.remove_prefix(std::min(end + 1, token.size()));
        }
        vertices_.push_back(vertex);
    }
}

const Vector3f* Importer::FindPosition(const FaceVertex& vertex) const {
    const Vector3f* position = Find(positions_, vertex.position);
    return position && position->IsFinite() ? position : nullptr;
}

void Importer::ParsePolyline(const Tokens& tokens, ImportConveyor& conveyor) {
    if (tokens.size() < 3) return ReportLine(u"Broken or unsupported line 'l'");
    ReadFaceVertices(tokens);
    for (size_t i = 1; i < vertices_.size(); ++i) {
        const Vector3f* start = FindPosition(vertices_[i - 1]);
        const Vector3f* end = FindPosition(vertices_[i]);
        if (start && end) {
            conveyor.AddLine(material_, *start, *end);
        } else {
            ReportLine(u"Broken or unsupported vertex indexes in line 'l'");
        }
    }
}

// A number that leads nowhere fails the corner; a normal or texture coordinate that was left out
// doesn't. withNormal may be set only if the vertex has a normal, as ParseFace makes sure, because
// the pointer is then used without a test.
bool Importer::GetCorner(const FaceVertex& vertex, bool withNormal, ImportConveyor::Corner& corner) const {
    const Vector3f* position = FindPosition(vertex);
    const Vector3f* normal = Find(normals_, vertex.normal);
    const Vector2f* coordinate = Find(textureCoordinates_, vertex.textureCoordinate);
    if (!position || (!normal && vertex.normal != -1) || (!coordinate && vertex.textureCoordinate != -1)) return false;
    corner = {*position};
    if (withNormal) corner.normal = *normal;
    if (coordinate) {
        // The scale goes into the coordinates themselves, so a conveyor mustn't apply it again:
        // 0.5 at a scale of 4 becomes 2.
        Vector2f scale = material_ ? material_->textureScale : Vector2f{1, 1};
        corner.textureCoordinate = {coordinate->x * scale.x, coordinate->y * scale.y};
    }
    return true;
}

std::vector<uint32_t> Importer::CutConcaveFace() const {
    std::vector<Vector3f> corners;
    corners.reserve(vertices_.size());
    for (const FaceVertex& vertex : vertices_) {
        const Vector3f* position = FindPosition(vertex);
        if (!position) return {};
        // The first corner becomes the origin, so the cross products below belong to the triangles
        // of a fan around it. Its number needs no check here, as FindPosition accepted it in the
        // first round.
        corners.push_back(*position - positions_[vertices_[0].position - 1]);
    }
    Vector3f normal;
    // The sum is twice as long as the face's area, 2 for a unit square. Triangles that turn the
    // other way are subtracted.
    for (size_t i = 1; i < corners.size(); ++i) normal += Cross(corners[i - 1], corners[i]);
    // A fan fits if all its triangles face the front, but for what rounding does to flat ones.
    bool isFan = true;
    // The face (4,0) (1,1) (0,4) (0,0) has cross products of -8 and 16, which add up to 8; -8 * 8
    // is far below the tolerance, so it must be cut. Begun at (0,0), the same shape gives 4 and 4,
    // and a fan will do although it's concave.
    for (size_t i = 1; i < corners.size(); ++i) {
        isFan &= Dot(Cross(corners[i - 1], corners[i]), normal) >= -1e-6f * Dot(normal, normal);
    }
    // A face without area has a normal of 0 and passes as a fan, so that normal isn't used for the
    // directions below.
    if (isFan) return {};
    // The face as seen from its front, where its corners go round to the left.
    const Vector3f aside = std::abs(normal.z) < normal.GetLength() / 2 ? Vector3f{0, 0, 1} : Vector3f{1, 0, 0};
    // The helper axis is at least 30 degrees off the normal, so this product can't vanish.
    const Vector3f right = Cross(aside, normal).Normalized();
    // In this order right, up and the normal are right-handed, which keeps the sense in which the
    // corners turn.
    const Vector3f up = Cross(normal, right).Normalized();
    std::vector<Vector2f> points;
    for (const Vector3f& corner : corners) points.push_back({Dot(corner, right), Dot(corner, up)});
    // The indices count the corners of this face, not the model's positions. If none come back,
    // ParseFace goes on to its quad or fan.
    return External::EarcutHelper::GetTriangles(points);
}

void Importer::ParseFace(const Tokens& tokens, ImportConveyor& conveyor) {
    if (tokens.size() < 4) return ReportLine(u"Broken or unsupported face 'f'");
    ReadFaceVertices(tokens);
    bool hasNormals = std::ranges::none_of(vertices_, [](const FaceVertex& vertex) { return vertex.normal == -1; });
    ImportConveyor::Corner corners[4];
    auto getCorners = [&](std::initializer_list<size_t> vertices) {
        ImportConveyor::Corner* corner = corners;
        for (size_t vertex : vertices) {
            if (!GetCorner(vertices_[vertex], hasNormals, *corner++)) {
                ReportLine(u"Broken or unsupported vertex indexes in face 'f'");
                return false;
            }
        }
        return true;
    };
    // A fan would wall up the doors in them.
    const std::vector<uint32_t> triangles = vertices_.size() > 3 ? CutConcaveFace() : std::vector<uint32_t>();
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        if (getCorners({triangles[i], triangles[i + 1], triangles[i + 2]})) {
            conveyor.AddTriangle(material_, std::span(corners).first<3>());
        }
    }
    if (!triangles.empty()) return;
    if (vertices_.size() == 4) {
        if (getCorners({0, 1, 2, 3})) conveyor.AddQuad(material_, corners);
        return;
    }
    // A fan around the first corner: five corners give 0 1 2, 0 2 3 and 0 3 4. Each triangle
    // stands alone, so a bad corner costs only those that use it.
    for (size_t i = 1; i + 1 < vertices_.size(); ++i) {
        if (getCorners({0, i, i + 1})) conveyor.AddTriangle(material_, std::span(corners).first<3>());
    }
}

// --- material libraries ---

/// Names come from the model: they must not lead to devices or to other people's files.
std::string Importer::Locate(const String& path) const {
    if (source_ == SourceKind::ResourcePack) return path.ToNative();
    std::error_code error;
    auto directory = std::filesystem::canonical(directory_.IsEmpty() ? "." : directory_.ToNative(), error);
    if (error) return {};
    // Resolves links and '..', so that the comparison below sees where the path leads. Fails for a
    // file that doesn't exist.
    auto file = std::filesystem::canonical(path.ToNative(), error);
    if (error || !std::filesystem::is_regular_file(file, error)) return {};
    // Compares whole path elements, not text: a file in /models/carpet doesn't pass for one in
    // /models/car. Subdirectories do pass.
    return std::ranges::mismatch(directory, file).in1 == directory.end() ? file.native() : std::string();
}

void Importer::LoadMaterialLibrary(const String& path) {
    const std::string place = Locate(path);
    // A library named again is skipped. Without a place nothing is noted, so each such attempt is
    // reported.
    if (!place.empty() && !libraries_.insert(place).second) return;
    Report(Severity::Information, u"Loading material library '"_s + path + u"'..");
    if (source_ == SourceKind::ResourcePack) {
        const Resources::Entry* entry = Resources::FindByName(path);
        if (!entry) return Report(Severity::Error, u"Failed to locate resource '"_s + path + u"'.");
        IO::MemoryStreamReader reader(entry->AsBytes());
        ParseMaterialLibrary(reader, IO::File::GetDirectory(path));
    } else {
        IO::File file(path);
        if (place.empty() || !file.OpenRead()) {
            return Report(Severity::Error, u"Failed to read file '"_s + path + u"'.");
        }
        IO::FileStreamReader reader(&file);
        ParseMaterialLibrary(reader, IO::File::GetDirectory(path));
    }
}

void Importer::ParseMaterialLibrary(IO::StreamReader& reader, const String& directory) {
    struct Reflection {
        std::u16string_view keyword;
        Types::Color Material::*color;
        const char16_t* broken;
        const char16_t* unsupported;
    };
    static constexpr Reflection Reflections[] = {
        {u"Ka", &Material::ambient, u"Broken ambient reflection 'Ka'", u"Unsupported ambient reflection 'Ka'"},
        {u"Kd", &Material::diffuse, u"Broken diffuse reflection 'Kd'", u"Unsupported diffuse reflection 'Kd'"},
        {u"Ks", &Material::specular, u"Broken specular reflection 'Ks'", u"Unsupported specular reflection 'Ks'"},
    };
    // Null before the first newmtl and after a broken one, so that stray statements don't change
    // the material before it.
    Material* material = nullptr;
    ParseLines(reader, [&](const Tokens& tokens, std::u16string_view) {
        if (tokens[0] == u"newmtl") {
            material = tokens.size() == 2 ? &materials_.emplace_back(Material{String::FromView(tokens[1])}) : nullptr;
            if (!material) return ReportLine(u"Broken material 'newmtl'");
            // The key points into the stored material's name, which therefore must neither change
            // nor move. A second material of the same name is filled in as usual, but usemtl
            // doesn't find it.
            materialsByName_.try_emplace(material->name.View(), material);
        } else if (tokens[0] == u"map_Kd") {
            if (material) ParseTexture(tokens, directory, *material);
        } else if (auto at = std::ranges::find(Reflections, tokens[0], &Reflection::keyword);
                   at != std::end(Reflections)) {
            float levels[3];
            if (tokens.size() > 1 && tokens[1] == u"spectral") return ReportLine(at->unsupported);
            if (tokens.size() != 4 || !ParseNumbers(tokens, levels)) return ReportLine(at->broken);
            // Clamped first, since a float beyond the range of uint8_t has no defined conversion.
            // 0.5 gives 127.
            auto toByte = [](float level) { return uint8_t(std::clamp(level, 0.0f, 1.0f) * 255); };
            if (material) material->*at->color = {toByte(levels[0]), toByte(levels[1]), toByte(levels[2])};
        }
    });
}

Types::Ref<Imaging::Image> Importer::LoadTexture(const String& path) {
    const std::string place = Locate(path);
    if (place.empty()) return nullptr;
    // The entry is made before loading, so a picture that fails stays null and isn't tried again.
    auto [at, isNew] = textures_.try_emplace(place);
    Types::Ref<Imaging::Image>& texture = at->second;
    if (!isNew) return texture;
    if (source_ == SourceKind::ResourcePack) {
        const Resources::Entry* entry = Resources::FindByName(path);
        if (entry) texture = Imaging::Image::LoadFromMemory(entry->AsBytes(), true);
        return texture;
    }
    IO::StreamingContext context;
    // Each picture gets as its limit what the earlier ones left over.
    context.LimitMemory(memory_);
    texture = Imaging::Image::LoadFromFile(path, true, true, &context);
    if (texture) memory_ -= texture->GetPixels().size_bytes();
    return texture;
}

void Importer::ParseTexture(const Tokens& tokens, const String& directory, Material& material) {
    // The picture's name comes last; of the options before it only the scale counts.
    for (size_t i = 1; i + 3 < tokens.size(); ++i) {
        if (tokens[i] != u"-s" || tokens[i + 2].starts_with(u'-')) continue;
        Vector2f scale{float(ParseNumber<double>(tokens[i + 1])), float(ParseNumber<double>(tokens[i + 2]))};
        if (std::isfinite(scale.x) && std::isfinite(scale.y)) material.textureScale = scale;
    }
    if (tokens.size() < 2 || material.texture) return;
    // The path starts from the library's directory, but Locate measures it against the model's.
    const String path = IO::File::CombinePath(directory, IO::File::FromForeignPath(String::FromView(tokens.back())));
    material.texture = LoadTexture(path);
    if (material.texture) {
        Report(Severity::Information, u"Loaded texture file '"_s + path + u"'.");
    } else {
        Report(Severity::Error, u"Failed to load texture file '"_s + path + u"'.");
    }
}

} // namespace Interoperability::WaveFront
