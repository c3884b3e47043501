/*
 * The form edits a shared RoomProfile in place. BindRoomProfile hands over the profile and fills
 * the fields; from then on field handlers and picker callbacks write into that profile and finish
 * with Changed(), which redraws the value labels from it and tells the owner through OnChange. A
 * second, separate copy of the profile serves the list of moderators, which works on the saved
 * state and not on unsaved edits. A picked picture stays outside the profile until
 * UploadPictureAsync sends it. With a world given, access, limits, moderators and bans come from
 * that world's record instead.
 */
#include "screens/places/room/UIRoomBasicSettings.h"

#include "commands/Account.h"
#include "core/Async.h"
#include "engine/text/TextBreaks.h"
#include "l10n/ContentLanguage.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/places/room.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/chat/UIUserSuggestions.h"
#include "screens/places/room/RoomSettingsPickers.h"
#include "screens/places/room/UIBannedUsers.h"
#include "screens/places/room/UIRoomModerators.h"
#include "screens/places/room/UIRoomSettingsBaseDrawer.h"
#include "screens/safety/AgePrompts.h"
#include "social/ModelTexts.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "ui/LoadWhileThere.h"
#include "ui/fields/UIOptionListPicker.h"
#include "ui/fields/UIOptionSwitchPicker.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UITextFieldCounter.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomBasicSettings, UIView)

using fbs::room::AccessPolicy;

namespace {

// The bounds of IsValid(). The two longest lengths also limit the fields, and MostVisitors applies
// where no world sets its own limit.
constexpr int MostVisitors = 50, LongestName = 40, ShortestName = 3, LongestDescription = 512;

// Servers know more, which nobody can choose here.
constexpr std::array AccessPolicies = {AccessPolicy::Everyone,          AccessPolicy::OnlyMe,
                                       AccessPolicy::MyTeleportsOnly,   AccessPolicy::CrewTeleportsOnly,
                                       AccessPolicy::CrewOnly,          AccessPolicy::ModsAndDesignersOnly};
using enum OwnedRoomAccessPolicy;
// The pickers speak in positions in these arrays, so the order here is both the order on the sheet
// and the meaning of each index: 0 is Everyone, 3 is MyCrew.
constexpr std::array OwnedRoomPolicies = {Everyone, Friends, Followers, MyCrew};

// Turns a value into its index for a picker. A value that isn't in the array gives 0, so a policy
// that can't be chosen here is marked as the first entry, Everyone, while the profile keeps it
// until somebody chooses.
template <class T, size_t N>
int PlaceOf(const std::array<T, N>& all, T value) {
  const auto found = std::ranges::find(all, value);
  return found == all.end() ? 0 : static_cast<int>(found - all.begin());
}

// The names keep the order of the array, so an index that a picker returns can be used on the
// array directly.
template <class T, size_t N>
std::vector<std::string> NamesOfAll(const std::array<T, N>& all) {
  std::vector<std::string> names;
  for (auto each : all) names.push_back(ToDisplayName(each));
  return names;
}

// All outweighs the single flags. Without it the set ones are listed as crew, friends, followers,
// which is also their order in the label. If no flag is set the list is empty, and the caller has
// to deal with that.
std::vector<OwnedRoomAccessPolicy> PoliciesOf(const OwnedRoomAccess& access) {
  if (access.All) return {Everyone};
  std::vector<OwnedRoomAccessPolicy> policies;
  if (access.Crew) policies.push_back(MyCrew);
  if (access.Friends) policies.push_back(Friends);
  if (access.Followers) policies.push_back(Followers);
  return policies;
}

// Everybody excludes the others; who chooses some of them means these alone, and nobody would be a room without a door.
std::vector<int> OnlyWhatFits(const std::vector<int>& before, std::vector<int> chosen) {
  // With Everyone at 0: nothing chosen gives {0}. From {0} to {0, 1} gives {1}, since a group was
  // added to Everyone. From {1, 2} to {1, 2, 0} gives {0}, since Everyone is what was added. What
  // was selected before is needed to tell the last two apart.
  const int all = PlaceOf(OwnedRoomPolicies, Everyone);
  if (chosen.empty()) return {all};
  if (std::ranges::count(chosen, all) == 0) return chosen;
  if (std::ranges::count(before, all) == 0) return {all};
  if (chosen.size() > 1) std::erase(chosen, all);
  return chosen;
}

// Asked again at each use and not stored, so a user who gets verified while the form is open can
// use the switch at once. It needs a local user.
bool MayHostAdults() {
  const auto& user = *User::Local();
  return user.IsAgeVerifiedAbove18 || user.HasModPrivilege();
}

}  // namespace

