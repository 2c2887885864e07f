#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

/// The text of one shader program: its file, the files that this includes (each counts once), and the defines before
/// them.
class ShaderSource {
  public:
    ShaderSource(std::filesystem::path folder, bool isVertex)
        : folder_(std::move(folder))
        , isVertex_(isVertex) {}

    /// Fills the problem when a file is missing.
    bool Load(const std::string& file, const std::vector<std::string>& defines);
    /// Lets the reference compiler and the validator look at the text. What they accepted is kept in `checkedFile`, and
    /// the same text isn't looked at again.
    bool Check(const std::filesystem::path& checkedFile);

    const std::string& GetText() const { return text_; }
    const std::vector<std::filesystem::path>& GetFiles() const { return files_; }
    const std::string& GetProblem() const { return problem_; }

  private:
    bool Append(const std::filesystem::path& path, const std::string& includedFrom, int depth);
    std::string NameFiles(const std::string& messages) const;

    std::filesystem::path folder_;
    bool isVertex_;
    std::string text_;
    // A file's number in the text's #line directives is its place here.
    std::vector<std::filesystem::path> files_;
    std::string problem_;
};

std::string ReadFile(const std::filesystem::path& path);
/// Leaves a file alone that has this content already, so that nothing is built again for it.
bool WriteFile(const std::filesystem::path& path, const std::string& content);
/// What the program printed, when it failed.
bool Run(const std::vector<std::string>& command, std::string& output);
