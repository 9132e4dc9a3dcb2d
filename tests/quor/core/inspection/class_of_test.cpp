#include "quor/builtins/lazy/Computed.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

using internal::object_value_weak_ref;

Class_Generic class_named(char const* text) { return type(text).toClass().unwrap(); }

Any instance_presented_as(Any const& presented) {
    internal::class_builder c("Masked"_string);
    c.property("__class__").getter(closure([presented](Any const&) { return presented; }));
    return c.unwrap()();
}

TEST(ClassOf, InstantiatesTheGenericOfAValue) {
    for (auto const& [value, name] : std::vector<std::pair<Any, char const*>>{
             {Any(), "None"},
             {1.5, "Float"},
             {list({1}), "List<Any>"},
             {internal::object_value_list::create({}, &Integer::getType), "List<Integer>"},
             {map({}), "HashMap<I_Immutable, Any>"},
             {tuple({1, tuple({"a"})}), "Tuple<Integer, Tuple<String>>"},
             {Integer::getClass(), "Class<Integer>"},
             {class_named("List"), "Generic<List>"},
             {closure([] { return String(); }), "CppCallable<String>"},
             {internal::make_constant_callable(1), "ConstantCallable<Integer>"},
         })
        EXPECT_EQ(class_of(value).get(), class_named(name).get()) << name << " is " << class_of(value);
}

TEST(ClassOf, LooksThroughWrappersUnlessRaw) {
    Computed<Integer> const lazy(closure([] { return Integer(1); }));
    EXPECT_EQ(raw_class_of(lazy).name(), "Computed<Integer>");
    EXPECT_TRUE(kind_of(lazy, class_named("Computed<I_Immutable>")));
    EXPECT_FALSE(lazy.isEvaluated());
    EXPECT_TRUE(kind_of(lazy, Integer::getClass()));
    EXPECT_EQ(class_of(lazy).name(), "Integer");

    Any target = String("text");
    Any const reference = object_value_weak_ref::create(target);
    EXPECT_EQ(raw_class_of(reference).name(), "WeakRef<String>");
    EXPECT_EQ(object_id(reference), object_id(target));
    EXPECT_FALSE(kind_of(reference, class_named("WeakRef<Integer>")));
    target = {};
    EXPECT_EQ(object_id(reference), 0);
    EXPECT_TRUE(kind_of(reference, class_named("WeakRef<Integer>")));
    EXPECT_TRUE(kind_of(reference, None::getClass()));
}

TEST(ClassOf, HonoursThePresentedClass) {
    Any const masked = instance_presented_as(String::getClass());
    EXPECT_EQ(class_of(masked).name(), "String");
    EXPECT_EQ(raw_class_of(masked).name(), "Masked");
    EXPECT_TRUE(kind_of(masked, String::getClass()));

    Any const faulty = instance_presented_as(5);
    EXPECT_EQ(class_of(faulty).name(), "Masked");
    EXPECT_TRUE(error_of(call_quor("class_of", faulty)).starts_with("[Option<Class>] Bad option access."));

    // It has no fields of a Type.
    EXPECT_FALSE(Type::cast(instance_presented_as(Type::getClass())).matches(1));
}

TEST(ClassOf, MayBeAskedByTheGetterOfThePresentedClass) {
    for (char const* asked : {"class_of", "type_of"}) {
        internal::class_builder c("Wrapper"_string);
        c.property("__class__").getter(closure([asked](Any const& self) {
            return call_quor(asked, self), class_of(self);
        }));
        Any const wrapper = c.unwrap()();
        EXPECT_EQ(class_of(wrapper).name(), "Wrapper");
        EXPECT_EQ(shown(call_quor("class_of", wrapper)), "<class Wrapper>");
    }
}

TEST(ClassOf, LooksThroughAnyNumberOfWrappers) {
    internal::class_builder c("Wrapper"_string);
    c.field("content");
    c.property("__class__").getter(closure([](Any const& self) { return class_of(self.fieldValue("content")); }));
    Class_Generic const cls = c.unwrap();
    Any wrapped = 5;
    for (int i = 0; i < 300; ++i) {
        Any const wrapper = cls();
        wrapper.setFieldValue("content", wrapped);
        wrapped = wrapper;
    }
    EXPECT_EQ(class_of(wrapped).name(), "Integer");
}

TEST(ClassOf, EndsOnEndlessTuples) {
    Any doubled = tuple({});
    for (int i = 0; i < 100; ++i) doubled = tuple({doubled, doubled});
    auto const itself = internal::object_value_tuple::create({1});
    itself->set(0, itself);

    for (Any const& value : {doubled, Any(itself)}) {
        EXPECT_EQ(class_of(value).name(), "Tuple");
        EXPECT_EQ(error_of(call_quor("class_of", value)), "Recursion detected!");
    }
    itself->set(0, 1);
}

TEST(KindOf, GoesByAncestryAndByThePrototypeOfABuiltInValue) {
    EXPECT_TRUE(kind_of(5, I_Immutable::getClass()));
    EXPECT_FALSE(kind_of(5, Int8::getClass()));
    EXPECT_TRUE(kind_of(tuple({1}), I_Immutable::getClass()));
    EXPECT_FALSE(kind_of(tuple({list({})}), I_Immutable::getClass()));
    EXPECT_FALSE(kind_of(Integer::getClass(), Integer::getClass()));

    Any const builtin = list({}), instance = TypeValue(1);
    for (Any const& value : {builtin, instance}) value.get()->set_prototype(String("text"));
    EXPECT_TRUE(kind_of(builtin, String::getClass()));
    EXPECT_FALSE(kind_of(instance, String::getClass()));
}

TEST(TypeOf, IntersectsThePrototypesUpToALoop) {
    Any const first = list({}), second = TypeValue(1);
    first.get()->set_prototype(second);
    second.get()->set_prototype(first);
    EXPECT_EQ(type_name(call_quor("type_of", first)), "List<Any> & TypeValue");
    second.get()->set_prototype({});
}

}  // namespace
}  // namespace quor::test