// Sets up what doesn't depend on a room. The handlers read _roomProfile and _world when they run,
// so BindRoomProfile has to come before the first input, and binding another profile needs no new
// handlers.
void UIRoomBasicSettings::Bind() {
  BindPress(*_pickPicture, [this] { PickPicture(); });
  _nameField->InputLengthLimit = LongestName;
  _nameTextFieldCounter->BindTextField(_nameField.Get());
  _descriptionField->InputLengthLimit = LongestDescription;
  _descriptionTextFieldCounter->BindTextField(_descriptionField.Get());
  _userSuggestions = Instantiate<UIUserSuggestions>();
  _userSuggestions->Attach(*_descriptionField);
  using TextChange = Engine::ChangeEvent<std::string>;
  _nameField->RegisterCallback<TextChange>([this](TextChange& change) {
    _roomProfile->RoomInfo->Name = change.newValue;
    Changed();
  }).Keep();
  _descriptionField->RegisterCallback<TextChange>([this](TextChange& change) {
    _roomProfile->RoomDescription = change.newValue;
    Changed();
  }).Keep();
  _adultsOnly->RegisterCallback<Engine::BoolChangeEvent>([this](Engine::BoolChangeEvent& change) {
    // The switch has already moved when this runs. It is put back without a notification, or this
    // handler would be called again by its own correction; the profile stays untouched and the
    // prompt opens instead.
    if (!MayHostAdults()) {
      _adultsOnly->SetValueWithoutNotify(change.previousValue);
      return void(Async::Run([] { return UIRequires18PlusMenu::Open(); }));
    }
    _roomProfile->RoomInfo->Requires18Plus = change.newValue;
    Changed();
  }).Keep();
  auto rules = Engine::Make<Engine::VisualElement>();
  rules->AddToClassList("icon");
  rules->AddToClassList("icon-info");
  rules->AddToClassList("room-form__info");
  BindPress(*rules, [] { ScheduleCommand(ShowCommunityGuidelines()); });
  // An index of ChildCount() - 1 puts the icon before the last child: with two children it goes to
  // place 1, between them.
  _adultsOnly->Insert(_adultsOnly->ChildCount() - 1, rules);  // beside the switch
  BindPress(*_layoutButton, [this] { OpenLayout(); }, {.effect = PressEffect::Highlight});
  BindPress(*_categoryButton, [this] { OpenCategory(); }, {.effect = PressEffect::Highlight});
  BindPress(*_languageButton, [this] { OpenLanguage(); }, {.effect = PressEffect::Highlight});
  BindPress(*_maxVisitorsButton, [this] { OpenMaxVisitors(); }, {.effect = PressEffect::Highlight});
  // Whether there is a world is decided at the press, because Bind runs without knowing the
  // profile.
  BindPress(*_accessButton, [this] { _world ? OpenOwnedRoomAccess() : OpenAccess(); },
            {.effect = PressEffect::Highlight});
  BindPress(*_spectatingButton, [this] { OpenSpectating(); }, {.effect = PressEffect::Highlight});
  BindPress(*_moderatorsButton, [this] { OpenModerators(); }, {.effect = PressEffect::Highlight});
  BindPress(*_bannedButton, [this] { OpenBanned(); }, {.effect = PressEffect::Highlight});
}

void UIRoomBasicSettings::OnDispose() {
  UIView::OnDispose();
  // The suggestions are created in Bind and not bound from the layout, so the form disposes of
  // them itself.
  _userSuggestions->Dispose();
}

