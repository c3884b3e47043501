/*
 * Shows the saved outfits as a grid, with a tile in front for saving the current look, and lets
 * the user wear, add or delete them. RefreshOutfits fetches the outfits, loads their descriptors,
 * corrects colours and hands over to RenderOutfits, which makes the cells. Adding and deleting
 * change only what the OutfitManager keeps; the grid follows when SavedOutfitsChanged leads to
 * another refresh. _canAdd shifts all indices by one while the add tile is there, so it has to
 * change together with the cells.
 */
#include "screens/closet/UISavedOutfits.h"

#include "avatar/CharacterImageOptions.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/OutfitManager.h"
#include "l10n/strings/screens/closet.h"
#include "net/InBackground.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/closet/Wardrobe.h"
#include "shop/IPremiumManager.h"
#include "shop/ShopSignals.h"
#include "shop/Subscription.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/CharacterPictureProvider.h"
#include "ui/images/ItemImageProviders.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISavedOutfitCell, UIView)
VIEW_CLASS(UISavedOutfitAddCell, UIView)
VIEW_CLASS(UISavedOutfitCellList, UIView)

namespace {

// How many outfits can be saved without the subscription feature. It is checked in Add, not in
// CanAddMore, so the add tile stays and leads to the premium overview.
constexpr int UsualSlots = 36;

std::optional<int> SubscribedSlots() {  // none: the user has the usual ones
  const auto* premium = Module::TryGet<IPremiumManager>();
  if (!premium || !premium->HasFeature(fbs::shop::AnySubscriptionFeature::SubscriptionSavedOutfits)) return std::nullopt;
  const auto info = premium->ActiveSubscriptionInfo();
  // Without info about the active subscription the user is treated like one who has none.
  return info ? std::optional(info->Features.SavedOutfitSlots) : std::nullopt;
}

bool IsAllKnown(const Outfit& outfit) {
  return std::ranges::all_of(outfit.Clothing(), [](auto& piece) { return piece.Descriptor() != nullptr; });
}

}  // namespace

// --- One of them

void UISavedOutfitCell::BindOutfit(const SavedOutfit& outfit, const Ref<Wardrobe>& wardrobe) {
  _wardrobe = wardrobe;
  // The cell keeps a copy, since the list's vector can be replaced while a menu is open.
  _outfit = outfit;
  const auto& look = *outfit.Outfit;
  const auto* inventory = InventoryManager::Instance();
  // Without an inventory nothing can be found missing, so the outfit counts as complete.
  _hasAllItems = !inventory || inventory->HasAllOutfitItems(look);
  // The pet is taken out of the figure's picture because it has an image of its own.
  _image->Load(std::make_shared<CharacterPictureProvider>(
      CharacterPicture{.Outfit = {look.WithPet(nullptr)}, .Options = CharacterImageOptions::Figure(), .Animation = "idle"}));
  _petImage->SetDisplay(look.Pet() != nullptr);
  if (look.Pet()) _petImage->Load(std::make_shared<PetImageProvider>(look.Pet(), ItemImageOptions()));
  _alertIcon->SetDisplay(!_hasAllItems);
  EnableInClassList("saved-outfit-cell--missing", !_hasAllItems);
  SetCheckedPseudoState(wardrobe->Editor.IsWorn(look));
  BindPress(*this, [this] { OnPress(); }, {.onLongPress = [this] {
    UIGenericMenu::Open({.User = ModelOf(*_outfit.Outfit),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive,
                                      .Text = Strings::delete_look,
                                      .Callback = [remove = OnDelete, outfit = _outfit] { remove(outfit); }}}});
  }});
}

void UISavedOutfitCell::OnPress() {
  // The look is copied too: the menu below may call this when the cell already shows another
  // outfit.
  const auto wear = [wardrobe = _wardrobe, look = *_outfit.Outfit] { wardrobe->Editor.Wear(look); };
  if (_hasAllItems) return wear();
  UIGenericMenu::Open({.Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::items_missing_from_saved_look),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary25,
                                    .Text = Strings::wear_available_only,
                                    .Callback = wear},
                                   {.Type = UIGenericMenu::ButtonType::Destructive,
                                    .Text = Strings::delete_look,
                                    .Callback = [remove = OnDelete, outfit = _outfit] { remove(outfit); }}}});
}

void UISavedOutfitCell::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnDelete = nullptr;
}

// --- All of them

