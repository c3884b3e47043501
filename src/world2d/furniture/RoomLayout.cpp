/*
 * Reads floor plans written as rows of characters and tells what each tile is: nothing, floor, or
 * floor with walls. Layouts are loaded by name or created as a plain rectangle.
 */
#include "world2d/furniture/RoomLayout.h"

#include "core/Log.h"

namespace Vaziza::VirtualWorld {

Ref<const RoomLayout> RoomLayout::Find(std::string_view name) {
  // Just small letters, digits and hyphens get into the path; other names, like failed loads, give
  // null.
  const bool isName = !name.empty() && std::ranges::all_of(name, [](char c) {  // servers say it
    return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-';
  });
  try {
    if (isName) return Load<RoomLayout>(fmt::format("layouts/{}", name));
  } catch (const Error& error) {
    Log::Warning("Room.Layout: {}", error.Message());
  }
  return nullptr;
}

Ref<const RoomLayout> RoomLayout::Create(std::string displayName, Vector2Int size) {
  auto layout = std::make_shared<RoomLayout>();
  layout->_displayName = std::move(displayName);
  layout->_size = size;
  return layout;
}

void RoomLayout::ReadFields(Engine::DataReader& fields) { fields.Read("name, plan", _displayName, _plan); }

void RoomLayout::OnEnabled() {
  // Rows may differ in length: the longest sets the width, and At fills the others with blanks.
  for (auto& row : _plan) _size.x = std::max(_size.x, int(row.size()));
  _size.y = int(_plan.size());
}

char RoomLayout::At(int x, int z) const {
  if (x < 0 || z < 0 || x >= _size.x || z >= _size.y) return ' ';
  if (_plan.empty()) return '.';
  // The first row is the farthest: of three rows, z = 0 reads the last.
  const std::string& row = _plan[_size.y - 1 - z];
  return x < int(row.size()) ? row[x] : ' ';
}

RoomLayout::Tile RoomLayout::GetTile(int x, int z) const {
  const char kind = At(x, z);
  if (kind != '#') return kind == '.' ? Floor : Empty;
  // Walls stand where a neighbour is blank, possibly on both sides; without such a neighbour '#'
  // is plain floor.
  const int walls = (At(x, z + 1) == ' ' ? WallX : 0) | (At(x + 1, z) == ' ' ? WallZ : 0);
  return walls ? Tile(walls) : Floor;
}

}  // namespace Vaziza::VirtualWorld
