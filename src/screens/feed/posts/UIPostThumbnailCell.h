#pragma once
#include "social/feed/Post.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// A post in little: its picture, or its words on their colour.
class UIPostThumbnailCell : public UIRecyclableCell {
  VIEW(UIPostThumbnailCell)

 public:
  using Action = std::function<void(const Ref<UserPost>& post)>;

  // Others need not know how many have seen it, nor where it stands on the author's profile.
  void BindPost(Ref<UserPost> post, bool showPersonalStats);
  Action OnClick, OnLongClick;  // a click opens the post otherwise
  void PrepareForReuse() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void Update();
  void FitLook();

  BIND(Engine::VisualElement, _frame);
  BIND(UIImage, _image);
  BIND(Engine::VisualElement, _lines);
  BIND(UILabel, _text);
  BIND(Engine::VisualElement, _pinnedIcon);
  BIND(Engine::VisualElement, _hiddenIcon);
  BIND(Engine::VisualElement, _kindIcon);
  BIND(Engine::VisualElement, _stats);
  BIND(UILabel, _viewsCount);
  Ref<UserPost> _post;
  std::string _shownUrl;
  bool _showPersonalStats = true;
  Connection _listening;
};

class UIPostThumbnailSkeletonCell : public UIView {
  VIEW(UIPostThumbnailSkeletonCell)
};

}  // namespace Vaziza::UI
