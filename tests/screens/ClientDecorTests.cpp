/*
 * Drives the furniture picker of a world by taps and drags and compares two views of a placement:
 * the nodes in the room's scene, and the number the picker shows for an item. The fixture's
 * helpers read both, and wait until they have settled. The test saves one piece, leaves a second
 * one unsaved, and then enters the world again to see that the first alone remains. Its steps
 * build on one another, since the counts noted early are compared again at the end.
 */
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "l10n/strings/screens.h"
#include "screens/WorldVisits.h"
#include "screens/designer/UIFurnitureCell.h"
#include "scripting/WorldElements.h"
#include "scripting/WorldScene.h"

namespace Vaziza {

namespace {

using UI::UIFurnitureCell;

struct Decorating : Visits {
  void Come() {
    Enter("harbour");
    Until("the user in the world", [] { return Me() && Me()->IsOutfitLoaded(); });
  }
  void Leave() {
    Tap("_roomInfoButton");
    Tap("_leaveButton");
    TapText(Strings::yes);
    Until("the way out", [] { return !WorldRoom::Current(); });
  }
  // Looks only at direct children of the scene's root. A node without children adds nothing, and
  // outside of a room the count is 0.
  static int CountPieces() {  // that can be seen
    int count = 0;
    if (const auto* room = WorldRoom::Current()) {
      for (auto& node : room->Client().World().Active()->Root().Children()) {
        count += node->Name() == "Piece" && !node->Children().empty();
      }
    }
    return count;
  }
  // The cell's centre must lie within the screen, so one that is scrolled out is not found. An
  // empty id accepts whichever cell has an item.
  static Ref<UIFurnitureCell> CellOf(const std::string& id = "") {  // one that a finger reaches
    return std::static_pointer_cast<UIFurnitureCell>(Search(Screen::Root(), [&](auto& element) {
      auto* cell = dynamic_cast<UIFurnitureCell*>(&element);
      return cell && cell->Item() && (id.empty() || cell->Item()->DescriptorId() == id) &&
             Screen::Root()->WorldBound().Contains(cell->WorldBound().Center());
    }));
  }
  static std::string CountIn(const std::string& id) {  // as the picker says; empty: there is none
    const auto cell = CellOf(id);
    const auto count = cell ? std::dynamic_pointer_cast<Engine::TextElement>(cell->Q("_count")) : nullptr;
    return count ? count->Text() : "";
  }
  void Furnish() {
    Tap("furnish");
    Until("furniture", [] { return CellOf() != nullptr; });
  }
  void Place(const std::string& id) {  // pulls it up out of the list
    const int before = CountPieces();
    Until("a cell at rest", [&] { return CellOf(id) && CellOf(id)->WorldBound().width > 0; });
    const auto from = CellOf(id)->WorldBound().Center();
    // The second argument is a way, not a goal: from a cell at y 700 the finger moves by -240 and
    // ends at 460.
    Drag(from, {0, 460 - from.y});
    // The cell has to be within reach again too, because the test reads its count next.
    Until("the piece", [&] { return CountPieces() == before + 1 && CellOf(id); });
  }
};

}  // namespace

TEST_F(Decorating, WhatIsSavedStaysAndAllElseComesBack) {
  Start();
  LogIn();
  UntilHome();
  Come();
  Furnish();
  const auto id = CellOf()->Item()->DescriptorId();
  const auto all = CountIn(id);
  SavePicture("decor-picker");

  Place(id);
  const auto less = CountIn(id);
  EXPECT_NE(less, all);
  SavePicture("decor-placed");
  Tap("_rotateButton");
  Tap("_undoButton");
  // The first undo takes back the turn, this one the piece itself, so none is left.
  Tap("_undoButton");
  EXPECT_EQ(CountPieces(), 0);
  EXPECT_EQ(CountIn(id), all);
  Tap("_redoButton");
  Until("the piece again", [] { return CountPieces() == 1; });
  Tap("_saveButton");
  Until("the picker to go", [] { return !CellOf(); });
  EXPECT_EQ(CountPieces(), 1);

  Furnish();
  Place(id);
  window->Resize({844, 390});  // all of it goes on
  Until("the picker beside the square", [] {
    return CellOf() && Find("_furniturePicker")->WorldBound().x > 400;
  });
  EXPECT_FALSE(Find("_chatInput"));
  const auto interface = WorldRoom::Current()->Client().World().Part<Lua::WorldLayers>().hud;
  EXPECT_EQ(interface->PhysicalParent()->PhysicalChildren().back(), interface) << "words lie over it";
  SavePicture("decor-lying");
  Tap("_exitButton");
  TapText(Strings::leave_without_saving);
  Until("what was not saved to go", [] { return CountPieces() == 1 && Find("_chatInput"); });
  window->Resize({390, 844});
  Furnish();  // the list was hidden while it turned
  Tap("_exitButton");
  Leave();

  Come();
  Until("what was saved", [] { return CountPieces() == 1; });
  Furnish();
  // One piece stands saved, so the count is that from after the first placement, not the full one.
  EXPECT_EQ(CountIn(id), less);
  SavePicture("decor-again");
}

}  // namespace Vaziza
