#pragma once

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Util_classes/Streams/I_IStream.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"

namespace qmx {

/// `Implements` for a class that is both an `I_IStream` and an `I_OStream`, which share one `I_Unknown`.
template <class Stream>
class CountedStream : public Implements<Stream> {
public:
    void* QueryInterface(unsigned id) const override {
        I_Unknown const* const root = this;
        if (id == kIID_Unknown) return const_cast<I_Unknown*>(root);
        return details::FindInterface<I_IStream, I_OStream>(id, this, this);
    }
};

}  // namespace qmx
