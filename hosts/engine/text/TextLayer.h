#pragma once

namespace kestrimor::engine {

/// Sets the string factory, the text hooks and the creators of converters, locales and localizable
/// objects: all that the foundation needs before it can make a string.
void InstallTextLayer();

}  // namespace kestrimor::engine
