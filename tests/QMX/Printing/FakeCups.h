#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace qmx::test {

/// What the stand-in for the CUPS library knows and has seen.
struct FakeCups {
    using Options = std::map<std::string, std::string>;

    struct Printer {
        std::string name;
        bool isDefault = false;
        Options options{};
    };

    struct Job {
        std::string printer;
        std::string title;
        std::string content;
        Options options;
    };

    std::vector<Printer> printers;
    std::vector<Job> jobs;
    /// Called whenever the library would ask the print server.
    std::function<void()> onCall = [] {};
};

FakeCups& Cups();

}  // namespace qmx::test
