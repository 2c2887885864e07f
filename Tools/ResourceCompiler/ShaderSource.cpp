/*
 * Builds one GLSL text from a shader and its includes, then has outside tools judge it. Load must
 * succeed before Check, because Check works on the text Load assembled and turns file numbers in
 * the messages back into paths through the list Append filled. The helpers at the end do the file
 * and process work.
 */
#include "ShaderSource.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

bool ShaderSource::Load(const std::string& file, const std::vector<std::string>& defines) {
    // GLSL wants #version ahead of everything else, so the defines follow it.
    text_ = "#version 450 core\n";
    if (isVertex_) text_ += "#define VERTEX\n";
    for (const std::string& define : defines) text_ += "#define " + define + "\n";
    return Append(folder_ / file, "", 0);
}

bool ShaderSource::Append(const fs::path& path, const std::string& includedFrom, int depth) {
    std::ifstream file(path);
    // The FILE_ guards take effect only in the compiler, so a cycle would recurse here without
    // end. Depths 0 to 8 are accepted.
    if (!file || depth > 8) {
        problem_ +=
            includedFrom + path.string() + ": error: " + (file ? "includes itself" : "there is no such file") + "\n";
        return false;
    }
    // A repeated path gets its old number back, and with it the same guard name.
    size_t index = size_t(std::find(files_.begin(), files_.end(), path) - files_.begin());
    if (index == files_.size()) files_.push_back(path);
    std::string number = std::to_string(index);
    // The first copy that no condition hides counts.
    text_ += "#ifndef FILE_" + number + "\n#define FILE_" + number + "\n#line 1 " + number + "\n";
    std::string line;
    for (int lineNumber = 1; std::getline(file, line); ++lineNumber) {
        if (!line.starts_with("#include \"")) {
            text_ += line + "\n";
            continue;
        }
        // The name starts after the 10 characters of the prefix and is resolved against folder_,
        // not the including file's directory.
        std::string name = line.substr(10, line.find('"', 10) - 10);
        if (!Append(folder_ / name, path.string() + ":" + std::to_string(lineNumber) + ": ", depth + 1)) return false;
        text_ += "#line " + std::to_string(lineNumber + 1) + " " + number + "\n";
    }
    text_ += "#endif\n";
    return true;
}

bool ShaderSource::Check(const fs::path& checkedFile) {
    if (ReadFile(checkedFile) == text_) return true;
    fs::path candidate = checkedFile, binary = checkedFile;
    candidate += ".new";
    binary += ".spv";
    // Removed first, so that a failed check leaves no accepted text behind. Only the rename below
    // brings it back.
    fs::remove(checkedFile);
    std::string messages;
    bool ok = WriteFile(candidate, text_) &&
              Run({"glslangValidator", "-G", "-S", isVertex_ ? "vert" : "frag", "-o", binary, candidate}, messages) &&
              Run({"spirv-val", "--target-env", "opengl4.5", binary}, messages);
    fs::remove(binary);
    if (ok) {
        fs::rename(candidate, checkedFile);
    } else {
        problem_ = NameFiles(messages);
    }
    return ok;
}

/// "ERROR: 2:14: ..." becomes "Shaders/Common/Color.glsl:14: error: ...".
std::string ShaderSource::NameFiles(const std::string& messages) const {
    std::istringstream lines(messages);
    std::string result, line;
    while (std::getline(lines, line)) {
        size_t file = 0;
        int lineNumber = 0, length = 0;
        if (sscanf(line.c_str(), "ERROR: %zu:%d:%n", &file, &lineNumber, &length) == 2 && length > 0 &&
            file < files_.size()) {
            result +=
                files_[file].string() + ":" + std::to_string(lineNumber) + ": error:" + line.substr(length) + "\n";
        }
    }
    // Output without any such line is reported whole under the first file.
    return result.empty() ? files_[0].string() + ": error: " + messages + "\n" : result;
}

std::string ReadFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

bool WriteFile(const fs::path& path, const std::string& content) {
    // ReadFile also returns an empty string for a missing file, hence the separate existence test.
    if (fs::exists(path) && ReadFile(path) == content) return true;
    std::ofstream file(path, std::ios::binary);
    // Flushing makes a failed write show in the stream's state before it is returned.
    file << content << std::flush;
    return bool(file);
}

bool Run(const std::vector<std::string>& command, std::string& output) {
    std::string line;
    // The quotes keep a path with spaces one word in the shell.
    for (const std::string& word : command) line += "'" + word + "' ";
    FILE* pipe = popen((line + "2>&1").c_str(), "r");
    if (!pipe) return false;
    char buffer[4096];
    while (size_t count = fread(buffer, 1, sizeof buffer, pipe)) output.append(buffer, count);
    return pclose(pipe) == 0;
}
