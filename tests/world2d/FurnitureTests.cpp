/*
 * Checks furniture in whole rooms: how it is drawn, tapped, changed, animated, saved and pictured.
 * Many tests photograph a room with a fixed camera mapping and compare pixels, either by hiding
 * nodes to learn what they cover or by counting those of a person in a colour of their own. Others
 * send changes to a room as a server would, run frames and read the pieces back. A Placed value
 * keeps its id when copied, so a changed copy and its original find the same piece.
 */
#include "world2d/furniture/Furniture.h"

#include "content/IAssetManager.h"
#include "content/NativeZipArchive.h"
#include "core/signals/RoomSignals.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "items/IDescriptors.h"
#include "net/RemoteEnvironment.h"
#include "support/Wire.h"
#include "world2d/Anchor2D.h"
#include "world2d/AnchorTapHandler.h"
#include "world2d/IsoTilePlane.h"
#include "world2d/RoomFixture.h"
#include "world2d/furniture/FurnitureManager.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr Vector2Int Size{480, 420};
// Where the room's origin falls in a picture, with y counted from the top. Rows of pixels count
// from the bottom, so the origin lies at height 420 - 400 = 20.
constexpr Vector2 Corner{240, 400};
constexpr float Pixels = 48;  // for each unit of a room
// Must match the material's colour in AddPerson, which is the same magenta in floats.
constexpr Color32 Coat{255, 0, 255, 255};

// The largest gap in a single channel, not a sum: (255, 0, 255, 255) against (250, 30, 255, 255)
// gives 30, which still counts as the coat below 40.
int Difference(Color32 a, Color32 b) {
  return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b), std::abs(a.a - b.a)});
}

class FurnitureTests : public RoomFixture {
 protected:
  Engine::Picture Photograph(Room2D& room) {
    // A frame has to run first so that nodes just moved, added or hidden are drawn as they are
    // now.
    frames.Run();
    return RoomFixture::Photograph(room, Size, Corner, Pixels);
  }

  // What can be seen of something, and how much: the difference that hiding it makes.
  std::vector<int> FindVisible(Room2D& room, const Engine::Picture& all, std::span<Engine::Node* const> nodes) {
    // Nodes that were inactive already are left out, or they would be switched on when the others
    // are restored.
    std::vector<Engine::Node*> hidden;
    for (auto* node : nodes) {
      if (node->IsActive()) hidden.push_back(node);
    }
    for (auto* node : hidden) node->SetActive(false);
    const auto without = Photograph(room);
    for (auto* node : hidden) node->SetActive(true);
    std::vector<int> visible(all.pixels.size());
    // Both pictures have the same size and camera, so an index means the same place in each.
    // Whatever else moved between them would count as visible too.
    for (size_t i = 0; i < visible.size(); ++i) visible[i] = Difference(all.pixels[i], without.pixels[i]);
    return visible;
  }

  // Somebody with a coat that nothing in a room has the colour of.
  Engine::Node& AddPerson(Room2D& room, Vector3 position, Rect shape = {-0.2f, 0, 0.4f, 1.6f}) {
    auto& node = room.CharacterTransform().AddChild("person");
    auto& body = node.AddChild("body");
    // Turned like the camera, the flat body faces it and shows its full shape.
    body.SetRotation(room.Camera()->Owner().Rotation());
    const Vector2 low = shape.Min(), high = shape.Max();
    const std::array corners{Engine::MeshVertex{{low.x, low.y, 0}, {}}, Engine::MeshVertex{{low.x, high.y, 0}, {}},
                             Engine::MeshVertex{{high.x, high.y, 0}, {}}, Engine::MeshVertex{{high.x, low.y, 0}, {}}};
    auto material = std::make_shared<Engine::Material>("Sprite");
    material->SetMainColor(Color(1, 0, 1, 1));
    auto& renderer = body.Add<Engine::MeshRenderer>();
    // Two triangles, 0-1-2 and 3-0-2, share the diagonal from the lower left to the upper right
    // corner.
    renderer.SetMesh(Engine::Mesh::Create(corners, {{0, 1, 2, 3, 0, 2}}));
    renderer.SetMaterial(std::move(material));
    auto& plane = node.Add<IsoTilePlane>();
    // The plane has to know the room and the body before it is given a position.
    plane.Initialize(room, &body);
    plane.SetPosition(position);
    return node;
  }
  int CountCoat(const Engine::Picture& picture) {
    return int(std::ranges::count_if(picture.pixels, [](Color32 pixel) { return Difference(pixel, Coat) < 40; }));
  }
};

}  // namespace

