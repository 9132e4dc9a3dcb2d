#pragma once

#include <utility>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/ForeignPlugin.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The option bits of a result: the lists of texts that it keeps.
enum ResultOptions : unsigned short {
    kKeepWarnings = 1,
    kKeepTunes = 2,
    kKeepOutputs = 4,
};

/// What the results of queries, dumps and imports share: options, and the lists that those ask for.
/// The engine fills a result on one thread before it hands it out.
class ExecutionResult : public Implements<ForeignPlugin_imp> {
public:
    using Texts = smart_ptr<ArrayOfStrings>;

    unsigned short get_Options() const { return mOptions; }

    /// Null unless the options asked for the list or one was put. Putting a list sets its option.
    Texts get_Warnings() const { return mWarnings; }
    void put_Warnings(Texts warnings) { Keep(kKeepWarnings, mWarnings, std::move(warnings)); }
    Texts get_Outputs() const { return mOutputs; }
    void put_Outputs(Texts outputs) { Keep(kKeepOutputs, mOutputs, std::move(outputs)); }

protected:
    explicit ExecutionResult(unsigned short options)
        : mOptions(options), mWarnings(ListFor(kKeepWarnings)), mOutputs(ListFor(kKeepOutputs)) {}
    /// A copy has no options and no lists.
    ExecutionResult(ExecutionResult const&) : ExecutionResult(0) {}

    Texts ListFor(ResultOptions option) const { return mOptions & option ? MakeNewStringList() : nullptr; }

    void Keep(ResultOptions option, Texts& place, Texts list) {
        mOptions |= option;
        place = std::move(list);
    }

private:
    static Texts MakeNewStringList() { return make_smart<ArrayOfStrings>(10u); }

    unsigned short mOptions;
    Texts mWarnings;
    Texts mOutputs;
};

}  // namespace qmx
