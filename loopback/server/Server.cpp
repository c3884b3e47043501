/*
 * Answers game clients over HTTP and WebSocket from accounts, sessions and handlers that live in
 * one State under one recursive lock. Both ways in lead through Run, which looks up a handler by
 * service and tag, turns thrown errors into refusals and lets lasting requests be recorded in a
 * Memory. Socket answers and pushes become numbered gzip frames, kept per session so that a client
 * that reconnects soon can have the missed ones again. Remember repeats recorded entries with
 * their old time and chance, so accounts and handlers have to be in place before it is called.
 */
#include "loopback/server/Server.h"

#include <openssl/hmac.h>
#include <zlib.h>

#include <fstream>
#include <random>

#include "base/Json.h"
#include "loopback/server/ContentVersion.h"
#include "loopback/server/Deleted.h"
#include "loopback/server/JsonTables.h"
#include "loopback/server/Languages.h"
#include "loopback/server/Memory.h"
#include "loopback/server/Radio.h"
#include "loopback/server/VoiceRelay.h"
#include "loopback/server/WebPages.h"
#include "loopback/server/Widgets.h"

namespace Vaziza::Loopback {

namespace socket = fbs::networking::socket;
namespace http = fbs::networking::http;
using Engine::HttpAnswer;
using Engine::MakeAnswer;
using Engine::ServerRequest;
using Engine::WebSocketStream;
using flatbuffers::GetString;

namespace {

constexpr double KeepAliveInterval = 5;  // seconds
// Recorded in the memory as the deed's name, so entries saved under another name would no longer
// find their deed when they are repeated.
constexpr auto SeenDeed = "seen";

struct Session {
  Account* account = nullptr;
  std::string language = {};  // of this client
  // The number of the last frame that Deliver numbered. The first one gets 1, since it counts up
  // before use; 0 is left for frames that stand outside the sequence.
  uint32_t sequence = 0;
  std::deque<std::pair<uint32_t, std::string>> sent = {};  // what a client may ask for again
  WebSocketStream* stream = nullptr;                  // none while there is no connection
  std::set<WebSocketStream*> before = {};             // which had the session until this one came, and still live
  // By Clock::Current().Seconds(), and only meaningful while stream is null: IsOver measures the
  // resume window from here.
  double lostAt = 0;
  // Survives a resumed connection but starts anew when the session is replaced under the same
  // token. IsConnected with a time relies on that.
  Clock::Utc began = Clock::Current().UtcNow();
};

// Sending fails when the client is gone, which its reader notices, too.
Task<> Quietly(Task<> sending) {
  try {
    co_await std::move(sending);
  } catch (const Error&) {
  }
}

// Splits at the first '=' of each part: "a=b=c" gives "a" the value "b=c", and a part without '='
// becomes a key with an empty value. Of duplicate keys the first one counts, as emplace does not
// overwrite. Nothing is percent-decoded.
std::map<std::string, std::string> ParseQuery(std::string_view query) {
  std::map<std::string, std::string> values;
  for (auto part : Split(query, '&')) {
    auto sign = std::min(part.find('='), part.size());
    values.emplace(part.substr(0, sign), part.substr(std::min(sign + 1, part.size())));
  }
  return values;
}

std::string Md5(std::string_view bytes) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr);
  return ToHex({reinterpret_cast<char*>(digest), size});
}

// A session's token ends in a proof of whose it is, so that a server that was started anew still knows it.
constexpr size_t TokenSize = std::string_view("token-0123456789abcdef-").size();
// The proof is an HMAC-SHA256 over the token's beginning and the account's id, with the first
// password as the key, not the present one, so a changed password leaves old tokens valid. Begin
// cuts a token to its first TokenSize characters, 6 + 16 + 1 = 23, and calls this again to
// compare. Whatever alters the key or the id makes the tokens given out before fail.
std::string AddProof(std::string token, const Account& account) {
  auto proven = token + account.id;
  unsigned char proof[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  HMAC(EVP_sha256(), account.firstPassword.data(), int(account.firstPassword.size()),
       reinterpret_cast<const unsigned char*>(proven.data()), proven.size(), proof, &size);
  return token + ToHex({reinterpret_cast<char*>(proof), size});
}

// Checks the whole buffer before anything is read from it, and gives null when it is malformed.
// The result points into the bytes, which must outlive it.
template <class T>
const T* Verify(std::string_view bytes) {
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
  return verifier.VerifyBuffer<T>() ? flatbuffers::GetRoot<T>(bytes.data()) : nullptr;
}

// What ReadRequest found. A tag of 0 means that nothing readable was there, and content points
// into the payload that was read, so that has to stay alive as long as the request is used.
struct Request {
  int tag = 0;
  std::string name;
  const void* content = nullptr;
};

// The request inside a message of that service.
template <class... S>
Request ReadRequest(socket::ClientServiceType type, std::string_view payload, Services::List<S...>) {
  Request request;
  // Tried on each service of the list by the fold below; only the one with the wanted type goes on
  // to verify the payload. An unknown type, a broken payload or a missing union member all leave
  // the request as it began, with tag 0 and no name.
  auto read = [&]<class Service>(Service) {
    if (Service::type != type) return;
    auto* content = Verify<typename Service::Content>(payload);
    if (content && content->content()) {
      request = {int(content->content_type()), EnumNameAnyClientContent(content->content_type()), content->content()};
    }
  };
  (read(S()), ...);
  return request;
}

// Starts from the HTTP response's name, so that is what any service outside the list gets,
// OverHttp among them.
template <class... S>
const char* NameOfContent(int service, Services::List<S...>) {
  const char* name = http::HTTPResponse::GetFullyQualifiedName();
  ((name = service == int(S::type) ? S::Content::GetFullyQualifiedName() : name), ...);
  return name;
}

}  // namespace

// The builder must have been finished: before that it has no buffer to hand out.
std::string BytesOf(const flatbuffers::FlatBufferBuilder& finished) {
  return {reinterpret_cast<const char*>(finished.GetBufferPointer()), finished.GetSize()};
}

// A file that cannot be opened reads as empty, without an error, so callers for whom that matters
// must check first, as ServeFiles does with is_regular_file.
std::string ReadFile(const std::filesystem::path& file) {
  std::ostringstream bytes;
  bytes << std::ifstream(file, std::ios::binary).rdbuf();
  return std::move(bytes).str();
}

int64_t SecondsNow() { return SecondsSince(Clock::Utc()); }
// Cut to whole seconds, and negative for a time that is still to come. It follows Clock::Current,
// so while entries are repeated it counts from the moment being repeated.
int64_t SecondsSince(Clock::Utc time) {
  return std::chrono::duration_cast<std::chrono::seconds>(Clock::Current().UtcNow() - time).count();
}

std::string Gzip(std::string_view bytes) {
  z_stream stream{};
  // Adding 16 to the window bits makes zlib write a gzip header and trailer instead of its own.
  if (deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, MAX_WBITS + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
    throw std::bad_alloc();
  }
  // deflateBound gives the largest size the result can have, so the single call with Z_FINISH has
  // room to complete; total_out then cuts the string to what was written.
  std::string compressed(deflateBound(&stream, bytes.size()), '\0');
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
  stream.avail_out = static_cast<uInt>(compressed.size());
  deflate(&stream, Z_FINISH);
  compressed.resize(stream.total_out);
  deflateEnd(&stream);
  return compressed;
}

