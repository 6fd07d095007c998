#pragma once

#include <QMessageBox>

// Modal boxes over the window in use. Their texts name files and layers, so they are never taken for markup.

// While a script runs, these are printed instead, and the first two count as failures.
void showErrorMessage(const QString& text);
/// Looks like information: what was asked for was not done, but nothing is broken.
void showFailureMessage(const QString& text);
void showInformationMessage(const QString& text);

/// The path stands below the text, as a link that opens the file.
void showFileLinkMessage(const QString& text, const QString& path);
/// The one that isn't modal: it takes no keys and stands until it is clicked away, or closed by the caller because it
/// no longer holds. For news that come unasked.
QMessageBox* showStandingWarning(const QString& title, const QString& text);
/// Offers Yes, which Enter takes, and No, and Cancel on request. Nothing may get lost by a Yes: see confirmLoss().
QMessageBox::StandardButton askQuestion(const QString& text, bool withCancel = false);
/// Asks before something goes that can't be had back. The text says what goes, and how much. Enter keeps it, unless the
/// user has all of it in sight.
bool confirmLoss(const QString& text, bool isSeen = false);

/// Like `exec()`, for a dialog that asks before data are lost. Where nobody may be there to answer, it is refused
/// without being shown, which counts as a failure.
int execQuestion(QDialog& dialog);

/// Only tells.
void showMessage(QMessageBox::Icon icon, const QString& title, const QString& text);
/// By execQuestion(): `NoButton` when it was refused. Enter takes `defaultButton`: without one, the desktop's order of
/// the buttons would decide.
QMessageBox::StandardButton showMessage(QMessageBox::Icon icon, const QString& title, const QString& text,
                                        QMessageBox::StandardButtons buttons,
                                        QMessageBox::StandardButton defaultButton);
