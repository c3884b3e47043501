#pragma once
#include "engine/ui/StyleProperties.h"

// Values that change over time instead of at once.
namespace Vaziza::Engine {

struct StyleGroups {
  Ref<const LayoutStyle> layout;
  Ref<const TextStyle> text;
  Ref<const BoxStyle> box;
  Ref<const TransformStyle> transform;

  template <class G>
  auto& Get(this auto& self) {
    if constexpr (std::same_as<G, LayoutStyle>) return self.layout;
    else if constexpr (std::same_as<G, TextStyle>) return self.text;
    else if constexpr (std::same_as<G, BoxStyle>) return self.box;
    else return self.transform;
  }
};

struct CubicBezier {
  float x1 = 0.25f, y1 = 0.1f, x2 = 0.25f, y2 = 1;
  float operator()(float x) const;
  friend bool operator==(const CubicBezier&, const CubicBezier&) = default;
};

struct TransitionRule {
  std::optional<StyleProperty> property{};  // none: all
  double duration = 0, delay = 0;           // seconds
  CubicBezier easing{};
  friend bool operator==(const TransitionRule&, const TransitionRule&) = default;
};

class ElementTransitions {
 public:
  enum class Step { Run, Start, End, Cancel };
  struct Event {
    Step step;
    StyleProperty property;
    double elapsed;
  };

  // The element's values go from one set to another. Those that a rule speaks of start on their way from what is shown.
  void Begin(const StyleGroups& shown, const StyleGroups& before, const StyleGroups& after,
             std::span<const TransitionRule> rules, double now);
  StyleGroups Apply(const StyleGroups& target, double now) const;
  void Advance(double now);  // drops what has arrived
  bool IsRunning() const { return !_running.empty(); }
  std::vector<Event> TakeEvents() { return std::exchange(_events, {}); }

 private:
  struct Running {
    TransitionRule rule;
    StyleProperty property;
    StyleGroups from;
    double start;  // after the delay
    bool hasStarted = false;
  };
  std::vector<Running> _running;
  std::vector<Event> _events;
};

}  // namespace Vaziza::Engine
