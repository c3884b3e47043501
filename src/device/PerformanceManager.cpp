/*
 * Measures the frame rate and decides once a frame how often to draw. Requests come from
 * SetRequirement, from counted holders and from moving tweens; UpdateRequirements turns them into
 * one level, looks up its rates and passes them to the frame loop when they differ from the last
 * ones. ApplySettings brings in the user's choices at load and again after each change signal.
 * Trackers register themselves with the manager, which feeds them the smoothed rate.
 */
#include "device/PerformanceManager.h"

#include "content/IAssetManager.h"
#include "core/CrashManager.h"
#include "core/signals/AppSignals.h"
#include "core/tween/Tween.h"
#include "core/tween/TweenSpeed.h"
#include "engine/DataAsset.h"
#include "engine/FrameLoop.h"
#include "engine/device/Device.h"

namespace Vaziza {

MODULE_CLASS(PerformanceManager)

using Engine::FrameLoop;

void PerformanceManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(_renderScaleLow, _renderScaleMedium, _renderScaleHigh, _renderPipelineDefault, _renderPipelineLow,
         _avatarWorldHighRenderQuality);
}

// Uses the image quality that ReadFields may have replaced, so the fields have to be read before.
Task<> PerformanceManager::LoadAsync(Ref<AsyncContext>) {
  PerformanceSettings::Load(Engine::MemoryFacts::Read().total, _avatarWorldHighRenderQuality);
  _lastRequirementFrame = {};
  // The priority of a tween is its level as a number, as Requirement() sets it. Zero asks for
  // nothing, and numbers above Interaction count as Interaction.
  WhileLoaded(Tween::Frame.Add([this](int priority) {
    if (priority > 0) SetRequirement(std::min(PerformanceLevel(priority), PerformanceLevel::Interaction));
  }));
  WhileLoaded(FrameLoop::Current().Add(Engine::Phase::Routines, "Performance", [this] {
    MeasureFrameRate(FrameLoop::Current().Time().realDelta);
    UpdateRequirements();
  }));
  ApplySettings();
  ListenWhileLoaded<Signals::PerformanceSettingChanged>([this](auto&) { ApplySettings(); });
  co_return;
}

void PerformanceManager::Unload() {
  if (!_trackers.empty()) {
    Log::Warning("PerformanceManager.Unload: {} performance trackers leaked", _trackers.size());
  }
  _trackers.clear();
  // Zero rates match no entry of the tables, so the first frame after another load sets the draw
  // interval anew.
  _updateRates = {};
  FrameLoop::Current().DrawEvery(1);
}

void PerformanceManager::SetRequirement(PerformanceLevel level) {
  if (level == PerformanceLevel::LowPower) throw Error("Cannot set the requirement to low power");
  // A request in frame 100 holds through frame 109, as 109 - 100 is still below the threshold of
  // ten. Whoever needs longer asks again or holds a PerformanceRequirement.
  _lastRequirementFrame[Index(level)] = FrameLoop::Current().Time().frame;
}

bool PerformanceManager::CheckPerformanceLevel(PerformanceLevel level) const {
  return s_requirementCount[Index(level)] > 0 ||
         FrameLoop::Current().Time().frame - _lastRequirementFrame[Index(level)] < RequirementFrameThreshold;
}

void PerformanceManager::MeasureFrameRate(float seconds) {
  // A frame without duration has no rate, and the division below needs a positive number.
  if (seconds <= 0) return;
  int& oldest = _frameRateHistory[_frameRateIndex];
  int frameRate = Saturate<int16_t>(1 / double(seconds));
  // Keeps the sum of the ring without adding up 120 entries: if 60 replaces an old 30, the total
  // grows by 30. Entries not yet filled count as zero, so after 30 frames at 60 the average is
  // only 15.
  _frameRateTotal += frameRate - std::exchange(oldest, frameRate);
  _frameRateIndex = (_frameRateIndex + 1) % FrameRateHistorySize;
  _currentFrameRate = std::clamp(_frameRateTotal / FrameRateHistorySize, 0, MaxRefreshRate);
  for (auto* tracker : _trackers) tracker->AddFrame(_currentFrameRate);
}

void PerformanceManager::UpdateRequirements() {
  using enum PerformanceLevel;
  _refreshRate = static_cast<int>(DisplayRefreshRate);  // the window may have moved to another display
  // Zero, for a system that doesn't tell, becomes 120 and so selects the rates for fast displays.
  if (_refreshRate < 1 || _refreshRate > MaxRefreshRate) _refreshRate = MaxRefreshRate;
  // The most demanding level wins, so Interaction is asked for first. Without the battery saver
  // nothing else is looked at.
  _currentLevel = !IsBatterySaverEnabled || CheckPerformanceLevel(Interaction) ? Interaction
                  : CheckPerformanceLevel(Animation)                           ? Animation
                                                                               : LowPower;
  auto rates = PerformanceSettings::GetUpdateRates(_quality, _currentLevel, _refreshRate);
  if (rates == _updateRates) return;
  _updateRates = rates;
  for (auto* tracker : _trackers) tracker->PerformanceLevelUpdated(_currentLevel);
  FrameLoop::Current().DrawEvery(rates.RenderInterval);
}

