#pragma once
#include "rooms/RoomAddress.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UILoadingCell;

// The room in which the user is, at first their home, or the way there.
class UIFirstRoom : public UIView {
  VIEW(UIFirstRoom)

 public:
  void Go(RoomAddress address);  // from wherever they are

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Join();

  RoomAddress _address;
  BIND(Engine::VisualElement, _people);
  BIND(UILabel, _count);
  BIND(UILoadingCell, _joining);
  BIND(Engine::VisualElement, _notJoined);
  BIND(UILabel, _reason);
  BIND(UIButton, _tryAgain);
};

}  // namespace Vaziza::UI
