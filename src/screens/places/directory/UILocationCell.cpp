/*
 * Shows a room or a world as one line of a list and reacts to taps on it. BindLocation stores the
 * place and its options, then Update paints what both kinds share and leaves the rest to ShowRoom
 * or ShowWorld. Signals about the same place bind it again with the options it had. Taps log an ad
 * click if there is an ad, then go to the handler in the options or to DirectoryHelper. Because
 * cells are recycled, badges are set both ways instead of being just switched on.
 */
#include "screens/places/directory/UILocationCell.h"

#include "core/signals/RoomSignals.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/places/directory.h"
#include "rooms/RoomProfile.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/directory/UIActiveFriendsIndicator.h"
#include "shop/IAdsManager.h"
#include "social/ILocalUser.h"
#include "social/User.h"
#include "ui/AdsTracker.h"

namespace Vaziza::UI {

VIEW_CLASS(UILocationCell, UIRecyclableCell)
VIEW_CLASS(UIRoomSkeletonCell, UIRecyclableCell)

namespace {

bool IsHome(const RoomInfo& room) {
  auto* user = Module::TryGet<ILocalUser>();
  const auto home = user ? user->HomeRoomAddress() : nullptr;
  return home && home->IsSameRoom(room.Address);
}

// Tells that a language label would say nothing new, because the user has chosen this language and
// no other.
bool IsOnlyLanguage(const std::string& language) {
  const auto& selected = Settings::SelectedContentLanguages;
  return selected.size() == 1 && selected.front() == language;
}

// 3 of 25 gives the count out of the most, 25 of 25 gives the word for full in capitals.
std::string CountOf(int present, int most) {
  return present < most ? Strings::num_out_of.Format(present, most) : ToUpper(std::string(Strings::full));
}

LocalizedString ExpiryText(const OwnedRoom& room) {
  if (room.Expired) return Strings::expired_on;
  return room.WillAutoRenew ? Strings::renews_on : Strings::expires_on;
}

}  // namespace

std::string Describe(const WorldInfo& world, DirectorySectionStyle style) {
  if (!world.OwnedRoom) return world.ShortDescription;
  // A list about one world would repeat its name on each line, so the owner is named there, as for
  // managed rooms.
  if (style == DirectorySectionStyle::Specific || world.IsManagedRoom()) {
    return Strings::belongs_to.Format(world.OwnedRoom->OwnerName());
  }
  return Strings::room_in_world.Format(world.WorldName);
}

void UILocationCell::Bind() {
  BindPress(*this, [this] { Open(); }, {.onLongPress = [this] { OpenMore(); }});
  _listening.push_back(Signal::AddListener<Signals::RoomProfileUpdated>([this](auto& signal) {
    const auto& room = signal.RoomProfile->RoomInfo;
    // A profile update may concern another room, so it counts just for a cell that shows a
    // RoomInfo with the same id.
    if (dynamic_cast<RoomInfo*>(_place.get()) && _place->Id == room->Id) BindLocation(room, _options);
  }));
  _listening.push_back(Signal::AddListener<Signals::OwnedRoomUpdated>([this](auto& signal) {
    const auto* world = dynamic_cast<WorldInfo*>(_place.get());
    const auto& now = signal.WorldInfo;
    // Matched by the owned room's id, not the world's: several rooms may belong to one world.
    if (!world || !world->OwnedRoom || !now->OwnedRoom || world->OwnedRoom->Id != now->OwnedRoom->Id) return;
    // _options is passed by value, so the copy is made before BindLocation moves it back into the
    // same member.
    BindLocation(now, _options);
  }));
}

void UILocationCell::BindLocation(Ref<ILocationInfo> place, Options options) {
  _place = std::move(place);
  _options = std::move(options);
  Update();
}

void UILocationCell::Update() {
  if (const auto url = _place->LocationThumbnailUrl(); url.empty()) _image->SetAddressable("DefaultRoomIcon");
  else _image->Load(url, {.resizeMode = ImageResizeMode::ScaleToFill, .allowPreload = true});
  _name->SetEmojiPrelocalizedText(_place->Name);
  _voiceBadge->SetDisplay(_place->IsLiveBroadcastRoom());
  _boostBadge->SetDisplay(_place->IsBoosted());
  _boostLabel->SetDisplay(_place->IsBoosted());
  _boostLabel->SetPrelocalizedText(fmt::format("{}x", _place->BoostCount));
  _eventBadge->SetDisplay(_place->IsEventRoom());
  _eighteenPlusBadge->SetDisplay(_place->Badges.contains(ILocationInfo::DirectoryBadge::Requires18Plus));
  _sponsoredLabel->SetDisplay(_options.AdMetadata != nullptr);
  _activeFriendsIndicator->BindActiveFriends(_place->ActiveFriendsCount, _place->TopActiveFriends);
  EnableInClassList("location--bill", _options.Style == DirectorySectionStyle::DatesEmphasized);
  EnableInClassList("location-cell--middle", _options.Position == Position::Middle);
  EnableInClassList("location-cell--last", _options.Position == Position::Last);
  const auto* world = dynamic_cast<WorldInfo*>(_place.get());
  EnableInClassList("location--liked", world && !world->OwnedRoom && _options.Style == DirectorySectionStyle::Default);
  // Whatever isn't a WorldInfo is cast unchecked, so a further kind of ILocationInfo needs a
  // branch of its own here.
  if (world) ShowWorld(*world);
  else ShowRoom(static_cast<const RoomInfo&>(*_place));
}

void UILocationCell::ShowRoom(const RoomInfo& room) {
  _owner->SetDisplay(true);
  _owner->SetEmojiPrelocalizedText(_options.Caption.empty() ? Strings::belongs_to.Format(room.OwnerName())
                                                            : _options.Caption);
  _statsContainer->SetDisplay(true);
  // Public rooms show no maximum: 12 users read 12+, while 12 of 25 in another room goes through
  // CountOf.
  _avatarCount->SetPrelocalizedText(room.IsPublicRoom() ? fmt::format("{}+", room.ActiveUsersCount)
                                                        : CountOf(room.ActiveUsersCount, room.MaxCount));
  _pinnedIcon->SetDisplay(room.IsPinned);
  _homeRoomBadge->SetDisplay(IsHome(room));
  _expirationLabel->SetDisplay(false);
  _priceLabel->SetDisplay(false);
  ShowLanguage(room.Language, !room.IsPublicRoom() && !IsOnlyLanguage(room.Language));
}

void UILocationCell::ShowWorld(const WorldInfo& world) {
  const auto* owned = world.OwnedRoom.get();
  const bool isBill = _options.Style == DirectorySectionStyle::DatesEmphasized;
  _owner->SetDisplay(!isBill);
  _owner->SetEmojiPrelocalizedText(_options.Caption.empty() ? Describe(world, _options.Style) : _options.Caption);
  _statsContainer->SetDisplay(!isBill);
  _avatarCount->SetPrelocalizedText(owned ? Strings::num_out_of.Format(world.ActiveUsersCount, owned->MaxUsers)
                                          : fmt::to_string(world.ActiveUsersCount));
  _likesCount->SetPrelocalizedText(world.DisplayLikesCount());
  _pinnedIcon->SetDisplay(world.IsPinned);
  // owned is dereferenced on the strength of IsManagedRoom, which must therefore imply an owned
  // room.
  _homeRoomBadge->SetDisplay(world.IsManagedRoom() && owned->ManagedRoom->IsHome && owned->Owner &&
                             owned->Owner->IsLocal());

  // Managed rooms have no end to tell. For others, the list that emphasizes dates tells it in each
  // case, and the default list tells it if the room won't renew; the specific style leaves it out.
  const bool hasEnd = owned && !world.IsManagedRoom();
  const bool isEndTold = isBill || (_options.Style == DirectorySectionStyle::Default && owned && !owned->WillAutoRenew);
  _expirationLabel->SetDisplay(hasEnd && isEndTold);
  if (hasEnd) _expirationLabel->SetText(ExpiryText(*owned), LocalizedValue::DayAndMonth(owned->ExpiresAt));
  _expirationLabel->EnableInClassList("location__expiration--near",
                                      hasEnd && isBill && !owned->WillAutoRenew && !owned->Expired);
  _priceLabel->SetDisplay(isBill && owned && owned->MonthlyHostPrice > 0);
  if (owned) {
    _priceLabel->SetPrelocalizedText(R"(<sprite="GoldThumb" name="badge"> )" +
                                     Strings::price_per_month.Format(owned->MonthlyHostPrice));
  }
  // A world without an owned room has no language here, and ShowLanguage hides the label for an
  // empty one.
  const std::string language = owned ? owned->Language : "";
  ShowLanguage(language, !IsOnlyLanguage(language));
}

void UILocationCell::ShowLanguage(const std::string& language, bool isShown) {
  _language->SetDisplay(isShown && !language.empty());
  _language->SetPrelocalizedText(ToUpper(language));
}

// --- A tap

void UILocationCell::LogClick() {
  auto* ads = Module::TryGet<IAdsManager>();
  if (ads && _options.AdMetadata) ads->LogAdClick(_options.AdMetadata, true);
}

void UILocationCell::Open() {
  if (!_place) return;
  LogClick();
  // The handler replaces the usual way in, but the click has been logged by then in either case.
  if (_options.OnTap) return _options.OnTap(_place);
  const auto world = std::dynamic_pointer_cast<WorldInfo>(_place);
  if (world && world->OwnedRoom) DirectoryHelper::EnterOwnedRoom(world);
  else DirectoryHelper::OpenLocation(_place);
}

void UILocationCell::OpenMore() {
  if (!_place) return;
  LogClick();
  if (_options.OnLongTap) _options.OnLongTap(_place);
  else DirectoryHelper::OpenLocationSlideup(_place);
}

// --- As an advertisement

void UILocationCell::WillDisplay() {
  // The tracker is held weakly: once it is gone, the cell reports nothing.
  if (const auto tracker = _options.AdsTracker.lock()) tracker->OnCellDisplay(*this);
}
void UILocationCell::WillEndDisplaying() {
  if (const auto tracker = _options.AdsTracker.lock()) tracker->OnCellEndedDisplaying(*this);
}
void UILocationCell::OnAdViewed(const Ref<const Vaziza::AdMetadata>& ad) {
  auto* ads = Module::TryGet<IAdsManager>();
  // A recycled cell may show another ad by the time the view is counted, so the ad has to match.
  if (ads && ad == _options.AdMetadata) ads->LogAdImpression(ad);
}

void UILocationCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _image->Unload();
}
void UILocationCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  _options.OnTap = _options.OnLongTap = nullptr;
}
void UILocationCell::OnDispose() {
  // Ends the display for the tracker while the options are still there, then drops the listeners,
  // which capture this.
  WillEndDisplaying();
  _listening.clear();
}

}  // namespace Vaziza::UI
