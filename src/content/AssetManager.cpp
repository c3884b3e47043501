/*
 * Hands asset requests on to one AssetCache, which is made when the module loads and has to be
 * there before the first request. An asset's id comes from its type and the hash of its address.
 */
#include "content/AssetManager.h"

#include "core/HashBuilder.h"

namespace Vaziza {

MODULE_CLASS(AssetManager)

Task<> AssetManager::LoadAsync(Ref<AsyncContext>) {
  _cache = std::make_shared<AssetCache>(Async::Main());
  co_return;
}

ObjectId IAssetManager::GetObjectId(AssetType type, std::string_view address) {
  return ObjectId::FromHash(static_cast<int>(type), HashBuilder::Hash(address));
}

Task<Ref<Asset>> AssetManager::LoadAsync(AssetType type, std::string address, Loader loader) {
  auto loading = AssetStats::Loading.IncrementAndAutoDecrement();
  auto id = GetObjectId(type, address);
  co_return co_await _cache->Load(type, id, std::move(address), std::move(loader)).ToTask();
}

}  // namespace Vaziza
