#pragma once
#include "ui/popups/UIActionSheet.h"

namespace Vaziza {

class GameItem;
class ILocationInfo;

// What users can do with their own things on their profiles: what is pinned stands first. The action follows when the
// servers have agreed.
void OpenOwnerPlaceMenu(const Ref<ILocationInfo>& place, const Ref<Engine::VisualElement>& origin,
                        std::function<void()> onChanged);
void OpenOwnerItemMenu(const Ref<GameItem>& item, std::function<void()> onChanged);
UI::UIActionSheet::Button ShowcasePinButton(const Ref<GameItem>& item);
void OpenShowcaseItemMenu(const Ref<GameItem>& item);  // of what follows, signals tell
void OpenWishMenu(const Ref<GameItem>& item, bool isWished, std::function<void()> onChanged = nullptr);

}  // namespace Vaziza
