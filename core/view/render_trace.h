#pragma once

#include <QString>

class OdqView;

/// Tells in the console when the pictures of the views are sized and painted, while the variable "renddump" is on.
namespace RenderTrace {

bool isOn();
/// The lines of one paint are printed together, on a later turn of the event loop: the console may paint too.
void addLine(const OdqView& view, const QString& line);
/// Prints what has gathered, unless that is what was printed last.
void endBlock();

} // namespace RenderTrace
