/*
 * Shows a reward through a scene of its own that renders into this view's image. Observers decide
 * whether it is displayed: their coming, going and display changes all lead to UpdateVisibility,
 * as does a signal. Another signal hides it until the next such update.
 */
#include "ui/items/UIWorldCard.h"

#include "engine/ui/Image.h"
#include "shop/ShopSignals.h"
#include "world/Scenes.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldCard, UIView)

Ref<UIWorldCard> UIWorldCard::Instantiate(const Ref<const GameItem>& reward, bool isCompact,
                                          WorldItemCard::CardRevealType revealType) {
  using enum UIItemCardOptions;
  auto view = UIView::Instantiate<UIWorldCard>();
  const auto prefab = Scenes::Find(Module::Get<Scenes>().cardScene);
  view->_scene = Engine::Handle(&VirtualScene::Instantiate<ItemCardScene>(*prefab));
  view->_scene->SetRenderTarget(view->_cardImage.Get());
  auto& card = view->_scene->Card();
  // The two sets of options differ only in the rarity scrim, which the compact card has.
  card.Init(reward, isCompact ? CompactBlindboxBonusReward : BlindboxBonusReward, revealType);
  card.ItemCard()->AddToClassList("item-card-tall");
  card.PlayGachaIdleAnim();
  return view;
}

void UIWorldCard::Bind() {
  _listening.push_back(Signal::AddListener<Signals::CardViewDeactivateRequest>([this](auto&) { Deactivate(); }));
  _listening.push_back(
      Signal::AddListener<Signals::CardViewUpdateVisibilityRequest>([this](auto&) { UpdateVisibility(); }));
  // Without observers yet, this hides the view until AddObserver brings one that is displayed.
  UpdateVisibility();
}

void UIWorldCard::OnDispose() {
  _listening.clear();
  _observers.clear();
  // The scene is set only after the view is created, so it may not be there.
  if (_scene) _scene->Dispose();
}

void UIWorldCard::UpdateIsSecret(bool isSecret) {
  if (_scene) _scene->Card().SetCardAsMystery(isSecret);
}

void UIWorldCard::SetCheckedPseudoState(bool isChecked) {
  if (_scene) _scene->Card().ItemCard()->SetCheckedPseudoState(isChecked);
}

void UIWorldCard::AddObserver(UIView& view) {
  // The address serves only as a key, so adding a view twice keeps one entry. The weak reference
  // does not keep the view alive.
  _observers[&view] = {std::static_pointer_cast<UIView>(view.Share()),
                       view.RegisterCallback<DisplayChangedEvent>([this] { UpdateVisibility(); })};
  UpdateVisibility();
}

void UIWorldCard::RemoveObserver(const UIView& view) {
  _observers.erase(&view);
  UpdateVisibility();
}

void UIWorldCard::UpdateVisibility() {
  SetDisplay(std::ranges::any_of(_observers, [](auto& observer) {
    // A view that is gone counts as not displayed.
    const auto view = observer.second.View.lock();
    return view && view->IsDisplayed();
  }));
}

}  // namespace Vaziza::UI
