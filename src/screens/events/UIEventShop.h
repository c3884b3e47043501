#pragma once
#include "core/Timers.h"
#include "ui/UIView.h"

namespace Vaziza::Events {
struct EventInfo;
}
namespace Vaziza::Shop {
struct ShopPageLink;
}

namespace Vaziza::UI {

// Machines that an event brings along, side by side.
class UIEventGrabs : public UIView {
  VIEW(UIEventGrabs)

 public:
  using Links = std::vector<Ref<Shop::ShopPageLink>>;
  static Ref<UIEventGrabs> Instantiate(const Links& links);
  static Links WithLucky(Links links, const Events::EventInfo* info);  // the event's own machine is the last one

 private:
  BIND(VisualElement, _container);
};

// What one can wear to the event, and the machines that give it away.
class UIEventShop : public UIView {
  VIEW(UIEventShop)

 protected:
  void OnDisplayBegin() override;

 private:
  void Show();
  BIND(VisualElement, _content);
};

}  // namespace Vaziza::UI
