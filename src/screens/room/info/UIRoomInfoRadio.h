#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class IRoomInfoProvider;
}

namespace Vaziza::UI {

class UILabel;

// What plays in the room, and whether the user hears it.
class UIRoomInfoRadio : public UIView {
  VIEW(UIRoomInfoRadio)

 public:
  void Bind(IRoomInfoProvider& provider) { _provider = &provider; }
  void SetUpUI();

 protected:
  using UIView::Bind;
  void OnDisplayBegin() override;

 private:
  BIND(UILabel, _radioLabel);
  IRoomInfoProvider* _provider = nullptr;
};

}  // namespace Vaziza::UI
