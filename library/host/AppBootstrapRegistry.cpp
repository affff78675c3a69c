/*
 * Runs one title at a time and lets others replace it or be used without running. BootTitle notes
 * the next title and quits the running application; the loop in Run then switches storage and
 * starts it. VisitTitle works on a title that doesn't run: it creates the plug-in, puts that
 * title's prefix and key in force for the time of the work, and puts the old ones back. Calls,
 * exports and imports go through it. The keys known for titles are kept here too.
 */
#include "library/host/AppBootstrapRegistry.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "engine/program/Application.h"
#include "engine/program/Thread.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/images/ImagePack.h"
#include "library/host/AppHost.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/packing/XorScrambler.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

constexpr int32_t PlayersSaves = 0;  // a kind of `SaveDataFile`

void OpenStorageBehind(const Text& prefix) {
    // The prefix comes first, so that it is already in force when the storage is opened.
    GameConfig::KeyPrefix = prefix;
    SaveDataFile::InitDefaultStorage();
}

std::vector<Bytes> ReadExportedSaves(const Bytes& bytes) {
    constexpr int32_t MostSaves = 1000;
    ByteArrayInputStream input(bytes);
    const int32_t count = BinarySerializer::ReadInt32(input);
    // Checked before the vector is made, so a damaged count can't ask for a huge amount of memory.
    if (count < 0 || count > MostSaves) throw FormatError("saves of a title: their count can't be right");

    std::vector<Bytes> saves(static_cast<size_t>(count));
    for (Bytes& save : saves) {
        save = BinarySerializer::ReadBytes(input, BinarySerializer::ReadInt32(input));
        if (save.IsNull()) throw FormatError("saves of a title: one of them is missing");
    }
    return saves;
}

}  // namespace

// Notes prefix and key before it changes anything. It sets no key itself; whoever holds the guard
// may do so, and the destructor undoes that as well, even after an exception.
TitleStorageGuard::TitleStorageGuard(const Text& prefix)
    : prefixBefore(GameConfig::KeyPrefix), keyBefore(XorScrambler::GetKey()) {
    OpenStorageBehind(prefix);
}

TitleStorageGuard::~TitleStorageGuard() {
    OpenStorageBehind(prefixBefore);
    XorScrambler::SetKey(keyBefore);
}

// The first title is the default one and must be able to run. Pointers into titles are kept from
// here on, so the vector must not change any more. The instance is set last, so a registry that
// throws is never found.
AppBootstrapRegistry::AppBootstrapRegistry(std::vector<TitleModule> given)
    : titles(std::move(given)), running(titles.data()) {
    if (titles.empty() || !running->makeApplication) throw Error("titles: there is no default one to start");
    instance = this;
}

AppBootstrapRegistry::~AppBootstrapRegistry() {
    // If another registry has taken over since, it stays in place.
    if (instance == this) instance = nullptr;
}

const TitleModule* AppBootstrapRegistry::FindTitle(const Text& name) const {
    // No name means the default title. An unknown name gives null, which callers must check.
    if (name.IsNullOrEmpty()) return &titles.front();
    const auto title = std::ranges::find(titles, name, &TitleModule::name);
    return title == titles.end() ? nullptr : &*title;
}

Text AppBootstrapRegistry::GetPrefix(const TitleModule& title) const {
    // The default title is told by its address, so the argument must be an element of titles and
    // not a copy. Another title named abc gets abc/ as its prefix.
    return &title == &titles.front() ? Text(u"") : title.name + u"/";
}

// Running

void AppBootstrapRegistry::Run(engine::Application& program) {
    // Set for as long as the loop runs; BootTitle takes its absence as a sign that there is
    // nothing to replace.
    const ScopedValue mark(application, &program);
    while (true) {
        // The application is a temporary and is destroyed at the end of this statement, before its
        // resources are released in SwitchTo.
        program.Run(*running->makeApplication());
        if (!booted) return;
        // Clears booted before the switch. Otherwise the next title would start again after each
        // ordinary end.
        SwitchTo(*std::exchange(booted, nullptr));
    }
}

void AppBootstrapRegistry::Boot(const Text& name, int32_t flags, const std::any& argument) {
    MainThreadInvoker::Run([&] { BootTitle(name, flags, argument); });
}

void AppBootstrapRegistry::BootTitle(const Text& name, int32_t flags, const std::any& argument) {
    if (!application) throw Error("titles: none runs that another could replace");
    const TitleModule* const title = FindTitle(name);
    // Both checks come before any change, so a failed call leaves the running title as it was.
    if (!title || !title->makeApplication) throw Error("titles: " + name.ToUtf8() + " can't be started");

    bootArgument = argument;
    bootFlags = name.IsNullOrEmpty() ? flags | BackToDefault : flags;
    // The default title needn't restart to be returned to, yet argument and flags are already
    // stored for it.
    if (name.IsNullOrEmpty() && IsDefaultTitle()) return;
    booted = title;
    application->Quit();  // the running title ends as ever, and so it saves
}

void AppBootstrapRegistry::SwitchTo(const TitleModule& title) {
    // Releases what the old title has left while running still points to it. Storage follows once
    // the new one is set, and before Run makes its application.
    ReleaseResources();
    engine::Thread::Restore();
    running = &title;
    OpenStorageBehind(GetPrefix(title));
    if (IsDefaultTitle()) return;
    GameConfig::ButtonBarShown = (bootFlags & ShowsButtonBar) != 0;
    GameConfig::VersionCheckEnabled = false;  // a guest comes and is updated with the program
}

