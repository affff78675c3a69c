/*
 * Gives the shipped packs their names and opens them by number. A name's position is its
 * `DataFile` number, so both lists must change together; the assertion compares only their
 * lengths, not their order. NameDataFiles has to run before OpenDataFile, which asks the library
 * for the name.
 */
#include "game/context/packs/DataFile.h"

#include <iterator>

#include "library/storage/files/SaveDataFile.h"

namespace game {

using vorel::SaveDataFile;
using vorel::Text;

namespace {

constexpr Text Names[] = {
    u"tables", u"scenes",         u"audio",          u"interface",      u"objects", u"characters", u"props",
    u"trains", u"labels",         u"marks",          u"stages",         u"sites",   u"expansions", u"title",
    u"spare",  u"objects-summer", u"objects-autumn", u"objects-winter", u"panels",  u"cursors",
};
static_assert(std::size(Names) == static_cast<size_t>(DataFile::Count));

}  // namespace

void NameDataFiles() {
    SaveDataFile::SetPresetNames(vorel::Array<Text>::Of(Names));
}

vorel::ResourcePack OpenDataFile(DataFile file) {
    return vorel::ResourcePack::OpenShipped(
        SaveDataFile::GetFileName(DataFileKind, static_cast<int32_t>(file)));
}

}  // namespace game
