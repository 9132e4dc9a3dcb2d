#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/objects/watching.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/lookup.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/module/modules.h"
#include "quor/core/object/MessageId.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

int64_t one(int64_t) { return 1; }
int64_t two(int64_t, int64_t) { return 2; }
int64_t three(int64_t, int64_t, int64_t) { return 3; }
String text() { return "text"; }

Class_Generic new_class(char const* name) { return internal::class_builder(String(name)).unwrap(); }

TEST(Registration, MakesTheModuleOverloadsANameAndDropsAFailure) {
    internal::register_function("registered", "f", closure<&one>());
    internal::register_function("registered", "f", closure<&two>());
    EXPECT_EQ(find_function("registered.f").unwrap()(0, 0), 2);

    EXPECT_NO_THROW(internal::register_function("no..module", "f", closure<&one>()));
    EXPECT_NO_THROW(internal::register_property("no..module", "p", Property(closure<&text>(), "")));
}

class ModuleTest : public testing::Test {
protected:
    String const name = testing::UnitTest::GetInstance()->current_test_info()->name();
    Module const module = get_module(name).unwrap();
};

TEST_F(ModuleTest, AddsAndReplacesClasses) {
    Class_Generic const first = new_class("Thing");
    Class_Generic const second = new_class("Thing");
    Any const before = module.propertyValue("classes");

    EXPECT_TRUE(is_none(call(module, "addClass", first)));
    EXPECT_EQ(module.propertyValue("Thing").get(), first.get());
    module.addClass(second).unwrap();
    EXPECT_EQ(module.propertyValue("Thing").get(), second.get());
    EXPECT_EQ(call(module, "findClass", "Thing").get(), second.get());
    EXPECT_EQ(before.propertyValue("__len__"), 0);

    module_add_class(get_module("borrower").unwrap(), "Borrowed", second).unwrap();
    EXPECT_EQ(second.declaringContext().get(), module.get());
}

TEST_F(ModuleTest, MergesFunctionsOfOneNameIntoAMultimethod) {
    I_Callable_Generic const first = closure<&one>();
    module.addCallable("f", first).unwrap();
    module.addCallable("f", closure<&one>()).unwrap();
    EXPECT_EQ(module.findCallable("f").get(), first.get());

    EXPECT_TRUE(is_none(call(module, "addCallable", "f", closure<&two>())));
    module.addCallable("f", closure<&three>()).unwrap();
    I_Callable_Generic const f = find_function("{}.f"_string.arg(name)).unwrap();
    EXPECT_EQ(module.propertyValue("f").get(), f.get());
    EXPECT_EQ(f.declaringContext().get(), module.get());
    EXPECT_EQ(f(0), 1);
    EXPECT_EQ(f(0, 0), 2);
    EXPECT_EQ(f(0, 0, 0), 3);
}

TEST_F(ModuleTest, ReportsAnOverloadThatIsRefusedAndChangesNothing) {
    module.addCallable("f", Multimethod<Integer>("f", closure<&one>())).unwrap();
    I_Callable_Generic const refused = closure<&text>();
    EXPECT_TRUE(module.addCallable("f", refused).isError());
    EXPECT_TRUE(is_none(refused.declaringContext()));
}

TEST_F(ModuleTest, AddsAFunctionUnderItsOwnNameWithItsImportance) {
    EXPECT_TRUE(is_none(
        call(module, "addCallable", internal::method_builder("g").func(closure<&one>()).importance(10).build())));
    EXPECT_EQ(I_Callable_Generic::cast(call(module, "findCallable", "g"))(0), 1);
    EXPECT_EQ(property_of(module, "g").unwrap().importanceLevel(), 10);
    EXPECT_TRUE(internal::is_error_result(call(module, "addCallable", 5)));
}

TEST_F(ModuleTest, TakesAnInsertedConstantForAMember) {
    Class_Generic const cls = new_class("Inner");
    insert_property_value(module, "Alias", cls).unwrap();
    insert_property_value(module, "g", closure<&one>()).unwrap();
    EXPECT_EQ(call(module, "findClass", "Alias").get(), cls.get());
    EXPECT_TRUE(module.findCallable("g"));

    insert_property(module, "Computed", Property(closure([cls] { return cls; }), String())).unwrap();
    EXPECT_EQ(module.findClass("Computed").get(), cls.get());
    EXPECT_TRUE(is_none(call(module, "findClass", "Computed")));

    module.get()->freeze();
    EXPECT_TRUE(insert_property_value(module, "Late", cls).isError());
    EXPECT_FALSE(module.findClass("Late"));
}

TEST_F(ModuleTest, HasADocumentationAnImportanceAndAnnotations) {
    EXPECT_EQ(module.propertyValue("doc"), "");
    EXPECT_EQ(module.propertyValue("importance"), 30);
    module.setPropertyValue("doc", "About");
    module.setPropertyValue("importance", 10);
    EXPECT_EQ(module.doc(), "About");
    EXPECT_EQ(module.importanceLevel(), 10);

    int changes = 0;
    auto const subscription =
        subscribe(module, closure([&changes](MessageId id) { changes += id == MessageId::PROPERTY_CHANGED; }));
    call(module, "setAnnotation", "", 1);
    call(module, "removeAnnotation", "key");
    EXPECT_EQ(changes, 0);
    call(module, "setAnnotation", "key", 1);
    call(module, "setAnnotation", "key", 1);
    EXPECT_EQ(call(module, "annotationValue", "key"), 1);
    call(module, "removeAnnotation", "key");
    EXPECT_EQ(call(module, "hasAnnotation", "key"), false);
    EXPECT_EQ(changes, 3);
}

TEST_F(ModuleTest, SurvivesAScriptThatOverwritesItsFields) {
    for (char const* field : {"_classes", "_funcs", "_annotations"}) module.setFieldValue(field, 5);
    EXPECT_FALSE(module.findClass("X"));
    EXPECT_FALSE(module.findCallable("f"));
    EXPECT_FALSE(module.hasAnnotation("key"));
    module.addCallable("f", closure<&one>()).unwrap();
    EXPECT_TRUE(module.findCallable("f"));
}

}  // namespace
}  // namespace quor::test
