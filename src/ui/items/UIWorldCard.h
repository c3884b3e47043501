#pragma once
#include "ui/UIView.h"
#include "ui/items/WorldItemCard.h"

namespace Vaziza::UI {

// A reward as a card that sways, in a scene of its own. It is there only while one of the views that show it is on the
// screen: others could not see it, and it would be drawn all the same.
class UIWorldCard : public UIView {
  VIEW(UIWorldCard)

 public:
  static Ref<UIWorldCard> Instantiate(const Ref<const GameItem>& reward, bool isCompact,
                                      WorldItemCard::CardRevealType revealType = WorldItemCard::CardRevealType::Standard);
  void AddObserver(UIView& view);
  void RemoveObserver(const UIView& view);
  void UpdateIsSecret(bool isSecret);
  void SetCheckedPseudoState(bool isChecked);  // of the card: it is won
  void Deactivate() { SetDisplay(false); }     // until one of the views comes or goes

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  struct Observer {
    Weak<UIView> View;
    Connection Watching;
  };
  void UpdateVisibility();

  BIND(Engine::Image, _cardImage);
  Engine::Handle<ItemCardScene> _scene;
  std::map<const UIView*, Observer> _observers;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
