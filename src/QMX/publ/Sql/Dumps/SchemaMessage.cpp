#include "QMX/publ/Sql/Dumps/SchemaMessage.h"

#include <span>

#include "QMX/publ/Sql/Dumps/StringDumper.h"

namespace qmx {
namespace {

constexpr char const* kActions[] = {"kCreateActionType", "kDeleteActionType", "kAlterActionType"};
constexpr char const* kObjectTypes[] = {
    "kDatabaseObjectType",   "kTableObjectType", "kViewObjectType",  "kLinkObjectType",     "kTriggerObjectType",
    "kConstraintObjectType", "kSPObjectType",    "kFieldObjectType", "kKeyValueObjectType", "kUDF_AggrObjectType",
};

void WriteMember(ksql::StringDumper& dumper, char const* key, std::span<char const* const> names, int number) {
    dumper.Write("\"", key, "\": ");
    if (number >= 1 && number <= std::ssize(names))
        dumper.Write("\"", names[number - 1], "\", ");
    else
        dumper.Write("null, ");
}

}  // namespace

String CreateMessage(ActionType action, ObjectType objectType, String name) {
    ksql::StringDumper dumper;
    dumper.Write("{ ");
    WriteMember(dumper, "Action", kActions, action);
    WriteMember(dumper, "ObjectType", kObjectTypes, objectType);
    dumper.Write("\"ObjectName\": \"", name.addJsonEncoding(), "\" }");
    return std::move(dumper.mText);
}

}  // namespace qmx
