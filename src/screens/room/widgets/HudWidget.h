#pragma once
#include "base/Color.h"

namespace Vaziza {

// A shortcut that the servers want over a place.
struct HudWidget {
  using Side = fbs::home::HomeWidgetPositionType;

  std::string Id{}, Title{}, ImageUrl{}, HeaderImageUrl{}, DeeplinkUrl{};
  std::string AdditionalText{}, AdditionalIconUrl{};  // below the title; mostly there is none
  Color BackgroundColor = Color::Clear();
  std::optional<Color> GradientColor{};
  std::optional<Clock::Utc> EndsAt{};
  std::variant<Side, Vector2> Position{};  // in one of the columns, or anywhere: its middle, in percent
  bool IsOfEvent = false;                  // of the running one, which says what it shows

  // Those that this client knows, in their order.
  static std::vector<HudWidget> Read(const fbs::networking::socket::user::WidgetsConfiguration& configuration);
};

}  // namespace Vaziza
