#pragma once

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

enum ActionType : int { kCreateActionType = 1, kDeleteActionType, kAlterActionType };

enum ObjectType : int {
    kDatabaseObjectType = 1,
    kTableObjectType,
    kViewObjectType,
    kLinkObjectType,
    kTriggerObjectType,
    kConstraintObjectType,
    kSPObjectType,
    kFieldObjectType,
    kKeyValueObjectType,
    kUDF_AggrObjectType,
};

/// One line of JSON that describes a change of the schema. An unknown action or object type is null in it.
String CreateMessage(ActionType action, ObjectType objectType, String name);

}  // namespace qmx
