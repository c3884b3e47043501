/*
 * Offers a super boost or an energy refill, and keeps the boost's button in the room up to date.
 * AskWhichToUse builds the popup for both: a card for each item, whose press runs the Use it was
 * given and then closes the popup. UIEventSuperBoostHudHead listens to signals and a timer, which
 * lead to Update; that decides whether the head is shown, and Tick fills it only if so. Press
 * opens the popup of a running boost or asks for a new one.
 */
#include "screens/events/SuperBoost.h"

#include "commands/Shop.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/events.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/events/EventLook.h"
#include "social/INewUserJourneyManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/images/RadialProgress.h"
#include "ui/images/UIImage.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventSuperBoostItemCell, UIView)
VIEW_CLASS(UIEventSuperBoostHudHead, UIView,
           {"hide-when-boost-expired", &UIEventSuperBoostHudHead::SetHideWhenBoostExpired},
           {"hide-with-event-popup", &UIEventSuperBoostHudHead::SetHideWithEventPopup})

using Events::EventManager;

// Ids in the backpack; Golden also gives its card a look of its own.
static constexpr std::string_view Golden = "stage_bonus_time_2", Normal = "stage_bonus_time_1";

Ref<UIEventSuperBoostItemCell> UIEventSuperBoostItemCell::Instantiate(const CollectibleItem& item,
                                                                      std::function<void()> onPress) {
  auto cell = UIView::Instantiate<UIEventSuperBoostItemCell>();
  cell->_image->Load(item.ImageUrl());
  cell->_nameLabel->SetPrelocalizedText(item.Subtitle);
  SetAmount(*cell->_amountLabel, Saturate<int32_t>(item.Count()));
  // Only a look: a card with nothing left can still be pressed, and then leads to the item
  // collection.
  cell->EnableInClassList("event-item-cell--none", item.Count() < 1);
  cell->EnableInClassList("event-super-boost-item-cell--golden", item.DescriptorId() == Golden);
  BindPress(*cell, std::move(onPress));
  return cell;
}

// --- Which of two things one uses up: a card in the middle, which goes with the choice

using Use = std::function<Task<>(EventManager& manager, std::string eventId, std::string itemId)>;

static void AskWhichToUse(UIGenericMenu::Configuration question, std::array<std::string_view, 2> ids, Use use) {
  const auto* backpack = Module::TryGet<BackpackManager>();
  if (!backpack) return;
  auto row = Engine::Make<Engine::VisualElement>();
  row->AddToClassList("row");
  // The cards exist before the menu does, so they share this holder, which is filled once the menu
  // is open. Weak, so that the cards don't keep alive the menu they lie in.
  const auto menu = std::make_shared<Weak<UIView>>();
  for (const auto id : ids) {
    const auto item = backpack->GetCollectibleItem(id);
    if (!item) continue;
    row->Add(UIEventSuperBoostItemCell::Instantiate(*item, [menu, item, use] {
      const auto there = menu->lock();
      // Asked at the press, not when the menu opened: the event may have ended or changed.
      const auto event = Module::Get<EventManager>().ActiveEvent();
      if (!there || !event) return;
      if (item->Count() < 1) {
        ClosePopupOrNavigateBack(*there);
        return OpenEventItemCollection();
      }
      there->RunAsync([there = there.get(), use, id = event->EventId, item](Ref<AsyncContext>) -> Task<> {
        co_await use(*EventManager::Instance(), id, item->DescriptorId());
        // Reached only if use didn't throw, so after an error this leaves the card open. The user
        // may also have closed it while the answer was on its way.
        if (!there->IsDisposed()) ClosePopupOrNavigateBack(*there);
      });
    }));
  }
  row->Schedule([menu] {  // what it is for may be over
    const auto there = menu->lock();
    if (!there || Module::Get<EventManager>().ActiveEvent()) return;
    // Forgotten first, so that the next round finds no menu and closes nothing twice.
    menu->reset();
    ClosePopupOrNavigateBack(*there);
  }, {.every = 0.5}).Keep();
  if (question.Content) {
    auto content = Engine::Make<Engine::VisualElement>();
    content->Add(question.Content);
    content->Add(row);
    question.Content = content;
  } else question.Content = row;
  question.Buttons = {UIGenericMenu::Button::Cancel()};
  *menu = UIGenericMenu::Open(question);
}

void OpenEnergyRefill() {
  AskWhichToUse({.Title = Strings::refill_your_energy, .Icon = UIGenericMenu::IconType::EnergyRefill},
                {"energy_refill_max", "energy_refill_small"},
                [](EventManager& manager, std::string eventId, std::string itemId) -> Task<> {
                  co_await manager.RefillEnergyAsync(eventId, itemId);
                });
}

