#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class IExampleManager;
}

namespace Vaziza::UI {

class ExampleProvider;
class UICollectionCells;

// The people whom the user has blocked, each with a button to change that.
class UIExample : public UINavigationView {
  VIEW(UIExample)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Unblock(const std::string& userId);

  INJECT(IExampleManager, _manager);
  BIND(UICollectionCells, _users);
  Ref<ExampleProvider> _provider;
};

}  // namespace Vaziza::UI
