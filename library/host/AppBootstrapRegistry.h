#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/host/StaticField.h"

namespace engine {
class Application;
}

namespace vorel {

class AppHost;

/// What a title offers to the launcher while it doesn't run.
class TitlePlugin {
public:
    using Answer = std::map<Text, std::any>;

    virtual ~TitlePlugin() = default;
    virtual Bytes GetKey() = 0;  // that its saves are scrambled with
    virtual Answer Call(const std::any& argument) = 0;
};

/// What the default title offers to those that it starts. Its own class says what that is.
class HostService {
public:
    virtual ~HostService() = default;
};

/// A game among those that the program holds. What it doesn't have stays null.
struct TitleModule {
    Text name = nullptr;
    std::function<std::unique_ptr<AppHost>()> makeApplication = nullptr;
    std::function<std::unique_ptr<TitlePlugin>()> makePlugin = nullptr;
    std::function<std::unique_ptr<HostService>()> makeService = nullptr;  // of the default title
    std::vector<StaticField> statics = {};  // that each start finds as the first one did
};

/// While one lives, the saves and preferences are those behind the prefix. Afterwards the prefix and the
/// scrambler's key are what they were.
class [[nodiscard]] TitleStorageGuard {
public:
    explicit TitleStorageGuard(const Text& prefix);
    ~TitleStorageGuard();
    TitleStorageGuard(const TitleStorageGuard&) = delete;
    TitleStorageGuard& operator=(const TitleStorageGuard&) = delete;

private:
    const Text prefixBefore;
    const Bytes keyBefore;
};

/// Lets one program be several games, one at a time in the same window: a default title, and those that it
/// boots. Each has saves and a key of its own. A program with one title needs no registry.
///
/// Main thread only, but where it says otherwise.
class AppBootstrapRegistry {
public:
    enum BootFlag : int32_t { Plain = 1, ShowsButtonBar = 4, BackToDefault = 32 };

    /// The first title is the default one.
    explicit AppBootstrapRegistry(std::vector<TitleModule> titles);
    ~AppBootstrapRegistry();
    AppBootstrapRegistry(const AppBootstrapRegistry&) = delete;
    AppBootstrapRegistry& operator=(const AppBootstrapRegistry&) = delete;

    static AppBootstrapRegistry* GetInstance() { return instance; }  // null: the program is one title

    // Running

    bool IsDefaultTitle() const { return running == &titles.front(); }
    /// The first start of the running title notes its static fields, and every later one gets them back.
    void ResetStatics();

    // Nothing asks for these now

    // Running

    /// Runs the default title, then each that is booted, until one ends without naming the next.
    void Run(engine::Application& application);
    /// Ends the running title after this frame, and starts that one; without a name the default title, unless
    /// it runs. An `Error` outside `Run`, and for a title that can't be started. Any thread.
    void Boot(const Text& name, int32_t flags, const std::any& argument = {});
    const TitleModule& GetTitleModule() const { return *running; }
    const std::any& GetBootArgument() const { return bootArgument; }
    int32_t GetBootFlags() const { return bootFlags; }
    void ResetBootFlags() { bootFlags = Plain; }

    // Titles that don't run. Any thread. One without a plug-in is logged, and nothing is done.
    std::optional<TitlePlugin::Answer> CallTitle(const Text& name, const std::any& argument);
    /// Their count, then each save with its length. A damaged one raises a `ChecksumMismatchException`.
    Bytes ExportSaves(const Text& name);
    /// Changes nothing when the bytes are cut off.
    void ImportSaves(const Text& name, const Bytes& bytes);

    // The keys of the titles
    /// Asks the title's plug-in, unless its key is known. False: there is none.
    bool EnsureTitleKey(const Text& name);
    void SetTitleKeyIfAbsent(const Text& name, const Bytes& key);
    Bytes GetTitleKey(const Text& name) const;    // null: not known
    Text FindTitleOfKey(const Bytes& key) const;  // null: nobody's

    // The default title
    HostService* GetHostService();  // null: it has none
    /// Hands the work that service, and has it work on the default title's storage.
    template <typename Work>
    auto RunInDefaultContext(Work work) {
        const TitleStorageGuard storage(u"");
        return work(GetHostService());
    }

private:
    const TitleModule* FindTitle(const Text& name) const;
    Text GetPrefix(const TitleModule& title) const;
    std::unique_ptr<TitlePlugin> CreateTitlePlugin(const Text& name) const;
    /// Runs the work on the main thread, with the title's storage and key.
    void VisitTitle(const Text& name, const std::function<void(TitlePlugin&)>& work);
    void BootTitle(const Text& name, int32_t flags, const std::any& argument);
    void SwitchTo(const TitleModule& title);
    static void ReleaseResources();

    static inline AppBootstrapRegistry* instance = nullptr;

    const std::vector<TitleModule> titles;
    const TitleModule* running;
    const TitleModule* booted = nullptr;         // takes over after this frame
    engine::Application* application = nullptr;  // during `Run`
    std::any bootArgument;
    int32_t bootFlags = 0;

    std::unique_ptr<HostService> hostService;
    std::map<Text, Bytes> keys;                                    // by title
    std::map<Text, std::vector<StaticField::Snapshot>> snapshots;  // by title
};

}  // namespace vorel
