#pragma once
#include "device/SettingsStore.h"
#include "ui/fields/UISettingElement.h"

namespace Vaziza::UI {

class UISettingToggle;
class UITextField;

// A line that leads on, maybe with what is set at its end.
class UISettingButton : public UISettingElement {
  VIEW(UISettingButton)

 public:
  static Ref<UISettingButton> Instantiate(std::string title, std::string_view icon = {});
  void SetIcon(std::string_view name);  // "icon-sound"
  void SetIconClass(const std::string& name) { SetIcon(name); }  // for markup
  void SetValue(std::string value);     // empty: none
  void SetWarning(bool isWarning) { EnableInClassList("warning-badge", isWarning); }

 protected:
  void OnCreated() override;

 private:
  Ref<VisualElement> _icon, _arrow;
  Ref<UILabel> _value;
};

// A number that is typed, from 0 to the largest. Sends an IntChangeEvent.
class UISettingQuantity : public UISettingElement {
  VIEW(UISettingQuantity)

 public:
  void SetMaxValue(int maxValue) { _maxValue = maxValue; }
  int Value() const { return _value; }
  void SetValue(int value);
  void SetValueWithoutNotify(int value);

 protected:
  void OnCreated() override;

 private:
  Ref<UITextField> _quantityInput;
  int _value = 0, _maxValue = 1;
};

// One of those in its group is chosen: a press chooses this one.
class UISettingRadioButton : public UISettingElement {
  VIEW(UISettingRadioButton)

 public:
  static Ref<UISettingRadioButton> Instantiate(std::string title, bool isChecked, std::function<void()> onPressed);
  void Check();  // and no other

  std::function<void()> OnPressed;
  void ForgetCallbacks() override;

 protected:
  void OnCreated() override;
};

// The user who is signed in, standing there or doing something: <UIOwnFigure class="door__who" doing="reaction-wave"/>.
// With look="ivy" it is somebody else of the town.
class UIOwnFigure final : public UIView {
  VIEW(UIOwnFigure)

 public:
  void SetDoing(std::string emoteId) { _doing = std::move(emoteId); }
  void SetLook(std::string name) { _look = std::move(name); }

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;

 private:
  Ref<UIImage> _image;
  std::string _doing, _look;
};

// The name of a page, beside the user, who stands on its first group and shows what it is about.
class UISettingsTop : public UIView {
  VIEW(UISettingsTop)

 public:
  void SetKey(const std::string& key);
  void SetDoing(const std::string& emoteId);

 protected:
  void OnCreated() override;

 private:
  Ref<UILabel> _title;
  Ref<UIOwnFigure> _who;
};

// A page of settings. Its rows stand in the markup; Bind says what they do, by their names.
class UISettingsView : public UINavigationView {
  ELEMENT(UISettingsView)

 protected:
  void OnDisplayBegin() override;
  template <class T = VisualElement>
  T& Find(std::string_view name) const {
    auto found = Q<T>(name);
    if (!found) throw Error(fmt::format("{} has no {}", ClassName(), name));
    return *found;
  }
  void OnPress(std::string_view row, std::function<void()> action);
  template <class Page>
  void Opens(std::string_view row) {
    OnPress(row, [this] { Push(UIView::Instantiate<Page>()); });
  }
  void Push(Ref<UIView> page);
  void GoBack();
  UIButton& AddMainButton(LocalizedString text);  // at the end of the header

  void BeginWith(UITextField& field);  // whoever comes here can type at once
  // With a press, or the Return key in one of the fields.
  static void OnSubmit(UIButton& button, std::initializer_list<UITextField*> fields, std::function<void()> action);
  void OnToggle(std::string_view toggle, std::function<void(bool)> action);
  static void OnTyped(UITextField& field, std::function<void(const std::string& text)> action);
  void Keeps(std::string_view toggle, const Setting<bool>& setting, std::function<void(bool)> then = {});

  // A press offers the choices on a page of their own.
  struct Choice {
    std::string Title, Description{};
    std::vector<std::string> Names;
    std::function<int()> Get;
    std::function<void(int)> Set;
  };
  std::function<void()> Offers(std::string_view row, Choice choice);  // shows again what is set

 private:
  UITextField* _firstField = nullptr;
};

}  // namespace Vaziza::UI
