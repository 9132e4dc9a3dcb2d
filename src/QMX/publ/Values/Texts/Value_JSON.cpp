#include "QMX/publ/Values/Texts/Value_JSON.h"

#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

void RequireJson(String const& inText) {
    if (!Value_JSON_null::CheckIsValid(inText)) throw xValueError(kErrNotJson, inText.c_str());
}

Json ToDocument(I_Value_Ptr inValue) {
    return Json(Value_JSON_null::Value2JsonString(std::move(inValue)).getBufferA());
}

}  // namespace

Value_JSON_null::Value_JSON_null(Value_JSON_null const& inOther) : Extends(inOther) {
    StoreText(inOther.mBuffer.view(), inOther.get_IsSingleByte());
}

I_Value_Ptr Value_JSON_null::Clone(bool inCopyData) const { return CloneText(*this, inCopyData, NatureCompare); }

unsigned int Value_JSON_null::get_Type() const { return kTypeJSON; }

// The text

bool Value_JSON_null::CheckIsValid(String const& inText) {
    // The parser would stop at a zero and never see what follows.
    return inText.view().find(UChar{0}) == UStringView::npos && Json(inText.getBufferA()).isValid();
}

void Value_JSON_null::put_String(UChar const* inBegin, UChar const* inEnd) {
    if (inBegin) RequireJson(String(TextRange(inBegin, inEnd)));
    Value_text_null::put_String(inBegin, inEnd);
}

void Value_JSON_null::put_String(char const* inBegin, char const* inEnd, I_Converter* inConverter) {
    if (inBegin) RequireJson(String(TextRange(inBegin, inEnd)));
    Value_text_null::put_String(inBegin, inEnd, inConverter);
}

void Value_JSON_null::StoreEmptyText() { put_IsNull(true); }

// The document

Value_JSON_null::Path Value_JSON_null::KeyToArray(String const& inKey) {
    if (inKey.isEmpty()) return nullptr;
    auto path = make_smart<ArrayOfStrings>();
    path->AddItem(inKey);
    return path;
}

String Value_JSON_null::Value2JsonString(I_Value_Ptr inValue) {
    if (!inValue || inValue->get_IsNull()) return "null";
    unsigned int const type = inValue->get_Type();
    return type == kTypeJSON ? inValue->get_String() : LiteralText(type, inValue.get(), kJsonForm);
}

std::unique_ptr<Json> Value_JSON_null::ReadInternalBufferToJson() const {
    return std::make_unique<Json>(get_String().getBufferA());
}

void Value_JSON_null::SetInternalBufferViaJson(std::unique_ptr<Json>&& inDocument) {
    put_String(std::exchange(inDocument, nullptr)->PrintUnformatted());
}

std::unique_ptr<Json> Value_JSON_null::ItemAt(Path inPath) const {
    std::unique_ptr<Json> item = ReadInternalBufferToJson()->get_Object(std::move(inPath));
    return item ? std::move(item) : std::make_unique<Json>();
}

bool Value_JSON_null::isValid() const { return true; }

String Value_JSON_null::get_JsonValue(Path inPath) const { return ItemAt(inPath)->PrintUnformatted(); }

I_Value_Ptr Value_JSON_null::get_Value(Path inPath) const { return ItemAt(inPath)->get_Value(true); }

unsigned int Value_JSON_null::get_Type(Path inPath) const { return ItemAt(inPath)->get_Type(); }

int Value_JSON_null::get_ArraySize(Path inPath) const { return ItemAt(inPath)->get_ArraySize(); }

I_Value_Ptr Value_JSON_null::get_ValueFromArray(Path inPath, int inIndex) const {
    std::unique_ptr<Json> const element = ItemAt(inPath)->get_ArrayItem(inIndex);
    return element ? element->get_Value(true) : nullptr;
}

void Value_JSON_null::set_Value(Path inPath, I_Value_Ptr inValue, bool inAdd) {
    Json const item = ToDocument(inValue);
    auto document = ReadInternalBufferToJson();
    document->SetValue(&item, inPath, inAdd);
    SetInternalBufferViaJson(std::move(document));
}

void Value_JSON_null::insert_Value(Path inPath, I_Value_Ptr inValue) {
    Json const item = ToDocument(inValue);
    auto document = ReadInternalBufferToJson();
    document->InsertValue(&item, inPath);
    SetInternalBufferViaJson(std::move(document));
}

void Value_JSON_null::remove_Value(Path inPath) {
    auto document = ReadInternalBufferToJson();
    document->RemoveValue(inPath);
    SetInternalBufferViaJson(std::move(document));
}

void Value_JSON_null::insert_ValueToArray(Path inPath, I_Value_Ptr inValue) {
    auto document = ReadInternalBufferToJson();
    std::unique_ptr<Json> const array = document->get_Object(inPath);
    if (!array) return;

    Json const element = ToDocument(inValue);
    array->AddItemToArray(&element);
    document->SetValue(array.get(), inPath, true);
    SetInternalBufferViaJson(std::move(document));
}

// The forms that take a single key

String Value_JSON_null::get_JsonValue(String inKey) const { return get_JsonValue(KeyToArray(inKey)); }

I_Value_Ptr Value_JSON_null::get_Value(String inKey) const { return get_Value(KeyToArray(inKey)); }

unsigned int Value_JSON_null::get_Type(String inKey) const { return get_Type(KeyToArray(inKey)); }

int Value_JSON_null::get_ArraySize(String inKey) const { return get_ArraySize(KeyToArray(inKey)); }

I_Value_Ptr Value_JSON_null::get_ValueFromArray(String inKey, int inIndex) const {
    return get_ValueFromArray(KeyToArray(inKey), inIndex);
}

void Value_JSON_null::set_Value(String inKey, I_Value_Ptr inValue, bool inAdd) {
    set_Value(KeyToArray(inKey), inValue, inAdd);
}

void Value_JSON_null::insert_Value(String inKey, I_Value_Ptr inValue) { insert_Value(KeyToArray(inKey), inValue); }

void Value_JSON_null::remove_Value(String inKey) { remove_Value(KeyToArray(inKey)); }

void Value_JSON_null::insert_ValueToArray(String inKey, I_Value_Ptr inValue) {
    insert_ValueToArray(KeyToArray(inKey), inValue);
}

}  // namespace qmx
