/*
 * Writes skeletons and movements of characters as FlatBuffers, from the baked JSON, skeleton.json
 * and the palettes. Each of the two public functions at the end builds a Writer of its own, lets
 * it write one root table, finishes the buffer and copies the bytes out. On the way, pixels become
 * heights of a tile, y is turned to point up, and angles change their sign. A movement is
 * flattened into a few long lists that point into each other by 16-bit indices, and a skeleton
 * carries its movements inside it.
 */
#include "content/CharacterWriter.h"

#include "avatar/CharacterAnimationType.h"
#include "avatar/CharacterAttribute.h"
#include "avatar/CharacterContent_generated.h"
#include "core/HashBuilder.h"

namespace Vaziza::Content {

using namespace fbs::content;
using Builder = flatbuffers::FlatBufferBuilder;
using fbs::clothing::ClothingType;
template <class T>
using Offset = flatbuffers::Offset<T>;

std::string CharacterSource::ItemId(std::string_view piece) const {
  auto id = prefix + std::string(piece);
  std::ranges::replace(id, '/', '-');
  return id;
}

// The name has to match that of the schema letter by letter. An unknown one throws, unlike in
// ParseName, which falls back.
ClothingType ParseClothingType(const std::string& name) {
  for (auto type : fbs::clothing::EnumValuesClothingType()) {
    if (name == EnumNameClothingType(type)) return type;
  }
  throw Error(fmt::format("there is no type of clothing '{}'", name));
}

namespace {

// Call it after Finish(), before which the builder has no finished buffer to show. The bytes are
// copied because the builder goes away with its Writer.
std::string TakeBytes(const Builder& out) {
  return {reinterpret_cast<const char*>(out.GetBufferPointer()), out.GetSize()};
}

// Spaces go and the first letter of each word is raised: "short idle break" is looked up as
// "ShortIdleBreak". A name that isn't found gives `otherwise` without an error.
template <class T>
T ParseName(std::string_view name, T otherwise) {  // "short idle break"
  std::string joined;
  for (bool starts = true; char c : name) {
    if (c != ' ') joined += starts ? char(std::toupper(c)) : c;
    starts = c == ' ';
  }
  return ParseEnum<T>(joined).value_or(otherwise);
}

// "#ff8000" is read as 0xff8000 and gives 255, 128, 0. Alpha is fixed at 255.
fbs::content::Color ReadColor(const std::string& text) {  // "#rrggbb"
  const auto value = uint32_t(std::stoul(text.substr(1), nullptr, 16));
  return {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value), 255};
}

// Writes the tables of one character. Art counts in pixels, y down, and clockwise.
class Writer {
 public:
  // `baked` is kept by reference and has to outlive the Writer; the other two files are read into
  // it.
  Writer(const CharacterSource& source, const OrderedJson& baked)
      : _baked(baked), _skeleton(ReadJson(source.folder / "skeleton.json")), _colors(ReadJson(source.palettes)),
        _unit(1 / _skeleton.at("pixels_per_tile_height").get<double>()) {}

