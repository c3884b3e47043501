/*
 * Checks the rules of dressing: which pieces push out others, what fills the gaps, how the outfit
 * editor undoes and compares, and how lists of clothes are filtered. The fixture loads a real
 * DescriptorManager beside a plain list that serves as the inventory, and registers ten pieces of
 * each kind. Wear turns a line of ids into an outfit and Names turns it back, so most checks
 * compare short texts. The order in such a text is the order of the layers, from back to front.
 */
#include "avatar/OutfitUtils.h"
#include "avatar/Pet.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/DescriptorManager.h"
#include "items/IInventoryManager.h"
#include "items/MyItemsFilter.h"
#include "items/OutfitEditor.h"
#include "items/ClothingPaletteMap.h"
#include "shop/ShopSignals.h"
#include "social/User.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

namespace {

struct OwnedClothing final : ModuleOf<OwnedClothing, IInventoryManager> {
  // Hands out a copy of the list, so a caller's list does not change when a test adds more items
  // later.
  Ref<const ItemList> Items() const override { return std::make_shared<ItemList>(items); }
  Ref<Item> Find(const ItemKey& key) const override {
    const auto found = std::ranges::find(items, key, [](auto& item) { return item->Key(); });
    return found == items.end() ? nullptr : *found;
  }
  ItemList items;
};

// Pieces are named after their type and a number: "hat3". Hair has more behind the head.
class Dressing : public testing::Test {
 protected:
  Dressing() {
    using enum ClothingType;
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<DescriptorManager>());
    all.push_back(std::make_unique<OwnedClothing>());
    modules = ModuleLoader({}, std::move(all));
    // The modules must be loaded before the descriptors can be handed to IDescriptors below.
    Wait(Async::Run([&](Ref<AsyncContext> context) { return modules.LoadModulesAsync(context); }));
    const std::map<std::string, ClothingType> types = {{"body", Body}, {"hair", HairFront}, {"back", HairBack},
                                                       {"hat", Hat}, {"shirt", Shirt}, {"jacket", Jacket},
                                                       {"pants", Pants}, {"dress", Dress}};
    IDescriptors::List descriptors;
    for (auto& [name, type] : types) {
      for (int i = 0; i < 10; ++i) {
        // The local descriptor is copied because its link to the other half of the hair is still
        // to be set.
        auto piece = std::make_shared<ClothingDescriptor>(*ClothingDescriptor::MakeLocal(fmt::format("{}{}", name, i),
                                                                                        "", type));
        if (type == HairFront) piece->LinkedId = fmt::format("back{}", i);
        if (type == HairBack) piece->LinkedId = fmt::format("hair{}", i);  // they name each other
        descriptors.push_back(piece);
      }
    }
    Module::Get<IDescriptors>().Update(descriptors);
  }
  ~Dressing() override {
    // The local user outlives a single test, so it is cleared here. The modules are unloaded while
    // the frames that drive the unloading still exist.
    User::SetLocal(nullptr);
    Wait(Async::Run([&] { return modules.UnloadModulesAsync(); }));
  }
  void Wait(const Ref<AsyncContext>& context) {
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  // Gives all pieces the same color and does not check the ids, so outfits with unknown pieces can
  // be made, too.
  static Outfit Wear(std::string_view ids, ColorId color = 0) {
    std::vector<ClothingEntity> pieces;
    for (auto id : Split(ids, ' ')) pieces.push_back({.DescriptorId = std::string(id), .ColorId = color});
    return Outfit(std::move(pieces));
  }
  static std::string Names(const std::optional<Outfit>& outfit) {
    if (!outfit) return "none";
    std::string names;
    for (auto& piece : outfit->Clothing()) {
      if (!names.empty()) names += ' ';
      names += piece.DescriptorId;
      // Color 0 is left out, which keeps most texts short. A color that was not chosen shows up as
      // "/-1".
      if (piece.ColorId != 0) names += fmt::format("/{}", piece.ColorId.Raw);
    }
    return names;
  }
  static void Own(std::string_view ids) {
    for (auto id : Split(ids, ' ')) {
      OwnedClothing::Instance()->items.push_back(std::make_shared<ClothingItem>(FindDescriptor<ClothingDescriptor>(id)));
    }
  }

  // Declared before the modules and therefore destroyed after them.
  AsyncFrames frames;
  ModuleLoader modules;
};

}  // namespace

