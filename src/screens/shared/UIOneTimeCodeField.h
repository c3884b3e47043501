#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;
class UIOwnFigure;
class UITextField;

// A code of six figures, typed or pasted. The user stands on the tile of the next one.
class UIOneTimeCodeField final : public UIView {
  VIEW(UIOneTimeCodeField)

 public:
  static constexpr size_t Length = 6;

  std::function<void(std::string code)> OnComplete;  // once for each code, also if it came at once
  void Reset() override;  // for another one
  void StartAnew();       // the same, but the last figure is still seen for a moment
  void GoOnEditing();     // what is there: the focus went with the work on it
  void ForgetCallbacks() override;

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;

 private:
  void Show(const std::string& code);

  Ref<UITextField> _input;  // lies unseen over the tiles
  Ref<UIOwnFigure> _who;
  std::array<Ref<UILabel>, Length> _digits;
};

}  // namespace Vaziza::UI
