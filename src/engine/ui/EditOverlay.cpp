/*
 * Edits the text of whichever field asks for it, in a box laid over that field on its panel. Show
 * hides what was there, sets up the editor and makes Take the panel's receiver of input; Hide
 * undoes this. Changes by keys, typed text and pointer pass through Edit, which works on the
 * editor, lets the box lay the text out anew and only then calls back to the field. The box's
 * Refresh also publishes the selection and tells the window where the caret is. Setup, look and
 * text given from outside refresh the box without passing through Edit.
 */
#include "engine/ui/EditOverlay.h"

#include "engine/ui/ElementInternals.h"
#include "engine/ui/InterfaceAssets.h"
#include "engine/ui/PanelPointers.h"
#include "engine/ui/TextSelection.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

static TextSelection s_selection;
TextSelection EditedSelection() { return s_selection; }

// Follows key events alone, up as well as down; Hide leaves it as it is.
static bool s_isShiftHeld = false;
bool IsEditedWithShift() { return s_isShiftHeld; }

// Hide clears these, and Show calls Hide for a box that is still open, so what is set before such
// a Show is lost.
static ClickSelection s_clicks;
void SetClickSelection(const ClickSelection& selection) { s_clicks = selection; }

// Shows what fits of the text, its caret and what is selected, and puts the caret where the pointer goes.
class EditOverlay::Box final : public VisualElement {
 public:
  explicit Box(EditOverlay& overlay) : _overlay(overlay), _page(Make<Page>(*this)) {
    Style().SetPosition(Position::Absolute);
    Style().SetOverflow(Overflow::Hidden);
    AddPhysical(_page);
    RegisterCallback<PointerDownEvent>([this](PointerDownEvent& event) {
      _selecting.Close();
      _pointer = PlaceOf(event);
      const TextCaret caret = _text.CaretAt(_pointer + _scroll);
      CapturePointer(event.pointerId);
      _overlay.Edit([&](TextEditor& editor) {
        // A third click without `lineByThree` still selects the word if `wordByTwo` is set;
        // otherwise it places the caret like a single one.
        if (event.clickCount > 2 && s_clicks.lineByThree) editor.SelectParagraphAt(caret);
        else if (event.clickCount > 1 && s_clicks.wordByTwo) editor.SelectWordAt(caret);
        else editor.MoveTo(caret, event.ShiftKey());
      });
    }).Keep();
    RegisterCallback<PointerUpEvent>([this] {
      _selecting.Close();
      // The first release uses this up, even if a drag has selected something, which then stays
      // selected.
      if (!std::exchange(s_clicks.allByFirst, false) || s_selection.anchor != s_selection.caret) return;
      _overlay.Edit([](TextEditor& editor) { editor.SelectAll(); });
    }).Keep();
    RegisterCallback<PointerMoveEvent>([this](PointerMoveEvent& event) {
      // Moves after a double click are left out, or they would replace the selected word.
      if (!HasPointerCapture(event.pointerId) || event.clickCount > 1) return;
      constexpr float tremor = 8;  // of a finger that only taps
      const Vector2 place = PlaceOf(event), way = place - _pointer;
      // For a pointer other than the mouse, a way of (5, 6) gives 61, less than 64, and is still a
      // tap. Once the timer runs, short ways count too.
      const bool isTap = !_selecting && event.pointerId != MousePointer && Dot(way, way) < tremor * tremor;
      if (isTap) return;
      _pointer = place;
      SelectToPointer(0);
      // Beyond the edge the text comes line by line, however fast and far the pointer went.
      if (_selecting) return;
      // Repeats while the pointer rests, since no moves arrive then. Each run reaches up to one
      // caret height past the edge, and the refresh after it scrolls there, so the next run gets
      // further.
      _selecting = Schedule([this, id = event.pointerId] {
        if (HasPointerCapture(id)) return SelectToPointer(CaretArea().height);
        _selecting.Close();  // a list scrolls: nothing was meant to be selected
        _overlay.Edit([](TextEditor& editor) { editor.Select(editor.Anchor(), editor.Anchor()); });
      }, {.delay = 0.05, .every = 0.05});
    }).Keep();
    RegisterCallback<PointerCancelEvent>([this] { _selecting.Close(); }).Keep();
    RegisterCallback<WheelEvent>([this](WheelEvent& event) {
      Turn(event);
      event.StopPropagation();
    }).Keep();
    Schedule(
        [this] {
          _showsCaret = !_showsCaret;
          _page->MarkDirtyRepaint();
        },
        {.delay = Blink, .every = Blink})
        .Keep();
  }

