#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Platform {

/// Named values in a text file of the configuration folder, one line each. Every call opens the file anew, so several
/// programs may use it at once; names compare without case. Reading never creates anything.
class SettingsFile {
  public:
    struct Value {
        // UTF-8, or any bytes.
        std::string content;
        bool isText;
    };

    /// The key's parts become folders, the last one the file.
    SettingsFile(bool ofUser, std::span<const std::string> key);

    std::optional<Value> Read(std::string_view name) const;
    bool Write(std::string_view name, const Value& value) const;

  private:
    bool ofUser_;
    std::string folder_;
    std::string path_;
};

} // namespace Platform
