#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

namespace Engine {
struct Picture;
}
namespace VirtualWorld {
class Room;
}
class RoomInfo;
class RoomProfile;
struct OwnedRoom;

// What the room looked like at a moment.
struct RoomPhoto {
  std::function<void()> OnClosed{};
  Ref<const Engine::Picture> Picture{}, WithoutSpeech{};
  Ref<const RoomInfo> Room{};
  std::vector<std::string> VisibleUserIds{};
};
std::vector<std::string> VisibleUserIds(VirtualWorld::Room& room);  // of those whom its camera sees

// Into the gallery of the device.
Task<> SavePhoto(Ref<const Engine::Picture> picture);

namespace UI {

class UIImageShare;

// A photo of the room that was just taken, and what can be done with it.
class UIRoomCamera : public UINavigationView, public IPanelConfigurator {
  VIEW(UIRoomCamera)

 public:
  static Ref<UIRoomCamera> Instantiate(RoomPhoto photo);
  std::string_view PanelClass() const override { return "panel-controller-photo"; }

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void FitPrint(VisualElement& frame);
  void Select(Ref<const Engine::Picture> picture);
  void Save();
  void CheckThumbnailRights();
  Task<> ReadSettings();  // as they are now
  void SetAsRoomThumbnail();
  void Close(bool animated = true);

  BIND(UIImageShare, _imageShare);
  BIND(VisualElement, _flashOverlay);
  RoomPhoto _photo;
  Ref<const Engine::Picture> _selected;
  Ref<const RoomProfile> _profile;  // once it is known
  Ref<const OwnedRoom> _ownedRoom;  // instead, in a world
  std::string _worldId, _ownedRoomId;
  Connection _listening;
};

}  // namespace UI

}  // namespace Vaziza
