#pragma once
#include "core/signals/Types.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;

// Wobbles over somebody whom users can prank, or take something from, while an event lasts. Once it happens it bursts.
class UIBubbleIndicator final : public UIView {
  VIEW(UIBubbleIndicator)

 public:
  static void ShowPrank(VirtualWorld::Avatar2D& avatar, const std::string& imageUrl);
  static void ShowScavenge(VirtualWorld::Avatar2D& avatar, const std::string& imageUrl);

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  template <class Occurring, class Command>
  static void Show(VirtualWorld::Avatar2D& avatar, const std::string& imageUrl, Command command);
  void Burst(std::function<void()> onDone);

  BIND(VisualElement, _background);
  BIND(UIImage, _remoteImage);
  Engine::Handle<VirtualWorld::Avatar2D> _avatar;
  Connection _waiting;  // none: it has happened
  Connection _burst;    // what has to follow, even if the bubble goes first
};

}  // namespace Vaziza::UI