// Timers keep only a weak pointer to it, and find nothing to do once the server is gone. For
// weak_from_this to work it must be held by a shared_ptr, as the Server's constructor does.
struct Server::State : std::enable_shared_from_this<State> {
  explicit State(Server& owner, uint16_t port) : owner(owner), server(port) {}

  // Wraps content into a ServerMessage. An empty id leaves the field out, which is how a push
  // differs from the answer to a request. Vector and string are made first, because FlatBuffers
  // does not let them be written while a table is open.
  std::string MakeFrame(const Content& content, const std::string& id, uint32_t sequence) {
    flatbuffers::FlatBufferBuilder out;
    auto payload = out.CreateVector(reinterpret_cast<const uint8_t*>(content.bytes.data()), content.bytes.size());
    auto text = id.empty() ? 0 : out.CreateString(id);
    out.Finish(CreateServerMessage(out, text, socket::ServerServiceType(content.service), payload, sequence));
    return Gzip(BytesOf(out));
  }
  void Send(Session& session, const std::string& frame) {
    if (!session.stream) return;
    // The filter turns one frame into any number of them: an empty list drops it, several are sent
    // in turn. It sees the compressed frame, and sees it again when a resumed session has it
    // repeated.
    for (auto& each : filter ? filter(frame) : std::vector{frame}) {
      (void)Quietly(session.stream->Send(std::move(each)));
    }
  }
  // Numbers and keeps the frame before sending, also when there is no connection, so that somebody
  // who was just cut off gets it upon resuming.
  void Deliver(Session& session, const Content& content, const std::string& id = {}) {
    auto frame = MakeFrame(content, id, ++session.sequence);
    session.sent.emplace_back(session.sequence, frame);
    // Bounds what one session holds. Once frames are dropped from the front, Resume turns down a
    // client that would need one of them.
    if (session.sent.size() > 20000) session.sent.pop_front();
    Send(session, frame);
  }

  // An infinite delay means that no answer ever comes. Otherwise the content waits as a copy, and
  // the frame is made and numbered only when the time is up, so pushes sent meanwhile have lower
  // numbers. If the session has been removed by then, the answer is dropped.
  void DeliverLater(const std::string& token, const Content& content, const std::string& id, double delay) {
    if (std::isinf(delay)) return;
    timers[token + id] = Clock::Current().After(delay, [weak = weak_from_this(), token, content, id] {
      auto self = weak.lock();
      if (!self) return;
      std::lock_guard guard(self->lock);
      const auto session = self->sessions.find(token);
      if (session != self->sessions.end()) self->Deliver(session->second, content, id);
    });
  }

  // While it lives, all chance follows from it, and nothing that happens is remembered by itself: it comes again with what
  // is kept of this moment.
  struct Moment {
    // Raises the flag for its lifetime. With keeps false the flag stays down, and deeds that
    // happen inside are recorded by themselves; with true they are left to the entry that encloses
    // them.
    Moment(bool& flag, bool keeps) : isKept(flag) { isKept = keeps; }
    ~Moment() { isKept = false; }
    Memory::Entry Entry(int service, std::string who, std::string name, std::string content) const {
      const auto at = std::chrono::duration_cast<std::chrono::microseconds>(time.time_since_epoch()).count();
      return {at, seed, service, std::move(who), std::move(name), std::move(content)};
    }

    bool& isKept;
    // Seed and time are declared before chance because members are initialized in this order and
    // chance is made of both. Entry stores the same two, from which Remember builds an equal
    // Chance.
    const uint64_t seed = [] {
      std::random_device device;
      return uint64_t(device()) << 32 | device();
    }();
    const Clock::Utc time = Clock::Current().UtcNow();
    const Chance chance{seed, time};
  };

  // Does a named deed and records it, unless something that is itself recorded is going on. An
  // unknown name throws from at(). The entry is added after the deed, so one that throws leaves
  // none behind.
  void Happen(const std::string& name, const std::string& detail) {
    // A copy, so the deed may replace or remove itself in the map while it runs.
    const auto deed = deeds.at(name);
    if (!memory || isKept) return deed(detail);
    const Moment moment(isKept, true);
    deed(detail);
    memory->Add(moment.Entry(int(Memory::Kind::Deed), {}, name, detail));
  }

  void Note(std::string name) {
    constexpr size_t most = 10'000;  // where nobody takes them
    // Drops the older half at once: at 10000 names the first 5000 go and the newest 5000 remain.
    if (received.size() == most) received.erase(received.begin(), received.begin() + most / 2);
    received.push_back(std::move(name));
  }

  // The one way to a handler's answer, for HTTP, sockets, Do and Repeat alike. It always yields
  // content to send: a Refusal is written out as it is, any other standard exception becomes a
  // refusal with its text. Watchers are only told of requests that were not refused, since a throw
  // skips that call.
  Content Run(int service, const Request& request, Call& call, std::string_view bytes) {
    Note(request.name);
    try {
      auto answer = Answer(service, request, call, bytes);
      TellWatcher(service, request, call);
      return answer;
    } catch (const Refusal& refusal) {
      return Refuse(service, call, refusal);
    } catch (const std::exception& error) {  // what was asked makes no sense
      return Refuse(service, call, {error.what()});
    }
  }

  // Runs the handler inside a Moment, so that its time and chance can be recorded with the
  // request. Nothing is recorded without a memory, which is also the state in which Remember
  // repeats entries, nor within something already being kept. A handler that throws leaves no
  // entry.
  Content Answer(int service, const Request& request, Call& call, std::string_view bytes) {
    const auto found = handlers.find({service, request.tag});
    if (found == handlers.end()) throw Refusal{"The loopback server does not answer " + request.name};
    if (!memory || isKept) return found->second(call, request.content);
    // Requests with secrets do not raise the flag, for their own bytes are not what gets stored.
    const Moment moment(isKept, Memory::Lasts(request.name) && !Memory::HasSecrets(request.name));
    auto answer = found->second(call, request.content);
    // Read after the handler has run, which may have set the account, as when there was none at
    // first.
    const std::string who = call.account ? call.account->id : "";
    if (Memory::HasSecrets(request.name)) {
      // Stores the account's state after the request instead of the request, so that the passwords
      // and pins typed in never reach the memory, only their salted hashes.
      memory->Add(moment.Entry(int(Memory::Kind::Secrets), who, "secrets", WriteSecrets(*call.account)));
    } else if (call.lasts.value_or(isKept)) {
      memory->Add(moment.Entry(service, who, request.name, std::string(bytes)));
    }
    return answer;
  }

  // A watcher sits in the same map as the handlers, under the negated tag: for tag 7 it is -7.
  // What it returns is thrown away. It stays silent while something is being kept or repeated.
  void TellWatcher(int service, const Request& request, Call& call) {
    const auto watcher = handlers.find({service, -request.tag});
    if (watcher != handlers.end() && !isKept && !isRemembering) Guarded([&] { watcher->second(call, request.content); });
  }

