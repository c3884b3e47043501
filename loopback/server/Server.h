#pragma once
#include <filesystem>

#include "engine/net/Server.h"
#include "loopback/server/Books.h"
#include "net/Services.h"

// A small server that speaks the protocol: what the client runs against when no other is configured, and the peer of
// many tests. It shares the wire schema with the client, and none of the code that uses it. To answer one more request,
// say how in the file of its kind, or in a test:
//
//   server.Answer([](Call& call, const user::CreateWebLoginTokenRequest&) {
//     return user::CreateCreateWebLoginTokenResponse(call.out, call.Text("token"));
//   });
//
// It may be used from any thread.
namespace Vaziza::Loopback {

struct Worn {
  std::string item;
  int8_t color = 0;
  uint32_t style = 0;
  std::string set = {};  // that it came with
  bool isBound = false;
};

// A password, of which only as much is kept as it takes to recognise it.
class Secret {
 public:
  Secret() = default;
  explicit Secret(std::string_view text);
  static Secret Restore(std::string stored);
  const std::string& Stored() const { return _stored; }  // empty: there is none
  bool empty() const { return _stored.empty(); }
  void clear() { _stored.clear(); }
  bool operator==(std::string_view text) const;

 private:
  std::string _stored;  // salt and hash
};

// Who may not come in, for how long, and what they read about it.
struct Suspension {
  fbs::networking::SuspensionType type = fbs::networking::SuspensionType::TEMPORARY;
  std::string reason{};  // of the house, or a moderator's
  Clock::Utc until{};    // max: for good
  bool Holds() const { return Clock::Current().UtcNow() < until; }
};

struct Account {
  std::string id, username;
  Secret password;
  std::string displayName, phoneNumber;
  std::vector<Worn> outfit = {};
  std::map<std::string, Worn> hasWorn = {};  // each thing as it was worn last
  std::string pet = {};  // that walks with them: its stack id
  std::string email = {}, bio = {};
  std::string language = {};  // of the client with which they came last; each session has its own
  bool hidesBadge = false, isPrivate = false;
  std::set<std::string> follows = {}, requests = {}, blocks = {}, dismissed = {};  // ids of others
  std::set<std::string> claimed = {};  // rewards for invitations
  uint8_t recruits = 3, unclaimed = 0;  // friends who came because they were invited
  std::map<fbs::networking::socket::user::ObjectPinType, std::vector<std::string>> pins = {};
  std::string record = {}, room = {}, background = {};  // finished tables: all that is told of them; where they are
  nlohmann::json about = {};  // what they tell of themselves, a fbs.user.Profile; null: nothing yet
  std::map<std::string, Stack> owns = {};   // money and things, by Goods::Key: loopback/server/Books.h
  std::vector<nlohmann::json> news = {};    // what others did about them, the newest first: fbs.user.Activity
  std::deque<BookEntry> entries = {};       // how they came and went, the newest last
  fbs::user::Gender gender = {};
  fbs::user::Privilege privilege = {};
  std::string firstPassword = {};  // sessions outlast a change of it
  Secret pin = {};                 // none: there is no safety lock
  bool hasShownPin = false;        // what costs something wants to see it once
  std::string starterRoom = {};  // the scene with which the first room of a new account is furnished
  std::string missionsLink = {};  // to the mission they are on, else to one on offer; none: there are none
  bool isNew = false;  // signed up here: without a past
  bool hasGifts = false;  // that wait to be opened
  std::optional<bool> isOfAge = {};  // as they have shown; before that, all are but newcomers
  bool hasSeasonPhone = true;  // it lies in the rooms where they are, once they know it
  Suspension suspension = {};
  std::vector<std::pair<std::string, std::string>> warnings = {};  // the reason, the offence; until they are confirmed
  fbs::user::PrivacySetting onlinePrivacy = {}, roomPrivacy = {};  // who learns whether they are here, and where
  Clock::Utc lastSeen = {};
  bool wantsPush = true, wantsNotices = true, wantsTexts = false;
  std::map<std::string, fbs::user::NotificationSettingValue> notices = {};  // by kind; all others come
  bool isEmailVerified = false, wantsNews = false, syncsContacts = false, hasContacts = false, canBeFound = false;

