/*
 * Lists the pieces of a set or an outfit, or the other pieces of the set that an item belongs to.
 * SetUp decides which case applies, gathers the items and hands them to a new ItemsInSetProvider,
 * which fills the cells with cards that open the item sheet. The keys of the last list stay in
 * _shown, so an unchanged list keeps its cells.
 */
#include "screens/items/UIItemInfoSetContents.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/Outfit.h"
#include "items/IDescriptors.h"
#include "items/NFTItem.h"
#include "items/SetDescriptor.h"
#include "l10n/strings/screens/items.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoSetContents, UIView)

using Items = std::vector<Ref<const GameItem>>;

namespace {

class ItemsInSetProvider final : public UICollectionProvider {
 public:
  explicit ItemsInSetProvider(Items items) : _items(std::move(items)) {}

 private:
  void Bind() override { AddCells(static_cast<int>(_items.size())); }
  Ref<UIView> CellForIndex(int) override { return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default); }
  void BindCell(UIView& cell, int index) override {
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto& item = _items.at(static_cast<size_t>(index));
    card.BindItem(item);
    // The handler captures its own reference to the item, so it does not depend on the provider
    // staying alive.
    card.OnPress = [item] { ShowItemInfo({.Item = item}); };
  }

  const Items _items;
};

// Of what belongs to the same as that item.
Items Expand(const SetDescriptor& set, const GameItem& like) {
  Items items;
  for (auto& item : set.Expand({.IsAccountBound = like.IsAccountBound, .Metadata = like.Metadata})) {
    items.push_back(item->ToGameItem(1));
  }
  return items;
}

Items PiecesOf(const Outfit& outfit) {
  Items items;
  for (auto& piece : outfit.Clothing()) {
    // Pieces without a descriptor are left out, so the list can be shorter than the outfit.
    const auto descriptor = piece.DescriptorId == "body-flesh" ? nullptr : piece.Descriptor();
    if (descriptor) items.push_back(GameItem::Of(descriptor, ItemStack()));
  }
  return items;
}

Ref<const SetDescriptor> FindParentSet(const GameItem& item) {
  // No metadata or an empty set id means no parent, and no lookup is made.
  const auto id = item.Metadata ? item.Metadata->SetId() : "";
  return id.empty() ? nullptr : FindDescriptor<SetDescriptor>(id);
}

}  // namespace

void UIItemInfoSetContents::Bind() {
  // The parent is read at the press, so binding once is enough for every later SetUp.
  BindPress(*_seeAllButton, [this] { ShowItemInfo({.Item = _parentSetItem}); });
}

void UIItemInfoSetContents::SetUp(const ItemInfoConfiguration& about) {
  const auto& item = *about.Item;
  const auto* won = about.Get<ItemInfoConfiguration::GachaItemInfo>();
  const auto set = std::dynamic_pointer_cast<const SetDescriptor>(item.Descriptor());
  const auto parent = FindParentSet(item);
  // Having contents of its own comes before having a parent: a set that is itself part of another
  // set shows its own pieces.
  const bool showsSetItems = set || about.LCCItem;
  const bool isShown = (showsSetItems || parent) && !(won && won->IsActiveSecret());
  SetDisplay(isShown);
  if (!isShown) return;

  Items items;
  if (set) {
    items = Expand(*set, item);
  } else if (about.LCCItem) {
    items = PiecesOf(*about.LCCItem->Outfit);
  } else {
    // The parent cannot be null here, since without contents of its own the view is shown only if
    // there is one.
    items = Expand(*parent, item);
    // From piece B of a set with A, B and C, only A and C remain.
    std::erase_if(items, [&](auto& other) { return other->Id == item.Id; });
    _parentSetItem = GameItem::Of(parent, {.IsAccountBound = item.IsAccountBound, .Metadata = item.Metadata});
  }
  _titleLabel->SetText(showsSetItems ? Strings::in_this_set : Strings::complete_the_set);
  _seeAllButton->SetDisplay(!showsSetItems);
  std::vector<ItemKey> keys;
  for (auto& each : items) keys.push_back(each->Key());
  // The title and the button are already up to date here; only the rebuilding of the cells is
  // skipped. The order of the keys counts too.
  if (keys == _shown) return;
  _shown = std::move(keys);
  _cells->SetProvider(std::make_shared<ItemsInSetProvider>(std::move(items)));
}

}  // namespace Vaziza::UI
