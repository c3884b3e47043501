#pragma once
#include "core/Newest.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza {

class GameItem;
class NFTItem;
class User;

namespace UI {

class UIImage;
class UILiveAvatar;

// How an item looks on the user, or on a pet that it is for. What is an avatar itself is worn as a whole.
void OpenItemPreview(Ref<const GameItem> item, Ref<const NFTItem> look = nullptr);
// Somebody who looks as the user would with it.
Task<Ref<User>> UserWearing(Ref<const GameItem> item, Ref<const NFTItem> look = nullptr, int style = 0);
Task<Ref<User>> UserWearing(std::vector<Ref<const GameItem>> items);  // one put on after the other

// The user as they are now, with an item: in it, in front of it, or moving as it says. A tap closes it.
class UIItemPreview : public UINavigationView, private UIPageViewProvider {
  VIEW(UIItemPreview)

 public:
  static Ref<UIItemPreview> Instantiate(Ref<const GameItem> item, Ref<const NFTItem> look);

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDispose() override;

 private:
  Ref<UIView> ViewForPage(int) override { return Engine::Make<UIView>(); }  // pages only take the swipes
  void SetUpStyles();
  void SetUpMovements();
  void SetStyle(int style);
  void Move(VisualElement& button, const std::string& animation);
  void Load();

  BIND(UIImage, _background);
  BIND(VisualElement, _avatarContainer);
  BIND(UILiveAvatar, _avatar);
  BIND(UIPageView, _stylePageView);
  BIND(VisualElement, _stylePicker);
  BIND(VisualElement, _previousStyleButton);
  BIND(UIPageIndicator, _styleIndicator);
  BIND(VisualElement, _nextStyleButton);
  BIND(VisualElement, _overridesPicker);
  BIND(VisualElement, _idleButton);
  BIND(VisualElement, _walkButton);
  BIND(VisualElement, _jogButton);
  BIND(VisualElement, _runButton);
  BIND(VisualElement, _closeButton);
  Ref<const GameItem> _item;
  Ref<const NFTItem> _look;
  int _styleCount = 1, _style = 0;
  Newest _loading;
};

// A pet of the kind that a piece is for, in that.
class UIPetItemPreview : public UINavigationView {
  VIEW(UIPetItemPreview)

 public:
  static Ref<UIPetItemPreview> Instantiate(const GameItem& item);

 protected:
  void OnCreated() override;
  void Bind() override;

 private:
  BIND(UIImage, _scene);
  BIND(VisualElement, _closeButton);
  Newest _loading;
};

}  // namespace UI

}  // namespace Vaziza
