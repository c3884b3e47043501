#pragma once
#include "engine/text/TextEditor.h"
#include "engine/ui/Panel.h"

namespace Vaziza::Engine {

class Window;

// The one place where text is edited: a box that lies exactly over the field being edited, which hides its own text
// meanwhile. It stands in for what telephones lay over a field together with their keyboard, and is driven like that: a
// field shows it, keeps it in its place and hears of each new text.
class EditOverlay final : public IClipboard {
 public:
  struct Setup {
    bool multiline = false;
    bool password = false;
    bool goesOnAtEnd = false;  // wherever one presses
    int maxLength = -1;  // in characters as users see them; -1: any
    TextAnchor align = TextAnchor::UpperLeft;
    LanguageDirection direction = LanguageDirection::LeftToRight;
    std::function<bool(std::string_view)> accepts{};  // a new text that it refuses leaves the old one
  };
  struct Look {
    Rect rect;  // that the text takes, on the panel
    float fontSize = 16;
    FontStyle fontStyle = FontStyle::Normal;
    Color color = Color::Black();
    friend bool operator==(const Look&, const Look&) = default;
  };
  // To whoever showed the overlay last.
  struct Callbacks {
    std::function<void(const std::string& text)> textChanged;
    std::function<void(const std::string& text)> valueRejected{};
    std::function<void()> returned{};     // Return, in a text of one line
    std::function<void()> deletedBack{};  // Backspace
    std::function<void()> composed{};     // by an input method, which isn't in the text yet
    std::function<void()> pressed{};      // anything, which may need the text
  };

  static EditOverlay& Current();
  void SetWindow(Window* window) { _window = window; }  // for the clipboard and input methods

  void Show(const Ref<Panel>& panel, std::string_view text, const Look& look, Setup setup, Callbacks callbacks);
  void Hide();
  bool IsShown() const { return _box != nullptr; }
  void SetLook(const Look& look);
  void SetSetup(Setup setup);

  const std::string& Text() const { return _editor.Text(); }
  void SetText(std::string_view text);
  void Select(size_t anchor, size_t caret);  // in bytes of the text
  size_t Caret() const { return _editor.Caret(); }
  Rect CaretArea() const;  // on the panel
  void ReplaceSelection(std::string_view text);
  bool IsComposing() const;
  void FinishComposition();  // before the field is left

 private:
  class Box;
  std::string ReadText() override;
  void WriteText(const std::string& text) override;

  bool Take(const AnyInput& input);
  bool Press(const KeyInput& input);
  void Edit(const std::function<void(TextEditor&)>& edit);
  void TellWindow();

  Window* _window = nullptr;
  TextEditor _editor{*this};
  Ref<Panel> _panel;
  Ref<Box> _box;
  Look _look;
  Setup _setup;
  Callbacks _callbacks;
  std::optional<std::string> _rejected;
  std::string _clipboard;  // without a window
};

}  // namespace Vaziza::Engine
