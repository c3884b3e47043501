/*
 * Lays out the media of a message as square tiles, or as one tile with the shape of its picture.
 * Show takes the list from MediaOf, empties it if it is hidden from the user, adds a tile for each
 * item and lets UpdateSize place them. Tiles find their medium by index, so _media and the
 * children of _container must keep the same order.
 */
#include "screens/inbox/messages/UIMediaCellContent.h"

#include "device/Screen.h"
#include "screens/inbox/messages/ConversationAttachments.h"
#include "screens/inbox/messages/UIMediaCellGridCell.h"
#include "social/ILocalUser.h"
#include "social/inbox/Message.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::MessageMedia;
using Inbox::MessageMediaType;

VIEW_CLASS(UIMediaCellContent, UIView)

namespace {

constexpr float Spacing = 2;

bool IsHiddenFromUser(std::span<const MessageMedia> media) {
  // An empty list counts as all GIFs, so it is not hidden. Without a known user, anything else is.
  const bool areAllGifs = std::ranges::all_of(media, [](auto& each) { return each.Type == MessageMediaType::Gif; });
  auto* user = Module::TryGet<ILocalUser>();
  return !areAllGifs && (!user || !user->IsAdult());
}

}  // namespace

// Older messages have one picture, and nothing else is known of it.
std::vector<MessageMedia> UIMediaCellContent::MediaOf(const Inbox::Message& message) {
  std::vector<MessageMedia> media = message.Media;
  if (message.Type == Inbox::MessageType::Image && !message.MediaUrl.empty()) {
    media = {MessageMedia(MessageMediaType::Image, message.MediaUrl)};
  }
  constexpr size_t most = MostColumns * MostColumns;
  if (media.size() > most) media.erase(media.begin() + most, media.end());
  return media;
}

UIMediaCellContent::Grid UIMediaCellContent::LayOut(std::span<const MessageMedia> media, float width, float maxHeight) {
  if (media.empty()) return {};
  if (media.size() > 1) {
    // Four make two rows of two. At width 300 their side is (300 - 2) / 2 = 149; with three
    // columns it is (300 - 4) / 3, about 98.7.
    const int columns = media.size() == 4 ? 2 : MostColumns;
    const float side = (width - float(columns - 1) * Spacing) / float(columns);
    return {columns, {side, side}};
  }
  const auto size = media.front().Size.value_or(Vector2Int{1, 1});
  const float aspect = size.x > 0 && size.y > 0 ? float(size.x) / float(size.y) : 1;
  constexpr float leastAspect = 0.8f;
  // At width 300 a 2000 x 1000 picture becomes 300 x 150. One of 1000 x 2000 gets its height as if
  // its aspect were 0.8, thus 375, and is 187.5 wide; if maxHeight is 300, both shrink by 0.8, to
  // 300 and 150.
  const float height = width / std::max(aspect, leastAspect), scale = std::min(1.0f, maxHeight / height);
  return {1, {std::min(height * aspect, width) * scale, height * scale}};
}

void UIMediaCellContent::Bind() { BindPress(*_contentUnavailableContainer, TellMinor); }

void UIMediaCellContent::Show(const Ref<Inbox::Message>& message, float width) {
  _message = message;
  _width = width;
  _media = MediaOf(*message);
  const bool isHidden = IsHiddenFromUser(_media);
  _contentUnavailableContainer->SetDisplay(isHidden);
  if (isHidden) _media.clear();
  for (int i = 0; i < int(_media.size()); ++i) AddTile(i);
  UpdateSize();
}

void UIMediaCellContent::AddTile(int index) {
  auto tile = Instantiate<UIMediaCellGridCell>();
  tile->OnPress = [this, index](bool isLong) { Press(index, isLong); };
  tile->OnLoaded = [this, index](Vector2Int size) {
    // LayOut reads no size but the first, so others are stored without a new layout, and a size
    // already known causes none either.
    if (std::exchange(_media[size_t(index)].Size, size) == size || index > 0) return;
    UpdateSize();
  };
  tile->Show(_media[size_t(index)], _media.size() == 1, _message->Delivery == Inbox::Delivery::Sending);
  _container->Add(std::move(tile));
}

void UIMediaCellContent::UpdateSize() {
  const auto grid = LayOut(_media, _width, Screen::DisplayHeight() * 0.65f);
  // Rounded up: five in three columns make (5 + 2) / 3 = 2 rows. Hidden or missing media give no
  // columns, hence the check before dividing.
  const int rows = grid.Columns ? (int(_media.size()) + grid.Columns - 1) / grid.Columns : 0;
  const int columns = std::min(grid.Columns, int(_media.size()));  // two stand at the edge, as one does
  const float width = grid.Tile.x * float(columns) + float(std::max(columns - 1, 0)) * Spacing;
  _container->Style().SetWidth(width);
  _container->Style().SetHeight(grid.Tile.y * float(rows) + float(std::max(rows - 1, 0)) * Spacing);
  for (int i = 0; i < _container->ChildCount(); ++i) {
    auto& style = _container->ElementAt(i)->Style();
    style.SetWidth(grid.Tile.x);
    style.SetHeight(grid.Tile.y);
    style.SetLeft(float(i % grid.Columns) * (grid.Tile.x + Spacing));
    style.SetTop(float(i / grid.Columns) * (grid.Tile.y + Spacing));
  }
  if (OnSizeChanged) OnSizeChanged();
}

void UIMediaCellContent::Press(int index, bool isLong) {
  if (!OnPress) return;
  auto& tile = static_cast<UIMediaCellGridCell&>(*_container->ElementAt(index));
  // The position is read before InterruptVideo pauses the film, and a long press leaves it
  // playing.
  OnPress({.Message = _message, .IsLong = isLong, .Media = _media[size_t(index)],
           .VideoTimestamp = tile.VideoTimestamp(),
           .ContinueVideo = isLong ? nullptr : tile.InterruptVideo(), .Origin = Share()});
}

void UIMediaCellContent::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnPress = nullptr;
  OnSizeChanged = nullptr;
}

}  // namespace Vaziza::UI
