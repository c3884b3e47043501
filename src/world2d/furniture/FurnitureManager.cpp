/*
 * Makes pictures of single pieces of furniture and holds settings that other furniture code reads.
 * A picture is made by building a preview room, placing the piece in it and photographing it; the
 * asset manager keeps the result under an id hashed from the descriptor and the wanted look, which
 * TryGetImage uses too. Still pictures become a texture, while animated ones keep their scene.
 * WaitForTurn shares one time budget among all loads that run at once.
 */
#include "world2d/furniture/FurnitureManager.h"

#include "content/IAssetManager.h"
#include "core/Async.h"
#include "core/HashBuilder.h"
#include "engine/MissingArgument.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture.h"
#include "world/SceneInPicture.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(FurnitureManager)

// Lists show it at a sixth of its size, where every sixth pixel alone makes dotted lines.
static Ref<Engine::Texture> ForAnySize(const Ref<Engine::RenderTexture>& drawn) {
  // Each level halves the size, so five reach down to a sixteenth, and a sixth lies between the
  // third level (a quarter) and the fourth (an eighth).
  constexpr int levels = 5;
  const Engine::TargetScope target(drawn);
  auto picture = Engine::GraphicsDevice::Current().ReadPixels();
  for (auto& pixel : picture.pixels) {
    // Adding 127 rounds to the nearest value: 200 at alpha 128 gives 25727 / 255 = 100, and at
    // alpha 255 a channel stays as it is.
    for (auto* channel : {&pixel.r, &pixel.g, &pixel.b}) *channel = uint8_t((*channel * pixel.a + 127) / 255);
  }
  auto texture = Engine::Texture2D::Create(picture.width, picture.height, Engine::TextureFormat::Rgba32,
                                           Engine::CpuCopy::Drop, levels);
  texture->SetPremultiplied(true);
  texture->Upload({reinterpret_cast<const uint8_t*>(picture.pixels.data()), picture.pixels.size() * sizeof(Color32)});
  return texture;
}

void FurnitureManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(floorExtrusionPixels, flatFurnitureThreshold, previewRoom);
}

// Before the module exists the defaults from the header apply, so the static getters work at any
// time.
const FurnitureManager& FurnitureManager::Settings() {
  static const FurnitureManager defaults;
  return Instance() ? *Instance() : defaults;
}

// Whatever changes the look has to go into this hash, or two different pictures would share one
// cache entry.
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

// A third of the time goes into pictures: a page full of them would stand still until all are there.
static Task<> WaitForTurn() {
  // Shared by all waiting loads. In a frame of 30 ms they go on until 10 ms have passed since the
  // first began; the rest yield to a later frame.
  static int last = -1;  // frame in which one began or was taken
  static double begin = 0;
  const auto& time = Engine::FrameLoop::Current().Time();
  const auto now = [] { return Clock::Current().Seconds(); };
  while (last == time.frame && now() - begin > time.realDelta / 3) co_await Async::Yield();
  // The first to pass in a new frame starts the budget anew; later ones in that frame leave its
  // beginning alone.
  if (std::exchange(last, time.frame) != time.frame) begin = now();
}

Task<Ref<ImageAsset>> FurnitureManager::LoadImageAsync(Ref<const FurnitureDescriptor> descriptor,
                                                       FurniturePicture picture) {
  if (!descriptor) throw Engine::MissingArgument("descriptor");
  // Backdrops need no room: their thumbnail is loaded whole, and the wanted state and direction
  // play no part.
  if (descriptor->FurnitureType == FurnitureType::Backdrop) {
    co_return co_await ImageAsset::LoadAsync(descriptor->ThumbnailUrl, {.resizeMode = ImageResizeMode::None,
                                                                        .cropArea = ImageCropArea::Full});
  }
  // A copy, so that the loader captures the string and not this module.
  const std::string name = previewRoom;
  auto load = [=]() -> Task<std::unique_ptr<ImageAsset>> {
    co_await WaitForTurn();
    const auto prefab = Engine::DataAsset::Load<VirtualSceneTemplate>(name);
    const Engine::Handle room(&VirtualScene::Instantiate<Room2D>(*prefab));
    auto preview = std::make_unique<SceneInPicture>(*room);
    auto piece = co_await Furniture::InstantiateAsync(
        room, descriptor,
        {.WorldPosition = room->Owner().Position(), .State = picture.State, .Direction = picture.Direction});
    co_await room->BuildAtlasesAsync({piece.Get()});
    co_await WaitForTurn();
    Async::ThrowIfCancelled();
    // Room and piece can be destroyed during the waits above, so both handles are checked again
    // before use.
    if (!room || !piece) throw AsyncCancelException();
    piece->Owner().SetLayer(Room::PreviewLayer, true);
    room->Photograph(*piece);
    if (picture.IsAnimated) co_return std::make_unique<ImageAsset>(std::move(preview));
    preview->Render();
    co_return std::make_unique<ImageAsset>(ForAnySize(preview->RenderTexture()));
  };
  co_return co_await Module::Get<IAssetManager>().LoadAssetAsync<ImageAsset>(
      GetImageCacheId(*descriptor, picture).ToString(), std::move(load));
}

}  // namespace Vaziza::VirtualWorld
