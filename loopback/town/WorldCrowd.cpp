/*
 * Runs one world in which visitors on web sockets and residents without one stand, walk and talk
 * together. Serve enters a person and passes each frame to Hear, which spreads poses, chat and
 * moderation to the others. Enter asks a client to load a scene and Arrive follows when it has
 * done so; until then messages for the scene pass it by. The people, mutes and saved spots are
 * guarded by _lock. Serve takes the server's exclusive section before _lock, so verdicts and
 * answers wait until _lock is free. Residents act from timers that hold weak references.
 */
#include "loopback/town/WorldCrowd.h"

#include "base/Text.h"
#include "core/Dates.h"
#include "core/ObjectId.h"
#include "engine/Random.h"
#include "world3d/Poses_generated.h"

namespace Vaziza::Loopback {

namespace game = fbs::game;
namespace runtime = fbs::runtime;
using flatbuffers::GetString;

namespace {

// Four bytes of sequence number and two of frame type, as Tell writes them; Hear skips as many.
constexpr size_t HeaderSize = 6;
enum FrameType : uint16_t { Game = 1, Disconnect = 2 };
enum Deed : uint8_t { Idle = 3, Walking = 4, Jumping = 6 };  // as clients number what a figure does
constexpr uint64_t Everybody = 1, FirstWhisper = uint64_t(1) << 32;  // channels; above it an id holds two sessions
constexpr auto Figure = "5f0000000000000000000a01";               // a template that every world has

flatbuffers::Offset<game::ObjectId> WriteId(Call& call, const std::string& text) {
  const auto id = ObjectId::FromText(text);
  return game::CreateObjectId(call.out, int(id.A()), int(id.B()), int(id.C()));
}

auto WriteRoles(Call& call, bool mayModerate) {
  using enum game::WorldPermission;
  using Permissions = std::vector<game::WorldPermission>;
  const auto permissions =
      call.out.CreateVector(mayModerate ? Permissions{KickUser, BanUser, MuteUser, AddRemoveVoice} : Permissions());
  const auto name = call.Text(mayModerate ? "Keeper" : "Guest");
  return call.out.CreateVector(std::vector{game::CreateWorldRole(call.out, name, name, permissions, 0, mayModerate ? 1 : 2)});
}

// The type number stands where a GameMessage has its own, so clients can tell a pose from other
// messages by the same field.
std::string Finish(flatbuffers::FlatBufferBuilder& out, flatbuffers::Offset<runtime::Pose> pose) {
  out.Finish(runtime::CreatePoseMessage(out, uint8_t(game::AnyGameMessage::FireClientEvent), pose));
  return BytesOf(out);
}

// What the others are told of a figure; the figure's own client hears by it that somebody wants to know.
std::string WritePose(uint32_t session, const WorldCrowd::Spot& spot, const runtime::Pose* said = nullptr) {
  // Without a pose from a client, time, state and anchor are 0 and there is no animation: the
  // figure just stands at its spot.
  flatbuffers::FlatBufferBuilder out;
  const auto animation = said && said->animation() ? out.CreateString(said->animation()) : 0;
  return Finish(out, runtime::CreatePose(out, session, said ? said->time() : 0, spot.x, spot.y, spot.z, said ? said->state() : 0,
                                         animation, said && said->loops(), said ? said->anchor_id() : 0));
}

std::string WriteStep(uint32_t session, const WorldCrowd::Spot& spot, bool isLast) {
  flatbuffers::FlatBufferBuilder out;
  // Milliseconds, made here because no client supplies a time for a resident's steps.
  const auto time = uint64_t(Clock::Current().Seconds() * 1000);
  return Finish(out, runtime::CreatePose(out, session, time, spot.x, spot.y, spot.z, isLast ? Idle : Walking));
}

}  // namespace

// A finished message: Write([&](Call& call) { return game::CreateRemovePlayer(call.out, session); })
template <class F>
std::string WorldCrowd::Write(F write) const {
  // Each message gets a builder of its own. The union's tag is derived from the type of table that
  // the callback returns, so the two can't disagree.
  Call call{_server};
  const auto content = write(call);
  using T = typename OffsetOf<std::remove_const_t<decltype(content)>>::Table;
  call.out.Finish(game::CreateGameMessage(call.out, game::AnyGameMessageTraits<T>::enum_value, content.Union()));
  return BytesOf(call.out);
}

// scenes must not be empty, since the last one gives the entrance. That is read from _scenes,
// which therefore has to be declared before _entrance.
WorldCrowd::WorldCrowd(Server& server, std::string place, std::vector<Scene> scenes, Talk talk)
    : _server(server),
      _place(std::move(place)),
      _scenes(std::move(scenes)),
      _talk(std::move(talk)),
      _entrance(_scenes.back().entrance) {}

Ref<WorldCrowd> WorldCrowd::Another(std::string place) const {
  auto other = std::make_shared<WorldCrowd>(_server, std::move(place), _scenes, _talk);
  // Begin marks the entrance as given, so a later Take doesn't replace it with that of a scene.
  other->Begin(_entrance);
  return other;
}

void WorldCrowd::Begin(Spot spot) {
  std::lock_guard guard(_lock);
  _entrance = std::move(spot);
  _isEntranceGiven = true;
}

void WorldCrowd::Take(std::vector<Scene> scenes) {
  std::lock_guard guard(_lock);
  // Read before the loop, which moves the scenes away.
  if (!_isEntranceGiven) _entrance = scenes.back().entrance;
  for (auto& scene : scenes) {  // those that it has no longer stay: somebody may be there
    const auto known = std::ranges::find(_scenes, scene.name, &Scene::name);
    if (known == _scenes.end()) _scenes.push_back(std::move(scene));
    else *known = std::move(scene);
  }
}

void WorldCrowd::SetKeepers(std::set<std::string> users) {
  std::lock_guard guard(_lock);
  _keepers = std::move(users);
}

void WorldCrowd::SetAddress(std::string address) {
  std::lock_guard guard(_lock);
  _address = std::move(address);
}

void WorldCrowd::Settle(std::string userId, Spot spot) {
  std::lock_guard guard(_lock);
  if (spot.scene.empty()) spot.scene = _entrance.scene;
  // The record stays empty for now; Serve fills it in when the next visitor comes.
  _people.push_back({.session = ++_lastSession, .userId = std::move(userId), .spot = std::move(spot)});
}

void WorldCrowd::Replace(const std::string& userId, std::string by) {
  std::lock_guard guard(_lock);
  for (auto& person : _people) {
    // Only a resident is replaced, and only the first with this id. Clearing the record makes
    // Serve fetch that of the new user.
    if (person.visitor || person.userId != userId) continue;
    person.userId = std::move(by);
    person.user.clear();
    return;
  }
}

bool WorldCrowd::HasVisitors() const {
  std::lock_guard guard(_lock);
  return std::ranges::any_of(_people, [](auto& person) { return person.visitor != nullptr; });
}

int WorldCrowd::Count() const {
  std::lock_guard guard(_lock);
  return int(_people.size());
}

void WorldCrowd::SendAway() {
  {
    // The frames go out while the visitors are still listed; End then empties the list.
    std::lock_guard guard(_lock);
    for (auto& person : _people) {
      if (person.visitor) Tell(*person.visitor, {}, Disconnect);
    }
  }
  End();
}

void WorldCrowd::End() {
  // Declared before the guard and so destroyed after it: the people and their visitors are let go
  // when the lock is free again.
  std::deque<Person> people;
  std::lock_guard guard(_lock);
  _isOver = true;
  people.swap(_people);
}

// Call with _lock held, and don't keep the pointer beyond it, as others may add or remove people
// then.
WorldCrowd::Person* WorldCrowd::Find(uint32_t session) {
  const auto found = std::ranges::find(_people, session, &Person::session);
  return found == _people.end() ? nullptr : &*found;
}

// The user as finished bytes, ready to be embedded in any number of messages. Empty means that
// there is no such account.
std::string WorldCrowd::RecordOf(const std::string& userId) const {
  const auto* account = _server.FindAccount(&Account::id, userId);
  if (!account) return {};
  Call call{_server};
  call.out.Finish(call.User(*account));
  return BytesOf(call.out);
}

// Counts from 1, as 0 stands for the scene that Arrive loads first. An unknown name gives one more
// than there are scenes.
uint32_t WorldCrowd::NumberOf(const std::string& scene) const {
  return uint32_t(std::ranges::find(_scenes, scene, &Scene::name) - _scenes.begin()) + 1;
}

// --- Frames

void WorldCrowd::Tell(Visitor& visitor, std::string_view message, uint16_t type) {
  const uint32_t sequence = ++visitor.sequence;
  std::string frame(HeaderSize, '\0');
  std::memcpy(frame.data(), &sequence, sizeof sequence);
  std::memcpy(frame.data() + sizeof sequence, &type, sizeof type);
  // Everything is passed as a parameter, because a coroutine keeps its parameters but not the
  // captures of a lambda that is gone. Holding the visitor keeps the stream alive until the bytes
  // are sent.
  auto sending = [](Ref<Visitor> to, std::string bytes) -> Task<> {
    try {
      co_await to->stream.Send(std::move(bytes));
    } catch (const Engine::WebSocketFailure&) {  // they have left
    }
  }(visitor.shared_from_this(), frame.append(message));
}

// Reaches visitors in all scenes, but not before StartSession has given them their session.
void WorldCrowd::TellAll(std::string_view message, const Person* except) const {
  for (auto& person : _people) {
    if (person.visitor && person.visitor->hasSession && &person != except) Tell(*person.visitor, message);
  }
}

void WorldCrowd::TellScene(std::string_view message, const Person& where, const Person* except) const {
  for (auto& person : _people) {
    // Those who are loading are left out; Arrive shows them the scene as it is then.
    if (person.spot.scene != where.spot.scene || !person.visitor || person.visitor->isLoading || &person == except) continue;
    Tell(*person.visitor, message);
  }
}

void WorldCrowd::TellMuted(const Person& person) const {
  TellAll(Write([&](Call& call) {
    return game::CreateUpdatePlayer(call.out, person.session, WriteRoles(call, person.mayModerate), IsMuted(person));
  }));
}

void WorldCrowd::ShowLook(const Account& account) {
  std::lock_guard guard(_lock);
  for (auto& person : _people) {
    if (person.userId != account.id) continue;
    // The stored record is renewed as well, so that those who come later are introduced to the new
    // look.
    person.user = RecordOf(account.id);
    TellAll(Write([&](Call& call) {
      return game::CreateUpdateOutfit(call.out, person.session, call.Outfit(account.outfit), call.PetOf(account));
    }));
  }
}

void WorldCrowd::ShowLife() {
  std::lock_guard guard(_lock);
  std::set<std::string> heardAgain;
  std::erase_if(_mutedUntil, [&](auto& mute) {
    // The keys are unique, so insert always succeeds here; it merely notes whose mute has run out.
    // A mute without end is the greatest time there is and never expires.
    return mute.second <= Clock::Current().UtcNow() && heardAgain.insert(mute.first).second;
  });
  for (auto& person : _people) {
    if (heardAgain.contains(person.userId)) TellMuted(person);
  }
  const auto message = Write([](Call& call) { return game::CreateSyncTimeResponse(call.out); });
  for (auto& person : _people) {
    if (person.visitor) Tell(*person.visitor, message);
  }
}

// --- Who is there

std::string WorldCrowd::Introduce(const Person& person, const Person& reader) const {
  return Write([&](Call& call) {
    // One message per reader, since it also says whether this reader has blocked the person.
    const auto user = call.Embed<fbs::user::User>(person.user);
    return game::CreateAddPlayer(call.out, person.session, user, WriteRoles(call, person.mayModerate), IsMuted(person),
                                 reader.blocks.contains(person.userId));
  });
}

void WorldCrowd::IntroduceToAll(const Person& person) const {
  for (auto& reader : _people) {
    if (reader.visitor && reader.visitor->hasSession && &reader != &person) Tell(*reader.visitor, Introduce(person, reader));
  }
}

// The figure's transform and its character have the next two ids. Clients know who is meant by the figure, too.
std::vector<std::string> WorldCrowd::ShowFigure(const Person& person) const {
  const auto& spot = person.spot;
  // Odd sessions name the character, which is two ids on, and even ones the figure itself, so both
  // ways are used: with Object() at 500, session 3 gives 502 and session 4 gives 500.
  const uint32_t character = person.Object() + (person.session % 2 ? 2 : 0);
  std::vector messages{
      Write([&](Call& call) {
        const auto id = WriteId(call, Figure);
        const auto place = fbs::geometry::CreateVec3(call.out, spot.x, spot.y, spot.z);
        return game::CreateInstantiateObject(call.out, id, person.Object(), place,
                                             fbs::geometry::CreateVec3(call.out, 0, spot.turn, 0));
      }),
      Write([&](Call& call) { return game::CreatePlayerCharacterChanged(call.out, person.session, character); }),
      Write([&](Call& call) { return game::CreatePlayerJoinedScene(call.out, person.session, NumberOf(spot.scene)); })};
  // Comes last, when the object that it moves has been created.
  if (!person.pose.empty()) messages.push_back(person.pose);
  return messages;
}

static flatbuffers::Offset<game::ChannelInfo> WriteChannel(Call& call, const std::vector<uint32_t>& sessions) {
  const auto name = call.Text("Town");
  const auto ids = call.out.CreateVector(sessions);
  constexpr float farthest = 25, nearest = 3;
  return game::CreateChannelInfo(call.out, Everybody, name, true, true, ids, 1, farthest, nearest);
}

std::string WorldCrowd::DescribeChannel(const Person& reader) const {
  std::vector<uint32_t> sessions;
  for (auto& person : _people) {
    // The reader is left out, and so are visitors who are still on their way in; of them one hears
    // by PlayerJoinedChannel.
    if (&person != &reader && (!person.visitor || person.visitor->hasSession)) sessions.push_back(person.session);
  }
  return Write([&](Call& call) { return game::CreateChannelCreated(call.out, WriteChannel(call, sessions)); });
}

// --- Coming and going

Task<> WorldCrowd::Serve(Engine::WebSocketStream stream, std::string userId, std::string scene) {
  // Keeps the crowd alive as long as this coroutine runs, even if its owner lets go.
  const auto self = shared_from_this();
  const auto visitor = std::make_shared<Visitor>();
  visitor->stream = std::move(stream);
  _server.Exclusively([&] {
    const auto* account = _server.FindAccount(&Account::id, userId);
    const auto record = RecordOf(userId);
    std::lock_guard guard(_lock);
    // Nobody is added to a world that has ended; the loop below finds no person at the first frame
    // and stops.
    if (_isOver) return;
    for (auto& person : _people) {
      // Fills the records that Settle and Replace left empty, before anyone is introduced.
      if (person.user.empty()) person.user = RecordOf(person.userId);
    }
    auto& person = _people.emplace_back(Person{.session = ++_lastSession, .userId = userId, .user = record, .visitor = visitor});
    if (account) person.language = account->language;
    person.mayModerate = account && (account->privilege == fbs::user::Privilege::Admin || _keepers.contains(userId));
    for (auto& reader : _people) {
      auto* who = _server.FindAccount(&Account::id, reader.userId);
      if (!who) continue;
      // Refreshed for everybody at each arrival, since the new one's messages depend on who has
      // blocked whom.
      reader.blocks = who->blocks;
      who->room = _address;  // where friends find them, and those who live in several places are where one meets them
    }
    // Taken out whether it is used or not: a scene asked for by name wins over the saved spot, and
    // the entrance is the last choice.
    const auto saved = _saved.extract(userId);
    const bool isSaved = saved && saved.mapped().until > Clock::Current().UtcNow();
    if (HasScene(scene)) Enter(person, scene);
    else if (isSaved) Enter(person, saved.mapped().spot);
    else Enter(person, _entrance.scene);
  });
  const Connection leaving([self, visitor] { self->Remove(visitor); });
  while (true) {
    Engine::WebSocketMessage frame{};
    try {
      frame = co_await visitor->stream.Receive();
    } catch (const Engine::WebSocketFailure&) {  // they were killed, or lost the connection
      break;
    }
    if (frame.type == Engine::WebSocketMessage::Type::Close) break;
    std::deque<std::string> remarks;
    std::vector<Verdict> verdicts;
    {
      std::lock_guard guard(_lock);
      // Looked up again for each frame, as the list may have changed during the wait. Who was sent
      // away or kicked is missing, which ends the loop.
      const auto person = std::ranges::find(_people, visitor, &Person::visitor);
      if (person == _people.end()) break;
      Hear(*person, frame.bytes);
      // Swapped out under the lock and handled after it, because the server's exclusive section
      // must not be entered with _lock held.
      remarks.swap(_unanswered);
      verdicts.swap(_verdicts);
    }
    for (auto& verdict : verdicts) {
      if (_talk.hearVerdict) _server.Exclusively([&] { _talk.hearVerdict(_place, verdict); });
    }
    for (auto& remark : remarks) {
      if (_talk.later) _server.Exclusively([&] { Answer(remark); });
    }
  }
  // Has to precede NoteAbsence, which would otherwise still count this person as present.
  Remove(visitor);
  _server.Exclusively([&] { NoteAbsence(userId); });
}

// Whoever turns back while the world loads tells nobody.
void WorldCrowd::Expect(const std::string& userId) {
  constexpr double patience = 60;
  if (!_talk.later) return;
  // A weak reference, so that this minute of waiting doesn't keep an abandoned world alive.
  _talk.later(patience, [weak = weak_from_this(), userId] {
    if (const auto self = weak.lock()) self->NoteAbsence(userId);
  });
}

void WorldCrowd::NoteAbsence(const std::string& userId) {
  auto* account = _server.FindAccount(&Account::id, userId);
  std::lock_guard guard(_lock);
  const bool isHere = std::ranges::count(_people, userId, &Person::userId) > 0;
  // The room is cleared only if it still names this place, as the user may have gone elsewhere,
  // and only if no other connection of theirs is here.
  if (account && account->room == _address && !isHere) account->room.clear();
}

void WorldCrowd::Enter(Person& person, const std::string& scene) {
  const auto found = std::ranges::find(_scenes, scene, &Scene::name);
  // An unknown scene changes nothing. The crowd's own entrance takes precedence over that of its
  // scene.
  if (found != _scenes.end()) Enter(person, scene == _entrance.scene ? _entrance : found->entrance);
}

void WorldCrowd::Enter(Person& person, Spot spot) {
  // The person must have a visitor and the spot a known scene. Saved spots fulfil this, because
  // Take never drops a scene.
  person.spot = person.ground = FindRoom(person, std::move(spot));
  person.pose = WritePose(person.session, person.spot);
  person.visitor->isLoading = true;
  const auto& scene = _scenes[NumberOf(person.spot.scene) - 1];
  Tell(*person.visitor, Write([&](Call& call) { return game::CreatePreloadScene(call.out, WriteId(call, scene.id)); }));
}

// Beside those who stand where one comes in, or nobody would see them: round after round, the first free spot.
WorldCrowd::Spot WorldCrowd::FindRoom(const Person& newcomer, Spot entrance) const {
  constexpr float apart = 0.7f;
  auto isTaken = [&](const Spot& spot) {
    return std::ranges::any_of(_people, [&](auto& other) {
      const auto& taken = other.spot;
      // Slightly less than the distance between spots, so that neighbours on a ring, 0.7 apart,
      // don't count as taken through rounding.
      const bool isNear = std::hypot(taken.x - spot.x, taken.z - spot.z) < 0.9f * apart;
      return &other != &newcomer && taken.scene == spot.scene && isNear;
    });
  };
  constexpr int rounds = 7;
  for (int round = 0; round <= rounds; ++round) {
    // One place in the middle, then 6, 12 and so on up to 42: 169 in all, within 4.9 of the
    // entrance. If all are taken, people share the entrance itself.
    const int places = std::max(6 * round, 1);
    for (int i = 0; i < places; ++i) {
      const float angle = 2 * std::numbers::pi_v<float> * float(i) / float(places);
      auto spot = entrance;
      spot.x += apart * float(round) * std::cos(angle);
      spot.z += apart * float(round) * std::sin(angle);
      if (!isTaken(spot)) return spot;
    }
  }
  return entrance;
}

// Day trippers stay where one comes in, and who has seen enough walks on a little.
void WorldCrowd::LetCome(const std::string& userId, Remark remark) {
  std::lock_guard guard(_lock);
  if (std::ranges::find(_people, userId, &Person::userId) != _people.end()) return;
  auto& person = _people.emplace_back(Person{.session = ++_lastSession, .userId = userId, .user = RecordOf(userId),
                                             .remark = std::move(remark)});
  // The newcomer is in the list already and has to be skipped when looking for taken spots, which
  // FindRoom does by address.
  person.spot = FindRoom(person, _entrance);
  // Clients hear of the player first, then of the figure that refers to its session.
  IntroduceToAll(person);
  for (auto& message : ShowFigure(person)) TellScene(message, person);
  TellAll(Write([&](Call& call) {
    return game::CreatePlayerJoinedChannel(call.out, person.session, WriteChannel(call, {}));
  }));
  Enjoy(person.session);
}

// One round of a tripper's life: either Walk, which calls this again after its last step, or
// perhaps a remark and then the next round. So there is one timer per figure, and it stops when
// the session is gone.
void WorldCrowd::Enjoy(uint32_t session) {
  _talk.later(Engine::RandomBetween(1, 9), [weak = weak_from_this(), session] {
    const auto self = weak.lock();
    if (!self) return;
    std::lock_guard guard(self->_lock);
    const auto* person = self->Find(session);
    if (!person) return;
    constexpr float farthest = 4;
    if (Engine::RandomIndex(3) > 0) {
      // Measured from the entrance rather than from where the figure stands, so it never strays
      // farther than 4 along either axis.
      return self->Walk(session, self->_entrance.x + Engine::RandomBetween(-farthest, farthest),
                        self->_entrance.z + Engine::RandomBetween(-farthest, farthest));
    }
    if (const auto text = person->remark(self->_said); !text.empty()) self->Say(*person, text, Everybody);
    self->Enjoy(session);
  });
}

// Step by step: clients let the figure go from one to the next.
void WorldCrowd::Walk(uint32_t session, float x, float z) {
  // Enjoy calls this with _lock held, so the lock has to be one that its owner may take again.
  std::lock_guard guard(_lock);
  auto* person = Find(session);
  if (!person) return;
  constexpr float step = 0.6f;
  constexpr double pause = 0.4;
  auto& spot = person->spot;
  // With 3 left, part is 0.2 and the step 0.6 long; with 0.3 left, part is 1 and the figure lands
  // on the goal. The max also avoids dividing by 0 when it is there already.
  const float left = std::hypot(x - spot.x, z - spot.z), part = std::min(step / std::max(left, step), 1.0f);
  const bool isLast = left <= step;
  spot.x += (x - spot.x) * part;
  spot.z += (z - spot.z) * part;
  person->pose = WriteStep(session, spot, isLast);
  TellScene(person->pose, *person);
  if (isLast) return Enjoy(session);
  _talk.later(pause, [weak = weak_from_this(), session, x, z] {
    if (const auto self = weak.lock()) self->Walk(session, x, z);
  });
}

// The client has the scene.
void WorldCrowd::Arrive(Person& person) {
  auto& visitor = *person.visitor;
  // Scene 2 begins at 20000, for example, so ids of different scenes stay apart.
  constexpr uint32_t idsOfScene = 10'000;  // the same for everybody: poses name seats by them
  const uint32_t scene = NumberOf(person.spot.scene);
  // True at the first scene only. Later ones need no session, introductions or channel, just the
  // scene and the figures in it.
  const bool isNew = !std::exchange(visitor.hasSession, true);
  visitor.isLoading = false;
  if (isNew) Tell(visitor, Write([&](Call& call) { return game::CreateStartSession(call.out, person.session); }));
  if (isNew) Tell(visitor, Write([&](Call& call) { return game::CreateLoadScene(call.out, 0, 1000); }));
  Tell(visitor, Write([&](Call& call) { return game::CreateLoadScene(call.out, scene, scene * idsOfScene); }));
  // Without a record nobody could be introduced properly, so this visitor sees the scene alone.
  if (person.user.empty()) return;
  for (auto& other : _people) {
    // The newcomer is in this loop too, and so gets their own introduction and figure; the calls
    // after it leave them out.
    if (other.user.empty() || (other.visitor && !other.visitor->hasSession)) continue;
    if (isNew) Tell(visitor, Introduce(other, person));
    if (other.spot.scene != person.spot.scene || (other.visitor && other.visitor->isLoading)) continue;
    for (auto& message : ShowFigure(other)) Tell(visitor, message);
  }
  if (isNew) IntroduceToAll(person);
  for (auto& message : ShowFigure(person)) TellScene(message, person, &person);
  if (!isNew) return;
  Tell(visitor, DescribeChannel(person));
  TellAll(Write([&](Call& call) {
    return game::CreatePlayerJoinedChannel(call.out, person.session, WriteChannel(call, {}));
  }));
}

void WorldCrowd::GoTo(Person& person, const std::string& scene) {
  if (person.visitor->isLoading || !HasScene(scene)) return;
  // Both messages must go out before Enter, which changes the scene that TellScene goes by. The
  // own client hears that it left, but not that its figure is destroyed.
  TellScene(Write([&](Call& call) { return game::CreatePlayerLeftScene(call.out, person.session, NumberOf(person.spot.scene)); }), person);
  TellScene(Write([&](Call& call) { return game::CreateDestroyObject(call.out, person.Object()); }), person, &person);
  Enter(person, scene);
}

void WorldCrowd::Remove(const Ref<Visitor>& visitor) {
  std::lock_guard guard(_lock);
  const auto person = std::ranges::find(_people, visitor, &Person::visitor);
  if (person == _people.end()) return;  // sent away
  constexpr auto patience = std::chrono::minutes(10);
  // Saves the last place on foot, so nobody comes back in mid-jump or on a seat that is taken by
  // now. Who is kicked doesn't pass here and keeps no spot.
  _saved[person->userId] = {person->ground, Clock::Current().UtcNow() + patience};
  Remove(person->session);
}

// The session must exist; both callers have found it before.
void WorldCrowd::Remove(uint32_t session) {
  const auto person = std::ranges::find(_people, session, &Person::session);
  // The same condition under which a person is introduced: of somebody who never was, no leaving
  // is told.
  const bool wasKnown = !person->user.empty() && (!person->visitor || person->visitor->hasSession);
  _people.erase(person);
  if (wasKnown) TellAll(Write([&](Call& call) { return game::CreateRemovePlayer(call.out, session); }));
}

// --- What they do there

void WorldCrowd::Hear(Person& person, std::string_view frame) {
  if (frame.size() <= HeaderSize) return;
  // The copy starts at the beginning of a buffer instead of 6 bytes into the frame, since
  // FlatBuffers expects its fields aligned.
  const std::string bytes(frame.substr(HeaderSize));
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
  if (!verifier.VerifyBuffer<game::GameMessage>()) return;
  const auto& message = *flatbuffers::GetRoot<game::GameMessage>(bytes.data());
  if (message.content_as_PreloadSceneDone()) return Arrive(person);
  if (message.content_as_FireServerEvent()) return Move(person, bytes);
  if (const auto* line = message.content_as_ChatRequest()) {
    // Orders come before the mute, so they work for the muted as well. Some remove the person, so
    // nothing here may touch them afterwards.
    if (Obey(person, line->message()->str())) return;
    const auto mute = _mutedUntil.find(person.userId);
    if (mute == _mutedUntil.end() || mute->second <= Clock::Current().UtcNow()) return Say(person, line->message()->str(), line->channel_id());
    const bool ends = mute->second < Clock::Utc::max();
    // Someone muted who speaks is told again how long it lasts; 0 stands for a mute without end.
    _verdicts.push_back({person.userId, game::WorldModerationAction::Mute, ends ? SecondsUntil(mute->second) : 0});
  } else if (const auto* indicator = message.content_as_UpdatePlayerIndicator()) {
    TellAll(Write([&](Call& call) {
      return game::CreatePlayerIndicatorChanged(call.out, person.session, indicator->status());
    }), &person);
  } else if (const auto* voice = message.content_as_ChangeVoiceStateRequest()) {
    TellAll(Write([&](Call& call) {
      return game::CreateVoiceStateChanged(call.out, person.session, voice->active_channel_id(), !IsMuted(person),
                                           voice->is_muted(), voice->is_deafened());
    }));
  } else if (const auto* speech = message.content_as_OverrideVoiceStateRequest()) {
    if (!person.mayModerate) return;
    TellAll(Write([&](Call& call) {
      return game::CreateVoiceStateChanged(call.out, speech->session_id(), speech->channel_id(), speech->can_speak(), true);
    }));
  } else if (const auto* order = message.content_as_ModerateWorldRequest()) {
    if (person.mayModerate) Moderate(order->session_id(), order->action(), order->action_duration());
  }
}

void WorldCrowd::Move(Person& person, const std::string& message) {
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(message.data()), message.size());
  // The same bytes are read by a second schema and so have to be verified again. While a scene
  // loads, poses would still belong to the old one.
  if (person.visitor->isLoading || !verifier.VerifyBuffer<runtime::PoseMessage>()) return;
  const auto* said = flatbuffers::GetRoot<runtime::PoseMessage>(message.data())->pose();
  if (!said) return;
  auto& spot = person.spot;
  const float x = said->x() - spot.x, z = said->z() - spot.z;
  // Degrees from the z axis: a move along z gives 0, one along x gives 90. Tiny moves are ignored,
  // so whoever stands still keeps looking the same way.
  if (std::hypot(x, z) > 0.01f) spot.turn = std::atan2(x, z) * 180 / std::numbers::pi_v<float>;  // one looks ahead
  spot = {spot.scene, said->x(), said->y(), said->z(), spot.turn};
  if (said->state() != Jumping && said->anchor_id() == 0) person.ground = spot;
  // Written anew with the session known here, whatever the client put in, and kept for those who
  // come into the scene later.
  person.pose = WritePose(person.session, spot, said);
  TellScene(person.pose, person, &person);
}

