/*
 * Offers a photo taken in a room for saving, sharing, posting or use as the room's picture, and
 * has two free functions for finding the users in sight and for storing a picture in the gallery.
 * Instantiate hands over _photo once the view exists, and the buttons set up in Bind read it when
 * they are pressed. Their actions work on _selected, which is the photo with or without speech.
 * Whether the user may change the room's picture is loaded meanwhile, and that button stays hidden
 * until the answer is there.
 */
#include "screens/room/UIRoomCamera.h"

#include <fmt/chrono.h>

#include "analytics/IAnalyticsManager.h"
#include "analytics/RoomVisits.h"
#include "analytics/ShareEvents.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/Dates.h"
#include "core/Signal.h"
#include "core/signals/FeedSignals.h"
#include "device/IMediaManager.h"
#include "engine/device/Folders.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneCamera.h"
#include "l10n/strings/screens/room.h"
#include "rooms/RoomProfileManager.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/feed/create/UICreateMediaPost.h"
#include "screens/feed/create/UIMediaPicker.h"
#include "screens/main/ShareSheet.h"
#include "screens/places/room/RoomPicture.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/images/UIImageShare.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

// Gives an empty list while the room has no camera. Players without a user are left out.
std::vector<std::string> VisibleUserIds(VirtualWorld::Room& room) {
  std::vector<std::string> ids;
  if (!room.Camera()) return ids;
  const auto camera = room.Camera()->Now();
  for (auto* player : room.Players()) {
    const Vector3 point = camera.WorldToViewport(player->VoicePosition());
    // The view spans 0 to 1 both ways, and z tells front from behind. (0.5, 0.5, 3) is seen and
    // (0.5, 1.2, 3) lies outside, while (0.5, 0.5, -2) is behind the camera and would pass without
    // the test of z.
    const bool isSeen = point.z >= 0 && point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1;
    if (isSeen && player->User()) ids.push_back(player->User()->Id);
  }
  return ids;
}

static Task<> SaveToGallery(Ref<const Engine::Picture> picture) {
  // Cut to whole seconds, since finer times would be printed with a fraction: 14:05:09.7 gives a
  // name ending in 02-05-09.png.
  const auto now = std::chrono::floor<std::chrono::seconds>(ToLocalTime(Clock::Current().UtcNow()).time_since_epoch());
  const auto name = fmt::format("Vaziza-Room-{:%y-%m-%d-%I-%M-%S}.png", std::chrono::sys_seconds(now));
  const auto path = Engine::Folders::Current().cache / name;
  // Removes the cached file however the coroutine ends, also when writing or saving throws. The
  // error code keeps the removal itself from throwing.
  const Connection end([path] {
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
  });
  // Encoding a large picture would hold up the frame, so it is done on a worker; the media manager
  // is called from the main thread again.
  co_await Async::SwitchToWorkerThread();
  picture->WritePng(path.string());
  co_await Async::SwitchToMainThread();
  co_await Module::Get<IMediaManager>().SaveMediaFileToGallery(path.string(), fbs::inbox::MessageMediaType::Image);
}

Task<> SavePhoto(Ref<const Engine::Picture> picture) {
  using namespace UI;
  // Where no such handler is registered, saving goes ahead without asking.
  auto* permission = Module::TryGet<IStoragePermissionHandler>();
  if (permission && !co_await permission->RequestWritePermission()) {
    UIGenericMenu::Open({.Icon = UIGenericMenu::IconType::Alert,
                         .Content = Engine::Make<UILabel>(Strings::denied_storage_write_permission),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::ok,
                                      .Callback = [permission] { permission->OpenPermissionSettings(); }}}});
    co_return;
  }
  try {
    co_await SaveToGallery(std::move(picture));
  } catch (const OperationCancelled&) {
    // A cancelled save is no failure to tell the user about, so it passes by the error message
    // below.
    throw;
  } catch (const std::exception& error) {  // no space is left, say
    UIGenericMenu::Error(Strings::error, {}, UILabel::PreLocalized(Strings::media_save_error.Format(error.what())));
    co_return;
  }
  ScheduleCommand(ShowConfirmationToast{Strings::photo_saved_to_gallery});
}