void PerformanceManager::ApplySettings() {
  _quality = Settings::GraphicsQuality.Get();
  auto scale = Settings::RenderScale.Get();
  // Only the Quality setting gets the default pipeline; Default and Performance share the low one.
  Engine::RenderPipeline::Current =
      _quality == GraphicsQuality::Quality ? _renderPipelineDefault : _renderPipelineLow;
  _renderScale = scale == Vaziza::RenderScale::Low      ? _renderScaleLow
                 : scale == Vaziza::RenderScale::Medium ? _renderScaleMedium
                                                        : _renderScaleHigh;
  constexpr float longer[] = {0.5f, 1, 2, 5, 10};  // by AnimationScale
  // The setting is an index, not a factor: 3 stands for five times longer and gives a speed of
  // 0.2, 0 gives 2. The clamp keeps a stored number outside the list from reading past the array.
  SetTweenSpeed(1 / longer[size_t(std::clamp(Settings::AnimationScale.Get(), 0, 4))]);
  CrashManager::SetMetaData("quality_setting", NameOf(_quality));
  CrashManager::SetMetaData("render_scale", NameOf(scale));
}

void PerformanceManager::OnLowMemory() {
  auto* assets = Module::TryGet<IAssetManager>();
  double now = Clock::Current().Seconds();
  // Warnings may come in quick succession, so the log is written at most every five minutes and
  // the cache emptied at most once a minute, while the signal goes out each time. Logging comes
  // first, so that the summary still shows the full cache.
  if (!_recentErrorLog || now - *_recentErrorLog >= 5 * 60) {
    Log::Warning("PerformanceManager.OnLowMemory: assets=({})\nmemory=({})\nperformance=({})",
                 assets ? assets->DumpMemorySummary() : "n/a", MemoryDumper ? MemoryDumper() : "n/a",
                 PerformanceSettings::DumpSummary());
    _recentErrorLog = now;
  }
  if (!_recentCacheDisposal || now - *_recentCacheDisposal >= 60) {
    if (assets) assets->DisposeCache();
    _recentCacheDisposal = now;
  }
  Signal::Dispatch(Signals::LowMemoryWarning());
}

PerformanceTracker::PerformanceTracker() {
  // Without a manager the tracker isn't registered and receives no frames. The manager keeps a
  // bare pointer, which the destructor has to take out again.
  if (auto* manager = PerformanceManager::Instance()) manager->_trackers.push_back(this);
}
PerformanceTracker::~PerformanceTracker() {
  if (auto* manager = PerformanceManager::Instance()) std::erase(manager->_trackers, this);
}

void PerformanceTracker::AddFrame(int frameRate) {
  _totalFrameRate += frameRate;
  ++_totalFrames;
  // Zero stands for "no frame yet", so it is replaced rather than kept as the minimum.
  _minFrameRate = _minFrameRate == 0 ? frameRate : std::min(_minFrameRate, frameRate);
  _maxFrameRate = std::max(_maxFrameRate, frameRate);
  auto& frames = _frames[_currentLevel];
  frames.total += frameRate;
  ++frames.count;
}

void PerformanceTracker::PerformanceLevelUpdated(PerformanceLevel level) {
  if (level == _currentLevel) return;
  double now = Clock::Current().Seconds();
  // Time is credited when a level ends: Interaction from second 10 to second 14 adds 4. The first
  // change only starts the clock, and the level now running isn't in the times yet.
  if (_levelStart) _activeTimes[_currentLevel] += now - *_levelStart;
  _currentLevel = level;
  _levelStart = now;
}

std::map<PerformanceLevel, float> PerformanceTracker::GetAverageFPSForPerformanceLevels() const {
  std::map<PerformanceLevel, float> averages;
  // An entry exists only once AddFrame has counted a frame in it, so the count is never zero.
  for (auto& [level, frames] : _frames) averages[level] = float(frames.total) / float(frames.count);
  return averages;
}

void PerformanceTracker::Reset() {
  _minFrameRate = _maxFrameRate = _totalFrameRate = _totalFrames = 0;
  _frames.clear();
  _activeTimes.clear();
  _levelStart.reset();
}

}  // namespace Vaziza
