#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;
class UIScrollView;

// A sheet with one question about a room: its name, and the view that answers it.
class UIRoomSettingsBaseDrawer : public UIView {
  VIEW(UIRoomSettingsBaseDrawer)

 public:
  // What scrolls in the content scrolls once the sheet is up.
  static void Open(Ref<UIView> content, std::string title, std::string subtitle = {},
                   Ref<UIScrollView> scrollView = nullptr);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UILabel, _title);
  BIND(Engine::VisualElement, _backButton);
  BIND(UILabel, _subtitle);
  BIND(Engine::VisualElement, _content);
  Ref<UIScrollView> _scrollView;
};

}  // namespace Vaziza::UI
