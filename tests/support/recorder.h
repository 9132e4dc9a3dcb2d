#pragma once

#include <memory>
#include <string>
#include <vector>

#include "tests/support/runtime.h"

namespace quor::test {

/// Watches an object and keeps what it hears, each notification as its number and its plain payload: "13 [2,c]".
class recorder {
public:
    explicit recorder(Any const& object) {
        object.get()->watch(closure([heard = heard_](int message, Any const& payload) {
            std::string const text = payload ? internal::format_args({&payload, 1}).c_str() : "";
            heard->push_back(std::to_string(message) + (text.empty() ? "" : " " + text));
        }));
    }

    /// What was heard since the last call.
    std::vector<std::string> take() const { return std::exchange(*heard_, {}); }

private:
    std::shared_ptr<std::vector<std::string>> heard_ = std::make_shared<std::vector<std::string>>();
};

}  // namespace quor::test
