#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <span>
#include <string_view>
#include <variant>

#include "library/foundation/Text.h"

namespace vorel {

/// One setting of the application, by the name of the `GameConfig` field that it fills.
struct Setting {
    std::string_view name;
    std::variant<bool, int32_t, Text> value;
};

/// The switches, numbers and texts that the whole program reads. Every start begins from the defaults below,
/// which are those of a development build; the application then applies its own. Written on the main thread
/// only.
///
/// A new field also gets a row in the table of `GameConfig.cpp`, by which it is set and put back.
class GameConfig {
    static constexpr bool Development = true;
    static constexpr bool Suppressed = false;
    static constexpr bool DebugDisplay = Development && !Suppressed;

public:
    // What was built
    static constexpr int32_t DesktopBuild = 4;
    static inline int32_t BuildKind = DesktopBuild;
    static inline int32_t ServerKind = 0;         // 1 to 4 choose among variants of the server's addresses
    static inline int32_t WebClientNumber = 100;  // told to the server in requests
    static inline int32_t TitleNumber = 25;       // the application's number, as the server knows it
    static inline Text TitleCode = u"concourse";
    static inline Text BuildDateText = u"";           // when empty, the time of the start
    static inline bool ConfigSourceHasEntry = false;  // the settings have named a `BuildDateText`
    static inline Text KeyPrefix = u"";  // before the names of preferences, storages and shipped files
    static inline Text DataFolderName = u"";

    // Switches for developers
    static inline std::atomic<bool> DevelopmentMode = Development;
    static inline bool SuppressDebugDisplay = Suppressed;
    static inline bool ReleaseMode = !Development;
    static inline std::atomic<bool> LoggingEnabled = Development;
    static inline bool CountDrawStatistics = Development;
    static inline bool TextureDiagnostics = DebugDisplay;
    static inline bool CodecTimingSwitch = true;     // log how long packing takes
    static inline bool DebugOptionA = false;         // numbers beside labels
    static inline bool DebugOptionB = Development;   // debug keys and menus
    static inline bool DebugOptionC = DebugDisplay;  // the language shown on the title screen
    static inline bool DebugOptionD = DebugDisplay;  // platform texts while the profile loads
    static inline bool DebugOptionE = false;         // 120 frames a second
    static inline bool DebugOptionF = DebugDisplay;  // slow keys, catching up after slow frames
    static inline bool DebugOptionG = Development;   // fast keys

    // Language
    static inline int32_t LanguageIndex = -1;  // -1: chosen by itself; 0 and 1 fix it
    static inline bool LanguageFromSystemLocale = true;
    /// By the table of languages; the first also lets them be chosen.
    static inline std::array<bool, 14> LanguageEnabled = [] {
        std::array<bool, 14> all;
        all.fill(true);
        return all;
    }();
    static inline bool TextOptionA = false;  // restarted titles start fresh, with preferences of their own
    static inline bool TextOptionB = false;  // only one language that texts are written in
    static inline Text TextTableName = u"translations";

    // Device, host and drawing
    static inline bool DesktopMode = true;
    static inline bool HostStarted = false;  // set once the host has begun to start
    static inline bool HostOptionA = false;  // landscape is fixed by the platform
    static inline bool HostOptionB = false;  // the host paces the frames itself
    static inline bool HostOptionC = false;  // ask the platform's host at the start
    static inline Text HostActionText = u"";
    static inline bool StackOptionA = false;
    static inline bool DrawPassOption = false;   // draw only the screens that can be seen
    static inline bool LayoutOptionA = false;    // the bar of buttons is shown
    static inline int32_t LayoutKind = 0;        // 4: the strip for notices is left out
    static inline bool GraphicsOptionA = true;   // letters may shrink to fit
    static inline bool GraphicsOptionB = false;  // letters shrink by the language's own percentage
    static inline bool DeviceOptionA = false;
    static inline int32_t DeviceNumberA = 0;  // frames for which a touch is marked on the screen
    static inline Text DeviceText = u"";
    static inline Text DeviceLinkText = u"";    // part of the address behind the pad's help
    static inline bool PlatformSwitchA = true;  // text is entered in a dialog of its own
    static inline bool PostHostActions = true;  // dialogs are posted and answered later
    static inline bool PlatformSwitchC = true;  // dialogs are drawn by the program itself
    static inline bool SteamEnabled = false;    // the platform's client is used
    static inline int32_t MasterGain = 20;      // on the desktop the sounds' own volumes come out tiny

