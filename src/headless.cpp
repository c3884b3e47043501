/*
 * Drives a client session from text: lines from standard input become orders, and outcomes, errors
 * and incoming messages go to standard output, a line each. Run loads the modules, then alternates
 * between reading input and running a frame. Obey starts an order as a task of its own, so several
 * can be under way at once and end in another order than they came; a number in front tells the
 * caller which result is whose. Schema turns JSON into flatbuffers messages on the way out, and
 * tables into JSON on the way in. Signals of the session are printed by listeners made in
 * Program's constructor.
 */
#include <flatbuffers/idl.h>
#include <poll.h>
#include <unistd.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "app/Settings.h"
#include "base/Arguments.h"
#include "base/Json.h"
#include "base/Resources.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "core/AppInfo.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/ModuleLoader.h"
#include "core/ObjectId.h"
#include "core/UncaughtExceptions.h"
#include "engine/FrameLoop.h"
#include "engine/device/Folders.h"
#include "engine/device/KeyService.h"
#include "engine/net/Http.h"
#include "net/HttpManager.h"
#include "net/RemoteEnvironment.h"
#include "net/Session.h"

// vaziza-session [--environments FILE] [--environment NAME] [--data FOLDER]
//
// The client without a screen: takes orders on the standard input, a line each, and prints what comes of them.
// docs/session.md lists the orders.
namespace Vaziza {

namespace {

using fbs::networking::socket::ClientServiceType;
using fbs::networking::socket::ServerServiceType;

// Line breaks inside a text become spaces, so that a reader can take one line for one event.
// Flushed at once, because output to a pipe is otherwise held back and the caller would wait for
// it.
void Print(std::string_view line) {
  fmt::print("{}\n", Replace(line, "\n", " "));
  std::fflush(stdout);
}

// Cuts the first word off the line: from " send user {}" it returns "send" and leaves "user {}".
// Without a space the whole line is the word, and an empty line gives an empty word. The word is a
// view into the caller's text.
std::string_view TakeWord(std::string_view& line) {
  line = Trim(line);
  auto word = line.substr(0, line.find(' '));
  line = Trim(line.substr(word.size()));
  return word;
}

// What came of an order. Without a number of the caller's it is printed as "KIND VALUE", if there is anything to say.
struct Outcome {
  std::string kind, value;
};

std::string DescribeWithCause(const std::exception_ptr& error) {
  auto* login = ErrorAs<LoginException>(error);
  return login && login->Cause ? fmt::format("{}, {}", Describe(error), Describe(login->Cause)) : Describe(error);
}

struct Service {
  std::string_view name, space;
  ClientServiceType to;
  ServerServiceType from;
};
// A service without a row here is refused by Send, and PrintMessage passes its messages over. The
// two enums spell some names differently, such as Notifications and Notification.
constexpr Service Services[] = {
    {"user", "fbs.networking.socket.user", ClientServiceType::User, ServerServiceType::User},
    {"system", "fbs.networking.socket.system", ClientServiceType::System, ServerServiceType::System},
    {"feed", "fbs.networking.socket.feed", ClientServiceType::Feed, ServerServiceType::Feed},
    {"inbox", "fbs.networking.socket.inbox", ClientServiceType::Inbox, ServerServiceType::Inbox},
    {"notification", "fbs.networking.socket.notification", ClientServiceType::Notifications,
     ServerServiceType::Notification},
    {"room", "fbs.networking.socket.room", ClientServiceType::Room, ServerServiceType::Room},
    {"isoroom", "fbs.networking.socket.room.iso", ClientServiceType::IsoRoom, ServerServiceType::IsoRoom},
    {"shop", "fbs.networking.socket.shop", ClientServiceType::Shop, ServerServiceType::Shop},
    {"crew", "fbs.networking.socket.crew", ClientServiceType::Crew, ServerServiceType::Crew},
    {"events", "fbs.networking.socket.events", ClientServiceType::Event, ServerServiceType::Event},
    {"world", "fbs.networking.socket.world", ClientServiceType::World, ServerServiceType::World},
};

// The wire schema at run time, between JSON and messages.
class Schema {
 public:
  Schema() {
    _parser.opts.strict_json = true;
    // Below zero flatbuffers writes no line breaks, so that a table fits in one line.
    _parser.opts.indent_step = -1;
    // A misspelt field in an order is an error and isn't dropped quietly.
    _parser.opts.skip_unexpected_fields_in_json = false;
    // Servers may put anything where the schema has a field no more, and nobody has checked it.
    auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "src/net/schema";
    const char* include[] = {folder.c_str(), nullptr};
    for (auto& file : std::filesystem::directory_iterator(folder)) {
      auto path = file.path().string();
      if (!_parser.Parse(ReadResource(path).c_str(), include, path.c_str())) throw Error(_parser.error_);
    }
    for (auto* type : _parser.structs_.vec) {
      // partition returns the part that failed the test, here the deprecated fields. They leave
      // the list that CheckUnions and the text writer go through, so their contents are not
      // touched.
      auto unused = std::ranges::partition(type->fields.vec, [](auto* field) { return !field->deprecated; });
      // The parser deletes the fields in its list, and erase drops only the pointers; from here on
      // _unused owns them.
      for (auto* field : unused) _unused.emplace_back(field);
      type->fields.vec.erase(unused.begin(), unused.end());
    }
  }

