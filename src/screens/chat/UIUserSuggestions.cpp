/*
 * Offers users while a word that starts with '@' is written at the end of a text field. Changes
 * are debounced into OnTyped, which drops edits elsewhere in the text, while focus goes straight
 * to Update. Update passes the last word to Search, and the newest answer reaches Show, which
 * fills the list and follows the field as it moves. Pick reports the user, writes the name if the
 * options say so, and hides the list.
 */
#include "screens/chat/UIUserSuggestions.h"

#include "device/Screen.h"
#include "screens/chat/UIWhisperSuggestionCell.h"
#include "social/User.h"
#include "social/UserLists.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserSuggestions, UIView)

namespace {

constexpr size_t ShortestText = 4;  // before it is looked for somebody

}  // namespace

// "hello @al" gives "@al", and a text that ends in a blank gives an empty word. The result points
// into the argument and must not outlive it.
std::string_view LastWord(std::string_view text) {
  const size_t blank = text.find_last_of(" \t\r\n");
  return blank == text.npos ? text : text.substr(blank + 1);
}

void UIUserSuggestions::Bind() {
  _soon.OnReady = [this] { OnTyped(); };
  SetDisplay(false);
}

void UIUserSuggestions::Attach(UITextField& field, Options options) {
  Detach();
  _field = std::static_pointer_cast<UITextField>(field.Share());
  _options = std::move(options);
  _listening.push_back(field.RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto& change) {
    _before = change.previousValue;
    _soon.Start();
  }));
  _listening.push_back(field.RegisterCallback<Engine::FocusInEvent>([this](auto&) { Update(_field->Value()); }));
  _listening.push_back(field.RegisterCallback<Engine::FocusOutEvent>([this](auto&) { HideUserSuggestions(); }));
  _listening.push_back(field.RegisterCallback<Engine::KeyDownEvent>([this](auto& event) {
    // _first stays set after the list is hidden, so it does not suffice to check it alone.
    if (event.key != Engine::Key::Tab || !_first || !IsDisplayed()) return;
    event.PreventDefault();  // or it leads out of the field
    Pick(_first);
  }));
  AddToScreen(std::static_pointer_cast<UIView>(Share()));
}

void UIUserSuggestions::Detach() {
  _listening.clear();
  // Has to stop before _field is cleared, since OnTyped uses the field without a check.
  _soon.Stop();
  _search.Cancel();
  _following.Close();
  if (!std::exchange(_field, nullptr)) return;
  RemoveFromHierarchy();
  _options = {};
}

void UIUserSuggestions::HideUserSuggestions() {
  // Otherwise an answer still under way would bring the list back.
  _search.Cancel();
  _following.Close();
  SetDisplay(false);
}

// Only who writes on at the end means somebody.
void UIUserSuggestions::OnTyped() {
  const std::string& text = _field->Value();
  if (text == _before) return;
  // Adding or deleting at the end leaves one text a prefix of the other. "a @bo" changed to "xa
  // @bo" does not, and hides the list.
  if (Utf16Length(text) < ShortestText || !(text.starts_with(_before) || _before.starts_with(text))) {
    return HideUserSuggestions();
  }
  Update(text);
}

void UIUserSuggestions::Update(std::string_view text) {
  const auto word = LastWord(text);
  // A lone '@' names nobody yet. "@Al" is looked for as "al".
  if (word.size() > 1 && word.starts_with('@')) Search(ToLower(word.substr(1)));
  else HideUserSuggestions();
}

void UIUserSuggestions::Search(std::string name) {
  _search.Run([this, name](Newest::Turn turn) -> Task<> {
    auto among = _options.AmongUserIds ? std::optional(_options.AmongUserIds()) : std::nullopt;
    const auto users = co_await AutocompleteUsers(name, std::move(among));
    if (!turn.IsNewest()) co_return;
    if (users.empty()) SetDisplay(false);
    else Show(name, users);
  });
}

