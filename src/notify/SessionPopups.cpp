/*
 * Queues what a session wants to put before the user and runs it one task at a time. LoadAsync
 * turns signals and server messages into tasks, Enqueue stores them, and ShowAll awaits one until
 * it has gone before it takes the next. The popups first wait in UntilNothingHappens, so that
 * their turn in the queue alone doesn't open them. A delay queued at the start of the session
 * holds back what is queued after it. Forget empties the queue and cancels the task in progress.
 */
#include "notify/SessionPopups.h"

#include <nlohmann/json.hpp>
#include <random>

#include "analytics/IAnalyticsManager.h"
#include "analytics/SessionEvents.h"
#include "commands/Account.h"
#include "commands/DeepLink.h"
#include "commands/People.h"
#include "core/Async.h"
#include "core/CountryUtils.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/AppInfo.h"
#include "device/INativePluginManager.h"
#include "device/Screen.h"
#include "engine/DataAsset.h"
#include "l10n/strings/notify.h"
#include "net/ISession.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "notify/NotificationSettings.h"
#include "notify/Settings.h"
#include "rooms/ExperienceInvite.h"
#include "rooms/RoomManager.h"
#include "shop/IShopManager.h"
#include "shop/PaymentMethod.h"
#include "shop/ShopSignals.h"
#include "social/feed/FeedManager.h"
#include "social/feed/Post.h"
#include "social/inbox/IInboxManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/popups/Ask.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(SessionPopupManager)

namespace user = fbs::networking::socket::user;
using UI::UIGenericMenu;
using UI::UILabel;

// --- What there is

