#pragma once
#include "social/feed/Post.h"
#include "ui/UIView.h"

namespace Vaziza {
class ITranslatable;
}

namespace Vaziza::UI {

class UIImage;
class UILabel;
class UIUserThumbnail;

// The line above a post: whose it is, or which world or advertiser it speaks for, and since when it is there.
class UIPostHeader : public UIView {
  VIEW(UIPostHeader)

 public:
  // The text is what the menu can copy and translate.
  void BindPost(Ref<UserPost> post, ITranslatable* text = nullptr);
  // Of a post that is being written. The world may be none.
  void BindAuthor(const Ref<User>& author, const Ref<WorldInfo>& world);

 protected:
  void Bind() override;

 private:
  void ShowAuthor(const Ref<User>& author);
  void ShowPicture(const std::string& url, const std::string& name);
  void ShowDetails();
  bool IsOfWorld() const;
  void OpenMenu();
  void OpenWorldOrAuthor();

  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UIImage, _thumbnail);
  BIND(UILabel, _name);
  BIND(UILabel, _details);
  BIND(Engine::VisualElement, _more);
  Ref<UserPost> _post;
  ITranslatable* _text = nullptr;  // beside this in the same cell
};

}  // namespace Vaziza::UI