  bool IsAdult() const { return isOfAge.value_or(!isNew); }
  bool IsFriendOf(const Account& other) const { return follows.contains(other.id) && other.follows.contains(id); }
  bool IsApartFrom(const Account& other) const { return blocks.contains(other.id) || other.blocks.contains(id); }
  // Whether they let somebody know that; none: nobody in particular.
  bool Shows(fbs::user::PrivacySetting to, const Account* reader) const;
};

class Memory;
class Server;

std::string BytesOf(const flatbuffers::FlatBufferBuilder& finished);

// What an answer is written with.
struct Call {
  Server& server;
  Account* account = nullptr;  // who asks; none over HTTP
  std::string roomId = {};     // to be named in messages of rooms
  flatbuffers::FlatBufferBuilder out = MakeBuilder();
  double delay = 0;  // seconds until the answer is sent; endless: it never is
  std::optional<bool> lasts = {};  // whether the server has to remember the request; otherwise its name says so
  std::string language = account ? account->language : "";  // of who asks
  std::vector<flatbuffers::uoffset_t> quotes = {};
  std::string session = {};  // in which it was asked

  // Some words make the server fail, so that one can see what then happens: "fail", "slow", "silent".
  void ObeyWord(std::string_view text);
  // Refuses if there is nobody of that id, or name.
  Account& Find(const flatbuffers::String* value, std::string Account::*by = &Account::id);
  Account& Reach(const flatbuffers::String* id);  // also refuses if they have blocked who asks
  flatbuffers::Offset<flatbuffers::String> Text(std::string_view text) { return out.CreateString(text); }
  bool IsCalled(const nlohmann::json& item, std::string_view query) const;  // as they look for it, in their language
  // What somebody has written, where otherwise the house speaks: it isn't translated.
  flatbuffers::Offset<flatbuffers::String> Quote(std::string_view text);
  flatbuffers::Offset<fbs::user::User> User(const Account& user);  // as others see it
  flatbuffers::Offset<fbs::clothing::ClothingEntityList> Outfit(const std::vector<Worn>& outfit);
  // An fbs.character.CharacterInfo. As long as nobody has named a pet, its name is one of the house's texts.
  nlohmann::json ToldOfPet(const Goods& pet) const;
  flatbuffers::Offset<fbs::character::CharacterEntity> Pet(const Goods& pet);
  flatbuffers::Offset<fbs::character::CharacterEntity> PetOf(const Account& user);  // as it looks now; none: nobody is with them
  flatbuffers::Offset<fbs::user::UserStatus> Status(const Account& user);  // as whoever asks stands to them
  flatbuffers::Offset<fbs::user::Profile> Profile(const Account& user);    // what their page shows
  flatbuffers::Offset<fbs::user::RegistrationStatus> Registration();       // of whoever asks
  flatbuffers::Offset<fbs::user::Wallet> Wallet();                         // the same
  flatbuffers::Offset<fbs::user::UserSessionMetadata> Metadata();          // with which their session begins
  flatbuffers::Offset<fbs::networking::ErrorResponse> Write(const Suspension& suspension);
  // The root of a finished buffer, as a part of this message.
  template <class T>
  flatbuffers::Offset<T> Embed(std::string_view buffer) {
    return flatbuffers::Offset<T>(EmbedBytes(buffer));
  }

 private:
  static flatbuffers::FlatBufferBuilder MakeBuilder();
  flatbuffers::uoffset_t EmbedBytes(std::string_view buffer);
};

// Thrown by an answer, it becomes an error of the server: throw Refusal{.message = "Locked", .needsPassword = true}.
struct Refusal {
  std::string message;
  bool needsPin = false;
  std::optional<Suspension> suspension = {};
  // Of rooms and worlds, and of what is not for everybody
  bool needsPassword = false, needsAdminOverride = false, needsAge = false, isForAdults = false;
  std::function<flatbuffers::Offset<fbs::networking::RichClientError>(Call& call)> rich = nullptr;  // how to show it
};

std::string Gzip(std::string_view bytes);
std::string ReadFile(const std::filesystem::path& file);  // empty: it isn't there
int64_t SecondsNow();                                     // since 1970
int64_t SecondsSince(Clock::Utc time);

template <class T>
struct OffsetOf;
template <class T>
struct OffsetOf<flatbuffers::Offset<T>> {
  using Table = T;
};

class Server {
 public:
  explicit Server(uint16_t port = 0);  // 0: any that is free
  ~Server();