namespace {

struct Survey {
  struct Answer {
    std::string Id, Title;
  };
  std::string Id, Title, Subtitle, Context;
  std::vector<Answer> Answers;
};

// Copies the texts out of the message into strings of its own, because the survey may wait in the
// queue long after the message has been handled.
Survey Read(const user::ShowSurveyEvent& event) {
  Survey survey{.Id = flatbuffers::GetString(event.id()),
                .Title = flatbuffers::GetString(event.title()),
                .Subtitle = flatbuffers::GetString(event.subtitle()),
                .Context = flatbuffers::GetString(event.analytics_context()),
                .Answers = ReadAll(event.answers(), [](const fbs::user::SurveyAnswer& answer) {
                  return Survey::Answer{flatbuffers::GetString(answer.id()), flatbuffers::GetString(answer.title())};
                })};
  return survey;
}

Analytics::Properties ReadContext(const std::string& text) {
  Analytics::Properties properties;
  // With exceptions turned off, text that can't be parsed gives a discarded value, which is no
  // object either, so that the survey is still logged, just without properties. The ordered
  // variant keeps the keys in the order of the text.
  const auto context = nlohmann::ordered_json::parse(text, nullptr, false);
  if (!context.is_object()) return properties;
  for (auto& [key, value] : context.items()) {
    // Calling dump() on a string would keep its quotes. From {"a":"x","n":3} come a = x and n = 3,
    // both as text.
    properties.emplace_back(key, value.is_string() ? value.get<std::string>() : value.dump());
  }
  return properties;
}

// Whoever has opened something meanwhile, writes or is on the way into a room isn't interrupted: the next blank that they
// type would press a button. The caret stays in the chat after each message: where nothing follows, nobody writes.
Task<> UntilNothingHappens() {
  constexpr int Interval = 500, Pause = 10'000;  // milliseconds
  const auto isBusy = [] {
    const auto root = Screen::Root();
    const auto* rooms = RoomManager::Instance();
    return (root && UI::TopmostDialog(*root)) || (rooms && rooms->IsLoading());
  };
  // Counts the time since text was last seen in the focused field, in steps of 500 ms. With an
  // empty field in focus it takes 20 steps to reach 10,000; a single letter found on the way
  // starts the count again. Without a focused field the pause doesn't matter, and the wait ends as
  // soon as no dialog is open and no room is loading.
  for (int pause = 0;; pause += Interval) {
    const auto* field = UI::UITextField::FocusedTextField();
    if (field && !field->Value().empty()) pause = 0;
    if (!isBusy() && (!field || pause >= Pause)) co_return;
    co_await Async::Delay(Interval);
  }
}

Task<> Ask(Survey survey, bool inAnyOrder) {
  // Shuffles positions and not the answers, so that a choice still refers to the order in which
  // the server sent them. With the order 2, 0, 1 the first button shows Answers[2] and yields 2,
  // which is logged as answer_index 3.
  std::vector<size_t> order(survey.Answers.size());
  std::iota(order.begin(), order.end(), 0);
  if (inAnyOrder) std::ranges::shuffle(order, std::mt19937(std::random_device()()));
  co_await UntilNothingHappens();
  const auto chosen = co_await UI::Ask<size_t>([&](auto answer) {
    UIGenericMenu::Configuration menu{.Title = survey.Title,
                                      .Icon = UIGenericMenu::IconType::Alert,
                                      .Sign = "icon-emotes",
                                      .Content = UILabel::PreLocalized(survey.Subtitle)};
    for (const size_t i : order) menu.Buttons.push_back({.Text = survey.Answers[i].Title, .Callback = answer.With(i)});
    // A tap beside the menu doesn't close it, so that the user doesn't lose the question by
    // accident.
    return UIGenericMenu::Open(menu, {.CloseOnBackgroundClick = false});
  });
  // Gone without a choice: nothing is logged and no reply is sent.
  if (!chosen) co_return;
  const auto& answer = survey.Answers[*chosen];
  Analytics::Log(Analytics::SurveySubmitted{
      .event_name = survey.Id == "return_attribution" ? "ReturnPopup_Submitted" : "Registation_CompletedSurveyEvent",
      .answer = answer.Id,
      .survey_type = survey.Id,
      .answer_index = int(*chosen) + 1,
      .context = ReadContext(survey.Context)});
  WireBuilder builder;
  // FlatBuffers can't build a string while a table is under construction, so both texts are
  // written first and the request refers to them by offset.
  const auto id = builder.Text(survey.Id), answerId = builder.Text(answer.Id);
  auto request = user::CreateReplySurveyRequest(builder, id, answerId);
  // If it fails, there is nothing that the user could do about it.
  co_await InBackground("SessionPopups.ReplySurvey",
                        Module::Get<ISession>().Send<user::ReplySurveyResponse>(std::move(builder), request));
}

Task<> AskForTextMessages() {
  auto& settings = Module::Get<INotificationSettingsManager>();
  // Without the settings the question isn't asked at all. They are fetched before the wait, so
  // that no request lies between the quiet moment and the popup.
  if (!co_await InBackground("SessionPopups.AskForTextMessages", settings.GetNotificationSettingsAsync())) co_return;
  co_await UntilNothingHappens();
  auto description = Engine::Make<UILabel>(Strings::phone_number_opt_in_description);
  description->SetOnLinkPress([](auto& link) { ExecuteCommand(RouteToExternalUrl{link}); });
  const bool isWanted = co_await UIGenericMenu::Confirm(
      {.Title = Strings::receive_sms_notifications_question,
       .Icon = UIGenericMenu::IconType::Alert,
       .Sign = "icon-notifications",
       .Content = description,
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::get_notified},
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::maybe_later}}},
      {.CloseOnBackgroundClick = false});
  // "Maybe later" leaves the setting as it was; it isn't sent as a refusal.
  if (isWanted) co_await settings.UpdateSmsOptInAsync(true);
}

