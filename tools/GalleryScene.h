#pragma once
#include "engine/Handle.h"
#include "ui/UIView.h"

namespace Vaziza {

namespace Engine {
class Image;
}
namespace VirtualWorld {
class CharacterRoom;
}

namespace UI {

// Shows somebody in one of the program's scenes for figures, assets/scenes/:
//
//   preview GalleryScene scene=Avatar shot=Face look=noor pet=cat background=disco
class GalleryScene final : public UIView {
  VIEW(GalleryScene)

 public:
  void SetScene(const std::string& name) { _sceneName = name; }
  void SetShot(const std::string& name) { _shot = name; }  // as AvatarRoom calls it
  void SetLook(const std::string& name) { _look = name; }  // of art/avatar/looks
  void SetPet(const std::string& kind) { _pet = kind; }
  void SetBackground(const std::string& id) { _background = id; }

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  BIND(Engine::Image, _picture);
  std::string _sceneName = "Avatar", _shot = "Default", _look = "noor", _pet, _background;
  Engine::Handle<VirtualWorld::CharacterRoom> _scene;
};

}  // namespace UI

}  // namespace Vaziza
