#include "screens/designer/UIFurniturePicker.h"

#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/ItemSearch.h"
#include "rooms/BackdropsManager.h"
#include "screens/designer/UIFurnitureCell.h"
#include "social/FilterTypes.h"
#include "ui/fields/UIMultiColorPicker.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/gestures/DragGesture.h"
#include "ui/gestures/GestureRecognizer.h"
#include "ui/gestures/Gestures.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFurniturePicker, UIView)

using fbs::furniture::FurnitureType;

namespace {

constexpr size_t MinQueryLength = 3;

bool IsOnLayer(RenderLayer layer, std::initializer_list<RenderLayer> layers) {
  return std::ranges::find(layers, layer) != layers.end();
}

std::string KeyOf(FurnitureType type) { return "furniture_" + ToLowerAscii(EnumNameFurnitureType(type)); }

}  // namespace

void UIFurniturePicker::Bind() {
  _search->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) { Refresh(); }).Keep();
  _colorPicker->OnColorSelection = [this](auto&) { Refresh(); };
  _typePicker->SetTitle(Strings::type_title);
  _typePicker->RegisterCallback<Engine::IntListChangeEvent>([this](auto&) { Refresh(); }).Keep();
  auto bindFilter = [this](VisualElement& button, bool& isActive) {
    BindPress(button, [this, &button, &isActive] {
      isActive = !isActive;
      button.SetCheckedPseudoState(isActive);
      Refresh();
    });
  };
  bindFilter(*_favoriteButton, _isFavorite);
  bindFilter(*_accountBoundButton, _isAccountBound);
  BindPress(*_clearAllButton, [this] { ClearFilters(); });

  _items->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [this](int) {
        auto cell = UIView::Instantiate<UIFurnitureCell>();
        auto* shown = cell.get();
        // Along the list one scrolls; what is pulled up comes out of it.
        auto drag = std::make_shared<DragGesture>(5.0f);
        drag->Custom({0, -1}, false, 50);
        auto first = std::make_shared<GestureRecognizer>(true);
        first->Add(drag);
        first->AttachTo(*cell);
        cell->RegisterCallback<DragGestureBegan>([this, shown](auto& event) {
              if (MayBeTaken && !MayBeTaken(*shown->Item())) return;
              if (OnTaken) OnTaken(shown->Item(), event.Position);
            }).Keep();
        cell->RegisterCallback<DragGestureChanged>([this](auto& event) {
              if (OnDragged) OnDragged(event.Position);
            }).Keep();
        cell->RegisterCallback<DragGestureEnded>([this](auto& event) {
              if (OnDropped) OnDropped(event.Position, event.Cancelled);
            }).Keep();
        BindPress(*cell, [] {}, {.onLongPress = [this, shown] {
                    if (OnLongPress) OnLongPress(shown->Item());
                  }});
        return cell;
      },
      [this](UIView& cell, int index) {
        auto& item = _shown.at(size_t(index));
        static_cast<UIFurnitureCell&>(cell).Show(item);
        _seen.insert(item->DescriptorId());
      }));
  _backdrops->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [this](int) {
        auto cell = UIView::Instantiate<UIFurnitureCell>();
        BindPress(*cell, [this, shown = cell.get()] {
          const int index = _backdrops->IndexOf(*shown);
          if (index < 0 || !OnBackdrop) return;
          const auto& item = _available[size_t(index)].item;
          OnBackdrop(item->Id == _backdropId ? nullptr : item);
        });
        return cell;
      },
      [this](UIView& cell, int index) {
        auto& [item, isLocked, isForSubscribers] = _available.at(size_t(index));
        static_cast<UIFurnitureCell&>(cell).Show(*item, item->Id == _backdropId, isForSubscribers, isLocked);
      }));
}

void UIFurniturePicker::SetUp(bool canModifyBackdrops, std::string backdropId) {
  _backdropId = std::move(backdropId);
  if (canModifyBackdrops && BackdropsManager::Instance()) {
    AddTab(Tab::Backdrop, "icon-background");
    LoadBackdrops();
  }
  AddTab(Tab::All, "icon-outfit-sets");
  AddTab(Tab::Furniture, "icon-inventory-furniture");
  AddTab(Tab::Wall, "icon-portrait");
  AddTab(Tab::Floor, "icon-floor");
  AddTab(Tab::Interactive, "icon-hint-new");
  Select(Tab::All);
}

void UIFurniturePicker::AddTab(Tab tab, std::string_view icon) {
  auto button = Engine::Make<VisualElement>(), tile = Engine::Make<VisualElement>(), picture = Engine::Make<VisualElement>();
  button->AddToClassList("furniture-picker__tab");
  tile->AddToClassList("tile");
  picture->AddToClassList("icon");
  picture->AddToClassList(icon);
  button->Add(tile);
  button->Add(picture);
  BindPress(*button, [this, tab] { Select(tab); });
  _tabs->Add(button);
  _buttons[tab] = std::move(button);
}

void UIFurniturePicker::Select(Tab tab) {
  _tab = tab;
  for (auto& [other, button] : _buttons) button->SetCheckedPseudoState(other == tab);
  _toolbar->SetDisplay(tab != Tab::Backdrop);
  _backdrops->Collection()->SetDisplay(tab == Tab::Backdrop);
  _items->Collection()->SetDisplay(tab != Tab::Backdrop);
  SetUpTypePicker();
  Refresh();
  _items->Collection()->ScrollToBeginning(0);
}