/// Sounds, layers and images have gone with the host.
void AppBootstrapRegistry::ReleaseResources() {
    // Works on a copy of the list, so changes to the registry during the loop don't disturb it.
    // Packs go from last to first.
    const std::vector<Ref<ImagePack>> packs = ImagePack::GetRegistry();
    for (const Ref<ImagePack>& pack : std::views::reverse(packs)) pack->Dispose();
    ImagePack::CloseDataFilePacks();
}

void AppBootstrapRegistry::ResetStatics() {
    // The first start of a title records its statics, and each later one puts them back. If A, B
    // and A run in turn, the second start of A finds the values recorded at its first, so nothing
    // may have changed them before that.
    const auto [entry, isFirstStart] = snapshots.try_emplace(running->name);
    if (isFirstStart) {
        for (const StaticField& field : running->statics) entry->second.push_back(field.TakeSnapshot());
        return;
    }
    for (const StaticField::Snapshot& restore : entry->second) restore();
}

// Titles that don't run

std::unique_ptr<TitlePlugin> AppBootstrapRegistry::CreateTitlePlugin(const Text& name) const {
    const TitleModule* const title = FindTitle(name);
    if (title && title->makePlugin) return title->makePlugin();
    DebugLog::LogAndNotify(u"titles: there is no plug-in of " + name);
    return nullptr;
}

void AppBootstrapRegistry::VisitTitle(const Text& name, const std::function<void(TitlePlugin&)>& work) {
    MainThreadInvoker::Run([&] {
        // Created before the guard and so destroyed after it: prefix and key are back in place
        // when the plug-in goes.
        const std::unique_ptr<TitlePlugin> plugin = CreateTitlePlugin(name);
        if (!plugin) return;
        // FindTitle can't give null here, as the plug-in came from the same name.
        const TitleStorageGuard storage(GetPrefix(*FindTitle(name)));
        const Bytes known = GetTitleKey(name);
        // A key kept in the registry goes before the plug-in's own.
        XorScrambler::SetKey(known.IsNull() ? plugin->GetKey() : known);
        work(*plugin);
    });
}

std::optional<TitlePlugin::Answer> AppBootstrapRegistry::CallTitle(const Text& name,
                                                                   const std::any& argument) {
    std::optional<TitlePlugin::Answer> answer;
    // The answer stays empty if there is no plug-in, since the work is then not called.
    VisitTitle(name, [&](TitlePlugin& plugin) { answer = plugin.Call(argument); });
    return answer;
}

Bytes AppBootstrapRegistry::ExportSaves(const Text& name) {
    Bytes exported;
    VisitTitle(name, [&](TitlePlugin&) {
        const SaveDataFile saves(PlayersSaves, nullptr, GetTitleKey(name));
        const int32_t count = saves.GetCount();
        ByteArrayOutputStream output;
        // The count goes first and the saves follow by index, in the order in which
        // ReadExportedSaves takes them.
        BinarySerializer::WriteInt32(output, count);
        for (int32_t index = 0; index < count; ++index)
            BinarySerializer::WriteByteArray(output, saves.Load(index));
        exported = output.ToByteArray();
    });
    return exported;
}

void AppBootstrapRegistry::ImportSaves(const Text& name, const Bytes& bytes) {
    VisitTitle(name, [&](TitlePlugin&) {
        const SaveDataFile saves(PlayersSaves, nullptr, GetTitleKey(name));
        int32_t index = 0;
        // All saves are read before the first is written, so a damaged export throws without
        // changing any. Those read are written from index 0 on.
        for (const Bytes& save : ReadExportedSaves(bytes)) saves.Save(index++, save);
    });
}

// Keys

bool AppBootstrapRegistry::EnsureTitleKey(const Text& name) {
    if (name.IsNullOrEmpty()) return false;
    if (keys.contains(name)) return true;
    const std::unique_ptr<TitlePlugin> plugin = CreateTitlePlugin(name);
    if (!plugin) return false;
    // Given the current prefix, the guard leaves the storage where it is and serves to restore the
    // key.
    const TitleStorageGuard keepsTheKey(GameConfig::KeyPrefix);  // a plug-in may install its own
    keys.emplace(name, plugin->GetKey());
    return true;
}

void AppBootstrapRegistry::SetTitleKeyIfAbsent(const Text& name, const Bytes& key) {
    // The first key given for a title stays; later ones are ignored.
    if (!name.IsNullOrEmpty()) keys.try_emplace(name, key);
}

Bytes AppBootstrapRegistry::GetTitleKey(const Text& name) const {
    const auto entry = keys.find(name);
    // Null stands for an unknown title as well as for one stored with a null key.
    return entry == keys.end() ? nullptr : entry->second;
}

Text AppBootstrapRegistry::FindTitleOfKey(const Bytes& key) const {
    // Compares the bytes, so an equal copy of the key is found too. Entries with a null key are
    // passed over.
    for (const auto& [name, known] : keys)
        if (!known.IsNull() && std::ranges::equal(known.Span(), key.Span())) return name;
    return nullptr;
}

HostService* AppBootstrapRegistry::GetHostService() {
    // Made at the first request, by the default title whichever one runs. The registry keeps
    // ownership, so the pointer must not be deleted or used after the registry is gone; it is null
    // if no service is offered.
    if (!hostService && titles.front().makeService) hostService = titles.front().makeService();
    if (!hostService) DebugLog::LogAndNotify(u"titles: the default one offers no service");
    return hostService.get();
}

}  // namespace vorel
