#pragma once

#include <any>
#include <concepts>
#include <functional>
#include <memory>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/storage/names/ReflectionInvoker.h"

namespace vorel {

/// A value that its owner reads and writes by itself.
struct ConfigEntry {
    Text key;
    std::function<std::any()> read;
    std::function<void(const std::any& value)> write;  // null: it can't be written
};

/// Base of objects that exist once and are set up by a shipped text, `config/NAME.txt`, with a line
/// `field = value` for each field. The name, without what stands before a '.', and the fields are those that
/// `ReflectionInvoker` knows of the class. Main thread only.
class KeyValueConfigLoader {
public:
    virtual ~KeyValueConfigLoader() = default;

    template <std::derived_from<KeyValueConfigLoader> T>
    static T* GetInstance() {  // null: nobody has asked for it to be made
        return Instance<T>().get();
    }
    template <std::derived_from<KeyValueConfigLoader> T>
    static T& GetOrCreate() {
        if (!Instance<T>()) Instance<T>() = std::make_unique<T>();
        return *Instance<T>();
    }

    template <std::derived_from<KeyValueConfigLoader> T>
    static Text GetObjectName() {
        return NameOf(typeid(T));
    }

    /// Reads the text the first time. On the desktop the fields keep what is built in. What a line gets wrong
    /// is logged, and the others count.
    void LoadFromTextAsset();

    std::vector<ConfigEntry> GetEntries();
    /// Hands the target's fields with this mark on: each to the property of its name, which begins with a
    /// capital letter and ends with no '_', or else to the entry with its name as key, if the target is one
    /// of these loaders.
    template <typename T>
    static void ApplyEntries(T& target, bool mark) {
        std::vector<ConfigEntry> known;
        if constexpr (std::derived_from<T, KeyValueConfigLoader>) known = target.GetEntries();
        HandOn(
            ReflectionInvoker::ResolveType(typeid(target)), ReflectionInvoker::Address(target), known, mark);
    }

protected:
    virtual void OnLoaded() {}
    virtual void CollectEntries() {}  // calls `AddEntry` for each
    void AddEntry(ConfigEntry entry) { entries.push_back(std::move(entry)); }

private:
    template <typename T>
    static std::unique_ptr<T>& Instance() {
        static std::unique_ptr<T> instance;
        return instance;
    }
    static Text NameOf(const std::type_info& type);
    static void HandOn(const NamedMembers& type, void* object, const std::vector<ConfigEntry>& known,
                       bool mark);
    void ReadLine(const Text& line);

    bool loaded = false;
    std::vector<ConfigEntry> entries;
};

}  // namespace vorel
