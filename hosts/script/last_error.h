#pragma once

#include "quor/capi/boundary.h"

namespace kestrimor::script {

/// For a C entry point: whether `action` succeeds. Its failure is left in the last-error slot.
bool succeeds(auto const& action) {
    quor::Any const outcome = quor::internal::catching([&]() -> quor::Any {
        action();
        return {};
    });
    quor::capi::set_slot_from(outcome);
    return !outcome;
}

}  // namespace kestrimor::script
