/*
 * Queues the jobs for pieces, floors, walls, backgrounds and rooms, and holds the code that they
 * run. For a piece, floor or wall, shapes are put together as SVG text and handed to a Sheet,
 * which gives the client's archive, and a Descriptor is filled and written for the server. Rooms
 * draw nothing: they become lists of entities that name descriptors by id. Art counts tiles from
 * the near corner, a to the right and b to the left, both away from the viewer, and is turned to
 * the servers' axes just when it is written. The jobs share s_catalogue, which AddFurniture sets
 * before any is queued.
 */
#include "content/Catalogue.h"
#include "content/Sheet.h"
#include "net/WireBuilder.h"

// Furniture, floors, walls, backgrounds and rooms: art/furniture/README.md says how they are drawn. Of each piece the
// client gets its pictures, and the server a descriptor.
namespace Vaziza::Content {

namespace {

using namespace fbs::furniture;
using fbs::geometry::IsoDirection;
using fbs::room::iso::RenderLayer;
using Builder = flatbuffers::FlatBufferBuilder;

// Pixels of the art for each tile along the floor, and for each unit of height.
constexpr double Across = 96, Along = 45.5, Up = 119.5;

// `what` is there for the error message alone, such as "direction" or "layer".
template <class E>
E FindName(const std::map<std::string_view, E>& names, const OrderedJson& value, std::string_view what) {
  const auto name = value.get<std::string>();
  const auto found = names.find(name);
  if (found == names.end()) throw Error(fmt::format("there is no {} '{}'", what, name));
  return found->second;
}

const std::map<std::string_view, IsoDirection> Directions{{"front-right", IsoDirection::FrontRight},
                                                          {"front-left", IsoDirection::FrontLeft},
                                                          {"back-right", IsoDirection::BackRight},
                                                          {"back-left", IsoDirection::BackLeft}};
const std::map<std::string_view, RenderLayer> Layers{{"furniture", RenderLayer::Furniture},
                                                     {"wall-decor", RenderLayer::WallDecor},
                                                     {"floor", RenderLayer::Floor}};
const std::map<std::string_view, FurnitureType> Types{
    {"misc", FurnitureType::Misc},       {"seating", FurnitureType::Seating},
    {"table", FurnitureType::Table},     {"exterior", FurnitureType::Exterior},
    {"decor", FurnitureType::Decor},     {"wall-decor", FurnitureType::WallDecor},
    {"block", FurnitureType::Block},     {"floor", FurnitureType::Floor},
    {"door", FurnitureType::Door},       {"projectile", FurnitureType::Projectile},
    {"machine", FurnitureType::UserGrab}, {"tip-jar", FurnitureType::Tipjar},
    {"gold-bar", FurnitureType::GoldBar}};
const std::map<std::string_view, MovePattern> Moves{{"cycle-states", MovePattern::CycleStates},
                                                    {"back-and-forth", MovePattern::BackAndForth},
                                                    {"throw", MovePattern::FireProjectile},
                                                    {"fly", MovePattern::StraightLine}};
const std::map<std::string_view, FurnitureVWAction> Uses{{"dice", FurnitureVWAction::RollDice},
                                                         {"teleport", FurnitureVWAction::UseTeleport},
                                                         {"change-state", FurnitureVWAction::ChangeAppearance}};
const std::map<std::string_view, FurnitureDesignAction> Designs{
    {"change-state", FurnitureDesignAction::ChangeState},
    {"set-destination", FurnitureDesignAction::SetTeleportDestination},
    {"set-speed", FurnitureDesignAction::SetSpeed},
    {"set-cadence", FurnitureDesignAction::SetCadence}};
const std::map<std::string_view, CollisionAction> Touches{{"teleport", CollisionAction::Teleport},
                                                          {"pick-up", CollisionAction::PickupItem}};

bool IsBack(IsoDirection direction) {
  return direction == IsoDirection::BackRight || direction == IsoDirection::BackLeft;
}
// FrontRight and BackLeft are shown as they are drawn, the other two as mirror images. Half the
// drawings are thus enough, and Mirror() has to be applied to what is measured for the other half.
bool IsMirrored(IsoDirection direction) {
  return direction == IsoDirection::FrontLeft || direction == IsoDirection::BackRight;
}

// --- What a descriptor is made of

struct Anchor {
  double x, z, height;  // in tiles from the near corner
  std::string pose;
  IsoDirection looks;
};

struct Angle {
  Vector3 bounds;  // as it stands in this direction
  std::vector<Anchor> anchors;
  std::vector<std::string> images;
};

// Angles are found by the number of the direction, so the four directions have to be numbered from
// 0 to 3.
struct State {
  std::string name;
  std::array<Angle, 4> angles{};  // by direction
  int cycleMilliseconds = 0;
};

struct Descriptor {
  std::string id, name;
  RenderLayer layer = RenderLayer::Furniture;
  FurnitureType type = FurnitureType::Misc;
  bool isWalkable = false;
  MovePattern move = MovePattern::NONE;
  std::string child{};
  std::vector<uint8_t> uses{}, designs{}, touches{};  // values of their enumerations
  std::vector<State> states{};
  std::string pictureUrl{};  // of a backdrop, below the address of the content
};

flatbuffers::Offset<fbs::geometry::Vec3> Write(Builder& out, double x, double y, double z) {
  return fbs::geometry::CreateVec3(out, float(x), float(y), float(z));
}

flatbuffers::Offset<FurnitureStateAngle> Write(Builder& out, const Angle& angle) {
  std::vector<flatbuffers::Offset<FurnitureAnchor>> anchors;
  // The factor for heights is 119.5 / (1.414 * 96), about 0.88, so an anchor at height 1 is
  // written at 0.88. z changes its sign, as it does for the bounds below.
  for (auto& anchor : angle.anchors) {
    // Heights of anchors lie along the camera's up axis.
    const auto position = Write(out, anchor.x, anchor.height * Up / (std::numbers::sqrt2 * Across), -anchor.z);
    // Pieces say "stand" for the pose that the client calls "idle"; other poses pass as they are.
    const auto pose = out.CreateString(anchor.pose == "stand" ? "idle" : anchor.pose);
    anchors.push_back(CreateFurnitureAnchor(out, position, pose, anchor.looks));
  }
  const auto bounds = Write(out, angle.bounds.x, angle.bounds.y, -angle.bounds.z);
  const auto written = anchors.empty() ? 0 : out.CreateVector(anchors);
  return CreateFurnitureStateAngle(out, bounds, written, out.CreateVectorOfStrings(angle.images));
}

// Has to be set before a descriptor is written, as Write() uses it without a check. Jobs run side
// by side, so they may read it but not change it.
std::unique_ptr<const Catalogue> s_catalogue;

// The descriptor as servers send it, with all other items.
std::string Write(const Descriptor& descriptor, const std::vector<fbs::item::ColorTag>& colors = {}) {
  WireBuilder wire;
  Builder& out = wire;
  std::vector<flatbuffers::Offset<KeyFurnitureStatePair>> states;
  for (auto& state : descriptor.states) {
    // Every angle is written in full before the state that holds it, as FlatBuffers doesn't allow
    // tables to be begun inside an open one.
    auto angle = [&](IsoDirection direction) { return Write(out, state.angles[size_t(direction)]); };
    const auto frontRight = angle(IsoDirection::FrontRight), frontLeft = angle(IsoDirection::FrontLeft),
               backRight = angle(IsoDirection::BackRight), backLeft = angle(IsoDirection::BackLeft);
    const auto value =
        CreateFurnitureState(out, frontRight, frontLeft, backRight, backLeft, state.cycleMilliseconds);
    states.push_back(CreateKeyFurnitureStatePair(out, out.CreateString(state.name), value));
  }
  // The bytes are taken for values of E as they lie, so E has to be an enumeration of one byte.
  // The second parameter is there to tell the type. An empty list gives a null offset, and the
  // field is left out.
  auto actions = [&]<class E>(const std::vector<uint8_t>& values, E) -> flatbuffers::Offset<flatbuffers::Vector<E>> {
    return values.empty() ? 0 : out.CreateVector(reinterpret_cast<const E*>(values.data()), values.size());
  };
  const auto uses = actions(descriptor.uses, FurnitureVWAction());
  const auto designs = actions(descriptor.designs, FurnitureDesignAction());
  const auto touches = actions(descriptor.touches, CollisionAction());
  const auto action = CreateFurnitureAction(out, uses, designs, touches);
  const auto id = out.CreateString(descriptor.id), name = out.CreateString(descriptor.name);
  const auto child = descriptor.child.empty() ? 0 : out.CreateString(descriptor.child);
  const auto written = out.CreateVector(states);
  flatbuffers::Offset<FurnitureDescriptorModifierBackdrop> backdrop;
  flatbuffers::Offset<flatbuffers::String> picture;
  // The address is written once and then referred to three times: twice by the backdrop and once
  // as the thumbnail.
  if (!descriptor.pictureUrl.empty()) {
    picture = out.CreateString(descriptor.pictureUrl);
    backdrop = CreateFurnitureDescriptorModifierBackdrop(out, 0, picture, picture);
  }
  // This writes tables of its own into the same buffer and so has to come before the builder
  // below. It is null for what the town doesn't sell.
  const auto shop = s_catalogue->WriteShopAttributes(descriptor.id, wire, colors);
  FurnitureDescriptorBuilder table(out);
  table.add_id(id);
  if (!shop.IsNull()) table.add_shop_attributes(shop);
  table.add_name(name);
  table.add_render_layer(descriptor.layer);
  table.add_type(descriptor.type);
  table.add_walkable(descriptor.isWalkable);
  table.add_states(written);
  table.add_action(action);
  table.add_move_pattern(descriptor.move);
  table.add_child_descriptor_id(child);
  if (!backdrop.IsNull()) {
    table.add_modifier_type(AnyFurnitureDescriptorModifier::FurnitureDescriptorModifierBackdrop);
    table.add_modifier(backdrop.Union());
    table.add_thumbnail_url(picture);
  }
  constexpr auto type = fbs::item::GameItemDescriptorType::furniture_FurnitureDescriptor;
  return std::move(wire).Finish(fbs::item::CreateGameItemDescriptor(out, type, table.Finish().Union()));
}

// --- Shapes

std::string Number(double value) { return fmt::format("{:.3f}", value); }

struct Point {
  double x, y;
};
// Place(1, 0) is (96, -45.5), to the right and up; Place(0, 1) is (-96, -45.5), to the left and
// up; a height of 1 lifts a point by 119.5. Up is negative, as in SVG.
Point Place(double a, double b, double height = 0) {  // on the picture, from the near corner of the floor
  return {Across * (a - b), -Along * (a + b) - Up * height};
}

std::string Polygon(std::initializer_list<Point> points, std::string_view style) {
  std::string text = "<polygon points=\"";
  for (auto [x, y] : points) text += fmt::format("{},{} ", Number(x), Number(y));
  return fmt::format("{}\" stroke-linejoin=\"round\" {}/>", text, style);
}
// The line around it has the same colour and covers the seams to the shapes beside it.
std::string Filled(std::initializer_list<Point> points, std::string_view color, double edge = 1) {
  return Polygon(points, fmt::format(R"(fill="{0}" stroke="{0}" stroke-width="{1}")", color, edge));
}

// The text between the tags of a drawing.
std::string ReadShapes(const Path& file) {
  const auto text = ReadText(file);
  // The end of the tag is looked for from "<svg" on, so a header before it does no harm. Without a
  // tag, `start` isn't found either.
  const auto tag = text.find("<svg"), start = text.find('>', tag), end = text.rfind("</svg>");
  if (tag == text.npos || start == text.npos || end == text.npos || end < start) {
    throw Error(fmt::format("{} is no drawing", file.string()));
  }
  return text.substr(start + 1, end - start - 1);
}

class Palette {
 public:
  // The values are positions in the list of four colours that palette.json has for each name.
  enum Tone { Light, Base, Shade, Deep };
  explicit Palette(const Path& art) : _colors(ReadJson(art / "palette.json")) {}
  std::string Get(const std::string& name, Tone tone) const { return _colors.at(name).at(tone).get<std::string>(); }

