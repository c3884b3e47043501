/*
 * Lets a speaker's words appear character by character, and lets a story wait for a tap after each
 * line. The label's finished text is cut into offsets by FindLetters; a timer moves _shown through
 * them, and Show hides what lies behind with alpha tags. The container hands the text down
 * together with a callback that brings the tap indicator once all can be read. ShowLine adds a
 * task to this, which a tap finishes only if there was nothing left to unfold.
 */
#include "screens/season/UISeasonHint.h"

#include "avatar/CharacterImageOptions.h"
#include "core/tween/TweenStyle.h"
#include "engine/text/TextBreaks.h"
#include "l10n/RightToLeft.h"
#include "screens/season/Settings.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/CharacterPictureProvider.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUnfoldingLabel, UIView)
VIEW_CLASS(UISeasonHintContainer, UIView)

// --- Letter by letter

std::vector<size_t> FindLetters(std::string_view text) {
  // For "a<b>c" the result is {1, 5}: the tag adds no step, and c ends behind it.
  std::vector<size_t> letters;
  size_t begin = 0, tag = std::string_view::npos;
  for (const size_t end : Engine::FindBreaks(text, Engine::TextUnit::Character)) {
    const char first = text[begin];
    // A '<' that no '>' follows is an ordinary character, as in "1 < 2".
    if (tag == std::string_view::npos && first == '<' && text.find('>', begin) != std::string_view::npos) tag = begin;
    if (tag == std::string_view::npos) {
      letters.push_back(end);
    } else if (first == '>') {
      // The step ends behind the '>', so a cut never falls inside the tag.
      if (text.substr(tag).starts_with("<sprite")) letters.push_back(end);
      tag = std::string_view::npos;
    }
    begin = end;
  }
  return letters;
}

void UIUnfoldingLabel::SetPrelocalizedEmojiText(const std::string& text, std::function<void()> onFinished) {
  _label->SetEmojiPrelocalizedText(text, {.isTrusted = true});
  // The offsets must fit the text that Show cuts, so it is read back from the label and not taken
  // from the argument.
  _text = _label->Text();
  _steps = FindLetters(_text);
  _shown = 0;
  _onFinished = std::move(onFinished);
  Show();
  // Out of sight no timer starts; OnDisplayBegin does it later.
  if (IsDisplayed()) Unfold();
}

void UIUnfoldingLabel::ForgetCallbacks() {
  _onFinished = nullptr;
  UIView::ForgetCallbacks();
}

void UIUnfoldingLabel::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Unfold();
  // _shown stays as it is, so the next display goes on from the same character.
  WhileDisplayed(Connection([this] { _unfolding.Close(); }));
}

void UIUnfoldingLabel::Unfold() {
  // A text without characters is unfolded from the start: no timer runs and the callback isn't
  // called.
  if (IsUnfolded()) return;
  // At least a millisecond, since the time passed is divided by it.
  const double pause = std::max(Settings::SeasonUnfoldingSpeed.Get(), 1) / 1000.0;
  _unfolding = Schedule([this, pause, first = _shown, begin = Clock::Current().Seconds()] {
    if (IsUnfolded()) return;
    // With a pause of 30 ms, 100 ms after the start 3 letters are due, however many ticks there
    // were.
    const double letters = (Clock::Current().Seconds() - begin) / pause;  // several in a slow frame
    _shown = std::min(_steps.size(), first + size_t(letters));
    Show();
    if (!IsUnfolded()) return;
    // Closed before the callback runs: that may set a new text, whose timer would otherwise be
    // closed here.
    _unfolding.Close();
    if (auto finished = std::exchange(_onFinished, nullptr)) finished();
  }, {.every = pause});
}

void UIUnfoldingLabel::SkipUnfolding() {
  if (IsUnfolded()) return;
  _unfolding.Close();
  _shown = _steps.size();
  Show();
  // Taken out before it is called, so it runs once and may leave a new one behind.
  if (auto finished = std::exchange(_onFinished, nullptr)) finished();
}