  // The keys must match those in ReadSecrets, which throws on one that is missing. Password and
  // pin are written in stored form, and are restored without being hashed again.
  static std::string WriteSecrets(const Account& account) {
    return nlohmann::json{{"password", account.password.Stored()}, {"pin", account.pin.Stored()},
                          {"email", account.email}, {"verified", account.isEmailVerified},
                          {"news", account.wantsNews}, {"phone", account.phoneNumber}}.dump();
  }
  static void ReadSecrets(Account& account, const std::string& text) {
    const auto secrets = ParseJson(text);
    account.password = Secret::Restore(secrets.at("password"));
    account.pin = Secret::Restore(secrets.at("pin"));
    account.email = secrets.at("email");
    account.isEmailVerified = secrets.at("verified");
    account.wantsNews = secrets.at("news");
    account.phoneNumber = secrets.at("phone");
  }

  // Does again what one entry tells, by its kind. Files, deeds and HTTP requests need no account;
  // secrets and socket requests are skipped if theirs no longer exists. Remember has set clock and
  // chance beforehand. The bytes given to Run are empty, since they are only needed for recording.
  void Repeat(const Memory::Entry& entry) {
    auto* who = entry.who.empty() ? nullptr : owner.FindAccount(&Account::id, entry.who);
    if (entry.service == int(Memory::Kind::File)) {
      uploads[entry.name] = entry.content;
    } else if (entry.service == int(Memory::Kind::Secrets)) {
      if (who) ReadSecrets(*who, entry.content);
    } else if (entry.service == int(Memory::Kind::Deed)) {
      Happen(entry.name, entry.content);
    } else if (entry.service == OverHttp) {
      if (auto* message = Verify<http::HTTPRequest>(entry.content)) {
        Call call{owner};
        Run(OverHttp, {int(message->content_type()), entry.name, message->content()}, call, {});
      }
    } else if (who) {
      Call call{owner, who};
      const auto request = ReadRequest(socket::ClientServiceType(entry.service), entry.content, Services::Outgoing());
      // The clock shows the entry's time here, so an account ends up last seen at its latest
      // repeated request.
      NoteLife(*who);
      if (request.tag) Run(entry.service, request, call, {});
    }
  }

  // Who lives here is seen by what they do; others come and go by their connection.
  static void NoteLife(Account& who) {
    if (!who.record.empty()) who.lastSeen = Clock::Current().UtcNow();
  }

  // Throws away whatever the handler had already written, along with its quotes, since the error
  // has to be the only thing in the buffer. HTTP needs it wrapped in an HTTPResponse, which Finish
  // does not do.
  static Content Refuse(int service, Call& call, const Refusal& refusal) {
    call.out.Clear();
    call.quotes.clear();
    auto error = WriteError(call, refusal);
    if (service != OverHttp) return Finish(call, error);
    call.out.Finish(CreateHTTPResponse(call.out, http::HTTPResponseContent::networking_ErrorResponse, error.Union()));
    return TakeContent(call, OverHttp);
  }

  static flatbuffers::Offset<fbs::networking::ErrorResponse> WriteError(Call& call, const Refusal& refusal) {
    // A suspension takes the place of the whole error; the other fields of the refusal are not
    // looked at.
    if (refusal.suspension) return call.Write(*refusal.suspension);
    // Message, denial and rich error must all be complete before the ErrorResponseBuilder opens
    // its table. The denial is always written, but only attached when one of its four flags is
    // set.
    auto message = call.Text(refusal.message);
    auto denied = fbs::networking::CreateAccessDeniedError(call.out, refusal.needsAge, refusal.needsAdminOverride,
                                                           refusal.isForAdults, refusal.needsPassword);
    auto rich = refusal.rich ? refusal.rich(call) : 0;
    fbs::networking::ErrorResponseBuilder error(call.out);
    error.add_message(message);
    error.add_pin_auth_required(refusal.needsPin);
    if (refusal.needsAge || refusal.needsAdminOverride || refusal.isForAdults || refusal.needsPassword) {
      error.add_access_denied_error(denied);
    }
    error.add_rich_error(rich);
    return error.Finish();
  }

  double Lateness() {  // endless: there is no answer; below 0: whatever is asked is refused, files, too
    std::lock_guard guard(lock);
    return lateness ? lateness() : 0;
  }

  // Refusals from handlers come back with status 200, as their content is an ErrorResponse; 400
  // and 503 are for requests that never reach one. A finite lateness is not waited for here.
  HttpAnswer AnswerHttp(const ServerRequest& received) {
    const double late = Lateness();
    if (late < 0) return MakeAnswer(503);
    auto* message = Verify<http::HTTPRequest>(received.body);
    if (received.method != "POST" || !message || !message->content()) return MakeAnswer(400);
    if (!KnowsAnybody()) return MakeAnswer(503);
    std::lock_guard guard(lock);
    Call call{owner};
    Request request{int(message->content_type()), EnumNameHTTPRequestContent(message->content_type()),
                    message->content()};
    auto answer = Run(OverHttp, request, call, received.body).bytes;
    // With endless lateness the request has been carried out all the same, and only its answer is
    // held back.
    return std::isinf(late) ? MakeAnswer(0) : MakeAnswer(200, std::move(answer));
  }

  // Who was lost a moment ago may come back, and then hears what was said meanwhile.
  static bool IsOver(const Session& session) {
    return !session.stream && Clock::Current().Seconds() - session.lostAt >= ResumeWindow;
  }

  // Finds the session a client may continue, or null if it has to begin anew: for an unknown
  // token, a sequence that is no number, another user, a window that has passed, or a gap in the
  // kept frames. It must run before Begin touches the session.
  Session* Resume(std::map<std::string, std::string>& query) {
    auto found = sessions.find(query["udid"]);
    auto sequence = Parse<uint32_t>(query["sequence"]);
    if (found == sessions.end() || !sequence || found->second.account->id != query["userId"]) return nullptr;
    auto& session = found->second;
    // With frames 5 to 9 kept, a client that has seen 4 can go on, as 5 > 4 + 1 is false; one that
    // has seen 3 cannot, since frame 4 is gone. One that claims 10 is ahead of the server and is
    // turned down below.
    bool isGone = !session.sent.empty() && session.sent.front().first > *sequence + 1;
    return IsOver(session) || isGone || *sequence > session.sequence ? nullptr : &session;
  }

  bool KnowsAnybody() {  // otherwise it has only just started, and would remember nothing of what it is told
    std::lock_guard guard(lock);
    return !accounts.empty();
  }