  // Both sides append to the same Keys, so each notes where its bones and slots begin and how many
  // there are. If the front has 12 bones, those of the back begin at 12. A side that the movement
  // lacks gets empty ranges and a length of 0.
  Offset<Animation> WriteAnimation(const std::string& name) {
    const auto& movement = _baked.at("movements").at(name);
    std::vector<AnimationSide> sides;
    Keys keys;
    for (auto side : {"front", "back"}) {
      const auto found = movement.find(side);
      const auto firstBone = uint16_t(keys.bones.size()), firstSlot = uint16_t(keys.slots.size());
      if (found != movement.end()) AddSide(*found, keys);
      sides.emplace_back(firstBone, uint16_t(keys.bones.size() - firstBone), firstSlot,
                         uint16_t(keys.slots.size() - firstSlot),
                         uint16_t(found == movement.end() ? 0 : movement.at("length").get<int>()));
    }
    // 65535 stands for "no such timeline", here as for the slots in AddSide. Events are one more
    // step timeline behind those of the slots, whose values are positions in the skeleton's list
    // of events.
    uint16_t events = 65535;
    if (movement.contains("events")) {
      events = uint16_t(keys.steps.size());
      const auto names = _skeleton.at("events").get<std::vector<std::string>>();
      AddSteps(movement.at("events"), keys, [&](const OrderedJson& value) {
        const auto found = std::ranges::find(names, value.get<std::string>());
        if (found == names.end()) throw Error(fmt::format("{}: there is no event {}", name, value.dump()));
        return int(found - names.begin());
      });
    }
    // Each curve holds the index of its first key in 16 bits. In a longer list the index would
    // wrap round and point at keys of another curve.
    if (keys.curveKeys.size() > 65535) throw Error(fmt::format("{}: this movement is too long", name));
    const auto type = ParseName(movement.at("type").get<std::string>(), CharacterAnimationType::Emote);
    return CreateAnimation(
        out, out.CreateString(name), int(type), movement.value("loop", false), 1, nullptr, 0, events,
        out.CreateVectorOfStructs(sides), out.CreateVectorOfStructs(keys.bones), out.CreateVectorOfStructs(keys.slots),
        out.CreateVectorOfStructs(keys.curves), out.CreateVectorOfStructs(keys.curveKeys),
        out.CreateVectorOfStructs(keys.steps), out.CreateVectorOfStructs(keys.stepKeys));
  }

  // The parts are written first and the root last, since a FlatBuffers table can only refer to
  // what is already in the buffer.
  Offset<Skeleton> WriteSkeleton(const CharacterSource& source, std::span<const std::string> names) {
    const auto front = WriteSide("front"), back = WriteSide("back");
    const auto palettes = WritePalettes();
    std::vector<Offset<Animation>> animations;
    for (auto& name : names) animations.push_back(WriteAnimation(name));
    std::vector<std::string> outfit;
    for (auto& piece : _skeleton.at("outfit")) outfit.push_back(source.ItemId(piece.get<std::string>()));
    std::vector<Attribute> attributes;
    // An unknown attribute stops the job, so that a slip in skeleton.json doesn't get lost.
    for (auto& [name, value] : _skeleton.at("attributes").items()) {
      const auto type = ParseEnum<CharacterAttributeType>(name);
      if (!type) throw Error(fmt::format("there is no attribute '{}'", name));
      attributes.emplace_back(int(*type), value.get<float>());
    }
    // Of pets the servers only name what makes one different from others.
    const auto fallbacks = source.prefix.empty() ? 0 : out.CreateVectorOfStrings(outfit);
    // Its place goes through Place(), which turns y round; its width is a mere length and is only
    // scaled.
    const auto& shadow = _skeleton.at("shadow");
    const auto at = Place(shadow.at("at")[0], shadow.at("at")[1]);
    return CreateSkeleton(out, float(_unit), front, back, out.CreateVectorOfStrings(outfit), fallbacks, palettes,
                          out.CreateVector(animations),
                          out.CreateVectorOfStrings(_skeleton.at("events").get<std::vector<std::string>>()),
                          out.CreateVectorOfStructs(attributes),
                          float(shadow.at("size")[0].get<double>() * _unit), &at);
  }

  // Public because the functions at the end of the file finish it themselves.
  Builder out;

 private:
  // The lists of one movement. A bone names a range of curves, and a curve a range of curveKeys; a
  // slot names up to two entries of steps, and each of these a range of stepKeys. Whoever adds an
  // entry has to append what it covers right after it, without anything in between.
  struct Keys {
    std::vector<BoneBinding> bones;
    std::vector<SlotBinding> slots;
    std::vector<CurveTimeline> curves;
    std::vector<CurveKey> curveKeys;
    std::vector<StepTimeline> steps;
    std::vector<StepKey> stepKeys;
  };

  // With 100 pixels to a tile's height, (50, 20) becomes (0.5, -0.2).
  Vec2 Place(double x, double y) const { return {float(x * _unit), float(-y * _unit)}; }

  template <class F>
  static void AddSteps(const OrderedJson& steps, Keys& keys, F convert) {
    // The timeline is added before its keys, as the present size of stepKeys is the index of its
    // first one.
    keys.steps.emplace_back(uint16_t(keys.stepKeys.size()), uint16_t(steps.size()));
    for (auto& step : steps) keys.stepKeys.emplace_back(convert(step[1]), step[0].get<uint16_t>());
  }

