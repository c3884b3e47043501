/*
 * Drives the wardrobe and the screens around it (looks, pets, hidden items, rewards) with taps,
 * keys, wheel and raw fingers, then compares the screen with the outfit and inventory behind it.
 * The first tests check plain helpers and need no window. The others share a fixture, and most of
 * them begin by logging in and opening the closet at its tops. From there they wait for a
 * condition wherever something loads, and run a fixed number of frames where they want to show
 * that nothing more happens or that a layout has settled.
 */
#include "avatar/CharacterInventoryItem.h"
#include "avatar/Pet.h"
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryCollectionsManager.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/OutfitManager.h"
#include "l10n/strings/screens.h"
#include "screens/ClientTest.h"
#include "screens/closet/PageGroup.h"
#include "screens/closet/Settings.h"
#include "screens/closet/UICloset.h"
#include "screens/closet/UIClosetStage.h"
#include "screens/closet/UIItemCell.h"
#include "screens/feed/create/UICreateLookPost.h"
#include "screens/feed/looks/UILookStage.h"
#include "screens/inventory/UICreateInventoryCollection.h"
#include "screens/inventory/UIInventoryCollections.h"
#include "screens/inventory/UIMyItemsRecycleConfirmation.h"
#include "screens/items/UIItemInfo.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/pets/UIClosetPetInventory.h"
#include "screens/pets/UIHatchIntro.h"
#include "screens/pets/UIPetInventoryItems.h"
#include "screens/pets/UIPetName.h"
#include "screens/profile/UIItemGrid.h"
#include "screens/safety/Settings.h"
#include "shop/Showcase.h"
#include "shop/TipSelectionMode.h"
#include "social/IUserManager.h"
#include "social/User.h"
#include "social/feed/Post.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "world/Room.h"

