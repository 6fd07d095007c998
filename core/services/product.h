#pragma once

/// What the program is called, in settings, paths and reports.
namespace Product {

inline constexpr char organization[] = "Corbelund";
inline constexpr char name[] = "Wrenfel CAD Viewer";
inline constexpr char version[] = "9.3";
/// Of the links that lead from exported spreadsheets back into the program.
inline constexpr char linkScheme[] = "corbelund";

/// The variant code of the complete program. With any other, the core is embedded in a host as a plain viewer.
inline constexpr int fullVariant = 32760;

} // namespace Product

namespace ExitCode {

inline constexpr int success = 0;
inline constexpr int failure = 1;
inline constexpr int wrongUsage = 2;

} // namespace ExitCode
