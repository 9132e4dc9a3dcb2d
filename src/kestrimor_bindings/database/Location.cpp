#include "kestrimor_bindings/database/Location.h"

#include "QMX/publ/Files/Locations/Location.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Location;

template <auto Member>
constexpr auto engine = engine_member<&Location::inTurn, Member>;

/// The system ends a path at a NUL character, and would take another file than the one that is named.
qmx::String const& without_nul(qmx::String const& path) {
    if (path.view().find(u'\0') != path.view().npos) throw Error("A path cannot hold a NUL character."_string);
    return path;
}

struct Location_Impl {
    static Location init(String const& path) { return Location(path); }

    static Option<Location> tryFrom(Any const& value, Option<Class_Generic> const&) { return Location::tryFrom(value); }

    static Any tryConvertTo(Location const& self, Class_Generic const& cls) {
        if (cls.get() == quor::String::getClass().get()) return self.path();
        return UnsupportedConversion();
    }

    // Both look at the name first, as no Error may be made in a turn.

    static Location childLocation(Location const& self, qmx::String const& name) {
        without_nul(name);
        return Location(self.inTurn()->get_ChildLocation(name));
    }

    static void setPath(Location const& self, qmx::String const& path) {
        without_nul(path);
        self.inTurn()->put_Path(path);
    }
};

void define_class(internal::class_builder& c) {
    using Impl = Location_Impl;
    constexpr auto& kExample = "kestrimor.Location('/home/user/db.kmb')";
    c.parent_module(kModule).extends<I_Cloneable, I_RuntimeOnly>().example_js_py(kExample).fields(Location::$_location);

    c.method<engine<&I_Location::Clone>>("clone").overrides<I_Cloneable>();
    c.method<engine<&I_Location::Clone>>("deepClone").overrides<I_Cloneable>();
    c.method<engine<&I_Location::get_Path>>(Any::$__display__);
    c.method<&Impl::init>(Any::$__init__, "disk_path")
        .independent()
        .example_js_py(kExample)
        .doc("Takes the path of a file or folder, which need not exist.");
    c.method<&Impl::tryConvertTo>(Any::$__tryConvertTo__);
    c.method<&Impl::tryFrom>(Any::$__tryFrom__).independent().defaults(None());
    c.method<&Impl::childLocation>("childLocation", "self, name")
        .doc(
            "If this Location object points to a directory then returns a new Location object that corresponds to the "
            "child directory within the current directory.")
        .example_js_py("kestrimor.Location('/home').childLocation('user')");

    c.property<engine<&I_Location::get_IsUndefined>>("isUndefined")
        .doc("TRUE if this location object do not have specified yet.")
        .example_js_py("kestrimor.Location('/home/user/db.kmb').isUndefined");
    c.property<engine<&I_Location::get_ParentDirectory>>("parentDirectory")
        .doc("Parent directory.")
        .example_js_py("kestrimor.Location('/home/user/db.kmb').parentDirectory");
    c.property<engine<&I_Location::get_Path>, &Impl::setPath>("path")
        .doc("The full path of this location.")
        .example_js_py("kestrimor.Location('/home/user/db.kmb').path");
}

internal::class_registration const registration(Location::definition);

}  // namespace

constinit internal::native_class Location::definition{kCast, {.name = "Location", .define = define_class}};

Location::Location(quor::String const& path)
    : engine_handle(
          qmx::smart_ptr<I_Location>(qmx::CreateDiskLocation(without_nul(String(path).toEngineString()).c_str()))) {}

Option<Location> Location::tryFrom(Any const& value) {
    if (quor::String const path = quor::String::cast(value)) return Location(path);
    return {};
}

}  // namespace quor::kestrimor
