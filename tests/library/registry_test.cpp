// Walks everything that `quor_init` has registered, so a new class or function is covered as soon as it exists.

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <limits>
#include <random>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/signature/Signature.h"
#include "tests/support/bindings.h"
#include "tests/support/faults/fault.h"
#include "tests/support/qmx/TempFolder.h"

namespace quor::test {
namespace {

struct member {
    std::string name;
    I_Callable_Generic callable;
};

class registry {
public:
    registry() {
        for (auto const& [module_name, module] : internal::registered_modules()) {
            for (auto const& [name, function] : module.callables().copyPairs()) add(module_name, name, function);
            for (auto const& [name, cls] : module.classes().copyPairs()) add_class(Class_Generic::cast(cls));
        }
    }

    std::vector<Class_Generic> classes;
    std::vector<member> members;

private:
    void add_class(Class_Generic const& cls) {
        classes.push_back(cls);
        String const owner = cls.name();
        auto const is_own = [&](Any const& defining) { return defining.get() == cls.get(); };
        for (auto const& [name, method] : cls.definedMethods().copyPairs()) {
            if (is_own(cls.definingClassOfMethod(String::cast(name)))) add(owner, name, method);
        }
        for (auto const& [name, property] : cls.definedProperties().copyPairs()) {
            if (!is_own(cls.definingClassOfProperty(String::cast(name)))) continue;
            add(owner, name, Property::cast(property).getter());
            add(owner, name, Property::cast(property).setter());
        }
    }

