#pragma once

#include "kit/ed/keywords.h"

/// The prompt while no command asks for anything.
QString commandPromptText();

/// A prompt as it stands before its answer: with a colon, unless it is a whole sentence.
QString promptLine(const QString& text);

/// A prompt line as rich text: the options in "[A/B]" that are keywords, and the default in "<A>", become links
/// whose target is the answer. Everything else is escaped, since prompts hold names out of drawings.
QString promptHtml(const QString& line, const OdEdKeywords& keywords);

/// The keyword that an option of a prompt shows, such as "Window" for "窗口(Window)"; empty when there is none.
QString matchKeyword(const OdEdKeywords& keywords, const QString& option);
