#include "quor/builtins/logging/warnings.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

using internal::class_builder;

I_Cloneable cloneable(Any const& value) { return I_Cloneable::cast(value); }

/// An instance with the fields `kept`, which is persistent, and `other`.
I_Cloneable record(Any const& kept, Any const& other) {
    Any const instance = instance_of("Record", [](class_builder& c) {
        c.extends<I_Cloneable>();
        c.field("kept").persistent();
        c.field("other");
        c.method<&I_Cloneable::cloneFields>("clone").overrides<I_Cloneable>();
        c.method<&I_Cloneable::deepCloneFields>("deepClone").overrides<I_Cloneable>();
    });
    instance.setFieldValue("kept", kept);
    instance.setFieldValue("other", other);
    return cloneable(instance);
}

TEST(Cloning, ScalarsAreTheirOwnCopiesAndCollectionsShareOrCopyTheirChildren) {
    for (Any const& scalar : {Any(1000), Any(1.5), Any("text"), Any(true)}) {
        EXPECT_EQ(cloneable(scalar).clone().get(), scalar.get());
        EXPECT_EQ(cloneable(scalar).deepClone().get(), scalar.get());
    }
    Any const inner = list({1});
    for (Any const& outer : {list({inner}), tuple({inner})}) {
        EXPECT_EQ(sequence(cloneable(outer).clone()).at(0).get(), inner.get());
        Any const copied = sequence(cloneable(outer).deepClone()).at(0);
        EXPECT_NE(copied.get(), inner.get());
        EXPECT_EQ(items(copied), "1");
    }
    Any const function = closure([] { return 7; });
    Any const copy = cloneable(function).clone();
    EXPECT_NE(copy.get(), function.get());
    EXPECT_EQ(shown(I_Callable_Generic::cast(copy)()), "7");
    for (Any const& value : {Any(), Any(None()), Any(Integer::getClass())}) EXPECT_FALSE(cloneable(value)) << value;
}

TEST(Cloning, TheDefaultsDifferInWhichFieldsTheyTakeAndHowDeepTheyGo) {
    struct Row {
        char const* name;
        bool takes_other, shares_outer, shares_inner;
    };
    Any const inner = list({1});
    Any const outer = list({inner});
    I_Cloneable const source = record(outer, outer);
    for (Row const row :
         {Row{"copyFields", true, true, true}, Row{"copyPersistentFields", false, true, true},
          Row{"cloneFields", true, false, true}, Row{"clonePersistentFields", false, false, true},
          Row{"deepCloneFields", true, false, false}, Row{"deepClonePersistentFields", false, false, false}}) {
        SCOPED_TRACE(row.name);
        Any const copy = call(source, row.name, source);
        Any const kept = copy.fieldValue("kept");
        Any const other = copy.fieldValue("other");
        EXPECT_EQ(shown(kept), shown(outer));
        EXPECT_EQ(!is_none(other), row.takes_other);
        EXPECT_EQ(kept.get() == outer.get(), row.shares_outer);
        EXPECT_EQ(kept.get() == other.get(), row.takes_other && row.shares_outer);
        EXPECT_EQ(sequence(kept).at(0).get() == inner.get(), row.shares_inner);
        EXPECT_EQ(error_of(call(source, row.name, tuple({1}))), "The object is invalid.");
    }
}

TEST(Cloning, AFieldThatCannotBeCopiedIsNamed) {
    I_Cloneable const source = record(1, Integer::getClass());
    EXPECT_EQ(error_of(source.clone()),
              "Field 'other' of '{}' is not cloneable: {}."_string.arg(source, Integer::getClass()).c_str());
    EXPECT_EQ(error_of(source.deepClone()),
              "Field 'other' of '{}' is not copyable: {}."_string.arg(source, Integer::getClass()).c_str());
}

TEST(Cloning, FollowsALinkedStructureToItsEnd) {
    Any chain = 7;
    for (int i = 0; i < 300; ++i) chain = record(1, chain);
    Any copy = cloneable(chain).deepClone();
    for (int i = 0; i < 300; ++i) copy = copy.fieldValue("other");
    EXPECT_EQ(copy, 7);
}

TEST(Cloning, AnInstanceThatContainsItselfGivesAnError) {
    I_Cloneable const ring = record(1, 2);
    for (Any const& link : {Any(ring), list({ring})}) {
        ring.setFieldValue("other", link);
        EXPECT_EQ(error_of(ring.deepClone()), "Recursion detected!");
    }
    ring.setFieldValue("other", None());
}

TEST(Cloning, InheritingAnAncestorsOwnCloneIsRefusedWhenWarningsAreErrors) {
    auto const derive_from = [](I_Callable_Generic const& clone, bool ignore_warnings) {
        class_builder base("Base");
        base.extends<I_Cloneable>().doc("A base.");
        auto& method = base.method("clone", clone).overrides<I_Cloneable>();
        if (ignore_warnings) method.annotation("ignoreWarnings", true);
        base.method<&I_Cloneable::deepCloneFields>("deepClone").overrides<I_Cloneable>();
        return error_of(class_builder("Derived").extends(base.unwrap()).doc("Derived.").build());
    };
    auto const own_clone = [] { return closure([](I_Cloneable const& self) { return self; }); };
    auto const switch_warnings = [](bool on) {
        set_warning_enabled(WarningID::CLASS_INHERITED_CLONE, on);
        set_warning_enabled(WarningID::WARNING_IS_ERROR, on);
    };

    EXPECT_TRUE(derive_from(own_clone(), false).starts_with("no error"));
    switch_warnings(true);
    EXPECT_EQ(derive_from(own_clone(), false), "[Derived] Need to override the 'clone' method defined into 'Base'.");
    EXPECT_TRUE(derive_from(own_clone(), true).starts_with("no error"));
    EXPECT_TRUE(derive_from(closure<&I_Cloneable::copyFields>(), false).starts_with("no error"));
    switch_warnings(false);
}

}  // namespace
}  // namespace quor::test
