#pragma once
#include "avatar/ColorId.h"
#include "items/ItemTypes.h"
#include "native/codecs/Codecs.h"

namespace fbs::content {
struct Palette;
}

namespace Vaziza {

// Which colours of a drawing are drawn in which others. Each stands there once.
class ColorSwaps : public std::vector<ColorSwap> {
 public:
  void Add(Color32 from, Color32 to);  // unless the colour becomes another one already
};

// The colours in which something can be worn. Art is drawn in those of one row; to wear it in another one they are
// exchanged, column by column.
class CharacterPalette {
 public:
  struct Row {
    std::string Name;
    ColorId Id;
    std::vector<Color32> Colors;
  };

  explicit CharacterPalette(const fbs::content::Palette& data);  // throws if it makes no sense

  std::span<const Row> Rows() const { return _rows; }
  const Row* FindRow(ColorId id) const;  // none if there is none; the default one if nothing was chosen
  Color32 ColorOf(const Row& row) const { return row.Colors[_displayColumn]; }  // that stands for all of the row
  ColorId RowIdForRarity(ItemRarity rarity) const;                              // of palettes with a row for each

  void AddSwaps(ColorSwaps& swaps, ColorId row) const;
  void RemapSwaps(ColorSwaps& swaps, ColorId row) const;  // for art that is drawn in that row: as the first one's

 private:
  std::vector<Row> _rows;
  size_t _displayColumn;
  ColorId _primaryRowId;
};

}  // namespace Vaziza