    void add(String const& owner, Any const& name, Any const& function) {
        if (auto const multimethod = Multimethod_Generic::cast(function)) {
            for (Any const& overload : multimethod.overloads().copyItems()) add(owner, name, overload);
        } else if (auto const callable = I_Callable_Generic::cast(function)) {
            members.push_back({"{}.{}"_string.arg(owner, name).toStdString(), callable});
        }
    }
};

/// Values of every kind, most of them awkward, and an uninitialised instance of every class.
std::vector<Any> hostile_values(std::vector<Class_Generic> const& classes, Any const& cyclic_list,
                                Any const& cyclic_map) {
    Any const database = call_kestrimor("Database", kestrimor_member("STORAGE_TYPE").propertyValue("RAM"));
    call(database, "create");
    call(database, "sqlExecute",
         Any("CREATE TABLE a(id INTEGER PRIMARY KEY, a REFERENCES a); INSERT INTO a VALUES(1, 1)"));
    Any const table = call(database, "table", Any("a"));

    using limits = std::numeric_limits<int64_t>;
    std::vector<Any> values{
        None(),
        true,
        0,
        1,
        -1,
        limits::min(),
        limits::max(),
        std::nan(""),
        -HUGE_VAL,
        "",
        "a",
        u"\xD800{}%s<",
        ByteArray(),
        ByteArray(3, 0xFF),
        list({}),
        list({None(), "a"}),
        cyclic_list,
        tuple({}),
        tuple({cyclic_list, 1}),
        map({}),
        cyclic_map,
        HashMap<String, Any>({{"a", cyclic_list}}),
        HashSet<Integer>(),
        Error("hostile"),
        Integer::getType(),
        WeakRef_Generic::createInstance(),
        closure([](Any const& value) { return value; }),
        closure([](Any const&, Any const&) { return Error("hostile"); }),
        Computed<Any>(closure([] { return Error("hostile"); })),
        Integer::getClass(),
        List_Generic::getClass(),
        database,
        table,
        call(table, "field", 1),
        call(database, "sqlSelect", Any("SELECT * FROM a")),
        call_kestrimor("Value", "a"),
        call_kestrimor("Value", list({1})),
        call_kestrimor("ValueCompound", list({1, "a"})),
    };
    for (Class_Generic const& cls : classes) values.push_back(internal::object_value_instance::create(cls));
    return values;
}

/// Repeats a call with each of its first allocations failing.
void starve(I_Callable_Generic const& callable, internal::argument_span arguments) {
    using faults::fault;
    constexpr size_t kMostPositions = 24;
    for (size_t position = 1; position <= kMostPositions; ++position) {
        for (fault::duration const how_long : {fault::duration::once, fault::duration::lasting}) {
            fault planned(faults::resource::memory, position, how_long);
            planned.during([&] { std::ignore = callable.call(arguments); });
            if (!planned.has_struck()) return;
        }
    }
}

/// Calls the member with many combinations of the values. An argument that the parameter's type refuses gets no further
/// than the conversion, so each parameter draws mostly on those that it accepts.
void attack(I_Callable_Generic const& callable, std::vector<Any> const& values) {
    constexpr size_t kCalls = 150;
    std::vector<std::vector<Any>> choices;
    for (Parameter const& parameter : callable.signature().parameter_vector()) {
        auto& accepted = choices.emplace_back(std::vector<Any>{values[choices.size() * 7 % values.size()]});
        std::ranges::copy_if(values, std::back_inserter(accepted),
                             [&](Any const& v) { return parameter.type().matches(v); });
    }

    size_t combinations = 1;
    for (auto const& accepted : choices) combinations = std::min(combinations * accepted.size(), kCalls + 1);
    std::minstd_rand random;
    std::vector<Any> last_accepted;
    for (size_t i = 0; i < std::min(combinations, kCalls); ++i) {
        std::vector<Any> arguments;
        size_t digits = i;
        for (auto const& accepted : choices) {
            arguments.push_back(accepted[(combinations > kCalls ? random() : digits) % accepted.size()]);
            digits /= accepted.size();
        }
        if (!callable.call(arguments).isError() || i == 0) last_accepted = std::move(arguments);
    }
    starve(callable, last_accepted);
}

/// Whether `body` comes to its end in a process of its own, which it may change as it likes.
bool survives(qmx::test::TempFolder const& folder, std::function<void()> const& body) {
    constexpr unsigned kPatienceInSeconds = 60;
    std::fflush(nullptr);
    pid_t const child = fork();
    if (child == 0) {
        if (chdir(folder.path().c_str()) != 0 || !std::freopen("/dev/null", "w", stdout)) _exit(1);
        alarm(kPatienceInSeconds);
        [&]() noexcept { body(); }();
        _exit(0);
    }
    int status = 0;
    return waitpid(child, &status, 0) == child && status == 0;
}

TEST(Registry, EverySignatureResolves) {
    for (auto const& [name, callable] : registry().members) EXPECT_NO_THROW(std::ignore = callable.signature()) << name;
}

constexpr size_t kShares = 8;

class HostileArguments : public testing::TestWithParam<size_t> {};
INSTANTIATE_TEST_SUITE_P(Registry, HostileArguments, testing::Range(size_t{0}, kShares));

TEST_P(HostileArguments, GiveAValueOrAnError) {
    registry const all;
    qmx::test::TempFolder const folder;
    Any const cyclic_list = list({1});
    Any const cyclic_map = map({});
    std::vector<Any> const values = hostile_values(all.classes, cyclic_list, cyclic_map);
    // Defines the classes that each of the many processes would otherwise define for itself.
    for (Any const& value : values) std::ignore = class_of(value);

    // The cycles are closed only where nothing has to be freed.
    auto const survives_with_cycles = [&](auto const& body) {
        return survives(folder, [&] {
            call(cyclic_list, "append", cyclic_list);
            call(cyclic_map, "set", Any("a"), cyclic_map);
            body();
        });
    };
    for (size_t i = GetParam(); i < all.members.size(); i += kShares)
        EXPECT_TRUE(survives_with_cycles([&] { attack(all.members[i].callable, values); })) << all.members[i].name;
    for (size_t i = GetParam(); i < all.classes.size(); i += kShares) {
        EXPECT_TRUE(survives_with_cycles([&] {
            for (Any const& value : values) std::ignore = all.classes[i](value);
        })) << all.classes[i].name();
    }
}

}  // namespace
}  // namespace quor::test