  uint16_t Port() const;
  std::string Address(std::string_view path) const;
  // A file of environments with this server in it, or with a relay that stands before its web socket.
  std::string Environments(uint16_t socketPort = 0) const;
  // All files below the folder, at /content/, with their MD5 as their tags.
  void ServeFiles(std::filesystem::path folder);
  // What stands at an address, for the query with which somebody asks for it.
  void ServePage(std::string path, std::function<std::string(const std::string& query)> write);
  // What the house says goes out in the language of whoever gets it, by the files of art/town/languages.
  void KnowLanguages(std::filesystem::path folder);
  std::string InLanguageOf(const Account& account, std::string_view english) const;  // for what it puts together
  // What people say, for those who speak another language; none if nobody knows how.
  std::optional<std::string> Interpret(std::string_view english, const std::string& language) const;
  // Tells what there is to know of items: a file for each, with its descriptor, as the content's compiler writes them.
  void KnowItems(const std::filesystem::path& folder);

  template <class F>
  void Answer(F answer) {
    AnswerWith(std::function(std::move(answer)));
  }
  // What has no answer: server.Hear([](Call& call, const room::VWChatEvent& event) { ... });
  template <class F>
  void Hear(F hear) {
    HearWith(std::function(std::move(hear)));
  }
  template <class Event, class Service = ServiceOf<Event>>
  void HearWith(std::function<void(Call&, const Event&)> hear) {
    SetHandler(int(Service::type), int(Service::template tag<Event>), [hear = std::move(hear)](Call& call, const void* event) {
      hear(call, *static_cast<const Event*>(event));
      return Content();
    });
  }
  // What somebody has done, once it is answered and unless it was refused; events, too:
  // server.Watch([](Call& call, const feed::CreatePostRequestV2& request) { ... }). The finished answer is in call.out. What
  // comes of it is remembered as a deed: nobody watches while the server remembers.
  template <class F>
  void Watch(F watch) {
    WatchWith(std::function(std::move(watch)));
  }
  template <class Message, class Service = ServiceOf<Message>>
  void WatchWith(std::function<void(Call&, const Message&)> watch) {
    SetHandler(int(Service::type), -int(Service::template tag<Message>), [watch = std::move(watch)](Call& call, const void* message) {
      watch(call, *static_cast<const Message*>(message));
      return Content();
    });
  }
  // A message that nobody asked for, to everybody: server.Push([](Call& call) { return CreateMuteEvent(call.out); });
  // Errors, too. Only those who are signed in when it is called get it. Answers may push as well: what one user says in
  // a room reaches the others like that.
  template <class F>
  void Push(F write) {
    PushFrame([&](Call& call) { return Finish(call, write(call)); });
  }
  template <class F>
  void PushTo(const Account& account, F write) {
    PushFrame([&](Call& call) { return Finish(call, write(call)); }, &account);
  }
  // To the other devices of whoever asks: they show what this one does.
  template <class F>
  void PushElsewhere(const Call& asking, F write) {
    PushToDevices(asking, std::move(write), [&](auto& session) { return session != asking.session; });
  }
  template <class F>
  void PushToDevices(const Call& asking, F write, const std::function<bool(const std::string& session)>& isMeant) {
    PushFrame([&](Call& call) { return Finish(call, write(call)); }, asking.account, isMeant);
  }

