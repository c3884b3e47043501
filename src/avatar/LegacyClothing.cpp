/*
 * Makes clothes that have no bundle look like those that have one. Read takes attachments, hidden
 * parts, palettes and colour dependencies out of a descriptor's table and fills what is missing by
 * type. Convert later joins this with the art from a zip and writes the clothing buffer that
 * ClothingAsset parses. The last two functions translate between the columns of servers' palettes
 * and those of skeletons, which lack some skin colours.
 */
#include "avatar/LegacyClothing.h"

#include "avatar/CharacterContent_generated.h"
#include "avatar/ClothingDescriptor.h"
#include "content/NativeZipArchive.h"
#include "core/Constants.h"
#include "core/Log.h"
#include "net/WireRead.h"

namespace Vaziza {

using fbs::content::SlotVisibility;
using flatbuffers::GetString;
using Colors = LegacyClothingRenderData::Colors;
using Dependencies = std::vector<LegacyClothingRenderData::ItemColorDependency>;

namespace {

// Splits 0xRRGGBB: 0xB37E78 becomes 179, 126, 120.
constexpr Color32 Rgb(uint32_t color) { return {uint8_t(color >> 16), uint8_t(color >> 8), uint8_t(color)}; }

Color32 ParseColor(const flatbuffers::String* text) {
  // A text that can't be parsed becomes white instead of being dropped, so later colours keep
  // their columns.
  return ToColor32(ParseHexColor(GetString(text)).value_or(Color::White()));
}

Colors ParseColors(const flatbuffers::Vector<flatbuffers::Offset<flatbuffers::String>>* texts) {
  Colors colors;
  for (auto* text : Entries(texts)) colors.push_back(ParseColor(text));
  return colors;
}

// The columns that every palette for such a type has.
Colors DefaultColors(ClothingType type) {
  // FindAddedColors compares palettes with these by value, so a changed colour here changes which
  // palettes count as extended.
  switch (type) {
    case ClothingType::Body:
      return {Rgb(0xF4D5BF), Rgb(0xE9C4AB), Rgb(0xB37E78), Rgb(0xE6BBA8), Rgb(0xF1B2B3), Rgb(0xFCFCFC)};
    case ClothingType::Eyebrow: return {Rgb(0xB37E78), Rgb(0xE6BBA8), Rgb(0x323232)};
    case ClothingType::Eye: return {Rgb(0xF4D5BF), Rgb(0xE6BBA8), Rgb(0xB37E78), Rgb(0x3FA2FF)};
    case ClothingType::FaceHair: return {Rgb(0x464646), Rgb(0x1E1E1E), Rgb(0x323232)};
    case ClothingType::HairBack:
    case ClothingType::HairFront:
      return {Rgb(0x464646), Rgb(0x1E1E1E), Rgb(0x323232), Rgb(0x5A5A5A), Rgb(0x787878)};
    case ClothingType::Mouth:
      return {Rgb(0xB37E78), Rgb(0xE6BBA8), Rgb(0xFFD1CC), Rgb(0xF2ADA5), Rgb(0xE6998F), Rgb(0xBF766E)};
    default: return {};
  }
}

// Colours of the skin, which palettes of faces begin with on servers but not on skeletons.
Colors MissingColors(ClothingType type) {
  // These are the first columns of DefaultColors for the same type. AdjustDependencyIndex relies
  // on their number and GetColor on their order, so both lists must change together.
  switch (type) {
    case ClothingType::Eye: return {Rgb(0xF4D5BF), Rgb(0xE6BBA8), Rgb(0xB37E78)};
    case ClothingType::Eyebrow:
    case ClothingType::Mouth: return {Rgb(0xB37E78), Rgb(0xE6BBA8)};
    default: return {};
  }
}

// Each pair is a column of the body's palette and the column here that takes its colour.
Dependencies OnBody(std::initializer_list<std::pair<int, int>> columns) {
  Dependencies dependencies;
  for (auto [source, target] : columns) dependencies.push_back({ClothingType::Body, source, target});
  return dependencies;
}

Dependencies ReadDependencies(const fbs::item::ItemColor* color) {
  Dependencies dependencies;
  std::set<int> targets;
  for (auto* each : Entries(color ? color->dependent() : nullptr)) {
    dependencies.push_back({each->type(), each->source_item_color_index(), each->target_item_color_index()});
    targets.insert(dependencies.back().Target);
  }
  // Of those that say the same twice only the order can be meant.
  for (size_t i = 0; targets.size() < dependencies.size() && i < dependencies.size(); ++i) {
    // If any target occurs twice, all are numbered anew: targets 0, 0, 1 become 0, 1, 2. The set
    // isn't updated, so the loop runs to the end once it has begun.
    dependencies[i].Target = int(i);
  }
  return dependencies;
}

// What the palette has beside the usual columns, if it has all of those. Then it is coloured as the skeleton says.
Colors FindAddedColors(const Colors& palette, const Colors& usual) {
  Colors added;
  for (auto& color : palette) {
    if (std::ranges::find(usual, color) == usual.end()) added.push_back(color);
  }
  // The sizes add up only if no usual colour is missing. With 5 usual colours, a palette of 7 that
  // has them all leaves 2 added ones, and 2 + 5 is 7. If one is missing, 3 are left over, 3 + 5
  // isn't 7, and the result is empty.
  return added.size() + usual.size() == palette.size() ? added : Colors();
}

std::vector<LegacyClothingRenderData::SkinAttachment> ReadAttachments(
    const flatbuffers::Vector<flatbuffers::Offset<fbs::clothing::SkinAttachment>>* attachments) {
  std::vector<LegacyClothingRenderData::SkinAttachment> read;
  for (auto* each : Entries(attachments)) {
    const auto slot = GetString(each->slot_name()), name = GetString(each->attachment_name());
    // An attachment without a name of its own is called after its slot.
    const auto bone = GetString(each->bone_name()), part = name.empty() ? slot : name;
    // The states of the mouth are parts that share the slot "Mouth"; the part's name still tells
    // them apart.
    const bool isMouth = std::ranges::count(Constants::AvatarMouthStates, part) > 0;
    read.push_back({bone == "CoreBody" ? "CoreBody-Bone" : bone, isMouth ? "Mouth" : slot, part,
                    GetString(each->attachment())});
  }
  return read;
}

}  // namespace

Ref<const LegacyClothingRenderData> LegacyClothingRenderData::Read(const fbs::clothing::ClothingDescriptor& table) {
  auto data = std::make_shared<LegacyClothingRenderData>();
  data->Attachments = {ReadAttachments(table.front_skin_attachments()), ReadAttachments(table.back_skin_attachments())};
  // Without attachments there is nothing to draw, and null tells ClothingAsset::LoadAsync not to
  // look for a zip.
  if (data->Attachments[0].empty() && data->Attachments[1].empty()) return nullptr;
  data->HiddenSkinParts = Texts(table.hidden_skin_parts());

  const auto type = table.type();
  data->Dependencies = ReadDependencies(table.color());
  if (data->Dependencies.empty() && type == Vaziza::ClothingType::Eye) {
    // Defaults apply if the table names no dependencies. The eye's first three columns take the
    // body's columns 0, 3 and 2, which hold the same colours in DefaultColors.
    data->Dependencies = OnBody({{0, 0}, {3, 1}, {2, 2}});
  } else if (data->Dependencies.empty() && type == Vaziza::ClothingType::Mouth) {
    data->Dependencies = OnBody({{2, 0}, {3, 1}});
    // While no colour is chosen, all six columns of the mouth follow the body instead of the first
    // two.
    data->DependenciesUnchosen = OnBody({{2, 0}, {3, 1}, {0, 2}, {0, 3}, {3, 4}, {2, 5}});
  }

  for (auto* palette : Entries(table.color() ? table.color()->palettes() : nullptr)) {
    data->Palettes.push_back(ParseColors(palette->colors()));
    // Rows get the length of the first: shorter ones are filled with transparent black and longer
    // ones cut, so a column that exists in one row exists in all.
    data->Palettes.back().resize(data->Palettes.front().size(), Color32{0, 0, 0, 0});
  }
  // After the resizing, an empty first row means that the others are empty too.
  if (!data->Palettes.empty() && data->Palettes.front().empty()) data->Palettes.clear();
  const auto usual = DefaultColors(type);
  if (!data->Palettes.empty() && !usual.empty()) {
    // The first palette alone decides whether the usual columns are there.
    data->ExtendedPalette = FindAddedColors(data->Palettes.front(), usual);
  }
  if (data->ExtendedPalette.empty() && table.color()) {
    data->ExtendedPalette = ParseColors(table.color()->extended_palettes());
  }
  // Palettes and the extended palette exclude each other. Without rows, Convert writes no custom
  // palette, and the colours come from the skeleton.
  if (!data->ExtendedPalette.empty()) data->Palettes.clear();
  return data;
}

std::vector<uint8_t> LegacyClothingRenderData::Convert(const ClothingDescriptor& descriptor,
                                                       const NativeZipArchive& art) const {
  flatbuffers::FlatBufferBuilder out;
  std::array<std::vector<flatbuffers::Offset<fbs::content::ClothingSlot>>, 2> sides;
  for (size_t side = 0; side < sides.size(); ++side) {
    for (auto& [bone, slot, part, file] : Attachments[side]) {
      const auto svg = art.ReadAllText(file);
      // Layers count the attachments that could be loaded so far on this side. If the second of
      // three fails, the others get 0 and 1, without a gap.
      const auto layer = int16_t(sides[side].size());
      if (!svg) Log::Warning("Failed to load attachment {} of {}", file, descriptor.Id);
      else {
        sides[side].push_back(fbs::content::CreateClothingSlotDirect(out, slot.c_str(), part.c_str(), layer,
                                                                     svg->c_str(), bone.c_str()));
      }
    }
  }
  // One side with art is enough.
  if (sides[0].empty() && sides[1].empty()) throw Error("There is nothing in the art of " + descriptor.Id);

  std::vector<flatbuffers::Offset<fbs::content::SlotOption>> options;
  auto add = [&](const std::string& part, SlotVisibility visibility) {
    options.push_back(fbs::content::CreateSlotOptionDirect(out, part.c_str(), visibility));
  };
  for (auto& part : HiddenSkinParts) {
    // A leading minus turns hiding into showing: "-HairBack" shows "HairBack".
    if (part.starts_with('-')) add(part.substr(1), SlotVisibility::Show);
    else add(part, SlotVisibility::Hide);
  }
  // Hats come in four shapes, by the last digit of their id.
  auto isShape = [&](auto... digits) {
    return descriptor.ClothingType == Vaziza::ClothingType::Hat && (descriptor.Id.ends_with(digits) || ...);
  };
  // An id ending in 2 hides the front and shoulder hair, 4 hides the back, 3 hides both, and
  // others add nothing. These options come after those of the descriptor, and
  // ClothingAsset::VisibilityOf takes the first match, so a part that the descriptor shows stays
  // visible.
  if (isShape('2', '3')) {
    for (auto part : {"HairFront", "HairLeftShoulder", "HairRightShoulder"}) add(part, SlotVisibility::Hide);
  }
  if (isShape('3', '4')) add("HairBack", SlotVisibility::Hide);

  std::vector<flatbuffers::Offset<fbs::content::PaletteRow>> rows;
  for (auto& palette : Palettes) {
    std::vector<fbs::content::Color> colors;
    for (auto& color : palette) colors.emplace_back(color.r, color.g, color.b, color.a);
    rows.push_back(fbs::content::CreatePaletteRowDirect(out, nullptr, int8_t(rows.size()), &colors));
  }
  // Offset 0 leaves the field out of the buffer, so that the asset has no custom palette.
  const auto palette = rows.empty() ? 0 : fbs::content::CreatePaletteDirect(out, &rows);
  const auto skeleton = out.CreateString(descriptor.CharacterId);
  const auto ownSkeleton = out.CreateString(descriptor.ItemSkeletonId.value_or(""));
  const auto front = out.CreateVector(sides[0]), back = out.CreateVector(sides[1]);
  const auto allOptions = out.CreateVector(options);
  // FlatBuffers can't nest: strings, vectors and the palette must be finished before this table is
  // begun.
  fbs::content::ClothingBuilder clothing(out);
  clothing.add_type(int8_t(descriptor.ClothingType));
  clothing.add_skeleton_id(skeleton);
  clothing.add_item_skeleton_id(ownSkeleton);
  clothing.add_front(front);
  clothing.add_back(back);
  clothing.add_custom_palette(palette);
  clothing.add_slot_options(allOptions);
  out.Finish(clothing.Finish());
  // The builder owns its memory and goes away on return, so the bytes are copied.
  return {out.GetBufferPointer(), out.GetBufferPointer() + out.GetSize()};
}

// Turns a server's column into one of the skeleton's. For eyes, 3 columns are missing: 3 becomes
// 0, and 1 becomes -2, which GetColor understands.
int LegacyClothingRenderData::AdjustDependencyIndex(Vaziza::ClothingType type, int column) {
  return column - int(MissingColors(type).size());
}

std::optional<Color32> LegacyClothingRenderData::GetColor(std::span<const Color32> row, int column,
                                                          Vaziza::ClothingType type) {
  const auto missing = column < 0 ? MissingColors(type) : Colors();
  const auto colors = column < 0 ? std::span<const Color32>(missing) : row;
  // Negative columns count back from the end of the missing colours: -2 for eyes is 3 - 2 = 1, the
  // second of them, which was column 1 on the server. For types that miss none, the index stays
  // negative and there is no colour.
  const int64_t index = column < 0 ? std::ssize(colors) + column : column;
  if (index < 0 || index >= std::ssize(colors)) return std::nullopt;
  return colors[size_t(index)];
}

}  // namespace Vaziza
