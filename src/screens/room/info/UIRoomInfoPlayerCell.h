#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

class IRoomInfoProvider;
class RoomChannel;
class RoomChannelUser;
struct PlayerVoice;

namespace UI {

class UILabel;
class UIUserThumbnail;
class UIVoiceIndicator;

// Somebody who is in the room, and their part in one of its channels; none if it has none.
struct RoomInfoRow {
  Ref<Vaziza::User> User;
  Ref<RoomChannel> Channel{};
  Ref<RoomChannelUser> Member{};
};

class UIRoomInfoPlayerCell : public UIRecyclableCell {
  VIEW(UIRoomInfoPlayerCell)

 public:
  void Show(IRoomInfoProvider& provider, RoomInfoRow row);
  void PrepareForReuse() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowVoice();
  PlayerVoice Voice() const;  // in the channel that the room shows, whichever the user's own is
  void OnThumbnailPress();

  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(UILabel, _roomBoostBadge);
  BIND(VisualElement, _iconsContainer);
  BIND(UIVoiceIndicator, _voiceIndicator);
  BIND(VisualElement, _deafenIcon);
  BIND(VisualElement, _mutedIcon);
  IRoomInfoProvider* _provider = nullptr;
  RoomInfoRow _row;
};

}  // namespace UI

}  // namespace Vaziza
