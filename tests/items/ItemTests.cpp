/*
 * Checks how owned things are told apart, sent as bytes, searched and counted. Descriptors from
 * Make are wrapped in items together with an ItemStack, and the key of each item is compared with
 * the key of its other shapes: game item, entity or currency cost. Pets and outfits go through
 * flatbuffers bytes by way of Again and must come back equal. The container test fills its table
 * by hand and looks at the stacks that are read from it.
 */
#include "avatar/CharacterInventoryItem.h"
#include "avatar/EmoteItem.h"
#include "avatar/Pet.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/ItemSearch.h"
#include "items/SetDescriptor.h"
#include "net/WireBuilder.h"

namespace Vaziza {

namespace {

// Id and Name get the same text: the keys below begin with it, and the search test looks for its
// words.
template <class T>
Ref<T> Make(std::string id) {
  auto descriptor = std::make_shared<T>();
  descriptor->Id = descriptor->Name = std::move(id);
  return descriptor;
}

// Writes it as the servers get it, and reads that.
template <class Table>
auto Again(const auto& value, auto&& read) {
  WireBuilder builder;
  const auto offset = value.Serialize(builder);
  const auto bytes = std::move(builder).Finish(offset);
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
  EXPECT_TRUE(verifier.VerifyBuffer<Table>());
  // The table points into bytes, which end with this call, so read has to return something that
  // owns its data.
  return read(*flatbuffers::GetRoot<Table>(bytes.data()));
}

}  // namespace

// A key is written as the id, then "-" and the stack id if there is one, then the type. An
// account-bound stack has "@" in front: the dog is bound and has the stack id "rex", which gives
// "@dog-rex (Pet)".
TEST(Items, OneStackHasOneKeyWhereverItComesFrom) {
  const auto numbered = std::make_shared<ItemMetaData>(ItemMetaData{.NFIItemData = NFIItemMetadata{"s7", 7}});
  auto info = std::make_shared<PetInfo>();
  info->StackId = "rex";
  const auto shirt = std::make_shared<ClothingItem>(Make<ClothingDescriptor>("shirt"), ItemStack{1, false, numbered});
  const auto pet = std::make_shared<PetItem>(Make<CharacterDescriptor>("dog"), ItemStack{1, true}, info);
  const Ref<Item> items[] = {shirt, pet,
                             std::make_shared<EmoteItem>(Make<EmoteDescriptor>("wave"), ItemStack{1, true, numbered}),
                             std::make_shared<SetItem>(Make<SetDescriptor>("suit"), ItemStack{1, false, numbered}),
                             std::make_shared<CurrencyItem>(std::make_shared<CurrencyDescriptor>(CurrencyType::Gold)),
                             std::make_shared<CurrencyItem>(Make<CurrencyDescriptor>("stars"))};
  std::string keys;
  for (auto& item : items) {
    auto shown = item->ToGameItem();
    keys += item->Key().ToString() + " ";
    EXPECT_EQ(shown->Key(), item->Key()) << shown->Key().ToString();
    // The key of a currency ignores the binding, so turning the flag may not change it. Other keys
    // do depend on it, hence the condition.
    if (item->Type() == ItemType::Currency) shown->IsAccountBound = !shown->IsAccountBound;
    EXPECT_EQ(shown->Key(), item->Key());
  }
  EXPECT_EQ(keys, "shirt-s7 (Clothing) @dog-rex (Pet) @wave-s7 (Emote) suit-s7 (Set) @Gold (Currency) "
                  "stars (Currency) ");
  EXPECT_EQ(ClothingEntity::Of(*shirt, 3).Key(), shirt->Key());
  EXPECT_EQ(pet->ToEntity()->Key(), pet->Key());
  // The amount of a cost is no part of the key, so one gold has the key of gold itself. The
  // indices 4 and 5 rely on the order of the array above.
  EXPECT_EQ(ItemKey::Make(CurrencyCost::OneGold), items[4]->Key());
  EXPECT_EQ(ItemKey::Make({CurrencyType::CustomCurrency, 1, "stars"}), items[5]->Key());
}

TEST(Items, OutfitsGoToTheServersAndBack) {
  const auto named = std::make_shared<ItemMetaData>(ItemMetaData{.PetMetadata = PetMetadata{"Rex"}});
  auto info = std::make_shared<PetInfo>();
  info->StackId = "1";
  info->Traits = {{.DescriptorId = "spots"}, {.DescriptorId = "tail"}};
  // The tail is a trait and equipped as well, yet is listed once: two traits and two equipped
  // pieces give 3, with the trait "spots" in front.
  info->Equipped = {{.DescriptorId = "nametag", .Metadata = named}, {.DescriptorId = "tail"}};
  const auto pet = std::make_shared<PetEntity>("dog", info, nullptr, true);
  EXPECT_EQ(pet->Outfit.Clothing().front().DescriptorId, "spots");
  EXPECT_EQ(pet->Outfit.Clothing().size(), 3u);

  const Outfit outfit({{.DescriptorId = "body", .ColorId = -3, .IsAccountBound = true}, {.DescriptorId = "hat"}}, pet);
  // The clothing list does not carry the pet. It is read back on its own first and then handed to
  // the rebuilt outfit, because outfits with different pets are not equal.
  const auto petAgain =
      Again<fbs::character::CharacterEntity>(*pet, [](auto& table) { return PetEntity::Read(&table); });
  const auto again = Again<fbs::clothing::ClothingEntityList>(outfit, [&](auto& table) {
    return Outfit(ClothingEntity::Read(&table), petAgain);
  });
  EXPECT_EQ(again, outfit);
  EXPECT_EQ(again.Clothing(), outfit.Clothing());
  EXPECT_EQ(petAgain->Key(), pet->Key());

  const std::vector<ClothingEntity> turned(outfit.Clothing().rbegin(), outfit.Clothing().rend());
  // Each of these differs in one respect: no pet, the same pieces in reverse order, or color 2
  // instead of -3 on the first piece.
  for (auto& other : {outfit.WithPet(nullptr), outfit.WithClothing(turned),
                      outfit.WithClothing({outfit.Clothing()[0].WithColor(2), outfit.Clothing()[1]})}) {
    EXPECT_NE(other, outfit);
  }
}

TEST(Items, AreFoundByTheirWords) {
  const ClothingItem dress(Make<ClothingDescriptor>("Robe d'ÉTÉ"));
  // Every word has to occur, in whatever order and case and with extra spaces between. Nothing to
  // search for finds everything, while "robe hiver" fails on its second word alone.
  for (auto text : {"", " été  ROBE", "D'é"}) EXPECT_TRUE(ItemSearch(text).Finds(dress)) << text;
  EXPECT_FALSE(ItemSearch("robe hiver").Finds(dress));
}

TEST(Items, FreeAndBoundCopiesAreTwoStacks) {
  WireBuilder builder;
  const auto id = builder.Text("box");
  const auto container = fbs::container::CreateContainer(builder, id, fbs::container::ContainerType::Lootbox);
  // One table holds both counts and yields two items, the free one first. 3,000,000,000 does not
  // fit an int32_t and is capped at 2,147,483,647. The star reaches only the free stack, the
  // hidden mark both.
  const auto table = fbs::container::CreateContainerItem(builder, container, 0, 3'000'000'000, 2, true, false, 0, true);
  const auto bytes = std::move(builder).Finish(table);
  std::string stacks;
  for (auto& item : ContainerItem::Read(*flatbuffers::GetRoot<fbs::container::ContainerItem>(bytes.data()))) {
    stacks += fmt::format("{} {}{}{}, ", item->Key().ToString(), item->Count(), item->IsStarred ? " starred" : "",
                          item->IsHidden ? " hidden" : "");
  }
  EXPECT_EQ(stacks, "box (Container) 2147483647 starred hidden, @box (Container) 2 hidden, ");
}

}  // namespace Vaziza
