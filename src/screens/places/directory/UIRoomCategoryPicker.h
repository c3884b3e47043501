#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// Rooms of one kind: one pill is always chosen.
class UIRoomCategoryPicker : public UIView {
  VIEW(UIRoomCategoryPicker)

 public:
  struct RoomCategory {
    std::optional<fbs::room::directory::DirectoryRoomCategory> Category{};
    std::optional<fbs::room::directory::DirectoryRoomFeature> Feature{};
    LocalizedString Name;
    std::string_view Icon{};  // a style class; may be empty
  };
  static const std::array<RoomCategory, 5> AllCategories;

  void SetCategory(const RoomCategory& category);  // and says so
  std::function<void(const RoomCategory&)> OnCategoryChanged;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(Engine::VisualElement, _categoriesContainer);
  std::vector<RoomCategory> _shown;
};

}  // namespace Vaziza::UI
