#pragma once
#include "engine/DataAsset.h"
#include "items/ClothingEntity.h"

namespace Vaziza {

// A piece of clothing that somebody has chosen: designers in a file, or scripts of worlds, which hold the piece itself.
struct CharacterClothing {
  std::string DescriptorId{};
  int32_t ColorId = 0;  // -1: none was chosen
  int32_t StyleIndex = 0;

  ClothingEntity ToEntity() const;
  void ReadFields(Engine::DataReader& fields);
};

// Such pieces as a designer puts them together, say what one may wear in a world.
class ClothingCollection final : public Engine::DataAsset {
 public:
  using Pieces = std::vector<Ref<CharacterClothing>>;

  const Pieces& Clothing() const { return _items; }
  std::vector<Ref<ClothingItem>> Items() const;  // anew each time; those that nobody knows are left out
  int IndexOf(std::string_view descriptorId) const;  // -1: it isn't there
  bool Contains(std::string_view descriptorId) const { return IndexOf(descriptorId) >= 0; }
  void Add(Ref<CharacterClothing> piece) { _items.push_back(std::move(piece)); }
  bool Remove(std::string_view descriptorId);  // the first of them; false: there was none
  void RemoveAt(int index);

  void ReadFields(Engine::DataReader& fields) override;

 private:
  Pieces _items;
};

}  // namespace Vaziza
