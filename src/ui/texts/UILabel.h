#pragma once
#include "engine/ui/TextElement.h"
#include "l10n/LocalizedString.h"

namespace Vaziza {

class AsyncContext;
enum class EntityUrlDecorationOption : int32_t;
bool ReadAttribute(std::string_view text, EntityUrlDecorationOption& options);  // "Styles, TappableUrl"

namespace UI {

struct LabelTextOptions {
  bool isTrusted = false;  // its tags are ours, and stay; others may only use the harmless ones
  bool isByAdmin = false;  // an administrator wrote it: links lead out of the program too
  bool mapEmojis = false;  // for SetSocialText
};

// The text of every screen. What it shows comes from the program's strings, or from people:
//
//   _title->SetText(Strings::settings);
//   _likes->SetPluralText(Strings::num_likes, post.LikeCount);
//   _message->SetSocialEmojiText(post.Message, {.isByAdmin = author.IsAdmin()});
//
// In markup: <UILabel key="settings" class="title"/>
class UILabel : public Engine::TextElement {
  ELEMENT(UILabel)

 public:
  static constexpr std::string_view UssLabel = "label", UssAutoSizingLabel = "auto-sizing-label",
                                    UssBigEmojis = "label__big-emojis";

  UILabel();
  explicit UILabel(Localization::LocalizedString text);
  // With the text of somebody who may have put any tags into it.
  static Ref<UILabel> PreLocalized(std::string text, LabelTextOptions options = {});
  static Ref<UILabel> EmojiPrelocalized(std::string text, LabelTextOptions options = {});

  template <class... Values>
  void SetText(Localization::LocalizedString string, const Values&... values) {
    SetPrelocalizedText(string.Format(values...));
  }
  template <class... Values>
  void SetPluralText(Localization::LocalizedString string, double count, const Values&... values) {
    SetPrelocalizedText(string.FormatPlural(count, values...));
  }
  // A text in the user's language. One that was made ready for right-to-left writing before says so.
  virtual void SetPrelocalizedText(std::string text, bool isFixed = false);
  virtual void SetEmojiPrelocalizedText(std::string text, LabelTextOptions options = {});
  // What people wrote: hashtags, mentions, times and web addresses can be tapped.
  virtual void SetSocialText(std::string text, LabelTextOptions options = {});
  virtual void SetSocialEmojiText(std::string text, LabelTextOptions options = {});
  virtual const std::string& PrelocalizedText() const { return Text(); }

  // These concern texts that are set later.
  bool Uppercase() const { return _uppercase; }
  void SetUppercase(bool uppercase) { _uppercase = uppercase; }
  bool Titlecase() const { return _titlecase; }
  void SetTitlecase(bool titlecase) { _titlecase = titlecase; }
  void SetEntityUrlDecoration(EntityUrlDecorationOption options) { _entityUrlDecoration = options; }
  void SetHighlightUrls(bool highlight) { _highlightUrls = highlight; }
  void SetEmoji(bool emoji) { _emoji = emoji; }  // of SetKey
  void SetKey(std::string key);                  // of a string, for markup; unknown ones leave the text as it is
  void SetBigEmojis(bool allow) { _bigEmojis = allow; }  // for short texts of emojis alone

  // The font shrinks from one size to the other until the text fits; 0 for the larger one switches that off.
  float MinFontSize() const { return _minFontSize; }
  void SetMinFontSize(float size) { _minFontSize = size; }
  float AutoSizingFontSize() const { return _autoSizingFontSize; }
  void SetAutoSizingFontSize(float size) { _autoSizingFontSize = size; }
  bool AutoSizing() const { return _autoSizingFontSize != 0; }
  void AdjustFontSize();

  // Social texts set this to HandleLinkClick.
  using LinkCallback = std::function<void(const std::string& link)>;
  const LinkCallback& OnLinkPress() const { return _onLinkPress; }
  void SetOnLinkPress(LinkCallback callback) { _onLinkPress = std::move(callback); }
  virtual void HandleLinkClick(const std::string& link);
  bool CanNavigateFurther() const;  // not in a popover, which is a dead end

  void CancelPendingDecoratedLinksFetch();
  void ForgetCallbacks() override;

  virtual void SetValue(std::string value);  // as it is

 protected:
  void ExecuteDefaultAction(Engine::EventBase& event) override;

 private:
  void SetText(std::string) final {}  // texts say what they are: see above
  std::string TransformCase(std::string text) const;
  void UpdateBigEmojis(std::string_view text);
  struct Decorated {
    std::string text;
    bool isTappable;
  };
  Decorated DecorateLinks(std::string text, bool highlightUrls, const LabelTextOptions& options,
                          std::function<std::string(std::string)> clean = {});
  void Render();
  void PressLink();

  bool _uppercase = false, _titlecase = false, _emoji = false, _bigEmojis = false, _highlightUrls = true;
  bool _isAsWideAsItsText = false;  // in the last layout: away from its page nobody could tell
  float _minFontSize = 1, _autoSizingFontSize = 0;
  EntityUrlDecorationOption _entityUrlDecoration{};
  int _lineHeight = 0;  // 0: the font's
  Color _linkColor{};   // none: as the words around them, with a line below
  Ref<AsyncContext> _decoratedLinksFetch;
  LinkCallback _onLinkPress;
  std::optional<std::string> _pendingLink;
  double _pointerDownTime = 0;
};

}  // namespace UI

}  // namespace Vaziza