  const TextLayout& Text() const { return _text; }
  Rect CaretArea() const { return _text.AreaOf(_shown.caret); }
  Vector2 Scroll() const { return _scroll; }  // how much of the text is out of sight

  static constexpr float CaretWidth = 1.5f;

  // The field, which has been pressed there, shows the beginning of its text. Lists around it take the pointer when they
  // scroll.
  void BeginAt(const PointerDownEvent& press) {
    // Show has just scrolled to the caret at the end. Back at zero, the pressed place needs no
    // scroll added to find its character.
    _scroll = {};
    _pointer = PlaceOf(press);
    _overlay.Edit([&](TextEditor& editor) { editor.MoveTo(_text.CaretAt(_pointer), false); });
    if (press.pointerId == MousePointer) CapturePointer(press.pointerId);
  }

  void Refresh(bool followsCaret = true) {  // something about the text is different
    s_selection = {_overlay._editor.Anchor(), _overlay._editor.Caret()};
    auto& [rect, fontSize, fontStyle, color] = _overlay._look;
    TextFormat format;
    format.size = fontSize;
    format.fontStyle = fontStyle;
    format.color = color;
    format.anchor = _overlay._setup.align;
    format.whiteSpace = _overlay._setup.multiline ? WhiteSpace::PreWrap : WhiteSpace::Pre;
    format.direction = _overlay._setup.direction;
    format.order = TextOrder::Logical;
    format.richText = false;
    _shown = _overlay._editor.Show();
    _text = InterfaceAssets::Get()->Text().LayOut(_shown.text, format, rect.Size());

    // The caret stays in sight, also behind a text that fills its field.
    const Rect caret = CaretArea();
    // The caret's own width comes on top, so that it fits behind a full line. It also keeps the
    // bounds of `follow` in order, even for a rect without width: std::clamp must not get a lower
    // bound above the upper.
    const float width = std::max(rect.width, 0.0f) + CaretWidth;
    // Moves no further than needed: in a room of 100, a caret from 130 to 131.5 turns a scroll of
    // 0 into 31.5, while a scroll of 50 stays.
    auto follow = [](float scroll, float from, float to, float room) { return std::clamp(scroll, to - room, from); };
    if (followsCaret) {
      _scroll = {follow(_scroll.x, caret.x, caret.x + CaretWidth, width),
                 rect.height > caret.height ? follow(_scroll.y, caret.y, caret.Max().y, rect.height) : caret.y};
    }
    // The field may have grown, or the text is shorter: Arabic reaches beyond the left.
    _scroll.x = std::min(_scroll.x, std::max(_text.size.x - rect.width, 0.0f));
    // Text 300 wide in a field of 200 may scroll from -100 to 100; text that fits stays at 0.
    _scroll.x = std::max(_scroll.x, std::min(rect.width - _text.size.x, 0.0f));
    _scroll.y = std::min(_scroll.y, std::max(_text.size.y - rect.height, 0.0f));
    if (rect.height > caret.height) _scroll.y = std::max(_scroll.y, 0.0f);
    ShowScroll();
    _page->Style().SetWidth(std::max(rect.width, _text.size.x + CaretWidth));
    _page->Style().SetHeight(std::max(rect.height, _text.size.y));
    _showsCaret = true;
    _page->MarkDirtyRepaint();
    _overlay.TellWindow();
  }

 private:
  static constexpr double Blink = 0.5;

  class Page final : public VisualElement {  // all of the text
   public:
    explicit Page(Box& box) : _box(box) {
      SetPicking(PickingMode::Ignore);
      Style().SetPosition(Position::Absolute);
    }

   protected:
    void Paint(InterfaceShapes& shapes) override { _box.PaintText(shapes); }

   private:
    Box& _box;
  };

