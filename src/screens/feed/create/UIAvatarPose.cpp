/*
 * Lets the user choose an emote, a moment in it and a direction for their avatar, and hands the
 * resulting Pose to OnSave. The controls change _pose and call Show, which draws it. The slider
 * holds a share of the animation from 0 to 1 while _pose.FrameTime holds a time, and _duration
 * converts between them. That is known only once an emote has loaded, so the slider and the save
 * button stay disabled until then.
 */
#include "screens/feed/create/UIAvatarPose.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/EmoteItem.h"
#include "avatar/IsoDirections.h"
#include "commands/PopupCommands.h"
#include "engine/ui/Slider.h"
#include "items/OwnedItems.h"
#include "screens/chat/UIEmoteCell.h"
#include "screens/feed/create/PosePicture.h"
#include "social/User.h"
#include "ui/images/AvatarImages.h"
#include "ui/popups/Ask.h"

namespace Vaziza::UI {

VIEW_CLASS(UIAvatarPose, UINavigationView)

Ref<UIAvatarPose> UIAvatarPose::Instantiate(Pose pose) {
  auto view = UIView::Instantiate<UIAvatarPose>();
  view->SetUp(std::move(pose));
  return view;
}

void UIAvatarPose::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _poseSlider->SetHighValue(1);
  _poseSlider->SetEnabled(false);
  _save->SetEnabled(false);
  _poseSlider->RegisterCallback<Engine::FloatChangeEvent>([this](auto& change) {
    _pose.FrameTime = change.newValue * _duration;
    Show();
  }).Keep();
  BindPress(*_rotateButton, [this] {
    _pose.FaceDirection = Mirrored(_pose.FaceDirection);
    Show();
  });
  BindPress(*_cancel, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_save, [this] {
    if (OnSave) OnSave(_pose);
  });
  _emotes->SetProvider(std::make_shared<UICollectionDelegateProvider>([this](int index) -> Ref<UIView> {
    auto cell = UIEmoteCell::Instantiate(*_emoteItems.at(size_t(index)));
    BindPress(*cell, [this, index] { Select(index); });
    return cell;
  }));
}

void UIAvatarPose::SetUp(Pose pose) {
  _pose = std::move(pose);
  // Drawn before the emotes are looked up, so the given pose is seen while one loads, and also if
  // the user owns none.
  Show();
  _emoteItems = OwnedItems<EmoteItem>();
  if (_emoteItems.empty()) return;
  _collection->PerformUpdates([this] { _emotes->AddCells(int(_emoteItems.size())); });
  // Looks for the emote that the given pose uses. If it isn't owned, the first one is taken
  // instead.
  const auto current =
      std::ranges::find(_emoteItems, _pose.AnimationId, [](auto& emote) { return emote->DescriptorId(); });
  if (current != _emoteItems.end()) return Select(int(current - _emoteItems.begin()));
  _pose.FrameTime = AvatarImages::TellingMoment;  // some emotes begin with nobody there
  Select(0);
}

// Another emote is shown at the same part of it.
void UIAvatarPose::Select(int emote) {
  _emotes->Select(emote);
  _loading.Run([this, id = _emoteItems[size_t(emote)]->DescriptorId()](Newest::Turn turn) -> Task<> {
    const auto animation =
        co_await CharacterAnimation::LoadAsync(Module::Get<ICharacterManager>().HumanoidSkeleton(), id);
    // Loads may finish out of order. Only the latest choice may change the pose, and an animation
    // that didn't load leaves it as it was.
    if (!turn.IsNewest() || !animation) co_return;
    const float duration = animation->Duration(ToSide(_pose.FaceDirection));
    // True only for the first emote that loads: the slider takes its place from the given pose, so
    // a time of 1.5 in a duration of 3 puts it at 0.5. After that the slider leads, and an emote
    // with a duration of 2 is shown at 1.
    if (_duration <= 0 && duration > 0) {
      _poseSlider->SetValueWithoutNotify(std::clamp(_pose.FrameTime / duration, 0.0f, 1.0f));
    }
    _duration = duration;
    _pose.AnimationId = id;
    _pose.FrameTime = _poseSlider->Value() * duration;
    _poseSlider->SetEnabled(true);
    _save->SetEnabled(true);
    Show();
  });
}

void UIAvatarPose::Show() {
  // Without a local user who has an outfit there is nobody to draw, and the image is left as it
  // is.
  if (User::Local() && User::Local()->Outfit) LoadSpeaker(*_avatarImage, *User::Local()->Outfit, _pose);
}

void UIAvatarPose::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  // Lets go of whatever the callback has captured, such as the answer from PickPoseAsync.
  OnSave = nullptr;
}

// Opens the page as a modal and passes on the pose given to OnSave as the answer. The result is
// optional, as the page can be closed without saving.
Task<std::optional<Pose>> PickPoseAsync(Pose pose) {
  return Ask<Pose>([pose = std::move(pose)](auto answer) {
    auto page = UIAvatarPose::Instantiate(pose);
    page->OnSave = answer;
    ScheduleCommand(OpenModal{.View = page, .CreateNavController = true});
    return page;
  });
}

}  // namespace Vaziza::UI