void UIFurniturePicker::SetUpTypePicker() {
  using enum FurnitureType;
  switch (_tab) {
    case Tab::Furniture: _types = {Misc, Seating, Table, Exterior, Decor, Block, GoldBar, CrewBanner, Portrait}; break;
    case Tab::Wall: _types = {FurnitureType::Wall, WallDecor}; break;
    case Tab::Interactive: _types = {Projectile, Tipjar, UserGrab}; break;
    default: _types.clear();
  }
  std::vector<std::string> keys{"furniture_all"};
  for (auto type : _types) keys.push_back(KeyOf(type));
  _typePicker->SetChoiceKeys(std::move(keys));
  _typePicker->SetValueWithoutNotify({0});
  _typePicker->SetDisplay(!_types.empty());
}

// --- Pieces

bool UIFurniturePicker::IsFiltered() const {
  return !_search->Value().empty() || _isFavorite || _isAccountBound || _typePicker->Index() > 0 ||
         _colorPicker->SelectedColors() != ColorSelection{FilterTypes::ColorType::All};
}

void UIFurniturePicker::ClearFilters() {
  _isFavorite = _isAccountBound = false;
  _favoriteButton->SetCheckedPseudoState(false);
  _accountBoundButton->SetCheckedPseudoState(false);
  _search->SetValueWithoutNotify("");
  _colorPicker->ClearFilter();
  _typePicker->SetValueWithoutNotify({0});
  Refresh();
}

std::vector<Ref<FurnitureItem>> UIFurniturePicker::FindItems() const {
  std::vector<Ref<FurnitureItem>> found;
  auto* inventory = Module::TryGet<IInventoryManager>();
  if (!inventory) return found;
  const std::string text(Trim(_search->Value()));
  const ItemSearch search(text.size() < MinQueryLength ? std::string() : text);
  std::set<fbs::item::ColorTag> colors;
  for (auto color : _colorPicker->SelectedColors()) {
    if (auto tag = FilterTypes::ToColorTag(color)) colors.insert(*tag);
  }
  const int type = _typePicker->Index();
  for (auto& item : *inventory->Items()) {
    auto piece = std::dynamic_pointer_cast<FurnitureItem>(item);
    if (!piece || !piece->IsAvailable() || !search.Finds(*piece)) continue;
    const auto descriptor = std::static_pointer_cast<const FurnitureDescriptor>(piece->Descriptor());
    const auto layer = descriptor->RenderLayer;
    if (descriptor->FurnitureType == FurnitureType::Backdrop || (_isFavorite && !piece->IsStarred) ||
        (_isAccountBound && piece->IsTradable()) || (type > 0 && descriptor->FurnitureType != _types[size_t(type) - 1])) {
      continue;
    }
    const auto& attributes = descriptor->ShopAttributes;
    const auto isChosen = [&](auto tag) { return colors.contains(tag); };
    if (!colors.empty() && (!attributes || std::ranges::none_of(attributes->ColorTags, isChosen))) continue;
    using enum RenderLayer;
    if ((_tab == Tab::Furniture && layer != RenderLayer::Furniture) || (_tab == Tab::Floor && layer != RenderLayer::Floor) ||
        (_tab == Tab::Wall && !IsOnLayer(layer, {RenderLayer::Wall, WallDecor})) ||
        (_tab == Tab::Interactive && (!IsOnLayer(layer, {RenderLayer::Furniture, WallDecor}) || !descriptor->HasUseAction()))) {
      continue;
    }
    found.push_back(std::move(piece));
  }
  std::ranges::stable_sort(found, {}, [](auto& piece) {
    return std::pair(!piece->IsNew, std::static_pointer_cast<const FurnitureDescriptor>(piece->Descriptor())->FurnitureType);
  });
  return found;
}

void UIFurniturePicker::Refresh() {
  _clearAllButton->SetDisplay(IsFiltered());
  if (!_items->Collection()) return;
  _shown = FindItems();
  _items->Collection()->PerformUpdates([this] {
    _items->RemoveAllCells();
    _items->AddCells(int(_shown.size()));
  });
}

void UIFurniturePicker::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { Refresh(); });
  Refresh();
}

void UIFurniturePicker::OnDispose() {
  auto* inventory = Module::TryGet<IInventoryManager>();
  if (!inventory) return;
  for (auto& item : *inventory->Items()) {
    if (item->Type() == ItemType::Furniture && _seen.contains(item->DescriptorId())) item->IsNew = false;
  }
}

// --- What is behind the room

void UIFurniturePicker::LoadBackdrops() {
  RunAsync(
      [this](auto) -> Task<> {
        const auto all = co_await BackdropsManager::Instance()->GetAvailableBackdropsAsync();
        if (IsDisposed()) co_return;
        for (auto& item : all->FromCurrentSubscriptionTier) _available.push_back({.item = item, .isForSubscribers = true});
        for (auto& item : all->SubscriptionLocked) {
          _available.push_back({.item = item, .isLocked = true, .isForSubscribers = true});
        }
        for (auto* items : {&all->Owned, &all->Free}) {
          for (auto& item : *items) _available.push_back({.item = item});
        }
        _backdrops->Collection()->PerformUpdates([this] { _backdrops->AddCells(int(_available.size())); });
      },
      {.modal = false, .disable = false});
}

void UIFurniturePicker::SelectBackdrop(std::string id) {
  _backdropId = std::move(id);
  if (!_available.empty()) _backdrops->Collection()->PerformUpdates([this] { _backdrops->UpdateCells(0, int(_available.size())); });
}

}  // namespace Vaziza::UI
