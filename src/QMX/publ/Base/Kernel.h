#pragma once

// The foundation's version, and the last step of the engine's start-up.

namespace qmx {

inline constexpr char gKernelVersionString[] = "18.2.2 ";
inline constexpr unsigned gKernelVersionMajor = 18;
inline constexpr unsigned gKernelVersionMinor = 2;
inline constexpr unsigned gKernelVersionRevision = 2;
inline constexpr unsigned gKernelVersionStage = 128;
inline constexpr unsigned gKernelVersionMinorAndRevision = 0;
inline constexpr unsigned gKernelVersionInternalRelease = 0;

/// The version of the loaded library, which need not be that of this header.
char const* GetKernelVersionString();

/// The engine's third initialisation entry; it may stay null.
extern int (*gKestrimorInit3Ptr)();

/// The result of `gKestrimorInit3Ptr`; 0 when that is not set.
int KestrimorInit3();

}  // namespace qmx
