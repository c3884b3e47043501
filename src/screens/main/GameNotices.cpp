/*
 * Turns signals, server messages and some uncaught exceptions into toasts, popups and routes to
 * other screens. The constructor sets up the listeners group by group, and their connections are
 * kept in one list as long as the object lives. Handlers that could repeat themselves keep a weak
 * reference to the view they opened last and look there first. Received items take one of two
 * ways: direct purchases go through a shared queue that shows one popup after another, and the
 * others become a toast.
 */
#include "screens/main/GameNotices.h"

#include "analytics/ShopTracking.h"
#include "commands/Account.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/RichText.h"
#include "core/UncaughtExceptions.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/main.h"
#include "net/Envelope.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/CurrentRoom.h"
#include "screens/cash/UICashShopSalePopup.h"
#include "screens/events/EventHints.h"
#include "screens/events/EventLook.h"
#include "screens/feed/FeedCommands.h"
#include "screens/main/Game.h"
#include "screens/main/ShareSheet.h"
#include "screens/main/UISpamDetected.h"
#include "screens/safety/AgePrompts.h"
#include "screens/safety/Report.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "screens/start/UIRegistrationFindFriends.h"
#include "shop/CashShopPage.h"
#include "shop/IapItem.h"
#include "shop/PurchaseSignals.h"
#include "shop/ShopSignals.h"
#include "social/CrewRecords.h"
#include "social/User.h"
#include "ui/EventConstants.h"
#include "ui/popups/Ask.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/InternalLinkProcessor.h"
#include "world/RoomTip.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

// What says the same again renews what is there: nobody wants to close thirty alike. It outlasts a window that turns,
// and these listeners don't.
static Ref<UIView> IfOpen(const Weak<UIView>& last) {
  // Null stands for never opened, freed or disposed, so a caller needs just one test before it
  // opens a new view.
  auto view = last.lock();
  return view && !view->IsDisposed() ? view : nullptr;
}

GameNotices::GameNotices(Game& game) : _game(game) {
  ListenToModerators();
  ListenToItems();
  ListenToPurchases();
  ListenToEvents();
  ListenToPeople();
  On<Signals::GenericError>([](auto& signal) {
    static Weak<UIView> last;
    static std::string said;
    // The exchange stores the new text and yields the one before. The same error twice in a row
    // opens one popup while that is open, but A, B, A opens three, since only the last text is
    // remembered.
    if (std::exchange(said, signal.ErrorMessage) == signal.ErrorMessage && IfOpen(last)) return;
    last = UIGenericMenu::Error(Strings::error, {}, UILabel::PreLocalized(signal.ErrorMessage));
  });
  On<Signals::ShowFindFriendsPopup>([](auto& signal) { UIRegistrationFindFriends::Open(signal.Lease); });
  On<Signals::ShowWhatsNewPopup>([](auto& signal) { ShowWhatsNew(signal.PostId, signal.Lease); });
  On<Signals::OpenIndicatorLink>([this](auto& signal) {
    _game.SetRoomUIHidden(false);  // what opens may lie in it
    if (!InternalLinkProcessor::TryProcess(signal.Link)) Log::Warning("Game.OpenIndicatorLink: nothing leads there");
  });
}