class UISavedOutfitCellList::Provider final : public UICollectionProvider {
 public:
  explicit Provider(UISavedOutfitCellList& list) : _list(list) {}
  // Two types keep the add tile and the outfit cells from being reused for each other.
  int TypeForIndex(int index) override { return IsAdd(index) ? 1 : 0; }
  Ref<UIView> CellForIndex(int index) override {
    if (!IsAdd(index)) return UIView::Instantiate<UISavedOutfitCell>();
    auto cell = UIView::Instantiate<UISavedOutfitAddCell>();
    BindPress(*cell, [this] { _list.Add(); });
    return cell;
  }
  void BindCell(UIView& view, int index) override {
    if (IsAdd(index)) return;
    auto& cell = static_cast<UISavedOutfitCell&>(view);
    cell.OnDelete = WhileThere(_list, [&list = _list](auto& outfit) { list.Delete(outfit); });  // asked in a menu
    // _canAdd counts as 0 or 1 here: with the add tile, cell 1 shows outfit 0.
    cell.BindOutfit(_list._outfits->at(size_t(index - _list._canAdd)), _list._wardrobe);
  }

 private:
  bool IsAdd(int index) const { return _list._canAdd && index == 0; }
  UISavedOutfitCellList& _list;
};

Ref<UISavedOutfitCellList> UISavedOutfitCellList::Instantiate(Ref<Wardrobe> wardrobe) {
  auto list = UIView::Instantiate<UISavedOutfitCellList>();
  list->_wardrobe = std::move(wardrobe);
  auto layout = std::make_shared<UICollectionGridLayout>();
  layout->CellSizeProvider = [](float width) {  // tiles of one floor: nothing between them
    constexpr float widest = 150;
    // A width of 390 gives 3 columns of 129.99, and 200 gives 2 of 99.99. The small cut keeps
    // rounding from pushing the last one onto the next line.
    const float cell = width / std::max(std::ceil(width / widest), 2.0f) - 0.01f;
    return Vector2{cell, cell * 180 / 126};
  };
  list->_outfitGrid->SetCellLayout(layout);
  list->_outfitGrid->SetProvider(std::make_shared<Provider>(*list));
  // Until the first outfits have come, it isn't known whether there are none.
  list->_saveOutfitDisplay->SetDisplay(false);
  BindPress(*list->_saveOutfitButton, [list = list.get()] { list->Add(); });
  return list;
}

void UISavedOutfitCellList::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_wardrobe) return;
  WhileDisplayed(_wardrobe->Editor.Changed.Add([this] {
    // What is worn can decide whether the look may be saved, so the add tile may have to come or
    // go, and that moves every index.
    if (_outfits && _canAdd != CanAddMore()) return RenderOutfits();
    for (auto& [cell, index] : _outfitGrid->VisibleCells()) {
      const auto place = size_t(index - _canAdd);
      // For the add tile the place would wrap round to a huge number, so the index is tested
      // first.
      if (index >= _canAdd && place < _outfits->size()) {
        cell->SetCheckedPseudoState(_wardrobe->Editor.IsWorn(*_outfits->at(place).Outfit));
      }
    }
  }));
  ListenWhileDisplayed<Signals::SavedOutfitsChanged>([this](auto&) { RefreshOutfits(); });
  RefreshOutfits();
}

void UISavedOutfitCellList::RefreshOutfits() {
  _loading.Run([this](Newest::Turn turn) {
    return KeepAsking("UISavedOutfits.Refresh", [this, turn]() -> Task<> {
      auto outfits = co_await Module::Get<OutfitManager>().GetOutfitsAsync();
      // The code after this reads through Outfit without asking whether it is there.
      std::erase_if(outfits, [](auto& each) { return !each.Outfit; });
      std::vector<std::string> ids;
      for (auto& each : outfits) std::ranges::copy(each.Outfit->DescriptorIds(), std::back_inserter(ids));
      // CorrectColors skips outfits with unknown pieces, so the descriptors have to be there
      // before it.
      co_await LoadDescriptors<ItemDescriptor>(std::move(ids));
      // A later refresh may have begun during the waits; an older result must not replace its
      // outfits or save corrections.
      if (!turn.IsNewest()) co_return;
      CorrectColors(outfits);
      // Compared before the old list is overwritten. On the first load there is no old list, and
      // so no scrolling.
      const bool hasNew = _outfits && _outfits->size() < outfits.size();
      _outfits = std::move(outfits);
      // From here on the fetched list tells whether a look is already saved.
      _added.reset();
      RenderOutfits();
      // With 4 outfits and the add tile, the last cell is 4 - 1 + 1 = 4.
      if (hasNew) _collection->ScrollTo(*_outfitGrid, int(_outfits->size()) - 1 + CanAddMore());  // it is the last
    });
  });
}

