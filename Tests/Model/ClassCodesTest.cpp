#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>

/// Properties and geometry are told apart by the codes of their classes, so no two classes may have the same, nor a
/// class properties of another one's.
TEST(ClassCodesTest, NoTwoClassesShareOne) {
    const std::regex numbers("(ClassCode = |CommonCode = |this, |Property = )0x([0-9A-F]+)([0-9A-F]{4})\\b");
    std::set<std::string> classes;
    std::map<std::string, std::string> headers;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(LUMIVEX_SOURCE "/Model")) {
        if (entry.path().extension() != ".h") continue;
        std::string header = entry.path().filename();
        if (header == "Document.h") header = "Project.h"; // the only kind of document
        std::ifstream stream(entry.path());
        for (std::string line; std::getline(stream, line);) {
            line.resize(std::min(line.size(), line.find("//")));
            for (std::sregex_iterator found(line.begin(), line.end(), numbers), end; found != end; ++found) {
                const std::string code = (*found)[2];
                const bool isClass = (*found)[1].str().find("Code") != std::string::npos;
                EXPECT_TRUE(!isClass || classes.insert(code).second) << header << ": 0x" << code << "0000 is taken";
                EXPECT_EQ(headers.emplace(code, header).first->second, header) << "0x" << code << "0000";
            }
        }
    }
    EXPECT_GT(classes.size(), 0);
}
