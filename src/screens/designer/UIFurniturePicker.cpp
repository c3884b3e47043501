/*
 * Lists what the user can put into a room and hands taps, drags and backdrop choices to its owner
 * through callbacks. Select sets the tab and its type choices, then Refresh turns tab, search and
 * filters into _shown or _shownBackdrops, from which the cells are bound by index. Counts join the
 * inventory with the pending lists from SetPending, so unsaved changes show at once. Backdrops
 * come separately and asynchronously into _available. SetUp has to run after binding and adds the
 * tabs; on disposal, the items that were on view lose their mark as new.
 */
#include "screens/designer/UIFurniturePicker.h"

#include "avatar/Pet.h"
#include "device/Screen.h"
#include "device/gestures/DragGesture.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/Gestures.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/ItemSearch.h"
#include "items/OwnedItems.h"
#include "l10n/strings/screens/designer.h"
#include "net/InBackground.h"
#include "rooms/BackdropsManager.h"
#include "screens/designer/UIFurnitureCell.h"
#include "screens/designer/UIFurnitureInfo.h"
#include "social/FilterTypes.h"
#include "social/User.h"
#include "ui/fields/UIMultiColorPicker.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFurniturePicker, UIView)

using fbs::furniture::FurnitureType;

namespace {

constexpr size_t MinQueryLength = 3;

bool IsOnLayer(RenderLayer layer, std::initializer_list<RenderLayer> layers) {
  return std::ranges::find(layers, layer) != layers.end();
}

// Seating becomes "furniture_seating" and GoldBar "furniture_goldbar"; the type picker takes these
// as the keys of its choices.
std::string KeyOf(FurnitureType type) { return "furniture_" + ToLowerAscii(EnumNameFurnitureType(type)); }

void ShowInfo(const Ref<Item>& item) {
  if (auto piece = std::dynamic_pointer_cast<FurnitureItem>(item)) return UIFurnitureInfo::Open(std::move(piece));
  ShowItemInfo({.Item = item->ToGameItem()});
}

}  // namespace

// In portrait a display height of 639 is low and 640 is not; landscape never is.
bool UIFurniturePicker::IsLow() { return !Screen::IsLandscape() && Screen::DisplayHeight() < 640; }

void UIFurniturePicker::Bind() {
  FollowOrientation();
  _search->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) { ShowChoice(); }).Keep();
  _colorPicker->OnColorSelection = [this](auto&) { ShowChoice(); };
  _typePicker->SetTitle(Strings::type_title);
  _typePicker->RegisterCallback<Engine::IntListChangeEvent>([this](auto&) { ShowChoice(); }).Keep();
  // isActive refers to the member itself, so a press changes what IsFiltered and the searches read
  // before ShowChoice runs them.
  auto bindFilter = [this](VisualElement& button, bool& isActive) {
    BindPress(button, [this, &button, &isActive] {
      isActive = !isActive;
      button.SetCheckedPseudoState(isActive);
      ShowChoice();
    });
  };
  bindFilter(*_favoriteButton, _isFavorite);
  bindFilter(*_accountBoundButton, _isAccountBound);
  BindPress(*_clearAllButton, [this] { ClearFilters(); });
  BindItems();
  BindBackdrops();
}

void UIFurniturePicker::FollowOrientation() {
  const auto mode = Screen::IsLandscape() ? ScrollViewMode::Vertical : ScrollViewMode::Horizontal;
  for (auto& cells : {_items.Get(), _backdrops.Get()}) cells->Collection()->SetMode(mode);
}

