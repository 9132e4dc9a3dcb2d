#include <cJSON.h>

#include <algorithm>
#include <vector>

#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"
#include "QMX/publ/Values/toValue.h"

namespace qmx {
namespace {

/// None for anything but an array.
std::vector<cJSON const*> ElementsOf(cJSON const* item) {
    std::vector<cJSON const*> elements;
    if (!cJSON_IsArray(item)) return elements;
    for (cJSON const* element = item->child; element; element = element->next) elements.push_back(element);
    return elements;
}

bool IsInteger(cJSON const& number) { return number.valuedouble == number.valueint; }

I_Value_Ptr StringValueOf(String const& text) {
    I_Value_Ptr value = make_smart<Value_string>(text.length());
    value->put_String(text.c_str(), text.end());
    return value;
}

I_Value_Ptr ArrayValueOf(cJSON const* array, bool variantItems) {
    std::vector<I_Value_Ptr> items;
    for (cJSON const* element : ElementsOf(array)) items.push_back(Json::GetValueFrom(element, variantItems, true));

    auto value = make_smart<Value_Array>(nullptr);
    value->put_ItemsType(variantItems ? kTypeVariant : Json::GetMostCommonValueTypeFrom(array));
    value->put_Values(items);
    return value;
}

/// A list of what `convert` makes of each element; none when there are no elements.
template <class List>
smart_ptr<List> ListOf(cJSON const* array, auto convert) {
    std::vector<cJSON const*> const elements = ElementsOf(array);
    if (elements.empty()) return nullptr;
    auto list = make_smart<List>(static_cast<unsigned>(elements.size()));
    for (cJSON const* element : elements) list->AddItem(convert(element));
    return list;
}

template <class Rows>
smart_ptr<Rows> MatrixOf(cJSON const* array, auto rowOf) {
    if (!cJSON_IsArray(array)) return nullptr;
    if (cJSON_IsArray(array->child)) return ListOf<Rows>(array, rowOf);
    auto rows = make_smart<Rows>();
    if (array->child) rows->AddItem(rowOf(array));
    return rows;
}

}  // namespace

I_Value_Ptr Json::GetValueFrom(cJSON const* item, bool variantItems, bool insideArray) {
    if (cJSON_IsBool(item)) return toValue_bool(cJSON_IsTrue(item));
    if (cJSON_IsNull(item)) return CreateValueBoolean(true);
    if (IsNumber(item)) return IsInteger(*item) ? toValue_llong(item->valueint) : toValue_double(item->valuedouble);
    if (cJSON_IsString(item)) return StringValueOf(TextOf(*item));
    if (cJSON_IsArray(item)) return insideArray ? nullptr : ArrayValueOf(item, variantItems);
    if (!cJSON_IsObject(item)) return nullptr;

    I_Value_Ptr object = make_smart<Value_JSON_null>();
    object->put_String(PrintItem(item, false, -1));
    return object;
}

unsigned int Json::GetMostCommonValueTypeFrom(cJSON const* array) {
    std::vector<cJSON const*> const elements = ElementsOf(array);
    if (std::ranges::any_of(elements, cJSON_IsString)) return kTypeString;
    return std::ranges::any_of(elements, IsNumber) ? kTypeDouble : kTypeBoolean;
}

String Json::GetStringValueFrom(cJSON const* item) {
    if (cJSON_IsBool(item)) return cJSON_IsTrue(item) ? "true" : "false";
    if (cJSON_IsString(item)) return TextOf(*item);
    if (!IsNumber(item)) return {};
    return IsInteger(*item) ? String().addLLong(item->valueint) : String().addDouble(item->valuedouble);
}

String Json::get_JsonValue(char const* key) const {
    cJSON const* const member = MemberOf(mRoot.get(), key);
    return cJSON_IsString(member) ? TextOf(*member) : String();
}

I_Value_Ptr Json::get_Value(bool variantItems) const { return GetValueFrom(mRoot.get(), variantItems, false); }

smart_ptr<Json::Values> Json::get_Array(cJSON const* item) {
    return ListOf<Values>(item, [](cJSON const* element) { return GetValueFrom(element, true, false); });
}

smart_ptr<ArrayOfStrings> Json::get_Strings_Array(cJSON const* item) {
    return ListOf<ArrayOfStrings>(item, [](cJSON const* element) {
        // The text of an array value is its packed form.
        if (cJSON_IsArray(element)) return PrintItem(element, false, -1);
        return GetValueFrom(element, true, false)->get_String();
    });
}

smart_ptr<Json::ValueRows> Json::get_Matrix(char const* key) const {
    return MatrixOf<ValueRows>(MemberOf(mRoot.get(), key), get_Array);
}

smart_ptr<Json::StringRows> Json::get_Strings_Matrix(char const* key) const {
    return MatrixOf<StringRows>(MemberOf(mRoot.get(), key), get_Strings_Array);
}

}  // namespace qmx