// The caller keeps sharing the profile and sees edits as they are made. RoomInfo must be set. The
// world may be null, which means that the room stands for itself.
void UIRoomBasicSettings::BindRoomProfile(Ref<RoomProfile> profile, Options options, Ref<const WorldProfile> world) {
  _roomProfile = std::move(profile);
  _world = std::move(world);
  const auto& room = *_roomProfile->RoomInfo;
  _savedProfile = std::make_shared<RoomProfile>(*_roomProfile);
  // Copying the profile copies only the reference to its RoomInfo. Without a RoomInfo of its own
  // the saved copy would take over each new name or language as it is typed or chosen.
  _savedProfile->RoomInfo = std::make_shared<RoomInfo>(room);
  // Filling in the form is no edit: without a notification the handlers from Bind stay quiet and
  // OnChange isn't called. The counters therefore have to be updated by hand.
  _nameField->SetValueWithoutNotify(room.Name);
  _nameTextFieldCounter->ForceUpdate();
  _descriptionField->SetValueWithoutNotify(_roomProfile->RoomDescription);
  _descriptionTextFieldCounter->ForceUpdate();
  // The room's own image comes first, then its location's thumbnail, then the icon of the world.
  // If all are empty, the class for the default picture is set and an earlier image is unloaded.
  std::string picture = room.ImageUrl.empty() ? room.LocationThumbnailUrl() : room.ImageUrl;
  if (picture.empty() && _world) picture = _world->Info->IconUrl;  // what the world looks like
  _roomThumbnail->EnableInClassList("default-room", picture.empty());
  if (picture.empty()) _roomThumbnail->Unload();
  else _roomThumbnail->Load(picture, {.resizeMode = ImageResizeMode::ScaleToFill});

  // In a world for adults every room is.
  const bool isWorldForAdults = _world && _world->Info->Requires18Plus;
  // Only the switch shows the world's rule; the profile isn't changed by it. A room with
  // Requires18Plus false in a world for adults shows a switch that is on and can't be moved, and
  // its own value stays false.
  _adultsOnly->SetValueWithoutNotify(room.Requires18Plus || isWorldForAdults);
  _adultsOnly->SetEnabled(!isWorldForAdults);
  _adultsOnly->EnableInClassList("room-form__locked", !MayHostAdults());  // a tap says how to change that

  _layoutButton->SetDisplay(options.Layout);
  _categoryButton->SetDisplay(options.Category);
  _spectatingButton->SetDisplay(options.Spectators);
  _moderatorsButton->SetDisplay(options.Privileges);
  _moderatorsButton->SetTitle(CanBeDesigned() ? Strings::moderation_and_design : Strings::moderation);
  _bannedButton->SetDisplay(options.Privileges);
  // The number of banned users is shown only for a room without a world, so only there can a zero
  // close the way to the list.
  _bannedButton->SetEnabled(_world || _roomProfile->BannedUserCount > 0);
  // The labels are drawn at once, with an empty category if none are loaded yet; LoadCategories
  // has them drawn again when the answer arrives.
  ShowValues();
  if (options.Category) LoadCategories();
}