static void AskForSuperBoost() {
  auto about = Engine::Make<UILabel>(Strings::super_boost_description);
  about->AddToClassList("generic-menu__about");
  AskWhichToUse({.Title = Strings::super_boost_your_tickets_question,
                 .Icon = UIGenericMenu::IconType::SuperBoost,
                 .Content = about},
                {Golden, Normal}, [](EventManager& manager, std::string eventId, std::string itemId) -> Task<> {
                  // A refusal comes as false, not as an exception, so the menu still closes after
                  // the toast.
                  if (!co_await manager.StartSuperBoostAsync(eventId, itemId)) Notify(Toast::Error(Strings::unknown_error));
                });
}

// --- In the room

void UIEventSuperBoostHudHead::Bind() {
  BindPress(*_button, [this] { Press(); });
  const auto update = [this](auto&) { Update(); };
  _listening.push_back(Signal::AddListener<Signals::RoomLoaded>(update));
  _listening.push_back(Signal::AddListener<Signals::BackpackUpdated>(update));
  _listening.push_back(Signal::AddListener<Events::EventThemeUpdated>(update));
  _listening.push_back(Signal::AddListener<Events::SuperBoostActivated>(update));
  // The head learns of the keyboard and the event popup only through their signals, so flags keep
  // the last state for later updates.
  _listening.push_back(Signal::AddListener<NativeKeyboardSizeChanged>([this](auto& change) {
    _hasKeyboard = change.To > 0;
    Update();
  }));
  _listening.push_back(Signal::AddListener<Events::EventPopupShown>([this](auto&) {
    _eventPopupShown = true;
    Update();
  }));
  _listening.push_back(Signal::AddListener<Events::EventPopupHidden>([this](auto&) {
    _eventPopupShown = false;
    Update();
  }));
  Update();
}

void UIEventSuperBoostHudHead::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The ring has to move each second, not only when a signal comes.
  WhileDisplayed(Schedule([this] { Update(); }, {.every = 1}));
}

// The listeners capture this, so they must go when the view does.
void UIEventSuperBoostHudHead::OnDispose() { _listening.clear(); }

// The one place that decides, whatever has happened.
void UIEventSuperBoostHudHead::Update() {
  const auto* manager = EventManager::Instance();
  const auto* journey = Module::TryGet<INewUserJourneyManager>();
  const bool isNew = journey && journey->ShowOnlyMissionsWidget();  // who doesn't know of the event yet
  // These limits bear only on beginning a boost: one that runs is shown also to new users and with
  // hide-when-boost-expired.
  const bool canBegin = manager && manager->AreSuperBoostItemsSupported() && !_hideWhenBoostExpired && !isNew;
  const bool isShown = manager && manager->IsEventActive() && (manager->IsSuperBoostActive() || canBegin) &&
                       !manager->ShouldHideSuperBoost() && !_hasKeyboard && !(_hideWithEventPopup && _eventPopupShown);
  EnableInClassList("event-super-boost-hud-head--hidden", !isShown);
  // Tick reads the manager unchecked; isShown has made sure that there is one.
  if (isShown) Tick();
}

void UIEventSuperBoostHudHead::Tick() {
  const auto& manager = *EventManager::Instance();
  const auto* backpack = Module::TryGet<BackpackManager>();
  if (!backpack) return;
  const auto golden = backpack->GetCollectibleItem(Golden), normal = backpack->GetCollectibleItem(Normal);
  const bool isActive = manager.IsSuperBoostActive();
  // SuperBoost is a factor and the bonus is what it adds: 1.5 fits a bonus of 0.5. Compared with
  // some slack, as floats seldom match exactly.
  const bool isGolden = golden && std::abs(manager.SuperBoost() - 1 - golden->SuperBoostBonus) < 0.01f;
  // With no boost running the golden one is on display; a running boost that isn't golden shows
  // the normal one.
  const auto item = !isActive || isGolden ? golden : normal;
  _indicator->SetDisplay(!isActive);
  const std::chrono::duration<float> left = manager.SuperBoostEndsAt() - Clock::Current().UtcNow();
  const auto all = item ? float(item->SuperBoostDuration.count()) : 0;
  // The share that is left: 30 of 120 seconds give 25. Clamped, since the end may have just
  // passed; without an item the ring stays at 0.
  _progress->SetProgress(isActive && all > 0 ? std::clamp(left.count() / all * 100, 0.f, 100.f) : 0);
  EnableInClassList("event-super-boost-hud-head-no-boost-item", !item);
  const auto image = item ? item->ImageUrl() : "";
  // Tick runs every second, so the image is loaded only when its address changes.
  if (std::exchange(_shownImage, image) != image) _buttonIcon->Load(image);
}

void UIEventSuperBoostHudHead::Press() {
  const auto& manager = *EventManager::Instance();
  // With no boost running and no support for the items, a press does nothing.
  if (manager.IsSuperBoostActive()) ScheduleCommand(OpenActiveSuperBoostPopup{manager.SuperBoostEndsAt()});
  else if (manager.AreSuperBoostItemsSupported()) AskForSuperBoost();
}

}  // namespace Vaziza::UI