void UIFurniturePicker::BindItems() {
  auto makeCell = [this](int) {
    auto cell = UIView::Instantiate<UIFurnitureCell>();
    auto* shown = cell.get();
    // Along the list one scrolls; what is pulled out of it comes along.
    auto drag = std::make_shared<DragGesture>(5.0f);
    if (_items->Collection()->IsVertical()) drag->Horizontal();
    else drag->Custom({0, -1}, false, 50);
    auto first = std::make_shared<GestureRecognizer>(true);
    first->Add(drag);
    first->AttachTo(*cell);
    // A drag that begins while another is tracking returns before _pull is set, and so its later
    // changes and its end are not passed on either. _pull is weak and does not keep a gesture
    // alive after its cell.
    cell->RegisterCallback<DragGestureBegan>([this, shown, drag](auto& event) {
          const auto other = _pull.lock();
          if (other && other->State() == GestureState::Tracking) return;  // one piece at a time, however many fingers
          if (MayBeTaken && !MayBeTaken(*shown->Item())) return;
          _pull = drag;
          if (OnTaken) OnTaken(shown->Item(), event.Position);
        }).Keep();
    cell->RegisterCallback<DragGestureChanged>([this, drag](auto& event) {
          if (OnDragged && _pull.lock() == drag) OnDragged(event.Position);
        }).Keep();
    cell->RegisterCallback<DragGestureEnded>([this, drag](auto& event) {
          if (OnDropped && _pull.lock() == drag) OnDropped(event.Position, event.Cancelled);
        }).Keep();
    // A tap is held to the same condition as a drag; a long press is not, since it only shows
    // information.
    auto put = [this, shown] {
      if (OnTapped && (!MayBeTaken || MayBeTaken(*shown->Item()))) OnTapped(shown->Item());
    };
    BindPress(*cell, put, {.onLongPress = [shown] { ShowInfo(shown->Item()); }});
    return cell;
  };
  _items->SetProvider(std::make_shared<UICollectionDelegateProvider>(makeCell, [this](UIView& cell, int index) {
    auto& [item, count] = _shown.at(size_t(index));
    static_cast<UIFurnitureCell&>(cell).Show(item, count);
    // Only pieces whose cell was really bound count as seen; those further down the list stay new.
    _seen.insert(item->DescriptorId());
  }));
}

// Meant to run once, as each call adds its tabs anew. Backdrops start loading here, before their
// tab is chosen, and the selection comes last because it needs the buttons.
void UIFurniturePicker::SetUp(bool canModifyBackdrops, std::string backdropId) {
  _backdropId = std::move(backdropId);
  if (canModifyBackdrops && BackdropsManager::Instance()) {
    AddTab(Tab::Backdrop, "icon-background", Strings::backdrops);
    LoadBackdrops();
  }
  const auto* room = VirtualWorld::Room::Current();
  if (room && room->Is3D()) AddTab(Tab::Pets, "icon-animals-nature", Strings::pets);
  AddTab(Tab::All, "icon-outfit-sets", Strings::all_items);
  AddTab(Tab::Furniture, "icon-inventory-furniture", Strings::furniture);
  AddTab(Tab::Wall, "icon-bricks", Strings::walls);
  AddTab(Tab::Floor, "icon-floor", Strings::floors);
  AddTab(Tab::Interactive, "icon-hint-new", Strings::interactive);
  Select(Tab::All);
}

void UIFurniturePicker::AddTab(Tab tab, std::string_view icon, Localization::LocalizedString name) {
  auto button = Engine::Make<VisualElement>(), tile = Engine::Make<VisualElement>(), picture = Engine::Make<VisualElement>();
  auto label = Engine::Make<UILabel>();
  label->SetText(name);
  button->AddToClassList("furniture-picker__tab");
  tile->AddToClassList("tile");
  picture->AddToClassList("icon");
  picture->AddToClassList(icon);
  button->Add(tile);
  button->Add(picture);
  button->Add(label);
  BindPress(*button, [this, tab] { Select(tab); });
  _tabs->Add(button);
  _buttons[tab] = std::move(button);
}

// Works only for tabs that AddTab has made, since the button is used without a check.
void UIFurniturePicker::Select(Tab tab) {
  _tab = tab;
  for (auto& [other, button] : _buttons) button->SetCheckedPseudoState(other == tab);
  _tabs->ScrollTo(*_buttons[tab], 0.25f);
  _filters->SetDisplay(tab != Tab::Backdrop);
  _colorPicker->SetDisplay(tab != Tab::Pets);
  _backdrops->Collection()->SetDisplay(tab == Tab::Backdrop);
  _items->Collection()->SetDisplay(tab != Tab::Backdrop);
  // Has to come before Refresh: FindFurniture uses the picker's index to look into _types, and an
  // index left from a tab with more types could lie beyond the end.
  SetUpTypePicker();
  Refresh();
  _items->Collection()->ScrollToBeginning(0);
}

