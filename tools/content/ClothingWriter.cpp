/*
 * Makes three things that a character can be given: pieces of clothing, sizes of a body, and whole
 * looks. ReadClothing gathers the drawings of a piece and has WriteStyle put them into one
 * FlatBuffers buffer for each style. WriteSize uses the same table but fills in scales of bones
 * instead of drawings. WriteLook writes JSON: Complete first settles what is worn and in which
 * order, then each item gets its colour.
 */
#include "content/ClothingWriter.h"

#include "avatar/CharacterContent_generated.h"

namespace Vaziza::Content {

using fbs::clothing::ClothingType;
using namespace fbs::content;
template <class T>
using Offset = flatbuffers::Offset<T>;

namespace {

// Returned as a copy, since ReadClothing passes a temporary and a reference into it would not
// outlive the call.
OrderedJson FindType(const OrderedJson& skeleton, const std::string& name) {
  for (auto& type : skeleton.at("types")) {
    if (type.at("name") == name) return type;
  }
  throw Error(fmt::format("there is no type '{}'", name));
}

ClothingType ToItemType(const OrderedJson& type) {
  const auto names = type.at("item").get<std::string>();  // "HairFront, HairBack" are one item
  return ParseClothingType(names.substr(0, names.find(',')));
}

// Whether anything is drawn in the colours that a palette exchanges.
bool HasColorsOf(const OrderedJson& palette, std::string_view art) {
  for (auto& row : palette.at("rows")) {
    // Art is drawn in the colours of one row, so that row alone is searched for. The search is for
    // the text of a colour, so "#AABBCC" isn't found where the row says "#aabbcc".
    if (row.at("id") != palette.at("drawn_in")) continue;
    return std::ranges::any_of(row.at("colours").get<std::vector<std::string>>(),
                               [&](auto& color) { return art.contains(color); });
  }
  return false;
}

void AddArt(const Path& folder, std::map<std::string, std::string>& art) {
  // The name without ".svg" is the key, so a later call replaces pictures of the same slot and
  // side. ReadClothing relies on that.
  for (auto& file : FilesBelow(folder, ".svg")) art[file.stem().string()] = ReadText(file);
}

// Takes the open builder of the table: everything the table refers to must have been written
// before it was begun.
std::string Finish(flatbuffers::FlatBufferBuilder& out, ClothingBuilder& clothing) {
  out.Finish(clothing.Finish());
  return {reinterpret_cast<const char*>(out.GetBufferPointer()), out.GetSize()};
}

}  // namespace

using Art = std::map<std::string, std::string>;  // by slot and side: "arm_near.front"

static std::string WriteStyle(const CharacterSource& source, const OrderedJson& facts, const OrderedJson& type,
                              const std::string& typeName, const Art& art) {
  const auto itemType = ToItemType(type);
  flatbuffers::FlatBufferBuilder out;
  std::vector<Offset<ClothingSlot>> sides[2];
  std::string all;
  for (auto& [file, text] : art) {
    const auto slot = file.substr(0, file.find('.'));
    const auto layer = int16_t(facts.value("layer", type.at("layer").get<int>()));
    // The test serves as an index: ".back" goes to sides[1], and any other name to the front.
    sides[file.ends_with(".back")].push_back(
        CreateClothingSlot(out, out.CreateString(slot), out.CreateString(slot + "." + typeName), layer,
                           out.CreateString(text)));
    all += text;
  }
  std::vector<Offset<SlotOption>> options;
  for (auto& hidden : facts.value("hides", std::vector<std::string>())) {
    // piece.json writes slot and type with a colon, while the slots above are named with a dot:
    // "arm:top" becomes "arm.top".
    std::ranges::replace(hidden, ':', '.');
    options.push_back(CreateSlotOption(out, out.CreateString(hidden), SlotVisibility::Hide));
  }
  std::vector<int8_t> palettes;
  const auto colors = ReadJson(source.palettes).at("palettes");
  // A piece may show colours that belong to something else worn, such as a hat with locks of hair
  // drawn on it. It then names that type, to be coloured along with it. A piece of that very type
  // is left out.
  for (auto [name, wornAs] : {std::pair("hair", ClothingType::HairFront), {"eyes", ClothingType::Eye}}) {
    if (wornAs != itemType && HasColorsOf(colors.at(name), all)) palettes.push_back(int8_t(wornAs));
  }

  const auto front = out.CreateVector(sides[0]), back = out.CreateVector(sides[1]);
  const auto writtenOptions = out.CreateVector(options);
  const auto writtenPalettes = out.CreateVector(palettes);
  const auto skeletonId = out.CreateString(source.id);
  // From here until Finish() nothing else may be written to `out`; that is why strings and vectors
  // come first.
  ClothingBuilder clothing(out);
  clothing.add_type(int8_t(itemType));
  clothing.add_skeleton_id(skeletonId);
  clothing.add_front(front);
  clothing.add_back(back);
  clothing.add_palettes(writtenPalettes);
  clothing.add_slot_options(writtenOptions);
  clothing.add_color(facts.value("colour", 0));
  return Finish(out, clothing);
}

Clothing ReadClothing(const CharacterSource& source, const Path& piece) {
  const auto facts = ReadJson(piece / "piece.json");
  // The type is the name of the folder above: "hat" for clothes/hat/crown.
  const auto typeName = piece.parent_path().filename().string();
  const auto type = FindType(ReadJson(source.folder / "skeleton.json"), typeName);
  Art art;
  // Pictures of the piece it is like come first, and its own then replace those with the same
  // name. What it doesn't draw itself stays borrowed.
  if (facts.contains("like")) AddArt(source.folder / "clothes" / facts.at("like"), art);
  AddArt(piece, art);
  Clothing clothing{facts.at("name"), ToItemType(type), {WriteStyle(source, facts, type, typeName, art)}};
  // The first style has all pictures. Each list here makes one more, without the slots it names;
  // the part before the dot is compared, so front and back go together.
  for (auto& missing : facts.value("styles", std::vector<std::vector<std::string>>())) {
    auto rest = art;
    std::erase_if(rest, [&](auto& picture) {
      return std::ranges::find(missing, picture.first.substr(0, picture.first.find('.'))) != missing.end();
    });
    clothing.styles.push_back(WriteStyle(source, facts, type, typeName, rest));
  }
  return clothing;
}

std::string WriteSize(const OrderedJson& factors) {
  flatbuffers::FlatBufferBuilder out;
  std::vector<Offset<BoneScale>> bones;
  for (auto& [bone, factor] : factors.items()) {
    bones.push_back(CreateBoneScale(out, out.CreateString(bone), factor.get<float>()));
  }
  const auto written = out.CreateVector(bones);
  ClothingBuilder clothing(out);
  // A size has neither slots nor skeleton id, just the type Effect and the factors.
  clothing.add_type(int8_t(ClothingType::Effect));
  clothing.add_bone_scales(written);
  return Finish(out, clothing);
}

// --- Looks name only what differs from the usual outfit. These are the rules of `draw`.

namespace {

using Texts = std::vector<std::string>;
// What has to come off when a piece of the type on the left is put on. Pieces of the same type
// needn't be named, as Complete takes those off anyway.
const std::map<std::string, Texts> Replaced{{"dress", {"top", "trousers", "skirt", "shorts", "suit"}},
                                            {"suit", {"top", "trousers", "skirt", "shorts", "dress"}},
                                            {"top", {"dress", "suit"}},
                                            {"trousers", {"skirt", "shorts", "dress", "suit"}},
                                            {"skirt", {"trousers", "shorts", "dress", "suit"}},
                                            {"shorts", {"trousers", "skirt", "dress", "suit"}}};
const std::map<std::string, std::string> ColoredLike{{"brows", "hair"}, {"beard", "hair"}};
const std::map<std::string, int> UsualColors{{"top", 1}, {"trousers", 8}, {"shoes", 18}, {"jacket", 2},
                                             {"hat", 1}, {"skirt", 8},    {"socks", 18}, {"dress", 3}};

struct Worn {
  std::string type, piece;  // "hat", "hat/crown"
  OrderedJson facts{};
  std::string palette{};
  int layer = 0;
  size_t order = 0;  // in which they were put on
};

std::vector<Worn> Complete(const CharacterSource& source, const OrderedJson& look) {
  const auto skeleton = ReadJson(source.folder / "skeleton.json");
  std::vector<Worn> worn;
  auto takeOff = [&](const std::string& type) { std::erase_if(worn, [&](auto& item) { return item.type == type; }); };
  // The usual outfit comes first and the look's own pieces after it, so the later one wins. With a
  // top and trousers in the outfit, a dress in "wear" takes both off.
  auto pieces = skeleton.at("outfit").get<Texts>();
  std::ranges::copy(look.value("wear", Texts()), std::back_inserter(pieces));
  for (auto& piece : pieces) {
    const auto type = piece.substr(0, piece.find('/'));
    takeOff(type);
    // The old piece is gone by now, so "hat/none" leaves the head bare. It takes off nothing of
    // other types.
    if (piece.ends_with("/none")) continue;
    if (Replaced.contains(type)) std::ranges::for_each(Replaced.at(type), takeOff);
    worn.push_back({type, piece});
  }
  for (size_t i = 0; auto& item : worn) {
    const auto type = FindType(skeleton, item.type);
    item.order = i++;
    item.facts = ReadJson(source.folder / "clothes" / item.piece / "piece.json");
    item.palette = item.facts.value("palette", type.at("palette").get<std::string>());
    item.layer = item.facts.value("layer", type.at("layer").get<int>());
  }
  // The sort may swap equal elements, so the order of putting on is part of the key: within a
  // layer, what was put on later comes later.
  std::ranges::sort(worn, {}, [](const Worn& item) { return std::pair(item.layer, item.order); });
  return worn;
}

}  // namespace

std::string WriteLook(const CharacterSource& source, const OrderedJson& look) {
  const auto worn = Complete(source, look);
  auto colors = look.value("colours", std::map<std::string, int>());
  // Done for all items before any colour is chosen, since brows and beard follow the hair and may
  // come before it in the list. A hair colour given by the look stays.
  for (auto& item : worn) {
    if (item.type == "hair") colors.try_emplace("hair", item.facts.value("colour", 0));
  }
  auto find = [](auto& values, const std::string& name, int otherwise) {
    const auto found = values.find(name);
    return found == values.end() ? otherwise : found->second;
  };
  auto clothing = OrderedJson::array();
  auto add = [&](std::string id, int color) { clothing.push_back({{"Id", std::move(id)}, {"Color", color}}); };
  for (auto& item : worn) {
    // Each line overrides the one before: the usual colour of the type, that of the piece, that of
    // the hair for brows and beard, that which the look names for the type. With hair 5 in the
    // look a beard gets 5, but with beard 2 as well it gets 2.
    int color = item.facts.value("colour", find(UsualColors, item.type, 0));
    if (ColoredLike.contains(item.type)) color = find(colors, ColoredLike.at(item.type), color);
    color = find(colors, item.type, color);
    // Skin takes its colour from the body alone; other pieces in that palette get 0 whatever was
    // found above.
    if (item.palette == "skin") color = item.type == "body" ? find(colors, "skin", 0) : 0;
    add(source.ItemId(item.piece), color);
  }
  if (look.contains("size")) add("humanoid-size-" + look.at("size").get<std::string>(), 0);
  return OrderedJson{{"IncludeFallbacks", true}, {"Skeleton", source.id}, {"Clothing", clothing}}.dump();
}

}  // namespace Vaziza::Content
