/*
 * Builds classes for native types from a boxed_class_description and checks which protocols, names
 * and members they get. numbers_box shows the whole path: class_of_instance() passes a description
 * to class_for(), and calls by name such as "at" or "extend" then arrive at the overrides of the
 * box. A class is kept under its native name, and a later description with that name changes
 * nothing, so each test uses names of its own.
 */
#include <vector>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/collections/mutable/I_MutableSequence.h"
#include "quor/builtins/collections/mutable/I_MutableSet.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/class/builders/class_builder.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

Class_Generic class_for(boxed_class_description const& description) {
    return Boxed_Generic::instantiateBoxedClass(description);
}

/// A host's container, boxed as a mutable sequence.
class numbers_box final : public internal::object_value_boxed<std::vector<int64_t>> {
public:
    using object_value_boxed::object_value_boxed;

    // The description shapes the class, while the overrides below answer for the single box. Both
    // state the same facts about sequence, mutability and element type, so change them together.
    Class_Generic class_of_instance() const override {
        return class_for({.native_name = raw_type_name(),
                          .is_sequence = true,
                          .is_mutable = true,
                          .element_type = Integer::getType()});
    }
    bool is_iterable() const noexcept override { return true; }
    bool is_sequence() const noexcept override { return true; }
    bool is_mutable_container() const noexcept override { return true; }
    Option<Type> elements_type() const override { return Integer::getType(); }
    std::optional<uint64_t> size() const override { return value_unsafe().size(); }

    I_Iterator_Generic iter() const override {
        // The counter sits behind a shared pointer so that the closure can advance it without
        // being mutable, and each call of iter() starts a new one at 0. The closure holds a bare
        // `this`, so the box has to outlive the iterator.
        return make_generator(Integer::getType(), closure([this, next = std::make_shared<int64_t>()] {
                                  Any const end = StopIteration();
                                  // With StopIteration as the fallback, running past the last
                                  // element ends the loop instead of reporting "past the end".
                                  return at((*next)++, &end);
                              }));
    }
    // A null fallback distinguishes `at` from `atOr`: for {1, 2}, index 5 gives the error in the
    // first case and the fallback in the second.
    Result<Any> at(int64_t index, Any const* fallback) const override {
        if (index < std::ssize(value_unsafe())) return Any(value_unsafe()[index]);
        return fallback ? *fallback : Error("past the end");
    }
    Result<None> sequence_append(Any const& item) override {
        // The item is checked before the vector is touched, so a refused item leaves no trace.
        if (!Integer::cast(item)) return Error("no number");
        value_unsafe().push_back(Integer::cast(item).value());
        return None();
    }
};

TEST(NativeClass, OfASequenceForwardsTheProtocolsToTheBox) {
    auto const box = internal::make_object<numbers_box>(std::vector<int64_t>{1, 2});
    EXPECT_EQ(box.propertyValue("__len__"), 2);
    EXPECT_EQ(call(box, "at", 1), 2);
    EXPECT_EQ(call(box, "atOr", 5, "none there"), "none there");
    EXPECT_EQ(call(call(box, "iter"), "next"), 1);
    // numbers_box does not override clearing, so the answer comes from its base.
    EXPECT_EQ(error_of(call(box, "clear")), "Not supported.");

    // The box is both source and target. It must take just the elements it had at the start, {1,
    // 2} becoming {1, 2, 1, 2}, and not chase its own growing end.
    EXPECT_TRUE(is_none(call(box, "extend", box)));
    // Extending is not undone on failure: 3 is appended, "x" stops it, and 4 is not reached.
    EXPECT_EQ(error_of(call(box, "extend", list({3, "x", 4}))), "no number");
    EXPECT_EQ(box->value(), (std::vector<int64_t>{1, 2, 1, 2, 3}));
}

