#pragma once
#include "avatar/Look.h"
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class AvatarScene;

// Somebody who really stands there: breathes, dances, and wears what they wear now. The ground is a little above the
// lower edge, and there is room above for who jumps.
class UILiveAvatar : public UIView {
  VIEW(UILiveAvatar)

 public:
  void Show(const Ref<User>& user);
  void ShowPet(const Ref<const PetEntity>& pet);  // beside them; none: they are alone
  void Play(const Pose& pose);  // over and over; "idle" is what everybody does who has nothing to do
  // Stands still at a part of the movement, from 0 to 1; none: it goes on.
  void Hold(std::optional<float> moment);
  float Moment() const;  // that it is at

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override { Leave(); }

 private:
  void Enter();
  void Leave();

  Ref<Engine::Image> _picture;
  Engine::Handle<AvatarScene> _scene;  // while it can be seen
  Ref<User> _user;
  Ref<const PetEntity> _pet;
  Pose _pose{.AnimationId = "idle"};
  std::optional<float> _held;
};

}  // namespace Vaziza::UI
