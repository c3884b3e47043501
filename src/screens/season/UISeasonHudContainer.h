#pragma once
#include "commands/Events.h"
#include "core/Newest.h"
#include "core/tween/Tween.h"
#include "events/season/Cutscene.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UISeasonHintContainer;
class UISeasonPhoneContainer;

// The season's telephone lies at the edge of the room. It rings when there is something new, and who calls says it.
class UISeasonHudContainer : public UIView {
  VIEW(UISeasonHudContainer)

 public:
  UISeasonHintContainer& Hints() const { return *_hintContainer; }
  UISeasonPhoneContainer& Phone() const { return *_phone; }
  void ShowPhone();  // closed, if it isn't there
  bool ShowPage(RouteToSeasonPhone::StoryPhonePage page);  // false: the telephone isn't open
  void PutAway();  // unless it is being explained
  void EndIntroduction();

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  enum class Stage { Away, Closed, Open };
  using Speaker = CutsceneSpeaker;

  Stage Rest() const;  // where it is while nobody uses it
  void Go(Stage stage, bool animated = true);
  void Press();
  void Introduce();
  void Answer();  // the telephone was opened
  Task<> Listen(Cutscene call);
  void ShowPages(bool isShown, bool animated = true);
  void MakeRoom();
  void PlaceHint();  // above the telephone, or over a page that leaves no room there
  void HangUp();
  void SetIntro(bool isIntro);
  void UpdateArt();
  void UpdateRinging();
  void Ring(bool isRinging);

  BIND(VisualElement, _phoneContainer);
  BIND(VisualElement, _phoneGlow);
  BIND(UIImage, _phoneClosed);
  BIND(UIImage, _phoneOpen);
  BIND(UISeasonPhoneContainer, _phone);
  BIND(UISeasonHintContainer, _hintContainer);
  Stage _stage = Stage::Away;
  bool _isIntro = false;
  std::optional<Speaker> _introducer;  // who waits until the room is in sight
  Newest _talking;  // the introduction, or a call
  Tween _sliding, _pages, _ringing;
  std::vector<Connection> _listening;
  Connection _makingRoom;
};

}  // namespace Vaziza::UI