// What comes later is there already, but can't be seen. From right to left it stands first.
void UIUnfoldingLabel::Show() {
  constexpr std::string_view hidden = "<alpha=#00>", shown = "<alpha=#FF>";
  if (IsUnfolded()) return _label->SetPrelocalizedText(_text, true);
  const bool isReversed = Localization::RightToLeft::IsEnabled();
  // With 2 of 5 characters shown, the cut lies behind the second from left to right, but behind
  // the third from right to left, where the first 3 are hidden.
  const size_t letters = isReversed ? _steps.size() - _shown : _shown;
  const size_t at = letters == 0 ? 0 : _steps[letters - 1];
  const auto begin = std::string_view(_text).substr(0, at), end = std::string_view(_text).substr(at);
  _label->SetPrelocalizedText(isReversed ? fmt::format("{}{}{}{}", hidden, begin, shown, end)
                                         : fmt::format("{}{}{}", begin, hidden, end), true);
}

// --- Who says it

void UISeasonHintContainer::Bind() {
  _content->SetDisplay(false);
  _tapIndicator->SetDisplay(false);
  BindPress(*this, [this] {
    if (SkipUnfolding()) return;
    // Emptied before Finish, so that a new line begun by whoever was waiting keeps its own task.
    if (const auto tapped = std::exchange(_tapped, nullptr)) tapped->Finish();
  }, {.effect = PressEffect::NONE, .sound = false});
}

void UISeasonHintContainer::OnDispose() {
  _bouncing.Stop(false);
  _tapped = nullptr;
}

void UISeasonHintContainer::ShowHint(const std::string& text, const CutsceneSpeaker& speaker, bool showTapIndicator) {
  _tapped = nullptr;
  ShowTapIndicator(false);
  SetPicking(Engine::PickingMode::Ignore);
  // The same speaker keeps the picture, without sliding in again, unless the hint was hidden in
  // between.
  const bool isNew = !_content->IsDisplayed() || _speakerId != speaker.Id;
  _content->SetDisplay(true);
  _speakerId = speaker.Id;
  if (isNew && !speaker.ImageUrl.empty()) {
    _icon->Load(speaker.ImageUrl);
  } else if (isNew && speaker.Outfit) {
    _icon->Load(std::make_shared<CharacterPictureProvider>(CharacterPicture{
        .Outfit = {*speaker.Outfit}, .Options = CharacterImageOptions::Bust(), .Animation = "idle"}));
  } else if (isNew) {
    _icon->Unload();
  }
  if (isNew) UIAnimation::SlideInLeft(*_icon, 0.25f).Play();
  _label->SetPrelocalizedEmojiText(text, [this, showTapIndicator] { ShowTapIndicator(showTapIndicator); });
}

Task<> UISeasonHintContainer::ShowLine(std::string text, CutsceneSpeaker speaker) {
  // Has to come first: ShowHint drops the waiting task and turns taps off, which would undo the
  // next two lines.
  ShowHint(text, speaker, true);
  SetPicking(Engine::PickingMode::Position);
  _tapped = std::make_unique<TaskSource<>>();
  return _tapped->GetTask();
}

void UISeasonHintContainer::HideHint() {
  // A line still waiting for its tap ends here as well, so its story doesn't wait for a hint that
  // is gone.
  _tapped = nullptr;
  ShowTapIndicator(false);
  SetPicking(Engine::PickingMode::Ignore);
  _content->SetDisplay(false);
}

bool UISeasonHintContainer::SkipUnfolding() {
  if (_label->IsUnfolded()) return false;
  _label->SkipUnfolding();
  return true;
}

bool UISeasonHintContainer::Covers(const VisualElement& element) const {
  return _content->IsHierarchyDisplayed() && _content->WorldBound().Overlaps(element.WorldBound());
}

void UISeasonHintContainer::ShowTapIndicator(bool isShown) {
  _tapIndicator->SetDisplay(isShown);
  _bouncing.Stop(false);
  if (!isShown) return;
  _bouncing = TweenTranslate(*_tapIndicator, Vector3{}, Vector3{0, 6, 0}).Duration(2.4f).PingPong().Loop().Play();
}

}  // namespace Vaziza::UI
