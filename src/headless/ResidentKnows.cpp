/*
 * Answers questions about the client's world with JSON text: the room, the user, their items,
 * other people, messages and the feed. KnowRoom and KnowMe read what the client holds at that
 * moment, while the others are coroutines that may wait for the inventory or the servers. Long
 * lists pass through ReadAllPages, which asks a small lambda for one page after another. Some
 * answers lean on members kept between calls: _heard fills the chat, _lastRead corrects the unread
 * counts, and KnowFeed leaves its posts in _feed.
 */
#include "avatar/Pet.h"
#include "base/Json.h"
#include "core/Async.h"
#include "engine/scene/SceneCamera.h"
#include "headless/Resident.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/furniture/Furniture.h"

#include <nlohmann/json.hpp>


namespace Vaziza {

using namespace VirtualWorld;
using Inbox::Conversation;
using Inbox::IInboxManager;

namespace {

// Where somebody is in the plan of the room. What lies high on furniture is drawn further up the screen.
Vector3 PlaceOf(const Avatar2D& avatar) {
  auto* anchor = avatar.Anchor();
  auto* furniture = anchor ? anchor->Owner().GetAbove<Furniture>() : nullptr;
  const auto* camera = avatar.BillboardCamera();
  if (!furniture || !camera) return avatar.Owner().Position();
  const Vector3 seat = anchor->Owner().Position(), up = camera->Owner().Rotation() * Vector3{0, 1, 0};
  // Slides the seat back along the camera's up axis until it is as high as the furniture's origin.
  // With the seat at height 3, the furniture at 1 and up = (0, 0.8, 0.6), the factor is 2 / 0.8 =
  // 2.5, so the height drops by 2 and z by 1.5.
  return seat - up * ((seat.y - furniture->Owner().Position().y) / up.y);
}

// A list to its end. Servers that know no pages send the first one again.
template <class T>
struct Page {
  std::vector<Ref<T>> Items;
  std::string LastId;
};
// The function is taken by value, so a lambda's captures live in this coroutine's frame for as
// long as pages are being read.
template <class T>
Task<std::vector<Ref<T>>> ReadAllPages(std::function<Task<Page<T>>(std::string lastId, int page)> read) {
  // Checked before a read, not within a page: with 480 items so far and a page of 50 the list ends
  // at 530.
  constexpr size_t most = 500;  // some lists have no end
  std::vector<Ref<T>> all;
  // Starts with the empty id, which makes the page number seen.size() - 1 begin at 0 and lets a
  // page without a LastId count as the last one.
  std::set<std::string> seen{""};
  for (std::string last; all.size() < most;) {
    const auto page = co_await read(last, int(seen.size()) - 1);
    const bool goesOn = seen.insert(page.LastId).second;
    // A page with an empty LastId ends the list but still has items to keep. One that repeats an
    // id already seen is dropped, or its items would be listed twice.
    if (goesOn || page.LastId.empty()) all.insert(all.end(), page.Items.begin(), page.Items.end());
    if (!goesOn) break;
    last = page.LastId;
  }
  co_return all;
}

Json Ids(const Outfit& outfit) {
  auto ids = Json::array();
  for (auto& piece : outfit.Clothing()) ids.push_back(piece.DescriptorId);
  if (outfit.Pet()) ids.push_back(outfit.Pet()->DescriptorId);
  return ids;
}
Json Ids(const Ref<const Outfit>& outfit) { return outfit ? Ids(*outfit) : Json::array(); }

}  // namespace

std::string Resident::KnowRoom() const {
  auto* room = dynamic_cast<Room2D*>(Room::Current());
  if (!room) return "null";
  auto people = Json::array(), furniture = Json::array(), chat = Json::array();
  for (auto* avatar : room->Entities().OfType<Avatar2D>()) {
    const Vector3 place = room->ClientToServer(room->Owner().ToLocal(PlaceOf(*avatar)));
    // The plan is flat: the server's x and z become x and y, and for furniture the server's y is
    // told as the height.
    people.push_back({{"id", avatar->User()->Id},
                      {"name", avatar->Name()},
                      {"x", place.x},
                      {"y", place.z},
                      {"direction", int(avatar->Rig().FacingDirection())},
                      {"outfit", Ids(avatar->User()->Outfit)}});
  }
  for (auto* piece : room->Entities().OfType<Furniture>()) {
    const Vector3 place = piece->ServerPosition();
    furniture.push_back({{"id", piece->Id().ToString()},
                         {"item", piece->Descriptor().Id},
                         {"x", place.x},
                         {"y", place.z},
                         {"height", place.y},
                         {"direction", int(piece->Direction())},
                         {"state", piece->State() ? piece->State()->Name : ""}});
  }
  for (auto& [user, text, isWhisper] : _heard) chat.push_back({{"user", user}, {"text", text}, {"whisper", isWhisper}});
  return WriteJson({{"id", room->Id()},
                    {"name", room->Info() ? room->Info()->Name : ""},
                    {"state", room->IsLoaded() ? "loaded" : "loading"},
                    {"people", people},
                    {"furniture", furniture},
                    {"chat", chat}});
}

// Doesn't wait for the inventory as KnowItems does, so the tokens are those it holds right now.
std::string Resident::KnowMe() {
  const auto& me = User::Local();
  if (!me) return "null";
  auto tokens = Json::object();
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Type() == ItemType::Currency) tokens[item->DescriptorId()] = item->Count();
  }
  return WriteJson({{"id", me->Id}, {"username", me->Name}, {"tokens", tokens}, {"outfit", Ids(me->Outfit)}});
}

