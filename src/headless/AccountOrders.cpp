/*
 * Gives names to the orders that act for the signed-in account, and to the "know" orders that
 * answer with JSON text. Each handler takes its argument apart, checks what can be checked here,
 * throws an Error with the reason when something is wrong, and otherwise awaits the manager in
 * charge. Three Changes members keep orders about the same person or the same text from getting
 * into each other's way, each by its own key. Reading a conversation leaves a mark in _lastRead,
 * which the inbox answer uses later and which the end of a session clears.
 */
#include "headless/AccountOrders.h"

#include <nlohmann/json.hpp>

#include "avatar/OutfitUtils.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "device/Settings.h"
#include "headless/GoodsOrders.h"
#include "headless/ReadAllPages.h"
#include "items/BackpackManager.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "items/OutfitManager.h"
#include "net/NetworkExceptions.h"
#include "social/StringExtensions.h"
#include "social/TextLimits.h"
#include "social/UserFollower.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"

namespace Vaziza {

using Inbox::Conversation;
using Inbox::IInboxManager;

namespace {

// Nobody has such buttons for themselves.
std::string SomebodyElse(std::string userId) {
  // With nobody signed in there is nobody to compare with, so the id just goes on to Given.
  if (User::Local() && User::Local()->Id == userId) throw Error("that is the user");
  return Given(userId);
}

// What the servers refuse without an error, a popup says.
Task<> Follow(std::string userId, bool follow) {
  // The signal is compared with this very object, not by id, so the Ref must come from User::Get.
  const auto user = User::Get(SomebodyElse(std::move(userId)), "");
  bool isDone = false;
  // Listening starts before the request, or a signal raised while it runs would be missed. The
  // listener refers to isDone and user, so it is declared after them and goes away before them.
  const auto told = Signal::AddListener<Signals::UserProfileFollowStateUpdated>(
      [&](auto& signal) { isDone |= signal.User == user; });
  co_await (follow ? Module::Get<UserFollower>().Follow(user) : Module::Get<UserFollower>().CancelFollowRequest(user));
  // Only the signal tells success: a request that comes back quietly without one counts as
  // refused.
  if (!isDone) throw Error("the user may not follow that one");
}

// May give null when there is none. Callers have to test for that: writing then begins a
// conversation, reading throws and knowing answers with an empty list.
Task<Ref<Conversation>> FindConversation(std::string userId) {
  return Module::Get<IInboxManager>().FindConversationAsync({Given(userId)});
}

}  // namespace

AccountOrders::AccountOrders() {
  auto add = [this](const char* name, auto carryOut) { Add(name, {OrderScope::Account}, std::move(carryOut)); };
  // Added directly, as it needs two options that the short form above doesn't set.
  Add("wear", {.scope = OrderScope::Account, .takesGoods = true, .holdsTurn = true},
      [](std::string items) { return Wear(Words(items)); });
  auto follow = [this, add](const char* name, bool wants) {  // each order is done, not only the last one
    // The key is the id alone, without the order's name. So "follow 7" and "unfollow 7" share one
    // queue and the later one decides, while an order for user 8 doesn't wait for them.
    add(name, [this, wants](std::string id) { return _following.InTurn(id, [id, wants] { return Follow(id, wants); }); });
  };
  follow("follow", true);
  follow("unfollow", false);  // nobody is here to be asked: "Sure?"
  auto block = [add](const char* name, bool blocked) {
    add(name, [blocked](std::string id) -> Task<> {
      co_await Module::Get<UserFollower>().BlockUserAsync(SomebodyElse(id), blocked);
    });
  };
  block("block", true);
  block("unblock", false);
  add("message", [this](std::string rest) {
    std::string_view text = rest;
    // The user must be taken in a statement of its own, because TakeWord shortens the text that is
    // passed next and arguments have no fixed order. From "42 hello there" come "42" and "hello
    // there".
    auto user = Given(TakeWord(text));
    return WriteTo(std::move(user), Given(text));
  });
  add("read", [this](std::string userId) { return ReadConversation(std::move(userId)); });
  auto publish = [this, add](const char* name, auto carryOut) {  // who says the same twice means it
    add(name, [this, name, carryOut](std::string rest) {
      // The key is the order's name with its whole text: the same post given twice is published
      // twice, one after the other, while different posts don't wait. The inner lambda has its own
      // copies, since it may run after this call has returned.
      return _publishing.InTurn(name + rest, [carryOut, rest] { return carryOut(rest); });
    });
  };
  publish("post", [](std::string text) -> Task<> {
    // Measured in text elements, the unit of the limit, not in bytes. An empty text is left to
    // Given below.
    if (TextElementsLength(text) > TextLimits::Post) throw Error("that is too long for one post");
    auto& feed = *FeedManager::Instance();
    const auto color = feed.BackgroundColors().empty() ? Color::White() : feed.BackgroundColors().front();
    const Pose pose{.AnimationId = "idle", .FaceDirection = fbs::geometry::IsoDirection::FrontLeft};
    co_await feed.CreateTextPostAsync(Given(text), color, pose);
  });
  publish("comment", [](std::string rest) -> Task<> {
    std::string_view line = rest;
    // Declared in this order on purpose: the first word must be gone from the line before the rest
    // is taken as the comment.
    const auto id = Given(TakeWord(line)), text = Given(line);
    const auto post = co_await FindPost(id);
    co_await Module::Get<FeedManager>().CreateCommentAsync(post, text, FeedManager::ScreenContext::None);
  });
  add("like", [](std::string id) -> Task<> {
    co_await Module::Get<FeedManager>().LikePostAsync(co_await FindPost(id), true, FeedManager::ScreenContext::None);
  });

  auto know = [this](const char* name, auto answer) { Answer(name, {OrderScope::Account}, std::move(answer)); };
  know("know user", [](std::string id) { return KnowUser(std::move(id)); });
  know("know inbox", [this](std::string) { return KnowInbox(); });
  know("know conversation", [](std::string userId) { return KnowConversation(std::move(userId)); });
  know("know feed", [this](std::string) { return KnowFeed(); });
  // This and "know me" need no session, because both have an answer for when nobody is signed in:
  // "[]" and "null".
  Answer("know items", {.scope = OrderScope::Account, .needsSession = false}, [](std::string) { return KnowItems(); });
  Answer("know me", {.scope = OrderScope::Account, .needsSession = false}, [](std::string) -> Task<std::string> {
    if (User::Local()) co_await Module::Get<InventoryManager>().WhenLoaded();  // or a currency may have no name yet
    co_return KnowMe();
  });

  // Somebody else of the same conversation may come next.
  _listening = Signal::AddListener<Signals::SessionEnd>([this](auto&) { _lastRead.clear(); });
}

// Puts the items on over what is worn and saves the whole outfit. Everything is checked before the
// save, so one wrong item leaves the outfit as it was.
Task<> AccountOrders::Wear(std::vector<std::string> items) {
  if (items.empty()) throw Error("which items?");
  if (!User::Local()) throw Error("nobody is signed in");
  co_await LoadDescriptors<ClothingDescriptor>(items);
  try {
    // The descriptors of the worn pieces are wanted but not required. Only a server error is
    // forgiven here, others still end the order, and pieces left without a descriptor are put back
    // further down.
    if (const auto worn = User::Local()->Outfit) co_await LoadDescriptors<ItemDescriptor>(worn->DescriptorIds());
  } catch (const ServerErrorException& error) {
    Log::Warning("Nobody knows what the user wears: {}", error.Message());
  }
  co_await Module::Get<InventoryManager>().WhenLoaded();
  // Reads the inventory anew at each call, so that the wait below can notice an item that has just
  // arrived.
  const auto find = [](const std::string& id) {
    const auto owned = Module::Get<IInventoryManager>().ItemsOf<ClothingItem>();
    const auto item = std::ranges::find(owned, id, [](auto& item) { return item->DescriptorId(); });
    return item == owned.end() ? nullptr : *item;
  };
  // A copy, so that the loop goes on comparing with the same outfit even if the user's changes
  // while it waits.
  const Outfit worn = User::Local()->Outfit ? *User::Local()->Outfit : Outfit::Default();
  // Servers that don't even list what the user has on may leave out more: they decide.
  const bool isListed = Module::Get<InventoryManager>().HasAllOutfitItems(worn);
  std::vector<ClothingEntity> pieces;
  for (auto& id : items) {
    if (!FindDescriptor<ClothingDescriptor>(id)) throw MissingDescriptorException(id);
    // What is already on needs no proof of ownership.
    const bool isWorn = std::ranges::count(worn.Clothing(), id, &ClothingEntity::DescriptorId) > 0;
    if (isListed && !isWorn) {
      constexpr int moment = 500;  // it may have been given to the user just now
      co_await WaitFor([&] { return find(id) != nullptr; }, moment);
      if (!find(id)) throw Error(fmt::format("the user has no {}", id));
    }
    // An owned item brings its active palette. One that can't be found, but is worn or left to the
    // servers, goes in by its id alone.
    const auto item = find(id);
    pieces.push_back(item ? ClothingEntity::Of(*item, item->ActivePalette) : ClothingEntity{id});
  }
  const Outfit dressed = EquipOutfitOneByOne(Outfit(std::move(pieces), nullptr, false), worn);
  std::vector<ClothingEntity> clothing;  // what nobody knows stays on
  // Picks the worn pieces that dressing dropped and that have no descriptor. With a and x worn, x
  // unknown, and b put on so that a and b remain, x is picked and a, b and x are saved.
  std::ranges::copy_if(worn.Clothing(), std::back_inserter(clothing), [&](auto& piece) {
    const bool isThere = std::ranges::count(dressed.Clothing(), piece.DescriptorId, &ClothingEntity::DescriptorId) > 0;
    return !isThere && !FindDescriptor<ItemDescriptor>(piece.DescriptorId);
  });
  clothing.insert(clothing.end(), dressed.Clothing().begin(), dressed.Clothing().end());
  co_await Module::Get<OutfitManager>().SaveOutfitAsync(dressed.WithClothing(std::move(clothing)));
}

// The first message begins a conversation. Who writes more meanwhile writes into the same one.
Task<> AccountOrders::WriteTo(std::string userId, std::string text) {
  auto& inbox = Module::Get<IInboxManager>();
  // Shared with the lambda, which holds copies. If another call is already beginning the
  // conversation, this call's lambda doesn't run, its flag stays false, and its text is sent
  // below.
  const auto isSent = std::make_shared<bool>();
  const auto conversation = co_await _conversations.Once(userId, [=, &inbox]() -> Task<Ref<Conversation>> {
    if (auto found = co_await FindConversation(userId)) co_return found;
    auto begun = co_await inbox.BeginConversationAsync({userId}, Inbox::MessageType::Text, text);
    *isSent = true;
    co_return begun;
  });
  // The text went out as the first message, so going on would send it twice.
  if (*isSent) co_return;
  if (!conversation->IsJoined) co_await inbox.JoinConversationAsync(conversation);  // whoever answers a request accepts it
  co_await inbox.SendMessageAsync(conversation->Id, std::move(text), {});
}

Task<> AccountOrders::ReadConversation(std::string userId) {
  co_await WaitFor([this, userId] { return !_conversations.IsRunning(userId); });  // it may begin just now
  const auto conversation = co_await FindConversation(std::move(userId));
  if (!conversation) throw Error("there is no conversation with that user");
  auto& inbox = Module::Get<IInboxManager>();
  inbox.SetActiveConversation(conversation);
  // Runs on every way out, also when fetching the messages throws, so the conversation doesn't
  // stay active.
  const Connection end([&] { inbox.ClearActiveConversation(conversation); });
  const auto page = co_await inbox.GetMessagesAsync(conversation->Id);
  // Only after the messages have come: if that fails, the conversation still counts as unread.
  conversation->UnreadCount = 0;
  if (!page.Messages.empty()) _lastRead[conversation->Id] = page.Messages.front()->Id;
}

// Asks the feed that is already here first and the servers only if it has no such post. The cast
// gives null both for no post and for one of another kind, so a single check covers both.
Task<Ref<UserPost>> AccountOrders::FindPost(std::string id) {
  auto& feed = *FeedManager::Instance();
  auto post = feed.FindPost(Given(id));
  if (!post) post = co_await feed.GetPostAsync(id);
  auto written = std::dynamic_pointer_cast<UserPost>(post);
  if (!written) throw Error("there is no such post");
  co_return written;
}

std::string AccountOrders::KnowMe() {
  const auto& me = User::Local();
  if (!me || Settings::LoginUserId.Get() != me->Id) return "null";  // whoever signs out is forgotten a moment later
  auto tokens = OrderedJson::object();
  using enum CurrencyCost::CurrencyType;
  // The zeros must be set before the inventory is read, as its counts are written over them. A
  // currency missing there stays in the answer with 0.
  for (const auto type : fbs::item::EnumValuesCurrencyType()) {  // also those of which the servers say nothing
    if (type != Energy && type != CustomCurrency) tokens[CurrencyCost{type, 0}.CurrencyId()] = 0;
  }
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Type() == ItemType::Currency) tokens[item->DescriptorId()] = item->Count();
  }
  return TellInOrder({{"id", me->Id}, {"username", me->Name}, {"tokens", tokens}, {"outfit", IdsOf(me->Outfit)}});
}

