/*
 * Runs modules through loading, injection and unloading, and checks the signals, log and exception
 * handlers around them. The fake modules append to s_calls, so one string shows which steps ran
 * and in what order. Loading is asynchronous: a test starts it with Async::Run and then turns
 * frames until the state it waits for is there. The connections returned by the listener and
 * handler calls are kept in locals, declared after whatever their callbacks write to, so they go
 * first.
 */
#include "core/Log.h"
#include "core/ModuleLoader.h"
#include "core/UncaughtExceptions.h"
#include "engine/EngineLog.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

namespace {

// Shared by all tests here, so a test that compares it has to clear it first.
std::string s_calls;

struct IGreeter {
  virtual std::string Greet() = 0;
};
struct IOther {
  virtual int Number() = 0;
};

// Offers two interfaces, so a lookup through either must reach the same module. Its load spans
// several frames because of the delay, which shows whether later modules wait for it and lets a
// test unload in the middle.
class Greeter : public ModuleOf<Greeter, IGreeter, IOther> {
 public:
  Task<> LoadAsync(Ref<AsyncContext>) override {
    s_calls += "+greeter";
    co_await Async::Delay(50);
  }
  void Unload() override { s_calls += "-greeter"; }
  std::string Greet() override { return "hello"; }
  int Number() override { return 7; }
};

// Calls the injected greeter during its own load, which works only if injection comes before
// LoadAsync and the greeter's module is already there.
class User : public ModuleOf<User> {
 public:
  Task<> LoadAsync(Ref<AsyncContext>) override {
    s_calls += "+user:" + _greeter->Greet();
    if (fails) throw Error("no user");
    co_return;
  }
  void Unload() override { s_calls += "-user"; }
  // Set by a test between building the loader and loading, to make LoadAsync throw.
  bool fails = false;

 private:
  INJECT(IGreeter, _greeter);
  // Cannot be filled, as no User is loaded yet while this one gets its fields. The loader reports
  // that and still goes on to LoadAsync; the optional field below stays silent.
  INJECT(User, _missing);
  INJECT_OPTIONAL(ModuleLoader, _optional);
};

// Lets ModuleClass::Make find the class by its name, as MakeLoader does.
MODULE_CLASS(User)

std::unique_ptr<ModuleLoader> MakeLoader(std::unique_ptr<Module> last = nullptr) {
  // The greeter sits in a nested loader, whose modules load before the outer loader's own. The
  // null entries, one fixed and one from the default argument, must be skipped.
  std::vector<std::unique_ptr<Module>> below, own;
  below.push_back(std::make_unique<Greeter>());
  std::vector<std::unique_ptr<ModuleLoader>> loaders;
  loaders.push_back(std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(below)));
  own.push_back(nullptr);
  own.push_back(ModuleClass::Make("User"));
  own.push_back(std::move(last));
  return std::make_unique<ModuleLoader>(std::move(loaders), std::move(own));
}

}  // namespace

TEST(ModuleLoader, LoadsInOrderInjectsAndUnloadsInReverse) {
  AsyncFrames frames;
  s_calls.clear();
  std::vector<std::string> errors;
  auto listening = Engine::ListenToLog([&](Engine::LogKind, std::string_view text) { errors.emplace_back(text); });
  auto loader = MakeLoader();
  // Found by its class before anything is loaded: the loader knows its modules from construction
  // on, unlike the static Module lookups.
  loader->TryGetModule<User>()->fails = true;
  auto load = Async::Run([&](Ref<AsyncContext> context) { return loader->LoadModulesAsync(context); });
  frames.RunUntil([&] { return load->IsCompleted(); });
  EXPECT_EQ(s_calls, "+greeter+user:hello");
  // The failed injection comes first, then the exception from LoadAsync. Neither stops the load
  // from completing, and User counts as loaded in spite of both.
  EXPECT_EQ(errors, (std::vector<std::string>{
                        "No module of type 'User' found to inject into field 'User._missing'", "Error: no user"}));
  EXPECT_EQ(Module::Get<IOther>().Number(), 7);
  // The static lookup goes by the listed interfaces, so the class Greeter itself isn't found
  // although it is loaded.
  EXPECT_EQ(Module::TryGet<Greeter>(), nullptr);
  EXPECT_TRUE(User::IsLoaded());

  Async::Run([&] { return loader->UnloadModulesAsync(); });
  frames.Run(3);
  EXPECT_EQ(s_calls, "+greeter+user:hello-user-greeter");
  EXPECT_FALSE(User::IsLoaded());
  // Unloading doesn't withdraw the module from lookup; only destroying the loader does, after
  // which Get throws.
  EXPECT_EQ(Module::Get<IOther>().Number(), 7);
  loader.reset();
  EXPECT_THROW(Module::Get<IOther>(), Error);
}