TEST(NativeClass, GetsTheProtocolsThatItsDescriptionCallsFor) {
    Type const type = String::getType();
    struct Row {
        boxed_class_description description;
        char const* protocols;
    };
    for (auto const& [description, protocols] : {
             // A sequence without an element type gets no protocol. With one, a key type alone
             // makes a set, and a key type with a value type makes a map.
             Row{{.native_name = "plain", .is_sequence = true}, ""},
             {{.native_name = "copied", .is_copyable = true}, " I_Cloneable"},
             {{.native_name = "walked", .element_type = type}, " I_Iterable"},
             {{.native_name = "row", .is_sequence = true, .element_type = type}, " I_Iterable I_Sequence"},
             {{.native_name = "bag", .is_mutable = true, .element_type = type, .key_type = type},
              " I_Iterable I_Set I_MutableSet"},
             {{.native_name = "table", .is_mutable = true, .element_type = type, .key_type = type, .value_type = type},
              " I_Iterable I_Map I_MutableMap"},
         }) {
        // Names are gathered in the order of the list below, each with a space before it, so the
        // expected strings have to follow that order.
        std::string found;
        for (char const* name :
             {"I_Cloneable", "I_Iterable", "I_Sequence", "I_Set", "I_Map", "I_MutableSet", "I_MutableMap"})
            if (class_for(description).isAncestor(Class_Generic::cast(call_quor("find_class", name))))
                found += std::string(" ") + name;
        EXPECT_EQ(found, protocols) << description.native_name;
    }
    // A mutable sequence that names no element type is refused outright.
    EXPECT_ANY_THROW(class_for({.native_name = "faulty", .is_sequence = true, .is_mutable = true}));
}

TEST(NativeClass, IsMadeOnceForEachNativeName) {
    Class_Generic const first = class_for({.native_name = "odd+name"});
    // The class already exists, so the second description is ignored, and is_copyable does not add
    // a `clone` method.
    EXPECT_EQ(class_for({.native_name = "odd+name", .is_copyable = true}), first);
    EXPECT_FALSE(first.definedMethod("clone"));
    EXPECT_EQ(first.name(), "Boxed<CXX_odd_name>");
    // Both '+' and '-' become '_', so the two native names collide as CXX_odd_name, and the later
    // class gets a 2 at the end.
    EXPECT_EQ(class_for({.native_name = "odd-name"}).name(), "Boxed<CXX_odd_name2>");

    // The placeholder serves as the type parameter of the class. It names the native type but
    // cannot be instantiated.
    Class_Generic const placeholder = internal::get_placeholder_class("CXX_odd_name");
    EXPECT_TRUE(Type::cast(call(first.parameters(), "at", 0)) == Type(placeholder));
    EXPECT_TRUE(placeholder().isError());
}

TEST(NativeClass, TakesTheHostsMembersUnlessTheirNamesAreTaken) {
    // A type local to this test keeps its class apart from those of other tests.
    struct token {};
    auto const named = [](char const* name, I_Callable_Generic const& function) {
        return internal::method_builder(name).func(function).build();
    };
    // The two `count` methods are overloads told apart by their number of arguments, the box being
    // the first. `swap` is already defined by Boxed_Generic and wins over the host's.
    Class_Generic const cls = class_for({
        .native_name = typeid(token).name(),
        .factory = Boxed<token>::factory(),
        .constructors = {closure([](Integer const&) -> Any { return Boxed(token()); })},
        .methods = {named("count", closure([](Any const&) { return 0; })),
                    named("count", closure([](Any const&, Any const&) { return 1; })),
                    named("swap", closure([] { return 2; }))},
        .properties = {{"answer", Property(closure([](Any const&) { return 42; }), String())}},
    });
    EXPECT_EQ(call(cls(), "count"), 0);
    // cls(5) goes through the listed constructor, while cls() above takes the factory.
    EXPECT_EQ(call(cls(5), "count", 5), 1);
    EXPECT_EQ(cls().propertyValue("answer"), 42);
    EXPECT_EQ(cls.definingClassOfMethod("swap").get(), Boxed_Generic::getClass().get());
}

TEST(EmptyIterator, YieldsNothingHoweverOftenItIsAsked) {
    for (int i = 0; i < 2; ++i) EXPECT_EQ(call(internal::empty_iterator(), "next").get(), StopIteration().get());
}

}  // namespace
}  // namespace quor::test