Task<std::string> Resident::KnowItems() {
  if (!User::Local()) co_return "[]";
  co_await InventoryManager::Instance()->WhenLoaded();
  std::vector<std::pair<std::string, int64_t>> counts;  // of all stacks, in the order in which they came
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    // A linear search instead of a map keeps the order of first appearance: stacks of 2 a, 1 b and
    // 3 a give 5 a, then 1 b.
    const auto found = std::ranges::find(counts, item->DescriptorId(), &std::pair<std::string, int64_t>::first);
    if (found == counts.end()) counts.emplace_back(item->DescriptorId(), item->Count());
    else found->second += item->Count();
  }
  auto items = Json::array();
  for (auto& [id, count] : counts) items.push_back({{"item", id}, {"count", count}});
  co_return WriteJson(items);
}

Task<std::string> Resident::KnowUser(std::string id) {
  const auto status = (co_await Module::Get<IUserManager>().GetUserProfileAsync(Given(id)))->UserStatus;
  co_return WriteJson({{"id", status.User->Id},
                       {"username", status.User->Name},
                       {"following", status.IsFollowedByMe},
                       {"follower", status.IsFollower},
                       {"blocked", status.IsBlocked}});
}

Task<std::string> Resident::KnowInbox() {
  const auto conversations = co_await ReadAllPages<Conversation>([](std::string last, int) -> Task<Page<Conversation>> {
    auto& inbox = Module::Get<IInboxManager>();
    auto page = co_await inbox.GetConversationsAsync(Inbox::ConversationFilterType::AllJoined, std::move(last));
    // Taken before the conversations are moved away in the next line. An empty page gives an empty
    // id, which ends the reading.
    const auto lastId = page.Conversations.empty() ? "" : page.Conversations.back()->Id;
    co_return Page<Conversation>{std::move(page.Conversations), lastId};
  });
  auto all = Json::array();
  for (auto& conversation : conversations) {
    auto people = conversation->MemberIds;
    // Where no member ids came along, the recent members stand in for them.
    if (people.empty()) std::ranges::transform(conversation->RecentMembers, std::back_inserter(people), &User::Id);
    const auto& last = conversation->LastMessage;
    const auto read = _lastRead.find(conversation->Id);  // servers may go on counting it for a while
    // With the mark at m7 the count is 0 while m7 is the last message; as soon as m8 is the last
    // one, the servers' count holds again.
    const bool isRead = read != _lastRead.end() && (!last || last->Id == read->second);
    all.push_back({{"id", conversation->Id},
                   {"people", people},
                   {"unread", isRead ? 0 : conversation->UnreadCount},
                   {"last", last ? last->Content : ""}});
  }
  co_return WriteJson(all);
}

Task<std::string> Resident::KnowConversation(std::string userId) {
  using Inbox::Message;
  auto all = Json::array();
  const auto conversation = co_await FindConversation(std::move(userId));
  if (!conversation) co_return WriteJson(all);
  const auto messages = co_await ReadAllPages<Message>([=](std::string last, int) -> Task<Page<Message>> {
    auto page = co_await Module::Get<IInboxManager>().GetMessagesAsync(conversation->Id, std::move(last));
    co_return Page<Message>{std::move(page.Messages), page.LastMessageId};
  });
  // Turned round as a whole after reading, so that the order holds across pages too.
  for (auto& message : messages | std::views::reverse) {
    all.push_back({{"user", message->Sender.Id()},
                   {"text", message->Content},
                   {"state", message->IsDeleted ? "deleted" : "sent"}});
  }
  co_return WriteJson(all);
}

Task<std::string> Resident::KnowFeed() {
  // Replaces the old list only once the reading is done. It keeps posts of other kinds too, though
  // the answer below skips what is no UserPost.
  _feed = co_await ReadAllPages<Post>([](std::string last, int page) -> Task<Page<Post>> {
    const auto lastId = last.empty() ? std::nullopt : std::optional(std::move(last));
    auto timeline = co_await FeedManager::Instance()->GetTimelineAsync(lastId, page);
    co_return Page<Post>{std::move(timeline.Posts), timeline.LastId};
  });
  auto posts = Json::array();
  for (auto& post : _feed) {
    const auto* own = dynamic_cast<const UserPost*>(post.get());
    if (!own) continue;
    const auto* words = dynamic_cast<const TextPost*>(own);
    posts.push_back({{"id", own->Id},
                     {"user", own->Author ? own->Author->Id : ""},
                     {"text", words && !words->Text.empty() ? words->Text : own->Caption},
                     {"likes", own->LikeCount},
                     {"liked", own->Liked},
                     {"comments", own->CommentCount}});
  }
  co_return WriteJson(posts);
}

}  // namespace Vaziza