void UIFurniturePicker::SetUpTypePicker() {
  using enum FurnitureType;
  switch (_tab) {
    case Tab::Furniture: _types = {Misc, Seating, Table, Exterior, Decor, Block, GoldBar, CrewBanner, Portrait}; break;
    case Tab::Wall: _types = {FurnitureType::Wall, WallDecor}; break;
    // On this tab the types are more than choices: FindFurniture also lets pieces of these types
    // in when they have no use action.
    case Tab::Interactive: _types = {Projectile, Tipjar, UserGrab}; break;
    default: _types.clear();
  }
  std::vector<std::string> keys{"furniture_all"};
  for (auto type : _types) keys.push_back(KeyOf(type));
  _typePicker->SetChoiceKeys(std::move(keys));
  // Without notice, because the listener would refresh the list, which the caller does anyway.
  _typePicker->SetValueWithoutNotify({0});
  _typePicker->SetDisplay(!_types.empty());
}

// --- What the user owns

bool UIFurniturePicker::IsFiltered() const {
  if (!_search->Value().empty()) return true;
  // The backdrop tab hides these filters, so whatever is still set in them must not count there.
  // The search text counts on each tab.
  return _tab != Tab::Backdrop && (_isFavorite || _isAccountBound || _typePicker->Index() > 0 ||
                                   _colorPicker->SelectedColors() != ColorSelection{FilterTypes::ColorType::All});
}

void UIFurniturePicker::ShowChoice() {
  // Refresh alone does not scroll, so what is to start from the top after a new choice goes
  // through here.
  Refresh();
  (_tab == Tab::Backdrop ? _backdrops : _items)->Collection()->ScrollToBeginning(0);
}

void UIFurniturePicker::ClearFilters() {
  _isFavorite = _isAccountBound = false;
  _favoriteButton->SetCheckedPseudoState(false);
  _accountBoundButton->SetCheckedPseudoState(false);
  _search->SetValueWithoutNotify("");
  _colorPicker->ClearFilter();
  _typePicker->SetValueWithoutNotify({0});
  ShowChoice();
}

std::vector<UIFurniturePicker::Entry> UIFurniturePicker::FindFurniture(const ItemSearch& search) const {
  std::set<fbs::item::ColorTag> colors;
  for (auto color : _colorPicker->SelectedColors()) {
    // Colours without a tag are left out. If none remains, the set is empty and colour does not
    // restrict the list.
    if (auto tag = FilterTypes::ToColorTag(color)) colors.insert(*tag);
  }
  const int type = _typePicker->Index();
  auto isWanted = [&](const FurnitureItem& piece) {
    using enum RenderLayer;
    const auto descriptor = piece.Descriptor();
    const auto layer = descriptor->RenderLayer;
    if (descriptor->FurnitureType == FurnitureType::Backdrop || !search.Finds(piece)) return false;
    // The account-bound filter goes by whether a piece can be traded, not by IsAccountBound as for
    // pets.
    if ((_isFavorite && !piece.IsStarred) || (_isAccountBound && piece.IsTradable())) return false;
    // Index 0 stands for all, so the types are shifted by one: on the wall tab, index 2 is
    // _types[1], WallDecor.
    if (type > 0 && descriptor->FurnitureType != _types[size_t(type) - 1]) return false;
    const auto& attributes = descriptor->ShopAttributes;
    const auto isChosen = [&](auto tag) { return colors.contains(tag); };
    // Once a colour is chosen, a piece without shop attributes cannot match. One common tag is
    // enough.
    if (!colors.empty() && (!attributes || std::ranges::none_of(attributes->ColorTags, isChosen))) return false;
    switch (_tab) {
      case Tab::Furniture: return layer == RenderLayer::Furniture;
      case Tab::Wall: return IsOnLayer(layer, {RenderLayer::Wall, WallDecor});
      case Tab::Floor: return layer == RenderLayer::Floor;
      case Tab::Interactive:
        return IsOnLayer(layer, {RenderLayer::Furniture, WallDecor}) &&
               (descriptor->HasUseAction() || std::ranges::find(_types, descriptor->FurnitureType) != _types.end());
      default: return true;
    }
  };
  auto pieces = OwnedItems<FurnitureItem>();
  std::erase_if(pieces, [&](auto& piece) { return !piece->IsAvailable() || !isWanted(*piece); });
  // False sorts before true, so new pieces come first, then the rest, each by type. The stable
  // sort keeps the inventory's order among equals.
  std::ranges::stable_sort(pieces, {}, [](auto& piece) {
    return std::pair(!piece->IsNew, piece->Descriptor()->FurnitureType);
  });
  std::map<std::string, int> returned;
  // The comparison adds one for furniture and nothing for pets, which FindPets handles.
  for (auto& item : _returned) returned[item->Id] += item->Type == fbs::item::GameItemType::Furniture;
  std::vector<Entry> found;
  for (auto& piece : pieces) {
    const auto isSame = [key = piece->Key()](auto& item) { return item->Key() == key; };
    // The first stack of a kind takes all that came back, and the zero left behind keeps further
    // stacks from counting them again.
    const int back = std::exchange(returned[piece->DescriptorId()], 0);
    // With 2 available, 1 returned and 1 placed from this stack, 2 + 1 - 1 leaves 2. A stack that
    // comes to zero or less is not listed.
    const int count = piece->AvailableCount() + back - int(std::ranges::count_if(_placed, isSame));
    if (count > 0) found.push_back({piece, count});
  }
  for (auto& item : _returned) {  // the last ones of their kind
    // What no stack above took up gets its own entry. If two of a kind came back, the first gives
    // an entry of 2 and the second finds zero.
    const int count = std::exchange(returned[item->Id], 0);
    if (count > 0 && FindDescriptor<FurnitureDescriptor>(item->Id)) found.push_back({item->ToItem(), count});  // scripts may return anything
  }
  return found;
}