void GameNotices::ListenToModerators() {
  using Popup = UITrustAndSafetyPopup;
  // Each attempt to speak brings it again, in whole minutes: the countdown goes on.
  On<ServerMessage<user::MuteEvent>>([mutedUntil = 0.0](auto& message) mutable {
    // The end of the mute is counted from now on the local clock, as the message only says how
    // many minutes are left.
    constexpr double minute = 60;
    const double now = Clock::Current().Seconds(), end = now + message.Content->minutes() * minute;
    // Whole minutes let the end drift by less than one. Muted at 100 s for 5 minutes, the end is
    // 400. At 130 s the message says 5 again and gives 430, which is within a minute, so 400
    // stays. A message of 10 minutes would give 730 and counts as a new mute.
    const bool isKnown = mutedUntil > now && mutedUntil <= end && end < mutedUntil + minute;
    if (!isKnown) mutedUntil = end;
    // Part of a second is rounded up, so 269.3 s left are shown as 270.
    Popup::Open(Popup::Config::UserMute(GetString(message.Content->reason_message()),
                                        Saturate<int32_t>(std::ceil(mutedUntil - now))));
  });
  On<ServerMessage<user::WarningEvent>>([](auto& message) {
    Popup::Open(Popup::Config::UserWarning(GetString(message.Content->reason_message())));
  });
  On<ServerMessage<user::AgePromptEvent>>([](auto&) {
    // The reference is weak, so a prompt that has been closed doesn't keep the next one from
    // opening.
    static Weak<UIView> last;
    if (IfOpen(last)) return;
    const auto prompt = UIView::Instantiate<UIUserAgePrompt>();
    last = prompt;
    ScheduleCommand(OpenAlert{.View = prompt});
  });
  _listening.push_back(UncaughtExceptions::AddHandler<VerifyAgeException>([](auto&) {
    ExecuteCommand(RouteToVerifyAgeAlert());
    return true;
  }));
  _listening.push_back(UncaughtExceptions::AddHandler<Requires18PlusException>([](auto&) {
    // The handler has to answer at once, so the menu's task is started on its own and not waited
    // for.
    Async::Run([] { return UIRequires18PlusMenu::Open(); });
    return true;
  }));
  On<ServerMessage<fbs::networking::socket::notification::SpamDetectedEventV2>>([](auto& message) {
    static Weak<UIView> last;
    const auto seconds = message.Content->seconds_left();
    if (seconds == 0) return;  // it is over
    // An open notice gets the new time instead of a second one above it. The cast holds because
    // nothing but a UISpamDetected is ever stored in last.
    if (const auto open = IfOpen(last)) return static_cast<UISpamDetected&>(*open).CountDown(seconds);
    const auto notice = UISpamDetected::Instantiate(seconds);
    last = notice;
    // A click beside this alert doesn't close it.
    ScheduleCommand(OpenAlert{.View = notice, .CloseOnBackgroundClick = false});
  });
  On<Signals::OpenReport>([](auto& signal) { OpenReport(signal.ReportSubject); });
}

namespace {

// What comes while the user looks at the first waits, and is shown together. All of it outlasts a window that turns.
class RewardPopup : public std::enable_shared_from_this<RewardPopup> {
 public:
  // The static reference is weak: the listener that captures the popup keeps it alive, and the
  // next call makes a new one only after the last holder is gone.
  static Ref<RewardPopup> Current() {
    static Weak<RewardPopup> current;
    auto popup = current.lock();
    if (!popup) current = popup = std::make_shared<RewardPopup>();
    return popup;
  }
  // Adds to the queue and starts Show if it isn't running. While it runs, the flag is already true
  // and the items just wait.
  void Add(const std::vector<Ref<const GameItem>>& rewards) {
    _waiting.insert(_waiting.end(), rewards.begin(), rewards.end());
    if (!std::exchange(_isShowing, true)) Async::Run([self = shared_from_this()] { return self->Show(); });
  }

 private:
  Task<> Show() {
    // Resets the flag however the task ends, by an exception too. If it stayed true, no later
    // reward would ever be shown.
    const Connection end([this] { _isShowing = false; });
    // Another round is needed if something came in meanwhile: with two items on show and three
    // arriving, the next popup has those three.
    while (!_waiting.empty()) {
      co_await Ask<bool>([this](auto) {
        // The queue is emptied as the popup is made, so that what arrives from then on isn't shown
        // twice.
        return ExecuteCommand(OpenRewardPopup{.Rewards = std::exchange(_waiting, {}), .AllowOpenAll = true});
      });
    }
  }

  std::vector<Ref<const GameItem>> _waiting;
  bool _isShowing = false;
  // When the user leaves, rewards still waiting are dropped, as they would otherwise come up for
  // whoever signs in next. Other ends of a session keep them.
  const Connection _leaving = Signal::AddListener<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) _waiting.clear();
  });
};

}  // namespace

