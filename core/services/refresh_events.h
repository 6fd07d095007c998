#pragma once

/// The keys that `IqApplication::refresh` broadcasts. An object listens by registering under a key and having the slot
/// `refresh(const QString& key, const QString& argument)`.
namespace RefreshEvent {

inline constexpr char appvarChanged[] = "<event-refresh:appvar_changed>";
/// Time to save every changed quantity document. Never broadcast while a drawing is being read.
inline constexpr char autoSaveDue[] = "<event-refresh:auto_save_due>";
inline constexpr char commandAdded[] = "<event-refresh:command_added>";
inline constexpr char commandRemoved[] = "<event-refresh:command_removed>";
inline constexpr char cuiChanged[] = "<event-refresh:cui_changed>";
inline constexpr char databaseChanged[] = "<event-refresh:database_changed>";
inline constexpr char databaseClosed[] = "<event-refresh:database_closed>";
inline constexpr char databaseOpened[] = "<event-refresh:database_opened>";
inline constexpr char drawingHistoryChanged[] = "<event-refresh:drawing_history_changed>";
inline constexpr char drawingHistoryUpdate[] = "<event-refresh:drawing_history_update>";
inline constexpr char dwgCvportChanged[] = "<event-refresh:dwg_cvport_changed>";
inline constexpr char dwgLayoutChanged[] = "<event-refresh:dwg_layout_changed>";
inline constexpr char layerChanged[] = "<event-refresh:layer_changed>";
inline constexpr char layoutChanged[] = "<event-refresh:layout_changed>";
/// The user wants to quit: what shows something of a drawing lets go of it, before any drawing closes.
inline constexpr char quitBegins[] = "<event-refresh:quit_begins>";
inline constexpr char redoStateChanged[] = "<event-refresh:redo_state_changed>";
inline constexpr char revisionChanged[] = "<event-refresh:revision_changed>";
inline constexpr char selectionChanged[] = "<event-refresh:selection_changed>";
inline constexpr char toolbarsizeChanged[] = "<event-refresh:toolbarsize_changed>";
inline constexpr char topCommandChanged[] = "<event-refresh:top_command_changed>";
inline constexpr char undoStateChanged[] = "<event-refresh:undo_state_changed>";
inline constexpr char unitChanged[] = "<event-refresh:unit_changed>";
inline constexpr char windowActivated[] = "<event-refresh:window_activated>";
inline constexpr char windowAdded[] = "<event-refresh:window_added>";
inline constexpr char windowRemoved[] = "<event-refresh:window_removed>";

} // namespace RefreshEvent
