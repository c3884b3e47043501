#pragma once
#include "base/Color.h"

namespace Vaziza {

class AppCommand;

// A shortcut that the servers want over a place.
struct HudWidget {
  using Side = fbs::home::HomeWidgetPositionType;

  std::string Id{}, Title{}, ImageUrl{}, HeaderImageUrl{}, DeeplinkUrl{};
  std::string AdditionalText{}, AdditionalIconUrl{};  // below the title; mostly there is none
  Color BackgroundColor = Color::Clear();
  std::optional<Color> GradientColor{};
  std::optional<Clock::Utc> EndsAt{};
  bool IsEvent = false;                // in its place stands the event that runs
  std::function<std::string()> Status{};  // instead of the additional text: changes with time
  std::function<bool()> HasNews{};        // something to collect, behind it
  std::string CoachMarkText{};            // points at it
  std::variant<Side, Vector2> Position{};  // in one of the columns, or anywhere: its middle, in percent

  AppCommand Command() const;  // behind its link; none: that leads out of the client

  // Those that this client knows, in their order.
  static std::vector<HudWidget> Read(const fbs::networking::socket::user::WidgetsConfiguration& configuration);
};

}  // namespace Vaziza
