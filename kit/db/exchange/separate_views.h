#pragma once

#include "kit/db/exchange/record_copies.h"

class OdDbDatabase;
class OdDbNotices;

/// For a writer whose file can't say that a reference shows in one viewport only (ExtraData::onlyInViewport): copies of
/// such references and of their viewports' records, by the ids in whose place they are written. There they stand beside
/// each other, each seen by its own viewport alone. Empty for nearly all drawings.
OdDbRecordCopies odSeparateViews(const OdDbDatabase& database, OdDbNotices& notices);
