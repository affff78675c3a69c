#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <variant>

namespace engine {

/// Small settings that outlast the program, by key, in one file. Main thread only. Texts are UTF-8, of any
/// length and with any characters.
class Preferences {
public:
    /// Reads the file. One with a wrong content is set aside as FILE.damaged, and its settings start anew.
    /// One that can't be opened just now is read again before it is replaced.
    explicit Preferences(std::filesystem::path file);

    /// The program's own, in `Folders::Config`.
    static Preferences& Shared();

    // A missing key, or one of another type, gives the default.
    int32_t GetInt(const std::string& key, int32_t otherwise = 0) const;
    float GetFloat(const std::string& key, float otherwise = 0) const;
    std::string GetString(const std::string& key, const std::string& otherwise = {}) const;

    void SetInt(const std::string& key, int32_t value);
    void SetFloat(const std::string& key, float value);
    void SetString(const std::string& key, const std::string& value);

    bool HasKey(const std::string& key) const;
    void DeleteKey(const std::string& key);
    void DeleteAll();

    /// Writes what changed; an error leaves the old file as it was.
    void Save();

private:
    using Value = std::variant<int32_t, float, std::string>;

    void Read();

    std::filesystem::path file;
    std::map<std::string, Value> values;
    bool isRead = false, changed = false;
};

}  // namespace engine
