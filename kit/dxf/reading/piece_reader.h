#pragma once

#include "kit/db/exchange/loader.h"
#include "kit/dxf/groups/scanner.h"
#include "kit/dxf/reading/piece.h"

namespace dxf {

/// What a thread keeps from piece to piece. The items of its pieces live as long as it does.
struct alignas(64) Workbench {
    RawRecord record;
    std::vector<Item> items;
    OdArena arena;
};

/// Makes the records of one piece. It needs to know nothing of the others: each record tells by its type what it is.
void readPiece(Scanner& scanner, const FileFacts& facts, OdDbLoader::Worker& worker, Workbench& bench, Piece& piece);

} // namespace dxf
