#pragma once
#include <filesystem>

#include "ui/gallery/world/GalleryPlace.h"

namespace Vaziza::UI {

std::vector<uint8_t> ReadBytes(const std::filesystem::path& file);

// One of the pictures that the artists have made of a place: from where, and who is there.
struct PlaceShot {
  PlaceView view;
  std::vector<PlacePerson> people;
  std::vector<std::string> lit;  // lamps that burn, by the beginnings of their paths
  Vector2Int size{390, 844};

  static PlaceShot Find(const std::string& pictures, const std::string& name, bool lying);  // no name: the first one
  void Show(PlaceScene& scene, bool withPeople = true) const;
};

}  // namespace Vaziza::UI