// Draws all value labels from the current state and writes nothing back, so it can be called at
// any time after BindRoomProfile.
void UIRoomBasicSettings::ShowValues() {
  const auto& room = *_roomProfile->RoomInfo;
  _layoutLabel->SetPrelocalizedText(LayoutDisplayName(_roomProfile->LayoutName));
  _languageLabel->SetPrelocalizedText(ContentLanguage(room.Language).DisplayName);
  _maxVisitorsLabel->SetPrelocalizedText(fmt::to_string(room.MaxCount));
  if (_world) {
    std::vector<std::string> names;
    // A profile without an access record is shown like a default OwnedRoomAccess.
    for (auto policy : PoliciesOf(_roomProfile->OwnedRoomAccess.value_or(OwnedRoomAccess()))) {
      names.push_back(ToDisplayName(policy));
    }
    _accessLabel->SetPrelocalizedText(fmt::format("{}", fmt::join(names, ", ")));
  } else {
    _accessLabel->SetPrelocalizedText(ToDisplayName(room.AccessPolicy));
  }
  _spectatingLabel->SetText(_roomProfile->AllowsSpectating ? Strings::yes : Strings::no);
  std::string category;
  for (auto& mapping : _mappings) {
    for (auto& each : mapping.RoomSubcategories) {
      // The first subcategory serves as a stand-by until the room's key is found. With keys a, b,
      // c and a room in c the name goes from that of a to that of c; an unknown key leaves that of
      // a.
      if (category.empty() || each.Key == room.SubcategoryKey) category = each.DisplayName;
    }
  }
  _categoryLabel->SetPrelocalizedText(category);
  // The count comes from the same record that OpenModerators hands to its list: the world's, or
  // the saved copy. _roomProfile would not show what that list changes.
  const size_t members = _world && _world->Info->OwnedRoom ? _world->Info->OwnedRoom->RoomPrivileges().size()
                                                           : _savedProfile->Privileges.size();
  _moderatorsLabel->SetPrelocalizedText(fmt::to_string(members));
  _bannedLabel->SetPrelocalizedText(_world ? "" : fmt::to_string(_roomProfile->BannedUserCount));
}

// The common end of each edit. The labels are brought up to date before the owner hears of it.
void UIRoomBasicSettings::Changed() {
  ShowValues();
  if (OnChange) OnChange();
}

// The name needs 3 to 40 characters and the description may have 0 to 512, so an empty description
// is valid and the name "ab" is not. The field limits set in Bind can't enforce the lower bound,
// and a profile may arrive with other lengths.
bool UIRoomBasicSettings::IsValid() const {
  const size_t name = Engine::CountCharacters(_roomProfile->RoomInfo->Name);
  return name >= ShortestName && name <= LongestName &&
         Engine::CountCharacters(_roomProfile->RoomDescription) <= LongestDescription;
}

// --- The picture

void UIRoomBasicSettings::PickPicture() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto picked = co_await PickRoomPictureAsync();
    // The form may have been disposed while the user was picking, and then its thumbnail must not
    // be touched. An empty result means that nothing was picked, and an earlier picture stays.
    if (!picked || IsDisposed()) co_return;
    _picture = std::move(*picked);
    _roomThumbnail->RemoveFromClassList("default-room");
    _roomThumbnail->Load(_picture.Image, {.resizeMode = ImageResizeMode::ScaleToFill});
    // The profile itself hasn't changed here, but the owner has to learn that there is something
    // to save.
    Changed();
  });
}

// Without a picked picture nothing is sent and both keys are empty. The picture isn't cleared
// afterwards, so another call uploads it again.
Task<UIRoomBasicSettings::PictureKeys> UIRoomBasicSettings::UploadPictureAsync() {
  if (_picture.Image.empty()) co_return PictureKeys();
  // The links are taken by position: the thumbnail goes first and is read with front(), the image
  // goes second and is read with back(). Changing the order here means changing it below too.
  const auto links = co_await FeedManager::UploadImageAsync({_picture.Thumbnail, _picture.Image}, "rooms");
  co_return PictureKeys{links.front().FileKey, links.back().FileKey};
}

// --- One question to a sheet, which may outlive the form

void UIRoomBasicSettings::OpenLayout() {
  // WhileThere ties the callback to the form, because the sheet may still be open when the form is
  // gone. The other pickers below do the same.
  auto picker = UIRoomLayoutPicker::Instantiate(_roomProfile->LayoutName, WhileThere(*this, [this](auto& layout) {
    _roomProfile->LayoutName = layout;
    Changed();
  }));
  UIRoomSettingsBaseDrawer::Open(picker, Strings::room_layout, "", picker->ScrollView());
}

// What isn't known yet shows as soon as it is.
void UIRoomBasicSettings::LoadCategories() {
  LoadWhileThere(*this, "UIRoomBasicSettings.LoadCategories", [this] { return FetchCategories(); });
}