  // Reads one connection until it closes. The stream lives in this coroutine, and its address is
  // what marks a session as belonging to this connection, so every pointer to it must be cleared
  // before the function returns.
  Task<> Serve(WebSocketStream stream, ServerRequest request) {
    auto query = ParseQuery(request.query);
    std::string token = query["udid"];
    if (!KnowsAnybody()) co_return;  // they try again, and aren't told to sign in
    Begin(stream, query);
    while (true) {
      std::string frame;
      try {
        auto message = co_await stream.Receive();
        if (message.type == Engine::WebSocketMessage::Type::Close) break;
        frame = std::move(message.bytes);
      } catch (const Error&) {
        break;
      }
      // Taken only after the wait for a frame and released at the end of each round: held across
      // co_await, it would block everybody else while this client is silent.
      std::lock_guard guard(lock);
      auto* message = Verify<socket::ClientMessage>(frame);
      auto found = sessions.find(token);
      // Frames are ignored when a newer connection has taken the session, when Begin did not
      // accept this one, or after StopAnswering. Reading goes on, so that the close is still
      // noticed.
      if (!message || found == sessions.end() || found->second.stream != &stream || isDeaf) continue;
      // The request's content points into this copy, which lasts until the round ends.
      std::string payload(message->payload()->begin(), message->payload()->end());
      auto received = ReadRequest(message->type(), payload, Services::Outgoing());
      if (received.name == "socket_KeepAliveEvent") {
        const auto* room = static_cast<const socket::KeepAliveEvent*>(received.content)->room_id();
        Note("alive in " + (room ? room->str() : "no room"));
      } else if (received.tag) {
        Call call{owner, found->second.account};
        call.language = found->second.language;
        call.session = token;
        // Names without "Request" are events: the handler runs, but nothing goes back and the
        // event itself is not recorded, only deeds it causes. Run notes the names of requests, so
        // only events are noted here.
        if (!received.name.contains("Request")) {
          Note(received.name);
          auto hears = handlers.find({int(message->type()), received.tag});
          if (hears != handlers.end()) Guarded([&] { hears->second(call, received.content); });
          TellWatcher(int(message->type()), received, call);
        } else {
          const double late = Lateness();
          const auto type = int(message->type());
          const auto& books = found->second.account->entries;
          // Compared by address after the request, to learn whether it added an entry to the
          // account's books.
          const auto* last = books.empty() ? nullptr : &books.back();
          const auto answer = late < 0 ? Refuse(type, call, {"The loopback server is busy"}) : Run(type, received, call, payload);
          // A delay chosen by the handler wins over the general lateness. A negative lateness
          // counts as 0, so the refusal for being busy goes out at once.
          if (call.delay == 0) call.delay = std::max(late, 0.0);
          const auto isMeant = [&](auto& name) { return received.name.ends_with(name); };
          // Compared by ending, so a name can be given without the prefix that the enum's names
          // carry. Such a request has been carried out nevertheless; DeliverLater drops the answer
          // because its delay is infinite.
          if (std::ranges::any_of(unanswered, isMeant)) call.delay = std::numeric_limits<double>::infinity();
          if (call.delay > 0) DeliverLater(token, answer, GetString(message->id()), call.delay);
          else Deliver(found->second, answer, GetString(message->id()));
          if (!books.empty() && &books.back() != last) LookAnewElsewhere(call);
        }
      }
    }
    std::lock_guard guard(lock);
    for (auto& [name, session] : sessions) {
      // The stream is about to be destroyed, and no session may keep a pointer to it, not even one
      // that a newer connection holds.
      session.before.erase(&stream);
      // A newer connection has this session, so losing the old one changes nothing for it.
      if (session.stream != &stream) continue;
      // This one was older, and heard late: with another one they may take the session up again at once.
      for (auto* newer : std::exchange(session.before, {})) newer->Close();
      session.stream = nullptr;
      session.lostAt = Clock::Current().Seconds();
      Happen(SeenDeed, session.account->id);
      // The slot named by the token alone is shared with the keep-alive timer, which has no more
      // to do now; when the client returns, Begin puts a new keep-alive here. IsOver uses >=, so a
      // session lost exactly ResumeWindow ago is already over when this fires.
      timers[name] = Clock::Current().After(ResumeWindow, [weak = weak_from_this(), account = session.account] {
        if (auto self = weak.lock()) self->SayWhoIsGone(*account);
      });
    }
  }

  // What somebody has spent or won. Clients do so after a trade that was called off.
  void LookAnewElsewhere(const Call& asking) {
    namespace notification = socket::notification;
    owner.PushElsewhere(asking, [](Call& call) {
      return notification::CreateInventoryChangeEventV2(
          call.out, notification::InventoryChangeSource::TradeCancelled, 0, true);
    });
  }

  // Ties a new connection to a session, either the one it had or a fresh one. Clients with a wrong
  // token or a suspension are told so and get no session, so Serve ignores what they send
  // afterwards. Those notices carry sequence 0, being part of no session.
  void Begin(WebSocketStream& stream, std::map<std::string, std::string>& query) {
    std::lock_guard guard(lock);
    auto& token = query["udid"];
    auto* account = owner.FindAccount(&Account::id, query["userId"]);
    // A token that is too short fails here as well, since the proof made from it is always
    // appended and makes the result longer.
    if (!account || token != AddProof(token.substr(0, TokenSize), *account)) {
      Call call{owner};
      auto error = fbs::networking::CreateErrorResponse(call.out, 0, true);
      return (void)Quietly(stream.Send(MakeFrame(Finish(call, error), {}, 0)));
    }
    account->language = query["locale"];
    if (account->suspension.Holds()) {
      Call call{owner, account};
      return (void)Quietly(stream.Send(MakeFrame(Finish(call, call.Write(account->suspension)), {}, 0)));
    }
    auto* resumed = Resume(query);
    const auto known = sessions.find(token);
    const bool isRestarted = !resumed && known != sessions.end();  // before anybody missed it
    // Copied before the session may be overwritten below, which would lose the older connections
    // that are still alive. The one that is current until now joins them.
    auto before = known == sessions.end() ? std::set<WebSocketStream*>() : known->second.before;
    if (known != sessions.end() && known->second.stream) before.insert(known->second.stream);
    // Assigning a new Session resets sequence, kept frames and start time. A resumed one keeps all
    // of them.
    auto& session = resumed ? *resumed : sessions[token] = {account};
    session.language = account->language;
    session.stream = &stream;
    session.before = std::move(before);
    KeepAlive(token, &stream);
    Call call{owner, session.account};
    if (!resumed) {
      // The account is still here, but what hung on the replaced session has ended, so listeners
      // hear of a departure with isHere set before they hear of the arrival.
      if (isRestarted && hearsWhoIsGone) hearsWhoIsGone(*account, true);
      // The metadata is the first numbered frame of a new session; whatever the listeners push
      // follows it.
      Deliver(session, WriteMetadata(call));
      if (hearsWhoComes) hearsWhoComes(*account);
      constexpr int64_t longAgo = 600;  // seconds
      // Has to come before the deed below, which sets lastSeen to now. After 601 seconds of
      // absence friends are told, after 600 they are not.
      if (SecondsSince(account->lastSeen) > longAgo) TellFriends(owner, *account);
      Happen(SeenDeed, account->id);
      return TellWarnings(owner, *account);
    }
    // This message belongs to the connection. Those that the client has missed follow it.
    auto sequence = *Parse<uint32_t>(query["sequence"]);
    // Carries the client's own number and is not kept, so it does not shift the sequence. A client
    // at 7, with 6 to 9 kept, gets this one and then 8 and 9, with their original numbers.
    Send(session, MakeFrame(Finish(call, socket::system::CreateConnectionInfoEvent(call.out, true)), {}, sequence));
    for (auto& [number, frame] : session.sent) {
      if (number > sequence) Send(session, frame);
    }
  }

