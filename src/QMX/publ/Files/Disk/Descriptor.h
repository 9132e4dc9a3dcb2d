#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <string>
#include <utility>

namespace qmx::posix {

/// Makes a system call again for as long as a signal interrupts it, and returns its last result.
template <class Call>
auto Uninterrupted(Call call) {
    for (;;) {
        auto const result = call();
        if (result != -1 || errno != EINTR) return result;
    }
}

/// Owns one file descriptor.
class Descriptor {
public:
    /// Takes over `descriptor`; -1 is none.
    explicit Descriptor(int descriptor) : mDescriptor(descriptor) {}
    Descriptor(Descriptor&& other) noexcept : mDescriptor(other.Release()) {}
    ~Descriptor() {
        if (*this) ::close(mDescriptor);
    }

    /// Opens `path`. A failure gives no descriptor and leaves the reason in `errno`.
    /// Programs that the process starts do not inherit the descriptor, and so do not keep its lock alive.
    static Descriptor Open(std::string const& path, int flags, mode_t newFileMode = 0644) {
        return Descriptor(Uninterrupted([&] { return ::open(path.c_str(), flags | O_CLOEXEC, newFileMode); }));
    }

    explicit operator bool() const { return mDescriptor != -1; }
    int get() const { return mDescriptor; }

    /// Leaves closing to the caller.
    [[nodiscard]] int Release() { return std::exchange(mDescriptor, -1); }

private:
    int mDescriptor;
};

}  // namespace qmx::posix
