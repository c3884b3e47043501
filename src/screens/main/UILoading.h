#pragma once
#include "core/tween/Tween.h"
#include "rooms/LoadingInfo.h"
#include "ui/VisualTreeFactory.h"

namespace Vaziza::UI {

class UILogo : public UIView {
  VIEW(UILogo)
};

// The tile that waits for somebody, below the name of the product: while there is nothing else to see.
class UIDefaultLoadingView : public UIView {
  VIEW(UIDefaultLoadingView)

 public:
  void Show();
  void Hide();  // fades away
  void DoOnClose(std::function<void()> action) { _onClose = std::move(action); }
  void ForgetCallbacks() override;

 protected:
  void OnDispose() override;

 private:
  BIND(Engine::VisualElement, _loadingIndicator);
  std::function<void()> _onClose;
  Tween _closing, _indicatorDelay;
};

// Covers everything while the main screen or the way in is being built, and when there is neither. It knows by itself:
// both tell how far they are.
class UILoading : public UISingletonView<UILoading> {
  VIEW(UILoading)

 public:
  static void Open();  // in front of what there is
  static bool IsOpened() { return HasInstance() && Instance()->_isOpened; }
  int SortOrder() const override { return 10000; }

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  enum class LoadingState { None, Loading, Loaded };
  template <class S>
  void Follow(LoadingState& state, LoadingState next);
  void Update();

  BIND(UIDefaultLoadingView, _loadingView);
  LoadingState _gameState = LoadingState::None, _registrationState = LoadingState::None;
  std::vector<Connection> _listening;
  bool _isOpened = false;
};

}  // namespace Vaziza::UI
