/*
 * Stands in for the CUPS client library by defining its C functions, which answer from the one
 * FakeCups object that Cups() returns and record print jobs in it. Tests fill in the printers
 * first and read the jobs afterwards; the calls that list, find or print also run onCall. Names,
 * values and lists handed out are separate copies, which the caller gives back through
 * cupsFreeDests and cupsFreeOptions.
 */
#include "tests/QMX/Printing/FakeCups.h"

#include <cstdlib>
#include <cstring>
#include <fstream>
#include <span>

#include "QMX/publ/Printing/CupsAPI.h"

using qmx::cups::Destination;
using qmx::cups::Option;
using qmx::test::Cups;
using qmx::test::FakeCups;

FakeCups& qmx::test::Cups() {
    static FakeCups cups;
    return cups;
}

// Lists are on the C heap, so that a caller who does not free them shows as a leak.
template <class Item>
static int Append(Item*& items, int count, Item item) {
    items = static_cast<Item*>(std::realloc(items, (count + 1) * sizeof(Item)));
    items[count] = item;
    return count + 1;
}

static Destination DestinationOf(FakeCups::Printer const& printer) {
    Destination destination{strdup(printer.name.c_str()), nullptr, printer.isDefault, 0, nullptr};
    for (auto const& [name, value] : printer.options)
        destination.optionCount =
            Append(destination.options, destination.optionCount, {strdup(name.c_str()), strdup(value.c_str())});
    return destination;
}

extern "C" {

// Does not look for an earlier entry: a name added twice stays in the list twice, cupsGetOption
// finds the first, and a recorded job keeps the last.
int cupsAddOption(char const* name, char const* value, int count, Option** options) {
    return Append(*options, count, {strdup(name), strdup(value)});
}

char const* cupsGetOption(char const* name, int count, Option* options) {
    for (Option const& option : std::span(options, count)) {
        if (std::strcmp(option.name, name) == 0) return option.value;
    }
    return nullptr;
}

void cupsFreeOptions(int count, Option* options) {
    for (Option const& option : std::span(options, count)) {
        std::free(option.name);
        std::free(option.value);
    }
    std::free(options);
}

int cupsGetDests(Destination** destinations) {
    Cups().onCall();
    *destinations = nullptr;
    int count = 0;
    for (auto const& printer : Cups().printers) count = Append(*destinations, count, DestinationOf(printer));
    return count;
}

Destination* cupsGetNamedDest(void*, char const* name, char const*) {
    Cups().onCall();
    Destination* found = nullptr;
    for (auto const& printer : Cups().printers) {
        if (printer.name == name) Append(found, 0, DestinationOf(printer));
    }
    return found;
}

void cupsFreeDests(int count, Destination* destinations) {
    for (Destination const& destination : std::span(destinations, count)) {
        std::free(destination.name);
        cupsFreeOptions(destination.optionCount, destination.options);
    }
    std::free(destinations);
}

int cupsPrintFile(char const* printer, char const* path, char const* title, int count, Option* options) {
    FakeCups::Job job{printer, title, {}, {}};
    // Read at once because the caller may delete the file after this call. Only the first line is
    // kept, which is all that FakeReport writes.
    std::getline(std::ifstream(path), job.content);
    for (Option const& option : std::span(options, count)) job.options[option.name] = option.value;
    Cups().jobs.push_back(job);
    Cups().onCall();
    // The number of jobs so far serves as the id, so the first is 1 and none is 0, which the tests
    // take for failure.
    return static_cast<int>(Cups().jobs.size());
}

char const* cupsGetDefault() {
    Cups().onCall();
    return nullptr;
}

char const* cupsLastErrorString() { return ""; }
}
