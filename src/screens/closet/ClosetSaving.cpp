// How one leaves the closet: what is worn is saved, or given up.
#include "analytics/IAnalyticsManager.h"
#include "analytics/OutfitEvents.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/IsoDirections.h"
#include "avatar/Pet.h"
#include "commands/Items.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "device/Screen.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/OutfitManager.h"
#include "l10n/strings/screens/closet.h"
#include "screens/closet/UICloset.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/pets/UIClosetPetInventory.h"
#include "shop/IPremiumManager.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/popups/Ask.h"
#include "ui/popups/PopupKeys.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

// A single piece in such a colour is enough for the whole outfit to count.
bool HasPremiumColors(const Outfit& outfit) {
  return std::ranges::any_of(outfit.Clothing(), [](auto& piece) { return piece.ColorId.IsPremium(); });
}

}  // namespace

// Wraps an outfit in a nameless user, for what can only draw users. The outfit is a copy without
// its pet, so the given one stays as it is.
Ref<User> ModelOf(const Outfit& outfit) {
  auto model = std::make_shared<User>("", "");
  model->Outfit = std::make_shared<Outfit>(outfit.WithPet(nullptr));
  return model;
}

// What is missing is the user's to buy, or to take off.
bool UICloset::ShowNotOwned() const {
  const auto& outfit = _wardrobe->Editor.Current();
  const auto* inventory = Module::TryGet<IInventoryManager>();
  // Without an inventory nothing can be checked, and the saving goes on.
  if (!inventory) return false;
  std::vector<Ref<GameItem>> missing;
  bool isUnknown = false;
  for (auto& piece : outfit.Clothing()) {
    const auto descriptor = piece.Descriptor();
    // A piece passes if it needs no owning or the inventory has its key. One without a descriptor
    // cannot be shown as a card, but it stops the saving all the same.
    if (descriptor && (!descriptor->RequiresOwnership || inventory->HasItem(piece.Key()))) continue;
    isUnknown |= !descriptor;
    if (descriptor) missing.push_back(GameItem::Of(descriptor, {.IsAccountBound = piece.IsAccountBound, .Metadata = piece.Metadata}));
  }
  const auto& pet = outfit.Pet();
  // The pet is no part of Clothing(), so it is looked up on its own, by the same rules.
  if (pet && !inventory->HasItem(pet->Key())) {
    const auto kind = FindDescriptor<CharacterDescriptor>(pet->DescriptorId);
    isUnknown |= !kind;
    if (kind) missing.push_back(PetItem(kind, {.IsAccountBound = pet->IsAccountBound, .Metadata = pet->Metadata}, pet->Info).ToGameItem(1));
  }
  if (missing.empty() && !isUnknown) return false;
  auto items = Engine::Make<VisualElement>();
  items->AddToClassList("outfit-not-owned");
  // The cards are shown in a menu outside the closet, which is why its style sheets are handed on.
  InheritStyleSheets(*items, *this);
  for (auto& item : missing) {
    auto card = UIView::Instantiate<UITinyItemCard>();
    card->BindItem(*item);
    BindPress(*card, [item] { ShowItemInfo({.Item = item}); });
    items->Add(std::move(card));
  }
  // The count is at least one: with a single unknown piece, missing is empty and the title is
  // still made for 1.
  UIGenericMenu::Open({.Title = Strings::wearing_unavailable_items.FormatPlural(double(std::max(missing.size(), size_t(1)))),
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = items,
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::okay}}});
  // True tells Save() to stop.
  return true;
}

// Others may try the colours of subscribers on, but neither keep nor show them.
Task<bool> UICloset::MayUseColors() {
  auto* premium = Module::TryGet<IPremiumManager>();
  const auto isAllowed = [this] {
    return !HasPremiumColors(_wardrobe->Editor.Current()) || Module::Get<OutfitManager>().AllowPremiumColors();
  };
  // The outfit is read anew at each check, so the second one, after the wait, judges what is worn
  // by then.
  if (!premium || isAllowed()) co_return true;
  co_await premium->GetAndCacheActiveSubscriptionAsync();  // nobody may have asked yet
  if (isAllowed()) co_return true;
  ScheduleCommand(RouteToPremiumOverview());
  co_return false;
}

// Returns the running save only for the user's own closet. Otherwise it is nullptr: either nothing
// is set up yet, or OnSave has already been called.
Ref<AsyncContext> UICloset::Save() {
  if (!_isSetUp) return nullptr;
  if (!_mode.IsOwn()) {
    // Set before the closet closes, or OnDispose() would report it as closed without saving, or
    // save a second time.
    _isSaved = true;
    if (_mode.OnSave) _mode.OnSave(_wardrobe->Editor.Current());
    if (!_mode.LeadsToPost) ClosePopupOrNavigateBack(*this);
    return nullptr;
  }
  return RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The outfit may change during the waits below. This copy fixes what is sent, reported and
    // marked as saved.
    const auto sent = _wardrobe->Editor.Current();
    if (!co_await MayUseColors() || ShowNotOwned()) co_return;
    co_await Module::Get<OutfitManager>().SaveOutfitAsync(sent);
    // The closet may have gone during the wait. The outfit is saved then, and there is nothing
    // left to update.
    if (IsDisposed()) co_return;
    // Comes before WasSaved(), because it reads the steps the editor has taken up to this save.
    ReportSave(sent);
    _wardrobe->Editor.WasSaved(sent, WornNow());
    Refresh();
  });
}

