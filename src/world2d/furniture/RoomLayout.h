#pragma once
#include "engine/DataAsset.h"

namespace Vaziza::VirtualWorld {

// The floor plan of a kind of room: which tiles there are, and where walls stand. The files in assets/layouts/ draw it
// as it is seen, the farthest row first: "#" is floor with walls where the room ends behind it, "." floor without, and
// a blank no floor.
class RoomLayout final : public Engine::DataAsset {
 public:
  enum Tile { Empty = 1, Floor = 2, WallX = 4, WallZ = 8, WallXZ = WallX | WallZ };  // walls along x, along z

  static Ref<const RoomLayout> Find(std::string_view name);  // none if there is no such file
  static Ref<const RoomLayout> Create(std::string displayName, Vector2Int size);  // all floor, without walls

  const std::string& DisplayName() const { return _displayName; }
  Vector2Int Size() const { return _size; }  // tiles along x and z

  Tile GetTile(int x, int z) const;
  bool IsWallX(int x, int z) const { return GetTile(x, z) & WallX; }
  bool IsWallZ(int x, int z) const { return GetTile(x, z) & WallZ; }
  bool IsTile(Vector2Int cell, int tiles) const { return (GetTile(cell.x, cell.y) & tiles) != 0; }  // one of these

 protected:
  void ReadFields(Engine::DataReader& fields) override;
  void OnEnabled() override;

 private:
  char At(int x, int z) const;

  std::string _displayName;
  std::vector<std::string> _plan;
  Vector2Int _size;
};

}  // namespace Vaziza::VirtualWorld
