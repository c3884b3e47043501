#include "screens/profile/UIOutfitInspector.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "core/RichText.h"
#include "items/IDescriptors.h"
#include "items/ItemInfoConfiguration.h"
#include "items/SetDescriptor.h"
#include "l10n/Strings.h"
#include "social/User.h"
#include "ui/commands/Commands.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOutfitInspector, UIView)

namespace {

void OpenInfo(const Ref<GameItem>& item) {
  ScheduleCommand(
      RouteToItemInfo{.Configuration = std::make_shared<ItemInfoConfiguration>(ItemInfoConfiguration{.Item = item})});
}

class ItemsProvider final : public UICollectionProvider {
 public:
  explicit ItemsProvider(std::vector<Ref<GameItem>> items) : _items(std::move(items)) {
    std::ranges::sort(_items, [](auto& a, auto& b) {
      return a->Rarity != b->Rarity ? a->Rarity > b->Rarity : a->DisplayName() < b->DisplayName();
    });
  }
  void Bind() override { AddCells(int(_items.size())); }
  Ref<UIView> CellForIndex(int) override {
    return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Name | UIItemCardOptions::Rarity);
  }
  void BindCell(UIView& cell, int index) override {
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto& item = _items[size_t(index)];
    card.BindItem(Ref<const GameItem>(item));
    card.OnPress = [item] { OpenInfo(item); };
  }

 private:
  std::vector<Ref<GameItem>> _items;  // the rarest first
};

}  // namespace

Ref<UIOutfitInspector> UIOutfitInspector::Instantiate(const Ref<User>& user) {
  return Instantiate(user->Outfit ? *user->Outfit : Outfit(),
                     Strings::user_outfit.Format(RichTextUtils::RemoveAllTags(user->DisplayName)));
}

Ref<UIOutfitInspector> UIOutfitInspector::Instantiate(Outfit outfit, std::string title) {
  auto inspector = UIView::Instantiate<UIOutfitInspector>();
  inspector->_titleLabel->SetEmojiPrelocalizedText(std::move(title));
  inspector->Add(inspector->_collection);  // sheets see that it scrolls
  inspector->RunAsync(
      [self = inspector.get(), outfit = std::move(outfit)](Ref<AsyncContext>) -> Task<> {
        const auto items = co_await FindItems(outfit);
        if (!self->IsDisposed()) self->Show(items);
      },
      {.modal = false, .disable = false});
  return inspector;
}

Ref<UIScrollView> UIOutfitInspector::ScrollView() const { return _collection->ScrollView(); }

void UIOutfitInspector::OnCreated() {
  UIView::OnCreated();
  _collection = Engine::Make<UICollection>();
}

void UIOutfitInspector::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = ScrollView()}));
}

Task<UIOutfitInspector::Items> UIOutfitInspector::FindItems(Outfit outfit) {
  if (outfit.Clothing().empty()) co_return Items();
  co_await Module::Get<IDescriptors>().Load(outfit.DescriptorIds());
  Items items;
  std::set<std::string> sets;
  for (auto& [entity, descriptor] : WithDescriptors(outfit.Clothing())) {
    if (!descriptor->RequiresOwnership || IsBodyItem(descriptor->ClothingType)) continue;
    items.push_back(GameItem::Of(descriptor, {.Metadata = entity.Metadata}));
    if (auto id = entity.Metadata ? entity.Metadata->SetId() : ""; !id.empty()) sets.insert(id);
  }
  for (auto& set : co_await LoadDescriptors<SetDescriptor>({sets.begin(), sets.end()})) {
    items.push_back(GameItem::Of(set, {}));
  }
  co_return items;
}

void UIOutfitInspector::Show(const Items& items) {
  std::vector<std::pair<std::string, Items>> groups;  // by their sets, in the order of their first pieces
  Items others;
  for (auto& item : items) {
    const auto id = item->Metadata ? item->Metadata->SetId() : "";
    if (item->Type == GameItemType::Set) continue;
    if (id.empty()) {
      others.push_back(item);
      continue;
    }
    auto group = std::ranges::find(groups, id, &std::pair<std::string, Items>::first);
    if (group == groups.end()) group = groups.insert(groups.end(), {id, {}});
    group->second.push_back(item);
  }
  if (!others.empty()) groups.emplace_back("", std::move(others));
  std::vector<Ref<UICollectionCells>> cells;
  for (auto& [id, pieces] : groups) {
    const auto set =
        std::ranges::find_if(items, [&](auto& item) { return item->Type == GameItemType::Set && item->Id == id; });
    cells.push_back(AddSection(set == items.end() ? nullptr : *set));
  }
  BindHierarchy(_collection.get());
  for (size_t i = 0; i < cells.size(); ++i) {
    cells[i]->SetProvider(std::make_shared<ItemsProvider>(std::move(groups[i].second)));
  }
}

Ref<UICollectionCells> UIOutfitInspector::AddSection(const Ref<GameItem>& set) {
  auto cells = Engine::Make<UICollectionCells>(std::make_shared<UICollectionGridLayout>(
      UICollectionGridLayout::Options{.spacing = 8, .columns = 3, .cellAspectRatio = 114.0f / 157}));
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
