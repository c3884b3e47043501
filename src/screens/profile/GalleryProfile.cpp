/*
 * Shows a profile page, a card or the profile editor filled with made-up data, so that the states
 * a profile can be in can be looked at one by one. Sample modules take the place of the user, crew
 * and session managers. The view loads them first, gives the sample manager its user and the name
 * of the case, and then opens the page or card for that name. The user has to be set before a page
 * asks for a profile, since it is handed out as it is. Disposal clears the local user and unloads
 * the modules.
 */
#include "avatar/CharacterOutfit.h"
#include "commands/People.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "net/ISession.h"
#include "rooms/RoomAddress.h"
#include "screens/people/UIMiniProfile.h"
#include "screens/profile/UIEditProfile.h"
#include "screens/profile/UIProfile.h"
#include "social/Crew.h"
#include "social/ICrewManager.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

Ref<User> MakePresentUser(const std::string& look, std::string displayName) {
  auto user = MakeUser(look);
  user->DisplayName = std::move(displayName);
  user->LastActive = Clock::Current().UtcNow();
  return user;
}

class SampleProfiles final : public ModuleOf<SampleProfiles, IUserManager> {
 public:
  Task<Ref<const UserProfile>> GetUserProfileAsync(std::string) override {
    // The long delay comes before anything is built, so the caller keeps waiting and its loading
    // state can be looked at.
    if (show == "loading") co_await Async::Delay(100000);
    auto profile = std::make_shared<UserProfile>(
        UserProfile{.UserStatus = Status(),
                    .Bio = "Collects lamps. Will rearrange your furniture if you leave the door open.",
                    .CountryCode = "NO",
                    .JoinedAt = std::chrono::sys_days(std::chrono::year(2023) / 5 / 17),
                    .FollowingCount = 310,
                    .FollowerCount = 1204,
                    .FriendCount = 48,
                    .Crew = std::make_shared<Crew>(Crew{.Id = "1", .Name = "Lamp Society"}),
                    .Pose = Pose{.AnimationId = "reaction-wave"},
                    .IsDeactivated = show == "gone",
                    .SocialLinks = {{"lamps", SocialLinkType::Instagram}}});
    // Bind sets the age flag on Ann for the same name, so the two places together make up this
    // case.
    if (show == "badges") {
      profile->Crew = nullptr;
      profile->ProfileTags = {fbs::user::ProfileTag::Streamer};
    }
    // Assigning a whole new value drops the bio, counts, crew, pose and links from above. What
    // remains is the status, the country and a join time of now.
    if (show == "new") {
      *profile = {.UserStatus = Status(), .CountryCode = "NO", .JoinedAt = Clock::Current().UtcNow()};
    }
    co_return profile;
  }
  Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string) override {
    co_return std::make_shared<MiniProfile>(
        MiniProfile{Status(), "Collects lamps. Will rearrange your furniture if you leave the door open."});
  }
  // Both kinds of profile take their user and room from here. For "new" the room address is null,
  // for the other names it is the sample room.
  UserStatus Status() const {
    const auto room = std::make_shared<RoomAddress>(RoomAddress{.Value = "sofa", .Name = "Sofa Club"});
    return {.User = user, .ActiveRoomAddress = show == "new" ? nullptr : room};
  }

  // Set by GalleryProfile::Bind before a page is opened, and passed on by Status without a check.
  Ref<User> user;
  std::string show;
};
MODULE_CLASS(SampleProfiles)

class SampleCrews final : public ModuleOf<SampleCrews, ICrewManager> {
 public:
  Task<std::vector<Ref<User>>> GetInvitedUsers(std::string, std::string) override { co_return {}; }
  Task<> SendCrewInvite(std::string) override { co_return; }
};
MODULE_CLASS(SampleCrews)

