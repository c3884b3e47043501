#pragma once
#include "screens/designer/UIFurnitureToolbarComponent.h"
#include "world2d/design/RoomDesign.h"

namespace Vaziza {

class AudioShader;
class IGestureHandler;
class Item;
class RoomDesignManager;
namespace Engine {
class Image;
}

namespace UI {

class UIButton;
class UIFurniturePicker;
class UIImage;

// Where users furnish their rooms. What stands in the room can be taken and moved; the rest comes out of the picker.
class UIRoomDesigner : public UIView {
  VIEW(UIRoomDesigner)

 public:
  static Task<Ref<UIRoomDesigner>> InstantiateAsync(VirtualWorld::Room2D& room);
  bool IsFor(const RoomAddress& room) const;
  Task<bool> MayLeaveAsync();  // asks about what isn't saved

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  void OnDispose() override;

 private:
  using Furniture = VirtualWorld::Furniture;

  void SetUp(std::unique_ptr<VirtualWorld::RoomDesign> design, VirtualWorld::Room2D& original);
  void PlaceCamera();
  void FollowScreen();
  void ListenToGestures();
  void SetUpToolbar();
  void SetUpPicker();
  void UpdateUI();
  void SlideAway(bool away);  // what lies over the room, while a piece is moved

  // --- The piece that the buttons are about
  void Select(Furniture* piece, bool sound = false);
  void ShowTile();
  void KeepInSight();  // what is selected, above its buttons
  static void Play(Ref<AudioShader> RoomDesignManager::*sound);
  void Rotate();
  void Remove();
  void ChooseTeleportDestination();

  // --- The piece in the hand
  Ray RayAt(Vector2 position) const;
  bool Take(Vector2 position);  // the selected one, if it is there
  void Drag(Vector2 position);
  void Drop(bool isCancelled = false);
  void PlayMoveSound();
  void Carry(std::optional<Vector2> position);  // its picture is at the finger; none: the piece itself is
  void TakeNew(Ref<Item> item, Vector2 position);
  void PutNew(Ref<Item> item);  // where there is a place for it
  std::optional<VirtualWorld::RoomDesign::Surface> FindSurface(const Ray& ray) const;

  Ref<AsyncContext> Save();
  void Leave();
  void Exit();

  BIND(Engine::Image, _view);
  BIND(VisualElement, _roomInputController);
  BIND(UIImage, _carried);
  BIND(VisualElement, _topSection);
  BIND(VisualElement, _bottomSection);
  BIND(VisualElement, _exitButton);
  BIND(VisualElement, _undoButton);
  BIND(VisualElement, _redoButton);
  BIND(UIButton, _saveButton);
  BIND(VisualElement, _shopButton);
  BIND(UIFurnitureToolbarComponent, _furnitureToolbar);
  BIND(UIFurniturePicker, _furniturePicker);

  std::shared_ptr<VirtualWorld::RoomDesign> _design;  // saving it may take longer than this view
  Engine::Handle<VirtualWorld::Room2D> _original;
  struct ScreenShape {
    Vector2 size;
    bool isLandscape = false;
    bool operator==(const ScreenShape&) const = default;
  };
  Vector2 _cameraDisplay;  // when the camera was placed
  ScreenShape _screen;     // for which the room was placed beside the furniture
  std::unique_ptr<IGestureHandler> _gestureHandler;
  Engine::Handle<Furniture> _selection, _selectedBefore;
  Engine::Handle<Engine::Node> _tile;  // on which the selected piece stands
  Connection _sight, _closing;
  Weak<UIView> _question;  // whether to save
  MoveDirection _moveDirection = MoveDirection::All;

  struct Hand {
    VirtualWorld::FurnitureTransform start{};
    Vector2 offset{};  // from the finger to the piece, along its wall and up
    Engine::Handle<Engine::Node> ghost{};  // where it was
    Vector2 position{};
    int finger = 0;                          // that holds it in the room
    bool isNew = false, isReleased = false;  // comes out of the list; before it was there
  };
  std::optional<Hand> _hand;
  double _lastMoveSound = 0, _openedAt = 0;  // or saved
};

}  // namespace UI

}  // namespace Vaziza
