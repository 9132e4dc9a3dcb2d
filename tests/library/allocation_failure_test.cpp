// Each test fails every allocation of one piece of work in turn. The work must give BadAlloc and change nothing, or do
// without that memory and be complete; and it must succeed when it is tried again.

#include <forward_list>
#include <optional>
#include <thread>

#include "QMX/publ/Properties/I_Property.h"
#include "QMX/publ/Util_classes/Readers/json_parse.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"
#include "QMX/publ/Values/toValue.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "kestrimor_bindings/schema/Table.h"
#include "kestrimor_bindings/values/Value.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/enums/builders/enum_builder.h"
#include "quor/builtins/lazy/thread_pool.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/objects/watching.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/capi/quor.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/immortal.h"
#include "quor/documents/json/JsonDocument.h"
#include "tests/quor/core/class/definitions.h"
#include "tests/support/faults/fault.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/script_database.h"

namespace quor::test {
namespace {

using faults::fault;
using faults::growth;

void for_each_allocation(std::function<void(fault&)> const& attempt, growth kept = growth::none) {
    faults::for_each_fault(faults::resource::memory, attempt, kept);
}

/// What `work` gives in spite of the fault or else, once `expect_unchanged` has looked around, at a second try.
Any outcome_of(
    fault& planned, std::function<Any()> const& work, std::function<void()> const& expect_unchanged = [] {}) {
    Any const result = planned.during([&] { return internal::catching(work); });
    if (!internal::is_error_result(result)) return result;
    EXPECT_EQ(error_of(result), error_of(BadAlloc()));
    EXPECT_TRUE(planned.has_struck());
    expect_unchanged();
    return work();
}

TEST(AllocationFailure, InTheFirstAsynchronousEvaluation) {
    I_Callable_Generic const task = closure([] {});
    for_each_allocation([&](fault& planned) {
        std::optional<internal::thread_pool> pool;
        outcome_of(planned, [&]() -> Any {
            if (!pool) pool.emplace(1);
            pool->add_task(task);
            return true;
        });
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

TEST(AllocationFailure, InReadingJsonInPlace) {
    constexpr int kCount = 1000;
    std::string text = "[";
    for (int i = 0; i < kCount; ++i) text += "1,";
    text += ']';
    auto const count_elements = [&] {
        qmx::JsonAllocator allocator;
        qmx::JsonValue array;
        char* end = nullptr;
        if (qmx::json_parse(text.data(), &end, &array, allocator) != qmx::kJsonOk) return -1;
        int count = 0;
        for (auto const* node = array.elements(); node; node = node->next) ++count;
        return count;
    };
    for_each_allocation([&](fault& planned) { EXPECT_EQ(outcome_of(planned, count_elements), kCount); });
}

TEST(AllocationFailure, InAnInsertIntoAJsonValue) {
    qmx::I_Value_Ptr const number = qmx::toValue_long(1);
    for_each_allocation([&](fault& planned) {
        qmx::Value_JSON_null value;
        value.put_String("{}");
        outcome_of(planned, [&] {
            value.insert_Value("name", number);
            return None();
        });
        EXPECT_EQ(value.get_String(), "{\"name\":1}");
    });
}

TEST(AllocationFailure, InMakingAnEngineValue) {
    Any const items = list({list({1000, "a"}), map({{"b", 2}}), 2.5});
    for_each_allocation([&](fault& planned) {
        Any const compound = outcome_of(planned, [&] { return call_kestrimor("ValueCompound", items); });
        EXPECT_EQ(items_of(compound), items_of(call_kestrimor("ValueCompound", items)));
    });
}

TEST(AllocationFailure, InConvertingABoundValue) {
    auto const database = memory_database("CREATE TABLE item(content)");
    for (Any const& value :
         {map({{"a", list({1000, map({{"b", 2}})})}}), Any(Decimal(1000)), call_kestrimor("Value", "a")}) {
        Any const row = list({value});
        auto const insert = [&] { return call(database, "sqlExecute", Any("INSERT INTO item VALUES (?)"), row); };
        auto const take_stored = [&] {
            std::string const stored = selected(database, "SELECT quote(content) FROM item");
            EXPECT_EQ(call(database, "sqlExecute", Any("DELETE FROM item")), 1);
            return stored;
        };
        insert();
        std::string const expected = take_stored();
        for_each_allocation(
            [&](fault& planned) {
                outcome_of(planned, insert);
                EXPECT_EQ(take_stored(), expected);
            },
            growth::allowed);
    }
}

TEST(AllocationFailure, InABoundInsert) {
    constexpr char kInsert[] = "INSERT INTO item VALUES (?, ?, ?, ?)";
    Any const row = list({1000, "a name that is long enough for the heap", 2.5, ByteArray(2, 'b')});
    auto const through_a_statement = [&](Any const& database) {
        Any const statement = call(database, "createStatement", Any(kInsert));
        for (Any const& step :
             {statement, call(statement, "bind", row), call(statement, "addBindRow"),
              call(statement, "bindInt", Any(1), Any(2000)), call(statement, "bindString", Any(2), Any("b"))})
            if (internal::is_error_result(step)) return step;
        return call(statement, "sqlExecute");
    };
    auto const at_once = [&](Any const& database) { return call(database, "sqlExecute", Any(kInsert), row); };

    struct {
        std::function<Any(Any const&)> insert;
        std::string added;
    } const cases[] = {
        {at_once, "1000,a name that is long enough for the heap,2.5,6262"},
        {through_a_statement, "1000,a name that is long enough for the heap,2.5,6262;2000,b,NULL,NULL"},
    };
    for (auto const& row : cases) {
        for_each_allocation([&](fault& planned) {
            auto const database = memory_database(
                "CREATE TABLE item(id INTEGER PRIMARY KEY, name TEXT UNIQUE, weight REAL, image BLOB);"
                "INSERT INTO item VALUES (1, 'a', NULL, NULL)");
            auto const rows = [&] {
                return selected(database, "SELECT id, name, CAST(weight AS TEXT), nullif(hex(image), '') FROM item");
            };
            outcome_of(planned, [&] { return row.insert(database); }, [&] { EXPECT_EQ(rows(), "1,a,NULL,NULL"); });

            EXPECT_EQ(rows(), "1,a,NULL,NULL;" + row.added);
            EXPECT_EQ(selected(database, "PRAGMA integrity_check"), "ok");
            EXPECT_EQ(call(database, "sqlExecute", Any("BEGIN")), 0) << "a transaction was left open";
        });
    }
}

TEST(AllocationFailure, InTheRecordsOfATable) {
    struct {
        char const* operation;
        char const* records;
        char const* shown;
    } const cases[] = {
        {"nextRecord", "1,one that needs the heap;2,two that needs the heap", "2,two that needs the heap"},
        {"addRecord", "1,one that needs the heap;2,two that needs the heap;3,new", "3,new"},
        {"updateRecord", "1,new;2,two that needs the heap", "1,new"},
        {"deleteRecord", "2,two that needs the heap", "1,new"},
    };
    for (auto const& row : cases) {
        SCOPED_TRACE(row.operation);
        for_each_allocation([&](fault& planned) {
            auto const database = memory_database(
                "CREATE TABLE t(id INTEGER PRIMARY KEY, name);"
                "INSERT INTO t VALUES (1, 'one that needs the heap'), (2, 'two that needs the heap')");
            Any const table = call(database, "table", Any("t"));
            qmx::I_Table& records = *kestrimor::Table::cast(table).getTablePtr();
            records.FirstRecord();
            if (std::string_view(row.operation) != "nextRecord")
                records.Field(2)->get_Value(qmx::kAccess_ForUpdate)->put_String("new");
            std::string const before = qmx::test::RecordOf(records);

            outcome_of(
                planned, [&] { return call(table, row.operation); },
                [&] {
                    EXPECT_EQ(qmx::test::RecordOf(records), before);
                    EXPECT_EQ(records.get_RecID(), 1U);
                });
            EXPECT_EQ(qmx::test::RecordOf(records), row.shown);
            EXPECT_EQ(selected(database, "SELECT * FROM t"), row.records);
        });
    }
}

/// Every seventh request of long work that stands on SQLite. That reports some failures in its own words.
void for_some_allocations(std::function<void()> const& prepare, std::function<void()> const& work,
                          std::function<void(bool)> const& expect_changed) {
    constexpr size_t kStep = 7;
    bool has_struck = true;
    for (size_t position = 1; has_struck; position += kStep) {
        SCOPED_TRACE(position);
        prepare();
        fault planned(faults::resource::memory, position,
                      position % 2 ? fault::duration::once : fault::duration::lasting);
        try {
            planned.during(work);
        } catch (...) {
            expect_changed(false);
            work();
        }
        expect_changed(true);
        has_struck = planned.has_struck();
    }
}

TEST(AllocationFailure, InChangingASchema) {
    using qmx::test::TestDatabase;
    std::optional<TestDatabase> db;
    qmx::smart_ptr<qmx::I_Table> item;
    std::pair<char const*, std::function<void()>> const changes[] = {
        {"makes a table", [&] { (*db)->createTable("new", qmx::kTblPermanent, qmx::kStorage_Default, 1); }},
        {"drops a table", [&] { (*db)->dropTable(item); }},
        {"renames a table", [&] { item->put_Name("renamed"); }},
        {"makes a field", [&] { item->CreateField("new", qmx::kTypeLong, 0, nullptr); }},
        {"renames a field", [&] { item->Field("name")->put_Name("renamed"); }},
        {"drops a field", [&] { item->DropField(item->Field("name")); }},
        {"makes a store", [&] { (*db)->createKeyValue("new", 0); }},
        {"drops a store", [&] { (*db)->dropKeyValue((*db)->keyValue("notes")); }},
    };
    for (auto const& [name, change] : changes) {
        SCOPED_TRACE(name);
        auto const schema = [&] { return db->Rows("SELECT group_concat(sql) FROM sqlite_schema"); };
        std::string before;
        auto const prepare = [&] {
            db.emplace("CREATE TABLE item(id, name)");
            (*db)->createKeyValue("notes", 0);
            item = (*db)->table("item");
            before = schema();
        };
        for_some_allocations(prepare, change, [&](bool changed) { EXPECT_EQ(schema() != before, changed); });
    }
}

TEST(AllocationFailure, InReadingARecordAndInChangingIt) {
    qmx::test::TestDatabase const db;
    int number = 0;
    auto const read = [&](fault& planned) {
        // Records of other columns than before need keys of their own.
        std::string const query = "SELECT 1 AS a" + std::to_string(number++) + ", 2 AS b, 3 AS c, 4 AS d, 5 AS e";
        kestrimor::Cursor const cursor(db.Select(query.c_str()));
        return outcome_of(planned, [&] { return call(cursor, "at", 0); });
    };
    for_each_allocation(
        [&](fault& planned) { EXPECT_EQ(items_of(read(planned).propertyValue("values")), "1,1,2,2,3,3,4,4,5,5"); },
        growth::allowed);

    kestrimor::Cursor const cursor(db.Select("SELECT 1 AS a, 2 AS b, 3 AS c, 4 AS d, 5 AS e"));
    for_each_allocation([&](fault& planned) {
        Any const record = call(cursor, "at", 0);
        auto const expect_values = [&](char const* values) {
            EXPECT_EQ(items_of(record.propertyValue("values")), values);
        };
        outcome_of(planned, [&] { return call(record, "set", "b", 3); }, [&] { expect_values("1,1,2,2,3,3,4,4,5,5"); });
        expect_values("1,1,2,3,3,3,4,4,5,5");
    });
}

TEST(AllocationFailure, InMakingADatabaseFile) {
    using qmx::test::TestDatabase;
    qmx::test::TempFolder const folder;
    auto const dump = qmx::test::LocationOf(folder / "dump");
    auto const made = TestDatabase::At(folder / "made");
    TestDatabase const source("CREATE TABLE item(name)");
    source->dump(dump, qmx::kDump_SQL, qmx::kStructureAndRecords, false, qmx::kOsUnix, "UTF-8");
    for_some_allocations([&] { made->throwOut(); },
                         [&] { source->loadDump(dump, made->location(), qmx::kDump_SQL, "UTF-8"); },
                         [&](bool isMade) { EXPECT_EQ(folder.List().size(), isMade ? 2 : 1); });
}

TEST(AllocationFailure, InChangingAValue) {
    constexpr char kLong[] = "12345678901234567890 is longer than the text that was there before";
    for (unsigned const type : {qmx::kTypeString, qmx::kTypeVarChar, qmx::kTypeText, qmx::kTypeVarBinary,
                                qmx::kTypeBLOB, qmx::kTypeJSON, qmx::kTypeVariant}) {
        SCOPED_TRACE(type);
        for_each_allocation([&](fault& planned) {
            Any const value = kestrimor::Value(qmx::test::NullValue(type));
            call(value, "setString", Any("7"));
            std::string const before = text_of(call(value, "asString"));
            Any const text = type == qmx::kTypeJSON ? Any("{\"a\": [1000, 2000, 3000, 4000]}") : Any(kLong);
            outcome_of(
                planned, [&] { return call(value, "setString", text); },
                [&] { EXPECT_EQ(text_of(call(value, "asString")), before); });
        });
    }
    for_each_allocation([&](fault& planned) {
        Any const array = call_kestrimor("ValueArray");
        call(array, "append", Any(1000));
        outcome_of(
            planned, [&] { return call(array, "append", Any(2000)); }, [&] { EXPECT_EQ(items_of(array), "1000"); });
        EXPECT_EQ(items_of(array), "1000,2000");
    });
}

}  // namespace
}  // namespace quor::test
