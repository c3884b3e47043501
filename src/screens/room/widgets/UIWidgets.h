#pragma once
#include "core/Newest.h"
#include "rooms/RoomRequests.h"
#include "screens/room/widgets/HudWidget.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// The shortcuts that the servers want over a room, or over the way into one: in two columns, or anywhere between.
class UIWidgets : public UIView {
  VIEW(UIWidgets)

 public:
  // What is there stays until the others have come.
  void Fetch(WidgetCategory category, std::string id = {}, std::string instanceId = {});
  void FetchOfRoom(const RoomAddress& address);
  Ref<VisualElement> EndColumn() const { return _endColumn.Get(); }

 protected:
  void Bind() override;
  void OnDispose() override { _listening.clear(); }

 private:
  void Show(std::vector<HudWidget> widgets);
  void Show();  // those that the user is ready for

  BIND(VisualElement, _leftWidgetsContainer);
  BIND(VisualElement, _endColumn);
  BIND(VisualElement, _rightWidgetsContainer);
  BIND(VisualElement, _overlayWidgetsContainer);
  std::vector<HudWidget> _all;
  Newest _fetch;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