std::vector<UIFurniturePicker::Entry> UIFurniturePicker::FindPets(const ItemSearch& search) const {
  const auto own = User::Local() && User::Local()->Outfit ? User::Local()->Outfit->Pet() : nullptr;
  auto pets = OwnedItems<PetItem>();
  std::erase_if(pets, [&](auto& pet) {
    // Placed pets are recognised by their stack. An empty stack id matches nothing, or pets
    // without one would hide each other.
    const auto isPlaced = [stack = pet->Key().StackId](auto& item) {
      return !stack.empty() && item->Key().StackId == stack;
    };
    // The pet that belongs to the user's current outfit is not offered either.
    return !pet->IsAvailable() || (own && own->Id == pet->Id()) || std::ranges::any_of(_placed, isPlaced);
  });
  for (auto& item : _returned) {
    if (item->Type != fbs::item::GameItemType::Pet || !FindDescriptor<CharacterDescriptor>(item->Id)) continue;
    if (auto pet = std::dynamic_pointer_cast<PetItem>(item->ToItem())) pets.push_back(std::move(pet));
  }
  std::vector<Entry> found;
  for (auto& pet : pets) {
    if ((_isFavorite && !pet->IsStarred) || (_isAccountBound && !pet->IsAccountBound())) continue;
    if (search.Finds(pet->ToGameItem()->DisplayName(), pet->DescriptorId())) found.push_back({pet, 1});
  }
  return found;
}

void UIFurniturePicker::Refresh() {
  const std::string text(Trim(_search->Value()));
  // The length is that of the trimmed text in bytes. A shorter query such as "ab" is searched for
  // as if it were empty.
  const ItemSearch search(text.size() < MinQueryLength ? std::string() : text);
  const bool isFiltered = IsFiltered();
  if (_tab == Tab::Backdrop) {
    ShowBackdrops(search);
  } else if (_items->Collection()) {
    // _shown has to be filled before the cells are added, since binding a cell looks up its entry
    // by index.
    _shown = _tab == Tab::Pets ? FindPets(search) : FindFurniture(search);
    _items->Collection()->PerformUpdates([this] {
      _items->RemoveAllCells();
      _items->AddCells(int(_shown.size()));
    });
  }
  const size_t count = _tab == Tab::Backdrop ? _shownBackdrops.size() : _shown.size();
  _found->SetDisplay(isFiltered);
  _foundLabel->SetPluralText(Strings::num_items, double(count));
  _nothingFound->SetDisplay(count == 0 && (isFiltered || _tab != Tab::Backdrop));  // those may be on their way
  _nothingFoundLabel->SetKey(isFiltered ? "no_results" : "nothing_here_yet");
}

// Both lists replace the earlier ones, so the caller passes everything that is pending, not just
// what changed.
void UIFurniturePicker::SetPending(GameItems placed, GameItems returned) {
  _placed = std::move(placed);
  _returned = std::move(returned);
  Refresh();
}

void UIFurniturePicker::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The screen may have been turned and the inventory changed while the view was not displayed,
  // when it does not listen, so both are caught up on here.
  FollowOrientation();
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) {
    // Refresh would only filter the old _available again. The load fetches the backdrops anew and
    // refreshes the list itself when it is done.
    if (_tab == Tab::Backdrop) LoadBackdrops();
    else Refresh();
  });
  Refresh();
}