  // The shapes with other colours in place of some. None of those that came in is replaced again.
  std::string Swap(std::string shapes, const OrderedJson& colors) const {
    // A colour that is put in gets \1 in place of its #, so later rounds don't find it; the last
    // line brings the # back. With red to blue and blue to red, the two change places instead of
    // all ending up red.
    for (auto& [from, to] : colors.items()) {
      for (auto tone : {Light, Base, Shade, Deep}) {
        const auto color = Get(to.get<std::string>(), tone);
        shapes = Replace(shapes, Get(from, tone), "\1" + color.substr(1));
      }
    }
    return Replace(shapes, "\1", "#");
  }

 private:
  OrderedJson _colors;
};

// --- Pieces

// A piece in one direction: what lies behind those who use it, and what hides them. Pictures are cut into columns half
// as wide as a tile. Each stands with one of the tiles that it shows: the farthest of them, so that people on it and
// things on top come before it; or the nearest.
class PieceCutter {
 public:
  // The sheet is held by reference and has to outlive the cutter. The size is in tiles, as the
  // piece is drawn, before any mirroring.
  PieceCutter(Sheet& sheet, Vector2Int size) : _sheet(sheet), _size(size) {}

  // Takes the group "front" out of the drawing and cuts it apart from the rest. The first "</g>"
  // after its start ends it, so it can't hold groups of its own. Pictures of the back part come
  // first in the result.
  std::vector<std::string> Cut(const std::string& name, std::string shapes) {
    constexpr std::string_view start = "<g id=\"front\">", end = "</g>";
    std::string front;
    if (const auto from = shapes.find(start); from != shapes.npos) {
      const auto to = shapes.find(end, from);
      front = shapes.substr(from + start.size(), to - from - start.size());
      shapes.erase(from, to + end.size() - from);
    }
    auto images = Cut(name, shapes, false);
    if (!front.empty()) std::ranges::move(Cut(name, front, true), std::back_inserter(images));
    return images;
  }

