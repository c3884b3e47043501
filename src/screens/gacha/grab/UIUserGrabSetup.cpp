/*
 * Lets the owner fill a machine that isn't running yet with items and set its name, price and
 * odds. Load finds the saved grab or starts an empty one and hands it to Take. Choices from the
 * item picker and the editor pages meet in Change, which sends them to IUserGrabManager as a
 * function on the grab and passes the saved result to Take again. Once the grab is enabled,
 * LeaveToOthers routes to the page for running machines and closes this one.
 */
#include "screens/gacha/grab/UIUserGrabSetup.h"

#include "commands/Items.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/ObjectId.h"
#include "items/InventorySignals.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/gacha/grab.h"
#include "notify/InAppNotifications.h"
#include "rooms/RoomInfo.h"
#include "screens/gacha/grab/UIUserGrabEditors.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/Ask.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserGrabPlusCell, UIView)
VIEW_CLASS(UIUserGrabSetup, UserGrabPage)

namespace {

// A plus, and what is in the machine.
class GrabItemsProvider final : public UICollectionProvider {
 public:
  GrabItemsProvider(Ref<const UserGrab> grab, std::function<void()> pick) : _grab(std::move(grab)), _pick(std::move(pick)) {}
  // Cell 0 is the plus, so each item sits one cell further on: three items make four cells, and
  // cell 3 shows Items[2].
  void Bind() override { AddCells(int(_grab->Items.size()) + 1); }
  // The plus has a type of its own, 1 against 0, so that its cell isn't reused for a card; the
  // cast in BindCell relies on that.
  int TypeForIndex(int index) override { return index == 0; }
  Ref<UIView> CellForIndex(int index) override {
    if (index > 0) return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default);
    auto plus = UIView::Instantiate<UIUserGrabPlusCell>();
    BindPress(*plus, _pick);
    return plus;
  }
  void BindCell(UIView& cell, int index) override {
    if (index == 0) return;
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto& item = _grab->Items[size_t(index) - 1];
    card.BindItem(item);
    card.OnPress = [item] {
      ShowItemInfo({.Mode = ItemInfoMode::UserGrabItemEdit, .Item = item, .Details = ItemInfoConfiguration::UserGrabItemEditInfo()});
    };
  }

 private:
  const Ref<const UserGrab> _grab;
  const std::function<void()> _pick;
};

}  // namespace

Ref<UIUserGrabSetup> UIUserGrabSetup::Instantiate(const std::string& entityId, const std::string& grabId, bool canClaim) {
  auto page = UIView::Instantiate<UIUserGrabSetup>();
  page->SetUp(grabId, entityId, canClaim);
  return page;
}

void UIUserGrabSetup::Bind() {
  UserGrabPage::Bind();
  // Goes out with the item picker and comes back in AddToGrab, so that items chosen for something
  // else are ignored.
  _token = ObjectId::GenerateNewId().ToString();
  _enableButton->SetEnabled(false);
  _grabHistoryButton->SetDisplay(false);
  BindPress(*_grabHistoryButton, [this] { ShowHistory(); });
  BindPress(*_enableButton, [this] { Enable(); });
  BindPress(*_grabNameElement, [this] { ChangeName(); }, {.effect = PressEffect::Highlight});
  BindPress(*_grabPriceElement, [this] { ChangePrice(); }, {.effect = PressEffect::Highlight});
  BindPress(*_grabOddsElement, [this] { ChangeProbabilities(); }, {.effect = PressEffect::Highlight});
  // The pages on which one chooses cover this one.
  _listening.push_back(Signal::AddListener<Signals::AddToGrab>([this](auto& chosen) {
    if (chosen.Token == _token) Change([items = chosen.Items](UserGrab& grab) { grab.AddItems(items); });
  }));
  _listening.push_back(Signal::AddListener<Signals::UserGrabItemQuantityUpdate>([this](auto& update) {
    Change([item = update.Item->WithAmount(update.NewAmount)](UserGrab& grab) { grab.UpdateItemQuantity(item); });
  }));
}

void UIUserGrabSetup::OnDisplayBegin() {
  UserGrabPage::OnDisplayBegin();
  // Nobody has to be told of what they are looking at.
  WhileDisplayed(InAppNotificationManager::MakeBannersFor<RouteToUserGrabClaim>(
      [this](InAppNotification notification, RouteToUserGrabClaim route) -> Task<Ref<Banner>> {
        const bool isThisOne = _grab && _grab->Id == route.UserGrabId;
        co_return isThisOne ? nullptr : notification.MakeBanner();
      }));
}

void UIUserGrabSetup::Load() {
  if (_grab || _entityId.empty()) return;
  if (_grabId.empty()) _grabId = Module::Get<IUserGrabManager>().FindSavedId(_entityId);
  if (!_grabId.empty()) return UserGrabPage::Load();
  const auto* room = VirtualWorld::Room::Current();  // it has just been put up
  const auto& me = User::Local();
  const auto info = room ? room->Info() : nullptr;
  Take(UserGrab::Empty(room ? room->Id() : "", info ? info->Address.InstanceId.value_or("") : "", me,
                       Strings::users_grab.Format(me ? me->ShownName() : "")));
}

// --- What there is

