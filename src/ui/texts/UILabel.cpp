/*
 * Turns the program's strings and people's texts into what a label shows. The setters change case,
 * drop tags, add links and fix the direction in an order of their own, and end in SetValue, which
 * renders the text and fits the font size. A decoration may also bring a fetch whose result
 * replaces the text later, so the text setters here first cancel the one still running. Presses
 * take another path: pointer events note a link, PressLink decides whether it counts, and the
 * callback, HandleLinkClick for social texts, runs it.
 */
#include "ui/texts/UILabel.h"

#include "base/ColorExtensions.h"
#include "base/Pattern.h"
#include "commands/Account.h"
#include "commands/People.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/RichText.h"
#include "device/gestures/GestureManager.h"
#include "engine/FrameLoop.h"
#include "l10n/Culture.h"
#include "l10n/EmojiUtils.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "social/SocialParser.h"
#include "social/StringExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIPopover.h"
#include "ui/texts/InternalLinkProcessor.h"
#include "ui/texts/TextDirection.h"
#include "ui/texts/UrlDecorator.h"

namespace Vaziza {

bool ReadAttribute(std::string_view text, EntityUrlDecorationOption& options) {
  using enum EntityUrlDecorationOption;
  constexpr std::pair<std::string_view, EntityUrlDecorationOption> names[] = {
      {"Text", Text}, {"Styles", Styles}, {"StyledText", StyledText}, {"TappableUrl", TappableUrl}, {"All", All}};
  // Names add up from nothing. An unknown one ends the reading with false, and options then holds
  // just the names before it, so it is of use only after true.
  options = {};
  for (auto name : Split(text, ',')) {
    auto found = std::ranges::find(names, Trim(name), &std::pair<std::string_view, EntityUrlDecorationOption>::first);
    if (found == std::end(names)) return false;
    options |= found->second;
  }
  return true;
}

}  // namespace Vaziza

