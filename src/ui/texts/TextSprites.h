#pragma once
#include "engine/DataAsset.h"
#include "engine/ui/InterfaceAssets.h"

namespace Vaziza::UI {

// The small pictures that texts name: <sprite="GoldThumb" name="badge">. assets/TextSprites.json says which they are; all
// are as wide as they are high.
class TextSprites final : public Engine::DataAsset, public Engine::ISpriteSource {
 public:
  static void Install();  // for all texts
  Ref<const Engine::Sprite> FindSprite(std::string_view asset, std::string_view name) override;

 protected:
  void ReadFields(Engine::DataReader& fields) override;

 private:
  std::map<std::string, std::string> _pictures;  // files in assets/, by name
};

}  // namespace Vaziza::UI