// Until nobody shows it any more, if anybody does.
template <class S>
Task<> Show(S popup) {
  TaskSource<void> gone;
  // The lease is shared: whoever shows the popup keeps a copy, and the callback runs when the last
  // copy goes. Finishing a frame later keeps the next popup from opening inside the code that is
  // still closing this one.
  popup.Lease = std::make_shared<Connection>([gone] {  // perhaps in the middle of closing something
    Async::RunNextFrameOnMainThread([gone]() mutable { gone.Finish(); });
  });
  Signal::Dispatch(popup);
  // Our own copy has to go before the wait, since popup lives as long as this coroutine and would
  // keep the lease open for good. If no listener took a copy, this closes it, and the queue moves
  // on.
  popup.Lease = nullptr;
  co_await Async::Wait(gone.GetTask());
}

// That of the telephone network, or of the system where there is none. None: nobody knows.
std::optional<std::string> CountryOfDevice() {
  auto* plugins = Module::TryGet<INativePluginManager>();
  const auto network = plugins ? plugins->GetNetworkCountryCode() : std::nullopt;
  return network ? CountryUtils::NormalizeCountryCode(*network) : AppInfo::Current().CountryCode;
}

// For new users in the country where most of the others are.
Task<> ShowFindFriends() {
  // An unknown country is an empty optional, which is unequal to "US" too, so that those users are
  // left alone.
  if (CountryOfDevice() != "US") co_return;
  co_await UntilNothingHappens();
  co_await Show(Signals::ShowFindFriendsPopup());
}

// Once, to those who were here before.
Task<> ShowWhatsNew(std::string postId) {
  // Stays null if there is no feed, if the post can't be had or if it is of another type; then
  // nothing is shown. The lambda writes to it by reference, which holds because it is awaited
  // within this function.
  Ref<UserPost> post;
  const auto find = [&]() -> Task<> {
    auto* feed = FeedManager::Instance();
    if (feed) post = std::dynamic_pointer_cast<UserPost>(co_await feed->GetPostAsync(postId));
  };
  co_await InBackground("SessionPopups.ShowWhatsNew", find());
  co_await UntilNothingHappens();
  if (post) co_await Show(Signals::ShowWhatsNewPopup{postId});
}

}  // namespace

// --- When

void SessionPopupManager::ReadFields(Engine::DataReader& fields) {
  // Optional, so that a missing field ends up as no delay.
  std::optional<int> delayInSeconds;
  FIELDS(delayInSeconds);
  _delayInSeconds = delayInSeconds.value_or(0);
}

