#pragma once
#include "ui/EventConstants.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIUserThumbnail;

// Three steps: what the user does at each, with things of the event beside them. The tiles below say which step it is.
class UIEventHowToPlay : public UIView {
  VIEW(UIEventHowToPlay)

 public:
  static Ref<UIEventHowToPlay> Instantiate(std::vector<EventHowToPlaySlide> slides, fbs::events::AnyEvent type);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Show(int slide);
  void Swipe(float way);
  void FindThings(fbs::events::AnyEvent type);
  void ShowThings();

  BIND(VisualElement, _stage);
  BIND(UIUserThumbnail, _who);
  BIND(VisualElement, _leftThing);
  BIND(UIImage, _leftPicture);
  BIND(VisualElement, _rightThing);
  BIND(UIImage, _rightPicture);
  BIND(VisualElement, _captions);  // over each other: as high as the longest, so that the button stays where it is
  BIND(VisualElement, _pageIndicator);
  BIND(UILabel, _moreDetailsButton);
  BIND(UIButton, _nextButton);
  BIND(UILabel, _nextButtonLabel);
  std::vector<EventHowToPlaySlide> _slides;
  std::vector<Ref<const GameItem>> _things;
  int _slideIndex = 0;
};

}  // namespace Vaziza::UI
