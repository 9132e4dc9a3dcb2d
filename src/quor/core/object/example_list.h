#pragma once

#include <utility>

#include "quor/core/support/small_vector.h"
#include "quor/core/text/String.h"

namespace quor::internal {

/// "@examples": the annotation that holds a map from language name to example text.
String examples_annotation();

/// A declaration's examples before they become that map. Hundreds of native members have examples and few are ever
/// asked for them, so a callable keeps this list in place of its annotations until then. Scripts never see it.
class example_list final : public object_value {
public:
    example_list() noexcept : object_value(object_kind::undefined) {}

    /// Sets the language's text in the list that `holder` holds, which is made with the first example.
    static void assign(Any& holder, String const& language, String text);

    /// Null for any other value.
    static example_list const* held_by(Any const& holder) noexcept;

    /// A new `HashMap<String, String>`.
    Any to_map() const;

private:
    small_vector<std::pair<String, String>, 3> examples_;  // Of two with one language the later holds.
};

}  // namespace quor::internal
