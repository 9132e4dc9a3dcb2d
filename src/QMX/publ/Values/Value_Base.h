#pragma once

#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Values/I_Value.h"

namespace qmx {

/// What every value class shares: the reference count, the remote flag, assignment, and the answers
/// that fit most types. `policyNullable` adds the NULL flag.
///
/// A class ends each storing operation with `put_IsNull(false)`, after all that can throw. Its nullable
/// twin then needs no setters of its own, and a refused datum changes nothing.
class Value_Base : public Implements<I_Value, I_Serializable> {
public:
    /// The datum's length, cut to the longest index key.
    unsigned int get_ByteLengthForIndex() const override;
    bool get_IsNullable() const override;
    bool get_IsNull() const override;
    bool get_IsRemote() const override;
    void put_IsRemote(bool isRemote) override;
    /// The length of `get_String()`.
    unsigned int get_Length() const override;
    /// The allocated size.
    unsigned int get_StorageSize() const override;
    String get_TypeString(char const* locale = nullptr) const override;
    /// Always `BinaryCompare`.
    COMPARE_TYPE get_CompareType() const override;
    void put_CompareType(COMPARE_TYPE compareType) override;

    /// Changes nothing when the types have no conversion. If the datum is refused, a nullable value becomes NULL and
    /// any other keeps its own. Throws nothing but `std::bad_alloc`.
    void Assign(I_Value const& source) override;

    using I_Value::put_String;
    /// Hands single-byte text to the 8-bit form and any other to the UTF-16 form.
    void put_String(String const& text) override;

protected:
    static constexpr unsigned int kMaxIndexKeyBytes = 255;

    /// Stores the datum of a source that is not NULL; false, or an exception, when it cannot.
    /// Goes through the conversion matrix unless a class has a shorter way.
    virtual bool AssignDatum(I_Value const& source);

    /// `Clone` for a class whose copy constructor copies all that a clone keeps.
    template <class Self>
    static I_Value_Ptr CloneOf(Self const& source, bool copyData) {
        I_Value_Ptr clone = make_smart<Self>(source);
        if (!copyData) clone->put_IsNull(true);
        return clone;
    }

private:
    bool mIsRemote = false;
};

}  // namespace qmx
