#pragma once

#include "QMX/publ/Files/I_Location.h"
#include "kestrimor_bindings/frame/engine_handle.h"
#include "kestrimor_bindings/frame/turn.h"
#include "quor/builtins/protocols/I_Cloneable.h"

namespace quor::kestrimor {

/// The place of a file or a folder. A text converts to a location, and a location to its path.
class Location : public engine_handle<Location, qmx::I_Location, I_Cloneable, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    /// The path is kept as it is, except that one of an existing folder gets a final "/".
    explicit Location(quor::String const& path);

    /// None for anything but a string.
    static Option<Location> tryFrom(Any const& value);

    qmx::smart_ptr<qmx::I_Location> getLocationPtr() const { return pointer(); }
    in_turn<qmx::I_Location> inTurn() const { return in_turn(pointer()); }

    /// Empty for an undefined location.
    String path() const { return inTurn()->get_Path(); }

    static inline constinit engine_field<qmx::I_Location> const $_location{"_location"};
    static constexpr auto const& kField = $_location;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
