#include "QMX/publ/Util_classes/Readers/JsonValue.h"

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {
namespace {

bool AppendScalar(JsonValue value, String& out) {
    switch (value.tag()) {
        case JsonTag::kNumber: out.addDouble(value.number()); return true;
        case JsonTag::kString: out.append(value.text()); return true;
        case JsonTag::kBoolean: out.append(value.boolean() ? "true" : "false"); return true;
        default: return false;
    }
}

}  // namespace

bool GetSimpleValue(JsonValue const& object, String const& key, String& out) {
    if (object.tag() != JsonTag::kObject) return false;
    bool found = false;
    for (JsonMember const* member = object.members(); member; member = member->NextMember())
        if (key.caseCompare(member->key) == 0) found = AppendScalar(member->value, out);
    return found;
}

}  // namespace qmx
