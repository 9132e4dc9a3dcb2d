#pragma once

#include "quor/languages/I_Language.h"

namespace quor {

/// C, C++ and Objective-C, in which values can be written but nothing can be run.
class CppLanguage : public internal::handle<CppLanguage, I_Language> {
public:
    using handle::handle;

    /// The shared object.
    static CppLanguage const& instance();
};

}  // namespace quor