void UIUserSuggestions::Show(const std::string& name, const std::vector<Ref<User>>& users) {
  UIView::ClearAndDisposeChildren(*_scrollView);
  _first = users.front();
  for (auto& user : users) {
    auto cell = UIWhisperSuggestionCell::Instantiate(user);
    BindPress(*cell, [this, user] { Pick(user); });
    _scrollView->Add(cell);
  }
  SetDisplay(true);
  Place(name);
  // Its page may still slide in, and the field grows with its text.
  _following = Schedule([this, name, area = _field->WorldBound()]() mutable {
    const Rect now = _field->WorldBound();
    // A search without results hides the list but leaves this running, hence the check for
    // display.
    if (std::exchange(area, now) != now && IsDisplayed()) Place(name);
  }, {.every = 0});
}

// Above or below the name that is being written; beside the field only if there is little room there.
void UIUserSuggestions::Place(const std::string& name) {
  constexpr float enough = 180, part = 0.7f;  // of the room that it may take
  const auto* parent = PhysicalParent();
  if (!parent) return;
  const auto caret = _field->CaretArea();
  Rect field = _field->WorldBound();
  const Rect screen = parent->WorldBound();
  // Counts a tall field only as far as its text goes: for a field from 0 to 100 and a caret from
  // 10 to 30, 70 are free below, so the field is taken to end at 40.
  if (caret && field.Max().y - caret->Max().y > caret->height) {  // with room for further lines
    field.height = caret->Max().y + caret->height / 2 - field.y;
  }
  const float above = field.y - screen.y, below = screen.Max().y - Screen::KeyboardHeight() - field.Max().y;
  const float right = screen.Max().x - field.Max().x, left = field.x - screen.x;
  const float most = std::max(above, below);
  // With 120 above, 100 below and 300 to the right, 120 is less than 180 and 300 is more than 120,
  // so the list goes beside the field.
  const bool isBeside = most < enough && std::max(right, left) > most;
  auto& style = Style();
  // Sides set by an earlier placement would otherwise still apply next to the new ones.
  style.Clear();
  style.SetMaxHeight(part * (isBeside ? screen.height : most));
  // On a screen 800 high with a field from 500 to 540, bottom is 300, which ends the list at the
  // top of the field. Beside it, 260 lines up the lower edges.
  if (above >= below) style.SetBottom(screen.height - above - (isBeside ? field.height : 0));
  else style.SetTop(above + (isBeside ? 0 : field.height));
  if (isBeside) {
    if (right >= left) style.SetLeft(field.Max().x - screen.x);
    else style.SetRight(screen.width - left);
    return;
  }
  const auto& text = *_field->InputPart()->TextPart();
  // The caret stands after the name, so its width leads back to the '@': a caret at 200 and a
  // width of 50 give 150.
  const float begin = (caret ? caret->x : field.x) - text.MeasureText("@" + name).x;
  const float width = CalculateSize().x;
  // The inner max keeps the upper bound from falling below 0 when the list is wider than the
  // screen, which std::clamp does not allow.
  style.SetLeft(std::clamp(begin - screen.x, 0.0f, std::max(screen.width - width, 0.0f)));
}

void UIUserSuggestions::Pick(const Ref<User>& user) {
  // OnPick may detach this view and clear _field; the copy keeps the field for what follows.
  const auto field = _field;
  if (_options.OnPick) _options.OnPick(user);
  if (_options.AppliesSuggestion && field) {
    const std::string& text = field->Value();
    const auto word = LastWord(text);
    if (!word.empty()) {
      // word points into the field's own value, so the new text is complete before SetValue
      // replaces it.
      field->SetValue(fmt::format("{}@{} ", text.substr(0, text.size() - word.size()), user->Name));
      field->SelectTextEnd();
    }
  }
  HideUserSuggestions();
}

}  // namespace Vaziza::UI
