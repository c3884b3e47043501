#include "world2d/furniture/FurnitureManager.h"

#include "app/IVirtualScene.h"
#include "content/IAssetManager.h"
#include "core/Async.h"
#include "core/HashBuilder.h"
#include "engine/MissingArgument.h"
#include "engine/graphics/Texture.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(FurnitureManager)

namespace {

// The room in which one piece has its picture taken. It goes with the picture.
class PreviewRoom final : public IVirtualScene {
 public:
  explicit PreviewRoom(const std::string& name)
      : room(&VirtualScene::Instantiate<Room2D>(*Engine::DataAsset::Load<VirtualSceneTemplate>(name))) {}
  ~PreviewRoom() override {
    if (room) room->Dispose();
  }
  Ref<Engine::RenderTexture> RenderTexture() const override { return room ? room->RenderTexture() : nullptr; }
  void Render() override {
    if (room) room->Render();
  }
  Engine::Handle<Room2D> room;
};

}  // namespace

void FurnitureManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(floorExtrusionPixels, flatFurnitureThreshold, previewRoom);
}

const FurnitureManager& FurnitureManager::Settings() {
  static const FurnitureManager defaults;
  return Instance() ? *Instance() : defaults;
}

ObjectId FurnitureManager::GetImageCacheId(const FurnitureDescriptor& descriptor, const FurniturePicture& picture) {
  constexpr int kind = 4;
  return ObjectId::FromHash(kind, HashBuilder()
                                      .AddString(descriptor.Id)
                                      .AddString(picture.State)
                                      .AddInt(int(picture.Direction))
                                      .AddBool(picture.IsAnimated)
                                      .ToHash());
}

Ref<ImageAsset> FurnitureManager::TryGetImage(const FurnitureDescriptor& descriptor,
                                              const FurniturePicture& picture) const {
  return Module::Get<IAssetManager>().TryGetAsset<ImageAsset>(GetImageCacheId(descriptor, picture).ToString());
}

Task<Ref<ImageAsset>> FurnitureManager::LoadImageAsync(Ref<const FurnitureDescriptor> descriptor,
                                                       FurniturePicture picture) {
  if (!descriptor) throw Engine::MissingArgument("descriptor");
  if (descriptor->FurnitureType == FurnitureType::Backdrop) {
    co_return co_await ImageAsset::LoadAsync(descriptor->ThumbnailUrl, {.resizeMode = ImageResizeMode::None,
                                                                        .cropArea = ImageCropArea::Full});
  }
  const std::string room = previewRoom;
  auto load = [=]() -> Task<std::unique_ptr<ImageAsset>> {
    auto preview = std::make_unique<PreviewRoom>(room);
    auto piece = co_await Furniture::InstantiateAsync(
        preview->room, descriptor,
        {.WorldPosition = preview->room->Owner().Position(), .State = picture.State, .Direction = picture.Direction});
    co_await preview->room->BuildAtlasesAsync({piece.Get()});
    Async::ThrowIfCancelled();
    if (!preview->room || !piece) throw AsyncCancelException();
    piece->Owner().SetLayer(Room::PreviewLayer, true);
    preview->room->Photograph(*piece);
    if (picture.IsAnimated) co_return std::make_unique<ImageAsset>(std::move(preview));
    preview->Render();
    co_return std::make_unique<ImageAsset>(preview->RenderTexture());
  };
  co_return co_await Module::Get<IAssetManager>().LoadAssetAsync<ImageAsset>(
      GetImageCacheId(*descriptor, picture).ToString(), std::move(load));
}

}  // namespace Vaziza::VirtualWorld