  // Somebody who lives here does something as users do, by a request, and it is remembered like theirs:
  // server.Do(ann, [&](Call& call) { return feed::CreateLikePostRequest(call.out, call.Text(postId), true); });
  // Gives the answer's payload; empty: it was refused.
  template <class F, class Request = typename OffsetOf<std::invoke_result_t<F, Call&>>::Table>
  std::string Do(Account& who, F write) {
    using Service = ServiceOf<Request>;
    Call call{*this, &who};
    const auto request = write(call);
    typename Service::Content::Builder content(call.out);
    content.add_content(request.Union());
    content.add_content_type(Service::template tag<Request>);
    call.out.Finish(content.Finish());
    return Do(who, int(Service::type), call);
  }
  // What happens without a request, and is remembered like one: Happen("event", "style") does what LetHappen said for it.
  using Deed = std::function<void(const std::string& detail)>;
  void LetHappen(std::string name, Deed deed);  // none: not any more
  void Happen(const std::string& name, const std::string& detail);
  // Goes through all that the memory holds, as if it happened now, and adds to it from then on. All answers have to be
  // there. Meanwhile nobody is told of anything, and who would do something later has done it: IsRemembering.
  void Remember(std::unique_ptr<Memory> memory);
  bool HasSavedMemory();  // false while the disk is full
  bool IsRemembering() const;

  // What a session begins with; each takes the place of what is there.
  using WriteUserMetadata = std::function<flatbuffers::Offset<fbs::user::UserSessionMetadata>(Call&)>;
  using WriteEventMetadata = std::function<flatbuffers::Offset<fbs::events::EventSessionMetadata>(Call&)>;
  void BeginWith(WriteUserMetadata write);
  void BeginWith(WriteEventMetadata write);
  void BeginWithNews(std::string postId);
  void HearWhoComes(std::function<void(Account&)> hear);         // begins a session
  // Without a connection, and too late to go on; or LetGo. They may still be here with another device.
  void HearWhoIsGone(std::function<void(const Account&, bool isHere)> hear);

  void PushPayload(int service, const std::string& payload);  // of any service, with any content

  // Its id begins with the time of its creation. Those that are there at each start keep theirs, and so their sessions.
  Account& AddAccount(std::string username, std::string password, Clock::Utc created = std::chrono::sys_days(
                                                                      std::chrono::year(2024) / 5 / 17));
  Account* FindAccount(std::string Account::*by, std::string_view value);
  uint32_t CountAccounts(const std::function<bool(const Account&)>& isLike) const;  // whoever has gone for good doesn't count
  // Who is in which crew, each as an fbs.crew.Crew; null: in none. Without this, nobody is in any.
  using CrewOf = std::function<nlohmann::json(const Account&)>;
  void KnowCrews(CrewOf crewOf);
  nlohmann::json FindCrewOf(const Account& account) const;
  std::string SignIn(const Account& account);  // the token of a new session
  void Suspend(Account& account, Suspension suspension);  // they are out at once
  void LetGo(const Account& account);                     // who can't come back
  // What a frame to a client becomes on its way: as it is, damaged, twice, or not at all. Frames are compressed.
  using Filter = std::function<std::vector<std::string>(std::string frame)>;
  void SetFilter(Filter filter);  // none: as it is
  // Calls it for each account that there is, and for each one that signs up later.
  void WelcomeEach(std::function<void(Account&)> welcome);
  void Welcome(Account& account);
  // What becomes of each finished content, a table of that name, before it is sent; over HTTP, too.
  using Rewriter = std::function<void(const char* table, std::string& content)>;
  void SetRewriter(Rewriter rewriter);
  void SetLateness(std::function<double()> lateness);  // of each answer in a session, in seconds
  void LeaveUnanswered(std::vector<std::string> requests);  // does what they ask for, and says nothing; none: ends that
  std::string MakeVoiceKey(std::string channelId, std::string userId);  // with which that user may speak and listen there
  static constexpr double ResumeWindow = 10;  // for so many seconds a session whose connection was lost can be taken up again
  void ForgetSessions();                      // none can
  int CountConnections() const;
  bool IsAlone() const;  // nobody is connected, not even before they sign in
  bool IsConnected(const Account& account) const;
  // One of their devices is, and has been since then: whoever closes a client and starts it again begins a new session.
  bool IsConnected(const std::string& session, Clock::Utc since) const;
  std::vector<Account*> SignedIn() const;
  void RefuseFile();  // the next one that somebody sends
  std::vector<std::string> TakeReceived();  // the names of the requests and events that came; "alive in ROOM"

