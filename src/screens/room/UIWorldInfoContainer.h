#pragma once
#include "ui/UIView.h"

namespace Vaziza {

struct RadioStation;

namespace UI {

class UIRoomInfo;

// Has the sheet about the room in which the user is.
class UIWorldInfoContainer : public UIView {
  VIEW(UIWorldInfoContainer)

 public:
  void UpdateRadio(const RadioStation& station);

 protected:
  void Bind() override;
  void OnDispose() override { _following.Close(); }

 private:
  Ref<UIRoomInfo> _roomInfo;
  Connection _following;
};

}  // namespace UI

}  // namespace Vaziza
