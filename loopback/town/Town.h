#pragma once
#include <nlohmann/json.hpp>
#include <ranges>
#include <thread>

#include "loopback/town/Belongings.h"
#include "loopback/town/Calls.h"
#include "loopback/town/Channels.h"
#include "loopback/town/Closet.h"
#include "loopback/town/Crews.h"
#include "loopback/town/Events.h"
#include "loopback/town/Feed.h"
#include "loopback/town/Gifts.h"
#include "loopback/town/Inbox.h"
#include "loopback/town/Machines.h"
#include "loopback/town/Market.h"
#include "loopback/town/People.h"
#include "loopback/town/Places.h"
#include "loopback/town/Seasons.h"
#include "loopback/town/Shop.h"
#include "loopback/town/Trades.h"
#include "loopback/town/Worlds.h"

namespace Vaziza::Loopback {

// The rooms of the town and those who live there. They walk about, talk when they like to, and answer.
class Town {
 public:
  Town(Server& server, std::filesystem::path content);
  ~Town();

  // What it does when it is told so (loopback/Orders.h)
  void LetSomebodyCome();   // to wherever there are users
  void LetSomebodyLeave();
  void LetCrowdCome(int count);  // day trippers, who all talk, walk and dance
  void EndMonths() { _records->EndMonths(true); }  // of all rented rooms
  void SendAway(const Account& account) { SendTo(account, _places.front()); }
  void GoLive();                          // somebody who is where users are, for 20 seconds
  void GiveSomething();                   // to everybody
  void Ring(const Account& account);      // by somebody of the conversation that was read last
  void RemoveFromCall(const Account& account) { _calls->Remove(account); }
  void BeginEvent(const std::string& kind) { _events->Begin(kind); }  // empty: none runs any more
  void LetEventsTakeTurns() { _events->TakeTurns(); }
  void LetSomebodySpin() { _machines->LetSomebodySpin(); }
  void EndSubscription(Account& account) { _shop->Expire(account); }
  void SetCrewRank(Account& account, const std::string& rank) { _crews->SetRank(account, rank); }
  void LetAskForCrew(const Account& account) { _crews->LetAsk(account); }
  Loopback::Seasons& Seasons() { return *_seasons; }
  void FillWorld(const std::string& world, int count);  // so many people are there, and stay
  std::string NewestPost() { return _feed->Newest(); }
  void LetLikeComment(Account& reader, const Account& doer, bool isShown) { _feed->LetLikeComment(reader, doer, isShown); }
  std::string LastReadBy(const Account& account) { return _inbox->LastReadBy(account); }
  std::string RoomOf(const Account& account);       // its id; empty: none
  std::string NeighbourOf(const Account& account);  // a resident who is in the same room; empty: none
  nlohmann::json ItemOf(const std::string& id) const;
  std::vector<Goods> OnTheWay() const;  // from somebody to somebody: offered, for sale, or not paid yet
  void Bring(const std::string& item, int64_t count, Belongings::Source source);  // to everybody; no item: gold

 private:
  using UserStatusType = fbs::room::indicator::UserStatusType;
  static constexpr auto GoodsDeed = "goods come";
  struct Person {
    std::string key{}, id{}, username{}, displayName{};
    std::vector<Worn> outfit{};
    std::string pet{};  // a finished fbs.character.CharacterEntity; empty: none
    std::vector<std::string> greets{}, goodbyes{}, alone{};
    std::string likesTo{};                           // a movement
    std::vector<std::pair<int, std::string>> day{};  // from which hour they are in which room; empty: asleep
    std::map<std::string, std::vector<std::string>> answers{};  // by the sort of remark
  };
  struct Guest {  // or visitor
    const Person* person = nullptr;  // none: somebody with an account
    double x = 0, z = 0;  // tiles from the near corner
    std::string seat{};   // the furniture; empty: they stand
    int anchor = 0;
    std::string animation{};
    fbs::geometry::IsoDirection direction{};
  };
  struct Place {
    std::string key{}, id{}, ownerId{}, picture{};
    int width = 0, depth = 0;
    std::vector<Guest> guests{}, usual{};     // who is there while users look; whose room it is
    std::map<std::string, Guest> visitors{};  // users, by their ids
    std::map<std::string, bool> spectators{};  // likewise; true: the others know of them
    std::vector<Guest> spots{};               // where one can be, and what one does there
    double nextLine = 0, nextMove = 0, nextVisit = 0;
    std::deque<std::pair<std::string, std::string>> talk{};  // lines that come next, by who says them
    std::map<std::string, Clock::Utc> mutedUntil{};

