#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

namespace qmx::test {

/// Makes permissions count for a scope, which they do not for the superuser.
class Unprivileged {
public:
    Unprivileged() { EXPECT_EQ(::seteuid(mUser == 0 ? kNobody : mUser), 0); }
    Unprivileged(Unprivileged const&) = delete;
    Unprivileged& operator=(Unprivileged const&) = delete;
    ~Unprivileged() { EXPECT_EQ(::seteuid(mUser), 0); }

private:
    static constexpr uid_t kNobody = 65534;
    uid_t const mUser = ::geteuid();
};

}  // namespace qmx::test