void UIUserGrabSetup::Show() {
  // Comes first, so that a running machine isn't laid out for editing.
  if (_grab->State == fbs::shop::UserGrabState::Enabled) return LeaveToOthers();  // the room may not have heard of it
  ShowItems();
  _name->SetEmojiPrelocalizedText(_grab->Title);
  const auto cost = FindCurrency(_grab->Cost);
  _drawPriceLabel->SetPrelocalizedText(cost ? cost->DisplayName(true) : fmt::to_string(_grab->Cost.Amount));
  _grabOddsAlertIcon->SetDisplay(!_grab->HasAllProbabilities());
  // Odds belong to the rarities of the items, so an empty machine has none to set.
  _grabOddsElement->SetEnabled(!_grab->Items.empty());
  _enableButton->SetEnabled(_grab->CanBeEnabled());
  _grabHistoryButton->SetDisplay(!_grab->Id.empty());
}

void UIUserGrabSetup::ShowItems() {
  // Adds up amounts, not entries: 3 of one item and 2 of another count as 5.
  int64_t count = 0;
  for (auto& item : _grab->Items) count += item->Amount;
  _itemsSectionTitleLabel->SetText(Strings::number_of_items, count);
  // A provider keeps the grab it was made with, so a new grab needs a new provider.
  _itemsSection->SetProvider(std::make_shared<GrabItemsProvider>(_grab, [this] {
    ScheduleCommand(OpenItemPicker{MyItemsMode::UserGrabMultipleSelectPicker, _token});
  }));
}

// --- What changes

void UIUserGrabSetup::Change(IUserGrabManager::Edit edit) {
  if (!_grab) return;
  // Holds the grab, the edit and a watch on the page, not the page itself: if the page is gone
  // when the manager answers, the edit has still been sent and just isn't shown.
  Async::Run([grab = _grab, entityId = _entityId, edit = std::move(edit), page = Watch(*this)]() -> Task<> {
    const auto saved = co_await Module::Get<IUserGrabManager>().ChangeUserGrabAsync(grab, entityId, [edit](UserGrab& changed) {
      edit(changed);
      // Runs after the edit, so that it sees the grab as edited.
      changed.UpdateProbabilities();
    });
    if (const auto there = std::static_pointer_cast<UIUserGrabSetup>(page())) there->Take(saved);
  });
}

void UIUserGrabSetup::ChangeName() {
  if (!_grab) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto name = co_await Ask<std::string>([this](auto answer) { return UIUserGrabSetName::Open(_grab->Title, answer); });
    if (name) Change([name = *name](UserGrab& grab) { grab.Title = name; });
  }, {.modal = false, .disable = false});
}

void UIUserGrabSetup::ChangePrice() {
  // The tax is fetched before the editor opens, and the page isn't disabled meanwhile, so without
  // IsRunningAsync a second press could open a second editor.
  if (!_grab || IsRunningAsync()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const int tax = co_await Module::Get<IUserGrabManager>().GetTaxPercentageAsync();
    const auto price = co_await Ask<int>([=, this](auto answer) {
      return UIUserGrabSetPrice::Open(_grab->Cost.Amount, tax, answer);
    });
    if (price) Change([price = *price](UserGrab& grab) { grab.Cost = {CurrencyCost::CurrencyType::Gold, price}; });
  }, {.modal = false, .disable = false});
}

void UIUserGrabSetup::ChangeProbabilities() {
  if (!_grab || _grab->Items.empty()) return;
  std::vector<RarityProbabilityPair> odds;
  for (auto& item : _grab->Items) {  // the rarest first
    // Only neighbours are compared, so Items must be grouped by rarity: A, A, B, C gives three
    // rows, but A, B, A would give A twice.
    if (!odds.empty() && odds.back().Rarity == item->Rarity) continue;
    const auto known = std::ranges::find(_grab->Probabilities, item->Rarity, &RarityProbabilityPair::Rarity);
    // A rarity with no probability yet starts at 0. The odds page won't save a 0, and gives the
    // last rarity what the others leave.
    odds.push_back({item->Rarity, known == _grab->Probabilities.end() ? 0 : known->Probability});
  }
  RunAsync([this, odds](Ref<AsyncContext>) -> Task<> {
    const auto changed = co_await Ask<std::vector<RarityProbabilityPair>>([&](auto answer) { return UIUserGrabSetOdds::Open(odds, answer); });
    if (changed) Change([changed = *changed](UserGrab& grab) { grab.Probabilities = changed; });
  }, {.modal = false, .disable = false});
}

void UIUserGrabSetup::Enable() {
  if (!_grab || !_grab->CanBeEnabled()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<IUserGrabManager>().EnableUserGrabAsync(true, _grab->Id);
    // Must wait for the call to return: a throw skips it, and the page stays.
    LeaveToOthers();
  });
}

// A machine that runs has a page of its own.
void UIUserGrabSetup::LeaveToOthers() {
  // Show and Enable can both lead here; the first call wins, so there is one route and one close.
  if (std::exchange(_hasLeft, true)) return;
  // The true says that the machine is enabled, so both routes make OpenOwn choose the spin page.
  if (std::exchange(_canClaim, false)) ScheduleCommand(RouteToUserGrabClaim{_grab->Id, _entityId, true});
  else ScheduleCommand(RouteToUserGrabSetup{_grab->Id, _entityId, true});
  // Comes after the routes, which still read _grab and _entityId. The page may have been disposed
  // during the wait in Enable, and then there is nothing to close.
  if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