  // An anchor may slide along the line of sight, which changes nothing in the picture, until those who use it stand
  // between what they hide and what hides them.
  void Settle(std::vector<Anchor>& anchors, std::span<const std::string> images) const {
    // Farthest first, that is with the largest x + z. The address is in the key to settle ties the
    // same way each time the same list is sorted.
    std::vector<Anchor*> farthestFirst;
    for (auto& anchor : anchors) farthestFirst.push_back(&anchor);
    std::ranges::sort(farthestFirst, std::greater(), [](auto* anchor) { return std::pair(anchor->x + anchor->z, anchor); });
    // Nobody may end up deeper than the one settled just before, or people on the same piece would
    // cover each other in the wrong order.
    double farthest = INFINITY;
    for (auto* anchor : farthestFirst) {
      const Anchor drawn = *anchor;
      for (int step = 0; step <= 60; ++step) {
        // Whole numbers are divided here, which gives 0, 1, -1, 2, -2 and so on: ways of 0, 0.05,
        // -0.05, 0.1, up to 1.5 and -1.5 for the last two steps. The smallest shift that fits is
        // thus taken, and none at all if the drawn place is good.
        const double way = (step % 2 ? 1 : -1) * (step + 1) / 2 * 0.05;
        // Coming nearer by `way` on both axes moves it down the picture by 2 * way * 45.5 pixels,
        // and the added height lifts it by the same. For 0.05 that is 4.55 pixels, or a height of
        // 0.038. x - z stays, so nothing moves sideways.
        const Anchor moved{drawn.x - way, drawn.z - way, drawn.height + way * 2 * Along / Up, drawn.pose, drawn.looks};
        const double depth = DepthOf(moved);
        if (depth > farthest || !IsBetween(moved, depth, images)) continue;
        *anchor = moved;
        break;
      }
      // If no step fitted, the anchor is still where it was drawn, and that depth bounds the next
      // one.
      farthest = DepthOf(*anchor);
    }
  }

