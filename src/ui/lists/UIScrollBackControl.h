#pragma once
#include "base/EnumNames.h"
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIScrollView;

enum class ScrollDirection : int32_t { Up, Down };
ENUM_NAMES(ScrollDirection, Up, Down)

// A button over a list that comes once somebody has scrolled far into it, and leads back.
class UIScrollBackControl : public UIView {
  VIEW(UIScrollBackControl)

 public:
  static Ref<UIScrollBackControl> Instantiate(ScrollDirection direction = ScrollDirection::Up);
  void SetUp(ScrollDirection direction);  // the way that it points
  void BindScrollView(UIScrollView& scrollView, std::function<void()> onTap, float threshold = 150);

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void OnScrolled(float offset);

  BIND(Engine::VisualElement, _image);
  std::function<void()> _onTap;
  float _threshold = 150;
  Connection _listening;
  Tween _scrollBackAnimation;
  bool _isScrollBackRevealed = false;
};

}  // namespace Vaziza::UI