void GameNotices::ListenToItems() {
  // Capturing the queue here keeps it alive as long as this listener.
  On<Signals::RewardReceived>([popup = RewardPopup::Current()](auto& reward) {
    using fbs::networking::socket::notification::InventoryChangeSource;
    if (reward.Items.empty()) return;
    if (reward.ChangeSource == InventoryChangeSource::DirectPurchase) return popup->Add(reward.Items);
    // The toast has room for one item, so only the first of the list is named.
    const auto& item = reward.Items.front();
    // A negative amount means that items were taken away: -5 gives the text for removal with the
    // number 5.
    const auto text = item->Amount < 0 ? Strings::notification_remove_amount_of_items
                                       : Strings::notification_got_amount_of_items;
    // The amount is widened before its sign is dropped, since the lowest 32-bit number has no
    // positive counterpart.
    Notify(Toast::OfItem(text.Format(item->DisplayName(), std::abs(int64_t(item->Amount))), item));
  });
  On<WalletTap>([](auto& tap) {
    ScheduleCommand(RouteToCurrencyShop{.CurrencyType = tap.CurrencyType, .CustomCurrencyId = tap.CustomCurrencyId});
  });
  On<Signals::RoomTip>([this](auto& tip) {
    // Tips are shown only while the virtual world is in sight, and only those meant for the jar.
    if (!_game.IsShowingVirtualWorld() || !tip.IsForJar) return;
    // Item and name are copied into the task, which may go on after the signal is gone.
    Async::Run([item = tip.Item, name = tip.SenderName]() -> Task<> {
      if (!item->IsCurrency()) co_await InBackground("GameNotices.Tip", Module::Get<IDescriptors>().Load({item->Id}));  // its worth
      Notify(Toast::HighTip(item, name));
    });
  });
}

// What a new plan brings at once, with the picture of the plan
static void ShowFirstGold(const Shop::IapItem& plan, bool isUpgrade) {
  const auto gold = plan.Reward ? FindCurrency(*plan.Reward) : std::nullopt;
  // An upgrade brings only the prorated part. With a reward of 1000 and 400 prorated, a new plan
  // shows 1000 and an upgrade 400. An upgrade without a prorated amount shows nothing.
  const auto amount = isUpgrade ? plan.SubscriptionGoldProrated : std::optional(plan.Reward ? plan.Reward->Amount : 0);
  // Also ends here if the plan has no reward, or one that is no currency.
  if (!gold || !amount) return;
  auto reward = GameItem::Of(*gold)->WithAmount(*amount);
  reward->ImageUrl = plan.IconUrl;
  ScheduleCommand(OpenRewardPopup{.Rewards = {reward}});
}

void GameNotices::ListenToPurchases() {
  On<Shop::IapProductPurchased>([](auto& purchase) {
    // A purchase without a reward screen is only confirmed if it is the premium pass; for any
    // other nothing happens here.
    if (purchase.ShouldShowRewardScreen) {
      ScheduleCommand(OpenRewardPopup{.Rewards = purchase.AllRewards, .AllowOpenAll = true});
    } else if (purchase.Iap && purchase.Iap->IsPremiumPass) {  // what it brings comes with the tiers
      ScheduleCommand(ShowConfirmationToast{std::string(Strings::pass_activated)});
    }
  });
  On<Shop::SalePurchased>([](auto& sale) {
    // Gold given in place of the goods comes first: the user is told about it, and the reward
    // popup is left out even if there are rewards.
    if (sale.ReceivedFallbackGold > 0) {
      const auto text = Strings::purchase_processing_error_message.Format(int64_t(sale.ReceivedFallbackGold));
      UIGenericMenu::Open({.Title = Strings::purchase_processing_error,
                           .Icon = UIGenericMenu::IconType::Alert,
                           .Content = UILabel::PreLocalized(text),
                           .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::okay}}});
    } else if (!sale.Rewards.empty()) {
      ScheduleCommand(OpenRewardPopup{.Rewards = sale.Rewards, .AllowOpenAll = true});
    }
  });
  On<Shop::SubscriptionPurchased>([](auto& purchase) {
    if (purchase.ShouldShowRewardScreen) ShowFirstGold(*purchase.Iap, purchase.IsUpgrade);
  });
  // A sale counts as shown until its page closes. The one in a shortcut leads to the shop.
  On<Signals::ShowSalePopupUI>([](auto& signal) {
    if (!signal.IsFromHudHead) {
      // OnClosed does nothing when called. It is there to hold the lease, which lasts as long as
      // the command's callbacks do.
      return ScheduleCommand(OpenAlert{
          .View = UICashShopSalePopup::Instantiate(signal.Sale, ShopTracking::IapSaleSource::AutoPopup),
          .OnClosed = [lease = signal.Lease] {},
          .Animation = PopupAnimation::FadeIn});
    }
    // Closing is always allowed here; this callback, too, is there to carry the lease.
    ScheduleCommand(RouteToCashShop{.Page = CashShopPage::Sales,
                                    .Sale = signal.Sale,
                                    .Source = ShopTracking::IapSaleSource::HUDHead,
                                    .ShouldClose = [lease = signal.Lease](const UIPopup::CloseDelegate& answer) { answer(true); }});
  });
}

