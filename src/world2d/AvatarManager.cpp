#include "world2d/AvatarManager.h"

#include "content/IFileManager.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(AvatarManager)

Task<> AvatarManager::LoadAsync(Ref<AsyncContext>) {
  auto& files = Module::Get<IFileManager>();
  _creatorItems = AvatarCreatorItems::Parse(files.ReadAllText("builtin:///cdn/creator-items.json"));
  _plazaItems = AvatarPlazaItems::Parse(files.ReadAllText("builtin:///cdn/plaza-items.json"));
  co_return;
}

}  // namespace Vaziza::VirtualWorld
