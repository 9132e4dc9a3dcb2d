#pragma once

// The CUPS library, loaded at run time so that a machine without it can still load this one.

#include <span>

namespace qmx::cups {

/// A name and value pair, laid out as CUPS has it.
struct Option {
    char* name;
    char* value;
};

/// A printer, laid out as CUPS has it.
struct Destination {
    char* name;
    char* instance;
    int isDefault;
    int optionCount;
    Option* options;
};

/// The functions of CUPS that printing needs.
struct API {
    int (*AddOption)(char const* name, char const* value, int optionCount, Option** options);
    void (*FreeDests)(int count, Destination* destinations);
    void (*FreeOptions)(int optionCount, Option* options);
    char const* (*GetDefault)();
    int (*GetDests)(Destination** destinations);
    Destination* (*GetNamedDest)(void* connection, char const* name, char const* instance);
    char const* (*GetOption)(char const* name, int optionCount, Option* options);
    int (*PrintFile)(char const* printer, char const* path, char const* title, int optionCount, Option* options);
    char const* (*LastErrorString)();
};

/// Null when CUPS is missing or lacks a function. It is looked for once and stays loaded.
API const* GetCupsAPI();

/// Owns destinations that CUPS has handed out.
class Destinations {
public:
    /// All printers.
    explicit Destinations(API const& api) : mAPI(api), mCount(api.GetDests(&mFirst)) {}
    /// The one with this name, if there is one.
    Destinations(API const& api, char const* name)
        : mAPI(api), mFirst(api.GetNamedDest(nullptr, name, nullptr)), mCount(mFirst ? 1 : 0) {}
    Destinations(Destinations const&) = delete;
    Destinations& operator=(Destinations const&) = delete;
    ~Destinations() { mAPI.FreeDests(mCount, mFirst); }

    Destination const* begin() const { return mFirst; }
    Destination const* end() const { return mFirst + mCount; }

private:
    API const& mAPI;
    Destination* mFirst = nullptr;
    int mCount;
};

/// The options of one job.
class Job {
public:
    explicit Job(API const& api) : mAPI(api) {}
    Job(Job const&) = delete;
    Job& operator=(Job const&) = delete;
    ~Job() { mAPI.FreeOptions(mOptionCount, mOptions); }

    void Set(char const* name, char const* value) {
        mOptionCount = mAPI.AddOption(name, value, mOptionCount, &mOptions);
    }

    /// Takes the printer's own options where the job has none of that name.
    void AddDefaultsOf(Destination const& printer) {
        for (auto const& [name, value] : std::span(printer.options, printer.optionCount)) {
            if (!mAPI.GetOption(name, mOptionCount, mOptions)) Set(name, value);
        }
    }

    /// The job's number; 0 when CUPS did not take it.
    int Print(char const* printer, char const* path, char const* title) {
        return mAPI.PrintFile(printer, path, title, mOptionCount, mOptions);
    }

private:
    API const& mAPI;
    Option* mOptions = nullptr;
    int mOptionCount = 0;
};

}  // namespace qmx::cups
