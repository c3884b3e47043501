#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace Lua {
class ScriptWorld;
}

namespace UI {

// The root of what a world's script shows. Controls below it speak the world's texts.
class UILuaView : public UIView {
  ELEMENT(UILuaView)

 public:
  Lua::ScriptWorld* World() const;  // none once it has ended
};

// A text of the world that the element stands in. It waits until the element stands there.
class WorldText {
 public:
  using Values = std::array<std::string, 5>;
  explicit WorldText(UILabel& label) : _label(label) {}

  void Set(LocalizedString text, Values values) { Wait(text, {}, std::move(values)); }
  void SetKey(std::string key, Values values) { Wait(std::move(key), {}, std::move(values)); }
  void SetPlural(LocalizedString text, double count, Values values) { Wait(text, count, std::move(values)); }
  void Show();

 private:
  void Wait(std::variant<std::monostate, std::string, LocalizedString> text, std::optional<double> count, Values values);

  UILabel& _label;
  std::variant<std::monostate, std::string, LocalizedString> _text;
  std::optional<double> _count;
  Values _values;
};

class UILocalizedLabel : public UILabel {
  ELEMENT(UILocalizedLabel)

 public:
  UILocalizedLabel();
  WorldText Words{*this};
  void SetWorldKey(std::string key) { Words.SetKey(std::move(key), {}); }
};

class UILocalizedButton : public UIButton {
  ELEMENT(UILocalizedButton)

 public:
  UILocalizedButton() = default;
  explicit UILocalizedButton(LocalizedString text);
  explicit UILocalizedButton(std::string key);
};

class UILocalizedTextField : public UITextField {
  ELEMENT(UILocalizedTextField)

 public:
  UILocalizedTextField();
  void SetWorldPlaceholder(LocalizedString text);
  void SetWorldPlaceholderKey(std::string key);

 private:
  void ShowPlaceholder();
  std::string _placeholder;  // its key
};

}  // namespace UI

}  // namespace Vaziza
