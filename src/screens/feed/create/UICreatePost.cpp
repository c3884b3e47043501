/*
 * Shows one composer at a time in a shared container and slides between them. A press on a label
 * goes through SwitchPostType, which moves the check mark and calls PostTypeChanged; the page then
 * builds the composer if need be and plays the slide. Built composers stay in _composers, so
 * coming back finds the same view with its state. They are nested in this page, so they get
 * callbacks that close the whole page instead of themselves.
 */
#include "screens/feed/create/UICreatePost.h"

#include "screens/feed/create/UICreateLookPost.h"
#include "screens/feed/create/UICreateMediaPost.h"
#include "screens/feed/create/UICreateTextPost.h"
#include "screens/feed/create/UIMediaPicker.h"
#include "ui/UIAnimation.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreatePost, UINavigationView)
VIEW_CLASS(UICreatePostTypeSwitch, UIView)

Ref<UICreatePost> UICreatePost::Instantiate(CreatePostType firstType) {
  auto page = UIView::Instantiate<UICreatePost>();
  // Nobody is notified here; OnDisplayBegin reads the type from the switch and makes the first
  // composer then.
  page->_typeSwitch->SwitchPostType(firstType, false);
  return page;
}

void UICreatePost::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _typeSwitch->PostTypeChanged = [this](CreatePostType type) { OnPostTypeChanged(type); };
}

void UICreatePost::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (!_shown) OnPostTypeChanged(_typeSwitch->PostType());
}

void UICreatePost::OnPostTypeChanged(CreatePostType type) {
  _transition.Stop();
  // Indexing the map adds an empty Ref for a type not asked for before, and that is the sign to
  // build. The reference stays good because a std::map does not move its entries.
  auto& composer = _composers[type];
  if (!composer) {
    composer = MakeComposer(type);
    composer->AddToClassList("create-post__composer");
    _container->Add(composer);
  }
  composer->SetDisplay(true);
  const auto previous = std::exchange(_shown, type);
  // The first composer appears without a slide, and so does one that is shown already.
  if (!previous || *previous == type) return;
  auto& other = *_composers[*previous];
  // The enum's order gives the direction: Media to Look pushes left, Look to Text pushes right. In
  // both calls the view of the lower type is passed first.
  _transition = type > *previous ? UIAnimation::PushLeft(Share(), other, *composer, 0.2f)
                                 : UIAnimation::PushRight(Share(), *composer, other, 0.2f);
  _transition.Play();
}

Ref<UIView> UICreatePost::MakeComposer(CreatePostType type) {
  if (type == CreatePostType::Media) return MakeMediaComposer();
  if (type == CreatePostType::Look) {
    auto composer = UICreateLookPost::Instantiate({});
    composer->CloseOverride = [this] { Close(); };
    composer->OnDrilledIn = [this](bool isDrilledIn) { EnableInClassList("create-post--drilled-in", isDrilledIn); };
    return composer;
  }
  auto composer = UICreateTextPost::Instantiate();
  composer->CloseOverride = [this] { Close(); };
  return composer;
}

Ref<UIView> UICreatePost::MakeMediaComposer() {
  const auto picker = UIMediaPicker::Instantiate(UIMediaPickerConfiguration::Feed());
  picker->CloseOverride = [this] { Close(); };
  // The picker is captured by plain reference, as a Ref inside its own callback would keep it
  // alive for good.
  picker->OnPicked = [this, &picker = *picker](const MediaAssets& assets) {
    EnableInClassList("create-post--drilled-in", true);
    picker.NavigationController()->Push(
        UICreateMediaPost::Instantiate({.Assets = assets, .OnFinish = [this] { Close(); }}));
  };
  auto page = UINavigationController::InstantiateView(picker);
  UINavigationController::Get(picker.get())->OnPop.Add([this](auto*, auto*) {
    EnableInClassList("create-post--drilled-in", false);
  }).Keep();
  return page;
}

void UICreatePostTypeSwitch::Bind() {
  BindPress(*_mediaLabel, [this] { SwitchPostType(CreatePostType::Media, true); });
  BindPress(*_textLabel, [this] { SwitchPostType(CreatePostType::Text, true); });
  BindPress(*_lookLabel, [this] { SwitchPostType(CreatePostType::Look, true); });
  // _postType starts as Look and SwitchPostType returns early for the type it has, so this label
  // has to be checked here.
  _lookLabel->SetCheckedPseudoState(true);
}

void UICreatePostTypeSwitch::SwitchPostType(CreatePostType type, bool notify) {
  if (type == _postType) return;
  _postType = type;
  _mediaLabel->SetCheckedPseudoState(type == CreatePostType::Media);
  _textLabel->SetCheckedPseudoState(type == CreatePostType::Text);
  _lookLabel->SetCheckedPseudoState(type == CreatePostType::Look);
  if (notify && PostTypeChanged) PostTypeChanged(type);
}

void UICreatePostTypeSwitch::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  PostTypeChanged = nullptr;
}

}  // namespace Vaziza::UI
