#pragma once

#include <cstdlib>
#include <optional>
#include <string>

namespace qmx::test {

/// Gives an environment variable a value until the end of the scope.
class ScopedEnvironment {
public:
    ScopedEnvironment(char const* name, std::string const& value) : mName(name) {
        if (char const* const saved = std::getenv(name)) mSaved = saved;
        ::setenv(name, value.c_str(), 1);
    }
    ScopedEnvironment(ScopedEnvironment const&) = delete;
    ~ScopedEnvironment() { mSaved ? ::setenv(mName, mSaved->c_str(), 1) : ::unsetenv(mName); }

private:
    char const* mName;
    std::optional<std::string> mSaved;
};

}  // namespace qmx::test
