/*
 * Declares the page for writing or editing a post made of words, and the small cell that shows one
 * colour to choose. A post given to Instantiate is edited, and without one a new post is made;
 * _editedPost tells the two cases apart when closing and submitting.
 */
#pragma once
#include "avatar/Look.h"
#include "screens/feed/posts/PostWords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class TextPost;
}

namespace Vaziza::UI {

// Says something: the user's avatar stands on a card of a colour and speaks.
class UICreateTextPost : public UINavigationView {
  VIEW(UICreateTextPost)

 public:
  static Ref<UICreateTextPost> Instantiate(Ref<TextPost> editedPost = nullptr);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Edit(Ref<TextPost> post);
  void SelectColor(int index);
  void ShowSpeaker();
  void Update();
  void Changed();
  void Close();
  void ChangePose();
  void Submit();

  BIND(Engine::VisualElement, _close);
  BIND(UILabel, _titleLabel);
  BIND(UIButton, _share);
  BIND(UILabel, _shareLabel);
  BIND(Engine::VisualElement, _container);
  BIND(UITextField, _postText);
  BIND(UITextFieldCounter, _postTextCounter);
  BIND(UIImage, _userImage);
  BIND(Engine::VisualElement, _backgroundCells);
  Ref<TextPost> _editedPost;
  // An index both into the feed's BackgroundColors and into the children of _backgroundCells.
  int _color = 0;
  // The pose a new post starts with; an edited post that has its own replaces it.
  Pose _pose{"idle", 0, fbs::geometry::IsoDirection::FrontLeft};
  PostWords _words;
};

class UICreateTextPostColor : public UIView {
  VIEW(UICreateTextPostColor)

 public:
  void Show(Color color) { _color->Style().SetBackgroundColor(color); }

 private:
  BIND(Engine::VisualElement, _color);
};

}  // namespace Vaziza::UI
