#pragma once
#include "content/CharacterWriter.h"

namespace Vaziza::Content {

struct Clothing {
  std::string name;
  fbs::clothing::ClothingType type;
  std::vector<std::string> styles;  // each as the client loads it
};

Clothing ReadClothing(const CharacterSource& source, const Path& piece);  // the folder clothes/hat/crown
std::string WriteSize(const OrderedJson& factors);  // of a body, by the names of bones: worn like clothes
// Somebody like those of looks/, as the client reads outfits from texts.
std::string WriteLook(const CharacterSource& source, const OrderedJson& look);

}  // namespace Vaziza::Content
