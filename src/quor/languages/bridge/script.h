#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_HasCode.h"
#include "quor/core/class/Class.h"
#include "quor/core/type/kinds/Untyped.h"

namespace quor::internal {

/// The base of an object that holds source text of the language `Self::Language`. Each call evaluates the text anew,
/// in the calling thread's current scope if it has one. The call's arguments do not reach the text.
template <class Self>
class script : public handle<Self, I_Callable<Untyped>, I_Cloneable, I_HasCode> {
public:
    using script::handle::handle;

    script() : script(unchecked, Self::getClass()().unwrap()) {}
    explicit script(String code) : script() { this->setFieldValue($_code, std::move(code)); }

    // They throw `bad_option_access` when the object's method gives no script.
    Self clone() const { return I_Cloneable::$clone(*this).template as<Self>().unwrap(); }
    Self deepClone() const { return I_Cloneable::$deepClone(*this).template as<Self>().unwrap(); }

    void setCode(String const& code) const { this->setPropertyValue(I_HasCode::$$code, code); }

    static inline constinit meta_field<String> const $_code{"_code"};
};

}  // namespace quor::internal