    bool IsSeen() const { return !visitors.empty() || !spectators.empty(); }
    bool Has(const std::string& userId) const { return visitors.contains(userId) || spectators.contains(userId); }
    auto* FindGuest(this auto& self, const std::string& personId) {  // none: they are elsewhere
      const auto found = std::ranges::find_if(self.guests, [&](auto& guest) { return guest.person->id == personId; });
      return found == self.guests.end() ? nullptr : &*found;
    }
  };
  struct Invite {
    std::string inviterId, roomId, instanceId;
    std::string address;  // a finished table
  };
  struct Plan {  // something that happens later
    double at;
    std::function<void()> action;
  };

  static std::vector<Worn> ReadOutfit(const nlohmann::json& outfit);
  void ReadPeople();
  void ReadPlaces();
  const std::vector<Person>& Trippers();
  void SettleWorlds();
  void Answer();
  void AnswerVisits();
  void AnswerInvites();
  const Invite* FindInvite(const std::string& id) const;  // none: there is no such invitation
  void AnswerMoves();
  void AnswerFurniture();
  void HearPeople();
  void LetGoodsCome();
  void WatchDeeds();  // what is asked for in the season and in missions: TownDeeds.cpp
  void DanceAlong(const std::string& dancerId, const std::string& dance, std::set<std::string> partners = {});
  void ShowTip(const Account& giver, const fbs::networking::socket::room::SendTipRequest& request);
  void LookForYellow();
  void Welcome(Account& account);
  flatbuffers::Offset<fbs::networking::socket::room::iso::ConnectRoomResponse> LetIn(
      Call& call, const fbs::networking::socket::room::ConnectRoomRequest& request);
  Rooms::Guests MeetEverybody(Call& call, const Place& place, const std::string& address);
  void Greet(Place& place);
  std::string WhereaboutsOf(const Account& account);  // the id of a room, or of a world's instance; empty: nowhere
  bool IsShownElsewhere(const Call& call);            // where they are, by another device of theirs
  void LetComeAlong(const Call& call, const std::string& address);  // their other devices, to where this one is
  Place* FindPlace(const std::string& id);  // none: it is a world, or unknown
  Place& PlaceFor(const Account& visitor, const fbs::networking::socket::room::ConnectRoomRequest& request);
  Place* HomeOf(const std::string& userId, const std::string& exceptId = "");  // none: they have no room
  Place& RefugeOf(const Account& account, const Place* from = nullptr);  // who has no room, or may not be there any more
  void SendTo(const Account& account, const Place& place);
  void TellMuted(const Account& account, Clock::Utc until);
  Place* PlaceOf(const Account& account);        // none: they are in no room
  Place* PlaceSeenBy(const Account& account);    // also if they only watch
  void TellSpectatorCount(const Place& place);
  using Covered = std::function<bool(const Guest& spot)>;
  // Near somebody, who may still see what covered something before; none: at the front.
  Guest FindFreeTile(const Place& place, const Guest* near = nullptr, const Covered& wasCovered = {});
  bool IsInTheWay(const Place& place, const Guest& spot) const;  // of what everybody looks at
  // Who is sent into a piece of furniture ends up beside it, where somebody may stand already.
  Covered FindCovered(const Place& place);
  void Empty(const std::string& placeId);  // who is there finds oneself at home, or outside of the world
  Places::Neighbours Describe();
  bool CanDesign(const Place& place, const Account& account);
  void Leave(const Account& account);
  void LetLeave(Place& place, std::string guestId);  // one of the people who live here
  void Moderate(const fbs::networking::socket::room::iso::ModerateRoomRequest& request);
  std::string AddressOf(const Place& place);  // a finished table
  static flatbuffers::Offset<fbs::networking::socket::room::SetIndicatorEvent> ShowStatus(
      Call& call, const std::string& placeId, const std::string& userId, UserStatusType status);
  flatbuffers::Offset<fbs::avatar::Avatar> Write(Call& call, const Place& place, const Guest& guest);
  flatbuffers::Offset<fbs::avatar::Avatar> Write(Call& call, const Place& place, const Account& visitor);
  flatbuffers::Offset<fbs::networking::socket::room::iso::RoomChangedEventV2> WriteChange(
      Call& call, const Place& place, const std::vector<std::string>& pieces = {});  // that are other than before
  // Of pieces that are other than before, and of what was covered then.
  void TellOfFurniture(Place& place, const std::vector<std::string>& pieces, const Covered& wasCovered);
  // False: they can stay where they are.
  bool MakeWay(const Place& place, Guest& guest, const Covered& isCovered, const Covered& wasCovered = {});
  Machines::Neighbours DescribeToMachines();
  void Say(Place& place, const std::string& userId, const std::string& text, const std::string& whisperTo = {});
  void Reply(Place& place, const std::string& text, const std::string& whisperedBy = {}, const std::string& to = {});
  // --- Where users are, people live (TownDays.cpp)
  void Live();
  void WakeUp(Place& place);  // the first user comes in
  void GoAbout();             // those whom nobody sees
  void Gather(Place& place, const Account& visitor);
  void GatherIn(const std::string& world, const Account& visitor);
  std::vector<const Person*> FindPeople(const std::string& placeId, const std::vector<const Person*>& usual, const Account& visitor);
  int CountThere(const Place& place) const;  // as many as a visitor will meet
  bool IsAt(const Person& person, const std::string& placeId) const;
  void NoteMeeting(const Person& person) { _metAt[person.id] = Clock::Current().Seconds(); }
  bool WasJustMet(const Person& person) const;
  void Talk(Place& place);
  void BeginTalk(Place& place);
  void Move(Place& place);
  bool PartHosts(Place& place, const std::set<std::string>& hosts);
  void GoTo(Place& place, Guest& guest, const Guest& spot);
  void TellStep(const Place& place, const std::string& id, const Guest& guest);  // where they stand from now on
  void Visit(Place& place);  // somebody comes, or goes
  void Come(Place& place, const Person& person);
  void NoteLife(Place& place, const Account& account);  // they have done something there
  void Introduce(Place& place, const Person& person);  // tells those who are new today how one sees who somebody is
  void Go(Place& place, const Person& person);
  void MakeWayForEvent(const std::set<std::string>& formerHosts);
  void Enjoy(Place& place, const Person& person);
  const Person* FindVisitor(const Place& place);  // none: nobody has time
  bool MayBeIn(const std::string& placeId, const Person& person) const;
  bool IsFull(const Place& place);
  bool IsWithUsers(const Person& person) const;  // somewhere
  std::string WhereIs(const Person& person) const;  // by their day: the id of a room or world; empty: asleep
  std::vector<const Guest*> FreeSpots(Place& place);
  std::string AnswerInvitation(const std::string& userId, const std::string& roomId);
  void Publish();  // somebody posts something
  void WriteToNewcomer(const Account& account);
  static std::string GreetingInCall();  // of people who can only write
  void Thank(const Account& giver, const Account& receiver);
  void Admire(const Account& author, const std::string& postId);  // what a user has posted
  void AnswerComment(const Account& by, const std::string& authorId, const std::string& postId, const std::string& text);
  template <class F>
  void Tell(const Place& place, F write, const Account* except = nullptr);
  template <class F>
  void TellOthers(const Call& asking, const Place& place, F write);  // also the other devices of whoever asks
  template <class F>
  void TellOne(const Place& place, const std::string& visitorId, F write);
  void Later(double seconds, std::function<void()> action);
  using Lines = std::vector<std::string>;
  Lines AnswersOf(const Person& person, const std::string& text) const;  // the best ones first
  std::string AnswerOf(const std::string& userId, const std::string& text, const std::deque<std::string>& said) const;
  static std::string Pick(const Lines& lines, const std::deque<std::string>& said);  // what hasn't been said for longest
  // Likewise, of all who are there: who says it, and what
  std::pair<std::string, std::string> PickFrom(const Place& place, const std::function<Lines(const Person&)>& linesOf) const;
  const Person* FindPerson(std::string_view id) const;