void WorldCrowd::Say(const Person& person, const std::string& text, uint64_t channel) {
  auto tell = [&](const Person& reader) {
    // Only what residents say is translated, for each reader apart; the original goes along so
    // that clients can show both.
    const auto translated = person.visitor ? std::nullopt : _server.Interpret(text, reader.language);
    Tell(*reader.visitor, Write([&](Call& call) {
      const auto message = call.Text(translated.value_or(text));
      if (!translated) return game::CreateAddChat(call.out, message, person.session, channel);
      return game::CreateAddChat(call.out, message, person.session, channel, call.Text("en"), call.Text(text));
    }));
  };
  if (channel < FirstWhisper) {
    constexpr size_t most = 20;
    for (auto& reader : _people) {
      if (reader.visitor && !reader.visitor->isLoading && reader.spot.scene == person.spot.scene) tell(reader);
    }
    // Visitors' lines wait for an answer, while residents' lines merely go into the memory of the
    // last 20. Otherwise residents would answer each other without end.
    if (person.visitor) _unanswered.push_back(text);
    else _said.push_back(text);
    if (_said.size() > most) _said.pop_front();
    return;
  }
  // A whisper's id holds a session in each half: 5 above and 3 below reaches those two, the
  // speaker's own client included if it is one of them.
  for (const uint32_t session : {uint32_t(channel), uint32_t(channel >> 32)}) {
    const auto* to = Find(session);
    if (to && to->visitor) tell(*to);
  }
}

