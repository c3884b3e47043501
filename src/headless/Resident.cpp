#include "headless/Resident.h"

#include "avatar/OutfitUtils.h"
#include "core/Async.h"
#include "core/UncaughtExceptions.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/OutfitManager.h"
#include "net/NetworkExceptions.h"
#include "rooms/RoomManager.h"
#include "social/UserFollower.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "world2d/ChatEvent.h"
#include "world2d/RoomController2D.h"
#include "world2d/design/RoomDesign.h"
#include "world2d/furniture/FurnitureAsset.h"

namespace Vaziza {

using namespace VirtualWorld;
using Inbox::Conversation;
using Inbox::IInboxManager;

namespace {

std::vector<std::string> Words(std::string_view line) {
  std::vector<std::string> words;
  for (auto& word : Split(line, ' ')) {
    if (!word.empty()) words.emplace_back(word);
  }
  return words;
}

// The first word, and what follows it.
std::pair<std::string, std::string> TakeWord(std::string_view line) {
  const auto end = std::min(line.find(' '), line.size());
  return {std::string(line.substr(0, end)), std::string(Trim(line.substr(end)))};
}

Vector3 ReadPlace(std::string_view line) {
  const auto words = Words(line);
  const auto x = words.size() == 2 ? Parse<float>(words[0]) : std::nullopt, y = x ? Parse<float>(words[1]) : x;
  if (!y) throw Error("a place has two numbers");
  return {*x, 0, *y};
}

// What the servers refuse without an error, a popup says.
Task<> Follow(std::string userId, bool follow) {
  const auto user = User::Get(std::move(userId), "");
  bool isDone = false;
  const auto told = Signal::AddListener<Signals::UserProfileFollowStateUpdated>(
      [&](auto& signal) { isDone |= signal.User == user; });
  co_await (follow ? UserFollower::Instance()->Follow(user) : UserFollower::Instance()->CancelFollowRequest(user));
  if (!isDone) throw Error("the user may not follow that one");
}

}  // namespace

Resident::~Resident() = default;
Resident::Resident() {
  FurnitureAsset::NeedsPictures = false;
  auto add = [this](const char* name, auto carryOut) {
    _orders.emplace(name, [carryOut](std::string rest) -> Task<std::string> {
      co_await carryOut(std::move(rest));
      co_return std::string();
    });
  };
  add("join", [](std::string id) {
    if (id.empty()) throw Error("which room?");
    return Join(RoomAddress::OfRoom(std::move(id)));
  });
  add("leave", [](std::string) -> Task<> {
    Module::Get<ICurrentRoom>().UnloadRoom(false);
    co_return;
  });
  add("say", [this](std::string text) { return Say(std::move(text)); });
  add("whisper", [this](std::string rest) {
    auto [user, text] = TakeWord(rest);
    return Say(std::move(text), std::move(user), true);
  });
  add("walk", [this](std::string place) { return Walk(ReadPlace(place)); });
  add("sit", [this](std::string id) { return Sit(std::move(id)); });
  add("stand", [this](std::string) { return Stand(); });
  add("emote", [this](std::string id) { return Emote(std::move(id)); });
  add("wear", [this](std::string items) { return Wear(Words(items)); });
  auto furnish = [this, add](const char* name, auto carryOut) {  // each order sees what the one before has done
    add(name, [this, carryOut](std::string rest) {
      return _furnishing.InTurn("room", [this, carryOut, rest]() -> Task<> {
        const Connection end([this] {  // the next one begins with the room as it is then
          if (_design && !_design->IsModified()) _design = nullptr;
        });
        co_await carryOut(*this, rest);
      });
    });
  };
  furnish("place", [](Resident& self, std::string rest) { return self.PlaceFurniture(Words(rest)); });
  furnish("move-piece", [](Resident& self, std::string rest) { return self.MoveFurniture(Words(rest)); });
  furnish("take-away", [](Resident& self, std::string id) { return self.TakeFurniture(std::move(id)); });
  furnish("save-room", [](Resident& self, std::string) { return self.SaveRoom(); });
  add("follow", [](std::string id) { return Follow(Given(std::move(id)), true); });
  add("unfollow", [](std::string id) { return Follow(Given(std::move(id)), false); });  // nobody is here to be asked: "Sure?"
  add("block", [](std::string id) -> Task<> { co_await UserFollower::Instance()->BlockUserAsync(Given(id), true); });
  add("unblock", [](std::string id) -> Task<> { co_await UserFollower::Instance()->BlockUserAsync(Given(id), false); });
  add("message", [this](std::string rest) {
    auto [user, text] = TakeWord(rest);
    return WriteTo(Given(std::move(user)), Given(std::move(text)));
  });
  add("read", [this](std::string userId) { return ReadConversation(std::move(userId)); });
  auto publish = [this, add](const char* name, auto carryOut) {  // who says the same twice means it
    add(name, [this, name, carryOut](std::string rest) {
      return _publishing.InTurn(name + rest, [this, carryOut, rest] { return carryOut(*this, rest); });
    });
  };
  publish("post", [](Resident&, std::string text) -> Task<> {
    auto& feed = *FeedManager::Instance();
    const auto color = feed.BackgroundColors().empty() ? Color::White() : feed.BackgroundColors().front();
    const Pose pose{.AnimationId = "idle", .FaceDirection = IsoDirection::FrontLeft};
    co_await feed.CreateTextPostAsync(Given(text), color, pose);
  });
  publish("comment", [](Resident& self, std::string rest) -> Task<> {
    auto [id, text] = TakeWord(rest);
    Given(text);
    const auto post = co_await self.FindPost(id);
    co_await FeedManager::Instance()->CreateCommentAsync(post, text, FeedManager::ScreenContext::None);
  });
  add("like", [this](std::string id) -> Task<> {
    co_await FeedManager::Instance()->LikePostAsync(co_await FindPost(id), true, FeedManager::ScreenContext::None);
  });
  _orders.emplace("know", [this](std::string rest) -> Task<std::string> {
    const auto [what, whom] = TakeWord(rest);
    if (what == "room") co_return KnowRoom();
    if (what == "me") co_return KnowMe();
    if (what == "items") co_return co_await KnowItems();
    if (what == "user") co_return co_await KnowUser(whom);
    if (what == "inbox") co_return co_await KnowInbox();
    if (what == "conversation") co_return co_await KnowConversation(whom);
    if (what == "feed") co_return co_await KnowFeed();
    throw Error("nobody can know that");
  });

  _listening.push_back(Signal::AddListener<Signals::RoomUnloaded>([this](auto&) {
    _heard.clear();
    _design = nullptr;
  }));
  _listening.push_back(Signal::AddListener<Signals::SessionEnd>([](auto& signal) {
    Module::Get<ICurrentRoom>().UnloadRoom(!signal.Logout());
  }));
  _listening.push_back(Signal::AddListener<ServerMessage<fbs::networking::socket::room::ChangeRoomEvent>>([](auto& message) {
    if (auto* address = message.Content->address()) {
      Async::Run([address = RoomAddress::Read(*address)] { return Join(address); });
    }
  }));
  _listening.push_back(Signal::AddListener<ChatEvent>([this](auto& event) {
    const bool isSaid = event.Type != ChatMessageType::RoomBoost && event.Type != ChatMessageType::Tip;
    if (isSaid && event.From && event.From->User()) {
      _heard.push_back({event.From->User()->Id, event.Message, event.IsWhisper});
    }
  }));
  ListenForRefusals<ServerErrorException, RichErrorException, VerifyAgeException, Requires18PlusException, NoAnswerException>();
}

// What somebody does in a room shows at once, and nobody waits for the answer.
template <class... E>
void Resident::ListenForRefusals() {
  auto listen = [this]<class T>(std::type_identity<T>) {
    _listening.push_back(UncaughtExceptions::AddHandler<T>([this](const T& error) {
      if constexpr (std::is_same_v<T, ServerErrorException>) {
        if (!error.RequestType.empty() && !error.RequestType.starts_with("fbs.networking.socket.room.")) return false;
      }
      _refusal = std::make_exception_ptr(error);
      return false;
    }));
  };
  (listen(std::type_identity<E>()), ...);
}

void Resident::ThrowRefusal() {
  if (_refusal) std::rethrow_exception(std::exchange(_refusal, nullptr));
}

bool Resident::NeedsSession(const std::string& order, const std::string& rest) {
  return order != "leave" && !(order == "know" && (rest == "room" || rest == "me" || rest == "items"));
}

// --- Anywhere

std::string Resident::Given(std::string word) {
  if (word.empty()) throw Error("the order lacks a word");
  return word;
}

Task<Ref<Conversation>> Resident::FindConversation(std::string userId) {
  return Module::Get<IInboxManager>().FindConversationAsync({Given(std::move(userId))});
}

Task<> Resident::Wear(std::vector<std::string> items) {
  if (items.empty()) throw Error("which items?");
  if (!User::Local()) throw Error("nobody is signed in");
  co_await LoadDescriptors<ClothingDescriptor>(items);
  if (const auto worn = User::Local()->Outfit) co_await LoadDescriptors<ItemDescriptor>(worn->DescriptorIds());  // or it goes
  co_await InventoryManager::Instance()->WhenLoaded();
  const auto owned = InventoryManager::Instance()->ItemsOf<ClothingItem>();
  std::vector<ClothingEntity> pieces;
  for (auto& id : items) {
    if (!FindDescriptor<ClothingDescriptor>(id)) throw MissingDescriptorException(id);
    const auto item = std::ranges::find(owned, id, [](auto& item) { return item->DescriptorId(); });
    pieces.push_back(item != owned.end() ? ClothingEntity::Of(**item, (*item)->ActivePalette) : ClothingEntity{id});
  }
  const auto& worn = User::Local()->Outfit;
  co_await OutfitManager::Instance()->SaveOutfitAsync(
      EquipOutfitOneByOne(Outfit(std::move(pieces), nullptr, false), worn ? *worn : Outfit::Default()));
}

// The first message begins a conversation. Who writes more meanwhile writes into the same one.
Task<> Resident::WriteTo(std::string userId, std::string text) {
  auto& inbox = Module::Get<IInboxManager>();
  const auto isSent = std::make_shared<bool>();
  const auto conversation = co_await _conversations.Once(userId, [=, &inbox]() -> Task<Ref<Conversation>> {
    if (auto found = co_await FindConversation(userId)) co_return found;
    auto begun = co_await inbox.CreateConversationAsync({userId}, text);
    *isSent = true;
    co_return begun;
  });
  if (!*isSent) co_await inbox.SendMessageAsync(conversation->Id, std::move(text), {});
}

Task<> Resident::ReadConversation(std::string userId) {
  const auto conversation = co_await FindConversation(std::move(userId));
  if (!conversation) throw Error("there is no conversation with that user");
  auto& inbox = Module::Get<IInboxManager>();
  inbox.SetActiveConversation(conversation);
  const Connection end([&] { inbox.ClearActiveConversation(conversation); });
  const auto page = co_await inbox.GetMessagesAsync(conversation->Id);
  conversation->UnreadCount = 0;
  if (!page.Messages.empty()) _lastRead[conversation->Id] = page.Messages.front()->Id;
}

Task<Ref<UserPost>> Resident::FindPost(std::string id) {
  auto& feed = *FeedManager::Instance();
  auto post = feed.FindPost(Given(id));
  if (!post) post = co_await feed.GetPostAsync(id);
  auto written = std::dynamic_pointer_cast<UserPost>(post);
  if (!written) throw Error("there is no such post");
  co_return written;
}

}  // namespace Vaziza
