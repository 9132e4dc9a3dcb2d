#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "QMX/publ/Util_classes/Conversions/I_Converter.h"

// The engine's 8-bit encodings: UTF-8, which is the default, and ISO-8859-1. What an encoding cannot
// read or write becomes a replacement character; no conversion fails.
//
// An encoding's name is matched without regard to case and hyphens, and null names the default.
// An unknown name throws `xFeatureError`.

namespace kestrimor::engine {

std::unique_ptr<qmx::I_Converter> MakeConverter(char const* encoding);

/// A converter that lives for ever.
qmx::I_Converter& SharedConverter(char const* encoding = nullptr);

/// A whole text through any converter. Throws `xInternalError` when the converter fails.
qmx::UString Decode(std::string_view text, qmx::I_Converter const& converter = SharedConverter());
std::string Encode(qmx::UStringView text, qmx::I_Converter const& converter = SharedConverter());

}  // namespace kestrimor::engine
