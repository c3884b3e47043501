/*
 * Checks item cards and the amount sheet the way a player meets them, by what is visible and by
 * what taps lead to. The fixture loads the descriptors and makes four different items. One test
 * turns the visible tree of a reused card into text with `Describe` and compares it with that of a
 * fresh card; the others tap on elements by name and compare what the callbacks were told.
 */
#include "avatar/ClothingDescriptor.h"
#include "commands/Items.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/DescriptorManager.h"
#include "items/GameItem.h"
#include "items/ProfileBackground.h"
#include "shop/GachaReward.h"
#include "shop/ItemCollectionSection.h"
#include "ui/TouchTest.h"
#include "ui/fields/UITextField.h"
#include "ui/items/UICustomItemAmount.h"
#include "ui/items/UIItemCardQuantityPicker.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

template <class T>
Ref<T> Descriptor(std::string id, ItemRarity rarity) {
  auto descriptor = std::make_shared<T>();
  // Assigns from right to left: the name takes the moved string, and the id is then copied from
  // the name.
  descriptor->Id = descriptor->Name = std::move(id);
  descriptor->SetShopAttributes(ShopAttributes{.Cost = CurrencyCost{CurrencyType::Gold, 7}, .Rarity = rarity});
  return descriptor;
}

// All that can be seen of an element: who is there, in which state, and what is written.
std::string Describe(Engine::VisualElement& element) {
  const auto style = element.ResolvedStyle();
  if (style.Layout().display == Engine::DisplayStyle::None) return "";
  std::vector<std::string> classes(element.GetClasses().begin(), element.GetClasses().end());
  // Sorted, because two cards may have got the same classes in a different order.
  std::ranges::sort(classes);
  std::string text = fmt::format("{}({}) {} {}", element.Name(), fmt::join(classes, " "), style.Transform().opacity,
                                 ToHex(ToColor32(style.Box().backgroundColor)));
  if (element.HasPseudoState(Engine::PseudoState::Checked)) text += " checked";
  if (auto* label = dynamic_cast<UILabel*>(&element)) text += " '" + label->Text() + "'";
  // A hidden child adds an empty line, so the number of children is compared even where their
  // content is not.
  for (auto& child : element.PhysicalChildren()) text += "\n" + Describe(*child);
  return text;
}

}  // namespace

class ItemCards : public TouchTest {
 protected:
  ItemCards() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<DescriptorManager>());
    descriptors = ModuleLoader({}, std::move(all));
    Finish(Async::Run([&](Ref<AsyncContext> context) { return descriptors.LoadModulesAsync(context); }));
    const auto now = Clock::Current().UtcNow();
    auto expired = Descriptor<CurrencyDescriptor>("tickets", ItemRarity::Rare);
    expired->GameItemType = GameItemType::CustomCurrency;
    // Set to the present moment, so that the tickets have no time left.
    expired->ExpiresAt = now;
    auto gift = Descriptor<Container>("gift", ItemRarity::Mythical);
    gift->ContainerType = fbs::container::ContainerType::Gift;
    auto hat = std::make_shared<ClothingItem>(Descriptor<ClothingDescriptor>("hat", ItemRarity::Epic),
                                              ItemStack{.Count = 3});
    hat->IsNew = true;
    // Tests pick from these by position: the first must be the hat with its count of 3, the second
    // the gift.
    items = {hat, std::make_shared<ContainerItem>(gift), std::make_shared<CurrencyItem>(expired, 5),
             std::make_shared<ProfileBackgroundItem>(ProfileBackground::OfColor("Red"))};
  }

  ~ItemCards() override {
    // Done in the destructor's body, while the loader and the items still exist.
    Finish(Async::Run([&] { return descriptors.UnloadModulesAsync(); }));
  }

  ModuleLoader descriptors;
  std::vector<Ref<Item>> items;
};

TEST_F(ItemCards, ShowNothingOfTheItemBefore) {
  const auto used = UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default | UIItemCardOptions::Cost);
  root.Add(used);
  const auto soldOut = std::make_shared<Shop::ItemCollectionSectionOffer>();
  soldOut->PctOff = 20;
  soldOut->Rewards = {items[1]->ToGameItem()};
  // Goes through the 16 pairs of an earlier and a later item, an item after itself included. The
  // calls below leave as many traces on the card as they can before it is reused.
  for (auto& before : items) {
    for (auto& item : items) {
      auto& card = used->Card();
      used->BindGachaItem({.Item = before->ToGameItem(), .IsWished = true}, false, true);
      card.BindOffer({.Offer = soldOut, .HasLimitedStock = true});
      card.DisplayAsPremiumGoldReward();
      card.DisplayAsWebPaymentBonusReward();
      card.UpdateQuantityPicker(2);
      card.SetCheckedPseudoState(true);
      card.SetCardWhite(true);
      card.PlayGlowAnimation(5);
      frames.Run(2);
      used->PrepareForReuse();
      // The fresh card is made with whatever options the used one has, so they are set to known
      // ones first.
      card.SetOptions(UIItemCardOptions::Default | UIItemCardOptions::Cost);
      used->BindItem(item);

      const auto fresh = UIItemCardRecyclable::Instantiate(card.Options());
      root.Add(fresh);
      fresh->BindItem(item);
      frames.Run(3);
      EXPECT_EQ(Describe(*used), Describe(*fresh)) << before->Name() << ", " << item->Name();
      // Leaves the used card alone on the root for the next pair.
      root.Remove(fresh);
    }
  }
}

TEST_F(ItemCards, CountWithoutPressingTheCard) {
  const auto cell = UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default);
  cell->Style().SetWidth(300);
  root.Add(cell);
  cell->BindItem(items[0]);  // three hats
  std::string heard;
  cell->OnPress = [&] { heard += "pressed "; };
  cell->Card().OnQuantityPickerChange = [&](auto&, int32_t quantity) { heard += fmt::format("{} ", quantity); };
  // The handler is set already, yet this 2 is not heard: setting the quantity from code doesn't
  // count as a change by the player.
  cell->Card().UpdateQuantityPicker(2);
  frames.Run(3);
  const auto tap = [&](const char* name) { Tap(*cell->Q<Engine::VisualElement>(name)); };
  // From 2 the taps lead to 3, nothing, 2, 1 and nothing, as 3 hats are the most and 1 is the
  // least. Even the taps without effect must not press the card; the one on the image does.
  tap("_add");
  tap("_add");  // there are no more
  tap("_remove");
  tap("_remove");
  tap("_remove");
  tap("_image");
  EXPECT_EQ(heard, "3 2 1 pressed ");
}

TEST_F(ItemCards, TakeAsManyAsThereAre) {
  const auto sheet = UICustomItemAmount::Instantiate(12, 3);
  root.Add(sheet);
  frames.Run(3);
  int32_t picked = 0;
  sheet->OnAmountPicked = [&](int32_t amount) { picked = amount; };
  const auto field = sheet->Q<UITextField>("_quantityInput");
  // `picked` is not reset between rows. "99" is cut to the 12 there are, while "0" and "-5" clear
  // the field and pick nothing, so their 12 is left from the row before. Changing the order
  // changes what to expect.
  for (auto [typed, shown, amount] : {std::tuple("007", "007", 7), {"99", "12", 12}, {"0", "", 12}, {"-5", "", 12}}) {
    field->SetValue(typed);
    Tap(*sheet->Q<Engine::VisualElement>("_chooseButton"));
    EXPECT_EQ(field->Value(), shown);
    EXPECT_EQ(picked, amount) << typed;
  }
}

}  // namespace Vaziza::UI
