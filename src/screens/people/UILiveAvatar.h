#pragma once
#include "avatar/Look.h"
#include "content/ImageQuality.h"
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {
class User;
namespace VirtualWorld {
class Avatar2D;
class AvatarRoom;
}  // namespace VirtualWorld
}  // namespace Vaziza

namespace Vaziza::UI {

// Somebody who really stands there: breathes, dances, and wears what they wear now. The ground is a little above the
// lower edge, and there is room above for who jumps.
class UILiveAvatar : public UIView {
  VIEW(UILiveAvatar)

 public:
  void Show(const Ref<User>& user);
  void ShowPet(const Ref<const PetEntity>& pet, bool isOnTheRight = false);  // beside them; none: they are alone
  void Play(const Pose& pose);  // over and over; "idle" is what everybody does who has nothing to do
  // Stands still at a part of the movement, from 0 to 1; none: it goes on.
  void Hold(std::optional<float> moment);
  float Moment() const;  // that it is at
  void PlayOnce(std::string animationId);
  bool IsDressing() const;  // what they are to wear is still on its way

  // What of them is seen, in pixels of their skeleton: a usual one is 290 high.
  struct Framing {
    float Height = 350;
    float Ground = 12;  // above the lower edge
    float Center = 0;   // to the right of where they stand
    friend bool operator==(const Framing&, const Framing&) = default;
  };
  void Frame(const Framing& framing);

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override { Leave(); }

 private:
  void Enter();
  void Leave();
  void Move();
  void PlacePet();
  void PlaceCamera();
  ImageQuality SeenQuality() const;
  void ComeNear();  // from there on one sees more of them

  Ref<Engine::Image> _picture;
  Engine::Handle<VirtualWorld::AvatarRoom> _scene;  // while it can be seen
  Engine::Handle<VirtualWorld::Avatar2D> _avatar;
  Newest _movement;
  Ref<User> _user;
  Ref<const PetEntity> _pet;
  bool _isPetOnTheRight = false;
  Pose _pose{.AnimationId = "idle"};
  std::optional<float> _held;
  Framing _framing;
};

}  // namespace Vaziza::UI