Task<> UIRoomBasicSettings::FetchCategories() {
  _mappings = co_await RoomDirectoryManager::GetRoomCategoriesMappingsAsync();
  // An answer that arrives after disposal must not draw. _mappings is filled first, since
  // ShowValues looks up the category's name there.
  if (!IsDisposed()) ShowValues();
}

void UIRoomBasicSettings::OpenCategory() {
  // If the categories aren't there yet, they are fetched and the method calls itself again. It
  // does so only once they are no longer empty, so an empty answer ends here instead of asking
  // forever.
  if (_mappings.empty()) {
    return void(RunAsync([this](Ref<AsyncContext>) -> Task<> {
      co_await FetchCategories();
      if (!IsDisposed() && !_mappings.empty()) OpenCategory();
    }, {.modal = false}));
  }
  auto picker = UICategoryPicker::Instantiate(_mappings, _roomProfile->RoomInfo->SubcategoryKey,
                                              WhileThere(*this, [this](auto& category) {
                                                _roomProfile->RoomInfo->SubcategoryKey = category.Key;
                                                Changed();
                                              }));
  UIRoomSettingsBaseDrawer::Open(picker, Strings::room_category, "", picker->ScrollView());
}

void UIRoomBasicSettings::OpenLanguage() {
  // A copy, which the callback captures too: the chosen index is looked up in the very list from
  // which the names were made.
  const auto codes = Settings::AvailableContentLanguages;
  std::vector<std::string> names;
  for (auto& code : codes) names.push_back(ContentLanguage(code).DisplayName);
  const auto found = std::ranges::find(codes, _roomProfile->RoomInfo->Language);
  // A language that isn't offered gives -1, so no entry is marked. PlaceOf would give 0 and mark
  // the first language.
  const int index = found == codes.end() ? -1 : static_cast<int>(found - codes.begin());
  auto picker = UIOptionListPicker::Instantiate(Strings::language, Strings::language_description, index, names,
                                                WhileThere(*this, [this, codes](int chosen) {
                                                  _roomProfile->RoomInfo->Language = codes[chosen];
                                                  Changed();
                                                }));
  UIRoomSettingsBaseDrawer::Open(picker, Strings::room_language, "", picker->ScrollView());
}

void UIRoomBasicSettings::OpenMaxVisitors() {
  // A world's limit counts only above zero. A limit of 20 allows 1 to 20 visitors; with 0, or
  // without a world, it is 1 to 50.
  const int limit = _world && _world->OwnedRoomPlayerLimit > 0 ? _world->OwnedRoomPlayerLimit : MostVisitors;
  auto field = UIMaxVisitorsField::Instantiate(_roomProfile->RoomInfo->MaxCount, 1, limit,
                                               WhileThere(*this, [this](int count) {
                                                 _roomProfile->RoomInfo->MaxCount = count;
                                                 Changed();
                                               }));
  UIRoomSettingsBaseDrawer::Open(field, Strings::max_visitors);
}

// The access of a room that stands for itself: exactly one policy, unlike OpenOwnedRoomAccess,
// where groups can be combined.
void UIRoomBasicSettings::OpenAccess() {
  auto picker = UIOptionListPicker::Instantiate(Strings::access, Strings::access_policy_description,
                                                PlaceOf(AccessPolicies, _roomProfile->RoomInfo->AccessPolicy),
                                                NamesOfAll(AccessPolicies), WhileThere(*this, [this](int chosen) {
                                                  _roomProfile->RoomInfo->AccessPolicy = AccessPolicies[chosen];
                                                  Changed();
                                                }));
  UIRoomSettingsBaseDrawer::Open(picker, Strings::access, "", picker->ScrollView());
}