// Never answers: posts stay on their way.
class SilentSession final : public ModuleOf<SilentSession, ISession> {
 public:
  bool IsConnected() const override { return false; }
  // The delay comes before the null answer, so a request counts as under way for as long as
  // somebody is likely to look.
  Task<Received<void>> RequestAsync(ClientRequest, ExpectedAnswer) override {
    co_await Async::Delay(100000);
    co_return nullptr;
  }
  // Completes at once, unlike RequestAsync, so that code which sends without expecting an answer
  // isn't held up.
  Task<> SendAsync(ClientRequest) override { co_return; }
};
MODULE_CLASS(SilentSession)

}  // namespace

// The page about somebody, or a card: preview GalleryProfile show=own (remote, new, gone, loading, menu, outfit, card,
// edit, badges)
class GalleryProfile : public UIView {
  VIEW(GalleryProfile)

 public:
  // Stores the name and does no more. The coroutine in Bind reads it once the modules are loaded,
  // and a change after that opens nothing new.
  void SetShow(std::string show) { _show = std::move(show); }

 protected:
  void Bind() override {
    RunAsync(
        [this](Ref<AsyncContext> context) -> Task<> {
          // Has to finish first, as the lines below use the SampleProfiles instance.
          co_await _modules->LoadModulesAsync(context);
          const auto ann = MakePresentUser("ann", "Ann"), noor = MakePresentUser("noor", "Noor");
          // Noor becomes the local user, so a page about Noor is one's own and a page about Ann is
          // somebody else's. This comes before the pages are made, because UIEditProfile reads
          // User::Local() when it binds.
          User::SetLocal(noor);
          noor->CrewRank = fbs::crew::CrewRank::Founder;
          ann->IsAgeVerifiedAbove18 = _show == "badges";
          const bool isOwn = _show == "own" || _show == "new" || _show == "menu" || _show == "edit";
          auto& samples = *SampleProfiles::Instance();
          samples.user = isOwn ? noor : ann;
          samples.show = _show;
          if (IsDisposed()) co_return;
          if (_show == "card") {
            // "card" is not among the own cases above, so samples.user is Ann as well and the card
            // agrees with the profile data behind it.
            auto card = UIMiniProfile::Instantiate({.User = ann});
            UIPopup::Open(UIBottomSheet::From(card, *PopupConfig::ActionSheet().BottomSheetConfig),
                          {.ParentView = Share(), .DimBackground = false});
          } else if (_show == "edit") {
            // The editor needs a complete profile to start from, so it is fetched here. The sample
            // manager ignores the id and answers with Noor, the local user.
            const auto profile = co_await samples.GetUserProfileAsync("");
            Add(UINavigationController::InstantiateView(UIEditProfile::Instantiate(*profile)));
          } else {
            // Names without a mode of their own, such as "remote", "gone" and "badges", end in
            // Default.
            const auto mode = _show == "outfit" ? UserProfileMode::OutfitInspector
                              : _show == "menu" ? UserProfileMode::AvatarMenu
                                                : UserProfileMode::Default;
            // "own" and "new" make the page without naming a user. "menu" is also about Noor, but
            // it needs a mode and so goes through UIProfile::Instantiate.
            auto page = _show == "own" || _show == "new" ? Instantiate<UIProfile>()
                                                         : UIProfile::Instantiate(samples.user, mode);
            Add(UINavigationController::InstantiateView(page));
          }
        },
        {.modal = false});
  }
  void OnDispose() override {
    User::SetLocal(nullptr);
    // The lambda holds its own reference to the loader, so unloading doesn't depend on this view's
    // member.
    Async::Run([modules = _modules] { return modules->UnloadModulesAsync(); });
  }

 private:
  static Ref<ModuleLoader> LoadSamples() {
    // Filled by push_back because the pointers can be moved but not copied, which rules out an
    // initializer list.
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<SampleProfiles>());
    modules.push_back(std::make_unique<SampleCrews>());
    modules.push_back(std::make_unique<SilentSession>());
    modules.push_back(std::make_unique<FeedManager>());
    return std::make_shared<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
  }
  Ref<ModuleLoader> _modules = LoadSamples();
  std::string _show = "remote";
};
VIEW_CLASS(GalleryProfile, UIView, {"show", &GalleryProfile::SetShow})

}  // namespace Vaziza::UI
