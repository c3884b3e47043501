#include "avatar/OutfitUtils.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "items/ClothingItem.h"
#include "items/DescriptorManager.h"
#include "items/IInventoryManager.h"
#include "social/User.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

namespace {

struct Owned final : ModuleOf<Owned, IInventoryManager> {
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
    all.push_back(std::make_unique<Owned>());
    modules = ModuleLoader({}, std::move(all));
    Wait(Async::Run([&](Ref<AsyncContext> context) { return modules.LoadModulesAsync(context); }));
    const std::map<std::string, ClothingType> types = {{"body", Body}, {"hair", HairFront}, {"back", HairBack},
                                                       {"hat", Hat}, {"shirt", Shirt}, {"jacket", Jacket},
                                                       {"pants", Pants}, {"dress", Dress}};
    IDescriptors::List descriptors;
    for (auto& [name, type] : types) {
      for (int i = 0; i < 10; ++i) {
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
    User::SetLocal(nullptr);
    Wait(Async::Run([&] { return modules.UnloadModulesAsync(); }));
  }
  void Wait(const Ref<AsyncContext>& context) {
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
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
      if (piece.ColorId != 0) names += fmt::format("/{}", piece.ColorId.Raw);
    }
    return names;
  }
  static void Own(std::string_view ids) {
    for (auto id : Split(ids, ' ')) {
      Owned::Instance()->items.push_back(std::make_shared<ClothingItem>(FindDescriptor<ClothingDescriptor>(id)));
    }
  }

  AsyncFrames frames;
  ModuleLoader modules;
};

}  // namespace

TEST_F(Dressing, PiecesWithoutAnIdHaveNoDescriptors) {
  bool isRefused = false;
  Wait(Async::Run([&]() -> Task<> {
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
  for (auto& [outfit, seen] : outfits) EXPECT_EQ(Names(OutfitWithBody(outfit)), seen);
}

TEST_F(Dressing, NewPiecesReplaceWhatIsInTheirWay) {
  Own("hat1 pants4 shirt5");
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
  for (auto& [worn, added, expected] : cases) {
    EXPECT_EQ(Names(TryEquipItem(Wear(worn), Wear(added).Clothing()[0])), expected) << worn << " + " << added;
  }
  const auto dress = Wear("dress1", 7), shirt = Wear("shirt2");
  EXPECT_EQ(Names(TryEquipItem(dress, shirt.Clothing()[0])), "pants4/7 shirt2");
  EXPECT_EQ(Names(TryEquipItem(dress, shirt.Clothing()[0], true)), "shirt2");

  const auto worn = Wear("hair1 back1 hat1 shirt1");
  EXPECT_EQ(Names(TryUnequipItem(worn, worn.Clothing()[2])), "hair1 back1 shirt1");
  EXPECT_EQ(Names(TryUnequipItem(worn, worn.Clothing()[3])), "none");
  EXPECT_EQ(Names(TryUnequipItem(worn, worn.Clothing()[0], true)), "hat1 shirt1");
  EXPECT_EQ(Names(TryPlaceItemInFrontOfItem(worn, worn.Clothing()[0], &worn.Clothing()[2])), "back1 hat1 hair1 shirt1");
  EXPECT_EQ(Names(TryPlaceItemInFrontOfItem(worn, worn.Clothing()[0], nullptr)), "back1 hat1 shirt1 hair1");
}

TEST_F(Dressing, SomebodyElsesOutfitIsWornAsFarAsOneHasIt) {
  auto user = std::make_shared<User>("1", "ada");
  User::SetLocal(user);
  Own("pants1 hat2 shirt9");
  const auto chosen = Wear("body3 shirt1 pants1 hat1 hat2");
  user->Outfit = std::make_shared<const Outfit>(Wear("body0 shirt4 pants4 hat4"));
  EXPECT_EQ(Names(EquipOutfit(chosen)), "body3 shirt4 pants1 hat4 hat2");
  user->Outfit = std::make_shared<const Outfit>(Wear("body0 dress1"));
  EXPECT_EQ(Names(EquipOutfit(chosen)), "body3 hat2 dress1");
  user->Outfit = nullptr;
  EXPECT_EQ(Names(EquipOutfit(chosen)), "body3 pants1 hat2 shirt9/-1");
}

}  // namespace Vaziza