  // One's own crew is the one that is asked for without an id, if anybody answers for crews.
  flatbuffers::Offset<fbs::crew::CrewSessionMetadata> WriteCrew(Call& call) {
    using Request = socket::crew::GetCrewProfileRequest;
    using Service = ServiceOf<Request>;
    const auto answers = handlers.find({int(Service::type), int(Service::template tag<Request>)});
    if (answers == handlers.end()) return fbs::crew::CreateCrewSessionMetadata(call.out);
    flatbuffers::FlatBufferBuilder request;
    request.Finish(socket::crew::CreateGetCrewProfileRequest(request));
    // A Call of its own, since the handler finishes the buffer it writes to and call.out is still
    // being filled.
    Call asked{owner, call.account};
    const auto answer = answers->second(asked, flatbuffers::GetRoot<Request>(request.GetBufferPointer()));
    const auto* content = flatbuffers::GetRoot<socket::crew::ServerContent>(answer.bytes.data());
    const auto* profile = content->content_as_GetCrewProfileResponse()->crew_profile();
    if (!profile) return fbs::crew::CreateCrewSessionMetadata(call.out);
    const JsonTables tables;
    // The offsets in a FlatBuffers table only hold within its own buffer, so the crew is read into
    // JSON and written anew before it is embedded in this one.
    const auto crew = tables.Write("fbs.crew.Crew", tables.Read(profile->crew(), "fbs.crew.Crew"));
    return fbs::crew::CreateCrewSessionMetadata(call.out, call.Embed<fbs::crew::Crew>(crew), profile->rank());
  }

  Content WriteMetadata(Call& call) {
    // Each part is a finished buffer of its own, stored in the outer message as a vector of bytes.
    // Hence the inner Call: finishing call.out this early would end the message.
    auto nested = [&](auto write) {
      Call inner{call.server, call.account};
      inner.out.Finish(write(inner));
      return call.out.CreateVector(inner.out.GetBufferPointer(), inner.out.GetSize());
    };
    auto user = nested(writeUser);
    auto inbox = nested([](Call& inner) { return fbs::inbox::CreateInboxSessionMetadata(inner.out); });
    auto crew = nested([this](Call& inner) { return WriteCrew(inner); });
    auto feed = nested([&](Call& inner) {
      return fbs::feed::CreateFeedSessionMetadata(inner.out, news.empty() ? 0 : inner.Text(news));
    });
    auto event = nested(writeEvent);
    auto room = nested([](Call& inner) { return fbs::room::CreateRoomSessionMetadata(inner.out); });
    auto inventory = fbs::user::CreateInventory(call.out);
    return Finish(call, socket::system::CreateSessionMetadataEvent(call.out, user, inbox, crew, inventory, feed, event,
                                                                   room));
  }

  void SayWhoIsGone(const Account& account) {
    std::lock_guard guard(lock);
    // Clears out every session whose time is up, not only this account's. Afterwards any that is
    // left for the account, from another client or because it came back, makes isHere true.
    std::erase_if(sessions, [](auto& each) { return IsOver(each.second); });
    const bool isHere = std::ranges::any_of(sessions, [&](auto& each) { return each.second.account == &account; });
    if (hearsWhoIsGone) hearsWhoIsGone(account, isHere);
  }

  // As long as this connection is the session's.
  void KeepAlive(const std::string& token, WebSocketStream* stream) {
    // One shot; SendKeepAlive sets the next. The stream is only compared there and never followed,
    // so it does no harm if it is gone by then.
    timers[token] = Clock::Current().After(KeepAliveInterval, [weak = weak_from_this(), token, stream] {
      if (auto self = weak.lock()) self->SendKeepAlive(token, stream);
    });
  }
  void SendKeepAlive(const std::string& token, WebSocketStream* stream) {
    std::lock_guard guard(lock);
    auto found = sessions.find(token);
    // Ends the chain of a connection that was lost or replaced. Without this check, each
    // reconnection would leave another chain running for the same session.
    if (found == sessions.end() || found->second.stream != stream) return;
    flatbuffers::FlatBufferBuilder out;
    out.Finish(socket::CreateKeepAliveEvent(out));
    // Not delivered but sent directly, with sequence 0: a keep-alive is worth nothing to a client
    // that resumes, and would fill the kept frames.
    Send(found->second, MakeFrame({int(socket::ServerServiceType::KeepAlive), BytesOf(out)}, {}, 0));
    KeepAlive(token, stream);
  }

  Server& owner;
  WriteUserMetadata writeUser = [](Call& call) { return call.Metadata(); };
  WriteEventMetadata writeEvent = [](Call& call) { return fbs::events::CreateEventSessionMetadata(call.out); };
  std::recursive_mutex lock;  // answers may push, too
  // By service and tag. A negated tag holds the watcher of that request.
  Handlers handlers;
  std::function<void(Account&)> hearsWhoComes;
  std::function<void(const Account&, bool isHere)> hearsWhoIsGone;
  std::function<void(Account&)> welcomes;
  CrewOf crewOf;
  // A deque, because sessions, timers and callers hold pointers to accounts, and appending to a
  // deque leaves those valid.
  std::deque<Account> accounts;
  std::map<std::string, Session> sessions;  // by token
  // By the token alone for the keep-alive or the end of the resume window, by token and message id
  // for answers that come late.
  std::map<std::string, Connection> timers;
  std::vector<std::string> received;
  std::map<std::string, std::string> uploads;  // by their paths
  std::filesystem::path content;
  // refusesFile holds for one upload and then resets itself; isDeaf makes Serve ignore all frames.
  bool refusesFile = false, isDeaf = false;
  std::unique_ptr<Memory> memory;
  std::map<std::string, Deed> deeds;
  bool isKept = false;  // what is happening
  bool isRemembering = false;
  std::string news;  // a post's id
  Filter filter;
  Rewriter rewriter;
  std::optional<Languages> languages;
  std::function<double()> lateness;
  std::vector<std::string> unanswered;  // names of requests
  VoiceRelay voices{[this](auto& userId, auto& otherId) {
    const auto *user = owner.FindAccount(&Account::id, userId), *other = owner.FindAccount(&Account::id, otherId);
    return user && other && user->IsApartFrom(*other);
  }};
  std::optional<WebPages> web;
  // Declared last, thus created after everything its routes use and destroyed before it.
  Engine::Server server;  // its thread uses all of these
};

