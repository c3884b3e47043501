/*
 * Holds a palette's rows and turns them into colour swaps, column by column. AddSwaps is for art
 * in the primary row, RemapSwaps for art in another one. The latter only translates swaps that are
 * in the list already, so the list has to be filled first.
 */
#include "avatar/CharacterPalette.h"

#include "avatar/CharacterContent_generated.h"
#include "net/WireReader.h"

namespace Vaziza {

void ColorSwaps::Add(Color32 from, Color32 to) {
  const auto known = std::ranges::find(*this, from, &ColorSwap::from);
  if (known == end()) {
    push_back({from, to});
  } else if (known->to == from) {
    // A colour that was kept as itself may still change, any other choice stays: after A to A,
    // adding A to B gives B, and adding A to C then does nothing.
    known->to = to;
  }
}

CharacterPalette::CharacterPalette(const fbs::content::Palette& data)
    : _displayColumn(size_t(data.display_column())), _primaryRowId(data.primary_row()) {
  for (auto* row : *data.rows()) {
    auto& read = _rows.emplace_back(Row{flatbuffers::GetString(row->name()), row->id(), {}});
    for (auto* color : *row->colors()) read.Colors.push_back({color->r(), color->g(), color->b(), color->a()});
    // ColorOf and the loops over columns index without checks, so rows need equal lengths that
    // include the display column.
    if (read.Colors.size() != _rows.front().Colors.size() || read.Colors.size() <= _displayColumn) {
      throw WireError("A palette lacks colours");
    }
  }
}

const CharacterPalette::Row* CharacterPalette::FindRow(ColorId id) const {
  const auto found = std::ranges::find(_rows, id, &Row::Id);
  if (found != _rows.end()) return &*found;
  return id == ColorId::NotChosen ? FindRow(ColorId::Default) : nullptr;
}

ColorId CharacterPalette::RowIdForRarity(ItemRarity rarity) const {
  return int32_t(rarity) + (_primaryRowId == ColorId::Default ? 1 : 0);
}

void CharacterPalette::AddSwaps(ColorSwaps& swaps, ColorId row) const {
  const auto *from = FindRow(_primaryRowId), *to = FindRow(row);
  if (!from || !to) return;
  for (size_t i = 0; i < to->Colors.size(); ++i) swaps.Add(from->Colors[i], to->Colors[i]);
}

void CharacterPalette::RemapSwaps(ColorSwaps& swaps, ColorId row) const {
  const auto *primary = FindRow(_primaryRowId), *drawn = FindRow(row);
  if (!primary || !drawn || row == _primaryRowId) return;
  for (size_t i = 0; i < drawn->Colors.size(); ++i) {
    const auto known = std::ranges::find(swaps, primary->Colors[i], &ColorSwap::from);
    if (known == swaps.end()) continue;
    // Copied first, as push_back may move the list and leave known dangling. With red to green in
    // the list, red primary and blue drawn, this is blue to green.
    const ColorSwap same{drawn->Colors[i], known->to};
    const auto old = std::ranges::find(swaps, same.from, &ColorSwap::from);
    if (old == swaps.end()) {
      swaps.push_back(same);
    } else {
      *old = same;
    }
  }
}

}  // namespace Vaziza
