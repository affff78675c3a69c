/*
 * Finds shipped files by trying a list of names in order. `ResolveLanguagePath` builds the list
 * from the display and the language, `StoredNames` turns each name into the forms the engine may
 * know, and `KeepFirst` stops at the first that exists. That search runs on the main thread while
 * the caller waits; the bytes are then read on the caller's own thread. Functions that take a very
 * name skip the first step and pass a list of one.
 */
#include "library/storage/files/ResourceLoader.h"

#include <algorithm>
#include <array>
#include <span>
#include <string>
#include <vector>

#include "engine/files/Resources.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/DisplayMetrics.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/storage/files/FilePart.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/packing/XorScrambler.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

namespace {

constexpr std::array<Text, 4> DensityFolders = {u"120dpi/", u"160dpi/", u"240dpi/", u"320dpi/"};

constexpr Text PlainInDevelopment = u"development.scrambled";

// The result is an index into `DensityFolders`. A density of 1.5 makes 240 dots per inch and class
// 2; 0.75 makes 120 and class 0.
int DensityClass(float density) {
    const auto dotsPerInch = static_cast<int32_t>(density * 160 + 0.5f);
    if (dotsPerInch >= 250) return 3;
    if (dotsPerInch >= 190) return 2;
    return dotsPerInch >= 140 && dotsPerInch < 180 ? 1 : 0;
}

/// The closest first: the display's own, the denser ones, the coarser ones, none.
std::vector<Text> DensityVariants() {
    const auto own = DensityFolders.begin() + DensityClass(DisplayMetrics::Density());
    std::vector<Text> folders(own, DensityFolders.end());
    // A reverse iterator made from `own` begins at the element before it. For class 2 the order is
    // 240, 320, 160, 120 and then no density folder.
    folders.insert(folders.end(), std::reverse_iterator(own), DensityFolders.rend());
    folders.push_back(u"");
    return folders;
}

// Fallback codes come first, but only while the thread's switch is on; the empty folder at the end
// stands for the file without a language.
std::vector<Text> LanguageVariants() {
    std::vector<Text> folders;
    const Array<Text> fallbacks = TextResources::GetFallbackCodes();
    if (!fallbacks.IsNull() && TextResources::GetThreadSwitch())
        for (const Text& code : fallbacks) folders.push_back(code + u"/");
    folders.push_back(TextResources::GetPerLanguageText() + u"/");
    folders.push_back(u"");
    return folders;
}

/// A file may be stored without the ending that it is asked for with.
std::array<std::string, 2> StoredNames(const Text& name) {
    const Text whole = (GameConfig::KeyPrefix + GameConfig::SubstituteForBuildKind(name)).Trim();
    const int32_t dot = whole.LastIndexOf(u'.');
    return {whole.ToUtf8(), whole.Substring(0, dot < 0 ? whole.Length() : dot).ToUtf8()};
}

// The search is one visit to the main thread, not one for each name. The lambda holds references
// to the caller's names, which is sound because the caller waits for the result. Both stored forms
// of a name are tried before the next variant.
std::shared_ptr<const engine::KeptFile> KeepFirst(std::span<const Text> names) {
    return MainThreadInvoker::RunWithResult([&]() -> std::shared_ptr<const engine::KeptFile> {
        for (const Text& name : names) {
            for (const std::string& stored : StoredNames(name)) {
                try {
                    if (auto file = engine::Resources::Keep(stored)) return file;
                } catch (const Error& error) {  // the next variant may serve
                    DebugLog::LogObject(error);
                }
            }
        }
        return nullptr;
    });
}

Bytes LoadFirst(std::span<const Text> names) {
    const auto file = KeepFirst(names);
    return file ? FilePart::All(file).Read() : nullptr;
}

std::unique_ptr<InputStream> StreamOver(const Bytes& bytes) {
    return bytes.IsNull() ? nullptr : std::make_unique<ByteArrayInputStream>(bytes);
}

// Names with a folder never count as scrambled, whatever their ending.
bool IsScrambled(const Text& name) {
    if (name.Contains(u"/") || (GameConfig::DevelopmentMode && name == PlainInDevelopment)) return false;
    return name.EndsWith(u".scrambled") || name.EndsWith(u"-scrambled");
}

}  // namespace

// "ui/star.png" splits into the folder "ui/" and the file "star.png"; the variants go between the
// two, as in "ui/240dpi/" plus a language folder plus "star.png".
Array<Text> ResourceLoader::ResolveLanguagePath(const Text& name) {
    Text folder, file;
    for (const Text& part : TextTools::SplitText(GameConfig::SubstituteForBuildKind(name), u"/")) {
        if (!file.IsNull()) folder += file + u"/";
        file = part;
    }

    const std::vector<Text> languages = LanguageVariants();
    std::vector<Text> names;
    // Density is the outer loop, so a file for the right density without a language comes before
    // one in the right language for another density.
    for (const Text& density : DensityVariants())
        for (const Text& language : languages) names.push_back(folder + density + language + file);
    return Array<Text>::Of(names);
}

bool ResourceLoader::Exists(const Text& name) {
    return MainThreadInvoker::RunWithResult(
        [&] { return std::ranges::any_of(StoredNames(name), engine::Resources::Exists); });
}

Bytes ResourceLoader::LoadResourceBytes(const Text& name) {
    const Bytes bytes = LoadFirst(ResolveLanguagePath(name).Span());
    // The name asked for decides, not the variant that was found. The bytes are changed in place.
    if (!bytes.IsNull() && descrambles && IsScrambled(name)) XorScrambler::UnapplyDefault(bytes);
    return bytes;
}

std::shared_ptr<const engine::KeptFile> ResourceLoader::KeepResource(const Text& name) {
    return KeepFirst(ResolveLanguagePath(name).Span());
}

Bytes ResourceLoader::LoadResourceBytesIn(const Text& folder, const Text& name) {
    const Array<Text> names = ResolveLanguagePath(name);
    // The folder goes in front of the whole path, density and language folders included. Nothing
    // is unscrambled on this way.
    for (Text& each : names) each = folder + u"/" + each.Replace(u"\\", u"/");
    return LoadFirst(names.Span());
}

std::unique_ptr<InputStream> ResourceLoader::OpenLocalizedStream(const Text& name) {
    return StreamOver(LoadFirst(ResolveLanguagePath(name).Span()));
}

std::unique_ptr<InputStream> ResourceLoader::OpenResourceStream(const Text& name) {
    // The very name is only the condition: what is opened may still be a better variant,
    // unscrambled where `LoadResourceBytes` does so.
    return Exists(name) ? StreamOver(LoadResourceBytes(name)) : nullptr;
}

Bytes ResourceLoader::LoadBytesOnMainThread(const Text& name) {
    return LoadFirst({&name, 1});
}

std::shared_ptr<const engine::KeptFile> ResourceLoader::KeepOnMainThread(const Text& name) {
    return KeepFirst({&name, 1});
}

std::unique_ptr<InputStream> ResourceLoader::OpenStream(const Text& name) {
    return StreamOver(LoadBytesOnMainThread(name));
}

}  // namespace vorel
