#pragma once

#include "QMX/publ/Values/Texts/QMX_Value_String.h"

namespace qmx {

/// Text of any length: a nullable string whose buffer follows what is stored. A buffer is kept while the need is
/// between half and all of it; otherwise one of exactly the needed size takes its place.
class Value_text_null : public Value_string_null {
public:
    /// Without a buffer.
    Value_text_null() = default;
    explicit Value_text_null(smart_ptr<I_Localizable> localizable);

    I_Value_Ptr Clone(bool copyData) const override;
    unsigned int get_Type() const override;

    /// Size the buffer ahead of a text. The present text is lost when the buffer is replaced.
    void ResizeChars(int chars);
    void Resize(unsigned int bytes);

    using Value_string::put_String;
    void put_String(char const* begin, char const* end, I_Converter* converter) override;

protected:
    TextBuffer FitBuffer(std::uint64_t bytes) override;
    bool AssignDatum(I_Value const& source) override;
};

}  // namespace qmx
