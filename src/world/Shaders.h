#pragma once

namespace Vaziza {

namespace Engine {
class Material;
}

// Materials that the client shares.
class Shaders final : public ModuleOf<Shaders> {
 public:
  static Ref<Engine::Material> WorldUI();  // shows documents of the interface on things in a world

  void Unload() override { _worldUI.reset(); }
  std::string_view Category() const override { return "Assets"; }

 private:
  Ref<Engine::Material> _worldUI;
};

}  // namespace Vaziza
