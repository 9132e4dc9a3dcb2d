#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class String;

/// A kind of format; its numbers are the engine's.
enum EFormat : int {};

/// The engine's formatter of values. The foundation only hands it through.
class I_ValueFormater : public I_Unknown {};

using ValueFormaterCreator = smart_ptr<I_ValueFormater> (*)(String const* locale, EFormat format,
                                                            String const* pattern);

void SetCreateValueFormaterFunction(ValueFormaterCreator creator);

/// The result of the engine's creator; empty when there is none.
smart_ptr<I_ValueFormater> CreateLocalValueFormater(String const* locale, EFormat format, String const* pattern);

}  // namespace qmx
