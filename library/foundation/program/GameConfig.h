#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <span>
#include <string_view>
#include <variant>

#include "library/foundation/text/Text.h"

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
    static constexpr int32_t DesktopBuildKind = 4;
    static inline int32_t BuildKind = DesktopBuildKind;
    static inline int32_t ServerKind = 0;         // 1 to 4 choose among variants of the server's addresses
    static inline int32_t WebClientNumber = 100;  // told to the server in requests
    static inline int32_t TitleNumber = 25;       // the application's number, as the server knows it
    static inline Text TitleCode = u"concourse";
    static inline Text BuildDateText = u"";  // when empty, the time of the start
    static inline Text KeyPrefix = u"";      // before the names of preferences, storages and shipped files
    static inline Text DataFolderName = u"";

    // Switches for developers
    static inline std::atomic<bool> DevelopmentMode = Development;
    static inline bool SuppressDebugDisplay = Suppressed;
    static inline std::atomic<bool> LoggingEnabled = Development;
    static inline bool CountDrawStatistics = Development;
    static inline bool TextureDiagnostics = DebugDisplay;
    static inline bool CodecTimingSwitch = true;  // log how long packing takes
    static inline bool NumbersBesideLabels = false;
    static inline bool DebugMenus = Development;           // and the keys for developers
    static inline bool DebugLanguageLabel = DebugDisplay;  // on the title screen
    static inline bool HighFrameRate = false;              // 120 frames a second
    static inline bool DebugSlowMotion = DebugDisplay;     // while its key is held; and no catching up
    static inline bool DebugFastMotion = Development;      // the same with the other key

    // Language
    static inline int32_t LanguageIndex = -1;  // -1: chosen by itself; 0 and 1 fix it
    static inline bool LanguageFromSystemLocale = true;
    /// By the table of languages; the first also lets them be chosen.
    static inline std::array<bool, 14> LanguageEnabled = [] {
        std::array<bool, 14> all;
        all.fill(true);
        return all;
    }();
    static inline bool TitlesStartFresh = false;    // again and again, with preferences of their own
    static inline bool SingleBaseLanguage = false;  // texts are written in one language only
    static inline Text TextTableName = u"translations";

    // Device, host and drawing
    static inline bool DesktopMode = true;
    static inline bool HostStarted = false;  // set once the host has begun to start
    static inline bool HostPacesFrames = false;
    static inline bool AskHostAtStart = false;  // that of the platform
    static inline bool LargeScreenshots = false;
    static inline bool DrawOnlyVisibleScreens = false;
    static inline bool ButtonBarShown = false;
    static inline int32_t LayoutKind = 0;  // 4: the strip for notices is left out
    static inline bool ShrinkTextToFit = true;
    static inline bool ShrinkTextByLanguage = false;  // by its own percentage
    static inline int32_t TouchMarkerFrames = 0;      // for so long a touch is marked on the screen; 0: not
    static inline Text DeviceText = u"";
    static inline Text DeviceLinkText = u"";      // part of the address behind the pad's help
    static inline bool TextDialogEnabled = true;  // texts are typed in the host's own dialog
    static inline bool PostHostActions = true;    // dialogs are posted and answered later
    static inline bool OwnDialogsEnabled = true;  // lists are shown by the program itself
    static inline bool SteamEnabled = false;      // the platform's client is used
    static inline int32_t MasterGain = 20;        // on the desktop the sounds' own volumes come out tiny

    // Storage
    static inline bool UseMemoryStorage = true;  // for `DataKind::Memory`
    static inline bool MapStreamText = false;    // stored texts go through the translation of stored texts
    /// Scrambles packed data. Whoever exchanges it needs the same.
    static inline Text PackedDataKey = u"V6SK9WZ}#rotklcy(2bZqzp;[IJwE2Dn0xMEV*MsHoKt";

    // Server. The addresses come from settings; without them there is no server.
    static inline bool VersionCheckEnabled = false;
    static inline bool RewriteAddresses = false;
    static inline bool RequestTrailerEnabled = true;
    static inline bool NetworkEnabled = true;
    static inline std::atomic<bool> SendEnvironmentReport = true;
    /// Of this title's pages and services, with a "/" at its end. `ServerAddresses` makes the others from it.
    static inline Text SiteAddress = u"";
    static inline Text PostAddress = u"";
    static inline Text FormPostAddress = u"";
    static inline Text ReportAddress = u"";
    static inline Text AddressPart;
    static inline Text BaseAddress;
    static inline Text WebPageAddress;
    static inline Text RankingAddress, ScoreAddress, StartupAddress, StatusAddress, QueryAddress,
        FilesAddress;
    static inline Text ApiAddress, TestApiAddress;    // of what the server offers to every application
    static inline Text TestBulkAddress, BulkAddress;  // hosts for what is large
    static inline Text TransferAddress;               // takes reports and keeps what players hand over
    /// Scrambles the parameters of requests. The server needs the same.
    static inline Text RequestKey = u"q7T";

    // Counted while the program runs
    static inline int32_t ShapesDrawn = 0, PicturesDrawn = 0, LabelsDrawn = 0;
    static inline int32_t PicturePixelsDrawn = 0;
    static inline int32_t PicturePixelsInUse = 0;  // of the pictures that were drawn, each once
    static inline std::atomic<int32_t> TextureMemoryBytes = 0;
    static inline std::atomic<int32_t> FrameCounter = 0;  // of the frame passes; starts over after 2147483646

    /// What a game that is given to players sets: no menus, marks or log lines for developers.
    static std::span<const Setting> GetPlayerSettings();

    /// Puts every field back to what it was at the start.
    static void SetDefaults();

    /// Whose settings they are. A title that another has started is its guest, and leaves the build, the
    /// storage and the server as they are.
    enum class Title { Own, Guest };
    /// Copies the application's settings into the fields of their names, then what the player once chose.
    /// On the desktop they must hold a `TitleCode`; elsewhere that doesn't count. Settings without a namesake
    /// are passed over; one of another type raises a `FormatError`. No settings at all change nothing.
    static void ApplySettings(std::span<const Setting> settings, Title title = Title::Own);

    /// The name of a file as this build has it.
    static Text SubstituteForBuildKind(const Text& name);

    /// The model of this device, which the server is told; null when it is unknown. Asked once.
    static const Text& GetSystemPropertyObject();

    /// A value from the settings file that a player can write by hand; null without the file or the key.
    static Text ReadSettingFromFile(const Text& key);

    // Nothing asks for these now

    /// Whether a setting of this name fills a field.
    static bool HasField(std::string_view name);
};

}  // namespace vorel
