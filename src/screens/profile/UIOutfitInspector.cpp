/*
 * Shows the pieces of an outfit as a scrolling list of sections, one for each clothing set and a
 * last one for pieces without a set. Instantiate hands back the view at once, still empty, while a
 * task fetches the items and then passes them to Show. Show sorts them into groups, and AddSection
 * turns each group into a section with its own cells. Each section's ItemsProvider fills those
 * cells, and they share one palette of the outfit's chosen colours.
 */
#include "screens/profile/UIOutfitInspector.h"

#include "items/ClothingItem.h"
#include "items/ClothingPaletteMap.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/Culture.h"
#include "l10n/strings/screens/profile.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/ClosetItem.h"
#include "social/User.h"
#include "ui/LoadWhileThere.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOutfitInspector, UIView)

namespace {

void OpenInfo(const Ref<const GameItem>& item, uint32_t styleIndex = 0) {
  ShowItemInfo({.Item = item, .StyleIndex = int32_t(styleIndex)});
}

// Pieces whose colour was not chosen get no entry, so the palette holds nothing but deliberate
// choices.
Ref<const ClothingPaletteMap> ColorsOf(const Outfit& outfit) {
  auto colors = std::make_shared<ClothingPaletteMap>();
  for (auto& [piece, descriptor] : WithDescriptors(outfit.Clothing())) {
    if (piece.ColorId != ColorId::NotChosen) colors->SetNoNotify(descriptor->ClothingType, piece.ColorId);
  }
  return colors;
}

}  // namespace

class UIOutfitInspector::ItemsProvider final : public UICollectionProvider {
 public:
  ItemsProvider(Items items, Ref<const ClothingPaletteMap> colors)
      : _items(std::move(items)), _colors(std::move(colors)) {
    // Sorting once here fixes what each index means for the provider's whole life. Names decide
    // between equal rarities: B (3), C (1) and A (3) become A, B, C.
    std::ranges::sort(_items, [&culture = Localization::Culture::Current()](auto& a, auto& b) {
      return a.Item->Rarity != b.Item->Rarity ? a.Item->Rarity > b.Item->Rarity
                                              : culture.IsBefore(a.Item->DisplayName(), b.Item->DisplayName());
    });
  }
  void Bind() override { AddCells(int(_items.size())); }
  Ref<UIView> CellForIndex(int) override {
    return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default);
  }
  // Cells are recycled, so whatever an earlier item left on the card, its press handler included,
  // has to be replaced here. The handler holds its own copy of the item and style and doesn't
  // depend on the index.
  void BindCell(UIView& cell, int index) override {
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto worn = _items[size_t(index)];
    const uint32_t style = worn.SelectedStyle.value_or(0);
    const auto owned = worn.Item->ToItem();  // which has the colours in which it is worn
    owned->IsNew = worn.IsNew();
    if (auto* clothing = dynamic_cast<ClothingItem*>(owned.get())) clothing->StyleIndex = style;
    card.Card().BindItem(Ref<const Item>(owned), _colors);
    card.OnPress = [worn, style] { OpenInfo(worn.Item, style); };
  }

 private:
  Items _items;  // the rarest first
  const Ref<const ClothingPaletteMap> _colors;
};

// A user without an outfit is shown as wearing an empty one; the emote and the background are
// still passed on.
Ref<UIOutfitInspector> UIOutfitInspector::Instantiate(const Ref<User>& user, std::string emoteId) {
  return Instantiate(user->Outfit ? *user->Outfit : Outfit(), Strings::user_outfit.Format(user->ShownName()),
                     std::move(emoteId), user->ProfileBackground);
}

