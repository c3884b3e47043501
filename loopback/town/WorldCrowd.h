#pragma once
#include <deque>

#include "engine/net/WebSocketStream.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// Those who are in one world, and what its server tells each of them. How somebody moves their client says
// (src/world3d/Poses.fbs); the server passes it on, and remembers where they are for those who come later.
class WorldCrowd : public std::enable_shared_from_this<WorldCrowd> {
 public:
  struct Spot {
    std::string scene{};
    float x = 0, y = 0, z = 0, turn = 0;  // metres, degrees
  };
  struct Scene {
    std::string name, id;
    Spot entrance;  // where one comes in
  };
  // Who may not come back, or isn't heard any more.
  struct Verdict {
    std::string userId;
    fbs::game::WorldModerationAction action;
    int seconds;  // 0: for ever
  };
  // What those who live there say to a remark, and how they wait before that.
  struct Talk {
    std::function<std::string(const std::string& userId, const std::string& text, const std::deque<std::string>& said)> answerOf{};
    std::function<void(double seconds, std::function<void()> action)> later{};
    std::function<void(const std::string& place, const Verdict& verdict)> hearVerdict{};
  };

  WorldCrowd(Server& server, std::string place, std::vector<Scene> scenes, Talk talk);
  Ref<WorldCrowd> Another(std::string place) const;           // in the same world, where nobody is yet
  void Begin(Spot spot);                                      // where one comes into the world
  void Take(std::vector<Scene> scenes);                       // whoever makes it has changed it
  void SetKeepers(std::set<std::string> users);               // who may moderate, besides administrators
  void SetAddress(std::string address);                       // a finished table: where friends find them
  void Settle(std::string userId, Spot spot);                 // somebody lives there
  void Replace(const std::string& userId, std::string by);    // another one is where they were
  using Remark = std::function<std::string(const std::deque<std::string>& said)>;
  void LetCome(const std::string& userId, Remark remark);  // who talks, and walks about
  void Expect(const std::string& userId);  // somebody has been let in
  // Without a user somebody only looks whether it is there; without a scene they come in where all do.
  Task<> Serve(Engine::WebSocketStream stream, std::string userId, std::string scene);
  void ShowLook(const Account& account);  // which has changed, or that of their pet
  void ShowLife();
  int Count() const;
  bool HasVisitors() const;
  bool HasScene(const std::string& name) const { return std::ranges::find(_scenes, name, &Scene::name) != _scenes.end(); }
  void SendAway();  // everybody, for good
  void End();  // before the server whose the connections are

 private:
  struct Visitor : std::enable_shared_from_this<Visitor> {
    Engine::WebSocketStream stream;
    uint32_t sequence = 0;  // of the last frame
    bool hasSession = false, isLoading = true;
  };
  struct Person {
    uint32_t session = 0;
    std::string userId{}, user{};     // a finished record
    std::string language{};           // of visitors
    std::set<std::string> blocks{};   // by them, when somebody came last: ids of users
    Spot spot{}, ground{};  // where they are, and where they last stood on the ground
    std::string pose{};  // what they do there, as a finished message
    Remark remark{};     // what day trippers say
    bool mayModerate = false;
    Ref<Visitor> visitor{};  // none: they live there
    uint32_t Object() const { return 1'000'000 + session * 16; }
  };
  template <class F>
  std::string Write(F write) const;
  static void Tell(Visitor& visitor, std::string_view message, uint16_t type = 1);
  void TellAll(std::string_view message, const Person* except = nullptr) const;
  void TellMuted(const Person& person) const;  // whether they are
  void TellScene(std::string_view message, const Person& where, const Person* except = nullptr) const;
  std::string Introduce(const Person& person, const Person& reader) const;
  void IntroduceToAll(const Person& person) const;
  std::vector<std::string> ShowFigure(const Person& person) const;
  std::string DescribeChannel(const Person& reader) const;

  void Enter(Person& person, const std::string& scene);
  void Enter(Person& person, Spot spot);
  Spot FindRoom(const Person& newcomer, Spot entrance) const;
  void Enjoy(uint32_t session);
  void Walk(uint32_t session, float x, float z);
  void Hear(Person& person, std::string_view frame);
  void Move(Person& person, const std::string& message);
  void Arrive(Person& person);
  void GoTo(Person& person, const std::string& scene);
  void Say(const Person& person, const std::string& text, uint64_t channel);
  bool Obey(Person& person, const std::string& text);  // lines that begin with "!"
  void Moderate(uint32_t session, fbs::game::WorldModerationAction action, int seconds = 0);
  void Remove(const Ref<Visitor>& visitor);
  void Remove(uint32_t session);
  void NoteAbsence(const std::string& userId);  // unless another device of theirs is here
  void Answer(const std::string& text);
  uint32_t NumberOf(const std::string& scene) const;
  Person* Find(uint32_t session);
  bool IsMuted(const Person& person) const { return _mutedUntil.contains(person.userId); }
  std::string RecordOf(const std::string& userId) const;

  Server& _server;
  const std::string _place;
  std::vector<Scene> _scenes;
  const Talk _talk;
  mutable std::recursive_mutex _lock;  // after that of the server, never before it
  Spot _entrance;
  bool _isEntranceGiven = false;
  std::set<std::string> _keepers;
  std::string _address;
  std::deque<Person> _people;
  struct Saved {
    Spot spot;
    Clock::Utc until;
  };
  std::map<std::string, Saved> _saved;               // by user: where those who have just left come in again
  std::vector<Verdict> _verdicts;                    // of which nobody has been told yet
  std::map<std::string, Clock::Utc> _mutedUntil;     // by user
  std::deque<std::string> _said, _unanswered;
  uint32_t _lastSession = 0;
  bool _isOver = false;
};

}  // namespace Vaziza::Loopback
