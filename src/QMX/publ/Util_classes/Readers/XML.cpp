#include "QMX/publ/Util_classes/Readers/XML.h"

#include <new>
#include <pugixml.hpp>

#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Values/Numbers/Value_Numeric.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"
#include "QMX/publ/Values/toValue.h"

namespace qmx {
namespace {

smart_ptr<I_Value> ReadCell(pugi::xml_node cell) {
    String const type(cell.attribute("Type").value());
    pugi::xml_text const text = cell.text();
    if (type.caseCompare("bool") == 0) return toValue_bool(text.as_bool());
    if (type.caseCompare("null") == 0) {
        auto null = make_smart<Value_bool_null>();
        null->put_IsNull(true);
        return null;
    }
    if (type.caseCompare("integer") == 0) return toValue_llong(text.as_llong());
    if (type.caseCompare("float") == 0) return toValue_double(text.as_double());

    String const contents(text.get());
    auto string = make_smart<Value_string>(contents.length());
    string->put_String(contents);
    return string;
}

}  // namespace

XML::XML(String const& text) : mDocument(std::make_unique<pugi::xml_document>()) {
    pugi::xml_parse_result const result = mDocument->load_string(text.getBufferA());
    if (result) return;
    if (result.status == pugi::status_out_of_memory) throw std::bad_alloc();
    mError = result.description();
    mDocument.reset();
}

XML::~XML() = default;

String XML::get_Value(char const* xpath) const {
    StPlainNumbers const numbers;
    return mDocument ? mDocument->select_node(xpath).node().first_child().value() : "";
}

smart_ptr<XML::Matrix> XML::get_Matrix(char const* xpath) const {
    if (!mDocument) return nullptr;
    StPlainNumbers const numbers;
    pugi::xpath_node_set tables = mDocument->select_nodes(xpath);
    tables.sort();

    auto matrix = make_smart<Matrix>();
    for (pugi::xpath_node const& table : tables) {
        for (pugi::xml_node row : table.node().children()) {
            auto cells = make_smart<Row>();
            for (pugi::xml_node cell : row.children()) cells->AddItem(ReadCell(cell));
            matrix->AddItem(std::move(cells));
        }
    }
    return matrix->IsEmpty() ? nullptr : matrix;
}

}  // namespace qmx
