#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/text/TextLayout.h"

namespace Vaziza::Engine {

class IClipboard {
 public:
  virtual ~IClipboard() = default;
  virtual std::string ReadText() = 0;
  virtual void WriteText(const std::string& text) = 0;
};

enum class CaretMotion { Left, Right, WordLeft, WordRight, Up, Down, LineStart, LineEnd, TextStart, TextEnd };

// A text while it is edited, without window or drawing. It is kept in the order of typing. What is drawn is `Shown`,
// laid out in logical order and without tags; layouts and places of the pointer refer to that.
class TextEditor {
 public:
  struct Options {
    bool multiline = false;
    bool password = false;     // shows bullets, gives nothing to the clipboard
    bool goesOnAtEnd = false;  // wherever one presses
    int maxLength = -1;        // in characters as users see them; -1: any
    std::function<bool(std::string_view)> accepts{};  // a new text that it refuses leaves the old one
  };
  struct Shown {
    std::string text;
    size_t selectionBegin = 0, selectionEnd = 0;
    size_t compositionBegin = 0, compositionEnd = 0;  // to be underlined
    TextCaret caret;
  };

  explicit TextEditor(IClipboard& clipboard) : _clipboard(clipboard) {}

  const Options& Setup() const { return _options; }
  void SetUp(Options options) { _options = std::move(options); }

  const std::string& Text() const { return _text; }
  // Ends what can be undone. A caret at the end stays there. Takes a text of any length.
  void SetText(std::string_view text);
  Shown Show() const;

  // Positions count bytes. The caret is the end that moves while selecting.
  size_t Caret() const { return _caret.position; }
  size_t Anchor() const { return _anchor; }
  std::string_view SelectedText() const;
  void Select(size_t anchor, size_t caret);
  void SelectAll() { Select(0, _text.size()); }

  void Move(CaretMotion motion, bool select, const TextLayout& shown);
  void MoveTo(TextCaret shown, bool select);  // from TextLayout::CaretAt
  void SelectWordAt(TextCaret shown);
  void SelectParagraphAt(TextCaret shown);

  // All return whether the text changed.
  bool Insert(std::string_view text);  // in place of the selection
  bool DeleteBack(bool word = false);  // the selection, if there is one
  bool DeleteForward(bool word = false);
  bool Cut();
  bool Paste() {
    const auto text = _clipboard.ReadText();
    return !text.empty() && Insert(text);  // or it would delete what is selected
  }
  bool Undo();
  bool Redo();
  void Copy();

  // What an input method is still working on, in place of the selection. It belongs to the text once it is inserted,
  // or when the user goes on with something else.
  void Compose(std::string_view text, size_t caret);
  bool FinishComposition();

 private:
  enum class EditKind { Insertion, Deletion };
  struct Edit {
    size_t at;
    std::string removed, inserted;
    size_t anchor, caret;  // before
    EditKind kind;
  };

  bool Replace(size_t begin, size_t end, std::string_view text, EditKind kind);
  bool Delete(size_t to);
  std::string Allowed(size_t begin, size_t end, std::string_view text) const;
  void Remember(Edit edit);
  void PutCaret(TextCaret caret, bool select);
  std::pair<size_t, size_t> Selection() const { return std::minmax(_anchor, _caret.position); }
  size_t ToShown(size_t position) const;
  size_t FromShown(size_t position) const;

  IClipboard& _clipboard;
  Options _options;
  std::string _text, _composition;
  size_t _compositionCaret = 0;
  size_t _anchor = 0;
  TextCaret _caret;
  std::optional<float> _column;  // kept while moving up and down past shorter lines
  std::vector<Edit> _done, _undone;
  bool _continues = false;  // nothing came between the last edit and the next
};

}  // namespace Vaziza::Engine
