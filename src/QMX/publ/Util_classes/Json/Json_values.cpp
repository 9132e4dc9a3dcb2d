#include <cJSON.h>

#include <algorithm>
#include <vector>

#include "QMX/publ/Threads/GlobalLocks.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"
#include "QMX/publ/Values/toValue.h"

namespace qmx {
namespace {

/// None for anything but an array.
std::vector<cJSON const*> ElementsOf(cJSON const* inItem) {
    std::vector<cJSON const*> elements;
    if (!cJSON_IsArray(inItem)) return elements;
    for (cJSON const* element = inItem->child; element; element = element->next) elements.push_back(element);
    return elements;
}

bool IsInteger(cJSON const& inNumber) { return inNumber.valuedouble == inNumber.valueint; }

String TextOf(cJSON const& inString) {
    StEngineLock const lock;
    return String(inString.valuestring, -1, GetConverter_UTF8());
}

I_Value_Ptr StringValueOf(cJSON const& inString) {
    String const text = TextOf(inString);
    I_Value_Ptr value = make_smart<Value_string>(text.length());
    value->put_String(text.c_str(), text.end());
    return value;
}

I_Value_Ptr ArrayValueOf(cJSON const* inArray, bool inVariantItems) {
    std::vector<I_Value_Ptr> items;
    for (cJSON const* element : ElementsOf(inArray)) items.push_back(Json::GetValueFrom(element, inVariantItems, true));

    auto array = make_smart<Value_Array>(nullptr);
    array->put_ItemsType(inVariantItems ? kTypeVariant : Json::GetMostCommonValueTypeFrom(inArray));
    array->put_Values(items);
    return array;
}

/// A list of what `inConvert` makes of each element; none when there are no elements.
template <class List>
smart_ptr<List> ListOf(cJSON const* inArray, auto inConvert) {
    std::vector<cJSON const*> const elements = ElementsOf(inArray);
    if (elements.empty()) return nullptr;
    auto list = make_smart<List>(static_cast<unsigned>(elements.size()));
    for (cJSON const* element : elements) list->AddItem(inConvert(element));
    return list;
}

template <class Rows>
smart_ptr<Rows> MatrixOf(cJSON const* inArray, auto inRowOf) {
    if (!cJSON_IsArray(inArray)) return nullptr;
    if (cJSON_IsArray(inArray->child)) return ListOf<Rows>(inArray, inRowOf);
    auto rows = make_smart<Rows>();
    if (inArray->child) rows->AddItem(inRowOf(inArray));
    return rows;
}

}  // namespace

I_Value_Ptr Json::GetValueFrom(cJSON const* inItem, bool inVariantItems, bool inInsideArray) {
    if (cJSON_IsBool(inItem)) return toValue_bool(cJSON_IsTrue(inItem));
    if (cJSON_IsNull(inItem)) return CreateValueBoolean(true);
    if (cJSON_IsNumber(inItem))
        return IsInteger(*inItem) ? toValue_llong(inItem->valueint) : toValue_double(inItem->valuedouble);
    if (cJSON_IsString(inItem)) return StringValueOf(*inItem);
    if (cJSON_IsArray(inItem)) return inInsideArray ? nullptr : ArrayValueOf(inItem, inVariantItems);
    if (!cJSON_IsObject(inItem)) return nullptr;

    I_Value_Ptr object = make_smart<Value_JSON_null>();
    object->put_String(PrintItem(inItem, false, -1));
    return object;
}

unsigned int Json::GetMostCommonValueTypeFrom(cJSON const* inArray) {
    std::vector<cJSON const*> const elements = ElementsOf(inArray);
    if (std::ranges::any_of(elements, cJSON_IsString)) return kTypeString;
    return std::ranges::any_of(elements, cJSON_IsNumber) ? kTypeDouble : kTypeBoolean;
}

String Json::GetStringValueFrom(cJSON const* inItem) {
    if (cJSON_IsBool(inItem)) return cJSON_IsTrue(inItem) ? "true" : "false";
    if (cJSON_IsString(inItem)) return TextOf(*inItem);
    if (!cJSON_IsNumber(inItem)) return {};
    return IsInteger(*inItem) ? String().addLLong(inItem->valueint) : String().addDouble(inItem->valuedouble);
}

String Json::get_JsonValue(char const* inKey) const {
    cJSON const* const member = cJSON_GetObjectItem(mRoot.get(), inKey);
    return cJSON_IsString(member) ? TextOf(*member) : String();
}

I_Value_Ptr Json::get_Value(bool inVariantItems) const { return GetValueFrom(mRoot.get(), inVariantItems, false); }

smart_ptr<Json::Values> Json::get_Array(cJSON const* inItem) {
    return ListOf<Values>(inItem, [](cJSON const* inElement) { return GetValueFrom(inElement, true, false); });
}

smart_ptr<ArrayOfStrings> Json::get_Strings_Array(cJSON const* inItem) {
    return ListOf<ArrayOfStrings>(
        inItem, [](cJSON const* inElement) { return GetValueFrom(inElement, true, false)->get_String(); });
}

smart_ptr<Json::ValueRows> Json::get_Matrix(char const* inKey) const {
    return MatrixOf<ValueRows>(cJSON_GetObjectItem(mRoot.get(), inKey), get_Array);
}

smart_ptr<Json::StringRows> Json::get_Strings_Matrix(char const* inKey) const {
    return MatrixOf<StringRows>(cJSON_GetObjectItem(mRoot.get(), inKey), get_Strings_Array);
}

}  // namespace qmx
