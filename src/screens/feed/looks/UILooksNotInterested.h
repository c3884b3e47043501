/*
 * A view to be made through its own Instantiate, which sets the look and adds the options that
 * depend on it; the choices are held in members until Submit sends them.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class UserPost;
}

namespace Vaziza::UI {

class UIButton;

// Of what the user wants to see less.
class UILooksNotInterested : public UIView {
  VIEW(UILooksNotInterested)

 public:
  static Ref<UILooksNotInterested> Instantiate(Ref<UserPost> look);

 protected:
  void Bind() override;

 private:
  void AddOption(std::string title, std::string name, std::function<void()> toggle);
  void Update();
  void Submit();

  BIND(Engine::VisualElement, _optionContainer);
  BIND(Engine::VisualElement, _repetitiveOption);
  BIND(Engine::VisualElement, _inappropriateOption);
  BIND(UIButton, _submitButton);
  Ref<UserPost> _look;
  bool _isCreatorChosen = false, _isRepetitive = false, _isInappropriate = false;
  // Without the leading #, each at most once.
  std::vector<std::string> _hashtags;  // that are chosen
};

}  // namespace Vaziza::UI