Ref<UIOutfitInspector> UIOutfitInspector::Instantiate(Outfit outfit, std::string title, std::string emoteId,
                                                      Ref<const ProfileBackground> background) {
  auto inspector = UIView::Instantiate<UIOutfitInspector>();
  inspector->_titleLabel->SetEmojiPrelocalizedText(std::move(title));
  inspector->Add(inspector->_collection);  // sheets see that it scrolls
  // The task resumes after this call has returned, hence the copies of its arguments. The view may
  // have been disposed of by then, which is checked before Show touches it.
  LoadWhileThere(*inspector, "UIOutfitInspector.Load", [=, self = inspector.get()]() -> Task<> {
    const auto items = co_await Shop::GetInspectorItemsAsync(outfit, emoteId, background);
    if (!self->IsDisposed()) self->Show(items, outfit);
  });
  return inspector;
}

Ref<UIScrollView> UIOutfitInspector::ScrollView() const { return _collection->ScrollView(); }

void UIOutfitInspector::OnCreated() {
  UIView::OnCreated();
  // Instantiate adds the collection and ScrollView dereferences it, so it has to exist before
  // either runs.
  _collection = Engine::Make<UICollection>();
}

void UIOutfitInspector::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = ScrollView()}));
}

// Pieces a (set X), b (no set), c (set Y) and d (set X) give the groups X: a, d; Y: c; and last
// "": b. An entry that is itself a set is not listed as a piece but serves as the header of its
// group.
void UIOutfitInspector::Show(const Items& items, const Outfit& outfit) {
  std::vector<std::pair<std::string, Items>> groups;  // by their sets, in the order of their first pieces
  Items others;
  for (auto& worn : items) {
    const auto id = worn.Item->Metadata ? worn.Item->Metadata->SetId() : "";
    if (worn.Item->Type == GameItemType::Set) continue;
    if (id.empty()) {
      others.push_back(worn);
      continue;
    }
    // A linear search over a vector keeps the groups in the order in which they were first met; a
    // map would sort them by id.
    auto group = std::ranges::find(groups, id, &std::pair<std::string, Items>::first);
    if (group == groups.end()) group = groups.insert(groups.end(), {id, {}});
    group->second.push_back(worn);
  }
  if (!others.empty()) groups.emplace_back("", std::move(others));
  std::vector<Ref<UICollectionCells>> cells;
  for (auto& [id, pieces] : groups) {
    const auto set = std::ranges::find_if(
        items, [&](auto& worn) { return worn.Item->Type == GameItemType::Set && worn.Item->Id == id; });
    // A set that is not itself among the items gives null, and its pieces then stand in a section
    // without a header.
    cells.push_back(AddSection(set == items.end() ? nullptr : set->Item));
  }
  BindHierarchy(_collection.get());
  const auto colors = ColorsOf(outfit);
  // Both vectors were filled in the same order, so cells[i] belongs to groups[i]. The pieces are
  // moved out, so the groups can't be read after this.
  for (size_t i = 0; i < cells.size(); ++i) {
    cells[i]->SetProvider(std::make_shared<ItemsProvider>(std::move(groups[i].second), colors));
  }
}

// The cells come back without a provider; Show sets it once every section is in place.
Ref<UICollectionCells> UIOutfitInspector::AddSection(const Ref<const GameItem>& set) {
  auto cells = Engine::Make<UICollectionCells>(UIItemGrid::MakeLayout());
  auto section = Engine::Make<UICollectionSection>();
  section->AddToClassList("outfit-inspector__section");
  if (set) {
    auto header = Engine::Make<VisualElement>();
    header->AddToClassList("row");
    header->AddToClassList("outfit-inspector__set");
    auto card = UIView::Instantiate<UITinyItemCard>();
    card->BindItem(*set);
    header->Add(card);
    auto name = UILabel::PreLocalized(set->DisplayName());
    name->AddToClassList("grow");
    header->Add(name);
    BindPress(*header, [set] { OpenInfo(set); }, {.effect = PressEffect::Highlight});
    section->Add(header);
  }
  section->Add(cells);
  _collection->Add(section);
  return cells;
}

}  // namespace Vaziza::UI
