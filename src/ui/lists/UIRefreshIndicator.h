#pragma once
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// The name of the program as a wave that goes through its letters. It moves while it is seen.
class UIRefreshIndicator : public Engine::VisualElement {
  ELEMENT(UIRefreshIndicator)

 public:
  static constexpr std::string_view UssRefreshIndicator = "refresh-indicator";

  UIRefreshIndicator();

  void SetLoopsCount(int count) { _loopsCount = count; }  // how often the next wave is repeated; -1: for ever
  void SetRefreshing(bool refreshing);
  void ForgetCallbacks() override;

 protected:
  void ExecuteDefaultAction(Engine::EventBase& event) override;

 private:
  void RestartAnimation();

  std::vector<Ref<VisualElement>> _parts;
  Tween _refreshAnimation;
  int _loopsCount = -1;
};

}  // namespace Vaziza::UI