  Vector2 PlaceOf(const PointerEventBase& event) const {  // also before the first layout
    return {event.position.x - _overlay._look.rect.x, event.position.y - _overlay._look.rect.y};
  }

  void SelectToPointer(float beyond) {  // so much of what is out of sight at most
    const Vector2 size = _overlay._look.rect.Size();
    // With a height of 100 and a caret of 20, a pointer at 250 counts as 99 for `beyond` 0 and as
    // 119 for 20.
    const auto within = [beyond](float at, float end) { return std::clamp(at, -beyond, std::max(end, 0.0f) + beyond); };
    const Vector2 place{within(_pointer.x, size.x), within(_pointer.y, size.y - 1)};
    _overlay.Edit([&](TextEditor& editor) { editor.MoveTo(_text.CaretAt(place + _scroll), true); });
  }

  void Turn(const WheelEvent& event) {
    const float most = std::max(_text.size.y - _overlay._look.rect.height, 0.0f);
    const float scroll = std::clamp(_scroll.y + event.delta.y * CaretArea().height, 0.0f, most);
    if (scroll != _scroll.y) {
      _scroll.y = scroll;
      ShowScroll();
    } else if (const auto field = _overlay._panel->Focus().FocusedElement()) {  // what is around it scrolls
      // The box hangs at the root of the panel, so its own event would not pass the lists around
      // the field. A new one is sent from the field instead, once the text can scroll no further.
      auto passed = WheelEvent::GetPooled();
      passed->mousePosition = event.mousePosition;
      passed->delta = event.delta;
      passed->modifiers = event.modifiers;
      field->SendEvent(*passed);
    }
  }

  void ShowScroll() { _page->Style().SetTranslate(Engine::Translate{-_scroll.x, -_scroll.y}); }

  // Places here are those of the text; ShowScroll shifts the page instead. The selection comes
  // first, to lie under the text, and the caret last.
  void PaintText(InterfaceShapes& shapes) const {
    const Color color = _overlay._look.color;
    for (auto& area : _text.AreasOf(_shown.selectionBegin, _shown.selectionEnd)) {
      shapes.AddQuad(area, {}, color.WithAlpha(0.25f * color.a));
    }
    for (auto& area : _text.AreasOf(_shown.compositionBegin, _shown.compositionEnd)) {
      shapes.AddQuad({area.x, area.Max().y - 1, area.width, 1}, {}, color);
    }
    TextLook look;
    look.scale = ElementInternals::Of(*_page).meshPurpose.pixelsPerUnit;
    const auto field = _overlay._panel->Focus().FocusedElement();
    look.isOfStrangers = field && field->Mark();
    InterfaceAssets::Get()->AddText(shapes, _text, look);
    const Rect caret = CaretArea();
    if (_showsCaret) shapes.AddQuad({caret.x, caret.y, CaretWidth, caret.height}, {}, color);
  }

  EditOverlay& _overlay;
  Ref<Page> _page;
  TextEditor::Shown _shown;
  TextLayout _text;
  Vector2 _scroll;
  Vector2 _pointer;
  Connection _selecting;
  bool _showsCaret = true;
};

EditOverlay& EditOverlay::Current() {
  static EditOverlay overlay;
  return overlay;
}

void EditOverlay::Show(const Ref<Panel>& panel, std::string_view text, const Look& look, Setup setup,
                       Callbacks callbacks) {
  // Every panel has a focus of its own, but there is one keyboard.
  if (const auto other = _panel; other && other != panel) other->Focus().Focus(nullptr);
  // Before the new values are set, because Hide clears the panel, callbacks and look.
  Hide();
  _panel = panel;
  _callbacks = std::move(callbacks);
  _box = Make<Box>(*this);
  SetSetup(std::move(setup));
  SetLook(look);
  // Directly, not through Edit: the field knows this text and gets no `textChanged` for it.
  _editor.SetText(text);
  _editor.Select(_editor.Text().size(), _editor.Text().size());
  panel->VisualTree()->Add(_box);
  panel->GetPointers().editor = [this](const AnyInput& input) { return Take(input); };
  _box->Refresh();
  if (const auto* press = panel->GetPointers().press) _box->BeginAt(*press);
}

