#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UITextField;

// Where one goes, and what one says in the room.
class UIFirstPages : public UIView {
  VIEW(UIFirstPages)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Show(Engine::VisualElement& tab);
  void ShowChat();
  void Say();
  void OnTyped();

  BIND(Engine::VisualElement, _home);
  BIND(Engine::VisualElement, _feed);
  BIND(Engine::VisualElement, _chat);
  BIND(UITextField, _chatInput);
  BIND(Engine::VisualElement, _tabs);
  BIND(Engine::VisualElement, _feedTab);
  BIND(Engine::VisualElement, _homeTab);
};

}  // namespace Vaziza::UI