    // Storage
    static inline bool UseSpecialStorageForKind2 = true;  // data kind 2 lives in memory
    static inline bool StorageOptionA = false;
    static inline bool MapStreamText = false;  // stored texts go through the translation of stored texts
    /// Scrambles packed data. Whoever exchanges it needs the same.
    static inline Text PackedDataKey = u"V6SK9WZ}#rotklcy(2bZqzp;[IJwE2Dn0xMEV*MsHoKt";

    // Server. The addresses come from settings; without them there is no server.
    static inline bool BootOptionA = false;     // ask whether there is a newer version
    static inline bool RequestOptionA = false;  // special addresses are rewritten
    static inline bool RequestOptionB = true;   // requests end with a trailer
    static inline bool RequestOptionC = true;   // the network may be used
    static inline std::atomic<bool> SendEnvironmentReport = true;
    /// Of this title's pages and services, with a "/" at its end. `ComposeLabel` makes the others from it.
    static inline Text SiteAddress = u"";
    static inline Text PostAddress = u"";
    static inline Text FormPostAddress = u"";
    static inline Text ReportAddress = u"";
    static inline Text AddressPart;
    static inline Text BaseAddress;
    static inline Text WebPageAddress;
    static inline Text ServerAddressA, ServerAddressB, ServerAddressC, ServerAddressD, ServerAddressE,
        ServerAddressF, ServerAddressG;
    static inline Text ApiAddress, TestApiAddress;  // of what the server offers to every application
    static inline Text BulkAddressA, BulkAddressB;  // hosts for what is large
    static inline Text TransferAddress;             // takes reports and keeps what players hand over
    /// Scrambles the parameters of requests. The server needs the same.
    static inline Text RequestKey = u"q7T";

    // For the application's own use: the library reads none of them
    static inline bool SharedFlag = false;
    static inline bool SpareFlagA = true, SpareFlagB = true, SpareFlagC = true;
    static inline bool SpareFlagD = false, SpareFlagE = false, SpareFlagF = false;
    static inline bool SpareFlagG = true, SpareFlagH = true, SpareFlagI = true;
    static inline bool SpareFlagJ = false, SpareFlagK = Development;
    static inline bool SpareFlagL = DebugDisplay, SpareFlagM = false;  // off in recorded runs
    static inline bool SpareFlagN = DebugDisplay, SpareFlagO = DebugDisplay;
    static inline int32_t SpareNumberA = 30, SpareNumberB = 1, SpareNumberC = 0;
    static inline Text SpareTextA = u"", SpareTextB = u"", SpareTextC, SpareTextD, SpareTextE = u"";

    // Counted while the program runs
    static inline int32_t DrawCountA = 0, DrawCountB = 0, DrawCountC = 0, DrawCountD = 0, DrawCountE = 0;
    static inline std::atomic<int32_t> TextureMemoryBytes = 0;
    static inline std::atomic<int32_t> FrameCounter = 0;  // of the frame passes; starts over after 2147483646

    /// What a game that is given to players sets: no menus, marks or log lines for developers.
    static std::span<const Setting> GetPlayerSettings();
    /// Whether a setting of this name fills a field.
    static bool HasField(std::string_view name);

    /// Puts every field back to what it was at the start.
    static void SetDefaults();

    /// Whose settings they are. A title that another has started is its guest, and leaves the build, the
    /// storage and the server as they are.
    enum class Title { Own, Guest };
    /// Copies the application's settings into the fields of their names, then what the player once chose.
    /// On the desktop they must hold a `TitleCode`; elsewhere that doesn't count. Settings without a namesake
    /// are passed over; one of another type raises a `FormatError`. No settings at all change nothing.
    static void ApplySettings(std::span<const Setting> settings, Title title = Title::Own);

    /// Makes the server's addresses, once, when the game begins. Builds that are given to players have them
    /// from `SiteAddress`, others from the base address. Without one, all stay as the settings gave them.
    static void ComposeLabel(const Text& baseAddress);
    /// Whether the program speaks with the server for tests, in place of the one that players use.
    static bool UsesTestServer();

    /// The name of a file as this build has it.
    static Text SubstituteForBuildKind(const Text& name);

    /// The model of this device, which the server is told; null when it is unknown. Asked once.
    static const Text& GetSystemPropertyObject();

    /// A value from the settings file that a player can write by hand; null without the file or the key.
    static Text ReadSettingFromFile(const Text& key);
};

}  // namespace vorel