// Adds up stacks by id: a chair in stacks of 2 and 3 is told once with 5. A list is searched
// instead of a map, to keep the order of arrival.
Task<std::string> AccountOrders::KnowItems() {
  if (!User::Local()) co_return "[]";
  const auto owned = co_await ReadBelongings();
  std::vector<std::pair<std::string, int64_t>> counts;  // of all stacks, in the order in which they came
  const auto add = [&](const std::string& id, int64_t count) {
    if (count == 0) return;  // a currency of which there is none
    const auto found = std::ranges::find(counts, id, &std::pair<std::string, int64_t>::first);
    if (found == counts.end()) counts.emplace_back(id, count);
    else found->second += count;
  };
  for (auto& item : owned) add(item->DescriptorId(), item->Count());
  for (auto& item : Module::Get<BackpackManager>().GetOwnedItems()) {  // lucky tokens are in the inventory, too
    if (item->Type == fbs::item::GameItemType::Collectible) add(item->Id, item->Amount);
  }
  auto items = OrderedJson::array();
  for (auto& [id, count] : counts) items.push_back({{"item", id}, {"count", count}});
  co_return TellInOrder(items);
}

Task<std::string> AccountOrders::KnowUser(std::string id) {
  // Copied out, because nothing here holds the profile after this statement.
  const auto status = (co_await Module::Get<IUserManager>().GetUserProfileAsync(Given(id)))->UserStatus;
  co_return TellInOrder({{"id", status.User->Id},
                         {"username", status.User->Name},
                         {"following", status.IsFollowedByMe},
                         {"follower", status.IsFollower},
                         {"blocked", status.IsBlocked}});
}

