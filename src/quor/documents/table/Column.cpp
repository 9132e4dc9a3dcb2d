#include "quor/documents/table/Column.h"

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/conversion.h"
#include "quor/core/module/module_builder.h"

namespace quor {

using namespace internal;

namespace {

struct Column_Impl {
    static void init(Column const& self, String const& name, Type const& type) {
        Column::$_name.store(self, name);
        Column::$_type.store(self, type);
    }

    static Any tryConvertTo(Column const& self, Class_Generic const& target) {
        if (target == String::getClass()) return self.name();
        if (target == Type::getClass()) return self.type();
        return UnsupportedConversion();
    }

    static Option<Column> tryFrom(Any const& value, Option<Class_Generic> const& /*target*/) {
        if (String const name = String::cast(value)) return Column(name);
        if (Type const type = Type::cast(value)) return Column(String(), type);
        if (I_Sequence_Generic const parts = I_Sequence_Generic::cast(value)) return from_name_and_type(parts);
        return {};
    }

    static Option<Column> from_name_and_type(I_Sequence_Generic const& parts) {
        int64_t const length = parts.length().unwrapOr(0).value();
        String const name = String::cast(length > 0 ? parts.at(0) : Any());
        if (!name) return {};
        Type const type = as_type_argument(length < 2 ? Any() : parts.at(1));
        return type ? Column(name, type) : Column(name);
    }
};

void define_column(class_builder& c) {
    c.doc("Column in a table.").parent_module("quor").extends<I_HasName>();
    c.fields(Column::$_name, Column::$_type);

    c.method<&Column_Impl::init>(Any::$__init__, "self, name, type").defaults(Any::getType());
    c.method<&Column_Impl::tryConvertTo>(Any::$__tryConvertTo__);
    c.method<&Column_Impl::tryFrom>(Any::$__tryFrom__).independent().defaults(None());

    c.property(I_HasName::$$name).overrides<I_HasName>().get_set(Column::$_name);
    c.property(Column::$$type).get_set(Column::$_type);
}

class_registration const registration(Column::definition);

}  // namespace

constinit native_class Column::definition{kCast, {.name = "Column", .define = define_column}};

Column::Column(String const& name, Type const& type) : handle(unchecked, definition.allocate()) {
    Column_Impl::init(*this, name, type);
}

Type Column::type() const { return $$type(*this).unwrapOr(Any::getType()); }

void Column::setType(Type const& type) const { setPropertyValue($$type, type); }

}  // namespace quor
