/*
 * Shows either grey, animated lines or a label, never both. Bind builds the lines and starts the
 * loading state; each text setter fills the label and then ends that state. StartLoading may bring
 * the lines back later, with the old text kept in the hidden label.
 */
#include "ui/texts/UISkeletonLabel.h"

#include "ui/texts/UrlDecorator.h"

namespace Vaziza::UI {

VIEW_CLASS(UISkeletonLabel, UIView, {"lines", &UISkeletonLabel::SetLines},
           {"starting-width-percent", &UISkeletonLabel::SetStartingWidthPercent},
           {"entity-url-decoration", &UISkeletonLabel::SetEntityUrlDecoration})

void UISkeletonLabel::Bind() {
  // Markup sets the options before the label is bound, so they wait in fields until here.
  _label->SetEntityUrlDecoration(_entityUrlDecoration);
  for (int i = 0; i < _numberOfLines; ++i) {
    auto line = Engine::Make<VisualElement>();
    line->AddToClassList("skeleton-label__line");
    line->AddToClassList(SkeletonLoadingAnimator::UssSkeletonAnimatableClass);
    // From 100, three lines get 100, 90 and 80 percent; the lower limit of 0 keeps many lines from
    // a negative width.
    line->Style().SetWidth(Engine::Length::Percent(static_cast<float>(std::max(_startingWidthPercent - 10 * i, 0))));
    _skeleton->Add(line);
  }
  StartLoading();
}

void UISkeletonLabel::OnDispose() {
  // The animation ends before the base class disposes of the view it works on.
  _animator.StopAnimation();
  UIView::OnDispose();
}

void UISkeletonLabel::SetText(std::string text) {
  _label->SetPrelocalizedText(std::move(text));
  StopLoading();
}

void UISkeletonLabel::SetSocialText(std::string text, LabelTextOptions options) {
  _label->SetSocialText(std::move(text), options);
  StopLoading();
}

void UISkeletonLabel::SetSocialEmojiText(std::string text, LabelTextOptions options) {
  _label->SetSocialEmojiText(std::move(text), options);
  StopLoading();
}

void UISkeletonLabel::StartLoading() {
  _skeleton->SetDisplay(true);
  _label->SetDisplay(false);
  _animator.StartAnimation({_skeleton.Get()});
}

void UISkeletonLabel::StopLoading() {
  _animator.StopAnimation();
  _skeleton->SetDisplay(false);
  _label->SetDisplay(true);
}

}  // namespace Vaziza::UI
