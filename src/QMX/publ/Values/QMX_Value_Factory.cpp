#include "QMX/publ/Values/QMX_Value_Factory.h"

#include <unordered_map>
#include <utility>

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"
#include "QMX/publ/Values/Containers/Value_Compound.h"
#include "QMX/publ/Values/Enums/EnumNames.h"
#include "QMX/publ/Values/Enums/Value_enum.h"
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx {
namespace {

std::unordered_map<unsigned int, ValueCreator> gValueFactory;

bool IsNullable(unsigned short inFlags) { return (inFlags & kNullableValueFlag) != 0; }

I_Value* MarkedRemote(I_Value* inValue, bool inRemote) {
    if (inValue && inRemote) inValue->put_IsRemote(true);
    return inValue;
}

I_Value* CreateEnum(smart_ptr<I_Type_Enumerated> const& inType, bool inNullable) {
    if (GetEnumValueType(inType.get()) == kTypeEnum8)
        return inNullable ? new Value_enum8_null(inType) : new Value_enum8(inType);
    return inNullable ? new Value_enum16_null(inType) : new Value_enum16(inType);
}

}  // namespace

bool RegisterValue(unsigned int inType, ValueCreator inCreator) {
    return inCreator && gValueFactory.try_emplace(inType, inCreator).second;
}

I_Value* CreateValueCompound(smart_ptr<ArrayOfSmartPtrs<I_Value_Ptr>> inItems) {
    return new Value_Compound(std::move(inItems));
}

namespace internal {

void RegisterStandardValues() {
    for (TypeFacts const& facts : kTypeFacts) RegisterValue(facts.type, facts.create);
}

I_Value* CreateValue(unsigned int inType, unsigned short inFlags, void* inParam1, void* inParam2, bool inRemote) {
    auto const entry = gValueFactory.find(inType);
    if (entry == gValueFactory.end()) return nullptr;
    return MarkedRemote(entry->second(IsNullable(inFlags), inParam1, inParam2), inRemote);
}

I_Value* CreateValueOfSize(unsigned int inType, bool inNullable, std::optional<unsigned int> inSize, bool inRemote,
                           I_Database* inDatabase) {
    auto const create = [&](void* inParam) {
        return CreateValue(inType, inNullable ? kNullableValueFlag : 0, inParam, nullptr, inRemote);
    };
    switch (FactsOf(inType).datum) {
        case Datum::Date:
        case Datum::Time:
        case Datum::DateTime:
        case Datum::Variant:
        case Datum::Array: return create(inDatabase);
        default: break;
    }
    if (!inSize) return create(nullptr);
    if (inType != kTypeFloat && inType != kTypeDouble) return create(&*inSize);
    auto precision = static_cast<unsigned short>(*inSize);
    return create(&precision);
}

I_Value* CreateValue_String(unsigned short inFlags, int inMaxChars, smart_ptr<I_Localizable> inLocalizable,
                            bool inRemote) {
    return CreateValue(kTypeString, inFlags, &inMaxChars, inLocalizable.get(), inRemote);
}

I_Value* CreateValue_VarChar(unsigned short inFlags, int inMaxChars, smart_ptr<I_Localizable> inLocalizable,
                             bool inRemote) {
    return CreateValue(kTypeVarChar, inFlags, &inMaxChars, inLocalizable.get(), inRemote);
}

I_Value* CreateValue_Text(unsigned short inFlags, smart_ptr<I_Localizable> inLocalizable, bool inRemote) {
    return CreateValue(kTypeText, inFlags, nullptr, inLocalizable.get(), inRemote);
}

I_Value* CreateValue_JSON(unsigned short inFlags, smart_ptr<I_Localizable> inLocalizable, bool inRemote) {
    return CreateValue(kTypeJSON, inFlags, nullptr, inLocalizable.get(), inRemote);
}

I_Value* CreateValue_Enum(smart_ptr<I_Type_Enumerated> inType, unsigned short inFlags, bool inRemote) {
    return MarkedRemote(CreateEnum(inType, IsNullable(inFlags)), inRemote);
}

}  // namespace internal
}  // namespace qmx
