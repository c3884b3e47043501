#pragma once
#include "device/PerformanceSettings.h"
#include "engine/graphics/RenderPipeline.h"

namespace Vaziza {

class PerformanceTracker;

// Chooses in every frame how many frames a second the client needs. Most of the time few will do: more only while
// somebody asks for them, since the user touches the screen or something moves.
//
//   PerformanceManager::Instance()->SetRequirement(PerformanceLevel::Interaction);  // for the next ten frames
//   PerformanceRequirement _requirement{PerformanceLevel::Animation};               // for as long as it lives
//   Requirement(TweenOpacity(...), PerformanceLevel::Animation).Play();             // while the tween moves
class PerformanceManager final : public ModuleOf<PerformanceManager, IPerformanceManager> {
 public:
  static constexpr int RequirementFrameThreshold = 10, MaxRefreshRate = 120, FrameRateHistorySize = 120;

  static inline bool IsBatterySaverEnabled = true;      // otherwise every frame counts, as while the program starts
  static inline float DisplayRefreshRate = 0;           // 0: the system doesn't tell
  static inline std::function<std::string()> MemoryDumper;  // for the log

  void SetRequirement(PerformanceLevel level) override;
  static void AddRequirement(PerformanceLevel level) { ++s_requirementCount[Index(level)]; }
  static void RemoveRequirement(PerformanceLevel level) { --s_requirementCount[Index(level)]; }
  bool CheckPerformanceLevel(PerformanceLevel level) const;
  void OnLowMemory();  // the system is short of it

  PerformanceLevel CurrentLevel() const { return _currentLevel; }
  int RefreshRate() const { return _refreshRate; }                     // of the display: 1 to 120
  int TargetFrameRate() const { return _updateRates.TargetFrameRate; }  // 0 before the first frame
  int CurrentFrameRate() const { return _currentFrameRate; }            // average of the last two seconds or so

  float RenderScale() const override { return _renderScale; }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  friend class PerformanceTracker;
  static constexpr size_t LevelCount = NamesOf(PerformanceLevel()).size();
  static size_t Index(PerformanceLevel level) { return static_cast<size_t>(level); }
  void UpdateRequirements();
  void MeasureFrameRate(float seconds);
  void ApplySettings();

  float _renderScaleLow = 0.25f, _renderScaleMedium = 0.5f, _renderScaleHigh = 1;
  Engine::RenderPipeline _renderPipelineDefault{.samples = 4}, _renderPipelineLow;  // the first: for quality
  ImageQuality _avatarWorldHighRenderQuality = ImageQuality::Standard;

  std::array<int, FrameRateHistorySize> _frameRateHistory{};
  int _frameRateIndex = 0, _frameRateTotal = 0, _currentFrameRate = 0;
  static inline std::array<int, LevelCount> s_requirementCount{};  // who holds one may outlive a restart
  std::array<int, LevelCount> _lastRequirementFrame{};
  PerformanceLevel _currentLevel = PerformanceLevel::LowPower;
  UpdateRates _updateRates;
  int _refreshRate = MaxRefreshRate;
  GraphicsQuality _quality = GraphicsQuality::Default;
  float _renderScale = 1;
  std::vector<PerformanceTracker*> _trackers;
  std::optional<double> _recentCacheDisposal, _recentErrorLog;  // seconds of the clock
};

// Holds a level for as long as it lives.
class [[nodiscard]] PerformanceRequirement {
 public:
  PerformanceRequirement() = default;  // none
  explicit PerformanceRequirement(PerformanceLevel level) : _level(level) { PerformanceManager::AddRequirement(level); }
  PerformanceRequirement(PerformanceRequirement&& other) noexcept : _level(std::exchange(other._level, std::nullopt)) {}
  PerformanceRequirement& operator=(PerformanceRequirement&& other) noexcept {
    std::swap(_level, other._level);
    return *this;
  }
  ~PerformanceRequirement() { Dispose(); }
  void Dispose() {
    if (auto level = std::exchange(_level, std::nullopt)) PerformanceManager::RemoveRequirement(*level);
  }

 private:
  std::optional<PerformanceLevel> _level;
};

// A tween that is worth a level while it moves.
template <class T>
T Requirement(T tween, PerformanceLevel level) {
  return tween.Priority(static_cast<int>(level));
}

// Collects how many frames there were, in all and at each level, for reports. The manager has to be loaded.
class PerformanceTracker {
 public:
  PerformanceTracker();
  ~PerformanceTracker();
  PerformanceTracker(const PerformanceTracker&) = delete;

  int MinFrameRate() const { return _minFrameRate; }  // these three are 0 before the first frame
  int MaxFrameRate() const { return _maxFrameRate; }
  int AvgFrameRate() const { return _totalFrames ? int(_totalFrameRate / _totalFrames) : 0; }
  std::map<PerformanceLevel, float> GetAverageFPSForPerformanceLevels() const;
  const std::map<PerformanceLevel, double>& GetPerformanceLevelActiveTimes() const { return _activeTimes; }  // seconds
  void Reset();

 private:
  friend class PerformanceManager;
  void AddFrame(int frameRate);
  void PerformanceLevelUpdated(PerformanceLevel level);

  struct Frames {
    int64_t total = 0, count = 0;
  };
  int _minFrameRate = 0, _maxFrameRate = 0;
  int64_t _totalFrameRate = 0, _totalFrames = 0;
  std::map<PerformanceLevel, Frames> _frames;
  std::map<PerformanceLevel, double> _activeTimes;
  PerformanceLevel _currentLevel = PerformanceLevel::LowPower;
  std::optional<double> _levelStart;
};

}  // namespace Vaziza
