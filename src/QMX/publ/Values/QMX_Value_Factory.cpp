#include "QMX/publ/Values/QMX_Value_Factory.h"

#include <unordered_map>
#include <utility>

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"
#include "QMX/publ/Values/Containers/Value_Compound.h"
#include "QMX/publ/Values/Enums/EnumNames.h"
#include "QMX/publ/Values/Enums/Value_enum.h"
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx {
namespace {

/// Threads may still make values at exit.
auto& Creators() {
    static Eternal<std::unordered_map<unsigned int, ValueCreator>> creators;
    return *creators;
}

bool IsNullable(unsigned short flags) { return (flags & kNullableValueFlag) != 0; }

I_Value* MarkedRemote(I_Value* value, bool remote) {
    if (value && remote) value->put_IsRemote(true);
    return value;
}

I_Value* CreateEnum(smart_ptr<I_Type_Enumerated> const& type, bool nullable) {
    if (GetEnumValueType(type.get()) == kTypeEnum8)
        return nullable ? new Value_enum8_null(type) : new Value_enum8(type);
    return nullable ? new Value_enum16_null(type) : new Value_enum16(type);
}

}  // namespace

bool RegisterValue(unsigned int type, ValueCreator creator) {
    return creator && Creators().try_emplace(type, creator).second;
}

I_Value* CreateValueCompound(smart_ptr<ArrayOfSmartPtrs<I_Value_Ptr>> items) {
    return new Value_Compound(std::move(items));
}

namespace internal {

void RegisterStandardValues() {
    for (TypeFacts const& facts : kTypeFacts) RegisterValue(facts.type, facts.create);
}

I_Value* CreateValue(unsigned int type, unsigned short flags, void* param1, void* param2, bool remote) {
    auto const entry = Creators().find(type);
    if (entry == Creators().end()) return nullptr;
    return MarkedRemote(entry->second(IsNullable(flags), param1, param2), remote);
}

I_Value* CreateValueOfSize(unsigned int type, bool nullable, std::optional<unsigned int> size, bool remote,
                           I_Database* database) {
    auto const create = [&](void* param) {
        return CreateValue(type, nullable ? kNullableValueFlag : 0, param, nullptr, remote);
    };
    switch (FactsOf(type).datum) {
        case Datum::Date:
        case Datum::Time:
        case Datum::DateTime:
        case Datum::Variant:
        case Datum::Array: return create(database);
        default: break;
    }
    if (!size) return create(nullptr);
    if (type != kTypeFloat && type != kTypeDouble) return create(&*size);
    auto precision = static_cast<unsigned short>(*size);
    return create(&precision);
}

I_Value* CreateValue_String(unsigned short flags, int maxChars, smart_ptr<I_Localizable> localizable, bool remote) {
    return CreateValue(kTypeString, flags, &maxChars, localizable.get(), remote);
}

I_Value* CreateValue_VarChar(unsigned short flags, int maxChars, smart_ptr<I_Localizable> localizable, bool remote) {
    return CreateValue(kTypeVarChar, flags, &maxChars, localizable.get(), remote);
}

I_Value* CreateValue_Text(unsigned short flags, smart_ptr<I_Localizable> localizable, bool remote) {
    return CreateValue(kTypeText, flags, nullptr, localizable.get(), remote);
}

I_Value* CreateValue_JSON(unsigned short flags, smart_ptr<I_Localizable> localizable, bool remote) {
    return CreateValue(kTypeJSON, flags, nullptr, localizable.get(), remote);
}

I_Value* CreateValue_Enum(smart_ptr<I_Type_Enumerated> type, unsigned short flags, bool remote) {
    return MarkedRemote(CreateEnum(type, IsNullable(flags)), remote);
}

}  // namespace internal
}  // namespace qmx
