/*
 * Checks how long requested performance levels last, which frame rates follow from level, quality
 * setting and display, and what the manager tells about memory and frame times. Tests load the
 * manager themselves, because the display's refresh rate has to be set before that. Frames are
 * stepped by hand, so a level's duration can be counted exactly. The test of picture sizes calls
 * the settings directly and loads nothing.
 */
#include "core/Async.h"
#include "core/Log.h"
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "device/PerformanceManager.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

using enum PerformanceLevel;

class Performance : public testing::Test {
 protected:
  // Also runs after a test that never loaded or has already unloaded. IsLoaded is false then, so
  // the wait in Unload has nothing to wait for.
  ~Performance() override { Unload(); }
  void Load(float refreshRate = 60) {
    PerformanceManager::DisplayRefreshRate = refreshRate;
    Async::Run([this](Ref<AsyncContext> context) { return modules.LoadModulesAsync(context); });
    frames.RunUntil([&] { return modules.IsLoaded(); });
    frames.Run(10);  // what nobody ever asked for counts as asked for in frame 0
  }
  void Unload() {
    Async::Run([this] { return modules.UnloadModulesAsync(); });
    frames.RunUntil([&] { return !modules.IsLoaded(); });
  }
  PerformanceManager& Manager() { return *PerformanceManager::Instance(); }
  // Runs one frame before it starts to count, so a level that lasts ten frames gives 9. It returns
  // in the first frame with another level, and would not return at all if the level were held by a
  // PerformanceRequirement.
  int CountFrames(PerformanceLevel level) {
    int count = 0;
    for (frames.Run(); Manager().CurrentLevel() == level; frames.Run()) ++count;
    return count;
  }

  AsyncFrames frames;
  TemporaryFolder folder;
  SettingsStore settings{folder.path};

 private:
  // Built step by step because an initializer list copies its elements and a unique_ptr cannot be
  // copied.
  static std::vector<std::unique_ptr<Module>> Modules() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<PerformanceManager>());
    return all;
  }

 public:
  ModuleLoader modules{{}, Modules()};
};

}  // namespace

TEST_F(Performance, LevelsLastAsLongAsSomebodyWantsThem) {
  Load();
  EXPECT_EQ(Manager().CurrentLevel(), LowPower);
  Manager().SetRequirement(Interaction);
  EXPECT_EQ(CountFrames(Interaction), 9);  // and the one that has passed

  // Holds its level until it is disposed of, unlike SetRequirement, which lapses. When the higher
  // Interaction runs out, the level therefore falls back to Animation and not to LowPower.
  PerformanceRequirement requirement(Animation);
  Manager().SetRequirement(Interaction);
  EXPECT_EQ(CountFrames(Interaction), 9);
  EXPECT_EQ(Manager().CurrentLevel(), Animation);
  // The claim moves along with the object, so Animation must last through twenty frames. Disposing
  // twice must give it up just once.
  auto moved = std::move(requirement);
  frames.Run(20);
  EXPECT_EQ(Manager().CurrentLevel(), Animation);
  moved.Dispose();
  moved.Dispose();
  frames.Run();
  EXPECT_EQ(Manager().CurrentLevel(), LowPower);
  EXPECT_THROW(Manager().SetRequirement(LowPower), Error);

  // Without the battery saver the idle level is Interaction. The flag is static, so it is set back
  // for what follows.
  PerformanceManager::IsBatterySaverEnabled = false;
  frames.Run();
  EXPECT_EQ(Manager().CurrentLevel(), Interaction);
  PerformanceManager::IsBatterySaverEnabled = true;

  PerformanceRequirement lasting(Animation);
  Unload();
  Load();
  EXPECT_EQ(Manager().CurrentLevel(), Animation) << "who holds one may outlive a restart";
  lasting.Dispose();
  frames.Run();
  EXPECT_EQ(Manager().CurrentLevel(), LowPower);
}

