/*
 * Gives Lua the widgets whose words come from a world's own localized texts. Widgets built by
 * scripts here come from Make, which asks the WorldElements at hand for them. Label methods turn
 * their optional arguments into one set of values and hand it to the label's Words along with a
 * text, a key or a count.
 */
#include "screens/worlds/LocalizedControls.h"

#include "scripting/Binding.h"
#include "scripting/WorldElements.h"

// Controls that speak the world's own texts.
namespace Vaziza::Lua {

namespace {

using UI::UILocalizedButton;
using UI::UILocalizedTextField;
using UI::WorldText;
using Text = std::optional<std::string>;

// The template arguments fix the exact signature, so that &Make<UILocalizedButton, std::string>
// can be named as one constructor among several.
template <class T, class... A>
Ref<T> Make(A... arguments) { return WorldElements::Here().Make<T>(std::move(arguments)...); }

// A missing text becomes an empty string and keeps its place: "Ann", nil, "3" gives "Ann", "",
// "3". The values need room for five texts, because transform writes from begin() on without a
// check.
WorldText::Values Values(std::initializer_list<const Text*> texts) {
  WorldText::Values values;
  std::ranges::transform(texts, values.begin(), [](auto* text) { return text->value_or(""); });
  return values;
}

template <class L>
struct Label {
  static Ref<L> New(LocalizedString text, Text a, Text b, Text c, Text d, Text e) {
    auto label = Make<L>();
    SetText(*label, text, a, b, c, d, e);
    return label;
  }
  static Ref<L> NewOfKey(std::string key, Text a, Text b, Text c, Text d, Text e) {
    auto label = Make<L>();
    SetKey(*label, std::move(key), a, b, c, d, e);
    return label;
  }
  static void SetText(L& label, LocalizedString text, Text a, Text b, Text c, Text d, Text e) {
    label.Words.Set(text, Values({&a, &b, &c, &d, &e}));
  }
  static void SetKey(L& label, std::string key, Text a, Text b, Text c, Text d, Text e) {
    label.Words.SetKey(std::move(key), Values({&a, &b, &c, &d, &e}));
  }
  // The count travels apart from the texts, which leaves four of them instead of five.
  static void SetPlural(L& label, LocalizedString text, double count, Text a, Text b, Text c, Text d) {
    label.Words.SetPlural(text, count, Values({&a, &b, &c, &d}));
  }
};
template <class L, class Base>
Binding<L> BindLabel(const char* name) {
  auto binding = Bind<L, Base>(name);
  binding.template New<&Make<L>, &Label<L>::New, &Label<L>::NewOfKey>()
      .template Method<"SetKey", &Label<L>::SetKey>().template Method<"SetText", &Label<L>::SetText>()
      .template Method<"SetPluralText", &Label<L>::SetPlural>();
  return binding;
}

const Bound label = BindLabel<UI::UILocalizedLabel, UI::UILabel>("UILocalizedLabel");
const Bound outlinedLabel = BindLabel<UI::UILocalizedOutlinedLabel, UI::UIOutlinedLabel>("UILocalizedOutlinedLabel");

const Bound button = Bind<UILocalizedButton, UI::UIButton>("UILocalizedButton")
    .New<&Make<UILocalizedButton>, &Make<UILocalizedButton, LocalizedString>, &Make<UILocalizedButton, std::string>>();

const Bound textField = Bind<UILocalizedTextField, UI::UITextField>("UILocalizedTextField")
    .New<&Make<UILocalizedTextField>>()
    .Method<"SetPlaceholderText", &UILocalizedTextField::SetWorldPlaceholder>();

// Has no New here, so this binding offers scripts no constructor.
const Bound view = Bind<UI::UILuaView, UI::UIView>("UILuaView");

}  // namespace

}  // namespace Vaziza::Lua
