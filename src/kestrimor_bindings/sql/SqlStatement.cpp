#include "kestrimor_bindings/sql/SqlStatement.h"

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "kestrimor_bindings/sql/QueryResult.h"
#include "kestrimor_bindings/sql/parameters.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::ksql::I_SqlStatement;

template <auto Member>
constexpr auto engine = engine_member<&SqlStatement::getSqlStatementPtr, Member>;

struct SqlStatement_Impl {
    static void bind(SqlStatement const& self, I_Iterable<Any> const& values) {
        auto row = to_parameters(values);
        self.pointer()->bind(std::move(row));
    }

    static void bindBool(SqlStatement const& self, uint32_t index, Given<Boolean> const& value) {
        self.pointer()->bindBool(index, value.value());
    }

    static void bindInt(SqlStatement const& self, uint32_t index, Int64 const& value) {
        // A number that needs all 64 bits without a sign would become negative.
        if (value.value() < 0 && value.toDouble() > 0) throw BadArgument(Int64::getType(), value);
        self.pointer()->bindInt(index, value.value());
    }

    static void bindDouble(SqlStatement const& self, uint32_t index, Given<Float> const& value) {
        self.pointer()->bindDouble(index, value.value());
    }

    static void bindString(SqlStatement const& self, uint32_t index, Given<String> const& value) {
        self.pointer()->bindString(index, value.toEngineString());
    }

    static void bindValue(SqlStatement const& self, uint32_t index, SqlValue const& value) {
        self.pointer()->bindValue(index, value.pointer());
    }

    static void bindBinary(SqlStatement const& self, uint32_t index, Given<ByteArray> const& value) {
        self.pointer()->bindBinary(index, value.data(), engine_byte_count(value));
    }
};

void define_class(internal::class_builder& c) {
    using Impl = SqlStatement_Impl;
    c.parent_module(kModule).abstract().extends<I_RuntimeOnly>().fields(SqlStatement::$_stmt);
    c.abstract_method(Any::$__init__).doc("A database gives its statements, as in db.createStatement(\"SELECT 1\").");

    constexpr auto& kOneValue = "self, index, value";
    constexpr auto& kBindDoc = "Binds one parameter by its index.";
    c.method<engine<&I_SqlStatement::addBindRow>>("addBindRow")
        .doc("This method allows to specify bound values for several rows.");
    c.method<&Impl::bindBinary>("bindBinary", kOneValue).doc(kBindDoc);
    c.method<&Impl::bind>("bind", "self, values").doc("Single-Row binding.");
    c.method<&Impl::bindBool>("bindBool", kOneValue).doc(kBindDoc);
    c.method<&Impl::bindDouble>("bindDouble", kOneValue).doc(kBindDoc);
    c.method<engine<&I_SqlStatement::bindNull>>("bindNull", "self, index").doc(kBindDoc);
    c.method<&Impl::bindInt>("bindInt", kOneValue).doc(kBindDoc);
    c.method<&Impl::bindString>("bindString", kOneValue).doc(kBindDoc);
    c.method<&Impl::bindValue>("bindValue", kOneValue).doc(kBindDoc);
    c.method<engine<&I_SqlStatement::init>>("init").doc("Call it in loop on the start to clear prev matrix of values");

    constexpr auto& kQuery = "self, location, lock_type, direction";
    constexpr auto& kQueryDoc = "Executes any SQL command.";
    c.method<engine<&I_SqlStatement::sqlExecute>>("sqlExecute").doc(kSqlExecuteDoc);
    with_cursor_defaults(c.method<engine<&I_SqlStatement::sqlQuery>>("sqlQuery", kQuery)).doc(kQueryDoc);
    with_cursor_defaults(
        c.method<engine<&I_SqlStatement::sqlQueryEx>>("sqlQueryEx", "self, flags, location, lock_type, direction"))
        .doc(kQueryDoc);
    with_cursor_defaults(c.method<engine<&I_SqlStatement::sqlSelect>>("sqlSelect", kQuery)).doc(kSqlSelectDoc);

    c.property<engine<&I_SqlStatement::database>>("database").doc("Database of this statement.");
    c.property<engine<&I_SqlStatement::query>>("query").doc("SQL text of this statement.");
}

internal::class_registration const registration(SqlStatement::definition);

}  // namespace

constinit internal::native_class SqlStatement::definition{kCast, {.name = "SqlStatement", .define = define_class}};

}  // namespace quor::kestrimor
