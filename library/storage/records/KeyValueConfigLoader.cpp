/*
 * Fills the fields of a loader from a text file of `name = value` lines, and hands field values on
 * to properties or config entries. The file is named after the dynamic type of the object, and
 * reflection finds the field by its name. The type of the field's present value decides how the
 * text is parsed. Errors while loading are logged and not passed on, and a value that can't be
 * parsed leaves its field as it was.
 */
#include "library/storage/records/KeyValueConfigLoader.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "library/foundation/maths/Vectors.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourceLoader.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

bool ParseBool(const Text& text) {
    const bool isTrue = StringUtil::EqualsIgnoreCase(text, u"true");
    if (!isTrue && !StringUtil::EqualsIgnoreCase(text, u"false"))
        throw FormatError("neither true nor false: " + text.ToUtf8());
    return isTrue;
}

/// `x, y, z, w`
FloatVector4 ParseVector(const Text& text) {
    const Array<Text> parts = TextTools::SplitText(text, u",");
    if (parts.Length() != 4) throw FormatError("not four numbers: " + text.ToUtf8());
    const auto number = [&](int32_t index) { return BoxedFloat::Parse(parts[index]); };
    return {number(0), number(1), number(2), number(3)};
}

// Types are matched exactly, without conversion: an `int16_t` field, for example, ends in the
// error at the bottom.
std::any Parse(const Text& text, const std::type_info& type) {
    if (type == typeid(int32_t)) return BoxedInt::Parse(text);
    if (type == typeid(int64_t)) return BoxedLong::Parse(text);
    if (type == typeid(float)) return BoxedFloat::Parse(text);
    if (type == typeid(double)) return BoxedDouble::Parse(text);
    if (type == typeid(bool)) return ParseBool(text);
    if (type == typeid(Text)) return text;
    if (type == typeid(FloatVector4)) return ParseVector(text);
    if (type == typeid(FloatColor)) return ColorArgb(BoxedInt::Parse(text)).ToFloats();
    throw Error("a value of this type can't be read from text");
}

}  // namespace

Text KeyValueConfigLoader::NameOf(const std::type_info& type) {
    const Text& name = ReflectionInvoker::ResolveType(type).typeName;
    // Drops everything up to the last dot, so `a.b.Name` becomes `Name`.
    return name.Substring(name.LastIndexOf(u'.') + 1);
}

void KeyValueConfigLoader::LoadFromTextAsset() {
    // The flag is set before the mode is looked at, so the file is tried at most once, even if
    // desktop mode or an error kept it from being read. `OnLoaded` still runs on each call.
    if (!std::exchange(loaded, true) && !GameConfig::DesktopMode) {
        try {
            const Text name = u"config/" + NameOf(typeid(*this)) + u".txt";
            const Bytes bytes = ResourceLoader::LoadBytesOnMainThread(name);
            if (!bytes.IsNull())
                for (const Text& line : TextTools::SplitText(TextTools::DecodeText(bytes), u"\n"))
                    ReadLine(line);
        } catch (const std::exception& error) {
            DebugLog::LogObject(error);
        }
    }
    OnLoaded();
}

// The first `=` splits the line, so `a=b=c` sets the field `a` from `b=c`. The try block covers a
// single line, so a bad one is logged and the next is still read; a blank line counts as bad, as
// it has no `=`.
void KeyValueConfigLoader::ReadLine(const Text& line) {
    try {
        const int32_t sign = line.IndexOf(u'=');
        if (sign < 0) throw FormatError("no '=' in the line: " + line.ToUtf8());
        const NamedMembers::Value& field = ReflectionInvoker::FindField(
            ReflectionInvoker::ResolveType(typeid(*this)), line.Substring(0, sign).Trim());
        void* const self = ReflectionInvoker::Address(*this);
        field.set(self, Parse(line.Substring(sign + 1).Trim(), field.get(self).type()));
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);
    }
}

std::vector<ConfigEntry> KeyValueConfigLoader::GetEntries() {
    entries.clear();
    CollectEntries();
    return entries;
}

void KeyValueConfigLoader::HandOn(const NamedMembers& type, void* object,
                                  const std::vector<ConfigEntry>& known, bool mark) {
    for (const auto& [name, field] : type.values) {
        if (field.mark != mark) continue;

        const int32_t end = name.Length() - (name.EndsWith(u"_") ? 1 : 0);
        // `speed_` becomes `Speed`: the first letter is raised and one trailing underscore
        // dropped.
        const Text property = StringUtil::ToUpperCase(name.Substring(0, 1)) + name.Substring(1, end);
        // Entries are looked up by the raw field name, such as `speed_`, not by the property name.
        // A matching property goes first, and an entry without a `write` function is passed over
        // with no message.
        const auto entry = std::ranges::find(known, name, &ConfigEntry::key);
        if (const auto found = type.values.find(property);
            found != type.values.end() && found->second.isProperty)
            found->second.set(object, field.get(object));
        else if (entry == known.end())
            DebugLog::LogAndNotify(u"no property takes the field: " + property);
        else if (entry->write)
            entry->write(field.get(object));
    }
}

}  // namespace vorel
