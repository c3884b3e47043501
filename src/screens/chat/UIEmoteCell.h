#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class EmoteItem;
}

namespace Vaziza::UI {

class UIImage;

// An emote that the user owns. Their avatar is doing it already.
class UIEmoteCell : public UIView {
  VIEW(UIEmoteCell)

 public:
  static Ref<UIEmoteCell> Instantiate(const EmoteItem& emote, bool isPinned = false);
  void BindEmote(const EmoteItem& emote, bool isPinned);

 private:
  BIND(UIImage, _image);
  BIND(Engine::VisualElement, _pinnedIcon);
};

// More of them can be had.
class UIAddEmoteCell : public UIView {
  VIEW(UIAddEmoteCell)
};

}  // namespace Vaziza::UI
