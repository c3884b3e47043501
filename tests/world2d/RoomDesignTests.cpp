/*
 * Tests the editing of a room: which places a design offers for a piece, what it refuses, and how
 * changes are undone or survive those of others. Each test furnishes a room, opens a design on it
 * and looks pieces up by the ids of their placements. Places are found by Snap, FindPlace or
 * Replace and judged by Fits. The numbers rely on the room of the fixture, five by five tiles with
 * a wall at z = 5.
 */
#include "world2d/design/RoomDesign.h"

#include "engine/scene/Renderer.h"
#include "items/IDescriptors.h"
#include "net/Envelope.h"
#include "world2d/BackPlanes.h"
#include "world2d/RoomFixture.h"

namespace Vaziza::VirtualWorld {

namespace {

class RoomDesignTests : public RoomFixture {
 protected:
  std::unique_ptr<RoomDesign> Open(Room2D& room) {
    return Await([&] { return RoomDesign::OpenAsync(Engine::Handle(&room)); });
  }
  Furniture& Find(RoomDesign& design, const Placed& placed) {
    // Looks in the room of the design. The piece has to be there, as the result is dereferenced
    // without a check.
    return *design.Room().Entities().TryGet<Furniture>(placed.id);
  }
  static Vector3 PlaceOf(const RoomDesign& design, const Furniture& piece) { return *design.TransformOf(piece).Position; }
};

TEST_F(RoomDesignTests, AllRoomsOfTheTownCouldHaveBeenFurnishedLikeThat) {
  for (auto* name : {"arcade-midnight", "bath-day", "corner-cafe", "housewarming", "lemonade-beach", "sunday-in-bed"}) {
    auto design = Open(Enter(name));
    for (auto* piece : design->Room().Entities().OfType<Furniture>()) {
      const Vector3 at = PlaceOf(*design, *piece);
      // An empty transform changes nothing, so this asks whether the piece fits where it stands.
      EXPECT_TRUE(design->Fits(*piece, {})) << name << ": " << piece->Descriptor().Id << " at " << at.x << " " << at.z;
    }
  }
}

TEST_F(RoomDesignTests, PiecesSnapToWhereTheyFit) {
  const Placed table{.piece = "dining-table", .at = Vector3{1, 0, 1}}, stool{.piece = "bar-stool", .at = Vector3{4, 0, 4}};
  auto design = Open(Furnish({table, stool}));
  auto &board = Find(*design, table), &seat = Find(*design, stool);
  const Bounds top = board.WorldBounds();
  // Two things can be missing, the transform and the position in it. Both become an empty
  // optional, which equals no place and lets the comparison fail instead of crashing.
  const auto place = [](const auto& transform) { return transform ? transform->Position : std::nullopt; };

  // The pointer is at (3.7, 2.2) on the floor and the stool gets the corner of that tile, (3, 2).
  // The second vector points up here, and into the room for walls.
  const auto beside = design->Snap(seat, {{3.7f, 0, 2.2f}, {0, 1, 0}});
  EXPECT_EQ(place(beside), (Vector3{3, 0, 2}));
  EXPECT_TRUE(design->Fits(seat, *beside));
  const float height = top.Size().y;
  const auto above = design->Snap(seat, {{1.4f, height, 1.4f}, {0, 1, 0}});
  EXPECT_EQ(place(above), (Vector3{1, height, 1}));  // exactly on it
  EXPECT_TRUE(design->Fits(seat, *above));
  EXPECT_FALSE(design->Fits(seat, {.Position = Vector3{1, 0, 1}}));  // not in it
  // The floor ends at x = 5, so there is nothing to snap to.
  EXPECT_FALSE(design->Snap(seat, {{7, 0, 1}, {0, 1, 0}}));
  // Only the tile is given; the height of the table is found by the design.
  EXPECT_EQ(place(design->SnapTo(seat, {1, 1}, IsoDirection::FrontRight)), (Vector3{1, height, 1}));
}

TEST_F(RoomDesignTests, PanelsOfAWallStandInRows) {
  const Placed panel{.piece = "wall-brick", .at = Vector3{1, 0, 5}};
  auto design = Open(Furnish({panel}));
  auto& piece = Find(*design, panel);
  const float size = piece.State()->Bounds.y;
  // The pointer's height as a share of a panel's. It goes to the nearest row: 0.4 down to 0, 0.6
  // up to 1 and 1.1 down to 1.
  for (auto [finger, row] : {std::pair(0.2f, 0), {0.4f, 0}, {0.6f, 1}, {1.1f, 1}}) {
    const auto transform = design->Snap(piece, {{1.5f, finger * size, 5}, {0, 0, -1}});
    ASSERT_TRUE(transform);
    EXPECT_FLOAT_EQ(transform->Position->y, float(row) * size) << finger;
  }
}

TEST_F(RoomDesignTests, TheGridOfAWallLiesBehindWhatHangsThere) {
  const Placed panel{.piece = "wall-brick", .at = Vector3{1, 0, 5}}, picture{.piece = "pictures", .at = Vector3{2, 1, 5}};
  auto design = Open(Furnish({panel, picture}));
  // Lower orders are drawn first, so the panel has to be below that of the wall's grid and the
  // picture above it.
  auto orderOf = [&](const Placed& placed) { return Find(*design, placed).Parts().front().Renderer->SortOrder(); };
  frames.Run(2);
  EXPECT_LT(orderOf(panel), BackPlanes::WallOrder);
  EXPECT_GT(orderOf(picture), BackPlanes::WallOrder);
}

TEST_F(RoomDesignTests, ThereIsAPlaceForEachNewPiece) {
  const Placed table{.piece = "dining-table", .at = Vector3{1, 0, 1}}, stool{.piece = "bar-stool", .at = Vector3{4, 0, 4}},
      panel{.piece = "wall-brick", .at = Vector3{1, 0, 5}}, other{.piece = "wall-brick", .at = Vector3{2, 0, 5}};
  auto design = Open(Furnish({table, stool, panel, other}));
  auto& seat = Find(*design, stool);
  const Vector3 middle{2, 0, 2};
  const auto beside = design->FindPlace(seat, middle);
  ASSERT_TRUE(beside);
  EXPECT_EQ(beside->Position->y, 0) << "beside the table, not on it";
  EXPECT_LT(Length(*beside->Position - middle), 3);

  // The search begins where the first panel stands, right next to the other one, whose place must
  // not be offered.
  const auto free = design->FindPlace(Find(*design, panel), {1, 0, 5});
  ASSERT_TRUE(free);
  EXPECT_NE(free->Position, PlaceOf(*design, Find(*design, other)));
}

TEST_F(RoomDesignTests, WhereAWallIsCoveredItGetsAnotherColor) {
  const Placed brick{.piece = "wall-brick", .at = Vector3{1, 0, 5}}, next{.piece = "wall-brick", .at = Vector3{2, 0, 5}},
      plain{.piece = "wall-plum", .at = Vector3{4, 0, 5}}, stool{.piece = "bar-stool", .at = Vector3{4, 0, 4}};
  auto design = Open(Furnish({brick, next, plain, stool}));
  auto &old = Find(*design, brick), &piece = Find(*design, plain);
  // Both are copied before anything moves, since PlaceOf tells only the current place.
  const Vector3 place = PlaceOf(*design, old), before = PlaceOf(*design, piece);
  // A stool is no wall, so it cannot take the place of one.
  EXPECT_FALSE(design->Replace(Find(*design, stool), place));
  ASSERT_TRUE(design->Replace(piece, {1, 0, 5}));
  // The covered panel is switched off, not deleted, so that Undo can bring it back. Its neighbour
  // is not touched.
  EXPECT_FALSE(old.Owner().IsActive());
  EXPECT_TRUE(Find(*design, next).Owner().IsActive());
  EXPECT_EQ(PlaceOf(*design, piece), place);
  EXPECT_NE(place, before);
  design->Undo();  // both at once
  EXPECT_TRUE(old.Owner().IsActive());
  EXPECT_FALSE(design->CanUndo());
}

TEST_F(RoomDesignTests, FloorsAreLaidWhereOneSeesThem) {
  const Placed machine{.piece = "drinks-machine", .at = Vector3{1, 0, 1}}, carpet{.piece = "floor-carpet", .at = Vector3{4, 0, 4}};
  auto design = Open(Furnish({machine, carpet}));
  auto& piece = Find(*design, carpet);
  // Asks for the tile below the machine, where nobody would see the new carpet, so it has to go to
  // one nearby.
  ASSERT_TRUE(design->Replace(piece, {1.5f, 0, 1.5f}));
  const Vector3 place = PlaceOf(*design, piece);
  EXPECT_NE(place, Vector3(1, 0, 1)) << "below the machine";
  EXPECT_NE(place, Vector3(2, 0, 2)) << "behind it";
  EXPECT_LT(Length(place - Vector3{1, 0, 1}), 2);
}

TEST_F(RoomDesignTests, WhatHangsOnWallsIsSeen) {
  const Placed bookcase{.piece = "secret-bookcase", .at = Vector3{2, 0, 4}}, picture{.piece = "pictures", .at = Vector3{4, 1, 5}};
  auto design = Open(Furnish({bookcase, picture}));
  const auto place = design->FindPlace(Find(*design, picture), {3, 1.5f, 5});
  ASSERT_TRUE(place);
  const Vector3 at = *place->Position;
  // The bookcase hides this stretch of the wall at z = 5. Further along it, or on another wall,
  // the picture can be seen.
  EXPECT_FALSE(at.z == 5 && at.x > 0.5f && at.x < 4.5f) << "behind the bookcase, at " << at.x;
}

TEST_F(RoomDesignTests, RugsDontBeginOnRugsNorHideNewFloors) {
  const Placed rug{.piece = "rug", .at = Vector3{0, 0, 0}}, towel{.piece = "beach-towel", .at = Vector3{4, 0, 3}},
      carpet{.piece = "floor-carpet", .at = Vector3{5, 0, 4}};
  auto design = Open(Furnish({rug, towel, carpet}));
  const Vector3 middle{1.5f, 0, 1.5f};
  // The rug lies at the origin and covers three by three tiles. Positions are corners, so a piece
  // at x = 3 is beside it.
  const auto isOnRug = [](Vector3 place) { return place.x < 3 && place.z < 3; };
  const auto beside = design->FindPlace(Find(*design, towel), middle);
  ASSERT_TRUE(beside);
  EXPECT_FALSE(isOnRug(*beside->Position));
  EXPECT_LT(Length(*beside->Position - middle), 3);
  auto& piece = Find(*design, carpet);
  ASSERT_TRUE(design->Replace(piece, middle));
  EXPECT_FALSE(isOnRug(PlaceOf(*design, piece)));
}

TEST_F(RoomDesignTests, TeleportersLeadToTheDoorAtFirst) {
  const Placed door{.piece = "door", .at = Vector3{1, 0, 1}}, teleporter{.piece = "teleporter", .at = Vector3{4, 0, 4}};
  auto design = Open(Furnish({door, teleporter}));
  auto& piece = Find(*design, teleporter);
  design->GiveDestination(piece);
  ASSERT_TRUE(piece.Teleport());
  EXPECT_EQ(piece.Teleport()->EntityId, Find(*design, door).Id().ToString());
  // The destination given at first is no change of the user's, so it leaves nothing to save.
  EXPECT_FALSE(design->IsModified());
}

TEST_F(RoomDesignTests, WhatHasNoRoomForAnotherLookDoesNotTurn) {
  const Placed keys{.piece = "crocodile-keys", .at = Vector3{1, 0, 1}}, stool{.piece = "bar-stool", .at = Vector3{1, 0, 2}};
  auto design = Open(Furnish({keys, stool}));
  auto& piece = Find(*design, keys);
  // The stool at z = 2 is in the way of the sides that look different, so no turn is offered at
  // all.
  EXPECT_FALSE(design->NextSideOf(piece));  // from behind, for which there would be room, it looks the same
  EXPECT_FALSE(design->Rotate(piece));
  design->Remove(Find(*design, stool));
  std::set<IsoDirection> sides;
  for (int turn = 0; turn < 4; ++turn) {
    EXPECT_TRUE(design->Rotate(piece));
    sides.insert(piece.Direction());
  }
  // Four turns gave four different sides, so none was skipped or repeated.
  EXPECT_EQ(sides.size(), 4u);
}

TEST_F(RoomDesignTests, EachChangeCanBeTakenBack) {
  const Placed sofa{.piece = "armchair", .at = Vector3{1, 0, 1}};
  auto design = Open(Furnish({sofa}));
  auto& piece = Find(*design, sofa);
  Furniture* selected = nullptr;
  design->OnChanged = [&](Furniture* furniture) { selected = furniture; };
  const Vector3 first = PlaceOf(*design, piece), second{3, 0, 2};
  const auto direction = piece.Direction();

  // Three changes follow: a move, a turn and a removal. They are taken back below in reverse
  // order, and each Undo has to revert exactly one.
  design->Transform(piece, {.Position = second});
  EXPECT_TRUE(design->Rotate(piece));
  EXPECT_NE(piece.Direction(), direction);
  design->Remove(piece);
  EXPECT_FALSE(piece.Owner().IsActive());
  // Once a piece is removed, listeners are told that nothing is selected.
  EXPECT_EQ(selected, nullptr);
  EXPECT_TRUE(design->IsModified());
  design->Undo();
  EXPECT_TRUE(piece.Owner().IsActive());
  EXPECT_EQ(piece.DesignerState, FurnitureDesignerState::None);  // as if nothing had been
  design->Undo();
  EXPECT_EQ(piece.Direction(), direction);
  EXPECT_EQ(PlaceOf(*design, piece), second);
  design->Undo();
  EXPECT_EQ(PlaceOf(*design, piece), first);
  EXPECT_FALSE(design->IsModified());
  EXPECT_FALSE(design->CanUndo());
  // Redo brings back only the earliest change, the move, and selects the piece again.
  design->Redo();
  EXPECT_EQ(PlaceOf(*design, piece), second);
  EXPECT_EQ(selected, &piece);
}

TEST_F(RoomDesignTests, WhatOthersSaveMeanwhileIsThere) {
  Placed lamp{.piece = "lamp", .at = Vector3{0, 0, 0}}, chair{.piece = "armchair", .at = Vector3{2, 0, 0}},
      stool{.piece = "bar-stool", .at = Vector3{4, 0, 0}};
  const Placed dice{.piece = "dice", .at = Vector3{2, 0, 3}};
  auto design = Open(Furnish({lamp, chair, stool}));
  const Vector3 wanted{2, 0, 3}, theirs{4, 0, 3};
  // The user's own changes, not yet saved: the chair goes to (2, 3) and the lamp to (0, 1).
  design->Transform(Find(*design, chair), {.Position = wanted});
  design->Transform(Find(*design, lamp), {.Position = Vector3{0, 0, 1}});

  // Meanwhile others put chair and stool on one tile, take the lamp away and lay dice at (2, 3),
  // just where the user wants the chair.
  chair.at = stool.at = theirs;
  lamp.at.reset();
  int told = 0;  // once of those that were there, once of the dice
  design->OnOthersChanged = [&] { ++told; };
  Signal::Dispatch(ServerMessage<Room2D::ChangedEvent>{.Content = Tell(design->Room(), {lamp, chair, stool, dice})});
  ASSERT_TRUE(frames.RunUntil([&] { return told == 2; }, 10'000));
  EXPECT_EQ(PlaceOf(*design, Find(*design, stool)), theirs);
  EXPECT_EQ(PlaceOf(*design, Find(*design, dice)), dice.at);
  EXPECT_FALSE(design->Room().Entities().TryGet(lamp.id)) << "gone is gone";
  auto& moved = Find(*design, chair);
  // The chair keeps neither the place from the others nor exactly the user's, which the dice have.
  // It moves aside to a free one, less than two units off.
  EXPECT_TRUE(design->Fits(moved, {})) << "the dice came first";
  EXPECT_LT(Length(PlaceOf(*design, moved) - wanted), 2) << "what the user has changed is the user's";
  design->Undo();  // of the lamp
  design->Undo();
  // Undoing the change of a lamp that is gone must do no harm and still counts as a step.
  EXPECT_FALSE(design->IsModified());
}

}  // namespace

}  // namespace Vaziza::VirtualWorld
