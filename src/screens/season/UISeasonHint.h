#pragma once
#include "core/tween/Tween.h"
#include "events/season/Cutscene.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// A text that somebody says: it unfolds letter by letter. The lines stay where they will be.
class UIUnfoldingLabel : public UIView {
  VIEW(UIUnfoldingLabel)

 public:
  void SetPrelocalizedEmojiText(const std::string& text, std::function<void()> onFinished = nullptr);
  bool IsUnfolded() const { return _shown == _steps.size(); }
  void SkipUnfolding();
  void ForgetCallbacks() override;

 protected:
  void OnDisplayBegin() override;

 private:
  void Unfold();
  void Show();

  BIND(UILabel, _label);
  std::string _text;            // as the label has made it
  std::vector<size_t> _steps;   // the end of each character in it
  size_t _shown = 0;
  std::function<void()> _onFinished;
  Connection _unfolding;
};

// Where each character of a text with tags ends. Tags are none, but a picture is one.
std::vector<size_t> FindLetters(std::string_view text);

// Who calls leans over the telephone and says something.
class UISeasonHintContainer : public UIView {
  VIEW(UISeasonHintContainer)

 public:
  void ShowHint(const std::string& text, const CutsceneSpeaker& speaker, bool showTapIndicator = false);
  // A line of a story: the first tap shows all of it, the next goes on. Ends as cancelled if another one comes.
  Task<> ShowLine(std::string text, CutsceneSpeaker speaker);
  void HideHint();
  bool SkipUnfolding();  // false: all that is said can be read already
  bool Covers(const VisualElement& element) const;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void ShowTapIndicator(bool isShown);

  BIND(VisualElement, _content);
  BIND(UIImage, _icon);
  BIND(UIUnfoldingLabel, _label);
  BIND(VisualElement, _tapIndicator);
  std::string _speakerId;
  std::unique_ptr<TaskSource<>> _tapped;
  Tween _bouncing;
};

}  // namespace Vaziza::UI