// Somebody who lives there says something to it, after a while.
void WorldCrowd::Answer(const std::string& text) {
  constexpr double pause = 2.5;
  _talk.later(pause, [weak = weak_from_this(), text] {
    const auto self = weak.lock();
    if (!self) return;
    std::lock_guard guard(self->_lock);
    std::vector<const Person*> residents;
    for (auto& person : self->_people) {
      if (!person.visitor) residents.push_back(&person);
    }
    if (residents.empty()) return;
    // The hash picks the same speaker for the same text as long as equally many residents stand in
    // the same order.
    const auto& who = *residents[std::hash<std::string>()(text) % residents.size()];
    const auto answer = self->_talk.answerOf(who.userId, text, self->_said);
    if (!answer.empty()) self->Say(who, answer, Everybody);
  });
}

void WorldCrowd::Moderate(uint32_t session, game::WorldModerationAction action, int seconds) {
  using enum game::WorldModerationAction;
  auto* person = Find(session);
  if (!person) return;
  // Only noted here, as _lock is held; Serve passes it on once the lock is free.
  if (action == Mute || action == Ban) _verdicts.push_back({person->userId, action, seconds});
  if (action == Mute) {
    // No duration, or a negative one, means for good.
    _mutedUntil[person->userId] = seconds > 0 ? Clock::Current().UtcNow() + std::chrono::seconds(seconds) : Clock::Utc::max();
    return TellMuted(*person);
  }
  if (action == Unban) return;  // who is there is not banned
  // The frame has to be sent first, as Remove drops the person and with it the way to the visitor.
  if (person->visitor) Tell(*person->visitor, {}, Disconnect);
  Remove(session);  // who lives there is back with the next server
}