Task<std::string> AccountOrders::KnowInbox() {
  const auto conversations = co_await ReadAllPages<Conversation>([](std::string last, int) -> Task<Page<Conversation>> {
    auto& inbox = Module::Get<IInboxManager>();
    auto page = co_await inbox.GetConversationsAsync(Inbox::ConversationFilterType::AllJoined, std::move(last));
    // Must be read before the next line moves the conversations away. It tells the reader where
    // the next page starts.
    const auto lastId = page.Conversations.empty() ? "" : page.Conversations.back()->Id;
    co_return Page<Conversation>{std::move(page.Conversations), lastId};
  });
  auto all = OrderedJson::array();
  for (auto& conversation : conversations) {
    auto people = conversation->MemberIds;
    // Some conversations come without member ids; then the recent members have to do.
    if (people.empty()) std::ranges::transform(conversation->RecentMembers, std::back_inserter(people), &User::Id);
    const auto& last = conversation->LastMessage;
    const auto read = _lastRead.find(conversation->Id);  // servers may go on counting it for a while
    // Read up to m9 and last message m9 gives 0 unread; once m10 arrives, the count from the
    // servers is told again.
    const bool isRead = read != _lastRead.end() && (!last || last->Id == read->second);
    all.push_back({{"id", conversation->Id},
                   {"people", people},
                   {"unread", isRead ? 0 : conversation->UnreadCount},
                   {"last", last ? last->Content : ""}});
  }
  co_return TellInOrder(all);
}

