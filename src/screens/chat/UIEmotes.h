#pragma once
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {

class EmoteItem;

namespace VirtualWorld {
class IRoom;
}

namespace UI {

class UICollectionCells;

// The emotes that the user owns: a tap has their avatar do one again and again, until the next tap. Pinned ones come
// first.
class UIEmotes : public UIView {
  VIEW(UIEmotes)

 public:
  void SetRoom(VirtualWorld::IRoom* room);  // as long as it is there

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  struct Emote {
    Ref<EmoteItem> Item;
    bool IsPinned;
    bool IsLike(const Emote& other) const;
  };
  void Load();
  void Show(std::vector<Emote> emotes);
  void ShowWhichLoops();
  void Play(const Emote& emote);
  void ShowOptions(const Emote& emote, UIView& cell);
  static void Pin(const Emote& emote, std::function<void()> onPinned);

  BIND(UICollectionCells, _emoteSection);
  VirtualWorld::IRoom* _room = nullptr;
  std::vector<Emote> _emotes;
  Newest _loading;
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
