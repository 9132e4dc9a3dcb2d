/*
 * Defines a native address as a kind of Integer, told apart by a flavor stored in the integer
 * object. The validator installs a null default and the conversion from an Integer, and both
 * __init__ methods replace those of Integer.
 */
#include "quor/builtins/scalars/RawPointer.h"

#include "quor/builtins/scalars/value_class.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

struct RawPointer_Impl {
    static RawPointer null() { return RawPointer(); }

    static RawPointer fromAddress(Integer const& address) {
        // A RawPointer is itself an Integer and may arrive here; it is returned as the same
        // object, not wrapped anew.
        if (RawPointer::is_pointer(address)) return as_handle<RawPointer>(address);
        return RawPointer(reinterpret_cast<void const*>(address.value()));
    }

    /// With a factory, a union tests its part by the Type and not by ancestry.
    static Type type_factory(Class_Generic const&) { return RawPointer::getType(); }

    static void validator(Class_Generic const& cls) {
        // Integer's validator leaves a class that already has a factory alone, so these
        // constructors stay in force.
        install_constructors(cls, RawPointer(), closure<&fromAddress>());
    }
};

void define_raw_pointer(class_builder& c) {
    c.extends<Integer>()
        .finalized()
        .type_factory<&RawPointer_Impl::type_factory>()
        .validator<&RawPointer_Impl::validator>()
        .doc("Opaque non-owning native pointer.")
        .annotation("@cppNativeName", "void*");
    c.method<&RawPointer_Impl::null>(Any::$__init__).overrides<Integer>().independent();
    c.method<&RawPointer_Impl::fromAddress>(Any::$__init__, "address").overrides<Integer>().independent();
}

}  // namespace

constinit native_class RawPointer::definition{kCast, {.name = "RawPointer", .define = define_raw_pointer}};

RawPointer::RawPointer(void const* address)
    : handle(unchecked,
             make_object<object_value_integer_base>(reinterpret_cast<intptr_t>(address), integer_flavor::pointer)) {}

}  // namespace quor
