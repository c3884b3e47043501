#pragma once
#include "ui/UIView.h"

namespace Vaziza {
struct DirectoryResponse;
}

namespace Vaziza::UI {

class UILoadingCell;

// The rooms to which one can go.
class UIFirstPlaces : public UIView {
  VIEW(UIFirstPlaces)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void Show(const DirectoryResponse& directory);

  BIND(Engine::VisualElement, _places);
  BIND(UILoadingCell, _loading);
};

}  // namespace Vaziza::UI