Task<> SessionPopupManager::LoadAsync(Ref<AsyncContext>) {
  // Has to arrive before SessionBegin, which compares this id with the stored one. Metadata
  // without a feed empties it, so that no post of an earlier session is announced.
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& metadata) {
    _whatsNewPostId = metadata.Feed ? flatbuffers::GetString(metadata.Feed->whats_new_post_id()) : "";
  });
  ListenWhileLoaded<Signals::SessionBegin>([this](auto& begin) {
    _waiting.clear();
    // The delay takes a place in the queue like a popup, at its head, so that what is queued later
    // waits for it too. A value of 5 holds the queue for 5,000 ms.
    Enqueue([seconds = _delayInSeconds] { return Async::Delay(seconds * 1000); });
    const bool isNew = !_whatsNewPostId.empty() && _whatsNewPostId != Settings::LastWhatsNewPostId.Get();
    // First-time users get the search for friends instead of the news, even if there is a new
    // post.
    if (begin.FirstSession) Enqueue(ShowFindFriends);
    else if (isNew) Enqueue([id = _whatsNewPostId] { return ShowWhatsNew(id); });
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // If the session ends for another reason, the queue goes on; what still waits is dropped when
    // the next session begins.
    if (end.UserLeft()) Forget();
  });
  ListenWhileLoaded<ServerMessage<user::ShowSurveyEvent>>([this](auto& message) {
    if (!message.Content->answers() || message.Content->answers()->size() == 0) return;  // nothing would close it
    Enqueue([survey = Read(*message.Content), inAnyOrder = message.Content->randomize_order()] {
      return Ask(survey, inAnyOrder);
    });
  });
  ListenWhileLoaded<Signals::JoinedRoomWithExperienceLink>([](auto& joined) {
    const auto& inviter = joined.ExperienceInvite->InvitedBy;
    // Nobody is asked to follow themselves or somebody they follow already. This goes out as a
    // command at once and doesn't pass through the queue.
    if (!inviter.User->IsLocal() && !inviter.IsFollowedByMe) ScheduleCommand(OpenFollowSenderPrompt{inviter.User});
  });
  ListenWhileLoaded<ServerMessage<user::SmsNotificationPopupEvent>>([this](auto&) { Enqueue(AskForTextMessages); });
  ListenWhileLoaded<Shop::ShowSalePopup>([this](auto& signal) {
    Enqueue([sale = signal.Sale]() -> Task<> {
      co_await UntilNothingHappens();
      co_await Show(Signals::ShowSalePopupUI{.Sale = sale});
    });
  });
  ListenWhileLoaded<Signals::AppFocusChanged>([this](auto& change) { OnFocusChanged(change.HasFocus); });
  ListenWhileLoaded<ServerMessage<user::OpenDeeplinkEvent>>([this](auto& message) {
    const auto link = DeepLinkParser::Parse(flatbuffers::GetString(message.Content->deeplink_url()));
    // A link that can't be parsed gives an empty command, which isn't queued: it would hold up the
    // others for ten seconds with nothing to look at.
    const auto command = link ? DeepLinkProcessor::ParseCommand(*link) : AppCommand();
    if (!command) return;
    Enqueue([command]() -> Task<> {
      ScheduleCommand(command);
      co_await Async::Delay(10'000);  // to look at what it has opened
    });
  });
  co_return;
}

// Who comes back from paying on the web has rewards waiting.
void SessionPopupManager::OnFocusChanged(bool hasFocus) {
  if (!hasFocus) {
    // The purchase is looked up on the way out, and the result is kept for the return, when it may
    // no longer be in progress.
    auto* shop = Module::TryGet<IShopManager>();
    const auto purchase = shop ? shop->PurchaseInProgress() : nullptr;
    _isWebPaymentInProgress = purchase && purchase->Method->IsWeb();
    return;
  }
  auto* session = Module::TryGet<ISession>();
  auto* inbox = Module::TryGet<Inbox::IGifts>();
  if (_isWebPaymentInProgress && session && session->IsConnected() && inbox) {
    Async::Run([inbox]() -> Task<> {
      co_await InBackground("SessionPopups.ProcessQueuedRewards", inbox->ProcessQueuedRewardsAsync());
    });
  }
}

void SessionPopupManager::Enqueue(Popup popup) {
  _waiting.push_back(std::move(popup));
  // A running ShowAll looks at _waiting again after each popup, so it finds the new one by itself.
  // A second loop beside it would show two popups at once.
  if (!_showing || _showing->IsCompleted()) _showing = Async::Run([this] { return ShowAll(); });
}

Task<> SessionPopupManager::ShowAll() {
  while (!_waiting.empty()) {
    // Moved into a local that lives until the popup has gone. A lambda that is a coroutine reads
    // its captures from the function object, so destroying that during the await would leave them
    // dangling.
    const auto popup = std::move(_waiting.front());
    _waiting.pop_front();
    try {
      co_await popup();
    } catch (const AsyncCancelException&) {
      // Cancelling has to end the whole loop; taken for an ordinary failure, it would just bring
      // up the next popup.
      throw;
    } catch (const Error&) {  // one that fails keeps no other waiting
      ReportError(std::current_exception());
    }
  }
}

void SessionPopupManager::Forget() {
  // Emptied first, so that the loop finds nothing more to start once its current task is
  // cancelled.
  _waiting.clear();
  AsyncContext::Cancel(_showing);
}

}  // namespace Vaziza
