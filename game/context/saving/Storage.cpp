#include "game/context/saving/Storage.h"

#include "game/context/packs/DataFile.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringUtil.h"
#include "library/storage/files/ResourceLoader.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/packing/XorScrambler.h"

using vorel::GameConfig;
using vorel::Text;

namespace game {
namespace {

// Saves are scrambled, so that they aren't changed by mistake. With another key, none of the old ones loads.
constexpr Text KeySetting = u"save-key";
constexpr Text UsualKey = u"q4Rk]8vT!mZ2xLp9^Wc6yHs0&Nf3bJd7{Gu5eKa1?Vo8tCi2%Ewy";

}  // namespace

void OpenStorage() {
    vorel::SaveDataFile::InitDefaultStorage();
    NameDataFiles();
    vorel::StoragePaths::SetApplicationInfo(2, 8, u"game/" + GameConfig::DataFolderName);

    const Text key = GameConfig::ReadSettingFromFile(KeySetting);
    vorel::XorScrambler::SetKey(vorel::StringUtil::ToUtf8Bytes(key.IsNullOrEmpty() ? UsualKey : key));
    vorel::ResourceLoader::SetOptions(true);
}

}  // namespace game
