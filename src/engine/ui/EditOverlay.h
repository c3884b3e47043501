#pragma once
#include "engine/text/TextEditor.h"
#include "engine/ui/Panel.h"

namespace Vaziza::Engine {

class Window;

// The one place where text is edited: a box that lies exactly over the field being edited, which hides its own text
// meanwhile. It stands in for what telephones lay over a field together with their keyboard, and is driven like that: a
// field shows it, keeps it in its place and hears of each new text.
class EditOverlay {
 public:
  struct Setup {
    bool multiline = false;
    bool password = false;
    int maxLength = -1;  // in characters as users see them; -1: any
    TextAnchor align = TextAnchor::UpperLeft;
    LanguageDirection direction = LanguageDirection::LeftToRight;
    std::string pattern{};  // that every text has to match as a whole; empty: any
  };
  struct Look {
    PanelRect rect;  // that the text takes
    float fontSize = 16;
    FontStyle fontStyle = FontStyle::Normal;
    Color color = Color::Black();
  };

  virtual ~EditOverlay() = default;
  static EditOverlay& Current();

  virtual void Show(const Ref<Panel>& panel, std::string text, const Look& look, const Setup& setup) = 0;
  virtual void SetLook(const Look& look) = 0;
  virtual void SetSetup(const Setup& setup) = 0;
  virtual void SetText(std::string text) = 0;
  virtual void Hide() = 0;
  virtual void Select(size_t begin, size_t end) = 0;         // in bytes of the text
  virtual void ReplaceSelection(std::string_view text) = 0;

  // To whoever showed it last.
  std::function<void(const std::string& text)> textChanged;
  std::function<void(const std::string& text)> valueRejected;  // the pattern or the limit refused it
  std::function<void()> returned;                              // Return, in a text of one line
  std::function<void()> deletedBack;                           // Backspace
};

}  // namespace Vaziza::Engine
