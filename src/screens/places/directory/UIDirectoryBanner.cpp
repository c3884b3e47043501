/*
 * Builds a banner, a picture with texts that leads somewhere when pressed, and a list cell that
 * puts such a banner above the places belonging to it. The cell makes its children anew on each
 * BindBanner and disposes of them when it is prepared for reuse, so nothing of an earlier banner
 * remains.
 */
#include "screens/places/directory/UIDirectoryBanner.h"

#include "commands/Account.h"
#include "commands/DeepLink.h"
#include "l10n/strings/screens/places/directory.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/directory/UILocationCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDirectoryBanner, UIView)
VIEW_CLASS(UICompoundBannerCell, UIRecyclableCell)

using fbs::room::directory::DirectoryBannerType;

Ref<UIDirectoryBanner> UIDirectoryBanner::Instantiate(const DirectoryBanner& banner) {
  auto view = UIView::Instantiate<UIDirectoryBanner>();
  view->_image->Load(banner.BackgroundUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  view->_titleLabel->SetEmojiPrelocalizedText(banner.Title);
  view->_subtitleLabel->SetDisplay(!banner.Subtitle.empty());
  view->_subtitleLabel->SetEmojiPrelocalizedText(banner.Subtitle);

  // Only a header with an end date counts down; otherwise the label is hidden and no countdown
  // starts.
  const bool isTimed = banner.Type == DirectoryBannerType::Header && banner.EndDate;
  view->_timeleftLabel->SetDisplay(isTimed);
  if (isTimed) {
    auto* label = view->_timeleftLabel.Get().get();
    auto text = [](int32_t seconds) {
      return Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(seconds));
    };
    view->_countdown.Start(*label,
                           {.End = banner.EndDate, .Text = text, .OnEnd = [label] { label->SetDisplay(false); }});
  }
  view->_players->SetDisplay(banner.Type == DirectoryBannerType::Background);
  view->_playersLabel->SetPrelocalizedText(fmt::format("{}+", banner.PlayerCount));
  // The banner is captured as a copy, because a press comes after the caller's reference may have
  // ended.
  BindPress(*view, [banner] {
    if (banner.Type != DirectoryBannerType::ExternalLink) return DirectoryHelper::OpenEntry(banner);
    // An address that parses as a deep link is handled within the app; others are opened as
    // external ones.
    if (const auto link = DeepLinkParser::Parse(banner.URI)) DeepLinkProcessor::Process(*link);
    else ScheduleCommand(RouteToExternalUrl{banner.URI});
  });
  return view;
}

void UICompoundBannerCell::BindBanner(const DirectoryBanner& banner) {
  ClearAndDisposeChildren(*this);
  Add(UIDirectoryBanner::Instantiate(banner));
  std::vector<Ref<ILocationInfo>> places;
  for (auto& [world, room] : banner.Entries) {
    // A world goes before a room, and an entry with neither gets no cell.
    if (world) places.push_back(world);
    else if (room) places.push_back(room);
  }
  for (auto& place : places) {
    auto cell = UILocationCell::Instantiate();
    using enum UILocationCell::Position;
    // Compares addresses, not places, so only the final cell is Last even if a place occurs twice.
    // Three places give Middle, Middle, Last.
    cell->BindLocation(place, {.Position = &place == &places.back() ? Last : Middle});
    Add(cell);
  }
  // The banner itself is one child, so more than one means that at least one place follows it.
  EnableInClassList("banner-group", ChildCount() > 1);
}

void UICompoundBannerCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  ClearAndDisposeChildren(*this);
}

}  // namespace Vaziza::UI
