/*
 * Declares a page that holds a composer for each kind of post wanted so far, and the switch that
 * chooses among them. The switch keeps the chosen type and reports a change through
 * PostTypeChanged, on which the page shows the matching composer.
 */
#pragma once
#include "screens/feed/create/MediaAsset.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICreatePostTypeSwitch;

// The order counts: OnPostTypeChanged compares the values to choose the direction of the slide.
enum class CreatePostType : int32_t { Media, Text, Look };

// Makes a post of any kind. What was begun for one kind stays while the user looks at another.
class UICreatePost : public UINavigationView {
  VIEW(UICreatePost)

 public:
  static Ref<UICreatePost> Instantiate(CreatePostType firstType);
  void OnPostTypeChanged(CreatePostType type);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  Ref<UIView> MakeComposer(CreatePostType type);
  Ref<UIView> MakeMediaComposer();
  void Close() { ClosePopupOrNavigateBack(*this); }

  BIND(Engine::VisualElement, _container);
  BIND(UICreatePostTypeSwitch, _typeSwitch);
  std::map<CreatePostType, Ref<UIView>> _composers;  // those that were wanted
  // Empty until the first display, which is how OnDisplayBegin knows that it has to make a
  // composer.
  std::optional<CreatePostType> _shown;
  Tween _transition;
};

class UICreatePostTypeSwitch : public UIView {
  VIEW(UICreatePostTypeSwitch)

 public:
  std::function<void(CreatePostType)> PostTypeChanged;
  CreatePostType PostType() const { return _postType; }
  void SwitchPostType(CreatePostType type, bool notify);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _mediaLabel);
  BIND(UILabel, _textLabel);
  BIND(UILabel, _lookLabel);
  CreatePostType _postType = CreatePostType::Look;
};

}  // namespace Vaziza::UI
