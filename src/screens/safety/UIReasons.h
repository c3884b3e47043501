#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UILabel;
class UIScrollView;
class UIUserThumbnail;

// A page with lines to choose from, each of which leads on: what somebody did, or made.
class UIReasons : public UINavigationView {
  VIEW(UIReasons)

 public:
  struct Reason {
    std::string Title, Subtitle{};
    std::function<void(UIReasons&)> OnChosen{};
  };
  struct Options {
    std::string Title;
    std::string Heading{};  // a question above them
    Ref<User> About{};
    std::vector<Reason> Reasons;
  };
  static Ref<UIReasons> Instantiate(const Options& options);
  void Push(Ref<UIView> page);  // nothing where there is no stack of pages

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UIScrollView, _scroll);
  BIND(VisualElement, _who);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _displayName);
  BIND(UILabel, _heading);
  BIND(VisualElement, _reasons);
};

class UIReasonCell : public UIView {
  VIEW(UIReasonCell)

 public:
  void BindReason(const UIReasons::Reason& reason);

 private:
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _subtitleLabel);
};

}  // namespace Vaziza::UI
