/*
 * Turns the touch samples of the window, and those that callers add, into a list of live Touch
 * objects and tells listeners when it changes. UpdateImmediately reads the queue once a frame, for
 * whoever asks first: Read brings a sample into panel units, AddEvent hands it to its Touch, and
 * Sweep takes out those that are done. What follows a finger's beginning in the same frame waits
 * in _quickEnds for EndQuickTaps. Touches taken out are used again for later fingers, so a pointer
 * to one must not be kept beyond the frame.
 */
#include "device/gestures/TouchManager.h"

#include "device/IPerformanceManager.h"
#include "device/IUserActivityManager.h"
#include "engine/FrameLoop.h"
#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza {

using Engine::FirstTouchPointer;

MODULE_CLASS(TouchManager)

namespace {

int CurrentFrame() { return Engine::FrameLoop::Current().Time().frame; }

// Of the panel that fills the screen: the application's is the first.
Engine::ScreenSpace CurrentScreen() {
  // Panels that draw into a texture are passed over. Without any other, positions are converted
  // with a default ScreenSpace.
  for (auto* panel : Engine::Panel::All()) {
    if (!panel->Settings()->targetTexture) return panel->Space();
  }
  return {};
}

}  // namespace

Task<> TouchManager::LoadAsync(Ref<AsyncContext>) {
  // No frame has the number -1, so the first call after loading reads the queue.
  _lastUpdatedFrame = _touchesUpdatedFrame = -1;
  auto& loop = Engine::FrameLoop::Current();
  _updating = loop.Add(Engine::Phase::Routines, "TouchManager", [this] { Step(); });
  // Before anything moves: the finger lifted where the element was when it came down.
  _ending = loop.InsertBefore(Engine::Phase::Posted, "PostedActions", "QuickTaps", [this] { EndQuickTaps(); });
  co_return;
}

void TouchManager::Unload() {
  // Both callbacks capture this, so they have to be gone before the manager is.
  _updating.Close();
  _ending.Close();
  _touches.clear();
}

void TouchManager::Step() {
  UpdateImmediately();
  EndQuickTaps();
  if (_touches.empty()) return;
  if (auto* performance = Module::TryGet<IPerformanceManager>()) {
    performance->SetRequirement(PerformanceLevel::Interaction);
  }
}

void TouchManager::EndQuickTaps() {
  if (_quickEnds.empty()) return;
  // The list is emptied before its samples are read, so each is read once even if a listener makes
  // this run again.
  for (auto& sample : std::exchange(_quickEnds, {})) Read(sample);
  Sweep();
  SendTouchesUpdated(false);
}

void TouchManager::UpdateImmediately() {
  if (_lastUpdatedFrame == CurrentFrame()) return;
  // Noted before the reading: SendTouchesUpdated calls PrimaryTouch and Touches, which come back
  // here and would otherwise start to read the same queue again.
  _lastUpdatedFrame = CurrentFrame();
  const auto isKey = [](auto& event) {
    return std::holds_alternative<Engine::KeyInput>(event) || std::holds_alternative<Engine::TextInput>(event);
  };
  auto* activity = Module::TryGet<IUserActivityManager>();
  if (activity && std::ranges::any_of(Engine::InputQueue::Current().Events(), isKey)) activity->UserInteractedWithTheApp();
  std::vector<int> begun;
  for (auto& sample : Engine::InputQueue::Current().Touches()) {
    if (sample.phase == Touch::Phase::Began) {
      begun.push_back(sample.finger);
      ++_tapCount;
      if (activity) activity->UserInteractedWithTheApp();
    }
    // A quick tap or flick may lie within one slow frame. Its way and its end wait until elements have heard of its
    // beginning: they ask for the touches then, and must find it, where it came down.
    const bool isBegin = sample.phase == Touch::Phase::Began;
    // Of Began, Moved and Ended of one finger in a frame, the first is read now and the other two
    // wait, in their order. A finger that was down before is not in begun, so its Ended is read at
    // once.
    if (!isBegin && std::ranges::find(begun, sample.finger) != begun.end()) {
      _quickEnds.push_back(sample);
    } else {
      Read(sample);
    }
  }
  Sweep();
  SendTouchesUpdated(false);
}

void TouchManager::Read(const Engine::TouchSample& sample) {
  AddEvent(FirstTouchPointer + sample.finger, sample.phase, sample.time, CurrentScreen().ToPanel(sample.position));
}

