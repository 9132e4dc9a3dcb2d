/*
 * Checks enumerations whose constants are numbers, from the builders that declare them to the
 * casts, types and bound functions that use them. Many tests write a value as text through
 * `described`, so one table can hold values, refusals and errors. Closed, flags and open classes
 * differ in which unnamed numbers and joined names they accept; named constants are shared
 * objects, while unnamed values are made anew. Constructing is laxer than the try methods: even a
 * closed class takes an unnamed number.
 */
#include "quor/builtins/enums/Enum.h"
#include "quor/builtins/enums/I_OpenStringEnum.h"
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/enums/JsonFormat.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/enums/builders/enum_builder.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/members/properties.h"
#include "quor/core/class/Property.h"
#include "quor/core/error/access_errors.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/modules.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/type/Type.h"
#include "tests/quor/builtins/enums/calls.h"

enum class Access : uint8_t { read = 1, write = 2 };

// Has to stand before the first bound function that takes an Access, since a specialization must
// be declared before it is used. The numbers in the text repeat those of the enumerators and must
// change with them.
template <>
inline constexpr quor::internal::enum_declaration quor::kExposedEnum<Access>{.name = "ACCESS",
                                                                             .kind = quor::internal::enum_kind::flags,
                                                                             .constants = "Read = 1, Write = 2",
                                                                             .doc = "How a file is opened.",
                                                                             .module = "exposed"};

