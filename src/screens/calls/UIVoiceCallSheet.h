#pragma once
#include "core/Timers.h"
#include "social/inbox/VoiceCall.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UIScrollView;

// A call: who is there, who may still come, and the own microphone.
class UIVoiceCallSheet : public UIView {
  VIEW(UIVoiceCallSheet)

 public:
  static void Open(Ref<const Inbox::VoiceCall> call);
  void Show(Ref<const Inbox::VoiceCall> call);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  void ShowPeople(bool isJoined);
  void ShowLength();
  void Join();
  void Leave();
  void OpenMore();

  BIND(UILabel, _numOfPeopleLabel);
  BIND(UILabel, _callLengthLabel);
  BIND(VisualElement, _closeButton);
  BIND(UIScrollView, _scroll);
  BIND(VisualElement, _people);
  BIND(UIButton, _joinButton);
  BIND(VisualElement, _moreButton);
  BIND(VisualElement, _voiceButton);
  BIND(VisualElement, _voiceButtonImage);
  BIND(VisualElement, _callEndButton);
  Ref<const Inbox::VoiceCall> _call;
  std::vector<std::string> _shown;  // the ids of those who stand there
  RepeatingTimer _lengthTimer{0.5f};
  Connection _lengthTicks;
};

}  // namespace Vaziza::UI
