#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIHudHead;

// The running event: how long it lasts, and how much energy the user has for it, or when there is more. The way to it.
class UIEventHudHead final : public UIView {
  VIEW(UIEventHudHead)

 protected:
  void Bind() override { Update(); }
  void OnDisplayBegin() override;

 private:
  void Update();

  BIND(UIHudHead, _head);
  std::string _shownPicture;
  std::optional<Clock::Utc> _shownEnd;
};

}  // namespace Vaziza::UI