Task<std::string> AccountOrders::KnowConversation(std::string userId) {
  using Inbox::Message;
  auto all = OrderedJson::array();
  const auto conversation = co_await FindConversation(std::move(userId));
  if (!conversation) co_return TellInOrder(all);
  const auto messages = co_await ReadAllPages<Message>([=](std::string last, int) -> Task<Page<Message>> {
    auto page = co_await Module::Get<IInboxManager>().GetMessagesAsync(conversation->Id, std::move(last));
    co_return Page<Message>{std::move(page.Messages), page.LastMessageId};
  });
  // Pages run from the newest message back, so they are turned round to tell the oldest first.
  for (auto& message : messages | std::views::reverse) {
    all.push_back({{"user", message->Sender.Id()},
                   {"text", message->Content},
                   {"state", message->IsDeleted ? "deleted" : "sent"}});
  }
  co_return TellInOrder(all);
}

Task<std::string> AccountOrders::KnowFeed() {
  constexpr size_t most = 500;  // there is always more to see
  auto read = [](std::string last, int page) -> Task<Page<Post>> {
    // The first page is asked for with no id at all, not with an empty one.
    const auto lastId = last.empty() ? std::nullopt : std::optional(std::move(last));
    auto timeline = co_await Module::Get<FeedManager>().GetTimelineAsync(lastId, page);
    co_return Page<Post>{std::move(timeline.Posts), timeline.LastId};
  };
  // Replaced only when all pages are here; if reading fails, the former feed stays.
  _feed = co_await ReadAllPages<Post>(read, most);
  auto posts = OrderedJson::array();
  for (auto& post : _feed) {
    const auto* own = dynamic_cast<const UserPost*>(post.get());
    // Posts that are not by users are left out of the answer but stay in _feed.
    if (!own) continue;
    const auto* words = dynamic_cast<const TextPost*>(own);
    posts.push_back({{"id", own->Id},
                     {"user", own->Author ? own->Author->Id : ""},
                     {"text", words && !words->Text.empty() ? words->Text : own->Caption},
                     {"likes", own->LikeCount},
                     {"liked", own->Liked},
                     {"comments", own->CommentCount}});
  }
  co_return TellInOrder(posts);
}

}  // namespace Vaziza
