/*
 * Keeps a table that ties the name of each listed field to its starting value and to a setter that
 * checks types, so that settings given by name can be written and later undone. `ApplySettings`
 * drops what a guest may not change, sends the rest through the table, and then lets the stored
 * language and development mode override it. `SetDefaults` runs the starting values through the
 * same setters. The remaining functions stand apart: they adapt file names, name the device and
 * search a settings file written by hand.
 */
#include "library/foundation/program/GameConfig.h"

#include <algorithm>
#include <ctime>
#include <functional>
#include <string>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/text/Lines.h"

namespace vorel {
namespace {

// Gives atomic and ordinary fields the same plain value type, so a `Field` deduces `bool` from
// `std::atomic<bool>` too and can look for it in the variant.
template <typename Value>
Value ValueOf(const std::atomic<Value>& field) {
    return field;
}

template <typename Value>
Value ValueOf(const Value& field) {
    return field;
}

/// A field of the configuration, by its name. Made before `main`, it takes what the field holds as the
/// default.
struct Field {
    using Value = decltype(Setting::value);

    template <typename Target>
    Field(std::string_view name, Target* target)
        : name(name), initial(ValueOf(*target)), set([name, target](const Value& value) {
              // The held type must match exactly and nothing is converted: `true` for the
              // `int32_t` field `LanguageIndex` throws instead of becoming 1.
              const auto* const fitting = std::get_if<decltype(ValueOf(*target))>(&value);
              if (!fitting)
                  throw FormatError("settings: " + std::string(name) + " has a value of another type");
              *target = *fitting;
          }) {}

