#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class IExampleManager;
}

namespace Vaziza::UI {

class UIEmptyState;
class UILoadingCell;

// The people whom the user has blocked, each with a button to change that.
class UIExample : public UINavigationView {
  VIEW(UIExample)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void Show();
  void Unblock(const std::string& userId);

  INJECT(IExampleManager, _manager);
  BIND(Engine::VisualElement, _users);
  BIND(UIEmptyState, _nobody);
  BIND(UILoadingCell, _loading);
};

}  // namespace Vaziza::UI