  // Builds a message with the given root table. The bytes are copied out, because the next call
  // uses the parser's builder again.
  std::string Write(const std::string& root, const std::string& json) {
    if (!_parser.SetRootType(root.c_str()) || !_parser.ParseJson(json.c_str())) throw Error(_parser.error_);
    return {reinterpret_cast<char*>(_parser.builder_.GetBufferPointer()), _parser.builder_.GetSize()};
  }
  // The unions are checked before the text is written, because the writer goes by their kinds. The
  // type is a full name with its namespace.
  std::string Read(const void* table, const std::string& type) {
    auto* definition = _parser.LookupStruct(type);
    if (!definition) throw Error("there is no table " + type);
    CheckUnions(*static_cast<const flatbuffers::Table*>(table), *definition);
    std::string text;
    if (!GenerateTextFromTable(_parser, table, type, &text)) throw Error("it cannot be shown");
    return text;
  }
  // The member of a union: its number, and the table that it has.
  const flatbuffers::EnumVal* Find(const std::string& unionName, const std::string& member) {
    auto* all = _parser.enums_.Lookup(unionName);
    return all ? all->Lookup(member) : nullptr;
  }
  // A value whose kind is missing would be read as whatever stands before it.
  static void CheckUnions(const flatbuffers::Table& table, const flatbuffers::StructDef& type) {
    using namespace flatbuffers;
    for (auto* field : type.fields.vec) {
      auto& kind = field->value.type;
      auto place = field->value.offset;
      if (!table.CheckField(place)) continue;
      if (kind.base_type == BASE_TYPE_UNION) {
        // A union takes two places in the table, its kind right before its value. With 2 bytes a
        // place, a value at 10 has its kind at 8; kind 0 means none.
        auto tag = table.GetField<uint8_t>(voffset_t(place - sizeof(voffset_t)), 0);
        auto* member = tag ? kind.enum_def->ReverseLookup(tag) : nullptr;
        if (!member) throw Error(fmt::format("{}: a value of no kind", field->name));
        CheckUnions(*table.GetPointer<const Table*>(place), *member->union_type.struct_def);
      } else if (kind.base_type == BASE_TYPE_STRUCT && !kind.struct_def->fixed) {
        CheckUnions(*table.GetPointer<const Table*>(place), *kind.struct_def);
      } else if (kind.base_type == BASE_TYPE_VECTOR && kind.element == BASE_TYPE_STRUCT && !kind.struct_def->fixed) {
        for (auto* each : *table.GetPointer<const Vector<Offset<Table>>*>(place)) CheckUnions(*each, *kind.struct_def);
      }
    }
  }

  static std::string TypeOf(const flatbuffers::EnumVal& member) {
    auto& type = *member.union_type.struct_def;
    return type.defined_namespace->GetFullyQualifiedName(type.name);
  }

 private:
  flatbuffers::Parser _parser;
  std::vector<std::unique_ptr<flatbuffers::FieldDef>> _unused;
};

class Program {
 public:
  explicit Program(std::map<std::string, std::string> options);
  void Run();

 private:
  void Obey(std::string_view line);
  Task<Outcome> CarryOut(std::string order, std::string rest, bool isNumbered);
  Task<Outcome> SignIn(std::string order, std::string rest, bool isNumbered);
  Task<Outcome> Send(std::string_view rest);
  Task<Outcome> Ask(std::string_view rest);
  Task<Outcome> Download(std::string_view rest);
  void ReadInput();
  void PrintMessage(const ReceivedMessage& message);
  template <class S>
  void Listen(std::function<std::string(const S&)> say) {
    _listening.push_back(Signal::AddListener<S>([say = std::move(say)](auto& signal) { Print(say(signal)); }));
  }
  Session& TheSession() { return *Session::Instance(); }

