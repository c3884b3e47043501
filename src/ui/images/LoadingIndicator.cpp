/*
 * Keeps a rotation running only while the element is not hidden and has a width. Show and Hide
 * change the first condition, layout and panel events the second; Begin checks both before it
 * starts the animation.
 */
#include "ui/images/LoadingIndicator.h"

#include "ui/UIAnimation.h"

namespace Vaziza::UI {

ELEMENT_CLASS(LoadingIndicator, Engine::VisualElement)

LoadingIndicator::LoadingIndicator(bool intense) {
  AddToClassList(UssLoadingIndicator);
  EnableInClassList(UssIntense, intense);
  SetPicking(Engine::PickingMode::Ignore);
}

void LoadingIndicator::Show() {
  // The exchange yields the old state, so a second Show in a row does nothing.
  if (!std::exchange(_hidden, false)) return;
  Style().SetOpacity(Engine::StyleKeyword::Null);
  Begin();
}

void LoadingIndicator::Hide() {
  if (std::exchange(_hidden, true)) return;
  Style().SetOpacity(0);
  End();
}

void LoadingIndicator::Begin() {
  // Written as a negation so that a width of NaN also counts as none. An animation that is playing
  // is not started again.
  if (_hidden || !(Layout().width > 0) || _animation.IsPlaying()) return;
  _animation = UIAnimation::Rotate360(*this, 1).Loop().Play();
}

void LoadingIndicator::ExecuteDefaultAction(Engine::EventBase& event) {
  VisualElement::ExecuteDefaultAction(event);
  if (event.EventTypeId() == Engine::DetachFromPanelEvent::TypeId()) End();
  if (event.EventTypeId() == Engine::AttachToPanelEvent::TypeId()) Begin();  // it may come back with its old size
  if (event.EventTypeId() != Engine::GeometryChangedEvent::TypeId()) return;
  if (Layout().width > 0) Begin();
  else End();  // not displayed: turning would draw frames in which nothing changes
}

}  // namespace Vaziza::UI
