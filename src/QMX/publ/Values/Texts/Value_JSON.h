#pragma once

#include <memory>

#include "QMX/publ/Values/Texts/I_ValueJson.h"
#include "QMX/publ/Values/Texts/Value_Text.h"

namespace qmx {

class Json;

/// A text value that holds a JSON document. `put_String` refuses any other text with `xValueError` and changes
/// nothing. Only the text is kept: every operation on a path parses it, and every edit prints it anew.
class Value_JSON_null : public Extends<Value_text_null, I_ValueJson> {
public:
    using Extends::Extends;
    Value_JSON_null() = default;
    Value_JSON_null(Value_JSON_null const& inOther);

    I_Value_Ptr Clone(bool inCopyData) const override;
    unsigned int get_Type() const override;

    using Value_text_null::put_String;
    void put_String(UChar const* inBegin, UChar const* inEnd = nullptr) override;
    void put_String(char const* inBegin, char const* inEnd, I_Converter* inConverter) override;

    bool isValid() const override;
    String get_JsonValue(String inKey) const override;
    String get_JsonValue(Path inPath) const override;
    void set_Value(String inKey, I_Value_Ptr inValue, bool inAdd) override;
    void set_Value(Path inPath, I_Value_Ptr inValue, bool inAdd) override;
    void insert_Value(String inKey, I_Value_Ptr inValue) override;
    void insert_Value(Path inPath, I_Value_Ptr inValue) override;
    I_Value_Ptr get_Value(String inKey) const override;
    I_Value_Ptr get_Value(Path inPath) const override;
    unsigned int get_Type(String inKey) const override;
    unsigned int get_Type(Path inPath) const override;
    void remove_Value(String inKey) override;
    void remove_Value(Path inPath) override;
    int get_ArraySize(String inKey) const override;
    int get_ArraySize(Path inPath) const override;
    I_Value_Ptr get_ValueFromArray(String inKey, int inIndex) const override;
    I_Value_Ptr get_ValueFromArray(Path inPath, int inIndex) const override;
    void insert_ValueToArray(String inKey, I_Value_Ptr inValue) override;
    void insert_ValueToArray(Path inPath, I_Value_Ptr inValue) override;

    /// Whether the whole text is one JSON document.
    static bool CheckIsValid(String const& inText);
    /// The path that a single key stands for.
    static Path KeyToArray(String const& inKey);
    /// A JSON value's own text; the JSON form of any other value, and null for none.
    static String Value2JsonString(I_Value_Ptr inValue);

protected:
    /// The empty text is no document: it is what a NULL value sends.
    void StoreEmptyText() override;

private:
    std::unique_ptr<Json> ReadInternalBufferToJson() const;
    void SetInternalBufferViaJson(std::unique_ptr<Json>&& inDocument);
    /// A copy of the item at the path; an empty document when there is none.
    std::unique_ptr<Json> ItemAt(Path inPath) const;
};

}  // namespace qmx