TEST_F(FurnitureTests, IsTappedWhereItIsSeen) {
  auto& room = Enter("corner-cafe");
  const auto all = Photograph(room);
  std::vector<std::pair<Furniture*, std::vector<int>>> seen;
  for (auto* piece : room.Entities().OfType<Furniture>()) {
    // Floors and pieces on the wall layer are left out of the search for pieces.
    if (piece->IsFloor() || piece->Layer() == RenderLayer::Wall) continue;
    Engine::Node* node = &piece->Owner();
    seen.emplace_back(piece, FindVisible(room, all, {&node, 1}));
  }
  // Only places that a single piece fills, with some way to its edges: what is half clear is anybody's.
  auto findOnly = [&](int x, int y) -> Furniture* {
    Furniture* only = nullptr;
    for (auto& [piece, visible] : seen) {
      int least = 255, most = 0;
      for (int i = 0; i < 49; ++i) {
        const int difference = visible[size_t(y + i / 7 - 3) * Size.x + x + i % 7 - 3];
        least = std::min(least, difference);
        most = std::max(most, difference);
      }
      if (most == 0) continue;
      if (least < 40 || only) return nullptr;
      only = piece;
    }
    return only;
  };
  const auto camera = room.Camera()->Now();
  std::map<Furniture*, int> tapped;
  // Starting at 4 and stopping 4 short of the edge keeps the square of three pixels to each side
  // within the picture.
  for (int y = 4; y < Size.y - 4; y += 5) {
    for (int x = 4; x < Size.x - 4; x += 5) {
      auto* piece = findOnly(x, y);
      if (!piece) continue;
      // Turns the centre of a pixel into the camera's plane: x = 264 gives (264.5 - 240) / 48,
      // about 0.51 units right of the origin. The start lies 100 units back along the view, so the
      // ray meets the room from outside.
      const Vector3 place{(float(x) + 0.5f - Corner.x) / Pixels, (float(y) + 0.5f + Corner.y - float(Size.y)) / Pixels,
                          -100};
      const auto hits =
          room.Raycast(Ray{room.Owner().Position() + camera.rotation * place, camera.rotation * Vector3{0, 0, 1}});
      ASSERT_FALSE(hits.empty());
      auto* hit = dynamic_cast<Furniture*>(hits.front().Entity.Get());
      ASSERT_TRUE(hit);
      EXPECT_EQ(hit, piece) << x << ' ' << y << ": " << hit->Descriptor().Id << " instead of "
                            << piece->Descriptor().Id;
      ++tapped[piece];
    }
  }
  // Without this the test would also pass if findOnly had found hardly anything to tap.
  EXPECT_GT(tapped.size(), 10u);
}

TEST_F(FurnitureTests, HidesWhoStandsBehindIt) {
  const Placed sofa{"sofa", Vector3{1, 0, 2}};
  auto& room = Furnish({sofa});
  const auto bounds = Find(room, sofa)->LocalBounds.Max();
  auto& person = AddPerson(room, {2.5f, 0, 0.5f});
  // The person stands free here, so this is the count to which the others are compared.
  const int whole = CountCoat(Photograph(room));
  EXPECT_GT(whole, 1000);
  // Moves the same person instead of adding another, so just one coat is ever counted.
  auto move = [&](Vector3 to) {
    person.Get<IsoTilePlane>()->SetPosition(to);
    return CountCoat(Photograph(room));
  };
  const int rounding = whole / 10;
  // The sofa begins at z = 2, and a smaller z is nearer to the viewer.
  EXPECT_NEAR(move({2.5f, 0, 1.5f}), whole, rounding) << "right before it";
  EXPECT_NEAR(move({0.5f, 0, 2.5f}), whole, rounding) << "beside it";
  // Half the sofa's width along x, and half a unit beyond its far edge: 2 + bounds.z + 0.5.
  const int behind = move({1 + bounds.x / 2, 0, 2.5f + bounds.z});
  EXPECT_LT(behind, whole - 300);
  EXPECT_GT(behind, 300) << "its back is lower than people";
}

