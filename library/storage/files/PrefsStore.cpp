/*
 * Passes settings on to the engine's shared preferences, with each key first run through
 * `BuildKey`, so that titles sharing one store don't overwrite each other. Setting a value only
 * changes the shared object; `Save` asks it to store the changes.
 */
#include "library/storage/files/PrefsStore.h"

#include "engine/files/Preferences.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

engine::Preferences& Shared() {
    return engine::Preferences::Shared();
}

std::string StoredKey(const Text& key) {
    return PrefsStore::BuildKey(key).ToUtf8();
}

}  // namespace

// A configured prefix wins over the fixed one: with "shop/" the key "sound" becomes "shop.sound".
// A change to this rule leaves values stored earlier under keys that are no longer asked for.
Text PrefsStore::BuildKey(const Text& key) {
    if (!GameConfig::KeyPrefix.IsNullOrEmpty()) return GameConfig::KeyPrefix.Replace(u"/", u".") + key;
    return GameConfig::TitlesStartFresh ? u"title." + key : key;
}

int32_t PrefsStore::GetInt(const Text& key, int32_t otherwise) {
    return Shared().GetInt(StoredKey(key), otherwise);
}
float PrefsStore::GetFloat(const Text& key, float otherwise) {
    return Shared().GetFloat(StoredKey(key), otherwise);
}
Text PrefsStore::GetString(const Text& key, const Text& otherwise) {
    // A null default can't pass through UTF-8 and come back as null, so a missing key is answered
    // before the store is asked.
    if (!HasKey(key)) return otherwise;  // which can be null
    return Text::FromUtf8(Shared().GetString(StoredKey(key), Text(otherwise.ViewOrEmpty()).ToUtf8()));
}

void PrefsStore::SetInt(const Text& key, int32_t value) {
    Shared().SetInt(StoredKey(key), value);
}
void PrefsStore::SetFloat(const Text& key, float value) {
    Shared().SetFloat(StoredKey(key), value);
}
void PrefsStore::SetString(const Text& key, const Text& value) {
    Shared().SetString(StoredKey(key), value.ToUtf8());
}

bool PrefsStore::HasKey(const Text& key) {
    return Shared().HasKey(StoredKey(key));
}
void PrefsStore::DeleteKey(const Text& key) {
    Shared().DeleteKey(StoredKey(key));
}

void PrefsStore::DeleteAll() {
    // The store would drop the keys of other titles as well, prefix or not.
    if (GameConfig::TitlesStartFresh) throw Error("preferences: other titles keep theirs here too");
    Shared().DeleteAll();
}

void PrefsStore::Save() {
    try {
        Shared().Save();
    } catch (const Error& error) {
        PlatformFacade::LogOnMainThread(u"The settings could not be saved: " + Text::FromUtf8(error.what()));
    }
}

}  // namespace vorel
