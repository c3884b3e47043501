#pragma once
#include "items/InventoryView.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UIScrollView;
class UITextField;

// The name and the icon of a collection, of a new one or of one that is there.
class UICreateInventoryCollection : public UIView {
  VIEW(UICreateInventoryCollection)

 public:
  using Items = std::vector<Ref<const GameItem>>;
  using Collection = Ref<const InventoryCollection>;
  static void Create(Items items = {}, std::function<void(const Collection&)> onCreated = nullptr);  // with these in it
  static void Edit(Collection collection);
  static bool IsValidName(std::string_view name);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Open(Ref<UIView> self);
  void LoadIcons();
  void SetIconUrl(const std::string& url);
  void Validate();
  void Save();

  BIND(UILabel, _titleLabel);
  BIND(UIImage, _icon);
  BIND(UILabel, _editIconLabel);
  BIND(UIScrollView, _icons);
  BIND(VisualElement, _iconsContainer);
  BIND(UITextField, _nameInput);
  BIND(UIButton, _button);
  BIND(UILabel, _buttonLabel);
  BIND(VisualElement, _cancelButton);
  Collection _collection;  // none: a new one
  Items _items;
  std::function<void(const Collection&)> _onCreated;
  std::string _iconUrl;
};

}  // namespace Vaziza::UI
