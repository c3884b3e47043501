#pragma once
#include "core/Timers.h"
#include "core/signals/VoiceSignals.h"
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIUserThumbnail;

// Over all pages while the user is in a call: the face of whoever speaks, in a ring that grows with the voice. It can be
// moved out of the way along either side, leads to the call, and covers nothing that one is asked.
class UIActiveVoiceCallHud : public UIView {
  VIEW(UIActiveVoiceCallHud)

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Update();
  void ShowSpeaker(const SpeakingUser* speaker);
  void ShowUser(const Ref<User>& user);
  void SetRing(int width);
  void Drag(Vector2 distance);
  void Place();

  BIND(VisualElement, _callHead);
  BIND(VisualElement, _ring);
  BIND(UIUserThumbnail, _avatar);
  Ref<User> _shown;
  int _ringWidth = 0;
  CallsDebouncer _quietSoon{0.5f};
  Vector2 _dragStart, _wanted, _offset;  // of the head, from where it stands by itself
  bool _isMoved = false;                 // by a finger
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
