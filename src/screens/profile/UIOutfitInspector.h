#pragma once
#include "avatar/Outfit.h"
#include "ui/UIView.h"

namespace Vaziza {
class GameItem;
class User;
struct ProfileBackground;
namespace Shop {
class ClosetItem;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UILabel;
class UIScrollView;

// What an avatar wears, set by set; what belongs to none comes last. A tap tells more of a piece.
class UIOutfitInspector : public UIView {
  VIEW(UIOutfitInspector)

 public:
  // With the pet, what they do and what is behind them.
  static Ref<UIOutfitInspector> Instantiate(const Ref<User>& user, std::string emoteId);
  static Ref<UIOutfitInspector> Instantiate(Outfit outfit, std::string title, std::string emoteId = {},
                                            Ref<const ProfileBackground> background = nullptr);

  Ref<UIScrollView> ScrollView() const;

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;

 private:
  using Items = std::vector<Shop::ClosetItem>;
  class ItemsProvider;

  void Show(const Items& items, const Outfit& outfit);
  Ref<UICollectionCells> AddSection(const Ref<const GameItem>& set);  // which may be none

  BIND(UILabel, _titleLabel);
  Ref<UICollection> _collection;  // gets its sections before it is shown
};

}  // namespace Vaziza::UI