void GameNotices::ListenToEvents() {
  On<Events::EventRewardsReceived>([](auto& received) {
    using Configuration = UI::EventRewardAnimationConfiguration;
    // Stays empty if there are no rewards, and the prize is then shown with the tickets and the
    // title alone.
    std::optional<Configuration::Reward> best;
    if (!received.Rewards.empty()) {
      // The first reward stands for all of them in the text; the whole list goes along beside it.
      const auto& item = *received.Rewards.front();
      best = {item.DisplayName(), item.GetDescription(), item.Type == fbs::item::GameItemType::Clothing};
    }
    ShowPrize(OpenEventRewardPopup{
        .Rewards = received.Rewards,
        .Configuration = std::make_shared<const Configuration>(
            Configuration::Event(best, received.ParticipationTickets, received.Title))});
  });
  On<Signals::SessionEnd>([](auto& end) {
    // Prizes are forgotten only if the user left, just as with the waiting rewards.
    if (end.UserLeft()) ForgetPrizes();
  });
  On<Events::EventRoomUpdated>([](auto&) {  // somebody is there for the first time
    const auto* manager = Events::EventManager::Instance();
    // The hint needs both an active event and a room value past its first alternative.
    if (manager->Room().index() > 0 && manager->ActiveEvent()) EventHints::ShowIfNeeded(manager->ActiveEvent()->Type);
  });
}

void GameNotices::ListenToPeople() {
  On<Signals::RoomUserClicked>([](auto& signal) {
    // Without an avatar to ask, the user is taken for a person and gets a profile; only a known
    // NPC is passed over.
    auto* avatar = signal.User ? TryGetAvatar(*signal.User) : nullptr;
    if (signal.User && !(avatar && avatar->IsNPC())) ExecuteCommand(OpenMiniProfile{.User = signal.User});
  });
  On<Signals::UserBlocked>([](auto& signal) {
    // Only what the local user does is confirmed. Being blocked by somebody else is not announced.
    if (!signal.Blocker || !signal.Blocker->IsLocal()) return;
    const auto text = signal.Blocked ? Strings::user_has_been_blocked : Strings::user_has_been_unblocked;
    Notify(Toast::Alert(text.Format(signal.User->Name)));
  });
  On<Signals::CrewLost>([](auto& lost) {
    // Tags in a crew's name would count as markup of the toast, so they are removed. Those who
    // left by their own wish are told nothing.
    if (!lost.IsOwnWish) Notify(Toast::Alert(Strings::crew_lost.Format(RichTextUtils::RemoveAllTags(lost.Crew->Name))));
  });
  On<Signals::ShareText>([](auto& signal) { ShareSheet::ShareText(signal.Text, signal.ContentType); });
  On<Signals::SendSms>([](auto& signal) { ShareSheet::SendSms(signal.PhoneNumber, signal.Message); });
}

}  // namespace Vaziza::UI
