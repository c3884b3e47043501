#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Pulses while the connection to the server is lost.
class UIConnectionIssueIndicator : public UIView {
  VIEW(UIConnectionIssueIndicator)

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Show(bool isLost);

  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
