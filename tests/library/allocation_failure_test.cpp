#include <forward_list>
#include <optional>
#include <thread>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/enums/builders/enum_builder.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/lazy/thread_pool.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/objects/watching.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/capi/quor.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/immortal.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/table/Table.h"
#include "quor/documents/xml/XmlDocument.h"
#include "tests/library/allocation_failure.h"
#include "tests/quor/core/class/definitions.h"
#include "tests/support/script_database.h"

namespace quor::test {
namespace {

TEST(AllocationFailure, InTheFirstAsynchronousEvaluation) {
    I_Callable_Generic const task = closure([] {});
    auto const attempt = [&](fault& planned) {
        std::optional<internal::thread_pool> pool;
        outcome_of(planned, [&]() -> Any {
            if (!pool) pool.emplace(1);
            pool->add_task(task);
            return true;
        });
    };
    // The pool's thread may free the task, and does so after the memory has been counted.
    for_each_allocation(attempt, growth::allowed);
}

TEST(AllocationFailure, LeavesTheTextOfAnError) {
    for_each_allocation([](fault& planned) {
        Error const error("The file is damaged.");
        EXPECT_STREQ(planned.during([&] { return error.what(); }), "The file is damaged.");
    });
}

TEST(AllocationFailure, InTheDefinitionOfAScriptClass) {
    auto const parent = new_class({"Shape", list({E::methods, method("area", 1), method("sides", 2)})});
    for_each_allocation([&](fault& planned) {
        Module const module = internal::create_module("shapes");
        Any const definition = list({
            "Square",
            "Has four sides.",
            list({E::extends, parent, I_Cloneable::getClass()}),
            list({E::parent_module, module}),
            list({E::annotation, "kind", "regular"}),
            list({E::enums_expose, Ordering::getClass()}),
            list({E::fields, field("side", attributes().type(Integer::getType())), "label"}),
            list({E::methods, method("scale", 3), named("scale", closure([](Any const&, int by) { return by; }))}),
            list({E::methods_override, parent, method("sides", 4)}),
            list({E::methods_override, I_Cloneable::getClass(), method("clone"), method("deepClone")}),
            list({E::properties, property("corners", 4)}),
        });
        Any const cls = outcome_of(
            planned, [&] { return call_quor("defclass", definition); },
            [&] {
                EXPECT_TRUE(class_object(parent).children().empty());
                EXPECT_FALSE(module.findClass("Square"));
            });

        ASSERT_EQ(module.propertyValue("Square").get(), cls.get()) << cls;
        Any const square = Class_Generic::cast(cls)();
        EXPECT_EQ(
            shown(tuple({call(square, "area"), call(square, "sides"), call(square, "scale"),
                         call(square, "scale", Any(5)), square.propertyValue("corners"), square.fieldValue("side"),
                         call(cls, "annotationValue", Any("kind")), cls.propertyValue("doc")})),
            "(1,4,3,5,4,0,'regular','Has four sides.')");
        EXPECT_EQ(class_object(parent).children().size(), 1U);
    });
}

TEST(AllocationFailure, InAnExtension) {
    for_each_allocation([](fault& planned) {
        auto const mixin = new_class({"Mixin"});
        auto const cls = new_class({"Base", list({E::methods, method("kept", 1)})});
        auto const child = new_class({"Child", list({E::extends, cls})});
        auto const grandchild = new_class({"Grandchild", list({E::extends, child})});
        Any const definition = list({cls, list({E::extends, mixin}), list({E::enums_expose, Ordering::getClass()}),
                                     list({E::methods, method("added", 2)})});
        outcome_of(
            planned, [&] { return call_quor("extension", definition); },
            [&] {
                for (auto const& each : {cls, child, grandchild}) EXPECT_FALSE(each.definedMethod("added"));
                EXPECT_TRUE(cls.get()->dynamic_properties().isEmpty());
                EXPECT_TRUE(class_object(mixin).children().empty());
            });

        for (auto const& each : {cls, child, grandchild}) {
            EXPECT_EQ(call(each(), "kept"), 1);
            EXPECT_EQ(call(each(), "added"), 2);
            EXPECT_TRUE(each.isAncestor(mixin));
        }
    });
}

int64_t sum(Any const&, int64_t first, int64_t second) { return first + second; }

void define_native(internal::class_builder& c) {
    c.doc("Is defined on first use.").extends<I_Immutable>().parent_module("native");
    c.field("_count").type(Integer::getType());
    c.method<&sum>("sum", "self, first, second").defaults(1000).doc("Adds them.");
    c.property("name").constant("native"_string);
}

TEST(AllocationFailure, InTheFirstUseOfANativeClass) {
    static constexpr internal::cast_rule kByClass{};
    static internal::immortal<std::forward_list<internal::native_class>> definitions;
    for_each_allocation(
        [](fault& planned) {
            auto& definition =
                definitions->emplace_front(kByClass, internal::class_recipe{.name = "Native", .define = define_native});
            Any const instance = outcome_of(planned, [&] { return definition.get()(); });

            EXPECT_TRUE(definition.type().matches(instance));
            EXPECT_EQ(call(instance, "sum", Any(1)), 1001);
            EXPECT_EQ(instance.fieldValue("_count"), 0);
            EXPECT_EQ(find_module("native").unwrap().findClass("Native").get(), definition.get().get());
        },
        growth::allowed);
}

TEST(AllocationFailure, InTheInstantiationOfAGeneric) {
    for_each_allocation(
        [](fault& planned) {
            auto const element = new_class({"Element"});
            Any const cls = outcome_of(planned, [&] { return List_Generic::getClass()(element); });

            ASSERT_EQ(List_Generic::getClass()(element).get(), cls.get());
            Any const elements = Class_Generic::cast(cls)();
            call(elements, "append", element());
            call(elements, "append", Any(1));
            EXPECT_EQ(List_Generic::cast(elements).length(), 1);
            EXPECT_TRUE(Type(Class_Generic::cast(cls)).matches(elements));
        },
        growth::allowed);
}

TEST(AllocationFailure, InTheGenerationOfAnEnumeration) {
    for_each_allocation(
        [](fault& planned) {
            Any const cls =
                outcome_of(planned, [] { return internal::flags_builder("Sides", "TOP = 2, LEFT = 1").build(); });
            EXPECT_EQ(Class_Generic::cast(cls)(1).get(), cls.propertyValue("LEFT").get());
            EXPECT_EQ(items_of(cls.propertyValue("names")), "'TOP','LEFT'");
        },
        growth::allowed);
}

TEST(AllocationFailure, InTheFirstUseOfABoxedType) {
    int count = 0;
    for_each_allocation(
        [&](fault& planned) {
            std::string const name = "host type " + std::to_string(++count);
            boxed_class_description const type{
                .native_name = name.c_str(),
                .methods = {internal::method_builder("sum").func(closure<&sum>()).build()},
            };
            Any const cls = outcome_of(planned, [&] { return Boxed_Generic::instantiateBoxedClass(type); });
            EXPECT_TRUE(Class_Generic::cast(cls).definedMethod("sum"));
        },
        growth::allowed);
}

TEST(AllocationFailure, InMakingAValue) {
    Class_Generic const flags = internal::flags_builder("Bits", {{"A"}, {"B"}}).unwrap();
    auto const items = I_Iterable<Any>::cast(list({1000, 2000}));
    for_each_allocation([&](fault& planned) {
        EXPECT_EQ(shown(outcome_of(planned, [&] { return Tuple_Generic::make(items); })), "(1000,2000)");
    });
    for_each_allocation([&](fault& planned) { EXPECT_EQ(outcome_of(planned, [&] { return flags(96); }), 96); });
}

TEST(AllocationFailure, InTheInsertionOfAProperty) {
    for_each_allocation([](fault& planned) {
        Any const object = list({});
        outcome_of(planned, [&] { return insert_property_value(object, "answer", 4200); });
        EXPECT_EQ(object.propertyValue("answer"), 4200);
    });

    // No other failure is taken for a lack of memory.
    internal::class_builder refusing("Refusing");
    refusing.method(Any::$__insertProperty__,
                    closure([](Any const&, Any const&, Any const&) { throw std::runtime_error("no"); }));
    EXPECT_EQ(error_of(insert_property_value(refusing.unwrap()(), "answer", 42)), "no");
}

TEST(AllocationFailure, InMakingAModuleAndItsParent) {
    int count = 0;
    for_each_allocation(
        [&](fault& planned) {
            String const parent = "parent{}"_string.arg(++count);
            Any const child = outcome_of(planned, [&] { return get_module("{}.child"_string.arg(parent)); });
            EXPECT_EQ(find_module(parent).unwrap().propertyValue("child").get(), child.get());
        },
        growth::allowed);
}

TEST(AllocationFailure, InAddingMembersToAModule) {
    int count = 0;
    for_each_allocation(
        [&](fault& planned) {
            String const name = "members{}"_string.arg(++count);
            internal::module_builder members;
            members.property("Failure").constant(Error::getClass());
            members.function<&sum>("sum", "self, first, second");
            outcome_of(planned, [&] { return members.add_to(name), Any(); });

            Module const module = find_module(name).unwrap();
            EXPECT_EQ(module.classes().length(), 1);
            EXPECT_EQ(module.propertyValue("Failure").get(), Error::getClass().get());
            EXPECT_EQ(I_Callable_Generic::cast(module.propertyValue("sum"))(None(), 1, 2), 3);
        },
        growth::allowed);
}

TEST(AllocationFailure, InAddingAnOverload) {
    for_each_allocation([](fault& planned) {
        Multimethod<Any> const f("f");
        f.setParameterDefaults({7000});
        auto const count = [&] { return f.object<internal::object_value_multimethod>().functions().size(); };
        for (int i = 0; i < 10; ++i) f.addOverloadChecked(closure([] { return 1; }));
        I_Callable_Generic const sum = closure([](int a, int b) { return a + b; });
        outcome_of(planned, [&] { return f.addOverloadChecked(sum), Any(); }, [&] { EXPECT_EQ(count(), 10U); });
        EXPECT_EQ(count(), 11U);
        EXPECT_EQ(f(1), 7001);
    });
}

TEST(AllocationFailure, InACall) {
    auto const describe = [](String const& name, double weight, Decimal const& price, Ellipsis<Integer> const& sizes) {
        return "{} {} {} {}"_string.arg(name, weight, price.toString(), sizes.length());
    };
    struct {
        std::function<Any(I_Callable_Generic const&)> call;
        char const* expected;
    } const cases[] = {
        {[](auto const& f) { return f("box", 1.5, 1000, 300, 400); }, "box 1.5 1000 2"},
        {[](auto const& f) { return f(1000, "2.5"); }, "1000 2.5 7 0"},
        {[](auto const& f) { return call(f, "callWith", list({"box", 1000})); }, "box 1000 7 0"},
        {[](auto const& f) {
             return f.callWithNamed(
                 HashMap<String, Any>{{"sizes", 300}, {"price", 1}, {"weight", 2.5}, {"name", "box"}});
         },
         "box 2.5 1 1"},
        {[](auto const& f) { return f.bindArguments("box", 1.5)(1000); }, "box 1.5 1000 0"},
    };
    for (auto const& row : cases) {
        SCOPED_TRACE(row.expected);
        for_each_allocation([&](fault& planned) {
            I_Callable_Generic const function = closure(describe);
            function.object<internal::object_value_callable>().set_signature("name, weight, price, sizes");
            function.object<internal::object_value_callable>().set_defaults_raw({7});
            EXPECT_EQ(text_of(outcome_of(planned, [&] { return row.call(function); })), row.expected);
        });
    }
}

TEST(AllocationFailure, InTheFirstCallThatANewThreadMakesFromC) {
    Any const function = closure<&sum>();
    for_each_allocation(
        [&](fault& planned) {
            std::jthread([&] {
                auto* const callable = reinterpret_cast<Quor_Object*>(function.get());
                Quor_Object* const result =
                    planned.during([&] { return _Quor_Invoke(callable, 's', "self", 'b', 1000, 'b', 1, 0); });
                Any const error = Any::share(reinterpret_cast<internal::object_value*>(Quor_Error_Occurred()));
                EXPECT_TRUE(error ? BadAlloc::is_the_instance(error) : Quor_Integer_Value(result) == 1001) << error;
                Quor_DecRef(result);
            });
        },
        growth::allowed);
}

TEST(AllocationFailure, InACallThatChangesAContainer) {
    Any const more = list({1000, 2000, 3000, 4000, 5000, 6000, 7000, 8000, 9000});
    for_each_allocation([&](fault& planned) {
        List<Integer> const numbers{1, 2};
        outcome_of(
            planned, [&] { return call(numbers, "extend", more); }, [&] { EXPECT_EQ(items_of(numbers), "1,2"); });
        EXPECT_EQ(items_of(numbers), "1,2," + items_of(more));
    });
    for_each_allocation([&](fault& planned) {
        HashMap<String, Any> const names;
        for (int count = 0; count < 20; ++count) {
            String const key = "key {}"_string.arg(count);
            outcome_of(
                planned, [&] { return call(names, "set", key, key); }, [&] { EXPECT_EQ(names.length(), count); });
        }
        for (auto const& [key, value] : names.copyPairs()) EXPECT_EQ(call(names, "get", key).get(), value.get());
        EXPECT_EQ(names.length(), 20);
    });
    for_each_allocation([](fault& planned) {
        HashMap<Integer, Any> const numbers, others;
        for (int key = 0; key < 16; ++key) numbers.setUnsafe(key, "old"_string);
        for (int key = 1; key < 16; ++key) numbers.remove(key);
        for (int key = 0; key < 12; ++key) others.setUnsafe(key, "new"_string);
        outcome_of(
            planned, [&] { return call(numbers, "extend", others); },
            [&] { EXPECT_EQ(items_of(numbers.values()), "'old'"); });
        EXPECT_EQ(items_of(numbers.values()), items_of(others.values()));
    });
    for_each_allocation([&](fault& planned) {
        HashSet<Integer> const numbers{1, 1000};
        Any const length = Computed_Generic::createInstance(
            Computed_Generic::Policy::CACHED, closure([&](Any const&) { return numbers.length(); }), {numbers});
        EXPECT_EQ(internal::unwrap(length), 2);
        outcome_of(planned, [&] { return call(numbers, "extend", more); }, [&] { EXPECT_EQ(numbers.length(), 2); });
        EXPECT_EQ(numbers.length(), 10);
        EXPECT_EQ(internal::unwrap(length), 10);
    });

    // The container releases its lock while it compares these keys, as a script's `__compare__` does that.
    internal::class_builder c("Unequal");
    c.extends<I_Immutable>();
    c.property("__hash__").getter(closure([](Any const&) { return 1; }));
    c.method(Any::$__compare__, closure([](Any const&, Any const&) { return Ordering(Ordering::LESS); }));
    Class_Generic const unequal = c.unwrap();
    Any const keys = list({unequal(), unequal(), unequal(), unequal(), unequal()});
    for_each_allocation([&](fault& planned) {
        HashSet<I_Immutable> const set;
        outcome_of(planned, [&] { return call(set, "extend", keys); }, [&] { EXPECT_TRUE(set.isEmpty()); });
        EXPECT_EQ(set.length(), 5);
    });
    for_each_allocation([&](fault& planned) {
        HashMap<I_Immutable, Any> const map, more_pairs;
        I_Immutable const common = I_Immutable::cast(unequal());
        map.setUnsafe(common, "old");
        for (int i = 0; i < 3; ++i) more_pairs.setUnsafe(I_Immutable::cast(unequal()), "new");
        more_pairs.setUnsafe(common, "new");
        more_pairs.setUnsafe(I_Immutable::cast(unequal()), "new");
        outcome_of(
            planned, [&] { return call(map, "extend", more_pairs); },
            [&] { EXPECT_EQ(items_of(map.values()), "'old'"); });
        EXPECT_EQ(items_of(map.values()), "'new','new','new','new','new'");
    });
}

TEST(AllocationFailure, InFillingADocument) {
    HashMap<String, Any> pairs;
    for (int i = 0; i < 10; ++i) pairs.setUnsafe("name {}"_string.arg(i), 1000 + i);
    for_each_allocation([&](fault& planned) {
        JsonObject const object{{"name 0", "old"_string}};
        outcome_of(
            planned, [&] { return call(object, "extend", pairs); },
            [&] { EXPECT_EQ(object.toString(1), R"({"name 0":"old"})"); });
        EXPECT_EQ(object.length(), 10);
        EXPECT_EQ(object["name 0"], 1000.0);
    });
    for_each_allocation([&](fault& planned) {
        Table const table;
        table.addRow(HashMap<String, Any>{{"name 0", "old"}}).unwrap();
        outcome_of(
            planned, [&] { return call(table, "addRow", pairs); },
            [&] {
                EXPECT_EQ(items_of(table.columnNames()), "'name 0'");
                EXPECT_EQ(table.columns().length(), 1);
                EXPECT_EQ(table.columnCount(), 1);
                EXPECT_EQ(table.length(), 1);
            });
        EXPECT_EQ(items_of(table.columnNames()), items_of(pairs.keys()));
        EXPECT_EQ(table.columnCount(), 10);
        EXPECT_EQ(items_of(table.at(1)), items_of(pairs.values()));
    });
}

TEST(AllocationFailure, InAChangeThatOutdatesLazyValuesAndInComputingThemAgain) {
    using Policy = Computed_Generic::Policy;
    struct {
        List<Any> const items;
        std::vector<Any> lengths;
    } sheet;
    for (int i = 0; i < 20; ++i) {
        Any const source = i % 2 ? sheet.lengths.back() : Any(sheet.items);
        sheet.lengths.push_back(Computed_Generic::createInstance(
            Policy::CACHED, closure([&](Any const&) { return sheet.items.length(); }), {source}));
    }
    int expected = 0;
    auto const change = [&] { return call(sheet.items, "append", Any(1)); };
    auto const read_all = [&]() -> Any {
        for (Any const& length : sheet.lengths)
            if (Any const number = internal::unwrap(length); number != expected) return number;
        return true;
    };
    for_each_allocation(
        [&](fault& planned) {
            ASSERT_EQ(read_all(), true);
            outcome_of(planned, change, [&] { EXPECT_EQ(sheet.items.length(), expected); });
            ++expected;
            ASSERT_EQ(read_all(), true);
        },
        growth::allowed);
    for_each_allocation(
        [&](fault& planned) {
            change();
            ++expected;
            ASSERT_EQ(outcome_of(planned, read_all), true);
        },
        growth::allowed);
}

TEST(AllocationFailure, InReadingJson) {
    std::string const text =
        R"({"a":[1000,2.5,"x",true,null,[],{},8,9,[[10]]],"b":{"c":"line\nbreak é, long enough for the heap"},"d":1,)"
        R"("e":2,"f":3,"g":4,"h":5,"i":6,"j":7})";
    for_each_allocation([&](fault& planned) {
        int changes = 0;
        Any const document = outcome_of(planned, [&] { return JsonDocument::fromString(text); });
        ASSERT_TRUE(JsonDocument::cast(document)) << document;
        EXPECT_EQ(JsonDocument::cast(document).toString(), JsonDocument::fromString(text).unwrap().toString());

        JsonObject const object = JsonDocument::cast(document).object().unwrap();
        for (Any const& container : {Any(object), Any(object["a"])}) {
            watch(container, closure([&] { ++changes; })).unwrap();
            call(container, "clear");
        }
        EXPECT_GE(changes, 2);
    });
}

TEST(AllocationFailure, InMakingADocument) {
    Any const pairs = map({{"a", list({1, true})}});
    for_each_allocation([&](fault& planned) {
        Any const document = outcome_of(planned, [&] { return JsonDocument::tryFrom(pairs); });
        EXPECT_EQ(JsonDocument::cast(document).toString(1), R"({"a":[1,true]})");
    });
    String const text = "<a {}=\"1\">text</a>"_string.arg("b"_string.repeated(40000));
    for_each_allocation([&](fault& planned) {
        Any const document = outcome_of(planned, [&] { return XmlDocument::fromString(text); });
        EXPECT_EQ(text_of(outcome_of(planned, [&] { return XmlDocument::cast(document).toString(); })), text);
    });
    XmlNode const node("a", "", "text"), same("a", "", "text");
    for_each_allocation([&](fault& planned) {
        EXPECT_EQ(outcome_of(planned, [&] { return compare_objects(node, same); }), Ordering::EQUAL);
    });
}

}  // namespace
}  // namespace quor::test
