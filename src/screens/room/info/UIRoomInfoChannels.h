/*
 * Declares the view that holds the row provider and its pending update.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {

class IRoomInfoProvider;

namespace UI {

class RoomInfoChannelsProvider;
class UICollectionCells;

// Who is in the room.
class UIRoomInfoChannels : public UIView {
  VIEW(UIRoomInfoChannels)

 public:
  void Bind(IRoomInfoProvider& provider);

 protected:
  void OnDisplayBegin() override;

 private:
  using UIView::Bind;
  BIND(UICollectionCells, _channelCells);
  // Null until Bind, which OnDisplayBegin allows for.
  Ref<RoomInfoChannelsProvider> _rows;
  Connection _updating;
};

}  // namespace UI

}  // namespace Vaziza