  Server& _server;
  const Rooms _rooms;
  std::optional<Belongings> _belongings;
  std::optional<Channels> _channels;
  std::optional<Calls> _calls;
  std::vector<Person> _people;
  std::vector<Person> _trippers;
  std::deque<Place> _places;  // that are being made stay where they are
  nlohmann::json _remarks, _together, _petsDo;
  std::vector<std::string> _greetedBy, _leftBy;
  std::deque<std::string> _said;     // the last lines, wherever: users go from room to room
  std::map<size_t, double> _toldAt;  // dialogues
  std::map<std::string, double> _metAt;  // when users saw them last, by their ids
  struct Stage {                         // of a world
    std::vector<const Person*> usual{}, people{};  // whose places they are; who is there
  };
  std::map<std::string, Stage> _stages;
  std::map<std::string, size_t> _introductions;  // how often newcomers who look at rooms have heard it
  Server::Handlers _others;  // what the server answered before
  std::optional<People> _accounts;
  std::optional<Places> _records;  // of the places
  std::optional<Feed> _feed;
  std::optional<Inbox> _inbox;
  std::optional<Shop> _shop;
  std::optional<Loopback::Seasons> _seasons;
  std::optional<Closet> _closet;
  std::optional<Gifts> _gifts;
  std::optional<Crews> _crews;
  std::optional<Events> _events;
  std::optional<Market> _market;
  std::optional<Trades> _trades;
  std::optional<Machines> _machines;
  std::optional<Worlds> _worlds;
  std::vector<Plan> _plans;
  double _nextPost = 0, _nextMinute = 0;
  struct Screen {  // of a device
    std::string roomId{};  // or the instance of a world; empty: none
    Clock::Utc since{};
  };
  std::map<std::string, std::map<std::string, Screen>> _screens;  // by users' ids and sessions
  std::vector<Invite> _invites;  // their ids are their numbers
  std::jthread _life;
};

template <class F>
void Town::Tell(const Place& place, F write, const Account* except) {
  auto tell = [&](const std::string& id) {
    if (!except || id != except->id) TellOne(place, id, write);
  };
  std::ranges::for_each(place.visitors | std::views::keys, tell);
  std::ranges::for_each(place.spectators | std::views::keys, tell);
}
template <class F>
void Town::TellOthers(const Call& asking, const Place& place, F write) {
  Tell(place, write, asking.account);
  _server.PushElsewhere(asking, [&](Call& call) {
    call.roomId = place.id;
    return write(call);
  });
}
template <class F>
void Town::TellOne(const Place& place, const std::string& visitorId, F write) {
  auto* account = place.Has(visitorId) ? _server.FindAccount(&Account::id, visitorId) : nullptr;
  if (!account) return;
  _server.PushTo(*account, [&](Call& call) {
    call.roomId = place.id;
    return write(call);
  });
}

}  // namespace Vaziza::Loopback
