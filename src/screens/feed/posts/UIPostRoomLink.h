#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class ILocationInfo;
}

namespace Vaziza::UI {

class UILabel;

// The way into the place that a picture shows, or to what an advertisement is about.
class UIPostRoomLink : public UIView {
  VIEW(UIPostRoomLink)

 public:
  void BindLocation(const ILocationInfo& location);
  void BindCallToAction(const std::string& callToAction);

 private:
  BIND(UILabel, _roomName);
  BIND(Engine::VisualElement, _roomCountRow);
  BIND(UILabel, _roomCount);
  BIND(UILabel, _enter);
};

}  // namespace Vaziza::UI
