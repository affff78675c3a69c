#pragma once

#include <filesystem>

namespace engine {

/// Where the program's files live. The folder that it was started from changes nothing.
class Folders {
public:
    static std::filesystem::path Config();   // preferences
    static std::filesystem::path Data();     // saves
    static std::filesystem::path State();    // logs
    static std::filesystem::path Cache();    // what can be made again
    static std::filesystem::path Shipped();  // read-only content, beside the program
};

}  // namespace engine
