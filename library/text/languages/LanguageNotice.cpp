/*
 * Finds out whether there are more languages than the player has been told of, by comparing the
 * list with a stored count. The state is 0 before the check, 1 for nothing new and 2 for new ones.
 */
#include "library/foundation/program/DebugLog.h"
#include "library/storage/files/PrefsStore.h"
#include "library/text/languages/PreferenceKeys.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

void TextResources::CheckLanguageCount() {
    if (languageCountState != 0) return;
    const bool hasSeen = PrefsStore::HasKey(PreferenceKeys::LanguageCount);
    const auto count = static_cast<int32_t>(languageList.size());
    // Without a stored count the languages count as new, even if the list is empty.
    languageCountState = !hasSeen || count > PrefsStore::GetInt(PreferenceKeys::LanguageCount) ? 2 : 1;
    if (languageCountState == 2) DebugLog::Log(u"language: there are new ones to choose");
}

void TextResources::SaveLanguageCount() {
    languageCountState = 1;
    PrefsStore::SetInt(PreferenceKeys::LanguageCount, static_cast<int32_t>(languageList.size()));
    PrefsStore::Save();
}

void TextResources::ClearLanguageCount() {
    PrefsStore::DeleteKey(PreferenceKeys::LanguageCount);
    PrefsStore::Save();
}

}  // namespace vorel
