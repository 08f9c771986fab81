#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/world/map_block.h"

namespace engine {

/// A block as stored, compressed. Node numbers are those of the world's own list of names.
std::string encode_block(const MapBlock& block);
/// Throws StorageError for what is damaged.
std::unique_ptr<MapBlock> decode_block(std::string_view data, Pos pos, const Content& content);

/// Its nodes alone; on any thread.
BlockCells decode_cells(std::string_view data, const Content& content);

}  // namespace engine
