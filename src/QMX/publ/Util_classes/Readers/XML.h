#pragma once

#include <memory>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Util_classes/Strings/String.h"
#include "QMX/publ/Values/I_Value.h"

namespace pugi {
class xml_document;
}

namespace qmx {

/// An XML text, parsed once, that answers XPath queries. A text that is not well-formed answers every query with
/// nothing; an expression that is not XPath throws a `std::exception`.
class XML {
public:
    using Row = ArrayOfSmartPtrs<smart_ptr<I_Value>>;
    using Matrix = ArrayOfSmartPtrs<smart_ptr<Row>>;

    explicit XML(String const& text);
    ~XML();

    bool isValid() const { return mError.isEmpty(); }
    String get_ErrorStr() const { return mError; }

    /// The value of the first child, normally the text, of the first node selected; empty when there is none.
    String get_Value(char const* xpath) const;

    /// The children of the selected nodes as rows, and their children as cells; null when there is no row. A cell's
    /// attribute "Type" is "bool", "null", "integer" or "float" in any case; every other cell is a string.
    smart_ptr<Matrix> get_Matrix(char const* xpath) const;

private:
    std::unique_ptr<pugi::xml_document> mDocument;
    String mError;
};

}  // namespace qmx