  // Members are destroyed from the last up: the listeners go before the modules, and the runtime
  // and the frames go last.
  Engine::FrameLoop _frames;
  AsyncRuntime _runtime;
  Engine::HttpClient _http;
  SettingsStore _settings;
  Schema _schema;
  std::unique_ptr<ModuleLoader> _modules = ModuleLoader::FromAsset("loaders/Headless");
  std::vector<Connection> _listening;
  std::string _input;
  std::set<std::string> _awaited;   // the ids of requests
  int _requests = 0, _running = 0;  // of the session, and other work
  bool _hasInput = true, _quits = false;
};

Program::Program(std::map<std::string, std::string> options)
    : _settings(Engine::Folders::Current().persistent, Engine::ReadPasswordOfSecrets()) {
  Log::SetLevel(LogLevel::Warning);
  UncaughtExceptions::Install();
  auto file = options.contains("--environments") ? std::filesystem::absolute(options["--environments"]).string()
                                                 : "assets/environments.json";
  auto environments = RemoteEnvironment::Load(file);
  auto name = options.contains("--environment") ? options["--environment"] : Settings::RemoteEnvironment.Get();
  RemoteEnvironment::Current = RemoteEnvironment::Choose(environments, name);
  Print("environment " + RemoteEnvironment::Current->Name());

  using namespace Signals;
  Listen<SessionBegin>([this](auto&) { return "begin " + TheSession().UserId(); });
  Listen<SessionEnd>([](auto& signal) { return "end " + DescribeWithCause(signal.Exception); });
  Listen<SessionConnectionRestored>([](auto&) { return std::string("restored"); });
  Listen<SessionConnectionLost>([this](auto& signal) {
    // Counts as work, so that Run doesn't end between the loss and the new attempt; after
    // Reconnect the session's state decides.
    ++_running;
    Async::Run([this]() -> Task<> {
      Connection end([this] { --_running; });
      co_await Async::Delay(100);
      TheSession().Reconnect();
    });
    return "lost " + Describe(signal.Exception);
  });
  _listening.push_back(Signal::AddListener<ReceivedMessage>([this](auto& message) { PrintMessage(message); }));
}

void Program::Run() {
  Async::Run([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); });
  while (!_modules->IsLoaded()) _frames.RunFrame();
  // What is under way is waited for, but not requests that wait for a connection that nobody will make.
  auto goesOn = [this] {
    return _hasInput || _running > 0 || TheSession().State() == SessionState::Connecting ||
           (_requests > 0 && TheSession().IsConnected());
  };
  while (!_quits && goesOn()) {
    ReadInput();
    _frames.RunFrame();
  }
  Async::Run([this] { return _modules->UnloadModulesAsync(); });
  while (Session::IsLoaded()) _frames.RunFrame();
  AsyncContext::CancelAll();  // modules stay as long as anything uses them
  while (AsyncContext::AnyRunning()) _frames.RunFrame();
}

// Also gives the frames their pace.
void Program::ReadInput() {
  // poll passes over a negative descriptor and waits its 5 milliseconds out, so the pace stays the
  // same after the input has ended.
  pollfd input{_hasInput ? STDIN_FILENO : -1, POLLIN, 0};
  if (poll(&input, 1, 5) <= 0) return;
  char buffer[4096];
  auto size = read(STDIN_FILENO, buffer, sizeof(buffer));
  // Both the end of the input (0) and an error (-1) end the reading for good.
  _hasInput = size > 0;
  _input.append(buffer, size > 0 ? static_cast<size_t>(size) : 0);
  // A last line without a line break is obeyed too.
  if (!_hasInput) _input += '\n';
  // Several lines may come in one read, and one line in several: a read that ends in "qu" leaves
  // it in _input until "it" and the line break have come.
  for (size_t end; (end = _input.find('\n')) != _input.npos; _input.erase(0, end + 1)) {
    Obey(Trim(std::string_view(_input).substr(0, end)));
  }
}

// Empty lines and those with # in front are skipped. In "7 send user X" the number is 7 and the
// order send, and success is printed as "result 7 ok" with the value after it.
void Program::Obey(std::string_view line) {
  auto order = TakeWord(line);
  if (order.empty() || order.starts_with('#')) return;
  std::string number;
  if (Parse<uint64_t>(order)) {
    number = order;
    order = TakeWord(line);
  }
  // A request may wait for an answer on a connection that is gone, so it is counted apart from
  // work that Run waits for even without one.
  auto& count = order == "send" ? _requests : _running;
  ++count;
  // Order and rest are copied, because the line is a view into _input, which ReadInput cuts as
  // soon as Obey returns.
  Async::Run([this, &count, number, order = std::string(order), rest = std::string(line)]() -> Task<> {
    Connection end([&] { --count; });
    try {
      auto outcome = co_await CarryOut(order, rest, !number.empty());
      if (!number.empty()) {
        Print(fmt::format("result {} ok {}", number, outcome.value));
      } else if (!outcome.kind.empty()) {
        Print(fmt::format("{} {}", outcome.kind, outcome.value));
      }
    } catch (...) {
      auto error = std::current_exception();
      auto* known = ErrorAs<Error>(error);
      // A numbered failure gives a name that a program can compare, then the message; exceptions
      // other than Error go by the name Exception.
      Print(number.empty() ? "error " + DescribeWithCause(error)
                           : fmt::format("result {} failed {} {}", number, known ? known->Name() : "Exception",
                                         MessageOf(error)));
    }
  });
}

Task<Outcome> Program::CarryOut(std::string order, std::string rest, bool isNumbered) {
  if (order == "send") co_return co_await Send(rest);
  if (order == "ask") co_return co_await Ask(rest);
  if (order == "download") co_return co_await Download(rest);
  if (order == "state") co_return Outcome{"state", std::string(NameOf(TheSession().State()))};
  if (order == "disconnect") {
    TheSession().Disconnect();
  } else if (order == "logout") {
    TheSession().Logout();
  } else if (order == "quit") {
    // Run looks at this between two rounds, so lines that were read together with this one are
    // still obeyed.
    _quits = true;
  } else {
    co_return co_await SignIn(order, rest, isNumbered);
  }
  co_return Outcome();
}

// Done when there is a session, for those who number their orders; the others hear of its life.
Task<Outcome> Program::SignIn(std::string order, std::string line, bool isNumbered) {
  std::string_view rest = line;
  // The second part is the whole remainder, so a password may have spaces: "ada my word" gives
  // "ada" and "my word".
  std::string first(TakeWord(rest)), second(rest);
  LoginCredentials credentials;
  if (order == "token") {
    credentials = LoginCredentials::Session(first, second);
  } else if (order == "phone") {
    credentials = LoginCredentials::Phone(first, second);
  } else if (order == "device") {
    credentials.LoginType = LoginCredentials::AnyLoginType::LoginDeviceId;
    credentials.UserId = first;
    // Without a second part the device id in the settings is used, or an empty string if there is
    // none.
    credentials.AccessToken = second.empty() ? Settings::DeviceId.Get().value_or("") : second;
  } else if (order == "sign-in") {
    credentials.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
    credentials.Username = first;
    credentials.Password = second;
  } else if (order != "reconnect") {
    throw Error("there is no such order");
  }
  order == "reconnect" ? TheSession().Reconnect() : TheSession().Connect(std::move(credentials));
  // If the session is connected by now, the signals below may have been sent already, and waiting
  // for them could last for ever.
  if (!isNumbered || TheSession().State() == SessionState::Connected) co_return Outcome();
  TaskSource<> outcome;
  auto begun = Signal::AddListener<Signals::SessionBegin>([=](auto&) mutable { outcome.Finish(); });
  auto restored = Signal::AddListener<Signals::SessionConnectionRestored>([=](auto&) mutable { outcome.Finish(); });
  auto ended = Signal::AddListener<Signals::SessionEnd>([=](auto& signal) mutable {
    // An end marked like this doesn't fail the order, which waits on.
    if (!signal.IsFailedAutoRestore) outcome.Fail(signal.Exception);
  });
  co_await outcome.GetTask();
  co_return Outcome{{}, TheSession().UserId()};
}

// send user GetUserProfileRequest {"username": "ada"}
Task<Outcome> Program::Send(std::string_view rest) {
  auto name = TakeWord(rest);
  std::string type(TakeWord(rest)), json(rest.empty() ? "{}" : rest);
  auto service = std::ranges::find(Services, name, &Service::name);
  if (service == std::end(Services)) throw Error("there is no such service");
  auto space = std::string(service->space) + ".";
  auto* request = _schema.Find(space + "AnyClientContent", type);
  if (!request) throw Error("that service has no such request");
  // flatbuffers reads a union in JSON from two fields, the member's name in content_type and its
  // table in content. Doubled braces stand for single ones in fmt.
  auto content =
      _schema.Write(space + "ClientContent", fmt::format(R"({{"content_type":"{}","content":{}}})", type, json));
  auto message = WriteEnvelope(service->to, content, ObjectId::GenerateNewId().ToString());

  const flatbuffers::EnumVal* answer = nullptr;
  auto from = service->from;
  // The answer's name is derived: FooRequestV2 looks for FooResponseV2, then for FooResponse, then
  // for FooResponse among those of isoroom. A type without Request in its name has no answer to
  // wait for.
  if (auto end = type.rfind("Request"); end != type.npos) {
    auto name = type.substr(0, end) + "Response", version = type.substr(end + std::string_view("Request").size());
    answer = _schema.Find(space + "AnyServerContent", name + version);
    if (!answer) answer = _schema.Find(space + "AnyServerContent", name);  // a few are answered as they were before
    if (!answer) {  // and one by another service
      answer = _schema.Find("fbs.networking.socket.room.iso.AnyServerContent", name);
      from = ServerServiceType::IsoRoom;
    }
  }
  if (!answer) {
    co_await TheSession().SendAsync(std::move(message));
    co_return Outcome();
  }
  auto requestType = Schema::TypeOf(*request);
  ISession::ExpectedAnswer expected{requestType, from, static_cast<uint8_t>(answer->GetAsUInt64())};
  // Takes the id out of _awaited when this order ends, also by an exception; until then
  // PrintMessage leaves the answer to it.
  Connection awaited([this, id = message.Id] { _awaited.erase(id); });
  _awaited.insert(message.Id);
  auto received = co_await TheSession().RequestAsync(message, expected);
  co_return Outcome{"answer " + answer->name, _schema.Read(received.get(), Schema::TypeOf(*answer))};
}

// ask CheckUsernameRequest {"username": "ada"}: over HTTP
Task<Outcome> Program::Ask(std::string_view rest) {
  std::string type(TakeWord(rest)), json(rest.empty() ? "{}" : rest);
  std::string space = "fbs.networking.http.";
  if (!_schema.Find(space + "HTTPRequestContent", type)) throw Error("there is no such request");
  Json request{{"content_type", type}, {"content", ParseJson(json)}, {"version", AppInfo::Current().Version}};
  // Left out without a token, so that requests can go out before a sign-in.
  if (auto token = Settings::LoginSessionToken.Get()) request["session_token"] = *token;
  auto answer = (co_await HttpManager::PostAsync(_schema.Write(space + "HTTPRequest", WriteJson(request))))
                    .UnpackFlatBuffer();
  co_return Outcome{"answer", _schema.Read(answer.get(), space + "HTTPResponse")};
}

// download http://127.0.0.1:8700/content/flag.svg /tmp/flag.svg
Task<Outcome> Program::Download(std::string_view rest) {
  std::string address(TakeWord(rest)), path(TakeWord(rest)), hash(rest);
  if (path.empty()) throw Error("a download needs an address and a path");
  MD5HashProvider hashProvider;
  // Three cases: no third part leaves the provider empty, "-" makes one that knows no hash, and
  // anything else makes one that returns the text.
  if (!hash.empty()) hashProvider = [hash] { return hash == "-" ? std::nullopt : std::optional(hash); };
  co_await Module::Get<IDownloadManager>().DownloadAsync(address, path, hashProvider);
  co_return Outcome{"downloaded", fmt::format("{} {}", Module::Get<IFileManager>().GetFileSize(path), path)};
}

void Program::PrintMessage(const ReceivedMessage& message) {
  if (_awaited.contains(message.Id) || !message.Content) return;  // answers are printed where they are awaited
  auto service = std::ranges::find(Services, message.Type, &Service::from);
  if (service == std::end(Services)) return;
  // A name that the schema lacks has no table to show it by, and the message is skipped.
  auto* member = _schema.Find(std::string(service->space) + ".AnyServerContent", std::string(message.Name));
  if (member) Print(fmt::format("message {} {} {}", service->name, message.Name,
                                _schema.Read(message.Content.get(), Schema::TypeOf(*member))));
}

}  // namespace

}  // namespace Vaziza

// Errors of a single order don't come here, as Obey prints them; what does, such as a schema that
// can't be parsed, ends the program with 1.
int main(int count, char** arguments) {
  try {
    auto options = Vaziza::Arguments(count, arguments).Values({"--environments", "--environment", "--data"});
    // Has to precede Program, whose constructor opens the settings in the persistent folder.
    if (options.contains("--data")) {
      auto& folders = Vaziza::Engine::Folders::Current();
      folders.persistent = std::filesystem::absolute(options["--data"]);
      folders.cache = folders.persistent / "cache";
    }
    Vaziza::Program(std::move(options)).Run();
    return 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "vaziza-session: {}\n", error.what());
    return 1;
  }
}
