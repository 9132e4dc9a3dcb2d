/*
 * Checks, reads and edits a JSON document that is stored as plain text. Reading parses the text
 * and takes out the item at a path. Editing parses it, changes the parsed document and stores its
 * printed form through `put_String`. The forms that take a key wrap it in a path of one element
 * and call the path forms.
 */
#include "QMX/publ/Values/Texts/Value_JSON.h"

#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

void RequireJson(String const& text) {
    if (!Value_JSON_null::CheckIsValid(text)) throw xValueError(kErrNotJson, text.c_str());
}

// A missing or NULL value becomes the document `null`, so edits can store it like any other.
Json ToDocument(I_Value_Ptr value) { return Json(Value_JSON_null::Value2JsonString(std::move(value)).getBufferA()); }

}  // namespace

Value_JSON_null::Value_JSON_null(Value_JSON_null const& other) : Extends(other) {
    StoreText(other.mBuffer.view(), other.get_IsSingleByte());
}

I_Value_Ptr Value_JSON_null::Clone(bool copyData) const { return CloneText(*this, copyData, NatureCompare); }

unsigned int Value_JSON_null::get_Type() const { return kTypeJSON; }

// The text

bool Value_JSON_null::CheckIsValid(String const& text) {
    // The parser would stop at a zero and never see what follows.
    return text.view().find(UChar{0}) == UStringView::npos && Json::IsDocument(text.getBufferA());
}

// The check runs before the base class stores anything, so a refusal leaves the old text in place.
// A null `begin` skips it, as there is no text to parse.
void Value_JSON_null::put_String(UChar const* begin, UChar const* end) {
    if (begin) RequireJson(String(TextRange(begin, end)));
    Value_text_null::put_String(begin, end);
}

void Value_JSON_null::put_String(char const* begin, char const* end, I_Converter* converter) {
    if (begin) RequireJson(String(TextRange(begin, end)));
    Value_text_null::put_String(begin, end, converter);
}

void Value_JSON_null::StoreEmptyText() { put_IsNull(true); }

// The document

Value_JSON_null::Path Value_JSON_null::KeyToArray(String const& key) {
    // An empty key yields a null path, not a path that holds an empty name.
    if (key.isEmpty()) return nullptr;
    auto path = make_smart<ArrayOfStrings>();
    path->AddItem(key);
    return path;
}

String Value_JSON_null::Value2JsonString(I_Value_Ptr value) {
    if (!value || value->get_IsNull()) return "null";
    unsigned int const type = value->get_Type();
    // A JSON value's text is taken over unchanged; formatting it as a literal would turn a
    // document into a quoted string.
    return type == kTypeJSON ? value->get_String() : LiteralText(type, value.get(), kJsonForm);
}

std::unique_ptr<Json> Value_JSON_null::ReadInternalBufferToJson() const {
    return std::make_unique<Json>(get_String().getBufferA());
}

void Value_JSON_null::SetInternalBufferViaJson(std::unique_ptr<Json>&& document) {
    // Takes the document over: the caller's pointer is null afterwards, and the document lives
    // until its printed text has been stored.
    put_String(std::exchange(document, nullptr)->PrintUnformatted());
}

// The parsed document is gone once the item has been taken out, so the item must not depend on it.
// The empty document for a missing item lets the callers below dereference the result unchecked.
std::unique_ptr<Json> Value_JSON_null::ItemAt(Path path) const {
    std::unique_ptr<Json> item = ReadInternalBufferToJson()->get_Object(std::move(path));
    return item ? std::move(item) : std::make_unique<Json>();
}

bool Value_JSON_null::isValid() const { return true; }

String Value_JSON_null::get_JsonValue(Path path) const { return ItemAt(path)->PrintUnformatted(); }

I_Value_Ptr Value_JSON_null::get_Value(Path path) const { return ItemAt(path)->get_Value(true); }

unsigned int Value_JSON_null::get_Type(Path path) const { return ItemAt(path)->get_Type(); }

int Value_JSON_null::get_ArraySize(Path path) const { return ItemAt(path)->get_ArraySize(); }

I_Value_Ptr Value_JSON_null::get_ValueFromArray(Path path, int index) const {
    std::unique_ptr<Json> const element = ItemAt(path)->get_ArrayItem(index);
    // An element that is not found gives a null pointer, whereas a path that leads nowhere first
    // becomes an empty document in `ItemAt`.
    return element ? element->get_Value(true) : nullptr;
}

// The stored text changes in the last step alone, so an exception while the value is converted or
// the document edited leaves it as it was. The other edits keep the same order.
void Value_JSON_null::set_Value(Path path, I_Value_Ptr value, bool add) {
    Json const item = ToDocument(value);
    auto document = ReadInternalBufferToJson();
    document->SetValue(&item, path, add);
    SetInternalBufferViaJson(std::move(document));
}

void Value_JSON_null::insert_Value(Path path, I_Value_Ptr value) {
    Json const item = ToDocument(value);
    auto document = ReadInternalBufferToJson();
    document->InsertValue(&item, path);
    SetInternalBufferViaJson(std::move(document));
}

void Value_JSON_null::remove_Value(Path path) {
    auto document = ReadInternalBufferToJson();
    document->RemoveValue(path);
    SetInternalBufferViaJson(std::move(document));
}

void Value_JSON_null::insert_ValueToArray(Path path, I_Value_Ptr value) {
    auto document = ReadInternalBufferToJson();
    std::unique_ptr<Json> const array = document->get_Object(path);
    // Nothing at the path means no change: the array is not created.
    if (!array) return;

    Json const element = ToDocument(value);
    array->AddItemToArray(&element);
    // `array` is a copy, so the appended element reaches the document only when the copy is set
    // back at the same path. Adding 3 to `[1,2]` replaces it with `[1,2,3]`.
    document->SetValue(array.get(), path, true);
    SetInternalBufferViaJson(std::move(document));
}

// The forms that take a single key

String Value_JSON_null::get_JsonValue(String key) const { return get_JsonValue(KeyToArray(key)); }

// `KeyToArray` returns a `Path`, which selects the path overload; passing the key itself would
// call this method again.
I_Value_Ptr Value_JSON_null::get_Value(String key) const { return get_Value(KeyToArray(key)); }

unsigned int Value_JSON_null::get_Type(String key) const { return get_Type(KeyToArray(key)); }

int Value_JSON_null::get_ArraySize(String key) const { return get_ArraySize(KeyToArray(key)); }

I_Value_Ptr Value_JSON_null::get_ValueFromArray(String key, int index) const {
    return get_ValueFromArray(KeyToArray(key), index);
}

void Value_JSON_null::set_Value(String key, I_Value_Ptr value, bool add) { set_Value(KeyToArray(key), value, add); }

void Value_JSON_null::insert_Value(String key, I_Value_Ptr value) { insert_Value(KeyToArray(key), value); }

void Value_JSON_null::remove_Value(String key) { remove_Value(KeyToArray(key)); }

void Value_JSON_null::insert_ValueToArray(String key, I_Value_Ptr value) {
    insert_ValueToArray(KeyToArray(key), value);
}

}  // namespace qmx