  void AddSide(const OrderedJson& side, Keys& keys) const {
    // The position in this table is the number under which the client gets the property: x is 0,
    // turn is 4. Keep the order. The factors bring pixels to tile heights and turn y and the angle
    // round.
    const std::tuple<const char*, double> properties[] = {
        {"x", _unit}, {"y", -_unit}, {"width", 1}, {"height", 1}, {"turn", -1}};
    for (auto& [bone, curves] : side.at("bones").items()) {
      // The count is that of all members of `curves`, so each of them has to be one of the five
      // names above for the range to fit.
      keys.bones.emplace_back(HashBuilder::Hash32(bone), uint16_t(keys.curves.size()), uint16_t(curves.size()));
      for (uint16_t i = 0; auto [name, factor] : properties) {
        // Counted before the check below, so that a property that is left out still uses up its
        // number.
        const auto property = i++;
        if (!curves.contains(name)) continue;
        const auto& values = curves.at(name);
        keys.curves.emplace_back(property, uint16_t(keys.curveKeys.size()), uint16_t(values.size()));
        for (auto& key : values) {
          keys.curveKeys.emplace_back(float(key[1].get<double>() * factor), key[0].get<uint16_t>());
        }
      }
    }
    auto toInt = [](const OrderedJson& value) { return value.get<int>(); };
    for (auto& [slot, timelines] : side.at("slots").items()) {
      // First the timeline of "shown", then that of "order". A slot that keeps one of them
      // unchanged through the movement leaves 65535 there.
      uint16_t found[] = {65535, 65535};
      for (int i = 0; auto name : {"shown", "order"}) {
        auto& timeline = found[i++];
        if (!timelines.contains(name)) continue;
        timeline = uint16_t(keys.steps.size());
        AddSteps(timelines.at(name), keys, toInt);
      }
      keys.slots.emplace_back(HashBuilder::Hash32(slot), found[0], found[1]);
    }
  }

  Offset<SkeletonSide> WriteSide(const char* side) {
    std::map<std::string, int> indices;
    std::vector<Offset<Bone>> bones;
    // A bone is a list: name, parent or null, x, y, turn, and two scales. Parents have to stand
    // before their children, or indices.at() throws; a bone without a parent gets -1.
    for (auto& bone : _baked.at("bones").at(side)) {
      const auto name = bone[0].get<std::string>();
      const int parent = bone[1].is_null() ? -1 : indices.at(bone[1].get<std::string>());
      const auto position = Place(bone[2], bone[3]);
      const Vec2 scale(bone[5].get<float>(), bone[6].get<float>());
      indices.emplace(name, int(bones.size()));
      bones.push_back(
          CreateBone(out, out.CreateString(name), int16_t(parent), &position, &scale, -bone[4].get<float>()));
    }
    std::map<std::string, bool> shown;
    for (auto& slot : _skeleton.at("slots")) shown[slot.at("name")] = slot.value("shown", true);
    std::vector<Offset<Slot>> slots;
    const auto &fine = _baked.at("slots").at(side), &small = _baked.at("small").at(side);
    // The number grows for slots that are skipped below as well, so it depends on the place in the
    // list alone: the third has 300 even if the first two aren't drawn.
    for (int order = 0; auto& item : _skeleton.at("order").at(side)) {
      order += 100;  // movements put some between two others
      const auto name = item.get<std::string>();
      if (!fine.contains(name)) continue;  // nothing is drawn there so far
      const auto& slot = fine.at(name);
      const bool bends = slot.contains("corners");
      // A slot with corners is written twice, from the fine drawing and from the small one. One
      // without them hangs on a single bone and has no mesh.
      const auto mesh = bends ? WriteMesh(slot, indices) : 0, rough = bends ? WriteMesh(small.at(name), indices) : 0;
      const int bone = bends ? 0 : indices.at(slot.at("bone"));
      slots.push_back(CreateSlot(out, out.CreateString(name), shown.at(name), order, uint8_t(bone), mesh, rough));
    }
    return CreateSkeletonSide(out, out.CreateVector(bones), out.CreateVector(slots));
  }

