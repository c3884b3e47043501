#pragma once
#include "avatar/Look.h"
#include "items/Spending.h"
#include "social/SocialLink.h"

namespace Vaziza {

class CharacterInventoryItem;
class GameItem;
class ProfileBackgroundItem;
struct UserProfile;

// What users can say of themselves, and who may see it.
struct ProfileSettings {
  std::string Bio{}, DisplayName{};
  fbs::user::PrivacySetting OnlinePrivacy{}, RoomPrivacy{};
  bool HideNewsfeed = false;  // and the looks with it
  bool HideCountry = false, HideVazizaPlusBadge = false, HideWishlist = false;
  std::vector<Vaziza::SocialLink> SocialLinks{};
  std::optional<Vaziza::Pose> Pose{};

  static ProfileSettings Of(const UserProfile& profile);
  std::string SocialLink(SocialLinkType type) const;  // empty: there is none
  void UpdateSocialLink(Vaziza::SocialLink link);     // in place of the one of its type
  friend bool operator==(const ProfileSettings& a, const ProfileSettings& b);  // in whatever order the links are
};

// Changes how the local user appears to others.
class ProfileManager final : public ModuleOf<ProfileManager> {
 public:
  // All of a profile is sent at once. So the change is made to what the servers have by then, and one after another:
  //
  //   auto profile = co_await profiles.ChangeProfile([=](ProfileSettings& settings) { settings.Bio = bio; });
  Task<Ref<const UserProfile>> ChangeProfile(std::function<void(ProfileSettings& settings)> change);
  Task<> UpdateProfileBackgroundAsync(Ref<const ProfileBackgroundItem> item, bool overrideHomeBackground);

  // Takes the nametag, if there is one. The pet as it is then; none if the servers did not accept it.
  Task<Ref<GameItem>> RenameCharacterAsync(Ref<const GameItem> pet, std::string newName,
                                           Ref<const CharacterInventoryItem> nametag = {});

 private:
  Changes _changes;
  Spending _pets;
};

}  // namespace Vaziza
