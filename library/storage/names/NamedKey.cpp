/*
 * Builds, prints and stores a number together with the names of the constant and the class that
 * declare it. The constructor and Read both pass the names through StringPool, so keys share equal
 * texts, and neither may run on two threads at once.
 */
#include "library/storage/names/NamedKey.h"

#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/names/StringPool.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {

const NamedKey NamedKey::None;

NamedKey::NamedKey(int32_t code, const Text& typeName, const Text& fieldName)
    : code(code),
      fieldName(StringPool::Intern(fieldName)),
      typeName(StringPool::Intern(typeName)),
      keyText(code == -1 ? Text(u"") : StringPool::Intern(typeName + u":" + BoxedInt::ToText(code))) {}

Text NamedKey::ToText() const {
    const Text text = fieldName + u"(" + BoxedInt::ToText(code) + u")";
    // Code 7 in field X of class a.b.C gives b.C:X(7), since the cut comes at the first dot.
    const int32_t dot = typeName.IsNull() ? -1 : typeName.IndexOf(u'.');
    return dot < 0 ? text : typeName.Substring(dot + 1) + u":" + text;
}

void NamedKey::Write(OutputStream& output) const {
    // Read takes the values in this same order.
    BinarySerializer::WriteString(output, fieldName);
    BinarySerializer::WriteString(output, typeName);
    BinarySerializer::WriteString(output, keyText);
    BinarySerializer::WriteInt32(output, code);
}

void NamedKey::Read(InputStream& input) {
    fieldName = StringPool::Intern(BinarySerializer::ReadString(input));
    typeName = StringPool::Intern(BinarySerializer::ReadString(input));
    keyText = StringPool::Intern(BinarySerializer::ReadString(input));
    code = BinarySerializer::ReadInt32(input);
}

}  // namespace vorel