 private:
  int SumOf(int column, bool isFront) const {  // of the tile with which it stands
    int sum = isFront ? INT_MAX : -1;
    for (int a = 0; a < _size.x; ++a) {
      for (int b = 0; b < _size.y; ++b) {
        // A tile is two columns wide, so a column shows tiles whose a - b is its own number or one
        // more. In a piece of 2 by 1, column 0 shows (0, 0) and (1, 0): the back part takes the
        // sum 1, the farthest, and the front part 0, the nearest.
        if (a - b != column && a - b != column + 1) continue;
        sum = isFront ? std::min(sum, a + b) : std::max(sum, a + b);
      }
    }
    return sum;
  }
  Vector2Int TileOf(int column, bool isFront) const {
    // Sum and difference of a tile are both even or both odd, which tells which of the two
    // differences is meant. For column 0 of that piece the back has the sum 1, so the difference
    // is 1 and the tile is (1, 0).
    const int sum = SumOf(column, isFront), difference = (sum - column) % 2 ? column + 1 : column;
    return {(sum + difference) / 2, (sum - difference) / 2};
  }
  std::string ImageOf(const std::string& name, Vector2Int tile, bool isFront) const {
    // Such a name looks like "default=1_0_T.png", with _T for what hides people. IsBetween builds
    // the same endings to recognise pictures, so both depend on this form.
    return fmt::format("{}={}_{}{}.png", name, tile.x, -tile.y, isFront ? "_T" : "");
  }

  std::vector<std::string> Cut(const std::string& name, const std::string& shapes, bool isFront) {
    std::vector<Sheet::Cut> cuts;
    for (int column = -_size.y; column < _size.x; ++column) {
      auto image = ImageOf(name, TileOf(column, isFront), isFront);
      // For the back of a piece of 2 by 1, column -1 stands with (0, 0) and columns 0 and 1 with
      // (1, 0). That makes two pictures, with the cut at x = 0. The outer edges stay open, so what
      // is drawn beyond the tiles isn't lost.
      if (cuts.empty() || cuts.back().name != image) {  // neighbours with the same tile are one picture
        if (!cuts.empty()) cuts.back().to = int(Across) * column;
        cuts.push_back({std::move(image), cuts.empty() ? Sheet::NoEdge : int(Across) * column});
      }
    }
    return _sheet.Add(shapes, cuts, _size);
  }

  // As the client places those who stand there: see its IsoMeshBuilder.
  static double DepthOf(const Anchor& anchor) {
    constexpr double lean = 0.295, edge = 0.25;
    // A larger depth is farther away. On the floor at (0.5, 0.5) the corner is (0, 0) and the
    // depth 0.2 + 0.286 = 0.486; one tile farther along x it is 1.486.
    const double x = anchor.x + lean * anchor.height, z = anchor.z + lean * anchor.height;
    const double cornerX = std::floor(x - edge), cornerZ = std::floor(z - edge);
    return cornerX + cornerZ + 0.2 + (x - cornerX + z - cornerZ) * 0.286;
  }

  bool IsBetween(const Anchor& anchor, double depth, std::span<const std::string> images) const {
    // In columns, someone covers half a tile to each side of the middle, or 1.25 if lying. The
    // tolerance leaves out columns that are barely touched.
    const double reach = anchor.pose == "lie" ? 1.25 : 0.5, middle = anchor.x - anchor.z, tolerance = 0.05;
    for (int column = -_size.y; column < _size.x; ++column) {
      if (column + 1 < middle - reach + tolerance || column > middle + reach - tolerance) continue;
      auto has = [&](bool isFront) {
        // Without a name before it this is just the ending, so it fits whichever state and side
        // the pictures belong to. Columns without a picture among `images` set no limit.
        const auto end = ImageOf("", TileOf(column, isFront), isFront);
        return std::ranges::any_of(images, [&](auto& image) { return image.ends_with(end); });
      };
      // What lies behind has to be farther than the anchor, and what hides it nearer. With both on
      // tile (0, 0), the depth has to lie between 0.1 and 1.
      if (has(false) && depth >= SumOf(column, false) + 1) return false;
      if (has(true) && depth <= SumOf(column, true) + 0.1) return false;
    }
    return true;
  }