namespace UI {

VIEW_CLASS(UIRoomCamera, UINavigationView)

Ref<UIRoomCamera> UIRoomCamera::Instantiate(RoomPhoto photo) {
  auto view = UIView::Instantiate<UIRoomCamera>();
  view->_photo = std::move(photo);
  // Without a second picture there is nothing to switch to, and Select would dereference null.
  view->_imageShare->SetChatButtonVisible(view->_photo.WithoutSpeech != nullptr);
  view->Select(view->_photo.Picture);
  view->CheckThumbnailRights();
  return view;
}

void UIRoomCamera::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  Signal::Dispatch(Analytics::RoomScreenshotAction::Open);
  _imageShare->SetRoomThumbnailButtonVisible(false);
  _imageShare->OnClose = [this] { Close(); };
  _imageShare->OnChat = [this] { Select(_selected == _photo.Picture ? _photo.WithoutSpeech : _photo.Picture); };
  _imageShare->OnSave = [this] {
    Signal::Dispatch(Analytics::RoomScreenshotAction::Save);
    Save();
  };
  _imageShare->OnShare = [this] {
    Signal::Dispatch(Analytics::RoomScreenshotAction::Share);
    Analytics::Log(Analytics::SharedScreenshot());
    // The picture is captured, so switching the speech on or off later doesn't change what is
    // being shared.
    RunAsync([picture = _selected](Ref<AsyncContext>) { return ShareSheet::SharePicture(picture); });
  };
  _imageShare->OnPost = [this] {
    Signal::Dispatch(Analytics::RoomScreenshotAction::Post);
    RunAsync([this](Ref<AsyncContext>) {
      return PostRoomPhoto(_selected, _photo.Room->Address, _photo.VisibleUserIds);
    });
  };
  _imageShare->OnRoomThumbnail = [this] { SetAsRoomThumbnail(); };
  _listening = Signal::AddListener<Signals::PostCreated>([this](auto&) { Close(false); });  // nobody comes back to it
  auto* frame = _imageShare->Q("_image")->Parent();
  frame->RegisterCallback<Engine::GeometryChangedEvent>([this, frame] { FitPrint(*frame); }).Keep();
  auto flash = TweenOpacity(*_flashOverlay, 1, 0).Duration(0.5f);
  UIAnimation::Interactive(flash.OnStop([overlay = _flashOverlay.Get().get()] { overlay->SetDisplay(false); })).Play();
}

void UIRoomCamera::OnDispose() {
  UINavigationView::OnDispose();
  _listening.Close();
}

// As large as there is room for, less what it needs because it lies crooked.
void UIRoomCamera::FitPrint(VisualElement& frame) {
  constexpr float border = 10, part = 0.94f;
  if (!_selected) return;
  const Vector2 room = frame.Layout().Size() * part, edges{2 * border, 2 * border};
  const Vector2 picture{float(_selected->width), float(_selected->height)};
  // The smaller ratio wins. A frame of 400 x 600 leaves 376 x 564, less the border 356 x 544; a
  // picture of 1000 x 2000 gets min(0.356, 0.272) and becomes 272 x 544, with its border 292 x
  // 564.
  const float scale = std::min((room.x - edges.x) / picture.x, (room.y - edges.y) / picture.y);
  // In a frame smaller than the border the scale would be negative; at zero just the border is
  // left.
  const Vector2 size = picture * std::max(scale, 0.0f) + edges;
  auto image = _imageShare->Q("_image");
  image->Style().SetWidth(size.x);
  image->Style().SetHeight(size.y);
}