    std::string_view name;
    Value initial;
    std::function<void(const Value&)> set;
};

// The name is spelled from the field itself, so renaming a field also renames the setting that
// reaches it.
#define FIELD(name) \
    { #name, &GameConfig::name }
// A `Value` can't hold the whole array, so its elements have rows of their own: `LANGUAGE(3)` is
// named `LanguageEnabled3` and points to element 3.
#define LANGUAGE(number) \
    { "LanguageEnabled" #number, &GameConfig::LanguageEnabled[number] }

// The running counters have rows too, so `SetDefaults` also winds them back.
const Field Fields[] = {
    FIELD(BuildKind),
    FIELD(ServerKind),
    FIELD(WebClientNumber),
    FIELD(TitleNumber),
    FIELD(TitleCode),
    FIELD(BuildDateText),
    FIELD(KeyPrefix),
    FIELD(DataFolderName),
    FIELD(DevelopmentMode),
    FIELD(SuppressDebugDisplay),
    FIELD(LoggingEnabled),
    FIELD(CountDrawStatistics),
    FIELD(TextureDiagnostics),
    FIELD(CodecTimingSwitch),
    FIELD(NumbersBesideLabels),
    FIELD(DebugMenus),
    FIELD(DebugLanguageLabel),
    FIELD(HighFrameRate),
    FIELD(DebugSlowMotion),
    FIELD(DebugFastMotion),
    FIELD(LanguageIndex),
    FIELD(LanguageFromSystemLocale),
    LANGUAGE(0),
    LANGUAGE(1),
    LANGUAGE(2),
    LANGUAGE(3),
    LANGUAGE(4),
    LANGUAGE(5),
    LANGUAGE(6),
    LANGUAGE(7),
    LANGUAGE(8),
    LANGUAGE(9),
    LANGUAGE(10),
    LANGUAGE(11),
    LANGUAGE(12),
    LANGUAGE(13),
    FIELD(TitlesStartFresh),
    FIELD(SingleBaseLanguage),
    FIELD(TextTableName),
    FIELD(DesktopMode),
    FIELD(HostStarted),
    FIELD(HostPacesFrames),
    FIELD(AskHostAtStart),
    FIELD(LargeScreenshots),
    FIELD(DrawOnlyVisibleScreens),
    FIELD(ButtonBarShown),
    FIELD(LayoutKind),
    FIELD(ShrinkTextToFit),
    FIELD(ShrinkTextByLanguage),
    FIELD(TouchMarkerFrames),
    FIELD(DeviceText),
    FIELD(DeviceLinkText),
    FIELD(TextDialogEnabled),
    FIELD(PostHostActions),
    FIELD(OwnDialogsEnabled),
    FIELD(SteamEnabled),
    FIELD(MasterGain),
    FIELD(UseMemoryStorage),
    FIELD(MapStreamText),
    FIELD(PackedDataKey),
    FIELD(VersionCheckEnabled),
    FIELD(RewriteAddresses),
    FIELD(RequestTrailerEnabled),
    FIELD(NetworkEnabled),
    FIELD(SendEnvironmentReport),
    FIELD(SiteAddress),
    FIELD(PostAddress),
    FIELD(FormPostAddress),
    FIELD(ReportAddress),
    FIELD(AddressPart),
    FIELD(BaseAddress),
    FIELD(WebPageAddress),
    FIELD(RankingAddress),
    FIELD(ScoreAddress),
    FIELD(StartupAddress),
    FIELD(StatusAddress),
    FIELD(QueryAddress),
    FIELD(FilesAddress),
    FIELD(ApiAddress),
    FIELD(TestApiAddress),
    FIELD(TestBulkAddress),
    FIELD(BulkAddress),
    FIELD(TransferAddress),
    FIELD(RequestKey),
    FIELD(ShapesDrawn),
    FIELD(PicturesDrawn),
    FIELD(PicturePixelsDrawn),
    FIELD(PicturePixelsInUse),
    FIELD(LabelsDrawn),
    FIELD(TextureMemoryBytes),
    FIELD(FrameCounter),
};

#undef FIELD
#undef LANGUAGE

/// What a guest has no say in.
constexpr std::string_view ExcludedSettingNames[] = {
    "BuildKind",           "ServerKind",          "DevelopmentMode",  "SuppressDebugDisplay",
    "LoggingEnabled",      "DesktopMode",         "SteamEnabled",     "LanguageIndex",
    "KeyPrefix",           "DataFolderName",      "TitlesStartFresh", "UseMemoryStorage",
    "VersionCheckEnabled", "NumbersBesideLabels", "ButtonBarShown",   "SiteAddress",
    "PostAddress",         "FormPostAddress",     "ReportAddress",    "ApiAddress",
    "TestApiAddress",      "TransferAddress",     "TestBulkAddress",  "BulkAddress",
    "RequestKey",          "PackedDataKey",
};

void Apply(const Setting& setting) {
    const auto field = std::ranges::find(Fields, setting.name, &Field::name);
    if (field != std::end(Fields)) field->set(setting.value);
}

Text LocalTimeText() {
    const std::time_t now = SystemUtil::CurrentTimeMillis() / 1000;
    std::tm local = {};
    localtime_r(&now, &local);
    // The sample date gives the buffer 19 characters and a terminator. `strftime` returns 19,
    // without the terminator, and that becomes the length of the text.
    char text[sizeof "9999-12-31 23:59:59"];
    return Text::FromUtf8({text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local)});
}

}  // namespace

std::span<const Setting> GameConfig::GetPlayerSettings() {
    // Static, so the returned span stays valid. There is no `TitleCode` among these, so on the
    // desktop they must be joined with one before `ApplySettings` gets them.
    static const Setting Settings[] = {
        {"DevelopmentMode", false},
        {"LoggingEnabled", false},
        {"CountDrawStatistics", false},
        {"TextureDiagnostics", false},
        {"CodecTimingSwitch", false},
        {"DebugMenus", false},
        {"DebugLanguageLabel", false},
        {"DebugSlowMotion", false},
        {"DebugFastMotion", false},
    };
    return Settings;
}

bool GameConfig::HasField(std::string_view name) {
    return std::ranges::find(Fields, name, &Field::name) != std::end(Fields);
}

void GameConfig::SetDefaults() {
    for (const Field& field : Fields) field.set(field.initial);
}

void GameConfig::ApplySettings(std::span<const Setting> settings, Title title) {
    // Returns before the check for `TitleCode`, so an empty list doesn't throw on the desktop
    // either.
    if (settings.empty()) return;

    const Setting* titleCode = nullptr;
    for (const Setting& setting : settings) {
        if (title == Title::Guest && std::ranges::count(ExcludedSettingNames, setting.name) > 0) continue;
        // Held back because `DesktopMode`, which decides whether it counts, may come later in the
        // same list. Of several, the last wins.
        if (setting.name == "TitleCode")
            titleCode = &setting;
        else
            Apply(setting);
    }

    if (DesktopMode) {
        // Read after the loop, so the player's choice beats a `LanguageIndex` from the settings.
        // Any other stored text leaves the index alone.
        const std::string language = engine::Preferences::Shared().GetString("fixed-language");
        if (language == "automatic") LanguageIndex = -1;
        if (language == "0") LanguageIndex = 0;
        if (language == "1") LanguageIndex = 1;

        if (BuildDateText.IsNullOrEmpty()) BuildDateText = LocalTimeText();

        // The fields set above keep their new values when this throws.
        if (!titleCode) throw FormatError("settings: TitleCode is missing");
        Apply(*titleCode);
    }
    // Comes last, and so undoes a setting such as `LanguageEnabled3` = false while development
    // mode is on.
    if (DevelopmentMode) LanguageEnabled.fill(true);
}

// With the default build kind 4, `menu@phone` becomes `menu@desktop`. Kinds outside 2 to 4 get the
// name back unchanged.
Text GameConfig::SubstituteForBuildKind(const Text& name) {
    if (BuildKind < 2 || BuildKind > 4) return name;
    // A name can come through here several times, so nothing that is put in may be found again.
    return name.Replace(u"@phone", u"@desktop").Replace(u"@touch", u"@pointer");
}

const Text& GameConfig::GetSystemPropertyObject() {
    static const Text model = SystemUtil::GetDeviceProperty(SystemUtil::DeviceModel);
    return model;
}

Text GameConfig::ReadSettingFromFile(const Text& key) {
    const auto bytes = engine::Files::Read(engine::Folders::Config() / "settings.txt");
    if (!bytes) return nullptr;

    const std::string wanted = key.ToUtf8();
    std::string_view rest(reinterpret_cast<const char*>(bytes->data()), bytes->size());
    while (!rest.empty()) {
        const std::string_view line = TakeLine(rest);
        // Splits at the first equals sign, so `name=a=b` gives `a=b`. Lines without one are
        // skipped, and the first line with the key wins.
        const size_t equals = line.find('=');
        if (equals != std::string_view::npos && TrimBlanks(line.substr(0, equals)) == wanted)
            return Text::FromUtf8(TrimBlanks(line.substr(equals + 1)));
    }
    return nullptr;
}

}  // namespace vorel
