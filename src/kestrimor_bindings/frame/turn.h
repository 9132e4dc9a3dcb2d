#pragma once

#include <mutex>
#include <utility>

#include "QMX/publ/Base/smart_ptr.h"

namespace quor::kestrimor {

/// One thread's turn at the engine's objects of a kind.
///
/// The foundation's values and record sets have no locks, and scripts share them between threads. So the bindings read
/// and change one only in a turn. The objects of a kind share one lock: values are made of values, several script
/// objects may stand for the same one, and an operation on two of them then needs no order.
///
/// In a turn call only the engine. Run no script code and make no Error, whose handler may run some.
using turn = std::unique_lock<std::recursive_mutex>;

template <class Interface>
turn take_turn() {
    static constinit std::recursive_mutex mutex;
    return turn(mutex);
}

/// An engine object, and a turn at it for as long as this lives or until `end`.
template <class Interface, class Kind = Interface>
class in_turn : public qmx::smart_ptr<Interface> {
public:
    explicit in_turn(qmx::smart_ptr<Interface> object)
        : qmx::smart_ptr<Interface>(std::move(object)), turn_(take_turn<Kind>()) {}

    void end() { turn_.unlock(); }

private:
    turn turn_;
};

}  // namespace quor::kestrimor