TEST_F(Dressing, PiecesWithoutAnIdHaveNoDescriptors) {
  bool isRefused = false;
  Wait(Async::Run([&]() -> Task<> {
    // The exception comes out of co_await, so it is caught inside the coroutine, and the flag
    // carries the result outside.
    try {
      co_await LoadWithLinked("");
    } catch (const std::exception&) {
      isRefused = true;
    }
  }));
  EXPECT_TRUE(isRefused);
}

TEST_F(Dressing, NobodyIsWithoutABody) {
  const std::pair<Ref<const Outfit>, std::string> outfits[] = {
      {nullptr, "body-flesh"}, {std::make_shared<Outfit>(), "body-flesh"}, {std::make_shared<Outfit>(Wear("hat1")), "hat1"}};
  // A missing outfit and an empty one get the default body. An outfit with any piece, even just a
  // hat, stays as it is.
  for (auto& [outfit, seen] : outfits) EXPECT_EQ(Names(OutfitWithBody(outfit)), seen);
}

TEST_F(Dressing, NewPiecesReplaceWhatIsInTheirWay) {
  Own("hat1 pants4 shirt5");
  // Each case is what is worn, what is added and the result. New pieces go to the front.
  const std::tuple<std::string, std::string, std::string> cases[] = {
      {"body0 shirt1 pants1", "jacket2", "body0 pants1 jacket2"},
      {"body0 shirt1 pants1", "dress2", "body0 dress2"},
      {"body0 dress1 hat1", "shirt2", "body0 pants4 hat1 shirt2"},
      {"body0 dress1 hat1", "pants2", "body0 shirt5 hat1 pants2"},
      {"hat1 hat2 shirt1", "hat1", "hat2 shirt1 hat1"},
      {"hat0 hat1 hat2 hat3 hat4 hat5 hat6 hat7", "hat8", "hat1 hat2 hat3 hat4 hat5 hat6 hat7 hat8"},
      {"body0 hair1 back1", "hair2", "body0 hair2 back2"},
      {"body0 unknown", "hat1", "body0 hat1"},
      {"body0", "unknown", "none"}};
  // A jacket takes the shirt's place and a dress that of shirt and pants. When a shirt replaces
  // the dress, the owned pants4 fill the gap where the dress was. A hat that is already worn moves
  // to the front, and a ninth hat pushes out the first, hat0. New hair brings its own back. Worn
  // pieces without a descriptor are dropped, but adding one gives no outfit at all.
  for (auto& [worn, added, expected] : cases) {
    EXPECT_EQ(Names(TryEquipItem(Wear(worn), Wear(added).Clothing()[0])), expected) << worn << " + " << added;
  }
  const auto dress = Wear("dress1", 7), shirt = Wear("shirt2");
  // The pants that fill the gap take over the dress's color 7, while the shirt keeps its own. With
  // the last argument set nothing is filled in.
  EXPECT_EQ(Names(TryEquipItem(dress, shirt.Clothing()[0])), "pants4/7 shirt2");
  EXPECT_EQ(Names(TryEquipItem(dress, shirt.Clothing()[0], true)), "shirt2");

  const auto worn = Wear("hair1 back1 hat1 shirt1");
  EXPECT_EQ(Names(TryUnequipItem(worn, worn.Clothing()[2])), "hair1 back1 shirt1");
  // Taking off the only shirt would leave the upper body bare, so there is no result. The hat
  // above can simply go.
  EXPECT_EQ(Names(TryUnequipItem(worn, worn.Clothing()[3])), "none");
  // With the last argument set, the linked back goes together with the front hair.
  EXPECT_EQ(Names(TryUnequipItem(worn, worn.Clothing()[0], true)), "hat1 shirt1");
  // The hair lands directly after the hat, which means in front of it. Without a piece to refer
  // to, it goes to the very front. The back hair stays where it was in both cases.
  EXPECT_EQ(Names(TryPlaceItemInFrontOfItem(worn, worn.Clothing()[0], &worn.Clothing()[2])), "back1 hat1 hair1 shirt1");
  EXPECT_EQ(Names(TryPlaceItemInFrontOfItem(worn, worn.Clothing()[0], nullptr)), "back1 hat1 shirt1 hair1");
}