void UICloset::ReportSave(const Vaziza::Outfit& saved) {
  auto& editor = _wardrobe->Editor;
  // The counts are taken and set back to 0, so each event tells of the time since the last one:
  // after 5 changes and a save, then 2 more and a save, the events say 5 and 2.
  Analytics::ClosetSaved event{.change_count = std::exchange(editor.ChangeCount, 0),
                               .layering_changed = editor.HasStep(OutfitEditor::Step::Layers),
                               .slider_height_changed = editor.HasStep(OutfitEditor::Step::Height),
                               .pet_saved = _pets.IsSaved,
                               .pet_changes = std::exchange(_pets.Changes, 0),
                               .pet_bindings = std::exchange(_pets.Bindings, 0)};
  for (auto& piece : saved.Clothing()) event.items.push_back(piece.DescriptorId);
  if (const auto* size = saved.BodySize()) event.slider_height_value = size->DescriptorId;
  if (auto* analytics = Module::TryGet<IAnalyticsManager>()) {
    analytics->SetUserProperty("avatar_height_value", event.slider_height_value);
  }
  Analytics::Log(event);
}

void UICloset::OpenCamera() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The colours are checked as for saving, but not whether the pieces are owned.
    if (!co_await MayUseColors() || IsDisposed()) co_return;
    const auto outfit = std::make_shared<const Vaziza::Outfit>(_wardrobe->Editor.Current());
    ScheduleCommand(RouteToClosetCamera{outfit, ToFront(_direction)});
  });
}

// Closes what is open inside the closet and tells whether that was all there was to do. On false
// the caller goes on to leave the closet itself.
bool UICloset::CloseInner() {
  if (!_panel) return false;
  // Runs once the question about binding is settled. What was tried on is taken back first, then
  // leaving starts again from GoBack().
  const auto leave = WhileThere(*this, [this] {
    if (_petInventory) _petInventory->Revert();
    GoBack();
  });
  if (_petInventory && _petInventory->AskToBind(leave)) return true;  // or what is tried on would be lost
  // A closet opened for a pet has nothing to show behind this panel, so leaving the one is leaving
  // the other.
  if (_mode.Pet) return false;
  if (_petInventory) _petInventory->Revert();
  ShowPanel(nullptr);
  return true;
}

void UICloset::GoBack() {
  if (!CloseInner()) ClosePopupOrNavigateBack(*this);
}

void UICloset::ShouldClose(UIPopup::CloseDelegate answer) {
  // With a panel open, the first attempt only closes the panel and the popup stays. The next one
  // gets to the question about unsaved changes.
  if (CloseInner()) return answer(false);
  if (!IsUnsaved()) return answer(true);
  // The shared pointer keeps the closet alive until the answer has been given.
  Async::Run([self = Share(), this, answer]() -> Task<> { answer(co_await MayLeaveAsync()); });
}

// Asked both when the popup closes and when the window does. True means that the closet may go.
Task<bool> UICloset::MayLeaveAsync() {
  const auto self = Share();
  while (!IsDisposed() && IsRunningAsync()) co_await Async::Delay(100);  // it is being saved
  // A save that was just waited for may have left nothing to ask about.
  if (IsDisposed() || !IsUnsaved()) co_return true;
  // An earlier question still on the screen is taken away, so that two do not lie on top of each
  // other.
  if (const auto asked = _question.lock()) ClosePopupOrNavigateBack(*asked, false);  // they close the window now
  // There are three outcomes: true to save, false to leave without saving, and no value for
  // cancelling, whose button has no callback.
  const auto saves = co_await Ask<bool>([this](auto answer) {
    using enum UIGenericMenu::ButtonType;
    const auto menu = UIGenericMenu::Open(
        {.Icon = UIGenericMenu::IconType::Alert,
         .Content = Engine::Make<UILabel>(Strings::save_changes_prompt),
         .Buttons = {{.Type = Primary, .Text = Strings::save_changes, .Callback = answer.With(true)},
                     {.Type = Destructive, .Text = Strings::leave_without_saving, .Callback = answer.With(false)},
                     {.Type = PrimaryTextNoOutline, .Text = Strings::cancel}}},
        {.ParentView = UIErrorPopup::IsOpen() ? TopmostPopup(*Screen::Root()) : nullptr});
    _question = menu;
    return menu;
  });
  if (saves == true && !IsDisposed()) co_await Save()->WhenCompleted();
  // Cancelling gives false and leaving without saving gives true. After a save it depends on the
  // result: if the colours or a missing piece stopped it, the outfit is still unsaved and the
  // closet stays.
  co_return saves && (!*saves || IsDisposed() || !IsUnsaved());
}

}  // namespace Vaziza::UI
