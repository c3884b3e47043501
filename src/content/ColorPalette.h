#pragma once
#include "engine/DataAsset.h"

namespace Vaziza {

// Named colours, each with a value for the dark and one for the light appearance.
class ColorPalette : public Engine::DataAsset {
 public:
  struct ColorEntry {
    std::string name;
    Color darkColor = Color::White(), lightColor = Color::Black();
    void ReadFields(Engine::DataReader& fields) { FIELDS(name, darkColor, lightColor); }
  };

  int ColorCount() const { return static_cast<int>(_colors.size()); }
  const ColorEntry& operator[](int index) const { return _colors.at(index); }

 protected:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(_colors); }

 private:
  std::vector<ColorEntry> _colors;
};

}  // namespace Vaziza