// Colours that there are no longer get the usual one, for good. Those of subscribers stay: that is settled when the look
// is saved.
void UISavedOutfitCellList::CorrectColors(std::vector<SavedOutfit>& outfits) const {
  for (auto& each : outfits) {
    if (!IsAllKnown(*each.Outfit)) continue;
    auto corrected = ReplaceInvalidColors(*each.Outfit, true);
    // No result means that no colour had to change, so nothing is saved.
    if (!corrected) continue;
    each.Outfit = std::move(corrected);
    // The outfit is captured by value, as the vector is moved on while the saving still runs.
    Async::Run([each] {
      return InBackground("UISavedOutfits.CorrectColors", Module::Get<OutfitManager>().UpdateSavedOutfitAsync(each));
    });
  }
}

bool UISavedOutfitCellList::CanAddMore() const {
  const auto slots = SubscribedSlots();
  // Needs _outfits to be loaded. A subscriber with 50 slots and 50 outfits sees no add tile.
  if (slots && std::ssize(*_outfits) >= *slots) return false;
  const auto* inventory = Module::TryGet<IInventoryManager>();
  return !_wardrobe->MustOwnToKeep || std::ranges::all_of(_wardrobe->Editor.Current().Clothing(), [&](auto& piece) {
    const auto descriptor = piece.Descriptor();
    // A piece without a descriptor can't be judged and forbids saving. Without an inventory only
    // pieces that need no ownership pass.
    return descriptor && (!descriptor->RequiresOwnership || (inventory && inventory->HasItem(piece.Key())));
  });
}

void UISavedOutfitCellList::RenderOutfits() {
  _collection->UpdateSoon([this] {
    _outfitGrid->RemoveAllCells();
    // Set between removing and adding, so that no cell is bound with the old shift.
    _canAdd = CanAddMore();
    // Without outfits there is no add tile either: the grid is hidden and the separate save button
    // takes its place.
    if (!_outfits->empty()) _outfitGrid->AddCells(int(_outfits->size()) + _canAdd);
  });
  _saveOutfitDisplay->SetDisplay(_outfits->empty());
  _collection->SetDisplay(!_outfits->empty());
}

void UISavedOutfitCellList::Add() {
  if (!_outfits || IsRunningAsync()) return;
  const auto& look = _wardrobe->Editor.Current();
  const auto isWorn = [&](auto& each) { return _wardrobe->Editor.IsWorn(*each.Outfit); };
  // _added covers the time between saving a look and the next refresh, when a second tap would
  // save it twice.
  if (std::ranges::any_of(*_outfits, isWorn) || (_added && _wardrobe->Editor.IsWorn(*_added))) {
    return Notify(Toast::Alert(Strings::already_have_outfit));
  }
  // With 35 outfits one more can be saved; at 36 the user is sent to the premium overview.
  if (!SubscribedSlots() && std::ssize(*_outfits) >= UsualSlots) return ScheduleCommand(RouteToPremiumOverview());
  RunAsync([this, look](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<OutfitManager>().AddSavedOutfitAsync(look);
    // Reached only if the saving didn't fail, so a failed look can be tried again.
    _added = look;
  }, {.modal = false});
}

void UISavedOutfitCellList::Delete(const SavedOutfit& outfit) {
  // The outfit is copied, because the question can outlast the caller's object.
  RunAsync([this, outfit](Ref<AsyncContext>) -> Task<> {
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Icon = UIGenericMenu::IconType::Destructive,
         .Content = Engine::Make<UILabel>(Strings::confirm_delete_look),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::delete_look},
                     UIGenericMenu::Button::Cancel()}});
    if (!isSure) co_return;
    // Begins only after the answer, and lasts until the removal is done or fails.
    const Connection waiting = ShowLoadingSoon(*this);
    co_await Module::Get<OutfitManager>().RemoveSavedOutfitAsync(outfit.Id);
  }, {.modal = false, .disable = false});
}

void UISavedOutfitCellList::Reset() { _collection->ScrollToBeginning(0); }

}  // namespace Vaziza::UI