TEST_F(FurnitureTests, SurroundsWhoSitsInIt) {
  const Placed sofa{"sofa", Vector3{1, 0, 2}};
  auto& room = Furnish({sofa});
  auto& piece = *Find(room, sofa);
  std::vector<Engine::Node*> front, back;
  // A piece is drawn in parts, and those marked as top belong before whoever sits in it, the
  // others behind.
  for (auto& part : piece.Parts()) (part.Source->IsTop ? front : back).push_back(&part.Renderer->Owner());
  ASSERT_FALSE(front.empty());
  auto* anchor = TryGetAnchor(room.Entities(), sofa.id, 0);
  ASSERT_TRUE(anchor);
  const auto empty = Photograph(room);
  // Both have to be measured before the person is added, who would otherwise cover some of the
  // sofa.
  const auto before = FindVisible(room, empty, front), behind = FindVisible(room, empty, back);
  AddPerson(room, anchor->Owner().Position());
  const auto taken = Photograph(room);
  int hidden = 0, shown = 0;
  for (size_t i = 0; i < taken.pixels.size(); ++i) {
    const bool isCoat = Difference(taken.pixels[i], Coat) < 40;
    // A pixel of the coat where a front part used to be seen means that the person was drawn over
    // it. The limit of 60 leaves out faint edges of the sofa.
    hidden += isCoat && before[i] > 60;
    shown += isCoat && behind[i] > 60;
  }
  EXPECT_EQ(hidden, 0) << "the arms of the sofa are before whoever sits there";
  EXPECT_GT(shown, 300);
}

TEST_F(FurnitureTests, HidesNobodyWhoLiesOnIt) {
  const Placed bed{"bed", Vector3{1, 0, 0}};
  auto& room = Furnish({bed});
  // The shape lies off to the side of the node and below it, from x = 0.8 to 1.1 and from y = -0.6
  // to -0.2, so the feet are somewhere else than the anchor.
  auto& person = AddPerson(room, {4.5f, 0, 0.5f}, {0.8f, -0.6f, 0.3f, 0.4f});  // the feet of somebody
  const int whole = CountCoat(Photograph(room));
  EXPECT_GT(whole, 100);
  for (int place : {2, 3}) {
    person.Get<IsoTilePlane>()->SetPosition(TryGetAnchor(room.Entities(), bed.id, place)->Owner().Position());
    EXPECT_NEAR(CountCoat(Photograph(room)), whole, whole / 10) << place;
  }
}

TEST_F(FurnitureTests, GivesThePlaceThatIsTapped) {
  std::vector<Placed> pieces;  // with several places, all where the first one stands
  int count = 0;
  for (auto& file : std::filesystem::directory_iterator(content.build / "content/legacy/furni")) {
    const auto id = file.path().stem().string();
    const auto descriptor = content.ReadFurniture(id);
    const size_t places = descriptor->RenderStates.front().Anchors.size();
    count += places > 0;
    // A place is known by its index, so a piece must have equally many in each of its states, or
    // an index would lose its meaning when the piece turns.
    for (auto& state : descriptor->RenderStates) EXPECT_EQ(state.Anchors.size(), places) << id;  // from each side
    // The pieces overlap on purpose, which is why the tap below looks for its own piece among the
    // hits and does not take the first.
    if (places > 1) pieces.push_back({id, Vector3{1, 0, 1}});
  }
  EXPECT_GT(count, 20);
  EXPECT_GT(pieces.size(), 3u);
  auto& room = Furnish(pieces);
  const Vector3 sight = room.Camera()->Owner().Rotation() * Vector3{0, 0, 1};
  // As those see it who are there: on a seat and its back rest; in a bed from the pillow to the feet.
  const Vector3 ofSeats[]{{}, {0.2f, 0, 0}, {-0.2f, 0, 0}, {0, 0, 0.2f}, {0, 0, -0.2f}}, backRest[]{{0, 0.4f, -0.4f}},
      ofBeds[]{{}, {0, 0, 0.7f}, {0, 0, -0.7f}, {0.2f, 0, 0.4f}, {-0.2f, 0, -0.4f}};
  for (auto turn : RenderDirections) {
    // The ids stay the same, so the change turns the pieces that are there and adds no others.
    for (auto& piece : pieces) piece.turn = turn;
    Change(room, pieces);
    for (auto& piece : pieces) {
      auto* furniture = Find(room, piece);
      const auto& handler = *furniture->Owner().Get<AnchorTapHandler>();
      // Aims at points around a place, from 50 units before each along the view, and expects the
      // handler to choose that very place. Returns how many of the points really met the piece's
      // mesh.
      const auto tap = [&](const Anchor2D& place, std::span<const Vector3> ways) {
        int taps = 0;
        for (auto& way : ways) {
          const auto hits = room.Raycast(Ray{place.Owner().ToWorld(way) - sight * 50, sight});
          const auto hit = std::ranges::find(hits, furniture, [](auto& each) { return each.Entity.Get(); });
          if (hit == hits.end() || !hit->MeshHit) continue;  // one sees past it
          ++taps;
          // The handler gets the point that was hit on the mesh, not the one aimed at, as with a
          // real tap.
          const auto* tapped = handler.TryGetAnchor({hit->Position, sight});
          EXPECT_EQ(tapped->Index(), place.Index())
              << fmt::format("{} {}: {} {} {}", piece.piece, EnumNameIsoDirection(turn), way.x, way.y, way.z);
        }
        return taps;
      };
      // Ends at the first index for which the piece has no anchor.
      for (int i = 0; auto* place = TryGetAnchor(room.Entities(), piece.id, i); ++i) {
        // At least three of the five points must meet the piece, or the check inside would prove
        // little.
        EXPECT_GT(tap(*place, place->IsSitAnimation() ? std::span<const Vector3>(ofSeats) : ofBeds), 2) << piece.piece;
        // Back rests are tried just from the front and not for beds. The count is dropped, since a
        // seat without a back lets the ray pass.
        if (IsFront(turn) && piece.piece != "bed") tap(*place, backRest);
      }
    }
  }
}