TEST_F(Dressing, WhatOneTriesOnOrBuysHasItsOwnColorUnlessItIsHair) {
  const auto worn = Wear("body0 dress1 back1 hair1", 3);
  const auto tryOn = [&](std::string_view id) {
    return Names(TryEquipItem(worn, *GameItem::Of(FindDescriptor<ClothingDescriptor>(id), {})));
  };
  // The new dress arrives without a chosen color, although everything worn has color 3. New hair
  // takes over the color of the old, on both its halves.
  EXPECT_EQ(tryOn("dress2"), "body0/3 back1/3 hair1/3 dress2/-1");
  EXPECT_EQ(tryOn("hair2"), "body0/3 dress1/3 hair2/3 back2/3");
}

TEST_F(Dressing, SomebodyElsesOutfitIsWornAsFarAsOneHasIt) {
  auto user = std::make_shared<User>("1", "ada");
  User::SetLocal(user);
  Own("pants1 hat2 shirt9");
  const auto chosen = Wear("body3 shirt1 pants1 hat1 hat2");
  user->Outfit = std::make_shared<const Outfit>(Wear("body0 shirt4 pants4 hat4"));
  // The body is taken over without being owned. Of the rest, only pants1 and hat2 are owned, so
  // shirt1 and hat1 are replaced by the user's current shirt4 and hat4.
  EXPECT_EQ(Names(EquipOutfit(chosen)), "body3 shirt4 pants1 hat4 hat2");
  user->Outfit = std::make_shared<const Outfit>(Wear("body0 dress1"));
  // The dress stays because the chosen shirt is not owned, and so the owned pants1 have no place.
  // There is no current hat to stand in for hat1, so it is left out.
  EXPECT_EQ(Names(EquipOutfit(chosen)), "body3 hat2 dress1");
  user->Outfit = nullptr;
  // With nothing worn to fall back on, the owned shirt9 fills the gap, without a chosen color.
  EXPECT_EQ(Names(EquipOutfit(chosen)), "body3 pants1 hat2 shirt9/-1");
}

TEST_F(Dressing, LayersMoveWhateverTheirColors) {
  Own("hat1 hair1 shirt1");
  OutfitEditor editor;
  editor.Begin(Wear("body0 back1 hair1 shirt1 hat1", 3));
  // The keys hold no color, yet they have to find pieces worn in color 3.
  const auto key = [](std::string id) { return ItemKey{.Id = std::move(id), .Type = ItemType::Clothing}; };
  const auto hat = key("hat1"), shirt = key("shirt1"), hair = key("hair1"), unknown = key("hat2");
  EXPECT_TRUE(editor.PlaceLayer(hat, &hair));
  EXPECT_EQ(Names(editor.Current()), "body0/3 back1/3 hair1/3 hat1/3 shirt1/3");
  EXPECT_TRUE(editor.PlaceLayer(hat, nullptr, true));  // behind everything but the body
  EXPECT_EQ(Names(editor.Current()), "body0/3 hat1/3 back1/3 hair1/3 shirt1/3");
  // Both the moved piece and the one it refers to have to be worn; otherwise nothing happens and
  // the answer is false.
  EXPECT_FALSE(editor.PlaceLayer(hat, &unknown));
  EXPECT_FALSE(editor.PlaceLayer(unknown, &shirt));
  EXPECT_TRUE(editor.HasStep(OutfitEditor::Step::Layers));
  // Two moves of the same hat count as one step, so a single undo leads back to the outfit given
  // to Begin.
  editor.Undo();  // one drag
  EXPECT_EQ(Names(editor.Current()), "body0/3 back1/3 hair1/3 shirt1/3 hat1/3");
  EXPECT_FALSE(editor.IsChanged());
}

