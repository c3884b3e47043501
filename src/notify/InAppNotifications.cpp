/*
 * Turns notifications from the server into banners, the newest first, while nothing else is shown.
 * Read makes a record of each message, Add puts it into `_waiting`, and ShowNext takes it out
 * again and hands a banner to Notify. The type of a notification's command selects a maker, which
 * may load more, alter the banner or decide against it. The signals for displayed and cleared
 * notifications stop and restart this, and the end of the session empties the queue.
 */
#include "notify/InAppNotifications.h"

#include "commands/DeepLink.h"
#include "commands/People.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/NotificationSignals.h"
#include "items/GameItem.h"
#include "net/ISession.h"
#include "net/WireRead.h"
#include "notify/INotificationManager.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"

namespace Vaziza {

MODULE_CLASS(InAppNotificationManager)

InAppNotification InAppNotification::Read(const fbs::inbox::InAppNotification& record) {
  // Absent texts become empty strings.
  InAppNotification notification{.Identifier = flatbuffers::GetString(record.identifier()),
                                 .Title = flatbuffers::GetString(record.title()),
                                 .Message = flatbuffers::GetString(record.message())};
  for (auto* component : Entries(record.rich_components())) {
    Banner::Part part;
    if (auto* people = component->content_as_InAppNotificationUser()) {
      for (auto* person : Entries(people->users())) {
        // Users that can't be had are left out; the part remains if others are found.
        if (auto user = User::Get(person)) part.Users.push_back(std::move(user));
      }
    } else if (auto* media = component->content_as_InAppNotificationMedia()) {
      auto urls = Texts(media->urls());
      if (!urls.empty()) part.ImageUrl = std::move(urls.front());
    } else if (auto* items = component->content_as_InAppNotificationItem()) {
      auto all = GameItem::Read(items->items());
      if (!all.empty()) part.Item = std::move(all.front());
    }
    const bool hasContent = !part.Users.empty() || !part.ImageUrl.empty() || part.Item;
    // An empty part doesn't take its place: if the first one for Left has no content and the
    // second has a picture, the second is used.
    if (hasContent) notification.Parts.emplace(component->position(), std::move(part));  // the first of each place
  }
  if (auto link = DeepLinkParser::Parse(flatbuffers::GetString(record.deeplink_url()))) {
    notification.Command = DeepLinkProcessor::ParseCommand(*link);
  }
  return notification;
}

bool InAppNotification::IsExpired() const {
  // A call lasts 60 seconds, the rest 30. Received at 100, an ordinary one is still good at 130
  // and expired just after.
  return Clock::Current().Seconds() - ReceivedAt > (Command.As<RouteToVoiceCall>() ? 60 : 30);
}

Ref<Banner> InAppNotification::MakeBanner() const {
  auto banner = std::make_shared<Banner>();
  banner->Title = Title;
  banner->Message = Message;
  banner->Parts = Parts;
  banner->Command = Command;
  return banner;
}

// --- How they look

namespace {

using MakerOf = std::unordered_map<std::type_index, Ref<const InAppNotificationManager::MakeBanner>>;
MakerOf& Makers() {
  // Never destroyed, so a Connection from AddMaker can still remove its entry while the program
  // ends.
  static auto* makers = new MakerOf;
  return *makers;
}

bool IsRead(const RouteToConversation& route) {
  const auto* inbox = Module::TryGet<Inbox::IInboxManager>();
  const auto open = inbox ? inbox->ActiveConversation() : nullptr;
  // Without an inbox or an open conversation nothing counts as read.
  return open && open->Id == route.ConversationId;
}

// A null banner means that nothing is to be shown. The arguments are copies because the coroutine
// goes on after its caller's have gone.
Task<Ref<Banner>> MakeMessageBanner(InAppNotification notification, RouteToConversation route) {
  auto* inbox = Module::TryGet<Inbox::IInboxManager>();
  if (!inbox) co_return notification.MakeBanner();
  if (IsRead(route)) co_return nullptr;
  const auto conversation = co_await inbox->GetConversationAsync(route.ConversationId);
  // Sent before the check for muting, so the conversations are refreshed even when no banner
  // follows.
  Signal::Dispatch(Signals::InvalidateConversations{.ForceRefresh = false, .ShouldScrollToBeginning = true});
  // Asked again because the user may have opened the conversation during the wait.
  if ((conversation && conversation->IsMuted) || IsRead(route)) co_return nullptr;
  co_return notification.MakeBanner();
}

Task<Ref<Banner>> MakePostBanner(InAppNotification notification, std::string postId) {
  auto banner = notification.MakeBanner();
  auto* feed = FeedManager::Instance();
  const auto post = feed ? std::dynamic_pointer_cast<MediaPost>(co_await feed->GetPostAsync(postId)) : nullptr;
  // Only fills a free place: a right part that came with the notification stays. Without a feed,
  // or for a post that is no MediaPost, the banner remains plain.
  if (post) banner->Parts.emplace(Banner::Position::Right, Banner::Part{.ImageUrl = post->GetThumbnailUrl()});
  co_return banner;
}

}  // namespace

Connection InAppNotificationManager::AddMaker(std::type_index command, MakeBanner make) {
  const auto maker = std::make_shared<const MakeBanner>(std::move(make));
  // A later maker for the same command replaces the earlier one. The shared pointer also serves as
  // its identity, by which the Connection below knows whether the entry is still its own.
  Makers()[command] = maker;
  return Connection([command, maker] {
    const auto now = Makers().find(command);
    if (now != Makers().end() && now->second == maker) Makers().erase(now);  // else the next main screen is there already
  });
}

// --- When

Task<> InAppNotificationManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<ServerMessage<fbs::networking::socket::inbox::InAppNotificationEvent>>([this](auto& message) {
    if (auto* record = message.Content->notification()) Add(InAppNotification::Read(*record));
  });
  ListenWhileLoaded<Signals::NotificationDisplayed>([this](auto&) { _isSomethingShown = true; });
  ListenWhileLoaded<Signals::NotificationsCleared>([this](auto&) {
    _isSomethingShown = false;
    ShowNextSoon();
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) {
    // What waits belongs to the session that ended. The banner in preparation has left the queue
    // already, so it must be cancelled separately.
    _waiting.clear();
    AsyncContext::Cancel(_preparing);
  });

