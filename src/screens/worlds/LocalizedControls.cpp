/*
 * Writes a world's own texts into labels, buttons and text fields. An element looks upwards for a
 * UILuaView, which leads through its mark to the client and to the world with its WorldTexts. An
 * element may get its text before it stands below such a view, so labels and keyed placeholders
 * store it first, and attaching to a panel tries again.
 */
#include "screens/worlds/LocalizedControls.h"

#include "world3d/GameClient.h"
#include "world3d/WorldTexts.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UILuaView, UIView)
ELEMENT_CLASS(UILocalizedLabel, UILabel, {"key", &UILocalizedLabel::SetWorldKey})
ELEMENT_CLASS(UILocalizedOutlinedLabel, UIOutlinedLabel, {"key", &UILocalizedOutlinedLabel::SetWorldKey})
ELEMENT_CLASS(UILocalizedButton, UIButton)
ELEMENT_CLASS(UILocalizedTextField, UITextField, {"placeholder", &UILocalizedTextField::SetWorldPlaceholderKey})

static WorldTexts* TextsFor(const Engine::VisualElement& element) {
  // Null when no UILuaView stands above the element or its world can't be found; callers then
  // leave the element as it is.
  const auto* view = element.GetFirstAncestor<UILuaView>();
  auto* world = view ? view->World() : nullptr;
  return world ? &world->Part<WorldTexts>() : nullptr;
}

Lua::ScriptWorld* UILuaView::World() const {
  auto* client = GameClient::WithMark(Mark());
  return client ? &client->World() : nullptr;
}

// --- Texts

void WorldText::Wait(std::variant<std::monostate, std::string, LocalizedString> text, std::optional<double> count,
                     Values values) {
  _text = std::move(text);
  _count = count;
  _values = std::move(values);
  Show();
}

// May run again at any time, for what was set stays stored. A missing world, an unset text or an
// unknown key leaves the label untouched, and a key is looked up anew on each call.
void WorldText::Show() {
  auto* texts = TextsFor(_element);
  LocalizedString text;
  if (!texts || _text.index() == 0) return;
  if (const auto* known = std::get_if<LocalizedString>(&_text)) text = *known;
  else if (!texts->TryGetString(std::get<std::string>(_text), text)) return;
  const std::vector<LocalizedValue> values(_values.begin(), _values.end());
  _write(_count ? texts->FormatPlural(text, *_count, values) : texts->Format(text, values));
}

UILocalizedLabel::UILocalizedLabel() {
  RegisterCallback<Engine::AttachToPanelEvent>([this] { Words.Show(); }).Keep();
}

UILocalizedOutlinedLabel::UILocalizedOutlinedLabel() {
  RegisterCallback<Engine::AttachToPanelEvent>([this] { Words.Show(); }).Keep();
}

UILocalizedButton::UILocalizedButton(LocalizedString text) {
  // The button stores no text itself: the label inside it has its own callback and fills itself
  // once it stands in a world.
  auto label = Engine::Make<UILocalizedLabel>();
  label->Words.Set(text, {});
  Add(label);
}
UILocalizedButton::UILocalizedButton(std::string key) {
  auto label = Engine::Make<UILocalizedLabel>();
  label->SetWorldKey(std::move(key));
  Add(label);
}

UILocalizedTextField::UILocalizedTextField() {
  RegisterCallback<Engine::AttachToPanelEvent>([this] { ShowPlaceholder(); }).Keep();
}

void UILocalizedTextField::SetWorldPlaceholder(LocalizedString text) {
  if (const auto* texts = TextsFor(*this)) SetPlaceholderText(std::string_view(texts->Format(text, {})));
}

void UILocalizedTextField::SetWorldPlaceholderKey(std::string key) {
  _placeholder = std::move(key);
  ShowPlaceholder();
}

void UILocalizedTextField::ShowPlaceholder() {
  auto* texts = TextsFor(*this);
  LocalizedString text;
  if (!_placeholder.empty() && texts && texts->TryGetString(_placeholder, text)) SetWorldPlaceholder(text);
}

}  // namespace Vaziza::UI
