#pragma once
#include "commands/AppCommand.h"
#include "items/CurrencyCost.h"
#include "ui/UIView.h"

namespace Vaziza {
class GameItem;
class User;
}

namespace Vaziza::UI {

class UIImage;
class UILabel;
class UIUserThumbnail;

// A list of actions, in groups. Opened in a popup with PopupConfig::ActionSheet().
class UIActionSheet : public UIView {
  VIEW(UIActionSheet)

 public:
  enum class ButtonType { Regular, Destructive };

  struct Button {
    std::string Icon{};  // a style class: "icon-report"
    std::string Title{};
    ButtonType Type = ButtonType::Regular;
    std::function<void()> Action{};
    bool HasArrow = false;
    std::vector<CurrencyCost> Costs{};
    std::string Value{};
  };
  struct Category {
    std::vector<Button> Buttons;
  };
  struct Configuration {
    std::string Title{};
    std::vector<Category> Categories{};
    Ref<UIView> CustomView{};    // at the top: whom it is about, for example (UIActionSheetPerson)
    Ref<const GameItem> Item{};  // above that
  };

  static Ref<UIActionSheet> Instantiate(const Configuration& configuration);
  static Ref<UIActionSheet> Instantiate(std::vector<Button> buttons);

  void SetUp(const Configuration& configuration);
  void AddCategory(const Category& category, bool addSeparator);  // below it, before the next
  void AddButton(const Button& button);

 protected:
  void OnDisplayBegin() override;

 private:
  void AddSeparator();

  BIND(Engine::VisualElement, _container);
};

class UIActionSheetItemPreviewCell : public UIView {
  VIEW(UIActionSheetItemPreviewCell)

 public:
  static Ref<UIActionSheetItemPreviewCell> Instantiate(const GameItem& item);

 private:
  BIND(UIImage, _itemImage);
  BIND(UILabel, _itemName);
};

// Whom the actions concern, standing on the sheet's edge, so that nobody shows the wrong person the door.
class UIActionSheetPerson : public UIView {
  VIEW(UIActionSheetPerson)

 public:
  static Ref<UIActionSheetPerson> Instantiate(const Ref<User>& user);
  static Ref<UIActionSheetPerson> Instantiate(const Ref<User>& user, std::string title, std::string about);

 private:
  BIND(UIUserThumbnail, _figure);
  BIND(UILabel, _title);
  BIND(UILabel, _about);
};

class UIActionSheetButton : public UIView {
  VIEW(UIActionSheetButton)

 public:
  static Ref<UIActionSheetButton> Instantiate(const UIActionSheet::Button& button);
  static std::string_view ClassForButtonType(UIActionSheet::ButtonType type);
  void SetUp(const UIActionSheet::Button& button);

  std::function<void()> OnPress;
  void ForgetCallbacks() override;

 private:
  BIND(Engine::VisualElement, _icon);
  BIND(UILabel, _titleLabel);
  BIND(Engine::VisualElement, _rightArrow);
  BIND(UILabel, _valueLabel);
  BIND(Engine::VisualElement, _currenciesContainer);
};

}  // namespace Vaziza::UI

namespace Vaziza {

struct OpenActionSheetPopup {
  UI::UIActionSheet::Configuration Configuration;
  Weak<Engine::VisualElement> Parent{}, Origin{};
  static constexpr bool OpensPopup = true;
};

}  // namespace Vaziza
