/*
 * Runs the real analytics manager with two providers, one that writes down event names and one
 * that throws. The tests check that a failing provider disturbs neither the other one nor the
 * caller, that the mask decides who hears an event, and that links resolved by a provider go out
 * as signals and, if they can be routed, as commands.
 */
#include "analytics/AnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "commands/AppCommand.h"
#include "device/SettingsStore.h"
#include "net/RemoteEnvironment.h"
#include "support/LoadedModules.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

struct AttentiveService : AnalyticsProvider {
  AttentiveService() { current = this; }
  AnalyticsProviderMask ProviderFlag() const override { return AnalyticsProviderMask::Attribution; }
  void Load() override {}
  void StartSession(const User&) override {}
  void Logout() override {}
  void LogEvent(const AnalyticsEvent& event) override { heard.push_back(event.AttributionName); }
  std::vector<std::string> heard;
  // The tests never make a provider themselves, so the constructor leaves the newest one here for
  // them. Nothing resets it when that one dies.
  static inline AttentiveService* current = nullptr;
};
DATA_CLASS(AttentiveService)

struct BrokenService final : AnalyticsProvider {
  AnalyticsProviderMask ProviderFlag() const override { return AnalyticsProviderMask::All; }
  void Load() override { throw Error("no key"); }
  void StartSession(const User&) override {}
  void Logout() override {}
  void LogEvent(const AnalyticsEvent&) override { throw Error("no network"); }
};
DATA_CLASS(BrokenService)

struct Commands final : ModuleOf<Commands, IAppCommandScheduler> {
  void Schedule(AppCommand command) override { given.push_back(std::string(command.Name())); }
  bool IsInitialized() const override { return true; }
  Ref<UI::UIView> Execute(const AppCommand&) override { return nullptr; }
  std::vector<std::string> given;
};

struct Services : testing::Test {
  ~Services() override { RemoteEnvironment::Current = nullptr; }

  AsyncFrames frames;
  TemporaryFolder folder;
  SettingsStore settings{folder.path};
  // As a member it is set up in declaration order: the environment is chosen before modules is
  // built.
  const bool isChosen = (RemoteEnvironment::Current =
                             RemoteEnvironment::Load("assets/../tests/analytics/assets/environments.json").front()) != nullptr;
  LoadedModules<Commands, AnalyticsManager> modules{frames};
};

}  // namespace

TEST_F(Services, DisturbNeitherEachOtherNorWhoeverTellsThem) {
  auto& heard = AttentiveService::current->heard;
  heard.clear();
  Analytics::Log(Analytics::CreatedUser());
  Analytics::Log(Analytics::RegistrationFinishedRegistration{});  // not for this one
  Analytics::Log(Analytics::RegistrationFinishedRegistration{}, AnalyticsProviderMask::Attribution);
  EXPECT_EQ(heard, (std::vector<std::string>{"CreatedUser", "Registration_FinishedRegistration"}));
  // BrokenService throws from Load as well as from LogEvent. The errors gather in frames instead
  // of leaving Log, and the lower bound leaves open how many there are.
  EXPECT_GE(frames.TakeErrors().size(), 3);
}

TEST_F(Services, SayWhereTheirLinksLead) {
  std::vector<std::string> told;
  const auto listening = Signal::AddListener<Analytics::AttributionDeeplinkResolved>(
      [&](auto& link) { told.push_back(link.DeeplinkUrl); });
  auto& links = AttentiveService::current->OnLinkResolved;
  links.Send({"vaziza://post?id=1", std::nullopt});
  links.Send({"vaziza://post?id=2", "campaign"});
  links.Send({"https://elsewhere.example/", ""});
  EXPECT_EQ(told.size(), 3);
  // Listeners hear of all three, but just the first gives a command: neither the link with a
  // campaign nor the web address is routed.
  EXPECT_EQ(Commands::Instance()->given, std::vector<std::string>{"RouteToPost"});
  frames.TakeErrors();
}

}  // namespace Vaziza