void TouchManager::Sweep() {
  // From the back, so that erasing one leaves the places of those still to be visited as they are.
  // The others keep the order in which they came, which Touches passes on.
  for (auto i = _touches.size(); i-- > 0;) {
    auto& touch = *_touches[i];
    if (!touch.IsDone() && !touch.WasUpdated()) {
      touch.Cancel();
      // Sent while the touch is still in the list, so that listeners see it with the phase
      // Canceled. An Ended one was announced by AddEvent.
      SendTouchesUpdated(true);
    }
    if (!touch.IsDone()) continue;
    _recycledTouches.push_back(std::move(_touches[i]));
    _touches.erase(_touches.begin() + static_cast<ptrdiff_t>(i));
  }
}

Touch* TouchManager::Find(int id) const {
  auto found = std::ranges::find(_touches, id, [](auto& touch) { return touch->Id(); });
  return found == _touches.end() ? nullptr : found->get();
}

const Touch* TouchManager::GetTouch(int id) {
  UpdateImmediately();
  return Find(id);
}

const Touch* TouchManager::PrimaryTouch() {
  UpdateImmediately();
  auto found = std::ranges::find_if(_touches, [](auto& touch) { return touch->IsPrimary(); });
  return found == _touches.end() ? nullptr : found->get();
}

TouchList TouchManager::Touches() {
  UpdateImmediately();
  TouchList touches;
  for (auto& touch : _touches) touches.Add(*touch);
  return touches;
}

Touch& TouchManager::GetOrAddTouch(int id) {
  if (auto* touch = Find(id)) return *touch;
  if (_recycledTouches.empty()) return *_touches.emplace_back(std::make_unique<Touch>(id));
  auto& touch = *_touches.emplace_back(std::move(_recycledTouches.back()));
  _recycledTouches.pop_back();
  // Sets the phase back to None and forgets the last frame, so that AddEvent takes the next sample
  // for a change of phase and for the initial position.
  touch.Track(id);
  return touch;
}

void TouchManager::AddEvent(int id, Touch::Phase phase, double time, Engine::PanelPoint position) {
  auto& touch = GetOrAddTouch(id);
  const bool hasChanged = touch.GetPhase() != phase;
  touch.AddEvent(phase, time, position);
  // A new phase is sent at once, so that none is lost if a finger goes through several in a frame.
  // Mere movement only clears the mark, which lets the next unforced message through: two fingers
  // that move on in the same frame share one.
  if (hasChanged) SendTouchesUpdated(true);
  else _touchesUpdatedFrame = -1;
}

void TouchManager::AddEvent(int id, Touch::Phase phase, Engine::DisplayPoint position,
                            const Engine::VisualElement* root, float scale) {
  UpdateImmediately();
  auto space = CurrentScreen();
  // A scale of 0 keeps that of the screen.
  if (scale > 0) space.scale = scale;
  if (root) space.displayHeight = root->Layout().height - root->Layout().y;
  AddEvent(id, phase, Clock::Current().Seconds(), space.ToPanel(position));
}

void TouchManager::AddMouseTouch(Touch::Phase phase, Engine::DisplayPoint position, const Engine::VisualElement* root,
                                 float scale) {
  // While there is no primary touch, a move or an end is dropped instead of creating a touch that
  // never began.
  if (phase == Touch::Phase::Began || PrimaryTouch()) AddEvent(Engine::MousePointer, phase, position, root, scale);
}
void TouchManager::AddPrimaryTouch(Touch::Phase phase, Engine::DisplayPoint position, const Engine::VisualElement* root,
                                   float scale) {
  AddEvent(FirstTouchPointer, phase, position, root, scale);
}
void TouchManager::AddSecondaryTouch(Touch::Phase phase, Engine::DisplayPoint position,
                                     const Engine::VisualElement* root, float scale) {
  AddEvent(FirstTouchPointer + 1, phase, position, root, scale);
}

void TouchManager::SendTouchesUpdated(bool force) {
  if (!force && _touchesUpdatedFrame == CurrentFrame()) return;
  _touchesUpdatedFrame = CurrentFrame();
  // The span points into a temporary TouchList that ends with this statement, so a listener must
  // not keep it.
  if (TouchesUpdated.HasListeners()) TouchesUpdated.Send(PrimaryTouch(), Touches());
}

Vector2 LuaGestureEventUtility::GestureToScreen(const Engine::VisualElement* element, Vector2 position) {
  // At 2 pixels per point, (10, 20) becomes (20, 40). Without an element the position stays as it
  // is.
  return element ? position * element->ScaledPixelsPerPoint() : position;
}

}  // namespace Vaziza