TEST_F(Dressing, ChangedIsWhatDiffersFromTheSavedOutfit) {
  Own("hat1 shirt1");
  OutfitEditor editor;
  editor.Begin(Wear("body0 shirt1 unknown"));
  int changes = 0;
  const auto counting = editor.Changed.Add([&] { ++changes; });
  const ClothingItem hat(FindDescriptor<ClothingDescriptor>("hat1")), shirt(FindDescriptor<ClothingDescriptor>("shirt1"));
  EXPECT_TRUE(editor.Toggle(hat));
  EXPECT_TRUE(editor.IsWorn(hat));
  EXPECT_EQ(editor.Current().Clothing().back().ColorId, ColorId::NotChosen);  // it looks as it did in the shop
  EXPECT_TRUE(editor.IsChanged());
  // From here on the outfit with the hat is the one to compare with. Undoing therefore makes a
  // change, and redoing removes it again.
  editor.WasSaved(editor.Current());
  EXPECT_FALSE(editor.IsChanged());
  editor.Undo();
  EXPECT_TRUE(editor.IsChanged());
  editor.Redo();
  EXPECT_FALSE(editor.IsChanged());
  EXPECT_FALSE(editor.Toggle(shirt));  // nobody goes without
  // Toggle, undo and redo make three signals; the refused toggle must not add another.
  EXPECT_EQ(changes, 3);
  EXPECT_EQ(editor.ChangeCount, 2);

  // Two pets that look the same are two pets, and what one of them puts on is no step.
  const auto make = [](std::string id) {
    auto info = std::make_shared<PetInfo>();
    info->StackId = std::move(id);
    return std::make_shared<PetEntity>("cat", info);
  };
  editor.Begin(Wear("body0").WithPet(make("a")));
  // Pets are told apart by their StackId: both are cats with nothing on, but "a" is worn and "b"
  // is not.
  EXPECT_FALSE(editor.IsWorn(Wear("body0").WithPet(make("b"))));
  EXPECT_TRUE(editor.Toggle(hat));
  // The current info is copied and the copy extended, so the info that earlier steps may share
  // stays unchanged.
  auto dressed = std::make_shared<PetInfo>(*editor.Current().Pet()->Info);
  dressed->Equipped.push_back({.DescriptorId = "hat2"});
  editor.UpdatePet(std::make_shared<PetEntity>("cat", dressed));
  // Undo takes back the hat from the toggle before, but the pet keeps its hat2. Since what the pet
  // wears is no difference either, the editor then reports no change.
  editor.Undo();
  EXPECT_EQ(editor.Current().Pet()->Info->Equipped.size(), 1u);
  EXPECT_FALSE(editor.IsChanged());
}

TEST_F(Dressing, LooksGoOnWithoutWhatIsNotAllowed) {
  Own("hat1 hat2 shirt1 pants1 pants2");
  OutfitEditor editor;
  // The rules are set before Begin, because Begin already drops the hat and the pet from the
  // outfit it is given.
  editor.IsAllowed = [](auto& piece) { return piece.ClothingType != ClothingType::Hat; };
  editor.HasPets = false;
  editor.Begin(Wear("body0 shirt1 pants1 hat1").WithPet(std::make_shared<PetEntity>("cat", nullptr, nullptr, false)));
  EXPECT_EQ(Names(editor.Current()), "body0 shirt1 pants1");
  EXPECT_FALSE(editor.Current().Pet());
  // Hat2 is owned but not allowed. It is skipped and the rest is put on, so the call still
  // succeeds.
  EXPECT_TRUE(editor.Wear(Wear("body0 shirt1 pants2 hat2")));
  EXPECT_EQ(Names(editor.Current()), "body0 shirt1 pants2");
}

TEST_F(Dressing, NewColorsAreForAllOfAKind) {
  OutfitEditor editor;
  editor.Begin(Wear("body0 back1 hair1 hat1 unknown"));
  int signals = 0;
  const auto listening = Signal::AddListener<Signals::ClothingPaletteChanged>([&](auto&) { ++signals; });
  editor.SetColor(ClothingType::HairFront, 5);
  // Setting the color of the front hair also colors the back, and the palette knows it under both
  // types. It is one change, with one signal and one undo.
  EXPECT_EQ(Names(editor.Current()), "body0 back1/5 hair1/5 hat1 unknown");
  EXPECT_EQ(editor.Colors()->GetColor(ClothingType::HairBack).Raw, 5);
  EXPECT_EQ(signals, 1);
  editor.Undo();
  EXPECT_EQ(editor.Colors()->GetColor(ClothingType::HairFront).Raw, 0);
}

