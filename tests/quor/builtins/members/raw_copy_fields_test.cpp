/*
 * Checks the copying of field values from one object straight into another whose class is the same
 * or an ancestor. The copy goes past freezing and raises no events, and invalid arguments are
 * reported as errors.
 */
#include "quor/builtins/members/raw_copy_fields.h"

#include "quor/core/class/builders/class_builder.h"
#include "tests/support/recorder.h"

namespace quor::test {
namespace {

TEST(RawCopyFields, CopiesTowardsAnAncestorOnlyAndUnnoticed) {
    Class_Generic const base = internal::class_builder("Base").fields("a").unwrap();
    Class_Generic const derived = internal::class_builder("Derived").extends(base).fields("b").unwrap();
    Any const source = derived();
    Any const destination = base();
    source.setFieldValue("a", 1);
    source.setFieldValue("b", 2);
    recorder const heard(destination);
    // Freezing comes before the copy to show that the raw copy still writes, where an ordinary
    // assignment would be refused.
    destination.get()->freeze();

    EXPECT_FALSE(raw_copy_fields(source, destination).isError());
    // Copying an object onto itself is allowed, as the classes are the same.
    EXPECT_FALSE(raw_copy_fields(destination, destination).isError());
    EXPECT_EQ(destination.fieldValue("a"), 1);
    EXPECT_TRUE(heard.take().empty());

    EXPECT_EQ(error_of(raw_copy_fields(destination, source)),
              "Destination class is not the same or an ancestor of source class.");
    EXPECT_EQ(error_of(raw_copy_fields(1, None())), "Source object is invalid.");
    EXPECT_EQ(error_of(raw_copy_fields(source, "text")), "Destination object is invalid.");
}

}  // namespace
}  // namespace quor::test
