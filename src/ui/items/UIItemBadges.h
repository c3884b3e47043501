#pragma once
#include "base/Flags.h"
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {

class Item;

namespace UI {

class UIImage;
class UILabel;

enum class UIItemBadgeOptions : uint32_t {
  None = 0,
  AccountBound = 1,  // and locked
  Gift = 2,
  BlindBox = 4,
  Set = 8,
  NFI = 16,
  NFT = 32,
  CharacterType = 64,  // whom it is for, if not for people
  MultiStyle = 128,
  Closet = AccountBound | Set | NFI | NFT | CharacterType,
  All = 255,
};
FLAGS(UIItemBadgeOptions)

// What is special about an item of the user, in signs.
class UIItemBadges : public UIView {
  VIEW(UIItemBadges)

 public:
  void SetUp(const Ref<const Item>& item, UIItemBadgeOptions options = UIItemBadgeOptions::All);  // none: no signs
  void UpdateNFITemplateBadge(bool isTemplate);

 private:
  void ShowCharacterType(const Item& item, bool show);

  BIND(VisualElement, _accountBound);
  BIND(VisualElement, _locked);
  BIND(VisualElement, _gift);
  BIND(VisualElement, _blindBox);
  BIND(VisualElement, _set);
  BIND(UILabel, _nfi);
  BIND(VisualElement, _nft);
  BIND(UIImage, _typeImage);
  BIND(VisualElement, _multiStyle);
  Newest _typeSearch;
};

}  // namespace UI

}  // namespace Vaziza
