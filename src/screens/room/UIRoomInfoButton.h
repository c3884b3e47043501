#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// How many are in the room, and how many watch.
class UIRoomInfoButton : public UIView {
  VIEW(UIRoomInfoButton)

 protected:
  void OnDisplayBegin() override;

 private:
  void UpdateCounts();

  BIND(VisualElement, _avatars);
  BIND(UILabel, _avatarsCount);
  BIND(VisualElement, _spectators);
  BIND(UILabel, _spectatorsCount);
};

}  // namespace Vaziza::UI
