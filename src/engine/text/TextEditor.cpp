/*
 * Holds a text with its caret, selection, unfinished composition and undo steps, and turns key and
 * pointer actions into changes of them. Text that goes in is cleaned and shortened to what the
 * options allow, then passes through Replace, which asks whether the result is accepted, records
 * the step and sets the caret; deletions join it there. Undo, Redo and SetText write the text
 * themselves. Moves, deletions and undo first finish a composition, since the positions they use
 * refer to the text that contains it.
 */
#include "engine/text/TextEditor.h"

#include "engine/text/TextBreaks.h"

namespace Vaziza::Engine {

namespace {

// Takes three bytes in UTF-8; ToShown multiplies by this size and FromShown divides by it.
constexpr std::string_view Bullet = "\u2022";
constexpr size_t MostEdits = 200;

std::string Bullets(std::string_view text) {
  std::string result;
  for (size_t i = CountCharacters(text); i > 0; --i) result += Bullet;
  return result;
}

// One kind of line end, and no control characters or broken bytes, wherever the text comes from.
std::string Clean(std::string_view text) {
  std::string result;
  result.reserve(text.size());
  while (!text.empty()) {
    char32_t c = TakeCodePoint(text);
    // Of a carriage return with its line feed only the line feed is kept, so the pair counts as
    // one line end.
    if (c == '\r' && text.starts_with('\n')) continue;
    if (c == '\r' || c == 0x85 || c == 0x2028 || c == 0x2029) c = '\n';
    if ((c < ' ' && c != '\n' && c != '\t') || c == 0x7F) continue;
    AppendCodePoint(result, c);
  }
  return result;
}

}  // namespace

void TextEditor::SetText(std::string_view value) {
  auto text = Clean(value);
  if (!_options.multiline) std::erase(text, '\n');
  // Must be empty before Select below, which would otherwise insert it into the new text.
  _composition.clear();
  if (text == _text) return;
  // Has to be read while _text is still the old one.
  bool atEnd = _caret.position == _text.size();
  _text = std::move(text);
  _done.clear();
  _undone.clear();
  size_t caret = atEnd ? _text.size() : _caret.position;
  Select(caret, caret);
}

// In a password each character before the position becomes one bullet: with é in two bytes,
// position 3 in "né" follows two characters and gives 6.
size_t TextEditor::ToShown(size_t position) const {
  return _options.password ? CountCharacters(std::string_view(_text).substr(0, position)) * Bullet.size() : position;
}
// The way back: in a password 6 / 3 makes two steps of NextCharacter from the start, and a place
// inside a bullet falls to its beginning.
size_t TextEditor::FromShown(size_t position) const {
  if (!_options.password) return CharacterStart(_text, position);
  size_t at = 0;
  for (size_t i = position / Bullet.size(); i > 0; --i) at = NextCharacter(_text, at);
  return at;
}

TextEditor::Shown TextEditor::Show() const {
  auto masked = [&](std::string_view text) { return _options.password ? Bullets(text) : std::string(text); };
  auto [begin, end] = Selection();
  if (_composition.empty()) {
    return {masked(_text), ToShown(begin), ToShown(end), 0, 0, {ToShown(_caret.position), _caret.atLineEnd}};
  }

  // The composition stands where the selection was, so nothing is shown as selected: "abcd" with 1
  // to 3 selected and "xy" composed becomes "axyd", underlined from 1 to 3.
  auto before = masked(std::string_view(_text).substr(0, begin)), composed = masked(_composition);
  // Masked before it is measured, because bullets can differ in length from the bytes they hide.
  auto head = masked(std::string_view(_composition).substr(0, _compositionCaret));
  size_t from = before.size(), to = from + composed.size(), caret = from + head.size();
  return {before + composed + masked(std::string_view(_text).substr(end)), caret, caret, from, to, {caret}};
}

std::string_view TextEditor::SelectedText() const {
  auto [begin, end] = Selection();
  return std::string_view(_text).substr(begin, end - begin);
}

// Forgets the column and ends the run of joined edits, so a caller that wants to keep either sets
// it again afterwards.
void TextEditor::PutCaret(TextCaret caret, bool select) {
  _caret = caret;
  if (!select) _anchor = caret.position;
  _column.reset();
  _continues = false;
}

// Finishing comes first because it can change the text that both positions are then fitted to.
void TextEditor::Select(size_t anchor, size_t caret) {
  FinishComposition();
  PutCaret({CharacterStart(_text, caret)}, false);
  _anchor = CharacterStart(_text, anchor);
}

void TextEditor::MoveTo(TextCaret shown, bool select) {
  FinishComposition();  // which puts into the text what was shown at this place
  PutCaret({_options.goesOnAtEnd ? _text.size() : FromShown(shown.position), shown.atLineEnd}, select);
}

void TextEditor::SelectWordAt(TextCaret shown) {
  MoveTo(shown, false);
  // The bounds of a word would tell where the blanks in a password are.
  if (_options.password) return SelectAll();
  auto [begin, end] = WordAt(_text, _caret.position);
  Select(begin, end);
}

void TextEditor::SelectParagraphAt(TextCaret shown) {
  MoveTo(shown, false);
  size_t end = std::min(_text.find('\n', _caret.position), _text.size());
  // The search starts before the caret, so a line feed at the caret ends this paragraph. With
  // "ab", a line feed and "cd", position 2 selects 0 to 2 and position 3 selects 3 to 5.
  size_t before = _caret.position == 0 ? _text.npos : _text.rfind('\n', _caret.position - 1);
  Select(before == _text.npos ? 0 : before + 1, end);
}

void TextEditor::Move(CaretMotion motion, bool select, const TextLayout& shown) {
  FinishComposition();
  if (_options.goesOnAtEnd) return PutCaret({_text.size()}, false);
  auto [begin, end] = Selection();
  TextCaret at{ToShown(_caret.position), _caret.atLineEnd};
  size_t position = _caret.position;

  // The arrow that points along the paragraph goes forward, also past words that run the other way.
  auto forward = [&](bool right) {
    // Without a line feed before the caret rfind gives npos, and adding 1 wraps to 0.
    size_t start = position == 0 ? 0 : _text.rfind('\n', position - 1) + 1;
    return right != StartsRightToLeft(std::string_view(_text).substr(start));
  };
  switch (motion) {
    case CaretMotion::Left:
    case CaretMotion::Right: {
      bool onward = forward(motion == CaretMotion::Right);
      // Without extending, an arrow only collapses the selection to the end it points at.
      if (begin != end && !select) return PutCaret({onward ? end : begin}, false);
      return PutCaret({onward ? NextCharacter(_text, position) : PreviousCharacter(_text, position)}, select);
    }
    case CaretMotion::WordLeft:
    case CaretMotion::WordRight: {
      bool onward = forward(motion == CaretMotion::WordRight);
      if (_options.password) return PutCaret({onward ? _text.size() : 0}, select);  // words would show
      return PutCaret({onward ? NextWordEnd(_text, position) : PreviousWordStart(_text, position)}, select);
    }
    case CaretMotion::Up:
    case CaretMotion::Down: {
      float column = _column.value_or(shown.AreaOf(at).x);
      size_t line = shown.LineOf(at) + (motion == CaretMotion::Down ? 1 : -1);  // above the first is none either
      if (line >= shown.lines.size()) {
        PutCaret({motion == CaretMotion::Down ? _text.size() : 0}, select);
      } else {
        MoveTo(shown.CaretAt({column, shown.lines[line].area.Center().y}), select);
      }
      // PutCaret and MoveTo have cleared it; the next step up or down aims at the same column
      // again.
      _column = column;
      return;
    }
    case CaretMotion::LineStart:
    case CaretMotion::LineEnd: {
      if (shown.lines.empty()) return;
      const auto& line = shown.lines[shown.LineOf(at)];
      if (motion == CaretMotion::LineStart) return MoveTo({line.begin}, select);
      // The end of a wrapped line is also where the next one begins; the flag keeps the caret on
      // this one.
      return MoveTo({line.end, line.wrapped}, select);
    }
    case CaretMotion::TextStart: return PutCaret({0}, select);
    case CaretMotion::TextEnd: return PutCaret({_text.size()}, select);
  }
}

// What of an insertion the field can take.
std::string TextEditor::Allowed(size_t begin, size_t end, std::string_view value) const {
  auto text = Clean(value);
  if (!_options.multiline) std::ranges::replace(text, '\n', ' ');
  if (_options.maxLength < 0) return text;
  // Counts the joined text, since characters can merge where the parts meet, as a combining mark
  // does with the letter before it.
  auto length = [&] { return CountCharacters(_text.substr(0, begin) + text + _text.substr(end)); };
  size_t most = size_t(_options.maxLength), whole = length();
  if (whole <= most) return text;
  auto characters = FindBreaks(text, TextUnit::Character);
  size_t excess = whole - most;
  // With room for 5, a result of 7 and "abcd" to insert, the excess is 2 and characters[1] is 2,
  // which leaves "ab".
  text.resize(excess < characters.size() ? characters[characters.size() - 1 - excess] : 0);
  if (length() > most) text.clear();
  return text;
}

bool TextEditor::Insert(std::string_view text) {
  _composition.clear();
  auto [begin, end] = Selection();
  return Replace(begin, end, Allowed(begin, end, text), EditKind::Insertion);
}

bool TextEditor::Replace(size_t begin, size_t end, std::string_view text, EditKind kind) {
  if (begin == end && text.empty()) return false;
  auto changed = _text.substr(0, begin);
  changed.append(text).append(_text, end);
  // Typing the same over a selection only moves the caret behind it and leaves no undo step.
  if (changed == _text) return PutCaret({begin + text.size()}, false), false;
  if (_options.accepts && !_options.accepts(changed)) return false;

  // Has to come before _text is replaced, as it stores the caret and anchor from before the edit.
  Remember({begin, _text.substr(begin, end - begin), std::string(text), _anchor, _caret.position, kind});
  _text = std::move(changed);
  PutCaret({begin + text.size()}, false);
  _continues = true;
  return true;
}

// A word that was typed, or a row of deleted characters, is undone at once.
void TextEditor::Remember(Edit edit) {
  // What was undone no longer fits the text after a new edit.
  _undone.clear();
  if (_continues && !_done.empty() && _done.back().kind == edit.kind) {
    auto& last = _done.back();
    bool follows = edit.removed.empty() && last.at + last.inserted.size() == edit.at;
    // A blank or line feed starts a new step and the letters after it join that one: "ab cd" typed
    // singly is undone as " cd", then "ab".
    if (edit.kind == EditKind::Insertion && follows && edit.inserted != " " && edit.inserted != "\n") {
      last.inserted += edit.inserted;
      return;
    }
    if (edit.kind == EditKind::Deletion && (edit.at == last.at || edit.at + edit.removed.size() == last.at)) {
      // Deleting forward stays at one place and appends; deleting back puts the earlier character
      // in front, so "d" at 3 and then "c" at 2 become "cd" at 2.
      last.removed = edit.at == last.at ? last.removed + edit.removed : edit.removed + last.removed;
      last.at = edit.at;
      return;
    }
  }
  if (_done.size() == MostEdits) _done.erase(_done.begin());
  _done.push_back(std::move(edit));
}

bool TextEditor::Delete(size_t to) {
  auto [begin, end] = Selection();
  // Only without a selection does the target count; at either end of the text it equals the caret
  // and Replace does nothing.
  if (begin == end) std::tie(begin, end) = std::minmax(_caret.position, to);
  return Replace(begin, end, "", EditKind::Deletion);
}

bool TextEditor::DeleteBack(bool word) {
  FinishComposition();
  if (word && _options.password) return Delete(0);
  return Delete(word ? PreviousWordStart(_text, _caret.position) : PreviousCharacter(_text, _caret.position));
}
bool TextEditor::DeleteForward(bool word) {
  FinishComposition();
  if (word && _options.password) return Delete(_text.size());
  return Delete(word ? NextWordEnd(_text, _caret.position) : NextCharacter(_text, _caret.position));
}

void TextEditor::Copy() {
  if (!_options.password && _anchor != _caret.position) _clipboard.WriteText(std::string(SelectedText()));
}
bool TextEditor::Cut() {
  if (_options.password || _anchor == _caret.position) return false;
  Copy();
  return Delete(_caret.position);
}

bool TextEditor::Undo() {
  FinishComposition();
  if (_done.empty()) return false;
  auto edit = std::move(_done.back());
  _done.pop_back();
  // Puts the removed text in place of the inserted one, which works only while steps are undone in
  // reverse order.
  _text.replace(edit.at, edit.inserted.size(), edit.removed);
  PutCaret({edit.caret}, false);
  _anchor = edit.anchor;
  _undone.push_back(std::move(edit));
  return true;
}
bool TextEditor::Redo() {
  // If this inserts a composition, Remember empties _undone and nothing is left to redo.
  FinishComposition();
  if (_undone.empty()) return false;
  auto edit = std::move(_undone.back());
  _undone.pop_back();
  _text.replace(edit.at, edit.removed.size(), edit.inserted);
  PutCaret({edit.at + edit.inserted.size()}, false);
  _done.push_back(std::move(edit));
  return true;
}

void TextEditor::Compose(std::string_view text, size_t caret) {
  _composition = Clean(text);
  _compositionCaret = CharacterStart(_composition, caret);
}
bool TextEditor::FinishComposition() {
  // Emptied by the exchange before Insert runs, because Insert clears _composition and would lose
  // a text that still lay in it.
  return !_composition.empty() && Insert(std::exchange(_composition, {}));
}

}  // namespace Vaziza::Engine
