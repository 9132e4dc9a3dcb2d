#include "QMX/publ/Util_classes/Conversions/ValueFormater.h"

#include <atomic>

namespace qmx {
namespace {

std::atomic<ValueFormaterCreator> gCreator{nullptr};

}  // namespace

void SetCreateValueFormaterFunction(ValueFormaterCreator creator) { gCreator = creator; }

smart_ptr<I_ValueFormater> CreateLocalValueFormater(String const* locale, EFormat format, String const* pattern) {
    ValueFormaterCreator const creator = gCreator;
    return creator ? creator(locale, format, pattern) : nullptr;
}

}  // namespace qmx