void UIRoomBasicSettings::OpenOwnedRoomAccess() {
  // The flags become indices into OwnedRoomPolicies: crew and friends give {3, 1}. With no flag
  // set Everyone is selected, as OnlyWhatFits would have it.
  std::vector<int> selected;
  for (auto policy : PoliciesOf(_roomProfile->OwnedRoomAccess.value_or(OwnedRoomAccess()))) {
    selected.push_back(PlaceOf(OwnedRoomPolicies, policy));
  }
  if (selected.empty()) selected.push_back(PlaceOf(OwnedRoomPolicies, Everyone));
  // The callback needs the previous selection and the picker itself, which doesn't exist yet when
  // the callback is made. Both are therefore kept in a shared record. The picker is a plain
  // pointer, since an owning one would let the picker keep itself alive through its own callback.
  struct Sheet {
    UIMultiOptionListPicker* Picker;  // calls only while it is there
    std::vector<int> Selected;
  };
  const auto sheet = std::make_shared<Sheet>(nullptr, selected);
  auto picker = UIMultiOptionListPicker::Instantiate(
      Strings::access, Strings::access_policy_description, selected, NamesOfAll(OwnedRoomPolicies),
      WhileThere(*this, [this, sheet](const std::vector<int>& chosen) {
        // The corrected selection replaces the old one and goes back to the picker, so that the
        // sheet shows what is stored. After a tap on Friends while Everyone is selected, {0, 1}
        // becomes {1} and the profile gets Friends alone.
        sheet->Selected = OnlyWhatFits(sheet->Selected, chosen);
        sheet->Picker->SetValue(sheet->Selected);
        std::vector<OwnedRoomAccessPolicy> policies;
        for (int index : sheet->Selected) policies.push_back(OwnedRoomPolicies[index]);
        _roomProfile->OwnedRoomAccess = OwnedRoomAccess::Of(policies);
        Changed();
      }));
  // Has to be set before the sheet opens, because the callback uses it without a check.
  sheet->Picker = picker.get();
  UIRoomSettingsBaseDrawer::Open(picker, Strings::access, "", picker->ScrollView());
}

void UIRoomBasicSettings::OpenSpectating() {
  auto picker = UIOptionSwitchPicker::Instantiate(Strings::allow_spectating, Strings::allow_spectating_description,
                                                  Strings::allow_users_to_spectate, _roomProfile->AllowsSpectating,
                                                  WhileThere(*this, [this](bool allows) {
                                                    _roomProfile->AllowsSpectating = allows;
                                                    Changed();
                                                  }));
  UIRoomSettingsBaseDrawer::Open(picker, Strings::allow_spectating);
}

// Decides whether the title of the moderators' entry and sheet also names design: for a room
// without a world, and in a world that is a managed room.
bool UIRoomBasicSettings::CanBeDesigned() const { return !_world || _world->Info->IsManagedRoom(); }

void UIRoomBasicSettings::OpenModerators() {
  // The list gets the saved copy, so unsaved edits to the name or access don't travel along when
  // it changes who looks after the room.
  auto list = _world ? UIRoomModerators::Instantiate(_world->Info) : UIRoomModerators::Instantiate(_savedProfile);
  // Only the count is redrawn. Changed() would report an edit to the owner, though these changes
  // don't wait for the form to be saved.
  list->OnChange = WhileThere(*this, [this] { ShowValues(); });
  UIRoomSettingsBaseDrawer::Open(list, CanBeDesigned() ? Strings::moderation_and_design : Strings::moderation, "",
                                 list->ScrollView());
}

void UIRoomBasicSettings::OpenBanned() {
  // In a world the ban list is asked for by the id of the owned room together with the world's id;
  // otherwise by the room's own id and an empty world id.
  auto list = UIBannedUsers::Instantiate(_world ? _world->Info->OwnedRoom->Id : _roomProfile->RoomInfo->Id,
                                         _world ? _world->Info->Id : "");
  list->OnLifted = WhileThere(*this, [this] {
    // Keeps the shown number in step without asking again, and never lets it fall below zero.
    if (_roomProfile->BannedUserCount > 0) --_roomProfile->BannedUserCount;
    ShowValues();
  });
  UIRoomSettingsBaseDrawer::Open(list, Strings::banned_users, Strings::users_that_have_been_banned_from_your_room,
                                 list->ScrollView());
}

void UIRoomBasicSettings::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // Changed() checks for this, so edits after this point still redraw the form but call nobody.
  OnChange = nullptr;
}

}  // namespace Vaziza::UI