TEST(ModuleLoader, AnUnloadEndsALoadThatStillRuns) {
  AsyncFrames frames;
  s_calls.clear();
  auto loader = MakeLoader();
  auto load = Async::Run([&](Ref<AsyncContext> context) { return loader->LoadModulesAsync(context); });
  // Stops as soon as the greeter has begun its load, while it still waits in its delay.
  frames.RunUntil([&] { return !s_calls.empty(); });
  auto unload = Async::Run([&] { return loader->UnloadModulesAsync(); });
  frames.RunUntil([&] { return load->IsCompleted() && unload->IsCompleted(); });
  // The greeter is unloaded although its load never finished, and User, whose turn had not come,
  // is neither loaded nor unloaded.
  EXPECT_EQ(s_calls, "+greeter-greeter");
  EXPECT_FALSE(loader->IsLoaded());
}

TEST(ModuleLoader, ADuplicateLeavesTheFirstModuleItsPlace) {
  AsyncFrames frames;
  // The second greeter goes last into the outer loader, so it comes after the nested one offering
  // the same interfaces.
  auto loader = MakeLoader(std::make_unique<Greeter>());
  auto& first = *loader->TryGetModule<Greeter>();
  Async::Run([&](Ref<AsyncContext> context) { return loader->LoadModulesAsync(context); });
  frames.RunUntil([&] { return loader->IsLoaded(); });
  EXPECT_EQ(&Module::Get<IGreeter>(), &first);
}

namespace {

struct Changed {
  int value;
};

}  // namespace

TEST(Signal, KeepsToTheListAtItsStartButCallsNoDeadListener) {
  std::string calls;
  // Declared ahead of the listeners because the first one closes gone and fills added in the
  // middle of a dispatch.
  Connection added, gone;
  auto first = Signal::AddListener<Changed>([&](const Changed& signal) {
    calls += std::to_string(signal.value);
    gone.Close();
    if (!added) added = Signal::AddListener<Changed>([&](const Changed&) { calls += "added"; });
  });
  gone = Signal::AddListener<Changed>([&](const Changed&) { calls += "gone"; });
  auto last = Signal::AddListener<Changed>([&](const Changed&) { calls += "last "; });
  Signal::Dispatch(Changed{1});
  Signal::Dispatch(Changed{2});
  // In round 1 the first listener closes gone before its turn and adds another, which has to wait:
  // "1last ". In round 2 added is set already, so nothing more is added and the new listener comes
  // last: "2last added".
  EXPECT_EQ(calls, "1last 2last added");
}

TEST(Log, GivesListenersEveryLineAndSurvivesThem) {
  std::vector<std::string> lines, written;
  auto engine = Engine::ListenToLog([&](Engine::LogKind, std::string_view text) { written.emplace_back(text); });
  auto listening = Log::ListenToLines([&](LogLevel, std::string_view text) {
    lines.emplace_back(text);
    // Logging from within a listener must not call that listener again, or this would recurse
    // without end; lines therefore holds one entry.
    Log::Info("again");
    throw Error("broken");
  });
  // The level limits what is written, not what listeners get: "quiet 1" reaches lines but not
  // written. The listener's exception is caught and written as an error.
  Log::SetLevel(LogLevel::Warning);
  Log::Info("quiet {}", 1);
  Log::SetLevel(LogLevel::Info);
  EXPECT_EQ(lines, std::vector<std::string>{"quiet 1"});
  EXPECT_EQ(written, std::vector<std::string>{"Error: broken"});
}

namespace {

struct BaseError : Error {
  using Error::Error;
};
struct DerivedError : BaseError {
  using BaseError::BaseError;
};

}  // namespace

TEST(UncaughtExceptions, AsksTheLatestHandlerOfExactlyThatType) {
  std::string asked;
  auto earlier = UncaughtExceptions::AddHandler<DerivedError>([&](auto&) { asked += 'a'; return true; });
  auto later = UncaughtExceptions::AddHandler<DerivedError>([&](auto&) { asked += 'b'; return false; });
  auto base = UncaughtExceptions::AddHandler<BaseError>([&](auto&) { asked += 'c'; return true; });
  // The latest handler answers false, so the one before it is asked: "ba". The BaseError handler
  // isn't, since a base class doesn't match.
  EXPECT_TRUE(UncaughtExceptions::HandleException(std::make_exception_ptr(DerivedError("x"))));
  EXPECT_EQ(asked, "ba");
  EXPECT_FALSE(UncaughtExceptions::HandleException(std::make_exception_ptr(Error("x"))));

  // A handler that throws counts as one that declined, and the remaining ones still get their
  // turn.
  auto failing = UncaughtExceptions::AddHandler<DerivedError>([&](auto&) -> bool { throw Error("no popup"); });
  asked.clear();
  EXPECT_TRUE(UncaughtExceptions::HandleException(std::make_exception_ptr(DerivedError("x"))));
  EXPECT_EQ(asked, "ba");
  failing.Close();

  // Closes a handler that is next in line while the exception is being handled; it must then be
  // passed over, which leaves only "a".
  auto removing = UncaughtExceptions::AddHandler<DerivedError>([&](auto&) { later.Close(); return false; });
  asked.clear();
  EXPECT_TRUE(UncaughtExceptions::HandleException(std::make_exception_ptr(DerivedError("x"))));
  EXPECT_EQ(asked, "a");
}

}  // namespace Vaziza