  Sheet& _sheet;
  Vector2Int _size;
};

// As the piece is drawn: turned round if that shows its back, but not mirrored.
std::vector<Anchor> AnchorsOf(const OrderedJson& piece, Vector2Int size, bool isTurned) {
  std::vector<Anchor> anchors;
  for (auto& item : piece.value("anchors", OrderedJson::array())) {
    const auto at = item.at("at").get<std::array<double, 3>>();
    Anchor anchor{at[0], at[1], at[2], item.at("pose"),
                  FindName(Directions, item.value("looks", OrderedJson("front-right")), "direction")};
    // In a piece of 2 by 1, an anchor at (0.5, 0.5) goes to (1.5, 0.5) when turned. Flipping both
    // bits of the direction turns it to the opposite one, and Mirror() flips the lowest bit; both
    // rely on how the enumeration is numbered.
    if (isTurned) {
      anchor.x = size.x - anchor.x;
      anchor.z = size.y - anchor.z;
      anchor.looks = IsoDirection(int(anchor.looks) ^ 3);
    }
    anchors.push_back(anchor);
  }
  return anchors;
}

// Comes last, after Settle(), which measures in the directions of the drawing. Swapping x and z is
// what mirroring the picture does to the floor.
void Mirror(Angle& angle) {
  std::swap(angle.bounds.x, angle.bounds.z);
  for (auto& anchor : angle.anchors) {
    std::swap(anchor.x, anchor.z);
    anchor.looks = IsoDirection(int(anchor.looks) ^ 1);
  }
}

// How high it reaches where others meet it: things on top, and people who walk over it or under it.
double HeightOf(const OrderedJson& piece, bool isFloor) {
  const double height = piece.at("height");
  // The first rule that fits counts: floors, then an explicit "top", then the full height of what
  // can't be walked on. For the rest it is the height of the first anchor to stand at, or 0.05
  // without one.
  if (isFloor) return std::max(height, 0.001);  // upon the tiles
  if (piece.contains("top")) return piece.at("top");
  if (!piece.value("walk", false)) return height;
  for (auto& anchor : piece.value("anchors", OrderedJson::array())) {
    if (anchor.at("pose") == "stand") return anchor.at("at").at(2);
  }
  return 0.05;
}

template <class E>
std::vector<uint8_t> ReadActions(const std::map<std::string_view, E>& names, const OrderedJson& piece,
                                 const char* member) {
  std::vector<uint8_t> actions;
  const auto found = piece.find(member);
  if (found == piece.end()) return actions;
  // A single name may stand without a list around it. `member` also names the kind of action in
  // the error for an unknown one.
  for (auto& name : found->is_array() ? *found : OrderedJson::array({*found})) {
    actions.push_back(uint8_t(FindName(names, name, member)));
  }
  return actions;
}

struct Results {
  // The archive is for the client and the descriptor for the server. Both are named as results of
  // the job, so Write() has to make both.
  Path archive, descriptor;
  Results(const Folders& folders, const std::string& id)
      : archive(folders.Results / "legacy/furni" / (id + ".zip")), descriptor(folders.Results / "server/items" / id) {}
  void Write(const Descriptor& content, const Sheet& sheet) const {
    WriteFile(archive, sheet.ToArchive(content.id));
    // The colours come from the sheet, so all pictures have to be added before this is called.
    WriteFile(descriptor, Content::Write(content, sheet.Colors()));
  }
};

void MakePiece(const Path& art, const std::string& id, const Results& results) {
  const Path folder = art / "pieces" / id;
  const auto piece = ReadJson(folder / "piece.json");
  const Palette palette(art);
  Descriptor descriptor{.id = id, .name = piece.at("name")};
  descriptor.layer = FindName(Layers, piece.at("layer"), "layer");
  descriptor.type = FindName(Types, piece.at("type"), "type");
  descriptor.isWalkable = piece.value("walk", false);
  if (piece.contains("move")) descriptor.move = FindName(Moves, piece.at("move"), "move");
  descriptor.child = piece.value("throws", "");
  descriptor.uses = ReadActions(Uses, piece, "use");
  descriptor.designs = ReadActions(Designs, piece, "design");
  descriptor.touches = ReadActions(Touches, piece, "touch");

  const auto sides = piece.at("size").get<std::array<int, 2>>();
  const bool isFloor = descriptor.layer == RenderLayer::Floor, isWall = descriptor.layer == RenderLayer::WallDecor;
  // Things on a wall have no depth in the picture; their bounds further down still use the second
  // number of "size".
  const Vector2Int size{sides[0], isWall ? 0 : sides[1]};
  const double height = HeightOf(piece, isFloor);
  const bool hasBack = piece.value("back", false);
  Sheet sheet;
  PieceCutter cutter(sheet, size);
  for (auto& [name, properties] : piece.at("states").items()) {
    // Rounded, because a time such as 0.29 times 100 is a little less than 29 in binary and would
    // be cut to 28.
    State state{.name = name, .cycleMilliseconds = int(std::lround(properties.value("time", 0.0) * 100))};
    // Pictures made so far for this state. Directions that share a drawing cut it once: without a
    // back or a drawing for the mirrored side, all four use the same.
    std::map<std::string, std::vector<std::string>> drawn;
    for (auto direction : {IsoDirection::FrontRight, IsoDirection::FrontLeft, IsoDirection::BackRight,
                           IsoDirection::BackLeft}) {
      const std::string side = hasBack && IsBack(direction) ? "-back" : "",
                        mirror = IsMirrored(direction) ? "-mirror" : "";
      // A state may borrow the drawings of another by "like" and give them other colours. The file
      // then has the other's name, while the pictures keep that of this state, so both can stand
      // in one sheet.
      const std::string file = properties.value("like", name) + side;
      // A mirrored direction has a picture of its own if there is a file for it, for instance with
      // the light on the other side. Otherwise it shares the plain one.
      const bool isShaded = !mirror.empty() && exists(folder / (file + mirror + ".svg"));
      const std::string picture = name + side + (isShaded ? mirror : "");
      auto [images, isNew] = drawn.try_emplace(picture);
      if (isNew) {
        const auto shapes = palette.Swap(ReadShapes(folder / (file + (isShaded ? mirror : "") + ".svg")),
                                         properties.value("colours", OrderedJson::object()));
        const Sheet::Cut whole[] = {{picture + "=0_0.png"}};
        // Floors and things on walls stay in one piece, since nobody stands between parts of them.
        images->second = isFloor || isWall ? sheet.Add(shapes, whole, size, isWall) : cutter.Cut(picture, shapes);
      }
      auto& angle = state.angles[size_t(direction)];
      angle.images = images->second;
      // The order matters: anchors are turned as the drawing is, then settled against its
      // pictures, and mirrored at the very end together with the bounds.
      angle.anchors = AnchorsOf(piece, size, !side.empty());
      if (!isFloor) cutter.Settle(angle.anchors, angle.images);
      angle.bounds = {float(sides[0]), float(height), float(sides[1])};
      if (IsMirrored(direction)) Mirror(angle);
    }
    descriptor.states.push_back(std::move(state));
  }
  results.Write(descriptor, sheet);
}

// --- Floors and walls: a piece for each tile, a panel for each tile's length

Descriptor TileOf(const std::string& id, const OrderedJson& properties, RenderLayer layer, FurnitureType type,
                  float height) {
  Descriptor descriptor{.id = id, .name = properties.at("name"), .layer = layer, .type = type};
  State state{.name = "default"};
  // The same in all four directions, as a tile is as wide as it is deep.
  for (auto& angle : state.angles) angle.bounds = {1, height, 1};
  descriptor.states.push_back(std::move(state));
  return descriptor;
}

std::string GroundColor(const std::string& pattern) {  // that of its first shape
  const auto fill = pattern.find("fill=\"#");
  // 6 is the distance from the start of fill="# to the #, and 7 the length of "#rrggbb". A pattern
  // without such a fill gets a grey.
  return fill == pattern.npos ? "#888888" : pattern.substr(fill + 6, 7);
}

void MakeFloor(const Path& art, const std::string& name, const Results& results) {
  const auto properties = ReadJson(art / "floors" / (name + ".json"));
  const auto pattern = ReadShapes(art / "floors" / (name + ".svg"));
  const Palette palette(art);
  const std::string edge = properties.value("edge", "stone");
  constexpr double thickness = 0.3;
  constexpr double more = 1.035;  // a little beyond the far edges, to hide the light lips of the tiles there

  constexpr double beside = 1.02;  // so that no gap shows to the next tile
  // Later shapes cover earlier ones: first the two near sides, then the ground, the pattern, and
  // the light edge last. The right side has the darker tone.
  std::string shapes = Filled({Place(0, 0), Place(beside, 0), Place(beside, 0, -thickness), Place(0, 0, -thickness)},
                              palette.Get(edge, Palette::Shade)) +
                       Filled({Place(0, 0), Place(0, beside), Place(0, beside, -thickness), Place(0, 0, -thickness)},
                              palette.Get(edge, Palette::Base));
  const std::initializer_list<Point> top{Place(0, 0), Place(more, 0), Place(more, more), Place(0, more)};
  // Laid under the pattern in its own ground colour, so that no gaps show where its copies meet.
  shapes += Polygon(top, fmt::format(R"(fill="{}")", GroundColor(pattern)));
  shapes += "<clipPath id=\"top\">" + Polygon(top, "") + "</clipPath><g clip-path=\"url(#top)\">";
  // The top reaches a little into the next tiles, so the pattern is repeated there. The farthest
  // copy comes first and the tile's own last, on top of the others. In the matrix 96 / 0.4829 is
  // about 198.8, the side of a pattern that fills one tile.
  for (auto [a, b] : {std::pair(1, 1), {1, 0}, {0, 1}, {0, 0}}) {
    const auto corner = Place(a, b + 1);
    shapes += fmt::format(R"-(<g transform="matrix(.4829 -.2289 .4829 .2289 {} {})">{}</g>)-", Number(corner.x),
                          Number(corner.y), pattern);
  }
  shapes += "</g>";
  const auto light = palette.Get(edge, Palette::Light);
  const Point left = Place(0, 1), near = Place(0, 0), right = Place(1, 0);
  shapes += fmt::format(R"(<polyline points="{},{} {},{} {},{}" fill="none" stroke="{}" stroke-width="3" )"
                        R"(stroke-linecap="round" stroke-linejoin="round"/>)",
                        Number(left.x), Number(left.y), Number(near.x), Number(near.y), Number(right.x),
                        Number(right.y), light);

  auto descriptor = TileOf("floor-" + name, properties, RenderLayer::Floor, FurnitureType::Floor, 0);
  Sheet sheet;
  const Sheet::Cut whole[] = {{"default=0_0.png"}};
  // One picture serves for all directions.
  for (auto& angle : descriptor.states.front().angles) angle.images = {whole->name};
  sheet.Add(shapes, whole, {1, 1});
  results.Write(descriptor, sheet);
}

// A panel from its lower left corner on, as the wall on the left has it. That on the right is drawn mirrored, and the
// client mirrors it once more: its pattern has to run the other way.
std::string PanelShapes(const std::string& pattern, const Palette& palette, const std::string& edge, bool isMirrored) {
  constexpr double height = 3, thickness = 0.1;
  constexpr double more = 1.1;  // beyond the far end, where it is cut off
  const Point foot = Place(0, 0), top = Place(0, 0, height), farTop = Place(1, 0, height);
  const std::initializer_list<Point> panel{foot, Place(more, 0), Place(more, 0, height), top};
  std::string shapes = Polygon(panel, fmt::format(R"(fill="{}")", GroundColor(pattern)));
  shapes += "<clipPath id=\"panel\">" + Polygon(panel, "") + "</clipPath><g clip-path=\"url(#panel)\">";
  // The second copy fills the part beyond the far end and goes below the first. Along the height,
  // 3 * 119.5 / 0.5975 = 600, so a pattern 600 units high fills the panel. In the mirrored matrix
  // the pattern starts at the far end of its tile and runs back.
  for (int a : {1, 0}) {
    const Point corner = Place(isMirrored ? a + 1 : a, 0, height);
    shapes += fmt::format(R"-(<g transform="matrix({} 0 .5975 {} {})">{}</g>)-",
                          isMirrored ? "-.4829 .2289" : ".4829 -.2289", Number(corner.x), Number(corner.y), pattern);
  }
  shapes += "</g>";
  if (!isMirrored) shapes += Polygon(panel, R"(fill="#3f1f66" fill-opacity=".14")");  // it looks away from the light
  // The upper edge runs on at its far end, where it meets the other wall.
  shapes += Filled({top, farTop, Place(1 + thickness, thickness, height), Place(0, thickness, height)},
                   palette.Get(edge, Palette::Light));
  // The narrow face at the near end, as thick as the wall. Its tone depends on the side, as the
  // light does.
  shapes += Filled({foot, Place(0, thickness), Place(0, thickness, height), top},
                   palette.Get(edge, isMirrored ? Palette::Shade : Palette::Base));
  return shapes;
}

void MakeWall(const Path& art, const std::string& name, const Results& results) {
  const auto properties = ReadJson(art / "walls" / (name + ".json"));
  const auto pattern = ReadShapes(art / "walls" / (name + ".svg"));
  const Palette palette(art);
  auto descriptor = TileOf("wall-" + name, properties, RenderLayer::Wall, FurnitureType::Wall, 3);
  Sheet sheet;
  for (bool isMirrored : {false, true}) {
    // The panel is drawn 1.1 tiles long, or 105.6 pixels, and cut at 98: two pixels more than its
    // tile.
    constexpr int farEnd = 96 + 2;  // it hides that of the next panel
    const Sheet::Cut whole[] = {{isMirrored ? "default-mirror=0_0.png" : "default=0_0.png", Sheet::NoEdge, farEnd}};
    sheet.Add(PanelShapes(pattern, palette, properties.value("edge", "stone"), isMirrored), whole, {1, 0});
    // Each of the two pictures goes to the two directions that are mirrored as it is.
    for (auto direction : Directions | std::views::values) {
      if (IsMirrored(direction) == isMirrored) {
        descriptor.states.front().angles[size_t(direction)].images = {whole->name};
      }
    }
  }
  results.Write(descriptor, sheet);
}

// --- What is behind rooms

void MakeBackground(const Path& art, const std::string& name, const Path& picture, const Path& item) {
  WriteFile(picture, DrawWebP(ReadText(art / "backgrounds" / (name + ".svg"))));
  Descriptor descriptor{.id = "backdrop-" + name, .name = name, .type = FurnitureType::Backdrop};
  // A backdrop has no archive. Its descriptor names the picture by an address, of which the file
  // name has to be that of `picture`.
  descriptor.pictureUrl = "backdrops/" + picture.filename().string();
  WriteFile(item, Write(descriptor));
}

// --- Rooms

class RoomWriter {
 public:
  RoomWriter(const Path& art, const Path& file) : _room(ReadJson(file)), _name(file.stem().string()) {
    const auto plan = ReadJson(art / "layouts" / (_room.at("layout").get<std::string>() + ".json")).at("plan");
    for (auto& row : plan) _plan.push_back(row.get<std::string>());
    // With the rows turned round, the index of a row is the b of its tiles, counted from the near
    // corner like the rest of the art.
    std::ranges::reverse(_plan);  // the nearest first
  }

  // Can be called once, as it adds to _furniture and gives the buffer away at the end. Entities
  // are written first and the room around them last.
  std::string Write() {
    AddFloorAndWalls();
    for (auto& thing : _room.at("things")) {
      const auto at = thing.at("at").get<std::array<double, 2>>();
      // "at" holds x and z, while Add takes the height between them.
      Add(thing.at("piece"), at[0], thing.value("height", 0.0), at[1], thing.value("state", "default"),
          FindName(Directions, thing.value("turn", OrderedJson("front-right")), "direction"));
    }
    // A backdrop stands nowhere in the room, so its place and state are null and left out.
    const auto backdrop = _room.contains("background")
                              ? WriteEntity("backdrop-" + _room.at("background").get<std::string>(), {}, {})
                              : flatbuffers::Offset<FurnitureEntity>();
    const auto address = fbs::room::CreateRoomAddress(_out, _out.CreateString(_name));
    const auto title = _out.CreateString(_room.at("name").get<std::string>()), language = _out.CreateString("en");
    fbs::room::RoomInfoBuilder info(_out);
    info.add_name(title);
    info.add_address(address);
    info.add_content_language(language);
    const auto written = info.Finish();
    const auto furniture = _out.CreateVector(_furniture);
    const auto layout = _out.CreateString(_room.at("layout").get<std::string>());
    fbs::room::iso::RoomBuilder room(_out);
    room.add_info(written);
    room.add_layout_name(layout);
    room.add_furniture(furniture);
    if (!backdrop.IsNull()) room.add_backdrop(backdrop);
    return std::move(_wire).Finish(room.Finish());
  }

 private:
  char At(int a, int b) const {
    // Whatever lies outside the plan counts as empty, and rows may differ in length.
    // AddFloorAndWalls can thus ask for neighbours beyond the edge.
    return b >= 0 && b < int(_plan.size()) && a >= 0 && a < int(_plan[b].size()) ? _plan[b][a] : ' ';
  }

  void AddFloorAndWalls() {
    const auto floor = "floor-" + _room.at("floor").get<std::string>();
    const auto wall = "wall-" + _room.value("wall", std::string());
    std::vector<std::pair<int, int>> tiles;
    for (int b = 0; b < int(_plan.size()); ++b) {
      for (int a = 0; a < int(_plan[b].size()); ++a) {
        if (At(a, b) != ' ') tiles.emplace_back(a, b);
      }
    }
    for (auto [a, b] : tiles) Add(floor, a, 0, b, "default", IsoDirection::FrontRight);
    for (auto [a, b] : tiles) {
      // Each character but a blank gets a floor; # also asks for walls on its two far sides, where
      // the next tile is empty. A plan of a single # gives one floor and two panels, at (0, 1) and
      // at (1, 0).
      if (At(a, b) != '#') continue;
      if (At(a, b + 1) == ' ') Add(wall, a, 0, b + 1, "default", IsoDirection::FrontRight);
      if (At(a + 1, b) == ' ') Add(wall, a + 1, 0, b, "default", IsoDirection::FrontLeft);
    }
  }

  // In a plan of 5 rows, z = 1 is written as 4.
  void Add(const std::string& piece, double x, double height, double z, const std::string& state,
           IsoDirection direction) {
    // Servers count from the far edge of the room.
    const auto position = Content::Write(_out, x, height, double(_plan.size()) - z);
    const auto shown = fbs::entity::CreateRenderState(_out, _out.CreateString(state), direction);
    _furniture.push_back(WriteEntity(piece, position, shown));
  }

  flatbuffers::Offset<FurnitureEntity> WriteEntity(const std::string& piece,
                                                   flatbuffers::Offset<fbs::geometry::Vec3> position,
                                                   flatbuffers::Offset<fbs::entity::RenderState> state) {
    // The counter makes ids differ within a room, and the hash of its name sets them apart from
    // those of other rooms.
    const auto id = _out.CreateString(fmt::format("{:08x}{:016x}", ++_lastId, std::hash<std::string>()(_name)));
    const auto descriptor = _out.CreateString(piece);
    FurnitureEntityBuilder entity(_out);
    entity.add_id(id);
    entity.add_descriptor_id(descriptor);
    entity.add_position(position);
    entity.add_render_state(state);
    return entity.Finish();
  }

  const OrderedJson _room;
  const std::string _name;
  std::vector<std::string> _plan;
  WireBuilder _wire;
  // Refers to the _wire of this very object, so it has to be declared after it, and a copy of a
  // RoomWriter would still write into the first one.
  Builder& _out = _wire;
  std::vector<flatbuffers::Offset<FurnitureEntity>> _furniture;
  uint32_t _lastId = 0;
};

}  // namespace

void AddFurniture(const Folders& folders, std::vector<Job>& jobs) {
  const Path art = folders.Art / "furniture", palette = art / "palette.json";
  const auto town = Catalogue::Sources(folders.Art);
  // Loaded before any job is queued, because the jobs read it while they run.
  s_catalogue = std::make_unique<const Catalogue>(folders.Art);
  // Each piece.json makes a piece, and its folder's name is the id. The town's files are among the
  // sources since prices go into the descriptor.
  for (auto& file : FilesBelow(art / "pieces", ".json")) {
    const auto folder = file.parent_path();
    const auto id = folder.filename().string();
    const Results results(folders, id);
    auto sources = FilesBelow(folder, ".svg");
    sources.insert(sources.end(), {file, palette});
    sources.insert(sources.end(), town.begin(), town.end());
    // Captured by value: jobs run after this function has returned.
    jobs.push_back({sources, {results.archive, results.descriptor}, [=] { MakePiece(art, id, results); }});
  }
  // Floors and walls differ just in folder, prefix and maker. The two tuples need the same types,
  // so both makers have to keep the same parameters.
  for (auto [kind, prefix, make] : {std::tuple("floors", "floor-", &MakeFloor), {"walls", "wall-", &MakeWall}}) {
    for (auto& file : FilesBelow(art / kind, ".json")) {
      const auto name = file.stem().string();
      const Results results(folders, prefix + name);
      jobs.push_back({{file, Path(file).replace_extension(".svg"), palette}, {results.archive, results.descriptor},
                      [=] { make(art, name, results); }});
    }
  }
  for (auto& file : FilesBelow(art / "backgrounds", ".svg")) {
    const auto name = file.stem().string();
    const Path picture = folders.Results / "legacy/backdrops" / (name + ".webp"),
               item = folders.Results / "server/items" / ("backdrop-" + name);
    jobs.push_back({{file}, {picture, item}, [=] { MakeBackground(art, name, picture, item); }});
  }
  for (auto& file : FilesBelow(art / "rooms", ".json")) {
    const Path result = folders.Results / "server/rooms" / file.stem();
    // The room is read here already, because the job has to name its layout as a source. A room
    // that can't be parsed therefore fails while jobs are gathered, not when its own runs.
    const Path layout = art / "layouts" / (ReadJson(file).at("layout").get<std::string>() + ".json");
    // The pieces aren't among the sources: a room names them by id and reads nothing of them.
    jobs.push_back({{file, layout}, {result}, [=] { WriteFile(result, RoomWriter(art, file).Write()); }});
  }
}

}  // namespace Vaziza::Content