  WhileLoaded(MakeBannersFor<RouteToConversation>(MakeMessageBanner));
  WhileLoaded(MakeBannersFor<RouteToPost>([](InAppNotification notification, RouteToPost route) {
    return MakePostBanner(std::move(notification), route.PostId);
  }));
  WhileLoaded(MakeBannersFor<RouteToPostComment>([](InAppNotification notification, RouteToPostComment route) {
    return MakePostBanner(std::move(notification), route.PostId);
  }));
  co_return;
}

void InAppNotificationManager::Add(InAppNotification notification) {
  const auto route = notification.Command.As<RouteToConversation>();
  if (route && IsRead(*route)) return;  // another conversation may be open when its turn comes
  _waiting.push_back(std::move(notification));
  ShowNextSoon();
}

// In the next frame: several may come at once, and the newest of them is the first.
void InAppNotificationManager::ShowNextSoon() {
  // A ShowNext under way needs no second one: it looks at the queue again after each banner and
  // finds what was added meanwhile.
  if (_waiting.empty() || _isSomethingShown || (_preparing && !_preparing->IsCompleted())) return;
  _preparing = Async::Run([this] { return ShowNext(); });
}

Task<> InAppNotificationManager::ShowNext() {
  // The flag is read anew each round, since a notification may be displayed while a maker waits.
  // What is left then stays queued until NotificationsCleared.
  while (!_waiting.empty() && !_isSomethingShown) {
    // Taken from the back, so old ones may expire behind newer ones. With A received at 0 and B at
    // 20, a start at 35 makes B's banner and later drops A.
    const auto next = std::move(_waiting.back());
    _waiting.pop_back();
    if (next.IsExpired()) continue;
    // A call gets a banner only from a maker registered for its command.
    auto banner = next.Command.As<RouteToVoiceCall>() ? nullptr : next.MakeBanner();  // nobody could answer it
    const auto found = Makers().find(next.Command.Type());
    // This copy keeps the maker alive during the wait, even if its Connection removes it from the
    // map.
    const auto maker = found == Makers().end() ? nullptr : found->second;
    try {
      if (maker) banner = co_await Async::Wait((*maker)(next));
    } catch (const AsyncCancelException&) {
      // Passed on so that cancelling ends the whole loop, not just this banner.
      throw;
    } catch (const Error& error) {  // what it leads to is gone
      // `banner` is still what it was before the maker failed: the plain one is queued, or none
      // for a call.
      Log::Warning("InAppNotificationManager.ShowNext: {}: {}", next.Identifier, error.Message());
    }
    if (banner) Notify(std::move(banner));  // which may throw it away
  }
}

}  // namespace Vaziza