namespace Vaziza::UI {

using Localization::LocalizationManager;

namespace {

constexpr std::array<std::string_view, 1> EmojiTags = {"sprite"};
constexpr double LongestPress = 0.3;  // on a link, in seconds

// The colours that links come with can't be read on every ground. Sheets give them another one, or none: then they look
// like the words around them, with a line below.
std::string ColorLinks(const std::string& text, Color color) {
  // Spares texts without links the search with the pattern below.
  if (!text.contains("<link=")) return text;
  // Matches the two link colours, with or without an FF for full opacity, directly around a link.
  // A link with another tag inside its words does not match and keeps its colour.
  static const Pattern links("<color=#(?:9374FD|51FFA5)(?:FF)?>(<link=[^>]*>[^<]*</link>)</color>");
  return links.Replace(text, [color](const Pattern::Match& match) {
    return color.a > 0 ? fmt::format("<color={}>{}</color>", ToHex(color), match[1])
                       : fmt::format("<u>{}</u>", match[1]);
  });
}

}  // namespace

ELEMENT_CLASS(UILabel, Engine::TextElement, {"uppercase", &UILabel::SetUppercase},
              {"titlecase", &UILabel::SetTitlecase}, {"emoji", &UILabel::SetEmoji},
              {"min-font-size", &UILabel::SetMinFontSize}, {"auto-sizing-font-size", &UILabel::SetAutoSizingFontSize},
              {"entity-url-decoration", &UILabel::SetEntityUrlDecoration},
              {"highlightUrls", &UILabel::SetHighlightUrls}, {"big-emojis", &UILabel::SetBigEmojis},
              {"text", [](Engine::VisualElement& label, std::string_view text) {
                 // The call is virtual, so a derived label such as UITranslatableLabel takes a
                 // text from markup as its original, too.
                 static_cast<UILabel&>(label).SetPrelocalizedText(std::string(text));
                 return true;
               }},
              {"key", &UILabel::SetKey})  // the last: the others say how it is shown

UILabel::UILabel() {
  AddToClassList(UssLabel);
  SetParseEscapeSequences(true);
  SetDisplayTooltipWhenElided(false);
}

// Virtual calls in a constructor don't reach derived classes; the qualified name says so.
UILabel::UILabel(LocalizedString text) : UILabel() { UILabel::SetPrelocalizedText(text.Format()); }

Ref<UILabel> UILabel::PreLocalized(std::string text, LabelTextOptions options) {
  auto label = Engine::Make<UILabel>();
  // SetPrelocalizedText takes no tags away, so it has to happen before. Sprites may stay, for they
  // draw the emojis.
  if (!options.isTrusted) text = RichTextUtils::RemoveUnsafeTagsWithExceptions(text, EmojiTags);
  label->SetPrelocalizedText(std::move(text));
  return label;
}

Ref<UILabel> UILabel::EmojiPrelocalized(std::string text, LabelTextOptions options) {
  auto label = Engine::Make<UILabel>();
  label->SetEmojiPrelocalizedText(std::move(text), options);
  return label;
}

void UILabel::SetKey(std::string key) {
  auto* database = LocalizationManager::Database();
  LocalizedString string;
  if (!database || !database->TryGetString(key, string, true)) return;
  // _emoji and the case flags are read at this moment and not kept with the key, so they have to
  // be set before it.
  if (_emoji) SetEmojiPrelocalizedText(string.Format());
  else SetText(string);
}

std::string UILabel::TransformCase(std::string text) const {
  auto* database = LocalizationManager::Database();
  if (text.empty() || !(_uppercase || _titlecase) || !database || !database->Language()) return text;
  auto transform = [&, &culture = *database->Language()->Culture](std::string_view plain) {
    // With both flags set, upper case comes second and wins.
    std::string result = _titlecase ? culture.ToTitleCase(plain) : std::string(plain);
    return _uppercase ? culture.ToUpper(result) : result;
  };
  // In a text with tags each plain piece goes through the transformation by itself.
  if (!text.contains('<')) return transform(text);
  return RichTextParser::Unparse(RichTextParser::Parse(text), transform);  // links and names in tags stay as they are
}

void UILabel::SetPrelocalizedText(std::string text, bool isFixed) {
  // A fetch that still runs belongs to the text before and would write its result over this one.
  CancelPendingDecoratedLinksFetch();
  text = TransformCase(std::move(text));
  SetValue(isFixed ? std::move(text) : FixDirection(std::move(text), this));
}

void UILabel::SetEmojiPrelocalizedText(std::string text, LabelTextOptions options) {
  CancelPendingDecoratedLinksFetch();
  text = TransformCase(std::move(text));
  // Looks at the text before its emojis are mapped to internal ones, and before the early return,
  // so that an empty text updates the class as well.
  UpdateBigEmojis(text);
  if (text.empty()) return SetValue("");
  text = SocialParser::Decorate(EmojiUtils::MapToInternalEmojis(text), {}, true);
  options.mapEmojis = true;
  // Here the cleaning comes after the decoration, so the tags that were added pass through it,
  // too. DecorateLinks gets the same function, because a text fetched later has to go the same
  // way.
  const auto clean = [isTrusted = options.isTrusted](std::string text) {
    return isTrusted ? text : RichTextUtils::RemoveUnsafeTagsWithExceptions(text, EmojiTags);
  };
  text = DecorateLinks(std::move(text), false, options, clean).text;
  SetValue(FixDirection(clean(std::move(text)), this));
}

void UILabel::SetSocialEmojiText(std::string text, LabelTextOptions options) {
  UpdateBigEmojis(text);
  options.mapEmojis = true;
  // Calls the virtual SetSocialText with emojis that are mapped already; mapEmojis tells it to
  // spare their sprites.
  SetSocialText(EmojiUtils::MapToInternalEmojis(text), options);
}

void UILabel::SetSocialText(std::string text, LabelTextOptions options) {
  CancelPendingDecoratedLinksFetch();
  if (text.empty()) return SetValue("");
  text = TransformCase(std::move(text));
  if (!options.isTrusted) {
    // This comes before the decoration, so the link tags added below are not subject to it.
    text = options.mapEmojis ? RichTextUtils::RemoveUnsafeTagsWithExceptions(text, EmojiTags)
                             : RichTextUtils::RemoveUnsafeTags(text);
  }
  const std::string social = SocialParser::Decorate(text);
  auto decorated = DecorateLinks(social, _highlightUrls, options);
  // The callback is set only if there is something to tap; otherwise one left from an earlier text
  // is removed, and the label no longer captures the pointer. It has to precede SetValue, since
  // UITranslatableLabel sets its own callback there.
  if (decorated.isTappable || social != text) SetOnLinkPress([this](auto& link) { HandleLinkClick(link); });
  else SetOnLinkPress(nullptr);
  SetValue(FixDirection(std::move(decorated.text), this));
}

// What a link leads to may have to be asked for; its name takes the place of the address then.
UILabel::Decorated UILabel::DecorateLinks(std::string text, bool highlightUrls, const LabelTextOptions& options,
                                          std::function<std::string(std::string)> clean) {
  UrlDecorationConfiguration configuration{.EntityOptions = _entityUrlDecoration};
  if (options.isByAdmin) configuration.Origin = UrlDecorationOrigin::Admin;
  if (highlightUrls) {
    // Without highlightUrls the mode stays at the configuration's default.
    configuration.UrlMode = options.isByAdmin ? UrlDecorationMode::ExternalUrls : UrlDecorationMode::InternalUrls;
  }
  auto decorated = UrlDecorator::Decorate(text, configuration);
  if (decorated.AsyncValue) {
    // The text known so far is returned and shown at once, while this looks for the better one.
    // The label is held weakly, so the fetch does not keep it alive.
    _decoratedLinksFetch = Async::Run([weak = Weak<VisualElement>(Share()), find = std::move(decorated.AsyncValue),
                                       clean = std::move(clean),
                                       mapEmojis = options.mapEmojis](Ref<AsyncContext> context) -> Task<> {
      std::string found = co_await find();
      auto element = weak.lock();
      auto* label = static_cast<UILabel*>(element.get());
      if (!label || label->_decoratedLinksFetch != context) co_return;  // it shows something else by now
      label->_decoratedLinksFetch = nullptr;
      if (mapEmojis) found = EmojiUtils::MapToInternalEmojis(found);
      if (clean) found = clean(std::move(found));
      // SetValue rather than one of the text setters, which would decorate the text again and
      // start another fetch. As it is virtual, a translatable label puts its prefix and suffix
      // around this text, too.
      label->SetValue(FixDirection(std::move(found), label));
    });
  }
  return {std::move(decorated.SyncValue), decorated.IsTappable};
}

bool UILabel::CanNavigateFurther() const { return !UIPopover::IsInPopover(*this); }

void UILabel::HandleLinkClick(const std::string& link) {
  auto execute = [](AppCommand command) {
    if (auto* scheduler = Module::TryGet<IAppCommandScheduler>()) scheduler->Execute(command);
  };
  // Times come before the check for popovers, because their toast leads nowhere. A time that can't
  // be read does nothing.
  if (link.starts_with("t:")) {
    const auto instant = SocialParser::ToInstant(std::string_view(link).substr(2));
    if (!instant) return;
    execute(ShowIconTextToast{.Message = Localization::Culture::OfDevice()->FormatFullDateAndTime(*instant),
                              .IconClass = "icon-clock"});
  } else if (!CanNavigateFurther()) {
    return;
  } else if (link.starts_with('#')) {
    execute(RouteToHashtag{.Hashtag = link.substr(1)});
  } else if (link.starts_with('@')) {
    execute(RouteToUserProfileWithUsername{.Username = link.substr(1)});
  } else if (link.starts_with("www.")) {
    // Comes back with a scheme in front, so that it is tried as an internal link first, like other
    // web addresses.
    HandleLinkClick("https://" + link);
  } else if (link.starts_with("http") && !InternalLinkProcessor::TryProcess(link)) {
    execute(RouteToExternalUrl{.Url = link});
  }
}

// How long a press was that began in the last frame nobody knows: frames may be slow.
static bool IsLongPress(double beganAt) {
  const auto& time = Engine::FrameLoop::Current().Time();
  // Both must hold. With frames of 0.02 s, a press of 0.4 s is long. If the last frame took 0.5 s
  // and the press began 0.4 s before its time, it counts as short, since 0.4 is not more than 0.5.
  return Clock::Current().Seconds() - beganAt > LongestPress && float(time.realNow - beganAt) > time.realDelta;
}

// The pointer went up on the link.
void UILabel::PressLink() {
  // Taken out before the checks, so a press that is turned down can't be carried out by a later
  // event.
  const auto link = std::exchange(_pendingLink, std::nullopt);
  if (!link || !_onLinkPress || IsLongPress(_pointerDownTime)) return;
  auto* list = GetFirstAncestor<UIScrollView>();
  if (list && list->IsScrolling()) return;
  if (auto* gestures = GestureManager::Instance()) {
    gestures->UntrackAll();  // it is no press on what lies around it
    gestures->LastClicked.Note(*this, WorldBound().Center());
  }
  auto callback = _onLinkPress;  // may be replaced while it runs
  callback(*link);
}

// Such a box says how much room the last text took, and nothing about another one.
static bool IsAsWideAsItsText(const Engine::VisualElement& label) {
  const auto* parent = label.Parent();
  if (!parent) return false;
  const auto& around = parent->ResolvedStyle().Layout();
  const auto& own = label.ResolvedStyle().Layout();
  // A width of its own does not depend on the text.
  if (!own.width.IsAuto()) return false;
  using enum Engine::FlexDirection;
  if (around.flexDirection == Row || around.flexDirection == RowReverse) {
    // Along a row the text sets the width unless the label grows or starts from a given basis.
    return own.flexBasis.IsAuto() && own.flexGrow == 0;
  }
  // In a column the width is the cross axis: the text sets it unless the label is stretched, by
  // its own alignment or, if that is auto, by its parent's.
  const auto align = own.alignSelf == Engine::Align::Auto ? around.alignItems : own.alignSelf;
  return align != Engine::Align::Stretch;
}

void UILabel::SetValue(std::string value) {
  // The same text again costs nothing, and leaves the font size alone.
  if (value == Text()) return;
  // Named with its class, because SetText for plain strings does nothing in this one.
  TextElement::SetText(std::move(value));
  Render();
  // A hidden label has no useful size; the layout event fits it when it is shown.
  if (!AutoSizing() || !IsHierarchyDisplayed()) return;
  if (GetPanel() ? IsAsWideAsItsText(*this) : _isAsWideAsItsText) {
    Style().SetFontSize(_autoSizingFontSize);  // the event of the next layout shrinks it, if it has to
  } else {
    AdjustFontSize();
  }
}

void UILabel::Render() {
  // Text() keeps the value as it was set and only the rendered text gets colours and line height.
  // So Render can start afresh after a change of style, and SetValue can compare values.
  auto shown = ColorLinks(Text(), _linkColor);
  if (_lineHeight) shown = WithLineHeight(shown, _lineHeight);
  SetRenderedText(shown == Text() ? std::nullopt : std::optional(std::move(shown)));
}

void UILabel::UpdateBigEmojis(std::string_view text) {
  EnableInClassList(UssBigEmojis, _bigEmojis && EmojiUtils::ValidForBigEmojis(text));
}

void UILabel::CancelPendingDecoratedLinksFetch() { AsyncContext::Cancel(_decoratedLinksFetch); }

void UILabel::ForgetCallbacks() {
  TextElement::ForgetCallbacks();
  CancelPendingDecoratedLinksFetch();
  // The callback is destroyed at the end of this method, when the member is empty already.
  auto forgotten = std::exchange(_onLinkPress, nullptr);
}

void UILabel::AdjustFontSize() {
  // Added before the style is read, so that what the class sets can count.
  AddToClassList(UssAutoSizingLabel);
  const auto style = ResolvedStyle();
  const auto padding = style.Padding();
  const float width = style.Width() - padding.left - padding.right;
  const bool wraps = style.Text().whiteSpace == Engine::WhiteSpace::Normal;
  auto measure = [&] { return MeasureText(RenderedText(), wraps ? width : Engine::Unbounded); };
  // A maximum height wins over the present one, which may just be that of a short text.
  float height = std::isinf(style.MaxHeight()) ? style.Height() : style.MaxHeight();
  height -= padding.top + padding.bottom;
  // No layout yet, or none while its page is hidden: the event of the next one comes here again.
  if (std::isnan(width) || std::isnan(height) || width <= 0) return;
  // A box that is as high as its text limits nothing: it would never let the text grow again. That of a single line may
  // still have the height of the text before.
  const bool followsLine = !wraps && style.Layout().height.IsAuto() && std::isinf(style.MaxHeight());
  // This measures with the present font size, so it must come before the size is set below.
  if (followsLine || std::abs(measure().y - height) < 0.5f) height = Engine::Unbounded;

  // The text is measured at the largest size, and the result scaled down from there. So the font
  // can also grow again after a long text.
  Style().SetFontSize(_autoSizingFontSize);
  Vector2 size = measure();
  if (wraps && !Text().contains('<')) {  // no word breaks inside
    // A single word wider than the box has to shrink as well, though wrapping would hide it in the
    // measured width. Texts with tags are left out, as splitting at spaces could cut a tag in two.
    for (auto word : Split(Text(), ' ')) size.x = std::max(size.x, MeasureText(word).x);
  }
  auto fits = [](float available, float needed) {
    // Gives the factor by which to shrink, never above 1. Raising both sides to at least 1 avoids
    // a division by zero and a negative result.
    return std::min(std::max(available, 1.0f) / std::max(needed, 1.0f), 1.0f);
  };
  // From size 40, a width of 300 for a text of 400 gives 40 * 0.75 = 30. The tighter of width and
  // height decides; an unbounded height gives 1.
  const float scaled = _autoSizingFontSize * std::min(fits(width, size.x), fits(height, size.y));
  // The smallest size wins over fitting: if 10 would fit and the smallest is 14, it is 14. The
  // largest size wins over both. Rounding down keeps a fraction from making the text too wide
  // again.
  Style().SetFontSize(std::floor(std::min(std::max({scaled, _minFontSize, 1.0f}), _autoSizingFontSize)));
}

void UILabel::ExecuteDefaultAction(Engine::EventBase& event) {
  TextElement::ExecuteDefaultAction(event);
  const int64_t type = event.EventTypeId();
  if (type == Engine::GeometryChangedEvent::TypeId()) {
    if (AutoSizing() && IsDisplayed() && IsHierarchyDisplayed()) {
      // Remembered for SetValue and for the next attaching, when there is no layout to ask.
      _isAsWideAsItsText = IsAsWideAsItsText(*this);
      AdjustFontSize();
    }
    FixAlignment(*this);
  } else if (type == Engine::AttachToPanelEvent::TypeId()) {
    if (AutoSizing() && _isAsWideAsItsText) Style().SetFontSize(_autoSizingFontSize);  // there may be more room here
  } else if (type == Engine::CustomStyleResolvedEvent::TypeId()) {
    const int lineHeight = GetCustomProperty<int>("--line-height");
    const auto linkColor = GetCustomProperty<Color>("--color-link");
    // Only a change of one of the two needs new rendered text.
    if (lineHeight == _lineHeight && linkColor == _linkColor) return;
    _lineHeight = lineHeight;
    _linkColor = linkColor;
    Render();
  } else if (type == Engine::PointerDownLinkEvent::TypeId() && _onLinkPress) {
    const auto& down = static_cast<Engine::PointerDownLinkEvent&>(event);
    auto* gestures = GestureManager::Instance();
    if (gestures && !gestures->LastClicked.IsMeantBy(down, *this)) return;
    _pendingLink = down.linkId;
    CapturePointer(down.pointerId);  // lists around it take it when they scroll
    _pointerDownTime = Clock::Current().Seconds();
  } else if (type == Engine::PointerOutLinkEvent::TypeId()) {
    const auto& out = static_cast<Engine::PointerOutLinkEvent&>(event);
    ReleasePointer(out.pointerId);
    // With a button the pointer went up, and the press counts. A negative one means that it merely
    // left the link, which is then forgotten.
    if (out.button >= 0) PressLink();
    else _pendingLink.reset();
  }
}

}  // namespace Vaziza::UI
