#pragma once
#include "base/EnumNames.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza {
struct UserProfile;
}

namespace Vaziza::UI {

class UIScrollView;

// What somebody has made, worn and collected: the lower part of a profile, a tab for each kind.
class UIProfilePages : public UIView, private UITabPageViewProvider {
  VIEW(UIProfilePages)

 public:
  enum class ProfileTabPage { Posts, Looks, Creations, Showcases, Wishlist };

  // Again: posts are renewed where one is among them. If the user has asked for it, the page that is shown begins anew.
  void Show(Ref<const UserProfile> profile, bool isAwaited);
  ProfileTabPage ActiveTabPage() const;
  Ref<UIScrollView> ScrollView() const;  // of the page that is shown; none before there are any
  bool HasPosts() const;

  std::function<void()> OnChanged;  // another page is shown, or posts have come
  void Reset() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  Ref<UIView> ViewForPage(int pageIndex) override;
  std::string TabTitleForPage(int pageIndex) override;

  BIND(UITabPageView, _tabPageView);
  Weak<VisualElement> _posts;
  Ref<const UserProfile> _profile;
  std::vector<ProfileTabPage> _pages;
};
ENUM_NAMES(UIProfilePages::ProfileTabPage, Posts, Looks, Creations, Showcases, Wishlist)

}  // namespace Vaziza::UI