namespace Vaziza {

TEST(PageGroups, AreFoundByTheirIds) {
  using UI::PageGroup;
  // An empty id and an unknown one both fall back to the page with everything, so a bad id still
  // leads somewhere.
  for (auto& [id, page] : std::map<std::string, PageGroup>{{"pets", PageGroup::Pets},
                                                           {"hair-front", PageGroup::HairFront},
                                                           {"all", PageGroup::All},
                                                           {"", PageGroup::All},
                                                           {"no such page", PageGroup::All}}) {
    EXPECT_EQ(UI::ToPageGroup(id), page) << id;
  }
}

// Whoever is brought nearer never leaves an empty edge beside what is behind them.
TEST(ClosetStage, StaysBeforeItsBackground) {
  // All limits below are measured against the whole figure on a stage of 390 by 486, which must
  // itself pass through Within unchanged.
  const Vector2 size{390, 486};
  const auto whole = UI::StagePlacement::WholeFigure(size, 60);
  EXPECT_EQ(whole.Within(whole, size), whole);
  auto moved = whole.ZoomedAt({20, 30}, 2);
  moved.Feet += Vector2(900, -900);
  const auto within = moved.Within(whole, size);
  // At scale 2 the background is 780 by 972, and this is where its upper left corner lies. Pushed
  // 900 to the right it stops at x = 0. Pushed 900 up it stops at y = 486 - 972 = -486, with its
  // lower edge on that of the stage.
  const Vector2 corner = within.Feet - whole.Feet * 2;
  EXPECT_FLOAT_EQ(corner.x, 0);
  EXPECT_FLOAT_EQ(corner.y, -size.y);
  // Zooming out to a tenth ends at the scale of the whole figure, the smallest there is.
  EXPECT_EQ(whole.ZoomedAt({20, 30}, 0.1f).Within(whole, size).Scale, whole.Scale);
  // Asking for 4 * 1.5 = 6 must leave the feet where 4 had put them. For that, the scale has to be
  // cut back around the same point {20, 30}; around another point the figure would slide at the
  // limit.
  const auto nearest = whole.ZoomedAt({20, 30}, 4), tooNear = nearest.ZoomedAt({20, 30}, 1.5f);
  EXPECT_NEAR(Length(tooNear.Within(whole, size, {20, 30}).Feet - nearest.Feet), 0, 0.01f);
}

TEST(Names, AreCountedAsTheServersCount) {
  // Two characters are too few, while three blanks pass, so blanks count like letters.
  EXPECT_FALSE(UI::UICreateInventoryCollection::IsValidName("ab"));
  EXPECT_TRUE(UI::UICreateInventoryCollection::IsValidName("   "));
  EXPECT_TRUE(UI::UICreateInventoryCollection::IsValidName(std::string(30, 'a')));
  // Thirty is the most. The hedgehog is one code point but takes two UTF-16 units, so 29 letters
  // and a hedgehog are too long, though a count of code points would give 30.
  EXPECT_FALSE(UI::UICreateInventoryCollection::IsValidName(std::string(29, 'a') + "🦔"));
  EXPECT_FALSE(UI::UIPetName::IsValid(""));
  EXPECT_TRUE(UI::UIPetName::IsValid("🦔"));
}

TEST(CollectionFilter, SearchesOnlyNamesThatUsersGave) {
  const InventoryCollection hats{.Name = "Gala Hats"}, hidden{.Name = "Hidden", .Type = InventoryCollection::Kind::Hidden};
  EXPECT_TRUE((UI::InventoryCollectionFilter{.SearchQuery = "HATS"}).Shows(hats));
  EXPECT_FALSE((UI::InventoryCollectionFilter{.SearchQuery = "shoes"}).Shows(hats));
  // "shoes" is not in "Hidden" either, yet this collection stays, because the search passes over
  // kinds whose names no user chose. Only the flag in the next check removes it.
  EXPECT_TRUE((UI::InventoryCollectionFilter{.SearchQuery = "shoes"}).Shows(hidden));
  EXPECT_FALSE((UI::InventoryCollectionFilter{.ShowSpecialCollections = false}).Shows(hidden));
}

// Fixture for tests that run the client with a user logged in; it knows how to reach the tops and
// how to pick a cell there.
struct ClosetTest : ClientTest {
  // Finds a cell by its Checked state, which marks what is worn, and gives null if there is none.
  // Cells that reach down to 740 or further are passed over.
  static Ref<UI::UIItemCell> FindPiece(bool isWorn) {
    return std::dynamic_pointer_cast<UI::UIItemCell>(Search(Screen::Root(), [&](auto& element) {
      auto* cell = dynamic_cast<UI::UIItemCell*>(&element);
      return cell && cell->HasPseudoState(Engine::PseudoState::Checked) == isWorn && cell->WorldBound().Max().y < 740;
    }));
  }
  void LeaveTheEgg() {
    // The finder gives null while the button is missing or disabled, so the tap can only go to one
    // that works.
    Tap("the button, when nobody taps the egg any more", [] {
      const auto next = Find("_nextButton");
      return next && next->EnabledSelf() ? next : nullptr;
    });
  }
  // Ends with at least one cell that is not worn in view, so callers may use FindPiece(false) at
  // once. The room has to be loaded before the closet is asked for.
  void OpenTops(std::string who = "ada") {
    Start([] {
      // Both popups count as already shown, so they do not come up in the course of a test.
      Settings::ShownSafetyPopupInVw.Set(true);
      Settings::ShownUpgradedClosetPopup.Set(true);
    });
    LogIn(who, who);
    Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
    ScheduleCommand(OpenCloset{.PageId = "tops"});
    Until("clothes", [] { return FindPiece(false) != nullptr; });
  }
};

TEST_F(ClosetTest, NothingTriedOnIsLostUnlessTheUserWantsIt) {
  OpenTops();
  const auto before = User::Local()->Outfit->Clothing();
  auto piece = FindPiece(false)->Item();
  // Looks the closet up on each call instead of keeping it, so the answer does not depend on one
  // instance outlasting the turns of the window. Without a closet it is false.
  const auto wears = [&] {
    const auto closet = Find<UI::UICloset>();
    return closet && closet->Clothes()->Editor.IsWorn(*piece);
  };
  Tap("a top", [&] {
    const auto cell = FindPiece(false);
    // The cell found now need not be the one found above, so the piece is noted again from the
    // cell that gets the tap.
    if (cell) piece = cell->Item();
    return cell;
  });
  EXPECT_TRUE(wears());
  // Call this only while the piece is worn, since the result of the search is used without a check
  // for the end.
  const auto style = [&] {
    const auto& worn = Find<UI::UICloset>()->Clothes()->Editor.Current().Clothing();
    return std::ranges::find(worn, piece->Key(), &ClothingEntity::Key)->StyleIndex;
  };
  ASSERT_EQ(style(), 0u);
  // The change is made in the inventory, not in the editor, and the open editor has to follow it
  // from style 0 to 1.
  InventoryManager::Instance()->UpdateItemStyle(*piece->ToGameItem(1), 1);  // as on the item's own page
  EXPECT_EQ(style(), 1u);

  // Turning the window to landscape and back must not drop what is tried on; the frames give each
  // layout time to settle.
  window->Resize({844, 390});  // turned
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_TRUE(wears());
  window->Resize({390, 844});
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_TRUE(wears());

  // The first way back is cancelled and has to leave the piece on. The second one saves, and only
  // then does the closet close.
  Tap("_backButton");
  TapText(Strings::cancel);
  EXPECT_TRUE(wears());
  Tap("_backButton");
  TapText(Strings::save_changes);
  Until("the room again", [] { return !Find<UI::UICloset>(); });
  EXPECT_NE(User::Local()->Outfit->Clothing(), before);
  const auto worn = InventoryManager::Instance()->Find(piece->Key());
  EXPECT_TRUE(worn && worn->InUseCount() > 0);

  // Whoever takes it off finds it as it was, also after the next start.
  const auto takenOff = Async::Run([before]() -> Task<> {
    // The order matters: the old clothes are saved first, then the inventory is loaded afresh, so
    // what is compared below has gone through storage and not just stayed in memory.
    co_await Module::Get<OutfitManager>().SaveOutfitAsync(User::Local()->Outfit->WithClothing(before));
    ReloadInventory();
    co_await InventoryManager::Instance()->WhenLoaded();
  });
  Until("what there is", [&] { return takenOff->IsCompleted(); });
  const auto kept = InventoryManager::Instance()->Find<ClothingItem>(piece->Key());
  ASSERT_TRUE(kept);
  // The old object is still held in worn. A different one here proves that the reload took place,
  // which gives the check of the style its worth.
  EXPECT_NE(kept, worn);
  EXPECT_EQ(kept->InUseCount(), 0);
  EXPECT_EQ(kept->StyleIndex, 1u);
}

TEST_F(ClosetTest, WhoLeavesItForThePageBesideIsAskedToo) {
  OpenTops();
  // Nothing is tried on yet, so this closet closes without a question.
  Tap("_backButton");
  Until("the room", [] { return !Find<UI::UICloset>(); });
  // In this wide window the closet is opened from the profile, and leaving it has to lead back
  // there.
  window->Resize({1400, 840});
  for (int i = 0; i < 30; ++i) Frame();
  Tap("_profileButton");
  ScheduleCommand(OpenCloset{.PageId = "tops"});
  Tap("a top", [] { return FindPiece(false); });
  Tap("_backButton");
  // This text belongs to the question, so the tap also shows that the question was asked.
  TapText(Strings::leave_without_saving);
  Until("the profile", [] { return !Find<UI::UICloset>(); });
}

TEST_F(ClosetTest, WhoeverClosesTheWindowIsAskedOnce) {
  OpenTops();
  Tap("a top", [] { return FindPiece(false); });
  const auto isAsked = [] { return FindText(Strings::save_changes_prompt) != nullptr; };
  Tap("_backButton");
  Until("the question", isAsked);
  // The question was raised by the back button, so this request to close must neither end the
  // program nor put a second question on top.
  window->Close();  // instead of answering
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_TRUE(isAsked());
  // One Escape has to be enough. With two questions stacked, the text would still be found and the
  // wait below would not end.
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the closet again", [&] { return !isAsked() && FindPiece(true); });
  EXPECT_FALSE(window->Now().closing);
  window->Close();
  Until("the question, another time", isAsked);
  // This time the question itself came from closing the window, and asking to close once more
  // without an answer does close it.
  window->Close();
  Frame();
  EXPECT_TRUE(window->Now().closing);
  // Takes the request back, so the same window can be asked again below.
  window->Close(false);
  TapText(Strings::cancel);
  // The question has to be within reach even with this popup open and the window resized. The
  // popup is still open at the end, so answering did not depend on closing it.
  UI::UIErrorPopup::OpenLongConnection();  // over all else
  window->Resize({1200, 800});
  window->Close();
  TapText(Strings::leave_without_saving);
  Until("the end", [this] { return window->Now().closing; });
  EXPECT_TRUE(UI::UIErrorPopup::IsOpen());
}

TEST_F(ClosetTest, NobodyIsAskedAboutWhatIsBeingSaved) {
  OpenTops();
  Tap("a top", [] { return FindPiece(false); });
  // The relay is held up before the tap, so the save is surely still under way when the window is
  // told to close.
  relay.Stall(true);
  Tap("_saveButton");
  window->Close();
  for (int i = 0; i < 30; ++i) Frame();
  // No question appears, as the changes are already on their way. The window closes by itself once
  // the relay goes on.
  EXPECT_FALSE(FindText(Strings::save_changes_prompt));
  relay.Stall(false);
  Until("the end", [this] { return window->Now().closing; });
}

TEST_F(ClosetTest, TheWheelBringsThemNearerAndLeavesTheListAlone) {
  OpenTops();
  window->Resize({844, 390});
  for (int i = 0; i < 60; ++i) Frame();
  const auto piece = FindPiece(false);
  const float place = piece->WorldBound().y;
  // First the wheel turns over the stage, at x = 200, then over the list. The order counts, since
  // place is read only once, before either.
  for (const float x : {200.0f, piece->WorldBound().x}) {
    Engine::InputQueue::Current().Push(Engine::WheelInput{At({x, 200}), {0, -3}});
    for (int i = 0; i < 60; ++i) Frame();
    // One check covers both cases: the cell must stay where it was for x = 200 and must have moved
    // for the other.
    EXPECT_EQ(piece->WorldBound().y == place, x == 200) << x;
  }
}

TEST_F(ClosetTest, WhomOneDressesStaysBelowTheFingers) {
  OpenTops();
  auto& input = Engine::InputQueue::Current();
  const auto stage = Find<UI::UIClosetStage>();
  const auto tile = [&] { return stage->Q("_tile")->WorldBound(); };
  const auto run = [&](int frames) {
    while (frames-- > 0) Frame();
  };
  // Two fingers 100 apart are drawn to 200 apart, which enlarges the figure. The frames between
  // the steps let each one take effect by itself.
  input.FingerDown(0, At({145, 200}));
  input.FingerDown(1, At({245, 200}));
  run(2);
  input.FingerMove(1, At({345, 200}));
  run(2);
  const float width = tile().width;
  input.FingerUp(1, At({345, 200}));
  run(2);
  // Back at 100 apart, the pinch has to measure from this new distance. Measured from the old 200,
  // the figure would shrink to half as the finger lands.
  input.FingerDown(1, At({245, 200}));  // it grasps anew
  run(2);
  EXPECT_NEAR(tile().width, width, 1);
  input.FingerUp(1, At({245, 200}));
  input.FingerUp(0, At({145, 200}));
  run(30);

  const float x = tile().x;
  // Press, move and release arrive together, and the way must still count in full: from 200 to 170
  // shifts the tile by 30 to the left.
  input.FingerDown(0, At({200, 200}));  // all within one slow frame
  input.FingerMove(0, At({170, 200}));
  input.FingerUp(0, At({170, 200}));
  run(30);
  EXPECT_NEAR(tile().x, x - 30, 1);
}

TEST_F(ClosetTest, ALookIsDressedAlone) {
  // This test needs another user than the default, one to whom the offer for subscribers is shown.
  OpenTops("ben");
  // Colours of subscribers can be tried on, but others take no pictures in them.
  auto& editor = Find<UI::UICloset>()->Clothes()->Editor;
  // The editor belongs to the closet that is open now, so the reference is used only until that
  // closet is left.
  editor.SetColor(ClothingType::HairFront, -3);
  Tap("_cameraButton");
  Until("what subscribers have", [] { return FindText(Strings::subscription_store_banner_tagline) != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the closet again", [] { return !FindText(Strings::subscription_store_banner_tagline); });
  // Control and Z take the colour back. With nothing left to undo, the closet can be left without
  // a question.
  Engine::InputQueue::Current().Press(Engine::Key('z'), {.control = true});
  Until("the colour before", [&] { return !editor.CanUndo(); });
  Tap("_backButton");
  Until("the room", [] { return !Find<UI::UICloset>(); });
  const auto before = User::Local()->Outfit->Clothing();
  // From here on a look is dressed, not the user. What is chosen for it must show in its own
  // editor while the outfit of the user stays equal to before.
  ScheduleCommand(RouteToClosetCamera{});
  Tap("_outfitButton");
  TapText(Strings::closet_category_tops);
  Ref<ClothingItem> piece;
  Tap("a top", [&] {
    const auto cell = FindPiece(false);
    if (cell) piece = cell->Item();
    return cell;
  });
  TapText(Strings::done);
  Until("the look", [] { return !Find<UI::UICloset>(); });
  EXPECT_EQ(User::Local()->Outfit->Clothing(), before);
  // Opening the clothes of the look a second time shows that the choice was kept with the look
  // when the first closet closed.
  Tap("_outfitButton");
  Until("the clothes of the look", [] { return FindPiece(true) != nullptr; });
  EXPECT_TRUE(Find<UI::UICloset>()->Clothes()->Editor.IsWorn(*piece));
}

TEST_F(ClosetTest, ALookIsAsNearAsItWasForWhoeverLeavesItsCoverAlone) {
  OpenTops();
  const auto post = std::make_shared<MediaPost>("", PostType::Look, "");
  ScheduleCommand(OpenFullscreen{.View = UI::UICreateLookPost::Instantiate({.EditedPost = post})});
  Tap("_nextButton");
  Tap("_editCoverLabel");
  // Reads the stage that is there at the moment of the call, where 1 is the scale of a cover left
  // alone.
  const auto nearness = [] { return Find<UI::UILookStage>()->Nearness().Scale; };
  Engine::InputQueue::Current().Push(Engine::WheelInput{At({195, 350}), {0, 3}});
  Until("them nearer", [&] { return nearness() > 1; });
  // Going back drops the zoom that was just made, so the scale returns from above 1 to exactly 1.
  Tap("_backButton");
  EXPECT_EQ(nearness(), 1);
}

TEST_F(ClosetTest, TheEmotesOfALookCanBeDraggedDownOnceTheWindowIsUpright) {
  OpenTops();
  const auto post = std::make_shared<MediaPost>("", PostType::Look, "");
  // The drawer is opened while the window lies on its side, because the drag has to work in a
  // layout that the drawer was not opened in.
  window->Resize({844, 390});
  ScheduleCommand(OpenFullscreen{.View = UI::UICreateLookPost::Instantiate({.EditedPost = post})});
  Tap("_emoteButton");
  const auto drawer = [] { return Find<UI::UICreateLookPost>()->Q("_drawer"); };
  Until("the emotes", [&] { return drawer()->IsDisplayed(); });
  window->Resize({390, 844});
  for (int i = 0; i < 30; ++i) Frame();
  ASSERT_TRUE(drawer()->IsDisplayed());
  // Grasps the drawer 12 below its upper edge and pulls it down by 300.
  Drag({195, drawer()->WorldBound().y + 12}, {0, 300});
  Until("the look alone", [&] { return !drawer()->IsDisplayed(); });

  // Whoever goes back with a finger on them is rid of them, too.
  Tap("_emoteButton");
  Until("the emotes again", [&] { return drawer()->IsDisplayed(); });
  auto& input = Engine::InputQueue::Current();
  const Vector2 handle{195, drawer()->WorldBound().y + 12};
  const auto move = [&](float way) {
    input.FingerMove(0, At(handle + Vector2{0, way}));
    Frame();
  };
  input.FingerDown(0, At(handle));
  // Ten steps of one frame each, from 0 to 90, so the drag is well under way when Escape arrives.
  for (int way = 0; way < 100; way += 10) move(float(way));
  input.Press(Engine::Key::Escape);
  // The finger goes on from 100 to 140 after Escape, and these late moves must not bring the
  // drawer back.
  for (int way = 100; way < 150; way += 10) move(float(way));
  EXPECT_FALSE(drawer()->IsDisplayed());
  input.FingerUp(0, At(handle + Vector2{0, 150}));
}

TEST_F(ClosetTest, WhatADayBeginsWithLiesThereAsWorn) {
  OpenTops();
  Tap("_backButton");
  Until("the room", [] { return !Find<UI::UICloset>(); });
  ScheduleCommand(OpenClosetForOOTD{});
  Until("the clothes of the day", [] { return FindPiece(false) != nullptr; });
  const auto wardrobe = Find<UI::UICloset>()->Clothes();
  const auto offered = wardrobe->Clothing();
  // Each worn piece that has to be owned must also be in the list on offer, compared by key.
  // Otherwise the user could not find it there to take it off.
  for (auto& piece : wardrobe->Editor.WornItems()) {
    if (!piece->Descriptor()->RequiresOwnership) continue;  // the body, and what belongs to it
    EXPECT_TRUE(std::ranges::any_of(offered, [&](auto& each) { return each->Key() == piece->Key(); })) << piece->DescriptorId();
  }
}

TEST_F(ClosetTest, WhoHasJustHatchedWaitsThere) {
  OpenTops();
  const auto countPets = [] { return InventoryManager::Instance()->ItemsOf<PetItem>().size(); };
  const size_t before = countPets();
  Async::Run([]() -> Task<> {
    // The egg is made from its descriptor alone, so the test does not need one in the inventory.
    auto egg = GameItem::Of(co_await LoadDescriptor<ItemDescriptor>("egg-cat"), {});
    ShowItemInfo({.Mode = ItemInfoMode::Browse, .Item = std::move(egg)});
  });
  Tap("_hatchButton");
  TapText(Strings::hatch_now);
  for (int tap = 0; tap < 3; ++tap) Tap("the egg", [] { return Find<UI::UIHatchIntro>(); });
  LeaveTheEgg();
  Tap("_later");
  TapText(Strings::name_later);
  // Putting off the name must not put off the pet: the inventory has to hold exactly one more than
  // before.
  Until("one more", [&] { return countPets() == before + 1; });
  Until("the closet", [] { return !Find<UI::UIPetName>() && Find<UI::UICloset>(); });
}

TEST_F(ClosetTest, AnEggHatchesWhereItWasWon) {
  // Logs in without OpenTops, so that no closet is open and the egg has to hatch over the home.
  Start();
  LogIn();
  window->Resize({1200, 800});
  Until("the home", [] { return Screen::IsLandscape() && Find("_chatInput"); });
  Async::Run([]() -> Task<> {
    auto egg = GameItem::Of(co_await LoadDescriptor<ItemDescriptor>("egg-cat"), {});
    ScheduleCommand(OpenRewardPopup{.Rewards = {std::move(egg)}});
  });
  Until("its card", [] {
    const auto hatch = Find("_hatchButton");
    const bool isOpen = Find<UI::UIItemInfo>() != nullptr;
    if (hatch && !isOpen) hatch->SendEvent(*PressEvent::GetPooled());  // nothing until the reward has come to rest
    return isOpen;
  });
  Tap("_hatchButton");
  TapText(Strings::hatch_now);
  Until("the egg", [] { return Find<UI::UIHatchIntro>() != nullptr; });
  // This press must not leave the egg at a wrong size; its scale has to come to exactly 1
  // afterwards.
  Find<UI::UIHatchIntro>()->SendEvent(*PressEvent::GetPooled());  // while it still grows
  Until("it is as large as ever", [] {
    const auto egg = Find("_imageContainer");
    return egg && egg->ResolvedStyle().Transform().scale.value.x == 1;
  });
  // One press has already been sent, so two taps make up the three that the test above gives.
  for (int tap = 0; tap < 2; ++tap) Tap("the egg", [] { return Find<UI::UIHatchIntro>(); });
  LeaveTheEgg();
  Tap("_later");
}

// On a slow machine both clicks of a double click come before what the first one opens.
TEST_F(ClosetTest, ADoubleClickOpensOnePage) {
  OpenTops();
  // Walks all elements on screen and adds one for each that fits, so a second page hidden behind
  // the first is counted as well.
  const auto count = [](auto isOne) {
    int found = 0;
    Screen::Root()->ForEachInHierarchy([&](Engine::VisualElement& element) { found += isOne(element); });
    return found;
  };
  const auto clothes = InventoryManager::Instance()->ItemsOf<ClothingItem>();
  // The piece has to be recyclable, since the same one is used for the recycling question below.
  const auto piece = std::ranges::find_if(clothes, [](auto& each) { return each->IsRecyclable(); });
  ASSERT_NE(piece, clothes.end());
  const Ref<const GameItem> item = (*piece)->ToGameItem(1);
  const auto isPage = [](auto& element) { return dynamic_cast<UI::UIItemInfo*>(&element) != nullptr; };
  // All five calls come without a frame between them, before any page could be there to stop the
  // later ones.
  for (int click = 0; click < 5; ++click) ShowItemInfo({.Mode = ItemInfoMode::Browse, .Item = item});
  Until("its page", [&] { return count(isPage) > 0; });
  // Waiting goes on after the first page has appeared, as a second one might come later.
  for (int frame = 0; frame < 30; ++frame) Frame();
  EXPECT_EQ(count(isPage), 1);
  const auto isQuestion = [](auto& element) { return dynamic_cast<UI::UIMyItemsRecycleConfirmation*>(&element) != nullptr; };
  for (int click = 0; click < 2; ++click) ScheduleCommand(ConfirmRecycling{.Items = {item}});
  Until("a question", [&] { return count(isQuestion) > 0; });
  for (int frame = 0; frame < 5; ++frame) Frame();
  EXPECT_EQ(count(isQuestion), 1);

  // So do they where the servers are asked first.
  const std::pair<AppCommand, std::string_view> asked[] = {
      {RouteToItemDeepLink{.ItemId = "trunk-tickets"}, "UIBlindboxSpinItemInfo"},
      {RouteToTipSelection{.Mode = TipSelectionMode::Inbox, .Receiver = User::Local()}, "UITipSelection"},
      {OpenGachaPopup{.GachaId = "tiger-library"}, "UIGacha"}};
  for (auto& [command, page] : asked) {
    // Pages are compared by the name of their class, which lets one loop serve three unrelated
    // types.
    const auto isOne = [&](auto& element) { return element.Class().Name() == page; };
    for (int click = 0; click < 5; ++click) ScheduleCommand(command);
    Until(page, [&] { return count(isOne) > 0; });
    for (int frame = 0; frame < 30; ++frame) Frame();
    EXPECT_EQ(count(isOne), 1) << page;
  }
}

TEST_F(ClosetTest, WhoThinksBetterOfHidingSomethingCanHideItAllTheSame) {
  StartAtHome();
  ScheduleCommand(OpenMyItems());
  TapText(Strings::organise);
  Ref<const Item> item;
  Tap("a thing", [&] {
    const auto card = Search(Screen::Root(), [](auto& element) {
      const Rect area = element.WorldBound();
      // Takes only cards that lie wholly within the width of 390 and between 110 and 600 in
      // height, so the tap lands on the card itself.
      const bool isInReach = area.x >= 0 && area.Max().x <= 390 && area.y > 110 && area.Max().y < 600;
      return isInReach && dynamic_cast<UI::UIItemCardRecyclable*>(&element);
    });
    if (card) item = std::dynamic_pointer_cast<UI::UIItemCardRecyclable>(card)->Item();
    return card;
  });
  Tap("_hide");
  TapText(Strings::cancel);
  // Cancelling has to enable the button again; until then the finder gives null.
  Tap("its button, which works again", [] {
    const auto hide = Find("_hide");
    return hide && hide->EnabledInHierarchy() ? hide : nullptr;
  });
  TapText(Strings::hide_item);
  Until("nothing of it", [&] { return item->IsHidden; });
}

TEST_F(ClosetTest, TwinsAreToldApart) {
  OpenTops();
  const auto closet = Find<UI::UICloset>();
  auto dragons = InventoryManager::Instance()->ItemsOf<PetItem>();
  // Leaves the two dragons, which share a descriptor, so only their own keys can tell them apart.
  std::erase_if(dragons, [](auto& pet) { return pet->DescriptorId() != "dragon"; });
  ASSERT_EQ(dragons.size(), 2u);
  const auto moved = Async::Run([dragons]() -> Task<> {
    auto& collections = Module::Get<InventoryCollectionsManager>();
    co_await collections.SetItemsHidden({dragons[0]->ToGameItem(1)}, true);
    EXPECT_FALSE(dragons[1]->IsHidden);
    const auto hidden = co_await collections.GetInventoryCollectionDetailsAsync(
        std::make_shared<InventoryCollection>(InventoryCollection{.Type = InventoryCollection::Kind::Hidden}));
    EXPECT_EQ(hidden->Items.size(), 1u);
    // Shows the item again by way of what the collection returned. That this frees dragons[0]
    // proves that the right twin was listed.
    for (auto& item : hidden->Items) co_await collections.SetItemsHidden({item->ToGameItem(1)}, false);
    EXPECT_FALSE(dragons[0]->IsHidden);
    for (auto& dragon : dragons) co_await ChangeShowcaseAsync(dragon->ToGameItem(1), true);
  });
  Until("what is hidden and shown", [&] { return moved->IsCompleted(); });
  ScheduleCommand(OpenFullscreen{.View = UI::UIItemGrid::Showcase(User::Local())});
  for (auto& dragon : dragons) Until("each of them", [&] { return FindText(dragon->Info->DisplayName()) != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);

  // Whoever is in a closet dresses them there.
  Until("the closet", [&] { return Find<UI::UICloset>() == closet; });
  // The same closet must stay open and take the dragon in; the check below compares the instance
  // itself, not just its type.
  ShowItemInfo({.Mode = ItemInfoMode::Closet, .Item = dragons[0]->ToGameItem(1)});
  Tap("_editLookButton");
  Until("what it can wear", [] { return Find<UI::UIClosetPetInventory>() != nullptr; });
  EXPECT_EQ(Find<UI::UICloset>(), closet);

  // Whoever has only looked is asked nothing.
  EXPECT_TRUE(closet->Clothes()->Editor.IsChanged());
  // The editor counts as changed by now, yet both steps back must lead to the room with no
  // question to answer.
  Tap("_labeledBackButton");
  Tap("_backButton");
  Until("the room", [] { return !Find<UI::UICloset>(); });
}

TEST_F(ClosetTest, PetsStayInWhatTheyWear) {
  OpenTops();
  auto& inventory = *InventoryManager::Instance();
  const auto pets = inventory.ItemsOf<PetItem>();
  const auto dragon = std::ranges::find(pets, "Marzipan", [](auto& pet) { return pet->Info->DisplayName(); });
  ASSERT_NE(dragon, pets.end());
  EXPECT_EQ((*dragon)->Info->Equipped.size(), 2u);
  // Parts of the body have no rarity and must not be offered as clothes.
  for (auto& piece : inventory.GetCharacterEligibleItems(**dragon)) {
    EXPECT_NE(piece->Rarity(), ItemRarity::None) << piece->DescriptorId() << " is a part of it";
  }
  // The servers tell again who walks along.
  const auto saved = Async::Run([pet = (*dragon)->ToEntity()]() -> Task<> {
    // The outfit is saved before the profile is fetched, so the pet read below is the one from the
    // answer, and it must still wear both pieces.
    co_await Module::Get<OutfitManager>().SaveOutfitAsync(User::Local()->Outfit->WithPet(pet));
    co_await Module::Get<IUserManager>().GetUserProfileAsync(User::Local()->Id);
  });
  Until("the profile", [&] { return saved->IsCompleted(); });
  const auto& pet = User::Local()->Outfit->Pet();
  ASSERT_TRUE(pet);
  EXPECT_EQ(pet->Info->Equipped.size(), 2u);

  using Won = ItemInfoConfiguration::GachaItemInfo;
  for (const int found : {0, 1}) {  // a secret would be none if one saw what it wears
    ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = (*dragon)->ToGameItem(1), .Details = Won{Won::BonusType::SecretReward, found, 1}});
    Until("its page", [] { return Find<UI::UIItemInfo>() && Find("_rarityLabel"); });
    // With 0 found the page must keep quiet about what the pet wears; with 1 found it lists it.
    EXPECT_EQ(Find<UI::UIPetInventoryItems>() != nullptr, found == 1);
    // Removes the page by hand, or the next round would find this one and check it instead of its
    // own.
    Find<UI::UIItemInfo>()->RemoveFromHierarchy();
  }
}

}  // namespace Vaziza
