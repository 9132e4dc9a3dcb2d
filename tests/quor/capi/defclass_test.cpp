/*
 * Builds a class with fields, methods and a property using C functions, then checks that its
 * instances do not share state. Small helpers wrap each new reference in `Any`, and `invoke`
 * passes arguments as one list. The description given to `defclass` is made of nested lists and
 * tuples. The callbacks receive the instance as argument 0 and reach its data through field access
 * by name.
 */
#include <vector>

#include "tests/quor/capi/handles.h"

// A host defines a class through the C interface alone; `Any` only releases the references here.

namespace quor::test {
namespace {

// Each member list starts with one of these numbers, which tells `defclass` what the rest of that
// list holds, so they must agree with the runtime's own.
enum entry_kind { kFields = 10, kMethods = 18, kProperties = 27 };

Any text(char const* utf8) { return owned(Quor_String_New_Utf8(utf8)); }
Any number(int value) { return owned(Quor_Integer_New(value)); }

Any list_of(std::vector<Any> const& items) {
    Any const list = owned(Quor_List_New());
    // `Quor_List_Append` returns a reference even when its result is of no interest, so it is
    // released for each item.
    for (Any const& item : items) Quor_DecRef(Quor_List_Append(lent(list), lent(item)));
    return list;
}

Any invoke(Quor_Object* callable, std::vector<Any> const& arguments) {
    return owned(Quor_InvokeWith(callable, lent(list_of(arguments))));
}

// The factory turns one sequence into a tuple, so name and value are first put into a list.
Any member(char const* name, Any const& value) { return invoke(Quor_Tuple_Factory(), {list_of({text(name), value})}); }

Any method(char const* name, Quor_InvokableCallback callback) {
    Any const function = owned(Quor_Invokable_New(callback));
    // In the methods list a function stands alone, without a name beside it, so it has to carry
    // its name itself.
    Quor_SetPropertyValue_Utf8(lent(function), "name", name);
    return function;
}

// `Quor_Sequence_At` gives a new reference; `owned` keeps it until the end of the caller's full
// expression.
Any argument(Quor_Object* arguments, int index) { return owned(Quor_Sequence_At(arguments, index)); }

Quor_Object* initialise(Quor_Object* arguments) {
    Quor_SetFieldValue(lent(argument(arguments, 0)), "name", lent(argument(arguments, 1)));
    // An initialiser has no result, and null stands for that.
    return nullptr;
}

Quor_Object* add_item(Quor_Object* arguments) {
    Any const items = owned(Quor_GetFieldValue(lent(argument(arguments, 0)), "items"));
    // The result of the append is passed on with its reference, so it must not be released here.
    return Quor_List_Append(lent(items), lent(argument(arguments, 1)));
}

Quor_Object* count_items(Quor_Object* arguments) {
    Any const items = owned(Quor_GetFieldValue(lent(argument(arguments, 0)), "items"));
    return Quor_Integer_New(Quor_Sequence_Length(lent(items)));
}

TEST_F(CInterface, DefinesAClassWhoseInstancesHaveTheirOwnCopyOfAMutableValue) {
    Any const items = invoke(Quor_FindFunction("Field"), {});
    // The property `initialValue` takes immutable values only.
    Quor_SetFieldValue(lent(items), "_initialValue", lent(list_of({number(1)})));
    Any const count = invoke(Quor_FindFunction("Property"), {method("count", count_items)});
    // The single argument is a list: the class name, then one list for each kind. The field `name`
    // is plain text because it needs no initial value, while `items` comes with its Field.
    Any const basket =
        invoke(Quor_FindFunction("defclass"),
               {list_of({text("Basket"), list_of({number(kFields), text("name"), member("items", items)}),
                         list_of({number(kMethods), method("__init__", initialise), method("add", add_item)}),
                         list_of({number(kProperties), member("count", count)})})});
    // Checked before any instance is made, so a failed definition is reported here and not as a
    // later, less clear failure.
    ASSERT_EQ(take_error(), "none");

    Any const first = invoke(lent(basket), {text("first")});
    Any const second = invoke(lent(basket), {text("second")});
    invoke(lent(owned(Quor_BoundMethod(lent(first), "add"))), {number(2)});
    EXPECT_EQ(shown(owned(Quor_GetFieldValue(lent(second), "name"))), "'second'");
    // Both started from a list holding 1, and only `first` got a 2, so the counts are 2 and 1.
    // With a shared list both would be 2.
    EXPECT_EQ(Quor_GetPropertyValue_Int64(lent(first), "count"), 2);
    EXPECT_EQ(Quor_GetPropertyValue_Int64(lent(second), "count"), 1);
}

}  // namespace
}  // namespace quor::test
