#pragma once
#include "base/Event.h"

namespace Vaziza {

// The bus between parts of the program that do not know each other. A signal is a small record; its type selects the
// listeners. Finish a change of state before you dispatch it: listeners run before Dispatch returns, and may dispatch
// more. A listener that throws keeps the later ones from being called, unless everybody has to hear it: Announce.
//
//   struct RoomUnloaded { bool SessionEnded; };
//   _listening = Signal::AddListener<RoomUnloaded>([this](const RoomUnloaded& signal) { ... });
//   Signal::Dispatch(RoomUnloaded{.SessionEnded = true});
class Signal {
 public:
  template <class S>
  static Connection AddListener(std::function<void(const S&)> listener) {
    if constexpr (requires { S::OnListen(); }) S::OnListen();  // a signal may have to be fetched first
    return All<S>().Add(std::move(listener));
  }
  template <class S>
  static bool HasListeners() {
    return All<S>().HasListeners();
  }
  template <class S>
  static void Dispatch(const S& signal) {
    All<S>().Send(signal);
  }
  template <class S>
  static void Announce(const S& signal) {  // what a listener throws is reported
    All<S>().SendToAll(signal);
  }

 private:
  template <class S>
  static Event<const S&>& All() {
    static auto* event = new Event<const S&>;  // connections are closed while the program ends
    return *event;
  }
};

}  // namespace Vaziza
