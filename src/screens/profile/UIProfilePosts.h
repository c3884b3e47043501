#pragma once
#include "ui/UIView.h"

namespace Vaziza {
struct UserProfile;
}

namespace Vaziza::UI {

class PostGridProvider;
class UICollection;
class UICollectionCells;

enum class ProfilePostsMode { Posts, Looks };

// What somebody has posted, or only the looks of it, in little.
class UIProfilePosts : public UIView {
  VIEW(UIProfilePosts)

 public:
  static Ref<UIProfilePosts> Instantiate(const Ref<const UserProfile>& profile, ProfilePostsMode mode);
  void Reset() override;
  void Renew();  // where one is among them
  bool HasPosts() const;
  std::function<void()> OnLoaded;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  Ref<PostGridProvider> _provider;
  Connection _listening;
};

}  // namespace Vaziza::UI
