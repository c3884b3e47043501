#pragma once

namespace Vaziza::Engine {

// Films that somebody pays for, and that reward whoever watches them to the end. As it stands here there are none. For
// the main thread; events come with a frame of their own, never from within a call.
struct RewardedVideoPlugin {
  static constexpr int NoFilm = 204, NotReady = -24, AlreadyShowing = -23, LoadFailed = -5001, DisplayFailed = -4205;

  virtual ~RewardedVideoPlugin() = default;
  virtual void Start(const std::string& /*userId*/) {}  // ends in Initialized, where there are films
  virtual bool IsReady() const { return false; }        // one is loaded
  virtual void Load() {}                                // ends in Loaded, or Failed
  virtual void Show(const std::string& /*placement*/, const std::string& /*customData*/) {}  // in Hidden, or Failed

  Event<> Initialized, Loaded, Hidden;
  Event<double> Rewarded;  // before it is hidden; what it brings, in US dollars
  Event<int> Failed;       // one of the numbers above, or another one
};

}  // namespace Vaziza::Engine