TEST_F(FurnitureTests, ChangesAsServersSay) {
  const Placed lamp{"lamp", Vector3{0, 0, 4}}, table{"coffee-table", Vector3{1, 0, 1}},
      cake{"cake-stand", Vector3{3, 0, 3}};
  auto& room = Furnish({lamp, table, cake});
  ASSERT_TRUE(Find(room, lamp) && Find(room, table) && Find(room, cake));
  const size_t count = room.Entities().OfType<Furniture>().size();

  // Copies with the ids of the originals, so the room takes them for changes to pieces it has.
  auto moved = table, gone = cake, turned = lamp;
  moved.at = Vector3{2, 0, 3};
  gone.at.reset();
  turned.turn = IsoDirection::FrontLeft;
  // A state that the piece does not have must fall back to the default one, while the turn sent
  // with it still counts.
  turned.state = "no such state";
  const Placed unknown{"no-such-piece", Vector3{0, 0, 0}}, added{"plant", Vector3{4, 0, 0}, "default", IsoDirection(7)},
      never{"plant", std::nullopt};
  // One batch mixes good and bad entries, and the bad ones must not stop the others.
  Change(room, {moved, gone, turned, unknown, added, never});
  EXPECT_EQ(Find(room, table)->OriginPosition() - room.Owner().Position(), (Vector3{2, 0, 3}));
  EXPECT_FALSE(Find(room, cake));
  EXPECT_EQ(Find(room, lamp)->Direction(), IsoDirection::FrontLeft);
  EXPECT_EQ(Find(room, lamp)->State()->Name, FurnitureState::Default);
  EXPECT_FALSE(Find(room, unknown));
  ASSERT_TRUE(Find(room, added));
  EXPECT_TRUE(Find(room, added)->State()) << "whatever side that is, one is seen";
  EXPECT_FALSE(Find(room, never));
  // One piece went and one came: 3 - 1 + 1. The unknown piece and the one without a place add
  // nothing.
  EXPECT_EQ(room.Entities().OfType<Furniture>().size(), count);
}