void EditOverlay::Hide() {
  if (!_box) return;
  // Taken out before anything is called, so that a Hide from within returns at once.
  const auto box = std::exchange(_box, nullptr);
  const auto panel = std::exchange(_panel, nullptr);
  s_selection = {};
  s_clicks = {};
  panel->GetPointers().editor = nullptr;
  _callbacks = {};
  // SetLook ignores a look equal to the last one, so a new box at the same place would otherwise
  // not get its position.
  _look = {};  // the next box has none yet
  box->RemoveFromHierarchy();
  if (_window) _window->StopTextInput();
}

void EditOverlay::SetLook(const Look& look) {
  if (!_box || _look == look) return;
  // Compares sizes only: while a field just travels, text that the wheel has scrolled away from
  // the caret stays there.
  const bool isMoved = _look.rect.Size() == look.rect.Size();
  _look = look;
  auto& style = _box->Style();
  style.SetLeft(look.rect.x);
  style.SetTop(look.rect.y);
  // Hidden overflow would cut off a caret behind a full line.
  style.SetWidth(look.rect.width + Box::CaretWidth);
  style.SetHeight(look.rect.height);
  _box->Refresh(!isMoved);
}

void EditOverlay::SetSetup(Setup setup) {
  _setup = std::move(setup);
  _editor.SetUp({.multiline = _setup.multiline,
                 .password = _setup.password,
                 .goesOnAtEnd = _setup.goesOnAtEnd,
                 .maxLength = _setup.maxLength,
                 .accepts = [this](std::string_view text) {
                   if (!_setup.accepts || _setup.accepts(text)) return true;
                   // Kept for Edit, which reports it after the editor is done.
                   _rejected = text;
                   return false;
                 }});
  if (_box) _box->Refresh();
}

void EditOverlay::SetText(std::string_view text) {
  // A field may answer `textChanged` with the same text; the editor is then left alone, with its
  // caret.
  if (text == _editor.Text()) return;
  _editor.SetText(text);
  if (_box) _box->Refresh();
}

void EditOverlay::Select(size_t anchor, size_t caret) {
  Edit([&](TextEditor& editor) { editor.Select(anchor, caret); });
}

void EditOverlay::ReplaceSelection(std::string_view text) {
  Edit([&](TextEditor& editor) { editor.Insert(text); });
}

bool EditOverlay::IsComposing() const {
  const auto shown = _editor.Show();
  return shown.compositionBegin != shown.compositionEnd;
}

void EditOverlay::FinishComposition() {
  if (!IsComposing()) return;
  if (_window) _window->StopTextInput();  // until the next refresh: the input method would go on with the same text
  Edit([](TextEditor& editor) { editor.FinishComposition(); });
}

std::string EditOverlay::ReadText() { return _window ? _window->Clipboard() : _clipboard; }

void EditOverlay::WriteText(const std::string& text) {
  if (_window) _window->SetClipboard(text);
  else _clipboard = text;
}

// Moving the caret may change the text too: what an input method was working on belongs to it then.
void EditOverlay::Edit(const std::function<void(TextEditor&)>& edit) {
  // What an earlier call left must not be reported for this one.
  _rejected.reset();
  const std::string before = _editor.Text();
  edit(_editor);
  const bool changed = _editor.Text() != before;
  if (_box) _box->Refresh();
  // Whoever hears of this may hide the overlay or show it elsewhere.
  const auto callbacks = _callbacks;
  // Emptied before the call, which may lead to another Edit.
  if (_rejected && callbacks.valueRejected) callbacks.valueRejected(*std::exchange(_rejected, std::nullopt));
  if (changed && callbacks.textChanged) callbacks.textChanged(std::string(_editor.Text()));
}

