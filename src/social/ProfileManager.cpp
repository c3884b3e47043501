/*
 * Sends the local user's changes of profile, background and pet names to the servers. A profile
 * change reads the current profile, lets the caller edit a ProfileSettings copy and sends the
 * whole of it back; the badge has a request of its own. Renaming a pet also brings the inventory
 * and the pet in the user's outfit up to date, falling back on a reload when the answer does not
 * describe the pet.
 */
#include "social/ProfileManager.h"

#include "avatar/CharacterInventoryItem.h"
#include "avatar/Pet.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/ProfileBackground.h"
#include "net/WireRead.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"

namespace Vaziza {

MODULE_CLASS(ProfileManager)

namespace user = fbs::networking::socket::user;

ProfileSettings ProfileSettings::Of(const UserProfile& profile) {
  return {.Bio = profile.Bio,
          .DisplayName = profile.UserStatus.User->DisplayName,
          .OnlinePrivacy = profile.OnlinePrivacy,
          .RoomPrivacy = profile.RoomPrivacy,
          .HideNewsfeed = profile.HideNewsfeed,
          .HideCountry = profile.HideCountry,
          .HideVazizaPlusBadge = profile.HideSubscriptionStatus,
          .HideWishlist = profile.HideWishlist,
          .SocialLinks = profile.SocialLinks,
          .Pose = profile.Pose};
}

std::string ProfileSettings::SocialLink(SocialLinkType type) const {
  const auto found = std::ranges::find(SocialLinks, type, &Vaziza::SocialLink::Type);
  return found == SocialLinks.end() ? "" : found->Value;
}

void ProfileSettings::UpdateSocialLink(Vaziza::SocialLink link) {
  const auto found = std::ranges::find(SocialLinks, link.Type, &Vaziza::SocialLink::Type);
  if (found == SocialLinks.end()) {
    SocialLinks.push_back(std::move(link));
  } else {
    *found = std::move(link);
  }
}

// Links are compared by type and not by position. As SocialLink gives "" for a missing type, a
// link with an empty value equals no link at all.
bool operator==(const ProfileSettings& a, const ProfileSettings& b) {
  auto all = [](const ProfileSettings& s) {
    return std::tie(s.Bio, s.DisplayName, s.OnlinePrivacy, s.RoomPrivacy, s.HideNewsfeed, s.HideCountry,
                    s.HideVazizaPlusBadge, s.HideWishlist, s.Pose);
  };
  return all(a) == all(b) && std::ranges::all_of(fbs::user::EnumValuesSocialLinkType(), [&](SocialLinkType type) {
           return a.SocialLink(type) == b.SocialLink(type);
         });
}

namespace {

Task<> ShowBadge(bool show) {
  WireBuilder builder;
  auto request = user::CreateSetDEZuroBadgeRequest(builder, show);
  co_await AskServer<user::SetDEZuroBadgeResponse>(std::move(builder), request);
}

}  // namespace

Task<Ref<const UserProfile>> ProfileManager::ChangeProfile(std::function<void(ProfileSettings& settings)> change) {
  return _changes.InTurn("profile", [change]() -> Task<Ref<const UserProfile>> {
    // Read only when this change has its turn, so it builds on the one before. If one call sets
    // the bio and the next the privacy, the second sends the new bio along instead of overwriting
    // it with the old.
    const auto before = co_await Module::Get<IUserManager>().GetUserProfileAsync(User::Local()->Id);
    auto settings = ProfileSettings::Of(*before);
    change(settings);
    // The update request below does not carry the badge, so it is sent separately, and only if it
    // differs. The request wants "show" where the setting says "hide", hence the negation. If this
    // throws, the rest of the profile is not sent.
    if (settings.HideVazizaPlusBadge != before->HideSubscriptionStatus) {
      co_await ShowBadge(!settings.HideVazizaPlusBadge);
    }
    WireBuilder builder;
    // FlatBuffers does not allow a string or table to be built inside another one, so texts, pose
    // and links must be finished before the request is started.
    const auto bio = builder.Text(settings.Bio), displayName = builder.Text(settings.DisplayName);
    // An offset of 0 leaves the field out of the message, which is how "no pose" is sent.
    const auto pose = settings.Pose ? settings.Pose->Serialize(builder) : 0;
    std::vector<flatbuffers::Offset<fbs::user::SocialLink>> links;
    for (auto& link : settings.SocialLinks) links.push_back(link.Serialize(builder));
    // HideNewsfeed goes in twice because the one setting also hides the looks.
    auto request = user::CreateUpdateProfileRequest(
        builder, bio, settings.HideNewsfeed, settings.OnlinePrivacy, settings.RoomPrivacy, settings.HideCountry, pose,
        builder->CreateVector(links), displayName, settings.HideWishlist, settings.HideNewsfeed);
    auto answer = co_await AskServer<user::UpdateProfileResponse>(std::move(builder), request);
    co_return UserProfile::Read(Needed(answer->profile()));
  });
}

Task<> ProfileManager::UpdateProfileBackgroundAsync(Ref<const ProfileBackgroundItem> item,
                                                    bool overrideHomeBackground) {
  return _changes.InTurn("background", [=]() -> Task<> {
    WireBuilder builder;
    const auto id = builder.Text(item->DescriptorId());
    auto background = fbs::profileBackground::CreateProfileBackground(builder, id, item->IsAccountBound());
    auto request = user::CreateSetProfileBackgroundRequest(builder, background, overrideHomeBackground);
    co_await AskServer<user::SetProfileBackgroundResponse>(std::move(builder), request);
  });
}

Task<Ref<GameItem>> ProfileManager::RenameCharacterAsync(Ref<const GameItem> pet, std::string newName,
                                                         Ref<const CharacterInventoryItem> nametag) {
  // The key is the pet's stack id, so renames of different pets do not share one.
  return _pets.Once(pet->PetInfo->StackId, [=]() -> Task<Ref<GameItem>> {
    WireBuilder builder;
    const auto id = builder.Text(pet->PetInfo->StackId), name = builder.Text(newName);
    const auto tag = nametag ? nametag->Serialize(builder) : 0;
    auto request = user::CreateRenameCharacterRequest(builder, id, name, tag);
    auto answer = co_await AskServer<user::RenameCharacterResponse>(std::move(builder), request);
    auto& inventory = *InventoryManager::Instance();
    auto renamed = answer->character() ? GameItem::Read(*answer->character()) : nullptr;
    // Without a pet in the answer, the reloaded inventory decides: the rename counts as done if
    // the pet there bears the new name, either as its plain name or as its display name. Otherwise
    // the caller gets null.
    if (!renamed || !renamed->PetInfo) {  // servers need not say what it is called now
      inventory.Reload();
      co_await inventory.WhenLoaded();
      const auto now = inventory.Find<PetItem>(pet->Key());
      const bool isDone = now && now->Info && (now->Info->Name == newName || now->Info->DisplayName() == newName);
      if (!isDone) co_return nullptr;
      renamed = now->ToGameItem(1);
    } else {
      // Nothing was reloaded on this path, so the held pet is updated in place and one nametag is
      // taken off by hand. After a reload that would take a second one off.
      if (const auto held = inventory.Find<PetItem>(pet->Key())) held->Info = renamed->PetInfo;
      if (nametag) inventory.RemoveItem(*nametag->ToGameItem(1));
    }
    const auto walking = User::Local()->Outfit ? User::Local()->Outfit->Pet() : nullptr;
    const auto item = std::dynamic_pointer_cast<PetItem>(renamed->ToItem());
    // The outfit has its own pet entity, which the inventory change does not reach. It is replaced
    // only if its key is that of the renamed pet; the cast gives null for an item that is not a
    // pet.
    if (walking && item && walking->Key() == item->Key()) User::Local()->UpdatePet(item->ToEntity());
    co_return renamed;
  });
}

}  // namespace Vaziza