void UIRoomCamera::Select(Ref<const Engine::Picture> picture) {
  _selected = std::move(picture);
  auto texture = Engine::Texture2D::Create(_selected->width, _selected->height);
  const auto& pixels = _selected->pixels;
  // The upload takes bytes, hence the pixel count times the size of one pixel.
  texture->Upload({reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(Color32)});
  _imageShare->SetImage(texture);
  _imageShare->SetChatShown(_selected == _photo.Picture);
}

void UIRoomCamera::Save() {
  RunAsync([picture = _selected](Ref<AsyncContext>) { return SavePhoto(picture); });
}

void UIRoomCamera::CheckThumbnailRights() {
  const auto* here = VirtualWorld::Room::Current();
  if (!here) return;
  // The ids are kept now because the user may be in another room by the time they are needed.
  _worldId = here->Id();
  _ownedRoomId = here->OwnedRoomId();
  LoadWhileThere(*this, "UIRoomCamera.CheckThumbnailRights", [this]() -> Task<> {
    co_await ReadSettings();
    const auto user = User::Local();
    // False if either side is missing, so that no user and no owner don't count as the same
    // person.
    auto isSelf = [&](const Ref<User>& owner) { return user && owner && owner->Id == user->Id; };
    // A room with a profile may be changed by its editors, its owner and moderators, an owned room
    // in a world by its owner alone. If neither was loaded, the button stays hidden.
    _imageShare->SetRoomThumbnailButtonVisible(
        _profile ? _profile->CanEdit || (user && user->HasModPrivilege()) || isSelf(_profile->RoomInfo->Owner)
                 : _ownedRoom && isSelf(_ownedRoom->Owner));
  });
}

// Fills _profile or _ownedRoom, never both, as the address decides which. A world without an owned
// room fills neither.
Task<> UIRoomCamera::ReadSettings() {
  const auto& address = _photo.Room->Address;
  if (!address.IsWorld() && address.RawRoomId) {
    _profile = co_await RoomProfileManager::GetRoomProfileAsync(*address.RawRoomId);
  } else if (address.IsWorld() && !_ownedRoomId.empty()) {
    _ownedRoom = (co_await WorldDirectoryManager::GetWorldProfileAsync(_worldId, _ownedRoomId))->Info->OwnedRoom;
  }
}

void UIRoomCamera::SetAsRoomThumbnail() {
  RunAsync([this, picture = _selected](Ref<AsyncContext>) -> Task<> {
    const auto framed = co_await PickRoomPictureAsync({co_await UIMediaPickerAsset::FromPictureAsync(picture)});
    if (!framed) co_return;
    const auto links = co_await FeedManager::UploadImageAsync({framed->Thumbnail, framed->Image}, "rooms");
    // The links are told apart by their order, thumbnail first and image last, so both have to be
    // there.
    if (links.size() != 2) co_return;
    co_await ReadSettings();  // all of them are sent, and somebody may have changed some
    if (!_profile && !_ownedRoom) co_return;
    auto& rooms = *RoomProfileManager::Instance();
    if (_ownedRoom) {
      auto settings = RoomProfileManager::OwnedRoomSettings::Of(*_ownedRoom);
      settings.ThumbnailFileKey = links.front().FileKey;
      settings.ImageFileKey = links.back().FileKey;
      co_await rooms.SendOwnedRoomSettingsAsync(std::move(settings));
    } else {
      co_await rooms.SendRoomSettingsAsync(RoomSettings(*_profile, links.front().FileKey, links.back().FileKey));
    }
    ScheduleCommand(ShowConfirmationToast{Strings::photo_set_as_room_thumbnail});
  });
}

void UIRoomCamera::Close(bool animated) {
  // Copied first, since closing may dispose this view and _photo with it.
  const auto onClosed = _photo.OnClosed;
  ClosePopupOrNavigateBack(*this, animated);
  if (onClosed) onClosed();
}

}  // namespace UI

}  // namespace Vaziza
