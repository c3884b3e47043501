/*
 * Loads the descriptor and character modules on top of ContentFixture before a test body starts,
 * and unloads them after it. The window and the device are members, so they exist before the
 * constructor's body loads the modules and still stand while the destructor waits for the
 * unloading.
 */
#pragma once
#include "avatar/CharacterManager.h"
#include "content/ContentFixture.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"

namespace Vaziza {

// The people who come with the program, and what draws them.
class AvatarFixture : public ContentFixture {
 protected:
  AvatarFixture() {
    std::vector<std::unique_ptr<Module>> modules;
    for (auto name : {"DescriptorManager", "CharacterManager"}) modules.push_back(ModuleClass::Make(name));
    _characters = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    Await([&] { return _characters->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
  }
  ~AvatarFixture() override {
    Await([&] { return _characters->UnloadModulesAsync(); });
  }

  Engine::ManualWindow window{{220, 330}};
  Engine::GraphicsDevice device{window};

 private:
  std::unique_ptr<ModuleLoader> _characters;
};

}  // namespace Vaziza
