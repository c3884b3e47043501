#pragma once
#include "scripting/ScriptWorld.h"

namespace Vaziza::Lua {

// What scripts say of an asset that the engine has no use for. It lasts as long as the asset.
//
//   AssetNotes<Material, MaterialNotes>::Of(material).queue = 3000;
template <class T, class Notes>
class AssetNotes {
 public:
  static Notes& Of(const Ref<T>& asset) {
    auto& all = ScriptWorld::Here().Part<AssetNotes>();
    auto found = all._notes.find(asset.get());
    if (found != all._notes.end() && !found->second.first.expired()) return found->second.second;
    if (all._notes.size() >= all._cleanAt) {
      std::erase_if(all._notes, [](auto& each) { return each.second.first.expired(); });
      all._cleanAt = std::max<size_t>(100, 2 * all._notes.size());
    }
    auto& place = all._notes[asset.get()];
    place = {asset, Notes()};
    return place.second;
  }
  template <class F>
  static void ForEach(F call) {  // asset that is still there, with its notes
    for (auto& [key, noted] : ScriptWorld::Here().Part<AssetNotes>()._notes) {
      if (auto asset = noted.first.lock()) call(*asset, noted.second);
    }
  }

 private:
  std::unordered_map<const T*, std::pair<Weak<T>, Notes>> _notes;
  size_t _cleanAt = 100;
};

// Others may have the same asset: only what is the world's own may be changed.
template <class T>
const Ref<T>& RequireOwn(const Ref<T>& asset) {
  if (!ScriptWorld::Here().MayChange(asset.get())) throw Error("others use it, too: a world changes only what is its own");
  return asset;
}

}  // namespace Vaziza::Lua
