#pragma once
#include "items/GameItem.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class CharacterInventoryItem;
}

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UITextField;

// Gives a pet a name: its first one, one that is free, or one on a nametag, which the pet then keeps.
class UIPetName : public UINavigationView {
  VIEW(UIPetName)

 public:
  using Nametag = Ref<const CharacterInventoryItem>;  // none: the name is free
  static void Open(Ref<const GameItem> pet, Nametag nametag, bool isInitialNaming);
  // However this pet can get another name. Without a nametag the pet's or the user's own are looked for.
  static void Rename(const Ref<const GameItem>& pet, Nametag nametag = nullptr);
  static bool IsValid(std::string_view name);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  void Update();
  void Confirm();
  void Save(std::string name);
  void OnRenamed(Ref<const GameItem> renamed);
  void Skip();

  BIND(UIImage, _petImage);
  BIND(UILabel, _subtitleLabel);
  BIND(UITextField, _input);
  BIND(UILabel, _counter);
  BIND(VisualElement, _cancel);
  BIND(VisualElement, _later);
  BIND(UIButton, _continue);
  Ref<const GameItem> _pet;
  Nametag _nametag;
  std::string _wanted;  // the name that was sent; empty: none was, or the pet has it
};

}  // namespace Vaziza::UI