TEST_F(FurnitureTests, ComesLaterIfItsPicturesCannotBeReached) {
  // Kept aside to be put back below, since the current environment is shared by whatever loads
  // content.
  auto here = std::exchange(RemoteEnvironment::Current, RemoteEnvironment::Instantiate("Nowhere", "http://127.0.0.1:9/", "", ""));
  const Placed lamp{"lamp", Vector3{0, 0, 4}}, plant{"plant", Vector3{4, 0, 0}};
  auto& room = Furnish({lamp, plant});
  EXPECT_FALSE(Find(room, lamp));
  // The plant is removed while it is still waiting for its pictures; it must not turn up once they
  // can be loaded.
  auto gone = plant;
  gone.at.reset();
  Change(room, {gone});
  RemoteEnvironment::Current = std::move(here);
  bool hasCome = false;
  // Listens before any further frame runs, so the signal cannot be missed.
  const auto listening = Signal::AddListener<Signals::RoomChanged>([&](auto&) { hasCome = true; });
  EXPECT_TRUE(frames.RunUntil([&] { return hasCome; }, 10'000));
  EXPECT_TRUE(Find(room, lamp));
  EXPECT_FALSE(Find(room, plant));
}

TEST(FurnitureAssets, CanBeTurnedWhereNobodySeesThem) {
  FurnitureAsset::NeedsPictures = false;
  // The flag is static and would reach other tests, so it is set back when this goes out of scope,
  // also after a failed ASSERT.
  const Connection end([] { FurnitureAsset::NeedsPictures = true; });
  // A descriptor without any states still has to yield one, facing the way that was asked for.
  const FurnitureAsset stool(std::make_shared<FurnitureDescriptor>(), "");
  ASSERT_TRUE(stool.GetState(FurnitureState::Default, IsoDirection::BackRight));
  EXPECT_EQ(stool.GetState(FurnitureState::Default, IsoDirection::BackRight)->Direction, IsoDirection::BackRight);

  auto described = std::make_shared<FurnitureDescriptor>();  // by servers that call none of its states the default
  for (auto direction : RenderDirections) {
    const FurnitureState lit{.Name = "lit", .Direction = direction};
    described->RenderStates.push_back({std::make_shared<FurnitureState>(lit)});
  }
  // No state has the default's name, so a "lit" one is taken, but the one for the wanted direction
  // and not simply the first in the list.
  const auto first = FurnitureAsset(described, "").GetState(FurnitureState::Default, IsoDirection::BackLeft);
  ASSERT_TRUE(first);
  EXPECT_EQ(first->Direction, IsoDirection::BackLeft);
}

TEST_F(FurnitureTests, TakesTheSignOverItAlong) {
  const Placed sofa{"sofa", Vector3{1, 0, 2}};
  auto& piece = *Find(Furnish({sofa}), sofa);
  const Vector3 before = piece.IndicatorTransform().LocalPosition();
  piece.SetDirection(IsoDirection::FrontLeft);
  const Vector3 now = piece.Owner().Find("Indicators")->LocalPosition();
  // If x and z were equal, the swap checked next could not be seen.
  EXPECT_NE(before.x, before.z);
  // Turning the piece this way swaps x and z of the sign's place, and its height is
  // IndicatorHeight().
  EXPECT_EQ(now, (Vector3{before.z, piece.IndicatorHeight(), before.x}));
}

TEST_F(FurnitureTests, IsSavedAsItStands) {
  auto& room = Enter("saturday-kitchen", true);
  const auto before = content.Connect("saturday-kitchen");
  const auto after = Wire([&](WireBuilder& out) { return room.SerializeForEditor(out); });
  EXPECT_EQ(after->layout_name()->str(), before->room()->layout_name()->str());
  EXPECT_EQ(after->backdrop()->descriptor_id()->str(), before->room()->backdrop()->descriptor_id()->str());
  std::map<std::string, const fbs::furniture::FurnitureEntity*> saved;
  // The entities point into the buffer that after holds, so it has to live as long as this map is
  // used.
  for (auto* entity : *after->furniture()) saved[entity->id()->str()] = entity;
  // Compared before the lookups below, since operator[] adds an empty entry for an id that is
  // missing.
  EXPECT_EQ(saved.size(), before->room()->furniture()->size());
  for (auto* entity : *before->room()->furniture()) {
    // The id is parsed and written again, so that both sides have the same spelling. A missing one
    // gives null and fails the next line.
    const auto* piece = saved[ObjectId::FromText(entity->id()->string_view()).ToString()];
    ASSERT_TRUE(piece) << entity->descriptor_id()->str();
    EXPECT_EQ(piece->descriptor_id()->str(), entity->descriptor_id()->str());
    EXPECT_EQ(piece->render_state()->iso_direction(), entity->render_state()->iso_direction());
    EXPECT_EQ(piece->render_state()->state()->str(), entity->render_state()->state()->str());
    EXPECT_NEAR(piece->position()->x(), entity->position()->x(), 1e-4);
    EXPECT_NEAR(piece->position()->y(), entity->position()->y(), 1e-4);
    EXPECT_NEAR(piece->position()->z(), entity->position()->z(), 1e-4);
  }
}

TEST_F(FurnitureTests, GoesThroughItsStates) {
  const Placed slow{"dance-floor", Vector3{0, 0, 0}}, fast{.piece = "dance-floor", .at = Vector3{3, 0, 0}, .speed = 10};
  auto& room = Furnish({slow, fast});
  // Steps the loop by 0.02 seconds until the state's name has changed the given number of times,
  // and returns the names seen, beginning with the current one. Two states in a row with the same
  // name would count as one.
  const auto order = [&](const Placed& placed, int changes) {
    std::string names = Find(room, placed)->State()->Name;
    for (std::string last = names; changes > 0;) {
      frames.Run(1, 0.02);
      const auto& name = Find(room, placed)->State()->Name;
      if (name == last) continue;
      names += ' ' + (last = name);
      --changes;
    }
    return names;
  };
  const double begin = frames.loop.Time().now;
  EXPECT_EQ(order(slow, 3), "default two three default");
  EXPECT_NEAR(frames.loop.Time().now - begin, 2, 0.1);  // a tenth longer than the art says
  // Waits for one change first, so that the time measured next begins at a change and not
  // somewhere within a state.
  order(fast, 1);
  const double from = frames.loop.Time().now;
  order(fast, 3);
  // Ten times the speed makes 2 seconds into 0.2.
  EXPECT_NEAR(frames.loop.Time().now - from, 0.2, 0.05);
}

TEST_F(FurnitureTests, ThrowsThingsAsFarAsNothingIsInTheWay) {
  const Placed thrower{.piece = "ball-thrower", .at = Vector3{4, 0, 2}, .speed = 2, .cadence = 10};
  auto& room = Furnish({thrower});
  // Asked anew each time, because balls come and go and old pointers may not last. Inactive ones
  // are included.
  auto findBalls = [&] {
    std::vector<Furniture*> balls;
    for (auto* piece : room.Entities().OfType<Furniture>()) {
      if (piece->IsProjectile()) balls.push_back(piece);
    }
    return balls;
  };
  // Runs 100 frames of 0.05 seconds, 5 in all. It begins at 9, farther than the thrower's own x of
  // 4, so any ball in flight lowers it.
  auto fly = [&] {  // the nearest place that one reaches
    float nearest = 9;
    for (int i = 0; i < 100; ++i) {
      frames.Run(1, 0.05);
      for (auto* ball : findBalls()) {
        const auto place = ball->Owner().Position() - room.Owner().Position();
        if (!ball->Owner().IsActive()) continue;
        EXPECT_NEAR(place.z, 2, 0.01);
        nearest = std::min(nearest, place.x);
      }
    }
    return nearest;
  };
  // With nothing in the way the balls cross the room to about x = 0.
  EXPECT_NEAR(fly(), 0, 0.3);
  EXPECT_GT(findBalls().size(), 0u);
  // Inactive balls count here as well, so this limits how many pieces exist and not just how many
  // fly.
  EXPECT_LE(findBalls().size(), 16u);
  EXPECT_EQ(findBalls().front()->CollisionId(), thrower.id);

  auto still = thrower;
  // A cadence of zero throws nothing, and the balls still around go with the change.
  still.cadence = 0;
  const Placed table{"coffee-table", Vector3{0, 0, 2}};
  Change(room, {still, table});
  EXPECT_TRUE(findBalls().empty());
  // The table is not named here and so stays where it is, in the row z = 2 along which the balls
  // fly.
  Change(room, {thrower});
  EXPECT_NEAR(fly(), 1, 0.3) << "right before the table";
}

// No piece of the art does that, so this one is made here.
TEST_F(FurnitureTests, GoesBackAndForthWhereItIsFree) {
  const Placed pouf{"pouf", Vector3{2, 0, 2}}, glider{.piece = "glider", .at = Vector3{2, 0, 1}, .speed = 4};
  // The pouf is furnished first because its descriptor is copied on the next line and has to be
  // known by then.
  auto& room = Furnish({pouf});
  auto descriptor = std::make_shared<FurnitureDescriptor>(*GetDescriptor<FurnitureDescriptor>("pouf"));
  descriptor->Id = "glider";
  descriptor->MovePattern = fbs::furniture::MovePattern::BackAndForth;
  // The room finds pieces by descriptor id, so this has to happen before the change that names
  // "glider".
  Module::Get<IDescriptors>().Remember(descriptor);
  const auto archive = NativeZipArchive((content.build / "content/legacy/furni/pouf.zip").string());
  // Loads the asset under the new id from the pouf's own description, ahead of the change, so that
  // the room need not look for a glider's files. The loader refers to local variables, which is
  // fine as Await returns after it has finished.
  const auto asset = Await([&] {
    return Module::Get<IAssetManager>().LoadAssetAsync<FurnitureAsset>("glider", [&]() -> Task<std::unique_ptr<Asset>> {
      co_return std::make_unique<FurnitureAsset>(descriptor, *archive.ReadAllText("*.plist"));
    });
  });
  Change(room, {glider});
  auto& piece = *Find(room, glider);
  float nearest = 9, farthest = 0;
  // Ten seconds in steps of 0.05, long enough to see both ends of its way.
  for (int i = 0; i < 200; ++i) {
    frames.Run(1, 0.05);
    const auto place = piece.Owner().Position() - room.Owner().Position();
    EXPECT_NEAR(place.z, 1, 0.01);
    nearest = std::min(nearest, place.x);
    farthest = std::max(farthest, place.x);
  }
  EXPECT_NEAR(nearest, 0, 0.2);
  EXPECT_NEAR(farthest, 4, 0.2);
  EXPECT_EQ(piece.OriginPosition() - room.Owner().Position(), (Vector3{2, 0, 1})) << "it is saved where it was put";
}

TEST_F(FurnitureTests, HasPicturesOfItsOwn) {
  Furnish({{"sofa", Vector3{1, 0, 2}}});  // brings the descriptor
  const auto sofa = GetDescriptor<FurnitureDescriptor>("sofa");
  auto& furniture = *FurnitureManager::Instance();
  // Nothing is made on request here: before LoadImageAsync has finished there is no picture to
  // get.
  EXPECT_FALSE(furniture.TryGetImage(*sofa));
  auto photograph = [&](IsoDirection direction) {
    const auto image = Await([&] { return furniture.LoadImageAsync(sofa, {.Direction = direction}); });
    // Once loaded, the same options must give the very same image without waiting.
    EXPECT_EQ(furniture.TryGetImage(*sofa, {.Direction = direction}), image);
    // The pixels are read from the current render target, so the picture is first drawn into a
    // texture that can be one.
    const auto copy = Engine::RenderTexture::Create(image->Texture()->Width(), image->Texture()->Height());
    device.Copy(image->Texture(), copy, Engine::Material("Sprite"));
    const Engine::TargetScope scope(copy);
    return device.ReadPixels();
  };
  const auto front = photograph(IsoDirection::FrontRight), mirrored = photograph(IsoDirection::FrontLeft);
  // The smallest corner starts at the full size, so that the first pixel with any alpha replaces
  // it.
  Vector2Int min{front.width, front.height}, max;
  size_t different = 0;
  for (int y = 0; y < front.height; ++y) {
    for (int x = 0; x < front.width; ++x) {
      const auto pixel = front.At(x, y);
      // Counts pixels that clearly differ between both directions; were the turn ignored, there
      // would be next to none.
      different += Difference(pixel, mirrored.At(x, y)) > 60;
      if (pixel.a == 0) continue;
      min = {std::min(min.x, x), std::min(min.y, y)};
      max = {std::max(max.x, x), std::max(max.y, y)};
    }
  }
  EXPECT_GT(different, front.pixels.size() / 20);
  EXPECT_GT(std::min(min.x, min.y), 5);  // all of it, and not much else
  EXPECT_LT(std::max(max.x, max.y), front.width - 5);
  // The longer side must fill over four fifths of the width: more than 204 of 256 pixels, for
  // example.
  EXPECT_GT(std::max(max.x - min.x, max.y - min.y), front.width * 4 / 5);
}

}  // namespace Vaziza::VirtualWorld