TEST_F(Performance, RatesFollowSettingAndDisplay) {
  struct Case {
    float display;
    int refreshRate;
    GraphicsQuality quality;
    UpdateRates idle, busy;
  };
  // A display of 144 is capped at 120, and 0, an unknown rate, counts as 120 too. The second
  // number of a rate is the render interval: {30, 2} runs 30 frames a second and draws every other
  // one, so the ten frames below give 10 / 2 = 5 pictures.
  for (auto& [display, refreshRate, quality, idle, busy] :
       {Case{60, 60, GraphicsQuality::Quality, {30, 1}, {60, 1}},
        Case{60, 60, GraphicsQuality::Default, {30, 2}, {48, 1}},
        Case{144, 120, GraphicsQuality::Quality, {30, 1}, {120, 1}},
        Case{90, 90, GraphicsQuality::Default, {30, 1}, {48, 1}},
        Case{0, 120, GraphicsQuality::Performance, {15, 1}, {30, 1}}}) {
    Load(display);
    Settings::GraphicsQuality.Set(quality);
    frames.Run();
    EXPECT_EQ(Manager().RefreshRate(), refreshRate);
    EXPECT_EQ(Manager().TargetFrameRate(), idle.TargetFrameRate);
    EXPECT_EQ(PerformanceSettings::GetUpdateRates(quality, LowPower, refreshRate), idle);
    EXPECT_EQ(PerformanceSettings::GetUpdateRates(quality, Interaction, refreshRate), busy);
    EXPECT_EQ(Engine::RenderPipeline::Current.samples, quality == GraphicsQuality::Quality ? 4 : 1);
    int drawn = frames.loop.Time().renderedFrames;
    frames.Run(10);
    EXPECT_EQ(frames.loop.Time().renderedFrames - drawn, 10 / idle.RenderInterval);
    Unload();
  }
}

TEST_F(Performance, DevicesWithLittleMemoryGetSmallPictures) {
  constexpr uint64_t MB = 1 << 20;
  for (auto [memory, near, background] :
       {std::tuple(1945 * MB, ImageQuality::Low, ImageQuality::Standard),
        {1946 * MB, ImageQuality::Ultra, ImageQuality::Standard},
        {3584 * MB, ImageQuality::Ultra, ImageQuality::High}}) {
    PerformanceSettings::Load(memory, ImageQuality::Ultra);
    EXPECT_EQ(PerformanceSettings::AvatarWorldHighRenderQuality, near);
    EXPECT_EQ(PerformanceSettings::ProfileBackgroundRenderQuality, background);
  }
}

TEST_F(Performance, LowMemoryIsToldEachTimeAndLoggedRarely) {
  Load();
  int signals = 0, lines = 0;
  auto listening = Signal::AddListener<Signals::LowMemoryWarning>([&](auto&) { ++signals; });
  auto log = Log::ListenToLines([&](LogLevel, std::string_view line) { lines += line.contains("OnLowMemory"); });
  // The calls fall at 0, 30, 230 and 310 seconds. Each one sends the signal, but just two write a
  // line. No frame is run, so the limit on logging goes by the clock.
  for (double seconds : {0, 30, 200, 80}) {
    frames.clock.Advance(seconds);
    Manager().OnLowMemory();
  }
  EXPECT_EQ(signals, 4);
  EXPECT_EQ(lines, 2);
}

TEST_F(Performance, TrackersMeasure) {
  Load();
  PerformanceTracker tracker;
  frames.Run(200, 1 / 50.0);
  EXPECT_EQ(tracker.MaxFrameRate(), Manager().CurrentFrameRate());
  EXPECT_NEAR(tracker.MaxFrameRate(), 50, 1);
  tracker.Reset();
  frames.Run(1, 1 / 50.0);
  EXPECT_EQ(tracker.MinFrameRate(), tracker.MaxFrameRate());

  Manager().SetRequirement(Interaction);
  // The 3 seconds split into nine frames of Interaction, 0.9 seconds, and 21 of LowPower, 2.1
  // seconds. Asking for Interaction again ends the LowPower stretch before the times are read.
  frames.Run(30, 0.1);
  Manager().SetRequirement(Interaction);
  frames.Run(1, 0.1);
  auto& times = tracker.GetPerformanceLevelActiveTimes();
  EXPECT_NEAR(times.at(Interaction), 0.9, 0.01);
  EXPECT_NEAR(times.at(LowPower), 2.1, 0.01);
}

}  // namespace Vaziza
