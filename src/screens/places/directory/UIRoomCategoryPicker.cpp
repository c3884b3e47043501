/*
 * Shows a pill for each room category open to this user and checks the chosen one. Bind fills the
 * container and _shown in step, so an index means the same in both; with voice left out, trade
 * stands at 1 instead of 2. Bind checks no pill: the first choice comes with SetCategory, which a
 * press uses as well and which tells the listener each time, even for the category already chosen.
 */
#include "screens/places/directory/UIRoomCategoryPicker.h"

#include "l10n/strings/screens/places/directory.h"
#include "social/ILocalUser.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomCategoryPicker, UIView)

using fbs::room::directory::DirectoryRoomCategory;
using fbs::room::directory::DirectoryRoomFeature;

const std::array<UIRoomCategoryPicker::RoomCategory, 5> UIRoomCategoryPicker::AllCategories{
    RoomCategory{.Name = Strings::category_all_rooms},
    RoomCategory{.Feature = DirectoryRoomFeature::Voice, .Name = Strings::voice, .Icon = "icon-voice"},
    RoomCategory{.Category = DirectoryRoomCategory::Trade, .Name = Strings::category_trade, .Icon = "icon-money-bag"},
    RoomCategory{.Category = DirectoryRoomCategory::Chat, .Name = Strings::category_chat, .Icon = "icon-chat"},
    RoomCategory{.Category = DirectoryRoomCategory::Games, .Name = Strings::category_games, .Icon = "icon-games"}};

void UIRoomCategoryPicker::Bind() {
  const auto* user = Module::TryGet<ILocalUser>();
  const bool isAdult = user && user->IsAdult();
  for (auto& category : AllCategories) {
    // Without a user nobody counts as adult, so voice is left out.
    if (category.Feature == DirectoryRoomFeature::Voice && !isAdult) continue;
    auto pill = Engine::Make<Engine::VisualElement>();
    pill->AddToClassList("pill");
    pill->AddToClassList("row");
    if (!category.Icon.empty()) {
      auto icon = Engine::Make<Engine::VisualElement>();
      icon->AddToClassList("icon");
      icon->AddToClassList(category.Icon);
      pill->Add(icon);
    }
    pill->Add(Engine::Make<UILabel>(category.Name));
    // The reference points into the static AllCategories, which outlives the pill.
    BindPress(*pill, [this, &category] { SetCategory(category); });
    _categoriesContainer->Add(pill);
    _shown.push_back(category);
  }
}

void UIRoomCategoryPicker::SetCategory(const RoomCategory& category) {
  for (size_t i = 0; i < _shown.size(); ++i) {
    // Categories are told apart by their shown text, so no two may read the same.
    const bool isChosen = std::string(_shown[i].Name) == std::string(category.Name);
    _categoriesContainer->ElementAt(int(i))->SetCheckedPseudoState(isChosen);
  }
  if (OnCategoryChanged) OnCategoryChanged(category);
}

void UIRoomCategoryPicker::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnCategoryChanged = nullptr;
}

}  // namespace Vaziza::UI