 private:
  struct State;
  struct Content {  // a finished payload
    int service;
    std::string bytes;
  };
  using Handler = std::function<Content(Call& call, const void* request)>;

 public:
  // For those who answer only for a while: what there was before them, and will be again.
  using Handlers = std::map<std::pair<int, int>, Handler>;
  Handlers Answers() const;
  void RestoreAnswers(Handlers answers);
  void StopAnswering();  // whoever asks now waits in vain: what answers use may go
  void Exclusively(const std::function<void()>& action);  // nothing is answered meanwhile

 private:
  static constexpr int OverHttp = -1;

  template <class Request, class Response>
  void AnswerWith(std::function<flatbuffers::Offset<Response>(Call&, const Request&)> answer) {
    Handler handler = [answer = std::move(answer)](Call& call, const void* request) {
      return Finish(call, answer(call, *static_cast<const Request*>(request)));
    };
    constexpr int httpTag = int(fbs::networking::http::HTTPRequestContentTraits<Request>::enum_value);
    if constexpr (httpTag != 0) {
      SetHandler(OverHttp, httpTag, std::move(handler));
    } else {
      using Service = ServiceOf<Request>;
      SetHandler(int(Service::type), int(Service::template tag<Request>), std::move(handler));
    }
  }

  template <class T>
  static Content Finish(Call& call, flatbuffers::Offset<T> message) {
    constexpr auto httpTag = fbs::networking::http::HTTPResponseContentTraits<T>::enum_value;
    if constexpr (std::is_same_v<T, fbs::networking::ErrorResponse>) {
      call.out.Finish(message);
      return TakeContent(call, int(SourceOf<T>::type));
    } else if constexpr (httpTag != fbs::networking::http::HTTPResponseContent::NONE) {
      call.out.Finish(CreateHTTPResponse(call.out, httpTag, message.Union()));
      return TakeContent(call, OverHttp);
    } else {
      using Service = SourceOf<T>;
      auto room = call.Text(call.roomId);
      typename Service::Content::Builder content(call.out);
      if constexpr (requires { content.add_room_id(room); }) content.add_room_id(room);
      content.add_content(message.Union());
      content.add_content_type(Service::template tag<T>);
      call.out.Finish(content.Finish());
      return TakeContent(call, int(Service::type));
    }
  }
  static Content TakeContent(Call& call, int service);
  void SetHandler(int service, int tag, Handler handler);
  void PushFrame(const std::function<Content(Call&)>& write, const Account* only = nullptr,
                 const std::function<bool(const std::string& session)>& isMeant = {});
  std::string Do(Account& who, int service, const Call& written);

  Ref<State> _state;
};

void AddHttpAnswers(Server& server);
// Whoever signed up before the server had a memory: a line of JSON each.
void WelcomeOldNewcomers(Server& server, const std::filesystem::path& file);
void AddUserAnswers(Server& server);
void AddAccountAnswers(Server& server);
void AddFeedAnswers(Server& server);
void AddItemAnswers(Server& server);
void AddShopAnswers(Server& server);
constexpr std::string_view VerificationCode = "123456";  // of every telephone
constexpr uint32_t BoostSeconds = 1800;  // so long a room is shown to more people
void AddRoomAnswers(Server& server);
void AddNoticeAnswers(Server& server);
void AddSafetyAnswers(Server& server);
void PushSurvey(Server& server);
void PushLink(Server& server, std::string_view link);  // opens there
// Somebody wants to say something, wherever the user is, in their own words or in those of the house. A tap leads to the
// link: "vaziza://post?id=...". Whoever doesn't want to hear of such things, or of them, doesn't.
struct NoticeText {
  std::string_view text;
  std::string link;
  std::string kind = {};  // as the settings name it; none: it can't be turned off alone
  bool isTheirs = false;
};
void PushNotice(Server& server, const Account& to, const Account& from, const NoticeText& notice);
void TellFriends(Server& server, const Account& who);  // that somebody is there
void SettleAge(Server& server, const Account& who, bool isOfAge);  // they have shown how old they are
void TellWarnings(Server& server, const Account& who);  // that they haven't confirmed

}  // namespace Vaziza::Loopback
