/*
 * Shows one owned piece in a popup, where it can be turned, switched to its next state and marked
 * as a favourite. Open sets the piece and fills in the texts at once; the asset is loaded when the
 * view is displayed, and its first state then goes through Show. SetUp can run at any time after
 * the piece is set and is repeated whenever the piece or the state changes.
 */
#include "screens/designer/UIFurnitureInfo.h"

#include "commands/PopupCommands.h"
#include "device/Screen.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/RarityColors.h"
#include "l10n/LocalizedString.h"
#include "l10n/strings/screens/designer.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"
#include "world2d/furniture/FurnitureAsset.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFurnitureInfo, UIView)

using VirtualWorld::FurnitureAsset;
using VirtualWorld::FurnitureState;

void UIFurnitureInfo::Open(Ref<FurnitureItem> item) {
  auto view = UIView::Instantiate<UIFurnitureInfo>();
  // Has to come before SetUp, which reads the piece without checking for null.
  view->_item = std::move(item);
  view->SetUp();
  const bool liesOverPicker = Screen::IsLandscape();  // else it leaves the room free
  ScheduleCommand(OpenPopup{.View = view, .DimBackground = liesOverPicker, .Config = PopupConfig::ExpandedBottomSheet()});
}

void UIFurnitureInfo::Bind() {
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  // _asset and _state are set by the time this can be pressed, because SetUp hides both this
  // button and the next while there is no state.
  BindPress(*_rotateButton, [this] { Show(_asset->GetNextDirection(_state)); });
  BindPress(*_changeButton, [this] { Show(_asset->GetNextState(_state)); });
  BindPress(*_favoriteButton, [this] {
    RunAsync([this](Ref<AsyncContext>) -> Task<> {
      const std::vector<Ref<const GameItem>> items{_item->ToGameItem()};
      co_await Module::Get<InventoryManager>().SetItemsFavoritedAsync(items, !_item->IsStarred);
      SetUp();
    }, {.modal = false});
  });
}

void UIFurnitureInfo::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) {
    // If the inventory no longer has the piece, the old one stays, so the view still has something
    // to show.
    if (auto item = Module::Get<IInventoryManager>().Find<FurnitureItem>(_item->Key())) _item = std::move(item);
    SetUp();
  });
  // Backdrops have a portrait and need no asset. An asset that is already here is not loaded again
  // when the view is displayed once more.
  if (!_item || _asset || std::holds_alternative<BackdropModifier>(_item->Descriptor()->Modifier)) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    _asset = co_await FurnitureAsset::LoadAsync(_item->Descriptor());
    if (!_asset->States.empty()) Show(_asset->States.front());
  }, {.modal = false, .disable = false});
}

void UIFurnitureInfo::SetUp() {
  const auto descriptor = _item->Descriptor();
  const auto rarity = _item->Rarity();
  SetRarityClass(*this, rarity);
  _name->SetPrelocalizedText(descriptor->Name);
  _rarityTag->SetDisplay(rarity != ItemRarity::None);
  _rarityTag->SetText(ToLocalizedString(rarity));
  _accountBoundTag->SetDisplay(_item->IsAccountBound());
  _ownedAmount->SetPrelocalizedText(Strings::amount_owned.Format(_item->Count()));
  _favoriteButton->SetDisplay(descriptor->FurnitureType != FurnitureType::Backdrop);
  _favoriteButton->SetCheckedPseudoState(_item->IsStarred);
  if (const auto* backdrop = std::get_if<BackdropModifier>(&descriptor->Modifier)) {
    _furnitureImage->Load(backdrop->PortraitUrl);
  }
  _changeButton->SetDisplay(_state && descriptor->Action.Allows(fbs::furniture::FurnitureDesignAction::ChangeState));
  _rotateButton->SetDisplay(_state && descriptor->FurnitureType != FurnitureType::Wall &&
                            descriptor->FurnitureType != FurnitureType::Floor);
}

void UIFurnitureInfo::Show(Ref<const FurnitureState> state) {
  _state = std::move(state);
  _furnitureImage->Load(std::make_shared<FurnitureImageProvider>(
      _item->DescriptorId(), VirtualWorld::FurniturePicture{.State = _state->Name, .Direction = _state->Direction}));
  // The rotate and change buttons depend on _state, so they first appear through this call.
  SetUp();
}

}  // namespace Vaziza::UI
