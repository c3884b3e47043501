#pragma once
#include "engine/DataAsset.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class Material;

// What a designer says of one time of the day.
struct PlaceLight {
  struct Fog {
    Color color = Color::White();
    float from = 0, to = 300, most = 1;
    void ReadFields(DataReader& fields) { FIELDS(color, from, to, most); }
  };
  struct Tint {  // of the colours, when they are made
    std::vector<float> keep, add;
    void ReadFields(DataReader& fields) { FIELDS(keep, add); }
  };
  Color sky = Color::White();
  Fog fog;
  Tint tint;
  void ReadFields(DataReader& fields) { FIELDS(sky, fog, tint); }
};

// The sky and the air of a place by day and by night. Between them it goes with the "Night" of the material that the
// place is drawn with, and as long as that stays, scripts may change what they like.
class DayAndNight final : public Behaviour {
 public:
  std::optional<PlaceLight> day;  // none: it is always night
  PlaceLight night;

  void Follow(Ref<const Material> material) { _material = std::move(material); }

 protected:
  void OnCreated() override { Apply(); }
  void OnLateUpdate() override { Apply(); }
  void ReadFields(ComponentFields& fields) override;

 private:
  void Apply();
  Ref<const Material> _material;
  float _shown = -1;
};

}  // namespace Vaziza::Engine
