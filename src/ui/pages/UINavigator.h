#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

// A navigation stack that markup declares: the one UINavigatorPage inside becomes its first page.
class UINavigator : public UIView {
  VIEW(UINavigator)

 public:
  Engine::VisualElement& ContentContainer() override { return *_contentContainer; }
  bool Push(const Ref<UIView>& view);  // or the UINavigatorPage inside it; false: there is one, but no stack

 protected:
  void OnCreated() override;
  void Bind() override;

 private:
  Ref<Engine::VisualElement> _contentContainer = Engine::Make<Engine::VisualElement>();
  UINavigationController* _navigationController = nullptr;  // in the content container
};

class UINavigatorPage : public UINavigationView {
  VIEW(UINavigatorPage)

 public:
  Engine::VisualElement& ContentContainer() override { return *_contentContainer; }
  void SetTitleGlobalKey(std::string key) { _titleGlobalKey = std::move(key); }  // of a text of the program
  void SetPrelocalizedTitle(std::string title) { NavigationItem().SetTitle(std::move(title)); }
  void SetCloseButton(bool enabled);

 protected:
  void OnCreated() override;
  void Bind() override;

 private:
  Ref<Engine::VisualElement> _contentContainer = Engine::Make<Engine::VisualElement>();
  std::string _titleGlobalKey;
};

}  // namespace Vaziza::UI