namespace quor::test {
namespace {

using namespace internal;

/// "NAME=number"; "none" or the error for anything but an enumeration value.
std::string described(Any const& value) {
    // An empty cast means no enumeration value at all; a real value without a name passes and is
    // written with nothing before the sign, as "=3".
    I_Enum const constant = I_Enum::cast(value);
    if (!constant) return value.is(object_kind::none) ? "none" : error_of(value);
    return constant.name().toStdString() + "=" + std::to_string(constant.value());
}

template <class Builder>
std::string constants_of(Builder const& builder) {
    auto const cls = builder.build();
    // A failed build is returned as its message, so a table can expect either constants or an
    // error.
    if (cls.isError()) return error_of(cls);
    std::string text;
    for (Any const& value : items_of<Any>(I_Enum::values(cls.unwrap()))) text += described(value) + ";";
    return text;
}

TEST(EnumBuilder, ReadsATextOfConstants) {
    char const* const kEmptyName = "The name of a value is empty.";
    // An omitted number is the previous one plus 1, starting at 0. Spaces around names go and
    // those inside stay; "3rd" is read as 3; numbers and names may repeat. After INT64_MAX the
    // count wraps to INT64_MIN. An empty text still has one constant, with an empty name, and so
    // fails.
    for (auto [text, expected] : std::initializer_list<std::pair<char const*, char const*>>{
             {"A, B = 0x10, C", "A=0;B=16;C=17;"},
             {" A b =-0x10 ,C=3rd, D = 3", "A b=-16;C=3;D=3;"},
             {"A = 9223372036854775807, B", "A=9223372036854775807;B=-9223372036854775808;"},
             {"A, A", "A=0;A=1;"},
             {"", kEmptyName},
             {"A,", kEmptyName},
             {"A,,B", kEmptyName},
             {"= 1", kEmptyName},
         })
        EXPECT_EQ(constants_of(enum_builder("E", text)), expected) << text;
    EXPECT_TRUE(enum_builder("E", "A = x").build().isError());
    EXPECT_THROW(enum_builder("E", "A =").unwrap(), Error);
}

TEST(EnumBuilder, OnlyAListOfFlagsCountsByDoubling) {
    // After 0 comes 1, and then each number is twice the last: 0, 1, 2, 4. Doubling INT64_MIN
    // overflows to 0, from where the count goes on with 1. Flags given as a text count by 1.
    EXPECT_EQ(constants_of(flags_builder("F", {{"A"}, {"B"}, {"C"}, {"D"}})), "A=0;B=1;C=2;D=4;");
    EXPECT_EQ(constants_of(flags_builder("F", {{"A", INT64_MIN}, {"B"}, {"C"}})), "A=-9223372036854775808;B=0;C=1;");
    EXPECT_EQ(constants_of(flags_builder("F", "A, B, C, D")), "A=0;B=1;C=2;D=3;");
    EXPECT_EQ(constants_of(open_enum_builder("O", {{"A", 5}, {"B"}})), "A=5;B=6;");
    EXPECT_EQ(constants_of(enum_builder("E", {{"A"}, {""}})), "The name of a constant is empty.");
}

TEST(EnumBuilder, DescribesTheClassAndCreatesItsModule) {
    // Labels find their constant in any case and the first one given stays; for annotations the
    // last one wins. The Python example set by `example_js_py` likewise stays against the later
    // `example_py`.
    auto const cls = enum_builder("Side", "Left, Right")
                         .label("LEFT", "Port")
                         .label("left", "ignored")
                         .doc("A side.")
                         .annotation("k", 1)
                         .annotation("k", 2)
                         .example_js_py("first")
                         .example_py("second")
                         .parent_module("ships.deck")
                         .unwrap();
    EXPECT_EQ(items_of<String>(I_Enum::labels(cls)), (std::vector<String>{"Port", "Right"}));
    EXPECT_EQ(items_of<String>(cls.propertyValue("names")), (std::vector<String>{"Left", "Right"}));
    EXPECT_TRUE(is_same_object(cls().propertyValue("values"), cls.propertyValue("values")));
    EXPECT_EQ(I_HasDoc(cls).doc(), "A side.");
    EXPECT_EQ(cls.annotationValue("k"), 2);
    EXPECT_EQ(call(cls.annotationValue("@examples"), "get", "Python"), "first");
    EXPECT_TRUE(is_same_object(find_module("ships.deck").unwrap().findClass("Side"), cls));

    // The faulty example is remembered until `build`; the valid one after it does not clear the
    // error.
    EXPECT_EQ(constants_of(enum_builder("E", "A").example("", "x").example_cpp("y")),
              "[enum_builder::example] The language name is empty.");
    EXPECT_EQ(constants_of(enum_builder("E", "A").parent_module("a.")), "Module need to have non-empty name.");
}

TEST(Enumeration, EachKindAnswersNumbersAndNamesInItsOwnWay) {
    struct Row {
        char const* method;
        Any argument;
        char const *closed, *flags, *open;
    };
    char const* const kConstants = "A = 1, B = 2, Alias = 2, All = 7, C = 4";
    Class_Generic const closed = enum_builder("E", kConstants).unwrap();
    Class_Generic const flags = flags_builder("F", kConstants).unwrap();
    Class_Generic const open = open_enum_builder("O", kConstants).unwrap();
    // B and Alias share the 2: the number finds B, declared first, while the name finds Alias.
    // Joined names are or-ed: a | B is 1|2 = 3, which has no name, and A|B|C is 7, which is All.
    // Spaces are allowed around the bar but not before a single name. For flags, 3 passes
    // `__tryFrom__` but not `tryFromValue`.
    for (Row const& row : {
             Row{"__init__", 2, "B=2", "B=2", "B=2"},
             Row{"__init__", 3, "=3", "=3", "=3"},
             Row{"__init__", "aLIAS", "Alias=2", "Alias=2", "Alias=2"},
             Row{"__init__", Ordering(Ordering::GREATER), "A=1", "A=1", "A=1"},
             Row{"tryFromValue", 3, "none", "none", "=3"},
             Row{"tryFromName", " A", "none", "none", "none"},
             Row{"tryFromName", "a | B", "none", "=3", "none"},
             Row{"tryFromName", "A|B|C", "none", "All=7", "none"},
             Row{"tryFromName", "A|", "none", "none", "none"},
             Row{"tryFromName", "A|2", "none", "none", "none"},
             Row{"__tryFrom__", 3, "none", "=3", "=3"},
             Row{"__tryFrom__", "c", "C=4", "C=4", "C=4"},
             Row{"__tryFrom__", "A|B", "none", "none", "none"},
             Row{"__tryFrom__", 1.0, "none", "none", "none"},
         }) {
        SCOPED_TRACE(row.method + shown(row.argument));
        EXPECT_EQ(described(call_static(closed, row.method, row.argument)), row.closed);
        EXPECT_EQ(described(call_static(flags, row.method, row.argument)), row.flags);
        EXPECT_EQ(described(call_static(open, row.method, row.argument)), row.open);
    }
    for (auto const& [cls, interface] : {std::pair{closed, "I_Enum"}, {flags, "I_Flags"}, {open, "I_OpenEnum"}})
        EXPECT_EQ(error_of(cls("A|")),
                  "[Option<{}>] Bad option access. [{}] Invalid argument: A|."_string.arg(interface, cls.name()));
    // `fromValue` accepts the unnamed 3 that `tryFromValue` refuses for the same class.
    EXPECT_EQ(described(I_Flags::fromValue(3, flags)), "=3");
}

TEST(Enumeration, ConstantsAreSharedAndUnnamedValuesAreNot) {
    Any const less = Ordering::getClass().propertyValue("LESS");
    // Called without a value the class gives its LESS, and even an unnamed Ordering(7) leads to
    // the shared constants.
    for (Any const& same : {call_quor("Ordering", "lEsS"), call_quor("Ordering"), Any(Ordering(Ordering::LESS)),
                            call(less, "clone"), call(less, "deepClone"), Ordering(7).propertyValue("LESS")})
        EXPECT_TRUE(is_same_object(same, less)) << same;
    EXPECT_EQ(less.propertyValue("name"), "LESS");
    EXPECT_EQ(described(call_quor("JsonFormat", "compact | SORT_KEYS")), "=3");

    // Each request for 35 makes a new object, equal to the number and of the same class, and the
    // list of values does not grow.
    I_OpenEnum const unnamed = I_OpenEnum::fromValue(35, Importance::getClass());
    EXPECT_EQ(unnamed, 35);
    EXPECT_TRUE(is_same_object(class_of(unnamed), Importance::getClass()));
    EXPECT_FALSE(is_same_object(unnamed, I_OpenEnum::fromValue(35, Importance::getClass())));
    EXPECT_EQ(items_of<Any>(I_Enum::values(Importance::getClass())).size(), 6U);
}

TEST(Enumeration, AScriptMayReplaceAndRemoveTheConstantsOfAClass) {
    Class_Generic const cls = enum_builder("E", "A, B, C").unwrap();
    EXPECT_EQ(described(cls.propertyValue("B")), "B=1");
    // Constants are properties of the class, so B becomes the plain number 5 and C is gone, while
    // A is untouched.
    insert_property_value(cls, "B", 5).unwrap();
    remove_property(cls, "C").unwrap();
    EXPECT_EQ(described(cls.propertyValue("A")), "A=0");
    EXPECT_EQ(cls.propertyValue("B"), 5);
    EXPECT_TRUE(Error::cast(cls.propertyValue("C")));
}

TEST(Enumeration, WithoutConstantsThereIsNoDefaultValue) {
    auto const cls = open_enum_builder("Empty").unwrap();
    // With no constant to fall back on, the empty call fails; a given number still works, as the
    // class is open.
    EXPECT_TRUE(cls().isError());
    EXPECT_EQ(described(cls(4)), "=4");
    EXPECT_TRUE(items_of<Any>(I_Enum::names(cls)).empty());
}

TEST(Enumeration, CastsGoByNumberAndNeverByName) {
    EXPECT_EQ(described(Ordering::cast(Computed<Integer>(closure([] { return Integer(-1); })))), "LESS=-1");
    EXPECT_FALSE(Ordering::cast(3));
    EXPECT_EQ(described(JsonFormat::cast(3)), "=3");
    // Another enumeration's value is taken by its number: EQUAL is 0, and so is DEPRECATED.
    EXPECT_EQ(described(Importance::cast(Ordering(Ordering::EQUAL))), "DEPRECATED=0");
    EXPECT_FALSE(Importance::cast("DEFAULT"));

    JsonFormat const both = JsonFormat::COMPACT | JsonFormat::SORT_KEYS;
    EXPECT_TRUE(I_Enum::cast(both) && I_Flags::cast(both) && !I_OpenEnum::cast(both));
    EXPECT_FALSE(I_Enum::cast(3));
}

TEST(Enumeration, AGeneratedClassStandsForAnyIntegerButACoreOneOnlyForItsValues) {
    // The generated type takes 5 though it declares A = 0 alone. The core type asks for the class:
    // Ordering(7) passes without a name, while a bare 0 and the 0 of Importance do not.
    Type const generated(enum_builder("E", "A").unwrap());
    EXPECT_TRUE(generated.matches(5));
    EXPECT_FALSE(generated.matches("A"));
    EXPECT_TRUE(Integer::getType().conformsTo(generated));

    Type const exact(Ordering::getClass());
    EXPECT_TRUE(exact.matches(Ordering(7)));
    EXPECT_FALSE(exact.matches(0));
    EXPECT_FALSE(exact.matches(Importance(Importance::DEPRECATED)));
}

TEST(Enumeration, TheInterfacesImplementNothing) {
    EXPECT_TRUE(I_Enum::getClass()(1).isError());
    // An interface passed as its own class has nothing to look up: the `try` methods answer empty,
    // while the others below throw.
    EXPECT_FALSE(I_Enum::tryFromValue(0, I_Enum::getClass()));
    EXPECT_FALSE(I_Flags::tryFromName("A", String::getClass()));
    EXPECT_THROW(I_Enum::values(I_Enum::getClass()), bad_option_access);
    EXPECT_THROW(I_Flags::fromValue(1, I_Flags::getClass()), Error);
    // Importance is open, not flags, so the wrong kind of class throws as well.
    EXPECT_THROW(I_Flags::fromValue(1, Importance::getClass()), bad_option_access);
}

TEST(Enumeration, TheInterfacesTellHowTheirClassesAreConstructedAndWhatTheyList) {
    for (auto const& [interface, constructor] :
         {std::pair<Class_Generic, char const*>{I_Enum::getClass(), "( value: Integer | String ) -> I_Enum"},
          {I_Flags::getClass(), "( value: Integer ) -> I_Flags"},
          {I_OpenEnum::getClass(), "( value: Integer ) -> I_OpenEnum"},
          {I_StringEnum::getClass(), "( value: String ) -> I_StringEnum"},
          {I_OpenStringEnum::getClass(), "( value: String ) -> I_OpenStringEnum"}})
        EXPECT_EQ(interface.definedAbstractMethod("__init__").unwrap().signature().toString(), constructor);
    for (auto const& [interface, values] :
         {std::pair<Class_Generic, char const*>{I_Enum::getClass(), "I_Sequence<I_Enum>"},
          {I_StringEnum::getClass(), "I_Sequence<I_StringEnum>"}})
        EXPECT_EQ(interface.definedProperty("values").unwrap().getter().resultType().name(), values);
}

TEST(Enumeration, AnExposedNativeEnumerationCrossesABoundFunction) {
    auto const writable = closure([](Access given) { return Access(uint8_t(given) | uint8_t(Access::write)); });
    // 0 is no constant but is accepted for flags, and 0|2 gives Write; "Read" gives 1|2 = 3. An
    // unknown name fails in the conversion of the argument.
    EXPECT_EQ(described(writable(0)), "Write=2");
    EXPECT_EQ(described(writable("Read")), "=3");
    EXPECT_TRUE(BadArgument::cast(writable("Execute")));
    EXPECT_EQ(writable.resultType().name(), "ACCESS");
    EXPECT_TRUE(find_module("exposed").unwrap().findClass("ACCESS"));
}

TEST(Enumeration, LazyValuesNestTheirPolicies) {
    // `Policy` is a class stored as a property of another, hence the two reads.
    EXPECT_EQ(described(Computed_Generic::getClass().propertyValue("Policy").propertyValue("LAZY")), "LAZY=3");
}

}  // namespace
}  // namespace quor::test
