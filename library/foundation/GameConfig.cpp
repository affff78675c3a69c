#include "library/foundation/GameConfig.h"

#include <algorithm>
#include <ctime>
#include <string>
#include <type_traits>

#include "engine/Files.h"
#include "engine/Folders.h"
#include "engine/Preferences.h"
#include "library/foundation/SystemUtil.h"

namespace vorel {
namespace {

struct Field {
    std::string_view name;
    std::variant<bool*, std::atomic<bool>*, int32_t*, Text*> target;
};

#define FIELD(name) \
    { #name, &GameConfig::name }
#define LANGUAGE(number) \
    { "LanguageEnabled" #number, &GameConfig::LanguageEnabled[number] }

/// Everything that an application may set: all but what the program itself counts and notes.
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
    FIELD(DebugOptionA),
    FIELD(DebugOptionB),
    FIELD(DebugOptionC),
    FIELD(DebugOptionD),
    FIELD(DebugOptionE),
    FIELD(DebugOptionF),
    FIELD(DebugOptionG),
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
    FIELD(TextOptionA),
    FIELD(TextOptionB),
    FIELD(TextTableName),
    FIELD(DesktopMode),
    FIELD(HostOptionA),
    FIELD(HostOptionB),
    FIELD(HostOptionC),
    FIELD(HostActionText),
    FIELD(StackOptionA),
    FIELD(DrawPassOption),
    FIELD(LayoutOptionA),
    FIELD(LayoutKind),
    FIELD(GraphicsOptionA),
    FIELD(GraphicsOptionB),
    FIELD(DeviceOptionA),
    FIELD(DeviceNumberA),
    FIELD(DeviceText),
    FIELD(DeviceLinkText),
    FIELD(PlatformSwitchA),
    FIELD(PostHostActions),
    FIELD(PlatformSwitchC),
    FIELD(SteamEnabled),
    FIELD(MasterGain),
    FIELD(UseSpecialStorageForKind2),
    FIELD(StorageOptionA),
    FIELD(MapStreamText),
    FIELD(PackedDataKey),
    FIELD(BootOptionA),
    FIELD(RequestOptionA),
    FIELD(RequestOptionB),
    FIELD(RequestOptionC),
    FIELD(SendEnvironmentReport),
    FIELD(SiteAddress),
    FIELD(PostAddress),
    FIELD(FormPostAddress),
    FIELD(ReportAddress),
    FIELD(AddressPart),
    FIELD(BaseAddress),
    FIELD(WebPageAddress),
    FIELD(ServerAddressA),
    FIELD(ServerAddressB),
    FIELD(ServerAddressC),
    FIELD(ServerAddressD),
    FIELD(ServerAddressE),
    FIELD(ServerAddressF),
    FIELD(ServerAddressG),
    FIELD(ApiAddress),
    FIELD(TestApiAddress),
    FIELD(BulkAddressA),
    FIELD(BulkAddressB),
    FIELD(TransferAddress),
    FIELD(RequestKey),
};

#undef FIELD
#undef LANGUAGE

/// False when the field is of another type than the value.
template <typename Target, typename Value>
bool Assign(Target* target, const Value& value) {
    constexpr bool Fits = std::is_same_v<Target, Value> ||
                          (std::is_same_v<Target, std::atomic<bool>> && std::is_same_v<Value, bool>);
    if constexpr (Fits) *target = value;
    return Fits;
}

void Apply(const Setting& setting) {
    const auto field = std::find_if(std::begin(Fields), std::end(Fields), [&](const Field& candidate) {
        return candidate.name == setting.name;
    });
    if (field == std::end(Fields)) return;

    const auto assign = [](auto* target, const auto& value) { return Assign(target, value); };
    if (!std::visit(assign, field->target, setting.value))
        throw FormatError("settings: " + std::string(setting.name) + " has a value of another type");
}

Text LocalTimeText() {
    const std::time_t now = SystemUtil::CurrentTimeMillis() / 1000;
    std::tm local = {};
    localtime_r(&now, &local);
    char text[sizeof "9999-12-31 23:59:59"];
    return Text::FromUtf8({text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local)});
}

std::string_view Trim(std::string_view text) {
    const size_t begin = text.find_first_not_of(" \t\r");
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(" \t\r") + 1 - begin);
}

}  // namespace

void GameConfig::ApplySettings(std::span<const Setting> settings) {
    if (settings.empty()) return;
    for (const Setting& setting : settings) Apply(setting);

    if (DesktopMode) {
        const std::string language = engine::Preferences::Shared().GetString("fixed-language");
        if (language == "automatic") LanguageIndex = -1;
        if (language == "0") LanguageIndex = 0;
        if (language == "1") LanguageIndex = 1;

        if (BuildDateText.IsNullOrEmpty()) BuildDateText = LocalTimeText();

        const auto namesTitle = [](const Setting& setting) { return setting.name == "TitleCode"; };
        if (std::none_of(settings.begin(), settings.end(), namesTitle))
            throw FormatError("settings: TitleCode is missing");
    }
    if (DevelopmentMode) LanguageEnabled.fill(true);
}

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
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        const size_t equals = line.find('=');
        if (equals != std::string_view::npos && Trim(line.substr(0, equals)) == wanted)
            return Text::FromUtf8(Trim(line.substr(equals + 1)));
    }
    return nullptr;
}

}  // namespace vorel
