#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UILoadingCell;

// The user's home, or the way there.
class UIFirstRoom : public UIView {
  VIEW(UIFirstRoom)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Join();
  void Rejoin();  // a new session begins outside

  BIND(Engine::VisualElement, _people);
  BIND(UILabel, _count);
  BIND(UILoadingCell, _joining);
  BIND(Engine::VisualElement, _notJoined);
  BIND(UILabel, _reason);
  BIND(UIButton, _tryAgain);
};

}  // namespace Vaziza::UI
