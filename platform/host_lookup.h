#pragma once

#include <QString>

#include <functional>

class QObject;

/// Looks up the address of a host, and calls `then` on this thread with whether there is one. Nothing is called once
/// `context` has died, and the look-up never holds up the end of the process. Qt's does, for as long as the system
/// takes to give up on a name: many seconds without a network. So ask here before Qt asks.
void lookUpHost(const QString& name, QObject* context, const std::function<void(bool isKnown)>& then);
