#pragma once
#include "ui/UIView.h"
#include "ui/texts/ChatBubbleOrganizer.h"

namespace Vaziza {

namespace Engine {
class SceneCamera;
}
namespace VirtualWorld {
class IRoom;
}

namespace UI {

// Lies over a room and keeps elements where things in it appear: speech bubbles, names, indicators. Touches go through
// it, but not through the elements.
class UIWorld : public UIView {
  VIEW(UIWorld)

 public:
  struct ElementOptions {
    Vector2 Pivot{};
    Vector3 PositionOffset{};  // in the room
    bool AlwaysOverlap = false;
    int64_t CreationTime = 0;
    Weak<ITweenProvider> TweenProvider{};
    std::function<void()> OnLateUpdate{};
  };

  static Ref<UIWorld> Instantiate(bool scaleWithCamera, bool allowOverlap, bool centerY);

  void SetRoom(VirtualWorld::IRoom* room);  // until it unloads; none removes all elements
  VirtualWorld::IRoom* Room() const { return _room; }
  Engine::SceneCamera* Camera() const;

  Ref<UIWorldElement> AddElement(const Ref<Engine::VisualElement>& content, Engine::Handle<Engine::Node> transform,
                                 ElementOptions options);
  void RemoveElement(const Ref<UIWorldElement>& element);
  void RemoveAllElements();
  std::vector<Ref<UIWorldElement>> Elements() const;  // that are visible

  void SetScaleWithCamera(bool scale) { _scaleWithCamera = scale; }  // elements grow when the camera comes nearer
  void SetAllowOverlap(bool allow) { _allowOverlap = allow; }
  void SetCenterY(bool center) { _centerY = center; }
  bool CenterY() const { return _centerY; }
  void SetChatBubbleMaxMoveDistance(float distance) { _chatBubbleOrganizer.MaxMoveDistance = distance; }
  // What lies there in other worlds and can be tapped isn't covered where that can be helped.
  void LeaveFree(const Ref<VisualElement>& signs) { _signs = signs; }
  // Words that might get there stand beside them: they lie at one edge of the view.
  void KeepBeside(std::vector<Weak<VisualElement>> columns) { _columns = std::move(columns); }
  // Buttons and hints over the view, which would cover words.
  void KeepOff(const Weak<VisualElement>& buttons, std::vector<Weak<VisualElement>> others = {}) {
    _buttons = buttons;
    _others = std::move(others);
  }

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDispose() override;

 private:
  void Place();
  void LateUpdate();
  std::vector<Rect> PlacesToLeaveFree() const;
  Rect PartForWords(const Rect& words) const;

  VirtualWorld::IRoom* _room = nullptr;
  ChatBubbleOrganizer _chatBubbleOrganizer;
  Weak<VisualElement> _signs, _buttons;
  std::vector<Weak<VisualElement>> _columns, _others;
  bool _scaleWithCamera = false, _allowOverlap = false, _centerY = false;
  Connection _placing, _lateUpdating;
};

}  // namespace UI

}  // namespace Vaziza
