#pragma once

#include "QMX/publ/Values/Texts/QMX_Value_String.h"

namespace qmx {

/// Text of any length: a nullable string whose buffer follows what is stored. A buffer is kept while the need is
/// between half and all of it; otherwise one of exactly the needed size takes its place.
class Value_text_null : public Value_string_null {
public:
    /// Without a buffer.
    Value_text_null() = default;
    explicit Value_text_null(smart_ptr<I_Localizable> inLocalizable);

    I_Value_Ptr Clone(bool inCopyData) const override;
    unsigned int get_Type() const override;

    /// Size the buffer ahead of a text. The present text is lost when the buffer is replaced.
    void ResizeChars(int inChars);
    void Resize(unsigned int inBytes);

    using Value_string::put_String;
    void put_String(char const* inBegin, char const* inEnd, I_Converter* inConverter) override;

protected:
    TextBuffer FitBuffer(std::uint64_t inBytes) override;
    bool AssignDatum(I_Value const& inSource) override;
};

}  // namespace qmx