  Offset<Mesh> WriteMesh(const OrderedJson& mesh, const std::map<std::string, int>& bones) {
    std::vector<Vertex> vertices;
    for (auto& corner : mesh.at("corners")) {
      std::array<uint8_t, 4> indices{};
      std::array<float, 4> weights{};
      // A corner is x, y, then pairs of bone and weight. With six entries, i takes 0 and 1, which
      // makes two bones. A fifth bone makes indices.at() throw; unused places stay at bone 0 with
      // weight 0.
      for (size_t i = 0; 2 * i + 2 < corner.size(); ++i) {
        indices.at(i) = uint8_t(bones.at(corner[2 * i + 2]));
        weights[i] = corner[2 * i + 3];
      }
      vertices.emplace_back(Place(corner[0], corner[1]), flatbuffers::span<const uint8_t, 4>(indices),
                            flatbuffers::span<const float, 4>(weights));
    }
    return CreateMesh(out, out.CreateVectorOfStructs(vertices),
                      out.CreateVector(mesh.at("triangles").get<std::vector<uint16_t>>()));
  }

  Offset<Palette> WritePalette(const std::string& name) {
    // Several types may share a palette. It is written at the first request, and later ones get
    // the same offset, which holds for this buffer alone.
    auto [written, isNew] = _palettes.try_emplace(name);
    if (!isNew) return written->second;
    const auto& palette = _colors.at("palettes").at(name);
    std::vector<Offset<PaletteRow>> rows;
    for (auto& row : palette.at("rows")) {
      std::vector<fbs::content::Color> colors;
      for (auto& color : row.at("colours")) colors.push_back(ReadColor(color));
      rows.push_back(CreatePaletteRow(out, out.CreateString(row.at("name").get<std::string>()), row.at("id"),
                                      out.CreateVectorOfStructs(colors)));
    }
    const auto columns = palette.at("columns").get<std::vector<std::string>>();
    const auto shown = std::ranges::find(columns, palette.at("shown").get<std::string>()) - columns.begin();
    return written->second = CreatePalette(out, out.CreateVector(rows), int(shown), palette.at("drawn_in"));
  }

  Offset<flatbuffers::Vector<Offset<SkeletonPalette>>> WritePalettes() {
    std::vector<Offset<SkeletonPalette>> palettes;
    for (auto& type : _skeleton.at("types")) {
      std::istringstream names(type.at("item").get<std::string>());  // "HairFront, HairBack"
      // std::ws skips the blank after a comma, which would otherwise become part of the next name.
      for (std::string name; std::getline(names >> std::ws, name, ',');) {
        const auto item = ParseClothingType(name);
        std::string palette = type.at("palette");
        // This stands before the check for "skin", so that these three keep a palette even if
        // their type names that of the skin.
        if (item == ClothingType::Blush || item == ClothingType::Lash || item == ClothingType::Mouth) palette = "lips";
        const bool isBody = item == ClothingType::Body;
        if (palette == "skin" && !isBody) continue;  // it has that of the body
        palettes.push_back(CreateSkeletonPalette(
            out, int8_t(item), isBody ? PaletteUsage::Always : PaletteUsage::Default, WritePalette(palette)));
      }
    }
    return out.CreateVector(palettes);
  }

  // Members are set up in this order, whatever the constructor's list says: _unit is worked out
  // from _skeleton and has to stay below it.
  const OrderedJson& _baked;
  const OrderedJson _skeleton, _colors;
  const double _unit;
  std::map<std::string, Offset<Palette>> _palettes;
};

}  // namespace

std::string WriteSkeleton(const CharacterSource& source, const OrderedJson& baked,
                          std::span<const std::string> animations) {
  // A Writer is good for one buffer: once finished, its builder can't take more tables.
  Writer writer(source, baked);
  writer.out.Finish(writer.WriteSkeleton(source, animations));
  return TakeBytes(writer.out);
}

std::string WriteAnimation(const CharacterSource& source, const OrderedJson& baked, const std::string& name) {
  Writer writer(source, baked);
  writer.out.Finish(writer.WriteAnimation(name));
  return TakeBytes(writer.out);
}

}  // namespace Vaziza::Content
