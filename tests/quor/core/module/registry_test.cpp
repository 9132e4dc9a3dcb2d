/*
 * Exercises the module registry through both its C++ functions and the functions that scripts
 * call. Cases on names check that a dotted name yields linked modules, and that malformed or taken
 * names are refused. Later cases read the root module's classes, constants and enumerations, then
 * walk the members of the registered modules. The cases work on one registry for the process, so
 * they use names of their own and count entries by difference instead of by absolute number.
 */
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/inspection/print.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/core_classes.h"
#include "quor/core/module/modules.h"
#include "quor/core/signature/Signature.h"
#include "tests/support/runtime.h"
#include "tests/support/small_stack.h"

namespace quor::test {
namespace {

constexpr char kEmptyName[] = "Module need to have non-empty name.";

Module root() { return find_module("quor").unwrap(); }

// The vector is returned by value, so the loops below walk their own copy while signatures
// resolve, not the live member table.
internal::value_vector values_of(Any const& map) { return map.object<internal::object_value_hash_map>().values(); }

TEST(Registry, MakesAModuleWithItsParentsAndLinksThem) {
    Module const c = get_module("a.b.c").unwrap();
    EXPECT_EQ(c.name(), "a.b.c");
    // Comparing `get()` tests identity: the scripted lookup and the property path a, b, c must
    // reach the very object that C++ got.
    EXPECT_EQ(call_quor("get_module", "a.b.c").get(), c.get());
    EXPECT_EQ(call_quor("find_module", "a").propertyValue("b").propertyValue("c").get(), c.get());
    // Only the full dotted name is a key in the registry, so the last segment alone finds nothing.
    EXPECT_FALSE(find_module("c"));
    // A module has a class of its own even though these classes share the name "Module", so the
    // name cannot tell modules apart.
    EXPECT_NE(class_of(c), class_of(root()));
    EXPECT_EQ(class_of(c).name(), "Module");
}

TEST(Registry, NeedsNoStackForEachDotOfAName) {
    // `arg` fills the braces, which gives `deep` followed by 2000 times `.d`: 4004 characters and
    // 2001 nested modules. Recursion for each segment would not fit the small stack.
    String const name = "deep{}"_string.arg(".d"_string.repeated(2000));
    on_small_stack(192, [&] { EXPECT_EQ(get_module(name).unwrap().name(), name); });
    EXPECT_TRUE(find_module("deep.d.d"));
}

TEST(Registry, KeepsACopyOfAName) {
    char name[] = "lent.name";
    // The text lies in the local array, which the next line turns into "bent.name". Both the
    // module's name and the registry's key must have been copied by then.
    Module const module = get_module(String::fromRawDataUnsafe(name)).unwrap();
    name[0] = 'b';
    EXPECT_EQ(module.name(), "lent.name");
    EXPECT_EQ(find_module("lent.name").get(), module.get());
}

TEST(Registry, RefusesAnEmptySegmentAndMakesNothing) {
    for (char const* name : {"", "x.", ".x", "x..y", "x.y..z"}) {
        EXPECT_EQ(error_of(get_module(name)), kEmptyName) << name;
        EXPECT_EQ(error_of(register_module(name, root())), kEmptyName) << name;
    }
    // Three of the names begin with a valid `x`, so all segments have to be checked before the
    // first parent is made.
    EXPECT_FALSE(find_module("x"));
}

TEST(Registry, EntersAModuleUnderFurtherNames) {
    Module const module = get_module("original").unwrap();
    // Counted after `original` exists, so that only what the registrations add makes a difference.
    size_t const before = internal::registered_modules().size();
    EXPECT_TRUE(is_none(call_quor("register_module", "p.alias", module)));
    EXPECT_TRUE(is_none(register_module("p.alias", module)));
    EXPECT_EQ(find_module("p").propertyValue("alias").get(), module.get());
    EXPECT_EQ(find_module("p.alias").unwrap().name(), "original");
    // The two new entries are the parent `p` and `p.alias`. Repeating a registration with the same
    // module succeeds and adds nothing, whereas another module under that name is refused.
    EXPECT_EQ(root().propertyValue("modules").propertyValue("__len__"), before + 2);

    EXPECT_EQ(error_of(register_module("p.alias", root())), "Module with such name is already registered.");
    EXPECT_EQ(error_of(register_module("q", internal::empty_handle<Module>())), "Module need to be valid.");
}

TEST(RootModule, HoldsTheCoreClassesAndTheConstants) {
    // The count is exact, so adding or removing a core class means changing it here.
    EXPECT_EQ(internal::core_classes().size(), 78U);
    for (auto const& [definition, finalized] : internal::core_classes()) {
        Class_Generic const& cls = definition.get();
        EXPECT_EQ(root().propertyValue(cls.name()).get(), cls.get()) << definition.name();
        EXPECT_EQ(cls.declaringContext().get(), root().get()) << definition.name();
    }
    for (char const* name : {"CppCallable", "WeakRef"})
        EXPECT_TRUE(root().findClass(name).unwrap().isFinalized()) << name;

    for (auto [name, value] : {std::pair{"FALSE", "false"},
                               {"NONE", "none"},
                               {"TRUE", "true"},
                               {"UNDEFINED", "undefined"},
                               {"version", "'0.5'"}})
        EXPECT_EQ(shown(root().propertyValue(name)), value) << name;
    // `NONE` above is the value, while `None_` is the class of that value.
    EXPECT_EQ(root().propertyValue("None_").get(), class_of(None()).get());
    EXPECT_EQ(root().doc().length(), 760);
}

TEST(RootModule, NamesTheMessagesAndTheWarnings) {
    Any const messages = root().propertyValue("MessageId");
    EXPECT_EQ(messages.propertyValue("SEQUENCE_CLEARED"), 11);
    EXPECT_EQ(messages.propertyValue("USER_NOTICE"), 255);
    // A name that is absent from the enumeration yields an error result instead of a number.
    EXPECT_TRUE(internal::is_error_result(messages.propertyValue("METHOD_CALLED")));

    Any const warnings = root().propertyValue("WarningID");
    EXPECT_EQ(warnings.propertyValue("CLASS_MISSING_DOC"), 2);
    EXPECT_EQ(warnings.propertyValue("WARNING_IS_ERROR"), 256);
}

TEST(RegisteredMembers, AllHaveSignaturesThatResolve) {
    auto const expect_signature = [](Any const& callable, String const& owner) {
        // An absent callable, such as the setter of a read-only property, gives an empty value and
        // passes. `catching` turns a thrown error into a result, so the walk reports that member
        // and goes on.
        Any const signature = internal::catching(
            [&]() -> Any { return callable ? Any(I_Callable_Generic::cast(callable).signature()) : Any(); });
        EXPECT_FALSE(internal::is_error_result(signature)) << owner.c_str() << ": " << error_of(signature);
    };
    for (auto const& [name, module] : internal::registered_modules()) {
        for (Any const& function : values_of(module.callables())) expect_signature(function, name);
        for (Any const& member : values_of(module.classes())) {
            auto const cls = Class_Generic::cast(member);
            for (Any const& methods : {cls.definedMethods(), cls.definedAbstractMethods()})
                for (Any const& method : values_of(methods)) expect_signature(method, cls.name());
            for (Any const& property : values_of(cls.definedProperties())) {
                expect_signature(Property::cast(property).getter(), cls.name());
                expect_signature(Property::cast(property).setter(), cls.name());
            }
        }
    }
}

TEST(Print, WritesPlainTextsAsOneLine) {
    // The length is given because the text contains a null character, at which a plain literal
    // would end.
    Any const bytes = String("A\0\xC3\xBF", 4).toUtf8();
    testing::internal::CaptureStdout();
    EXPECT_TRUE(is_none(call_quor("print", "a", 1, list({"x", None()}), bytes)));
    call_quor("print");
    print("cut", String("\0off", 4));
    // Arguments are joined without separators, texts stay unquoted even in a list, and a call
    // without arguments writes a bare line end. The null character in the last call ends the
    // output, so `off` is missing.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "a1[x,none]A\\x00\\xC3\\xBF\n\ncut\n");

    testing::internal::CaptureStderr();
    call_quor("print_error", map({{"k", 2}}), true);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "{k:2}true\n");
}

}  // namespace
}  // namespace quor::test