// The ETag is the quoted MD5 of the content, so a client that names the same one gets 304 without
// a body. Otherwise it answers with the whole file or, if asked, with one range.
static HttpAnswer AnswerWithFile(const ServerRequest& request, std::string body) {
  auto tag = '"' + Md5(body) + '"';
  if (Engine::FindHeader(request.headers, "If-None-Match") == tag) return MakeAnswer(304, {}, {{"ETag", tag}});
  // Films are read on from wherever one jumps to.
  const size_t length = body.size();
  size_t from = 0, to = length;
  const std::string range(Engine::FindHeader(request.headers, "Range"));
  // "bytes=900-" only sets from and leaves to at the length, which is cut to the last index below:
  // of 1000 bytes that gives 900 to 999, 100 bytes. A range that begins beyond the end is ignored,
  // and the whole file is sent with 200.
  const bool isPart = std::sscanf(range.c_str(), "bytes=%zu-%zu", &from, &to) > 0 && from < length && from <= to;
  if (!isPart) return MakeAnswer(200, std::move(body), {{"ETag", tag}, {"Accept-Ranges", "bytes"}});
  to = std::min(to, length - 1);
  return MakeAnswer(206, body.substr(from, to - from + 1),
                    {{"ETag", tag}, {"Content-Range", fmt::format("bytes {}-{}/{}", from, to, length)}});
}

// --- Secrets

static std::string Hash(std::string_view text, std::string_view salt) {
  // Part of what is stored implicitly: with another number of rounds, no secret saved before would
  // match its text any more.
  constexpr int rounds = 10000;
  unsigned char hash[32];
  PKCS5_PBKDF2_HMAC(text.data(), int(text.size()), reinterpret_cast<const unsigned char*>(salt.data()), int(salt.size()),
                    rounds, EVP_sha256(), sizeof hash, hash);
  return ToHex({reinterpret_cast<char*>(hash), sizeof hash});
}
// Stores 16 hex digits of salt followed by 64 of hash. An empty text stays without either, and
// then equals only an empty text.
Secret::Secret(std::string_view text) {
  if (text.empty()) return;
  std::random_device random;
  const auto salt = fmt::format("{:08x}{:08x}", random(), random());
  _stored = salt + Hash(text, salt);
}
// Takes over what Stored gave before. Going through the other constructor would hash the hash.
Secret Secret::Restore(std::string stored) {
  Secret secret;
  secret._stored = std::move(stored);
  return secret;
}
// Hashes the given text with the salt cut from the front of the stored string, then compares the
// remainder. With nothing stored, only an empty text matches.
bool Secret::operator==(std::string_view text) const {
  constexpr size_t saltSize = 16;
  return empty() ? text.empty() : _stored.substr(saltSize) == Hash(text, _stored.substr(0, saltSize));
}

// --- The server

Server::Server(uint16_t port) : _state(std::make_shared<State>(*this, port)) {
  // The routes get a plain pointer, as they belong to the server inside the state and end with it.
  // A shared pointer would make the state keep itself alive.
  _state->server.Route("/api", [state = _state.get()](auto& request) { return state->AnswerHttp(request); });
  _state->server.RouteSocket("/session", [state = _state.get()](WebSocketStream stream, ServerRequest request) {
    return state->Serve(std::move(stream), std::move(request));
  });
  _state->server.RouteSocket("/voice", [state = _state.get()](WebSocketStream stream, ServerRequest request) {
    return state->voices.Serve(std::move(stream), std::move(request));
  });
  // What users send, at addresses that they were told
  _state->server.Route("/uploads/", [state = _state.get()](const ServerRequest& request) {
    if (state->Lateness() < 0 || !state->KnowsAnybody()) return MakeAnswer(503);
    std::lock_guard guard(state->lock);
    if (request.method == "PUT") {
      // Reading the flag also clears it, so RefuseFile turns away a single upload and the next try
      // succeeds.
      if (std::exchange(state->refusesFile, false)) return MakeAnswer(403);
      state->uploads[request.path] = request.body;
      if (state->memory) {
        // Files are recorded here, as they do not pass through Run. Repeat puts them back under
        // the same path.
        state->memory->Add({.service = int(Memory::Kind::File), .name = request.path, .content = request.body});
      }
      return MakeAnswer(200);
    }
    auto found = state->uploads.find(request.path);
    return found == state->uploads.end() ? MakeAnswer(404) : AnswerWithFile(request, found->second);
  });
  _state->web.emplace(*this);
  _state->server.Route("/web/", [state = _state.get()](const ServerRequest& request) {
    std::lock_guard guard(state->lock);
    // The path after "/web/" names the page: "/web/a/b" asks for "a/b".
    const auto page = state->web->Write(request.path.substr(std::string_view("/web/").size()), ParseQuery(request.query));
    return MakeAnswer(200, page, {{"Content-Type", "text/html; charset=utf-8"}});
  });
  AddHttpAnswers(*this);
  AddUserAnswers(*this);
  AddAccountAnswers(*this);
  AddFeedAnswers(*this);
  AddItemAnswers(*this);
  AddShopAnswers(*this);
  AddRoomAnswers(*this);
  AddWidgetAnswers(*this);
  AddNoticeAnswers(*this);
  AddSafetyAnswers(*this);
  // Registered as a deed so that the time somebody was last seen is recorded: repeated, it reads
  // the clock of that moment and sets the same value.
  LetHappen(SeenDeed, [this](auto& id) {
    if (auto* account = FindAccount(&Account::id, id)) account->lastSeen = Clock::Current().UtcNow();
  });
}
Server::~Server() = default;

std::string Server::MakeVoiceKey(std::string channelId, std::string userId) {
  return _state->voices.MakeKey(std::move(channelId), std::move(userId));
}

uint16_t Server::Port() const { return _state->server.Port(); }
// For addresses below "/content/", once ServeFiles has set the folder, what VersionOf yields for
// the file is appended. Before that call they come without it, so Environments should be asked for
// afterwards.
std::string Server::Address(std::string_view path) const {
  constexpr std::string_view content = "/content/";
  const auto address = _state->server.Address(path);
  std::lock_guard guard(_state->lock);
  if (_state->content.empty() || !path.starts_with(content)) return address;
  return address + VersionOf(_state->content / path.substr(content.size()));
}

std::string Server::Environments(uint16_t socketPort) const {
  return fmt::format(R"({{
  "environments": [{{
    "name": "Loopback",
    "httpUrl": "{}",
    "webSocketUrl": "ws://127.0.0.1:{}/session?",
    "voiceUrl": "{}",
    "cdnUrl": "{}",
    "itemCdnUrl": "{}",
    "descriptorUrl": "{}",
    "imageUrl": "{}",
    "webUrl": "{}",
    "gifUrl": "{}",
    "analytics": ["analytics/ProductAnalytics", "analytics/Attribution"]
  }}]
}}
)",
                     Address("/api"), socketPort ? socketPort : Port(), "ws" + Address("/voice").substr(4),
                     Address("/content/legacy/"), Address("/content/items/"), Address("/content/descriptors/"),
                     Address("/content/"), Address("/web/"), Address("/gifs/"));
}

