/*
 * Shows a text, as a plain element, a label or a button, and makes the element as large as that
 * text. Setters store a text or a formatting flag and call Changed when what is shown differs,
 * which drops the cached layout and asks for a new measurement. Layout is lazy: ShownText lays the
 * text out for the present content size, and painting, link hits and IsElided share that result.
 * Link events come from remembering which link a pointer pressed, button clicks from pointer
 * capture.
 */
#include "engine/ui/TextElement.h"

#include "engine/ui/ElementInternals.h"
#include "engine/ui/InterfaceAssets.h"

namespace Vaziza::Engine {

ELEMENT_CLASS(TextElement, BindableElement, {"text", &TextElement::SetText},
              {"enable-rich-text", &TextElement::SetEnableRichText},
              {"parse-escape-sequences", &TextElement::SetParseEscapeSequences},
              {"display-tooltip-when-elided", &TextElement::SetDisplayTooltipWhenElided})

TextElement::TextElement() {
  AddToClassList(UssClassName);
  SetMeasured(true);
}

void TextElement::SetText(std::string text) {
  if (text == _text) return;
  _text = std::move(text);
  // While a rendered text is set, that is what is measured and drawn, so a new value alone changes
  // nothing on screen.
  if (!_renderedText) Changed();
}

void TextElement::SetRenderedText(std::optional<std::string> text) {
  if (text == _renderedText) return;
  _renderedText = std::move(text);
  Changed();
}

void TextElement::SetEnableRichText(bool enable) {
  if (std::exchange(_format.richText, enable) != enable) Changed();
}

void TextElement::SetParseEscapeSequences(bool parse) {
  if (std::exchange(_format.escapeSequences, parse) != parse) Changed();
}

void TextElement::SetDirection(LanguageDirection direction) {
  if (std::exchange(_format.direction, direction) != direction) Changed();
}

void TextElement::SetOrder(TextOrder order) {
  if (std::exchange(_format.order, order) != order) Changed();
}

void TextElement::Changed() {
  _shown.reset();
  MarkMeasureDirty();
}

TextFormat TextElement::Format() const {
  const auto style = ResolvedStyle();
  const TextStyle& text = style.Text();
  const BoxStyle& box = style.Box();
  // Flags, direction and order come from the setters, the rest from the resolved style. The size
  // goes in first because the three spacings are turned into pixels with it.
  TextFormat format = _format;
  format.size = text.fontSize.Value();
  format.fontStyle = text.fontStyle;
  format.color = text.color;
  format.letterSpacing = text.letterSpacing.ToPixels(format.size);
  format.wordSpacing = text.wordSpacing.ToPixels(format.size);
  format.paragraphSpacing = text.paragraphSpacing.ToPixels(format.size);
  format.anchor = text.align;
  format.whiteSpace = text.whiteSpace;
  format.overflow = box.textOverflow;
  format.overflowPosition = box.textOverflowPosition;
  return format;
}

Vector2 TextElement::MeasureText(std::string_view text, float maxWidth) const {
  return InterfaceAssets::Get()->Text().MeasureText(text, Format(), maxWidth);
}

Vector2 TextElement::MeasureContent(float width) { return MeasureText(RenderedText(), width); }

const TextLayout& TextElement::ShownText() const {
  Vector2 box = ContentRect().Size();
  if (!_shown || _shownSize != box) {
    // The size is kept before the margin is added. Kept after it, 100 would be compared with
    // 100.01 and the text laid out anew on every call.
    _shownSize = box;
    box.x += 0.01f;  // the width was measured for this text: rounding must not break its last word off
    _shown = InterfaceAssets::Get()->Text().LayOut(RenderedText(), Format(), box);
  }
  return *_shown;
}

bool TextElement::IsElided() const { return ShownText().isElided; }

void TextElement::OnStyleResolved() { _shown.reset(); }

void TextElement::Paint(InterfaceShapes& shapes) {
  if (RenderedText().empty()) return;
  const TextStyle& style = ResolvedStyle().Text();
  // A line may be a little higher than a tight element: its letters are not. One that ends in "…" is no wider.
  const Vector2 room = ContentRect().Size();
  // With letters of size 20 in a box 100 wide and 24 high, a text may be up to 34 high and a line
  // up to 101 wide before it counts as too full.
  ElementInternals::Of(*this).isTooFull =
      ShownText().size.y > room.y + style.fontSize.Value() / 2 ||
      std::ranges::any_of(ShownText().lines, [&](auto& line) { return line.area.width > room.x + 1; });
  TextLook look;
  look.scale = ElementInternals::Of(*this).meshPurpose.pixelsPerUnit;
  look.origin = ContentRect().Position();
  look.outlineWidth = style.outlineWidth;
  look.outlineColor = style.outlineColor;
  look.shadowOffset = style.shadow.offset;
  look.shadowBlur = style.shadow.blurRadius;
  look.shadowColor = style.shadow.color;
  look.isOfStrangers = Mark() != nullptr;
  InterfaceAssets::Get()->AddText(shapes, ShownText(), look);
}

void TextElement::ExecuteDefaultAction(EventBase& event) {
  BindableElement::ExecuteDefaultAction(event);
  const int64_t type = event.EventTypeId();
  const bool isDown = type == PointerDownEvent::TypeId(), isMove = type == PointerMoveEvent::TypeId();
  const bool isEnd = type == PointerUpEvent::TypeId() || type == PointerCancelEvent::TypeId();
  if (!isDown && !isEnd && !(isMove && !_pressedLinks.empty())) return;

  auto& pointer = static_cast<PointerEventBase&>(event);
  std::optional<std::string> link;  // a copy: callbacks may change the text
  if (!isEnd) {
    auto* found = ShownText().LinkAt(pointer.LocalPosition() - ContentRect().Position());
    if (found) link = found->id;
  }
  auto send = [&]<class E>(Ref<E> about, const std::string& id) {
    static_cast<PointerData&>(*about) = pointer;
    about->linkId = id;
    SendEvent(*about);
  };
  // Pressing link a and sliding to link b sends one out event for a and nothing for b, since only
  // a press starts a link. On release or cancel the found link is empty, so a held one ends here
  // too.
  auto pressed = _pressedLinks.find(pointer.pointerId);
  if (pressed != _pressedLinks.end() && link != pressed->second) {
    const std::string id = pressed->second;
    _pressedLinks.erase(pressed);
    send(PointerOutLinkEvent::GetPooled(), id);
  }
  if (isDown && link) {
    _pressedLinks[pointer.pointerId] = *link;
    send(PointerDownLinkEvent::GetPooled(), *link);
  }
}

ELEMENT_CLASS(Label, TextElement)

Label::Label(std::string text) {
  AddToClassList(UssClassName);
  SetParseEscapeSequences(true);
  SetText(std::move(text));
}

ELEMENT_CLASS(Button, TextElement)

Button::Button(std::function<void()> clicked) : _clicked(std::move(clicked)) {
  AddToClassList(UssClassName);
  SetFocusable(true);
  RegisterCallback<PointerDownEvent>([this](PointerDownEvent& event) {
    if (event.button != 0 || !EnabledInHierarchy()) return;
    CapturePointer(event.pointerId);
    SetActivePseudoState(true);
  }).Keep();
  RegisterCallback<PointerUpEvent>([this](PointerUpEvent& event) {
    // A press that began elsewhere holds no capture here and makes no click. One that began here
    // but ends outside only clears the active state.
    if (!HasPointerCapture(event.pointerId)) return;
    SetActivePseudoState(false);
    if (ContainsPoint(event.LocalPosition())) Click();
  }).Keep();
  RegisterCallback<PointerCancelEvent>([this] { SetActivePseudoState(false); }).Keep();
  RegisterCallback<NavigationSubmitEvent>([this] { Click(); }).Keep();
}

void Button::Click() {
  // Checked again because the button may have been disabled between press and release.
  if (!EnabledInHierarchy() || !_clicked) return;
  auto clicked = _clicked;  // may be replaced while it runs
  clicked();
}

void Button::ForgetCallbacks() {
  TextElement::ForgetCallbacks();
  // The function dies at the end of this method, when _clicked is already empty, in case
  // destroying what it holds leads back here.
  auto forgotten = std::exchange(_clicked, nullptr);
}

}  // namespace Vaziza::Engine