// Returns whether the input is used up here. Pointer input is not: it ends a composition and goes
// on, to the box too.
bool EditOverlay::Take(const AnyInput& input) {
  if (auto* text = std::get_if<TextInput>(&input)) {
    ReplaceSelection(text->text);
    return true;
  }
  if (auto* composition = std::get_if<CompositionInput>(&input)) {
    std::string_view rest = composition->text;
    // The caret comes in code points, the editor counts bytes: in "né" a caret of 2 becomes 3. One
    // past the end becomes the text's size.
    for (int i = 0; i < composition->caret && !rest.empty(); ++i) TakeCodePoint(rest);
    const size_t caret = composition->text.size() - rest.size();
    Edit([&](TextEditor& editor) { editor.Compose(composition->text, caret); });
    // A copy, since the callee may hide the overlay and so clear `_callbacks`.
    if (const auto composed = _callbacks.composed) composed();
    return true;
  }
  if (std::holds_alternative<PointerInput>(input)) {
    FinishComposition();
    if (const auto pressed = _callbacks.pressed) pressed();
    return false;
  }
  auto* key = std::get_if<KeyInput>(&input);
  return key && Press(*key);
}

// Apart from the keys left to the surroundings, releases are claimed like presses but change
// nothing except the state of shift.
bool EditOverlay::Press(const KeyInput& input) {
  const bool control = input.modifiers.control, shift = input.modifiers.shift;
  s_isShiftHeld = shift;
  auto move = [&](CaretMotion motion) {
    if (input.down) Edit([&](TextEditor& editor) { editor.Move(motion, shift, _box->Text()); });
    return true;
  };
  auto edit = [&](auto action) {
    if (input.down) Edit(action);
    return true;
  };
  switch (input.key) {
    case Key::Tab:
    case Key::Escape:
    case Key::PageUp:
    case Key::PageDown: return false;  // concern what is around the field
    case Key::Left: return move(control ? CaretMotion::WordLeft : CaretMotion::Left);
    case Key::Right: return move(control ? CaretMotion::WordRight : CaretMotion::Right);
    case Key::Up: return move(CaretMotion::Up);
    case Key::Down: return move(CaretMotion::Down);
    case Key::Home: return move(control ? CaretMotion::TextStart : CaretMotion::LineStart);
    case Key::End: return move(control ? CaretMotion::TextEnd : CaretMotion::LineEnd);
    case Key::Delete: return edit([&](TextEditor& editor) { editor.DeleteForward(control); });
    case Key::Backspace: {
      // Copied first, because the edit may call back and hide the overlay. It is called even if
      // there was nothing to delete.
      const auto deleted = _callbacks.deletedBack;
      edit([&](TextEditor& editor) { editor.DeleteBack(control); });
      if (input.down && deleted) deleted();
      return true;
    }
    case Key::Enter:
      if (_setup.multiline) return edit([&](TextEditor& editor) { editor.Insert("\n"); });
      if (const auto returned = _callbacks.returned; input.down && returned) returned();
      return true;
    default: break;
  }
  // Letters come as TextInput, so their keys are claimed here without effect.
  if (!control || !input.down) return true;
  if (input.key == Key('a')) {
    edit([](TextEditor& editor) { editor.SelectAll(); });
  } else if (input.key == Key('c')) {
    _editor.Copy();
  } else if (input.key == Key('x')) {
    edit([&](TextEditor& editor) { editor.Cut(); });
  } else if (input.key == Key('v')) {
    edit([&](TextEditor& editor) { editor.Paste(); });
  } else if (input.key == Key('z') || input.key == Key('y')) {
    edit([&](TextEditor& editor) { shift || input.key == Key('y') ? editor.Redo() : editor.Undo(); });
  }
  return true;
}

Rect EditOverlay::CaretArea() const {
  if (!_box) return {};
  // From the text to the panel: a field at 50, a caret at 130 and a scroll of 31.5 give 148.5.
  const Rect caret = _box->CaretArea();
  const Vector2 scroll = _box->Scroll();
  return {_look.rect.x + caret.x - scroll.x, _look.rect.y + caret.y - scroll.y, 1, caret.height};
}

// Input methods show their suggestions at the caret.
void EditOverlay::TellWindow() {
  // Runs at the end of each Refresh, which is how text input starts again after FinishComposition
  // has stopped it.
  if (!_window || !_panel) return;
  const Rect caret = CaretArea();
  _window->StartTextInput(_panel->Space().ToDisplay(PanelRect{caret.x, caret.y, caret.width, caret.height}));
}

}  // namespace Vaziza::Engine
