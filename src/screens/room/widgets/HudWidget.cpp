/*
 * Turns the widgets of a server configuration into plain HudWidgets, and a widget's link into a
 * command. List widgets get a side, static ones a free point, and entries of an unknown kind are
 * skipped. An event brings just its id and side; its picture, link and end have to be filled in by
 * whoever shows it.
 */
#include "screens/room/widgets/HudWidget.h"

#include "commands/DeepLink.h"
#include "core/Dates.h"
#include "net/WireRead.h"

namespace Vaziza {

namespace {

using flatbuffers::GetString;

HudWidget ReadCommon(const auto& table) {
  HudWidget widget{.Id = GetString(table.id()),
                   .Title = GetString(table.title()),
                   .ImageUrl = GetString(table.image_url()),
                   .DeeplinkUrl = GetString(table.deeplink_url()),
                   .AdditionalText = GetString(table.additional_text()),
                   .AdditionalIconUrl = GetString(table.additional_icon_url()),
                   .BackgroundColor = ParseHexColor(GetString(table.background_color())).value_or(Color::Clear())};
  // The pointer keeps a widget without an end apart from one that ends in 0 seconds.
  if (auto* seconds = table.ends_in()) widget.EndsAt = ToDateTimeRelative(seconds->value());
  return widget;
}

}  // namespace

AppCommand HudWidget::Command() const {
  const auto link = DeepLinkParser::Parse(DeeplinkUrl);
  return link ? DeepLinkProcessor::ParseCommand(*link) : AppCommand();
}

std::vector<HudWidget> HudWidget::Read(const fbs::networking::socket::user::WidgetsConfiguration& configuration) {
  std::vector<HudWidget> widgets;
  for (auto* entry : Entries(configuration.widgets())) {
    if (auto* list = entry->widget_as_ListWidget()) {
      auto widget = ReadCommon(*list);
      widget.HeaderImageUrl = GetString(list->header_image_url());
      // Unlike the background, a colour that can't be read stays empty here, which hides the
      // gradient.
      widget.GradientColor = ParseHexColor(GetString(list->gradient_color()));
      widget.Position = list->position();
      widgets.push_back(std::move(widget));
    } else if (auto* free = entry->widget_as_StaticWidget()) {
      auto widget = ReadCommon(*free);
      auto* place = free->position();
      // Without a point the widget lands at 0, 0.
      widget.Position = place ? Vector2{float(place->x()), float(place->y())} : Vector2();
      widgets.push_back(std::move(widget));
    } else if (auto* event = entry->widget_as_EventWidget()) {
      widgets.push_back({.Id = GetString(event->id()), .IsEvent = true, .Position = event->position()});
    }
  }
  return widgets;
}

}  // namespace Vaziza