void Server::ServeFiles(std::filesystem::path folder) {
  {
    std::lock_guard guard(_state->lock);
    _state->content = folder;
  }
  AddRadio(_state->server, folder / "radio");
  _state->server.Route("/content/", [state = _state.get(),
                                     folder = std::filesystem::weakly_canonical(folder)](const ServerRequest& request) {
    if (state->Lateness() < 0) return MakeAnswer(503);
    // Pictures for finer displays, "@2x", are those for all others.
    const auto name = request.path.substr(std::string_view("/content/").size());
    // "a.png@2x" is cut at the '@' and served as "a.png". A name that ends in 'x' without an '@'
    // gives npos, and so stays whole.
    const auto size = name.ends_with('x') ? name.rfind('@') : std::string::npos;
    auto file = std::filesystem::weakly_canonical(folder / name.substr(0, size));
    // Both paths are resolved first, so ".." and links cannot lead out unnoticed. The comparison
    // goes by path components: the file is inside if the folder's are used up first, so
    // "/data/content-old" does not count as being in "/data/content".
    bool isInside = std::ranges::mismatch(folder, file).in1 == folder.end();
    if (!isInside || !std::filesystem::is_regular_file(file)) return MakeAnswer(404);
    return AnswerWithFile(request, ReadFile(file));
  });
}

void Server::ServePage(std::string path, std::function<std::string(const std::string& query)> write) {
  // The page is written without taking the state's lock; a writer that needs the server's data has
  // to go through methods that do.
  _state->server.Route(std::move(path), [write = std::move(write)](const ServerRequest& request) {
    return MakeAnswer(200, write(request.query));
  });
}

Account& Server::AddAccount(std::string username, std::string password, Clock::Utc created) {
  std::lock_guard guard(_state->lock);
  auto seconds = std::chrono::duration_cast<std::chrono::seconds>(created.time_since_epoch()).count();
  // Eight hex digits of the creation time, then sixteen of the account's index: the third account
  // made at second 0x65000000 is "65000000" followed by "0000000000000002". The index keeps apart
  // those of the same second. As memory entries name accounts by id, the same ones must be added
  // with the same times and in the same order before Remember.
  auto id = fmt::format("{:08x}{:016x}", seconds, _state->accounts.size());
  auto& account = _state->accounts.emplace_back(Account{id, username, Secret(password), username, {}});
  // Moved only now, after Secret has read it above. Tokens are proven with this text, which is why
  // it is kept beside the hash.
  account.firstPassword = std::move(password);
  account.lastSeen = Clock::Current().UtcNow() - std::chrono::days(1);  // unless somebody remembers it better
  account.privilege = fbs::user::Privilege::Normal;
  using enum Goods::Type;
  Exchange(account, "began with it", {.gets = {{Gold, 12480}, {RoomBoostTokens, 20}, {RoomVoiceTokens, 5}}});
  return account;
}

// Looks by whichever text field is given, ignoring the case of ASCII letters, and takes the first
// match in the order of adding. Null if there is none.
Account* Server::FindAccount(std::string Account::*by, std::string_view value) {
  std::lock_guard guard(_state->lock);
  auto found =
      std::ranges::find_if(_state->accounts, [&](auto& each) { return EqualsIgnoreCaseAscii(each.*by, value); });
  return found == _state->accounts.end() ? nullptr : &*found;
}

uint32_t Server::CountAccounts(const std::function<bool(const Account&)>& isLike) const {
  std::lock_guard guard(_state->lock);
  // Deleted accounts stay in the list under DeletedName and are left out here, before isLike is
  // asked.
  return uint32_t(std::ranges::count_if(_state->accounts, [&](auto& each) { return each.username != DeletedName && isLike(each); }));
}

void Server::KnowCrews(CrewOf crewOf) {
  std::lock_guard guard(_state->lock);
  _state->crewOf = std::move(crewOf);
}
// A null JSON value when nobody has registered an answer through KnowCrews.
nlohmann::json Server::FindCrewOf(const Account& account) const {
  std::lock_guard guard(_state->lock);
  return _state->crewOf ? _state->crewOf(account) : nlohmann::json();
}

// Only makes the token, 23 characters and 64 of proof. Nothing is stored: the session comes into
// being when Begin sees this token on a connection.
std::string Server::SignIn(const Account& account) {
  std::random_device random;
  return AddProof(fmt::format("token-{:08x}{:08x}-", random(), random()), account);
}

// The suspension is set first, because the message is written from it and Begin and Do check it.
// Listeners then hear that the account has gone, though its sessions and connections stay as they
// are.
void Server::Suspend(Account& account, Suspension suspension) {
  std::lock_guard guard(_state->lock);
  account.suspension = std::move(suspension);
  PushTo(account, [&](Call& call) { return call.Write(account.suspension); });
  LetGo(account);
}
void Server::LetGo(const Account& account) {
  std::lock_guard guard(_state->lock);
  if (_state->hearsWhoIsGone) _state->hearsWhoIsGone(account, false);
}

void Server::SetHandler(int service, int tag, Handler handler) {
  std::lock_guard guard(_state->lock);
  // Replaces an earlier handler for the same pair. A negative tag registers a watcher instead.
  _state->handlers[{service, tag}] = std::move(handler);
}

// A copy of all handlers, watchers included, which RestoreAnswers can put back after some were
// replaced.
Server::Handlers Server::Answers() const {
  std::lock_guard guard(_state->lock);
  return _state->handlers;
}
void Server::RestoreAnswers(Handlers answers) {
  std::lock_guard guard(_state->lock);
  _state->handlers = std::move(answers);
}
// Socket frames are ignored from now on, while HTTP requests are still refused with an error, as
// no handler is found. RestoreAnswers brings the handlers back but does not clear isDeaf.
void Server::StopAnswering() {
  std::lock_guard guard(_state->lock);
  _state->isDeaf = true;
  _state->handlers.clear();
}
// The lock is recursive, so the action may call the server's other methods, and nothing else comes
// between them.
void Server::Exclusively(const std::function<void()>& action) {
  std::lock_guard guard(_state->lock);
  action();
}

// Expects a finished buffer. Translation comes before the rewriter, which therefore sees the text
// in the client's language and can change it last.
Server::Content Server::TakeContent(Call& call, int service) {
  Content content{service, BytesOf(call.out)};
  const auto* table = NameOfContent(service, Services::Incoming());
  auto& state = *call.server._state;
  if (state.languages) state.languages->Translate(content.bytes, table, call.language, call.quotes);
  if (state.rewriter) state.rewriter(table, content.bytes);
  return content;
}

void Server::PushFrame(const std::function<Content(Call&)>& write, const Account* only,
                       const std::function<bool(const std::string& session)>& isMeant) {
  std::lock_guard guard(_state->lock);
  for (auto& [token, session] : _state->sessions) {
    // A session that is cut off but can still be resumed is included: Deliver keeps the frame for
    // it. Without only and isMeant, everybody gets it.
    if (State::IsOver(session) || (only && session.account != only) || (isMeant && !isMeant(token))) continue;
    Call call{*this, session.account};
    call.language = session.language;
    // Written anew for each session, since account and language differ. As this runs inside the
    // loop, write must not remove sessions.
    _state->Deliver(session, write(call));
  }
}

void Server::BeginWith(WriteUserMetadata write) {
  std::lock_guard guard(_state->lock);
  _state->writeUser = std::move(write);
}
void Server::BeginWith(WriteEventMetadata write) {
  std::lock_guard guard(_state->lock);
  _state->writeEvent = std::move(write);
}

