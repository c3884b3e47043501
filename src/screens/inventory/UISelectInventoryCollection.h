#pragma once
#include "items/GameItem.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIInventoryCollections;
class UITextField;

// Puts things into one of the user's collections, or into a new one.
class UISelectInventoryCollection : public UIView {
  VIEW(UISelectInventoryCollection)

 public:
  using Items = std::vector<Ref<const GameItem>>;
  static void Open(Items items, std::function<void()> onAdded);

 protected:
  void Bind() override;

 private:
  void Create();
  void Close();

  BIND(VisualElement, _header);
  BIND(UITextField, _searchField);
  BIND(UIInventoryCollections, _collections);
  BIND(VisualElement, _emptyState);
  BIND(VisualElement, _createCollectionButton);
  Items _items;
  std::function<void()> _onAdded;
};

}  // namespace Vaziza::UI
