#pragma once
#include "avatar/Outfit.h"
#include "ui/UIView.h"

namespace Vaziza {
class GameItem;
class User;
}

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UILabel;
class UIScrollView;

// What an avatar wears, set by set; what belongs to none comes last. A tap tells more of a piece.
class UIOutfitInspector : public UIView {
  VIEW(UIOutfitInspector)

 public:
  static Ref<UIOutfitInspector> Instantiate(const Ref<User>& user);
  static Ref<UIOutfitInspector> Instantiate(Outfit outfit, std::string title);

  Ref<UIScrollView> ScrollView() const;

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;

 private:
  using Items = std::vector<Ref<GameItem>>;
  static Task<Items> FindItems(Outfit outfit);
  void Show(const Items& items);
  Ref<UICollectionCells> AddSection(const Ref<GameItem>& set);  // which may be none

  BIND(UILabel, _titleLabel);
  Ref<UICollection> _collection;  // gets its sections before it is shown
};

}  // namespace Vaziza::UI