// So that one can see what a world's server may do: "!slow 10", "!scene garden", "!spectators 3", "!mute", "!kick", "!lose".
bool WorldCrowd::Obey(Person& person, const std::string& text) {
  if (!text.starts_with('!')) return false;
  // For "!slow 10" the space is at 5, which gives "slow" and "10"; for "!kick" it is the length,
  // which gives "kick" and an empty value.
  const auto space = std::min(text.find(' '), text.size());
  const auto order = text.substr(1, space - 1);
  const std::string value(Trim(text.substr(space)));
  if (order == "scene") {
    GoTo(person, value);
  } else if (order == "slow") {
    // A value that is no number counts as 0 and turns the slow mode off.
    const auto seconds = Parse<float>(value).value_or(0);
    TellAll(Write([&](Call& call) { return game::CreateChatStateChanged(call.out, seconds > 0, seconds); }));
  } else if (order == "spectators") {
    TellAll(Write([&](Call& call) { return game::CreateUpdateSpectatorCount(call.out, Parse<uint32_t>(value).value_or(1)); }));
  } else if (order == "mute") {
    Moderate(person.session, game::WorldModerationAction::Mute);
  } else if (order == "kick") {
    Moderate(person.session, game::WorldModerationAction::Kick);
  } else if (order == "lose") {
    // Unlike a kick, this sends no Disconnect, and the person stays in the list until Serve
    // notices the loss.
    person.visitor->stream.Close();
  } else {
    // An unknown order is said aloud like any other line.
    return false;
  }
  return true;
}

}  // namespace Vaziza::Loopback
