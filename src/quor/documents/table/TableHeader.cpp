#include "quor/documents/table/TableHeader.h"

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor {

using namespace internal;

namespace {

struct TableHeader_Impl {
    static Result<None> init(TableHeader const& self, Option<I_Iterable<Column>> const& columns) {
        return columns ? self.extend(columns.unwrap()) : Result<None>();
    }
};

void define_table_header(class_builder& c) {
    c.doc("Table header to return from generators.").parent_module("quor").extends<List<Column>>();
    c.methods_delete<List_Generic>({I_Cloneable::$clone, I_Cloneable::$deepClone, List_Generic::$swap});
    c.method<&TableHeader_Impl::init>(Any::$__init__, "self, columns").defaults(None());
}

class_registration const registration(TableHeader::definition);

}  // namespace

constinit native_class TableHeader::definition{kCast, {.name = "TableHeader", .define = define_table_header}};

TableHeader::TableHeader() : handle(unchecked, getClass()().unwrap()) {}

}  // namespace quor
