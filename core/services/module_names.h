#pragma once

/// The names under which our modules are loaded. They are keys, never files.
namespace ModuleName {

inline constexpr char console[] = "WrenfelConsole.dll";
inline constexpr char applicationCommands[] = "OdqAppModule";
inline constexpr char viewSystem[] = "WrenfelViewSystem.dll";
inline constexpr char openGl[] = "OdaQtOpenGL.txv";
inline constexpr char propSystem[] = "WrenfelPropSystem.dll";
inline constexpr char diffView[] = "WrenfelDiffView.dll";
inline constexpr char plotSettingsValidator[] = "WrenfelPlotSettingsValidator.dll";
inline constexpr char rasterImages[] = "TD_ImgDb.tx";

} // namespace ModuleName
