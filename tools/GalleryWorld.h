#pragma once
#include "engine/Handle.h"
#include "ui/UIView.h"

namespace Vaziza {

namespace Engine {
class Image;
}

namespace UI {

class PlaceScene;

// Shows a place of the town as its pictures do, or a single thing of it:
//
//   preview GalleryWorld place=harbour/hall shot=square night=true
//   preview GalleryWorld place=roofs/roofs look="0 2 10" turn=30 pitch=20 distance=15 crowd=30
//   preview GalleryWorld model=lantern
class GalleryWorld final : public UIView {
  VIEW(GalleryWorld)

 public:
  void SetPlace(const std::string& name) { _place = name; }  // of art/worlds
  void SetModel(const std::string& name) { _model = name; }
  void SetShot(const std::string& name) { _shot = name; }  // of its pictures.json; the first one without it
  void SetNight(float night) { _night = night; }           // 0 to 1
  void SetCrowd(int count) { _crowd = count; }             // in place of those of the shot
  void SetLook(const std::string& point) { _look = point; }
  void SetTurn(float degrees) { _turn = degrees; }
  void SetPitch(float degrees) { _pitch = degrees; }
  void SetDistance(float metres) { _distance = metres; }
  void SetFov(float degrees) { _fov = degrees; }

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  BIND(Engine::Image, _picture);
  std::string _place = "harbour/hall", _model, _shot, _look;
  float _night = 0;
  int _crowd = -1;
  std::optional<float> _turn, _pitch, _distance, _fov;
  Engine::Handle<PlaceScene> _scene;
};

}  // namespace UI

}  // namespace Vaziza
