#pragma once
#include "avatar/Look.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza {
class ProfileBackgroundItem;
struct UserProfile;
}

namespace Vaziza::UI {

class UICollectionCells;
class UIImage;

// Things to choose one of, side by side.
class UIChoiceGrid : public UIView {
  VIEW(UIChoiceGrid)

 public:
  using MakeCell = std::function<Ref<UIView>(int index)>;
  void Show(int count, int chosen, MakeCell makeCell, std::function<void(int index)> onPress);  // -1: none is chosen
  void Choose(int index);

 private:
  BIND(UICollectionCells, _cells);
};

class UIBackgroundCell : public UIView {
  VIEW(UIBackgroundCell)

 public:
  void BindBackground(const ProfileBackgroundItem& item);

 private:
  BIND(UIImage, _image);
  BIND(VisualElement, _premiumFrame);
};

// What is behind the user on their profile, and what they do there. Nothing changes before it is saved.
class UICharacterPicker : public UIView, private UITabPageViewProvider {
  VIEW(UICharacterPicker)

 public:
  static Ref<UICharacterPicker> Instantiate(const UserProfile& profile);

  const Ref<const ProfileBackground>& Background() const { return _background; }  // none: the usual one
  const Pose& ChosenPose() const { return _pose; }
  bool IsModified() const;
  bool IsLocked() const;  // only subscribers can save that
  void Rotate();
  Task<> SaveAsync();

  std::function<void()> OnChanged;
  void ForgetCallbacks() override;

 private:
  Ref<UIView> ViewForPage(int pageIndex) override;
  std::string TabTitleForPage(int pageIndex) override;
  Ref<UIView> MakeBackgrounds();
  Ref<UIView> MakeEmotes();
  void Changed();

  BIND(UITabPageView, _tabPageView);
  Ref<const ProfileBackground> _background, _savedBackground;
  Ref<const ProfileBackgroundItem> _chosenItem;
  Pose _pose, _savedPose;
};

}  // namespace Vaziza::UI
