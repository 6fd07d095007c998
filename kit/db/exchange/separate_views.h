#pragma once

#include "kit/db/exchange/record_copies.h"

class OdDbDatabase;
class OdDbNotices;

/// For a writer whose file can't say that a reference shows in one viewport only (ExtraData::onlyInViewport): copies of
/// such references and of their viewports' records, which nearly no drawing has. There they stand beside each other,
/// each seen by its own viewport alone.
void odSeparateViews(const OdDbDatabase& database, OdDbRecordCopies& copies, OdDbNotices& notices);
