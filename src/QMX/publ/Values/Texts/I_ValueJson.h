#pragma once

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Values/I_Value.h"

namespace qmx {

/// Reads and edits the document of a JSON value.
///
/// A path has one key a level, as `Json` reads it. An empty path names the whole document. A single key stands for a
/// path of that one key and is never split; an empty key, for the empty path.
/// A path that names nothing gives empty results and, unless it is where a new item goes, changes nothing.
/// What is stored in a NULL value becomes the whole document, whatever its path: store `{}` before a member.
class I_ValueJson : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueJson;
    using Path = smart_ptr<ArrayOfStrings>;

    /// Always true: the value takes no text that is not JSON.
    virtual bool isValid() const = 0;

    /// The item as JSON text.
    virtual String get_JsonValue(String key) const = 0;
    virtual String get_JsonValue(Path path) const = 0;

    /// Replaces the item; with `add`, a missing member is added.
    virtual void set_Value(String key, I_Value_Ptr value, bool add) = 0;
    virtual void set_Value(Path path, I_Value_Ptr value, bool add) = 0;

    /// Inserts an array element or adds a member; an existing member stays as it is.
    virtual void insert_Value(String key, I_Value_Ptr value) = 0;
    virtual void insert_Value(Path path, I_Value_Ptr value) = 0;

    /// The item as a new value; an array gives an array of variants.
    virtual I_Value_Ptr get_Value(String key) const = 0;
    virtual I_Value_Ptr get_Value(Path path) const = 0;

    /// The item's `Json::Kind`.
    virtual unsigned int get_Type(String key) const = 0;
    virtual unsigned int get_Type(Path path) const = 0;

    /// Removing the whole document throws `xValueError`, for no text is not JSON.
    virtual void remove_Value(String key) = 0;
    virtual void remove_Value(Path path) = 0;

    virtual int get_ArraySize(String key) const = 0;
    virtual int get_ArraySize(Path path) const = 0;

    virtual I_Value_Ptr get_ValueFromArray(String key, int index) const = 0;
    virtual I_Value_Ptr get_ValueFromArray(Path path, int index) const = 0;

    /// Appends an element to the array at the path.
    virtual void insert_ValueToArray(String key, I_Value_Ptr value) = 0;
    virtual void insert_ValueToArray(Path path, I_Value_Ptr value) = 0;
};

}  // namespace qmx
