#include "quor/builtins/protocols/I_Connectable.h"
#include "quor/builtins/protocols/I_HasCode.h"
#include "quor/builtins/protocols/I_Symbol.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/core/container/object_value_tuple.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

using internal::class_builder;

Any frozen(Any value) { return value.get()->freeze(), value; }

/// A getter that gives `value`, whatever the property's declared type.
I_Callable_Generic giving(Any const& value) {
    return closure([value](Any const&) { return value; });
}

TEST(Immutability, ContainersAreImmutableByTheirContent) {
    auto const map_of = [](Type const& values) { return I_Map_Generic::createInstance(String::getType(), values); };
    Any const numbers = I_Set_Generic::createInstance(Integer::getType());
    for (Any const& value : {Any(0.0), Any(""), Any(Integer::getClass()), tuple({}), tuple({1, tuple({"a"})}),
                             frozen(map_of(Integer::getType()))})
        EXPECT_TRUE(I_Immutable::cast(value)) << value;
    for (Any const& value : {Any(None()), frozen(list({})), tuple({1, list({})}), numbers, Any(giving(1)),
                             Any(map_of(Integer::getType())), frozen(map_of(Any::getType()))})
        EXPECT_FALSE(I_Immutable::cast(value)) << value;
    EXPECT_TRUE(I_Immutable::getType().matches(frozen(numbers)));

    Any const ring = tuple({1});
    (void)ring.object<internal::object_value_tuple>().set(0, ring);
    EXPECT_FALSE(I_Immutable::cast(ring));
    (void)ring.object<internal::object_value_tuple>().set(0, 1);
}

TEST(HasCode, TakesCallablesAndWhateverHasACodeProperty) {
    EXPECT_TRUE(I_HasCode::cast(giving(1)));
    Any const object = list({});
    EXPECT_FALSE(I_HasCode::cast(object));
    object.get()->insert_property_value_unsafe("code", "x = 1");
    I_HasCode const coded = I_HasCode::cast(object);
    EXPECT_EQ(coded.code(), "x = 1");
    EXPECT_EQ(coded.languageName(), "");
    EXPECT_FALSE(coded.language());
}

TEST(Connectable, ReachesTheMembersOfADerivedClassOnly) {
    auto const succeed = [](Any const&) { return true; };
    EXPECT_FALSE(
        I_Connectable::cast(instance_of("Alike", [&](class_builder& c) { c.method("connect", closure(succeed)); })));

    auto const link = I_Connectable::cast(instance_of("Link", [&](class_builder& c) {
        c.extends<I_Connectable>();
        c.method("connect", closure(succeed)).overrides<I_Connectable>();
        c.method("disconnect", closure([](Any const&) -> Result<Boolean> { return Error("busy"); }))
            .overrides<I_Connectable>();
        c.property("isConnected").getter(closure(succeed)).overrides<I_Connectable>();
    }));
    EXPECT_TRUE(link.connect().isTrue());
    EXPECT_EQ(error_of(link.disconnect()), "busy");
    EXPECT_TRUE(link.isConnected());

    link.get()->insert_property_value_unsafe("isConnected", 1);
    EXPECT_FALSE(link.isConnected());
    link.get()->insert_method("connect", closure([](Any const&) { return 1; }));
    EXPECT_EQ(error_of(link.connect()), "Link: Method not found: connect");
}

TEST(Symbol, ReadsItsKindAndContainerLeniently) {
    using Kind = I_Symbol::Kind;
    auto const symbol = [](Any const& kind, Any const& container) {
        return I_Symbol::cast(instance_of("Word", [&](class_builder& c) {
            c.extends<I_Symbol>();
            c.property("name").getter(giving("word")).overrides<I_HasName>();
            c.property("kind").getter(giving(kind)).overrides<I_Symbol>();
            c.property("containingSymbol").getter(giving(container)).overrides<I_Symbol>();
        }));
    };
    I_Symbol const outer = symbol("CLASS", 1);
    EXPECT_EQ(outer.kind().get(), Kind(Kind::UNKNOWN).get());
    EXPECT_FALSE(outer.containingSymbol());
    I_Symbol const inner = symbol(5, outer);
    EXPECT_EQ(inner.kind().name(), "FUNCTION");
    EXPECT_EQ(inner.containingSymbol().get(), outer.get());

    EXPECT_FALSE(Kind::cast(16));
    EXPECT_EQ(inner.propertyValue("Kind").get(), Kind::getClass().get());
    EXPECT_EQ(I_Enum::labels(Kind::getClass()).at(Kind::VARIABLE).unwrap(), "Variable");
}

}  // namespace
}  // namespace quor::test
