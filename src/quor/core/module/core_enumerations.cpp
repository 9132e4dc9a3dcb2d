#include "quor/core/module/core_enumerations.h"

#include "quor/core/module/module_builder.h"

namespace quor::internal {
namespace {

class_registration const message_ids(enums::MessageId::definition);
class_registration const warning_ids(enums::WarningID::definition);

}  // namespace
}  // namespace quor::internal
