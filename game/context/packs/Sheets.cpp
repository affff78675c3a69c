/*
 * Loads the packs, hands them out by sheet and changes the objects' pack with the season. Packs
 * lie in slots numbered by `DataFile`; `Sheet::Objects` stands for whichever of four slots
 * `background` names. LoadAll comes first, because the later seasons borrow images from the spring
 * pack. For a change of season, PrepareBackground reads the file on a worker and leaves it in
 * `coming`, where LoadBackground picks it up; without that, LoadBackground reads the file itself.
 */
#include "game/context/packs/Sheets.h"

#include <string>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/packs/Sounds.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/station/StageDefinition.h"
#include "game/map/GridMap.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadJob.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/sound/SoundPlayer.h"
#include "library/storage/files/ResourcePack.h"

namespace game {

using vorel::ImagePack;
using vorel::KeyframeSpriteAnimation;
using vorel::Ref;

namespace {

constexpr EnumArray<Season, DataFile, SeasonCount> BackgroundFiles = {
    DataFile::Objects, DataFile::SummerObjects, DataFile::AutumnObjects, DataFile::WinterObjects};

/// Trains and people come back after a while, and would be decoded each time. The interface stays.
void KeepLonger(const ImagePack& pack, DataFile file) {
    constexpr int32_t KeepFrames = 1200;
    const bool stays = file == DataFile::Interface || file == DataFile::Marks;
    // The lambda borrows the locals by reference, so this relies on Run coming back only after it
    // has run. Images that aren't evictable at this point are left as they are.
    vorel::MainThreadInvoker::Run([&] {
        for (const Ref<vorel::ImageTexture>& image : pack.GetImages())
            if (image && image->IsEvictable()) image->SetEvictable(!stays, KeepFrames);
    });
}

Ref<ImagePack> ReadPack(DataFile file, SheetContents contents) {
    constexpr vorel::Text NoList = u"";
    const Ref<ImagePack> pack =
        contents == SheetContents::All ? ImagePack::Create() : ImagePack::Create(NoList, nullptr, NoList);
    pack->LoadFromOpenPack(OpenDataFile(file));
    KeepLonger(*pack, file);
    return pack;
}

void AssignChannels(const ImagePack& audio) {
    // A sound's number is its place in the pack, so empty places are skipped but still counted.
    // Numbers below TuneCount are music and loop endlessly, except for the title's intro; the rest
    // are effects and play once.
    for (int number = 0; number < std::ssize(audio.GetSounds()); ++number) {
        const Ref<vorel::SoundPlayer>& player = audio.GetSounds()[static_cast<size_t>(number)];
        if (!player) continue;
        const bool isTune = number < TuneCount;
        const bool loops = isTune && static_cast<Sound>(number) != Sound::TitleIntro;
        player->SetChannel(isTune ? Sounds::MusicChannel : Sounds::EffectChannel);
        player->SetLoop(loops ? vorel::SoundPlayer::Endless : 0);
    }
}

}  // namespace

Ref<ImagePack> Sheets::LoadPack(Sheet sheet, SheetContents contents) {
    // The cast holds because each Sheet has the number of its DataFile. For `Objects` that is the
    // spring file, whatever the season.
    const Ref<ImagePack> pack = ReadPack(static_cast<DataFile>(sheet), contents);
    if (sheet == Sheet::Audio) AssignChannels(*pack);
    return pack;
}

void Sheets::LoadAll(SheetContents contents) {
    // Kept for the seasons' packs, which are read later and must have the same contents.
    loadedContents = contents;
    // Without sounds the audio slot isn't touched, so Get raises an error for it if nothing was
    // loaded there before. Setting the objects' slot also puts the background back to spring.
    for (const Sheet sheet : AllSheets)
        if (sheet != Sheet::Audio || contents == SheetContents::All)
            SetPackSlot(sheet, LoadPack(sheet, contents));
}

// Seasons

struct Sheets::ComingBackground {
    DataFile file;
    Ref<ImagePack> pack = nullptr;  // until it has been read
};

DataFile Sheets::FindBackgroundFile(Season season) const {
    // The stage decides: in one without snow, winter and autumn share a file and thus a slot, so
    // the change between them loads nothing.
    if (season == Season::Winter && !context.FirstMap().GetStageDefinition().HasSnowIn(season))
        season = Season::Autumn;
    return BackgroundFiles[season];
}

void Sheets::LoadBackground(Season season) {
    if (loadedContents == SheetContents::AnimationsOnly) return;  // the seasons differ only in their pictures
    const DataFile file = FindBackgroundFile(season);
    Ref<ImagePack>& pack = packs[static_cast<size_t>(file)];
    // A season's pack stays in its slot, so its return needs no reading.
    if (!pack) pack = TakeBackground(file);
    // Set last: if reading throws, `Sheet::Objects` still leads to the pack that was shown before.
    background = file;
}

/// The later seasons' files hold only what differs from spring.
Ref<ImagePack> Sheets::TakeBackground(DataFile file) {
    // Empties `coming` in any case. A pack prepared for another file, or not read to the end yet,
    // is given up here; its worker holds a reference of its own and can still finish.
    const Ref<ComingBackground> prepared = std::exchange(coming, nullptr);
    if (prepared && prepared->file == file && prepared->pack) return prepared->pack;

    const Ref<ImagePack> pack = ReadPack(file, loadedContents);
    // The spring pack must be in its slot by now, as it is dereferenced without a check.
    if (file != DataFile::Objects) pack->ShareImagesOf(*packs[static_cast<size_t>(DataFile::Objects)]);
    return pack;
}

// Answers the pack if it lies in its slot or the worker is done, and null while it is being read.
// Only the first call for a file starts a worker; later ones find it in `coming`. Asking for
// another file in between replaces `coming`, and the earlier result is lost.
const ImagePack* Sheets::PrepareBackground(Season season) {
    const DataFile file = FindBackgroundFile(season);
    if (const Ref<ImagePack>& pack = packs[static_cast<size_t>(file)]) return pack.get();
    if (coming && coming->file == file) return coming->pack.get();

    coming = vorel::MakeRef<ComingBackground>(file);
    // The worker gets copies of all it needs and doesn't touch this object. Its references keep
    // the spring pack and the result alive even if the slots are replaced meanwhile.
    vorel::ThreadJob::Start([next = coming,
                             spring = packs[static_cast<size_t>(DataFile::Objects)],
                             contents = loadedContents](const vorel::ThreadJob&) {
        const Ref<ImagePack> pack = ReadPack(next->file, contents);
        // Only the slow reading happens on the worker. Sharing the images and handing over the
        // pack run on the main thread, and `pack` is set last, so whoever finds it there gets it
        // complete.
        vorel::MainThreadInvoker::Run([&] {
            pack->ShareImagesOf(*spring);
            next->pack = pack;
        });
        return 0;
    });
    return nullptr;
}

// What is loaded

ImagePack& Sheets::Get(Sheet sheet) const {
    const Ref<ImagePack>& pack = GetPackSlot(sheet);
    if (!pack) throw vorel::NullError("sheet " + std::to_string(static_cast<int>(sheet)) + " is not loaded");
    return *pack;
}

const Ref<ImagePack>& Sheets::GetPackSlot(Sheet sheet) const {
    // The answer is a reference, so "not loaded" needs a null that outlives the call.
    static const Ref<ImagePack> None;
    const auto slot =
        static_cast<size_t>(sheet == Sheet::Objects ? background : static_cast<DataFile>(sheet));
    // A number outside the array, negative ones included, answers null instead of reading past the
    // end.
    return slot < packs.size() ? packs[slot] : None;
}

void Sheets::SetPackSlot(Sheet sheet, Ref<ImagePack> pack) {
    // The bounds of the array wouldn't be enough: 0 and 15 are slots, but no sheets.
    if (!Contains(AllSheets, sheet))
        throw vorel::IndexError("there is no sheet " + std::to_string(static_cast<int>(sheet)));
    if (sheet == Sheet::Objects) {
        // A new spring pack makes the other seasons stale, since they share images with the old
        // one. The pack still being prepared is dropped for the same reason.
        for (const DataFile file : BackgroundFiles) packs[static_cast<size_t>(file)] = nullptr;
        coming = nullptr;
        background = DataFile::Objects;
    }
    // For the objects this is the spring slot, which `background` names again since the lines
    // above.
    packs[static_cast<size_t>(sheet)] = std::move(pack);
}

ImagePack* Sheets::GetSpriteSheet(Sheet sheet) const {
    const bool isOfInterface = sheet == Sheet::Interface || sheet == Sheet::Marks || sheet == Sheet::Panels ||
                               sheet == Sheet::Cursors;
    return isOfInterface ? GetPackSlot(sheet).get() : nullptr;
}

// For callers that can't go on without the animation; FindAnimation answers null both for a sheet
// that isn't loaded and for a number out of range.
KeyframeSpriteAnimation& Sheets::GetAnimation(Sheet sheet, int32_t number) const {
    if (KeyframeSpriteAnimation* animation = FindAnimation(sheet, number)) return *animation;
    throw vorel::IndexError("sheet " + std::to_string(static_cast<int>(sheet)) + " has no animation " +
                            std::to_string(number));
}

KeyframeSpriteAnimation* Sheets::FindAnimation(Sheet sheet, int32_t number) const {
    const Ref<ImagePack>& pack = GetPackSlot(sheet);
    if (!pack || !IsValidIndex(pack->GetAnimations(), number)) return nullptr;
    return pack->GetAnimations()[static_cast<size_t>(number)].get();
}

void Sheets::ReloadPictureWords() const {
    for (const Sheet sheet : AllSheets) {
        // Null for sheets outside the interface and for those not loaded, so both are skipped.
        ImagePack* const pack = GetSpriteSheet(sheet);
        if (!pack) continue;
        const auto file = static_cast<DataFile>(sheet);
        // The pack is reloaded in place and stays the same object, so pointers to it remain good.
        // KeepLonger then runs again over its images.
        pack->ReloadVariants(OpenDataFile(file));
        KeepLonger(*pack, file);
    }
}

void Sheets::ReleaseRegisteredTextures() const {
    if (const Ref<ImagePack>& pack = GetPackSlot(Sheet::Interface)) pack->ReleaseTextures();
}

Ref<vorel::ImageTexture> SampleAnimationImage(const KeyframeSpriteAnimation& animation, int32_t time) {
    const std::optional<vorel::AnimationPart> part = animation.SampleTrack(time, vorel::AnimationTrack(0));
    const Ref<const vorel::ImageSet>& pictures = animation.GetPackImages();
    // The part's `kind` serves as the index of its picture and is checked, as an animation may
    // name a picture that the pack doesn't have.
    if (!part || !pictures || !IsValidIndex(pictures->images, part->kind)) return nullptr;
    return pictures->images[static_cast<size_t>(part->kind)];
}

}  // namespace game