void Server::Welcome(Account& account) {
  std::lock_guard guard(_state->lock);
  if (_state->welcomes) _state->welcomes(account);
}
// Greets the accounts that exist and keeps the function for those that Welcome is called with
// later. An empty function just ends the greeting.
void Server::WelcomeEach(std::function<void(Account&)> welcome) {
  std::lock_guard guard(_state->lock);
  for (auto& account : _state->accounts) {
    if (welcome) welcome(account);
  }
  _state->welcomes = std::move(welcome);
}

// Repeats the recorded entries in the order in which they are given, each under its own time and
// chance, so that handlers reach the same results. Handlers and deeds have to be registered by
// now, or their entries come to nothing.
void Server::Remember(std::unique_ptr<Memory> memory) {
  std::lock_guard guard(_state->lock);
  _state->isRemembering = true;
  {
    PastClock clock;
    for (auto& entry : memory->TakeEntries()) {
      clock.now = Clock::Utc(std::chrono::microseconds(entry.at));
      const Chance chance(entry.chance, clock.now);
      // Each entry is guarded by itself, so that one that fails does not keep the rest from being
      // repeated.
      Guarded([&] { _state->Repeat(entry); });
    }
  }
  // Run noted the repeated requests as if clients had just sent them.
  _state->received.clear();
  _state->isRemembering = false;
  // Handed over last: had it been in place during the loop, Answer and Happen would have recorded
  // everything a second time.
  _state->memory = std::move(memory);
}
void Server::LetHappen(std::string name, Deed deed) {
  std::lock_guard guard(_state->lock);
  // An empty deed removes the name, after which Happen throws for it.
  if (deed) _state->deeds[std::move(name)] = std::move(deed);
  else _state->deeds.erase(name);
}
void Server::Happen(const std::string& name, const std::string& detail) {
  std::lock_guard guard(_state->lock);
  _state->Happen(name, detail);
}
bool Server::HasSavedMemory() {
  std::lock_guard guard(_state->lock);
  // Without a memory there is nothing to save, which counts as success.
  return !_state->memory || _state->memory->Save();
}
bool Server::IsRemembering() const { return _state->isRemembering; }

// Lets an account make a request without a connection, by the same path as a client's, so it is
// recorded and watched alike. The Call's buffer must be finished. An empty string comes back for a
// suspended account and for any refusal, an unreadable request included.
std::string Server::Do(Account& who, int service, const Call& written) {
  std::lock_guard guard(_state->lock);
  if (who.suspension.Holds()) return "";
  const auto bytes = BytesOf(written.out);
  const auto request = ReadRequest(socket::ClientServiceType(service), bytes, Services::Outgoing());
  // Only lasting requests count as a sign of life, because only those are recorded and repeated;
  // Repeat notes them in the same way.
  if (Memory::Lasts(request.name)) _state->NoteLife(who);
  Call call{*this, &who};
  const auto answer = _state->Run(service, request, call, bytes);
  return answer.service == int(Services::FromErrors::type) ? "" : answer.bytes;
}

void Server::HearWhoComes(std::function<void(Account&)> hear) {
  std::lock_guard guard(_state->lock);
  _state->hearsWhoComes = std::move(hear);
}
void Server::HearWhoIsGone(std::function<void(const Account&, bool isHere)> hear) {
  std::lock_guard guard(_state->lock);
  _state->hearsWhoIsGone = std::move(hear);
}

void Server::BeginWithNews(std::string postId) {
  std::lock_guard guard(_state->lock);
  _state->news = std::move(postId);
}

void Server::PushPayload(int service, const std::string& payload) {
  // Everybody gets the same bytes. They bypass TakeContent, so they are neither translated nor
  // rewritten.
  PushFrame([&](Call&) { return Content{service, payload}; });
}

void Server::KnowLanguages(std::filesystem::path folder) {
  std::lock_guard guard(_state->lock);
  _state->languages.emplace(std::move(folder));
}
std::string Server::InLanguageOf(const Account& account, std::string_view english) const {
  std::lock_guard guard(_state->lock);
  // Without languages the English text is returned unchanged.
  return _state->languages ? _state->languages->Translate(english, account.language) : std::string(english);
}

std::optional<std::string> Server::Interpret(std::string_view english, const std::string& language) const {
  std::lock_guard guard(_state->lock);
  return _state->languages ? _state->languages->Interpret(english, language) : std::nullopt;
}

void Server::SetFilter(Filter filter) {
  std::lock_guard guard(_state->lock);
  _state->filter = std::move(filter);
}

void Server::SetRewriter(Rewriter rewriter) {
  std::lock_guard guard(_state->lock);
  _state->rewriter = std::move(rewriter);
}
void Server::SetLateness(std::function<double()> lateness) {
  // Asked anew for each request, under the lock. See Lateness for what its values mean.
  std::lock_guard guard(_state->lock);
  _state->lateness = std::move(lateness);
}

void Server::LeaveUnanswered(std::vector<std::string> requests) {
  std::lock_guard guard(_state->lock);
  _state->unanswered = std::move(requests);
}

void Server::ForgetSessions() {
  std::lock_guard guard(_state->lock);
  // Open connections are not closed, but their frames are ignored and their keep-alives stop. A
  // client that reconnects with its old token is accepted, as the proof still holds, and begins a
  // new session.
  _state->sessions.clear();
}

bool Server::IsConnected(const Account& account) const {
  std::lock_guard guard(_state->lock);
  return std::ranges::any_of(_state->sessions, [&](auto& each) {
    return each.second.account == &account && each.second.stream != nullptr;
  });
}

bool Server::IsConnected(const std::string& session, Clock::Utc since) const {
  std::lock_guard guard(_state->lock);
  const auto found = _state->sessions.find(session);
  // True only if this very session had begun by then: one that was replaced under the same token
  // since has a later start, while a resumed one keeps its own.
  return found != _state->sessions.end() && found->second.stream && found->second.began <= since;
}

std::vector<Account*> Server::SignedIn() const {
  std::lock_guard guard(_state->lock);
  std::vector<Account*> accounts;
  for (auto& [token, session] : _state->sessions) {
    // An account with several connected clients appears once.
    if (session.stream && !std::ranges::count(accounts, session.account)) accounts.push_back(session.account);
  }
  return accounts;
}

void Server::RefuseFile() {
  std::lock_guard guard(_state->lock);
  _state->refusesFile = true;
}

int Server::CountConnections() const {
  std::lock_guard guard(_state->lock);
  // Counts sessions that have a connection, so an older one that was superseded but still lives is
  // not included.
  return int(std::ranges::count_if(_state->sessions, [](auto& each) { return each.second.stream != nullptr; }));
}

bool Server::IsAlone() const { return _state->server.IsAlone(); }

// Hands over the names noted since the last call and starts an empty list.
std::vector<std::string> Server::TakeReceived() {
  std::lock_guard guard(_state->lock);
  return std::exchange(_state->received, {});
}

}  // namespace Vaziza::Loopback
