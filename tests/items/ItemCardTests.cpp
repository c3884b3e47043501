#include "avatar/ClothingDescriptor.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/DescriptorManager.h"
#include "items/GameItem.h"
#include "items/ProfileBackground.h"
#include "shop/GachaReward.h"
#include "shop/ItemCollectionSection.h"
#include "ui/TouchTest.h"
#include "ui/commands/CommandModules.h"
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
  descriptor->Id = descriptor->Name = std::move(id);
  descriptor->SetShopAttributes(ShopAttributes{.Cost = CurrencyCost{CurrencyType::Gold, 7}, .Rarity = rarity});
  return descriptor;
}

// All that can be seen of an element: who is there, in which state, and what is written.
std::string Describe(Engine::VisualElement& element) {
  const auto style = element.ResolvedStyle();
  if (style.Layout().display == Engine::DisplayStyle::None) return "";
  std::vector<std::string> classes(element.GetClasses().begin(), element.GetClasses().end());
  std::ranges::sort(classes);
  std::string text = fmt::format("{}({}) {} {}", element.Name(), fmt::join(classes, " "), style.Transform().opacity,
                                 ToHex(ToColor32(style.Box().backgroundColor)));
  if (element.HasPseudoState(Engine::PseudoState::Checked)) text += " checked";
  if (auto* label = dynamic_cast<UILabel*>(&element)) text += " '" + label->Text() + "'";
  for (auto& child : element.PhysicalChildren()) text += "\n" + Describe(*child);
  return text;
}

}  // namespace

class ItemCards : public TouchTest {
 protected:
  ItemCards() {
    const auto now = Clock::Current().UtcNow();
    auto expired = Descriptor<CurrencyDescriptor>("tickets", ItemRarity::Rare);
    expired->GameItemType = GameItemType::CustomCurrency;
    expired->ExpiresAt = now;
    auto gift = Descriptor<Container>("gift", ItemRarity::Mythical);
    gift->ContainerType = fbs::container::ContainerType::Gift;
    auto hat = std::make_shared<ClothingItem>(Descriptor<ClothingDescriptor>("hat", ItemRarity::Epic), ItemStack{.Count = 3});
    hat->IsNew = true;
    items = {hat, std::make_shared<ContainerItem>(gift), std::make_shared<CurrencyItem>(expired, 5),
             std::make_shared<ProfileBackgroundItem>(ProfileBackground::OfColor("Red"))};
  }

  std::vector<Ref<Item>> items;
};

TEST_F(ItemCards, ShowNothingOfTheItemBefore) {
  const auto used = UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default | UIItemCardOptions::Cost);
  root.Add(used);
  const auto soldOut = std::make_shared<Shop::ItemCollectionSectionOffer>();
  soldOut->PctOff = 20;
  soldOut->Rewards = {items[1]->ToGameItem()};
  for (auto& before : items) {
    for (auto& item : items) {
      auto& card = used->Card();
      used->BindGachaItem({.Item = before->ToGameItem(), .IsWished = true}, false, true);
      card.BindOffer({.Offer = soldOut, .HasLimitedStock = true, .IsSoldOut = true});
      card.DisplayAsPremiumGoldReward();
      card.DisplayAsWebPaymentBonusReward();
      card.UpdateQuantityPicker(2);
      card.SetCheckedPseudoState(true);
      card.SetCardWhite(true);
      card.PlayGlowAnimation(5);
      frames.Run(2);
      used->PrepareForReuse();
      card.SetOptions(UIItemCardOptions::Default | UIItemCardOptions::Cost);
      used->BindItem(item);

      const auto fresh = UIItemCardRecyclable::Instantiate(card.Options());
      root.Add(fresh);
      fresh->BindItem(item);
      frames.Run(3);
      EXPECT_EQ(Describe(*used), Describe(*fresh)) << before->Name() << ", " << item->Name();
      root.Remove(fresh);
    }
  }
}

}  // namespace Vaziza::UI