void UIFurniturePicker::OnDispose() {
  // The load writes to this view when its answer arrives, so it is cancelled before the view goes.
  _loadingBackdrops.Cancel();
  auto forget = [this](auto pieces) {
    for (auto& piece : pieces) {
      if (_seen.contains(piece->DescriptorId())) piece->IsNew = false;
    }
  };
  forget(OwnedItems<FurnitureItem>());
  forget(OwnedItems<PetItem>());
}

// --- What is behind the room

void UIFurniturePicker::BindBackdrops() {
  auto makeCell = [this](int) {
    auto cell = UIView::Instantiate<UIFurnitureCell>();
    // The index is looked up at the time of the press, because the list may have been replaced
    // since the cell was made. A cell that is not in the list gives null, and the press does
    // nothing.
    auto shown = [this, cell = cell.get()]() -> const Backdrop* {
      const int index = _backdrops->IndexOf(*cell);
      return index < 0 ? nullptr : &_shownBackdrops[size_t(index)];
    };
    auto choose = [this, shown] {
      const auto* backdrop = shown();
      // Pressing the selected backdrop again asks for none. _backdropId is not changed here; that
      // is left to SelectBackdrop.
      if (backdrop && OnBackdrop) OnBackdrop(backdrop->item->Id == _backdropId ? nullptr : backdrop->item);
    };
    BindPress(*cell, choose, {.onLongPress = [shown] {
                const auto* backdrop = shown();
                if (backdrop && backdrop->isOwned) ShowInfo(backdrop->item->ToItem());
              }});
    return cell;
  };
  _backdrops->SetProvider(std::make_shared<UICollectionDelegateProvider>(makeCell, [this](UIView& cell, int index) {
    auto& [item, isLocked, isForSubscribers, isOwned] = _shownBackdrops.at(size_t(index));
    static_cast<UIFurnitureCell&>(cell).Show(*item, {.IsSelected = item->Id == _backdropId,
                                                     .IsForSubscribers = isForSubscribers,
                                                     .IsLocked = isLocked,
                                                     .IsOwned = isOwned});
  }));
}

void UIFurniturePicker::LoadBackdrops() {
  _loadingBackdrops.Run([this](Newest::Turn turn) {
    return KeepAsking("UIFurniturePicker.LoadBackdrops", [this, turn]() -> Task<> {
      const auto all = co_await Module::Get<BackdropsManager>().GetAvailableBackdropsAsync();
      // A later load makes this answer outdated. As the list is cleared only after this check, the
      // previous backdrops stay in place until the newest answer is there.
      if (!turn.IsNewest()) co_return;
      _available.clear();
      for (auto& item : all->FromCurrentSubscriptionTier) _available.push_back({.item = item, .isForSubscribers = true});
      for (auto& item : all->SubscriptionLocked) {
        _available.push_back({.item = item, .isLocked = true, .isForSubscribers = true});
      }
      for (auto& item : all->Owned) _available.push_back({.item = item, .isOwned = true});
      for (auto& item : all->Free) _available.push_back({.item = item});
      if (_tab == Tab::Backdrop) Refresh();
    });
  });
}

void UIFurniturePicker::ShowBackdrops(const ItemSearch& search) {
  _shownBackdrops.clear();
  std::ranges::copy_if(_available, std::back_inserter(_shownBackdrops), [&](auto& backdrop) {
    const auto descriptor = backdrop.item->Descriptor();
    if (search.IsEmpty()) return true;
    // Locked backdrops are listed only without a search. One without a descriptor has no name to
    // compare and drops out of a search too.
    return !backdrop.isLocked && descriptor && search.Finds(descriptor->Name, descriptor->Id);
  });
  _backdrops->Collection()->PerformUpdates([this] {
    _backdrops->RemoveAllCells();
    _backdrops->AddCells(int(_shownBackdrops.size()));
  });
}

void UIFurniturePicker::SelectBackdrop(std::string id) {
  // The id is copied and not moved, because the comparison still reads it after the exchange.
  if (std::exchange(_backdropId, id) == id) return;
  // Only cells on view have to be bound again to move the selection; others read _backdropId when
  // they are bound. The loop runs over a copy of the list of cells.
  for (auto& [cell, index] : std::vector(_backdrops->VisibleCells())) _backdrops->Provider()->BindCell(*cell, index);
}

}  // namespace Vaziza::UI
