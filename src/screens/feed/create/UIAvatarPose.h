#pragma once
#include "avatar/Look.h"
#include "core/Newest.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class EmoteItem;
}

namespace Vaziza::Engine {
class Slider;
}

namespace Vaziza::UI {

class UICollectionCells;

// Catches the user's avatar in one moment of an emote. Most want PickPoseAsync.
class UIAvatarPose : public UINavigationView {
  VIEW(UIAvatarPose)

 public:
  static Ref<UIAvatarPose> Instantiate(Pose pose);
  std::function<void(Pose)> OnSave;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  void SetUp(Pose pose);
  void Select(int emote);
  void Show();

  BIND(UIImage, _avatarImage);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _emotes);
  BIND(Engine::VisualElement, _rotateButton);
  BIND(Engine::Slider, _poseSlider);
  BIND(UIButton, _save);
  BIND(Engine::VisualElement, _cancel);
  std::vector<Ref<EmoteItem>> _emoteItems;
  Pose _pose;
  float _duration = 0;  // of the emote, in seconds; 0 before it is known
  Newest _loading;
};

// None: it stays as it is.
Task<std::optional<Pose>> PickPoseAsync(Pose pose);

}  // namespace Vaziza::UI
