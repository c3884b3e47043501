/*
 * Declares the tabbed view around three pages and a chat field, where the visible tab and the
 * current room together decide whether one can chat.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIFirstRoom;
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

  // Null until Show first builds the home page, so show that tab before using it.
  Ref<UIFirstRoom> _room;
  BIND(Engine::VisualElement, _home);
  BIND(Engine::VisualElement, _feed);
  BIND(Engine::VisualElement, _travel);
  BIND(Engine::VisualElement, _chat);
  BIND(UITextField, _chatInput);
  BIND(Engine::VisualElement, _tabs);
  BIND(Engine::VisualElement, _feedTab);
  BIND(Engine::VisualElement, _homeTab);
  BIND(Engine::VisualElement, _travelTab);
};

}  // namespace Vaziza::UI
