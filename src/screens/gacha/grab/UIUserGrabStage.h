#pragma once
#include "ui/UIView.h"

namespace Vaziza {

struct UserGrab;

namespace UI {

class UIImage;
class UIUserThumbnail;

// Somebody's machine, as it stands in the room, and beside it whoever filled it.
class UIUserGrabStage : public UIView {
  VIEW(UIUserGrabStage)

 public:
  void Show(const UserGrab& grab, const std::string& entityId);

 private:
  BIND(UIImage, _machine);
  BIND(UIUserThumbnail, _userThumbnail);
  std::string _shown;  // what the picture is of
};

}  // namespace UI

}  // namespace Vaziza
