#pragma once
#include "engine/text/TextLayout.h"
#include "engine/ui/BindableElement.h"

namespace Vaziza::Engine {

// An element that shows a text and is as large as it.
class TextElement : public BindableElement {
  ELEMENT(TextElement)

 public:
  static constexpr std::string_view UssClassName = "text-element";
  static constexpr std::string_view SelectableUssClassName = "text-element__selectable";

  TextElement();

  virtual const std::string& Text() const { return _text; }
  virtual void SetText(std::string text);
  // What is shown, where that differs from the value: right-to-left text in display order, tags around it.
  const std::string& RenderedText() const { return _renderedText ? *_renderedText : _text; }
  void SetRenderedText(std::optional<std::string> text);  // none: the text itself

  bool EnableRichText() const { return _format.richText; }
  void SetEnableRichText(bool enable);
  bool ParseEscapeSequences() const { return _format.escapeSequences; }
  void SetParseEscapeSequences(bool parse);
  bool EmojiFallbackSupport() const { return _emojiFallbackSupport; }
  void SetEmojiFallbackSupport(bool support) { _emojiFallbackSupport = support; }
  bool DisplayTooltipWhenElided() const { return _displayTooltipWhenElided; }
  void SetDisplayTooltipWhenElided(bool display) { _displayTooltipWhenElided = display; }
  LanguageDirection Direction() const { return _format.direction; }
  void SetDirection(LanguageDirection direction);
  TextOrder Order() const { return _format.order; }
  void SetOrder(TextOrder order);

  bool IsElided() const;  // as of the last layout
  // The size of a text in this element's style, wrapped to a width that may be Unbounded.
  Vector2 MeasureText(std::string_view text, float maxWidth = Unbounded) const;
  // The text in its place, relative to the content rectangle.
  const TextLayout& ShownText() const;

 protected:
  Vector2 MeasureContent(float width) override;
  void OnStyleResolved() override;
  void Paint(InterfaceShapes& shapes) override;
  void ExecuteDefaultAction(EventBase& event) override;

 private:
  void Changed();  // measures and looks differently
  TextFormat Format() const;

  std::string _text;
  std::optional<std::string> _renderedText;
  TextFormat _format;  // what style does not say
  bool _emojiFallbackSupport = true, _displayTooltipWhenElided = true;
  mutable std::optional<TextLayout> _shown;
  mutable Vector2 _shownSize;
  std::map<int, std::string> _pressedLinks;  // by pointer
};

class Label : public TextElement {
  ELEMENT(Label)

 public:
  static constexpr std::string_view UssClassName = "label-element";
  explicit Label(std::string text = {});
};

class Button : public TextElement {
  ELEMENT(Button)

 public:
  static constexpr std::string_view UssClassName = "button-element";
  static constexpr std::string_view IconUssClassName = "button-element__icon";
  static constexpr std::string_view ImageUssClassName = "button-element__image";
  static constexpr std::string_view IconOnlyUssClassName = "button-element--icon-only";

  explicit Button(std::function<void()> clicked = {});

  // Pressed and released on it, or submitted by the keyboard while it has the focus.
  void SetClicked(std::function<void()> clicked) { _clicked = std::move(clicked); }
  void ForgetCallbacks() override;

 private:
  void Click();
  std::function<void()> _clicked;
};

}  // namespace Vaziza::Engine