TEST_F(Dressing, ListsAreFilteredAndSorted) {
  Own("hat1 hat2 shirt1 pants1 jacket1");
  std::vector<Ref<ClothingItem>> clothes;
  for (auto& item : OwnedClothing::Instance()->items) clothes.push_back(std::dynamic_pointer_cast<ClothingItem>(item));
  // In the list, 1 is hat2, 2 is shirt1 and 3 is pants1. Each gets a mark that the filters and
  // orders below have to respond to.
  clothes[1]->IsStarred = clothes[3]->IsStarred = true;
  clothes[1]->AcquiredAt = Clock::Utc(std::chrono::hours(2));
  clothes[2]->IsNew = true;
  const auto names = [](auto& items) {
    std::string all;
    for (auto& item : items) all += item->DescriptorId() + " ";
    return all;
  };
  const auto mine = [&](const MyItemsFilterSettings& settings) {
    const auto found = FilterItems(settings, clothes, [](auto& item) { return item; });
    return names(found);
  };
  // Hat2 has the latest date and comes first; the others keep the order in which they were added.
  EXPECT_EQ(mine({}), "hat2 hat1 shirt1 pants1 jacket1 ");
  // Upper and lower case make no difference.
  EXPECT_EQ(mine({.SearchQuery = "AT"}), "hat2 hat1 ");
  EXPECT_EQ(mine({.SearchQuery = "a 1"}), "");  // the whole text
  EXPECT_EQ(mine({.SelectedClothingGroup = ClothingGroupType::Bottom}), "pants1 ");
  EXPECT_EQ(mine({.OnlyFavorites = true}), "hat2 pants1 ");
  EXPECT_EQ(mine({.SelectedColors = {FilterTypes::ColorType::Red}}), "");
  EXPECT_EQ(mine({.SelectedRarity = ItemRarity::Epic}), "");
  EXPECT_EQ(mine({.RecyclingType = RecyclingFilterOption::Bubbles}), "");

  OutfitDesignerFilter closet;
  const auto inCloset = [&](ClothingGroupType page) {
    const auto found = closet.Apply(page, clothes, [](auto& item) { return item.DescriptorId() == "hat1"; });
    return names(found);
  };
  // The new shirt comes first, then the worn hat1, then the rest.
  EXPECT_EQ(inCloset(ClothingGroupType::All), "shirt1 hat1 hat2 pants1 jacket1 ");
  closet.Settings.SearchQuery = "a  1";  // each word
  // Each word must occur somewhere in the piece: hat2 has no "1" and shirt1 no "a". The second
  // space adds no condition.
  EXPECT_EQ(inCloset(ClothingGroupType::All), "hat1 pants1 jacket1 ");
  closet.Settings = {.SubTypes = {{ClothingGroupType::Accessory, ClothingType::Hat}}};
  // The chosen type applies only to its own page. There it leaves just the hats, while the other
  // page gets the list unfiltered.
  EXPECT_EQ(inCloset(ClothingGroupType::Accessory), "hat1 hat2 ");
  EXPECT_EQ(inCloset(ClothingGroupType::Bottom), "shirt1 hat1 hat2 pants1 jacket1 ");  // the page sorts its own out
  EXPECT_EQ(closet.GetActiveFilterCount(), 1);
  closet.SetSortMethod(FilterTypes::SortType::Type);
  // The sort method counts as a filter only while it differs from the initial one, so the number
  // falls back to 1 once both are Type.
  EXPECT_EQ(closet.GetActiveFilterCount(), 2);
  closet.InitialSortMethod = FilterTypes::SortType::Type;
  EXPECT_EQ(closet.GetActiveFilterCount(), 1);
}

}  // namespace Vaziza
