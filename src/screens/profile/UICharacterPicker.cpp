/*
 * Lets the user try a background and an emote for their profile on two tabs, and sends them off
 * when SaveAsync is called. Instantiate copies the profile's values into a current and a saved
 * pair. Presses in the grids change the current pair and report it through OnChanged, and
 * IsModified compares the two pairs. Both tabs use UIChoiceGrid, which turns an index into a cell
 * and a press back into that index.
 */
#include "screens/profile/UICharacterPicker.h"

#include "avatar/EmoteItem.h"
#include "items/OwnedItems.h"
#include "items/ProfileBackground.h"
#include "l10n/strings/screens/profile.h"
#include "screens/chat/UIEmoteCell.h"
#include "social/ProfileManager.h"
#include "social/UserProfile.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"

namespace Vaziza::UI {

VIEW_CLASS(UIChoiceGrid, UIView)
VIEW_CLASS(UIBackgroundCell, UIView)
VIEW_CLASS(UICharacterPicker, UIView)

using fbs::geometry::IsoDirection;

void UIChoiceGrid::Show(int count, int chosen, MakeCell makeCell, std::function<void(int index)> onPress) {
  // The callbacks are captured by copy, as cells may be made after Show has returned.
  _cells->SetProvider(std::make_shared<UICollectionDelegateProvider>([=](int index) {
    auto cell = makeCell(index);
    BindPress(*cell, [=] { onPress(index); });
    return cell;
  }));
  _cells->Collection()->PerformUpdates([&] { _cells->AddCells(count); });
  // Comes after the cells are added, as there is nothing to select before.
  Choose(chosen);
}

// A negative index clears the selection, so the -1 that PlaceOf gives for an unknown id can be
// passed straight in.
void UIChoiceGrid::Choose(int index) {
  if (index < 0) _cells->DeselectAll();
  else _cells->Select(index);
}

void UIBackgroundCell::BindBackground(const ProfileBackgroundItem& item) {
  // A background is either a plain colour, found by its id, or a picture loaded from its
  // thumbnail. A colour with alpha 0 still counts as a colour: no picture is loaded, and the class
  // marks the cell as transparent.
  const auto color = ProfileBackground::FindColor(item.DescriptorId());
  EnableInClassList("background-cell__transparent", color && color->a == 0);
  _image->SetScaling(Engine::ScaleMode::ScaleAndCrop);
  if (color) _image->Style().SetBackgroundColor(*color);
  else _image->Load(item.Descriptor()->ThumbnailUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  _premiumFrame->SetDisplay(item.IsPremium);
}

// --- The choices

namespace {

// Lets two backgrounds be compared by id even when a reference is null.
std::string IdOf(const Ref<const ProfileBackground>& background) { return background ? background->Id : ""; }

template <class T>
int PlaceOf(const std::vector<Ref<T>>& items, const std::string& id) {
  // The first match counts: an id found on the third item gives 2.
  const auto found = std::ranges::find_if(items, [&](auto& item) { return item->DescriptorId() == id; });
  return found == items.end() ? -1 : int(found - items.begin());
}

}  // namespace

Ref<UICharacterPicker> UICharacterPicker::Instantiate(const UserProfile& profile) {
  auto picker = UIView::Instantiate<UICharacterPicker>();
  picker->_background = picker->_savedBackground = profile.UserStatus.User->ProfileBackground;
  // The animation and the facing come from the profile; the member between them starts at 0.
  if (profile.Pose) picker->_pose = {profile.Pose->AnimationId, 0, profile.Pose->FaceDirection};
  if (picker->_pose.AnimationId.empty()) picker->_pose.AnimationId = "idle";
  // Copied after the "idle" default is filled in. Otherwise a profile without a pose would count
  // as modified from the start.
  picker->_savedPose = picker->_pose;
  picker->_tabPageView->SetProvider(picker.get());
  // The count has to match TabTitleForPage and ViewForPage, where 0 is the backgrounds and any
  // other index the emotes.
  picker->_tabPageView->PerformUpdates([&] { picker->_tabPageView->AddPages(2); });
  return picker;
}

std::string UICharacterPicker::TabTitleForPage(int pageIndex) {
  return pageIndex == 0 ? Strings::background : Strings::emotes;
}

Ref<UIView> UICharacterPicker::ViewForPage(int pageIndex) { return pageIndex == 0 ? MakeBackgrounds() : MakeEmotes(); }

Ref<UIView> UICharacterPicker::MakeBackgrounds() {
  auto grid = UIView::Instantiate<UIChoiceGrid>();
  const auto items = ProfileBackgroundItem::Choices();
  grid->Show(
      int(items.size()), PlaceOf(items, IdOf(_background)),
      [items](int index) {
        auto cell = UIView::Instantiate<UIBackgroundCell>();
        cell->BindBackground(*items[size_t(index)]);
        return cell;
      },
      [this, items, grid = grid.get()](int index) {
        _chosenItem = items[size_t(index)];
        _background = _chosenItem->Descriptor();
        grid->Choose(index);
        Changed();
      });
  return grid;
}

// What the user does already ends with another press.
Ref<UIView> UICharacterPicker::MakeEmotes() {
  auto grid = UIView::Instantiate<UIChoiceGrid>();
  const auto items = OwnedItems<EmoteItem>();
  grid->Show(
      int(items.size()), PlaceOf(items, _pose.AnimationId),
      [items](int index) { return UIEmoteCell::Instantiate(*items[size_t(index)]); },
      [this, items, grid = grid.get()](int index) {
        const auto& id = items[size_t(index)]->DescriptorId();
        const bool ends = _pose.AnimationId == id;
        // "idle" stands for no emote and clears the selection. Pressing the same emote twice from
        // idle goes to that emote and then back to "idle" with Choose(-1).
        _pose.AnimationId = ends ? "idle" : id;
        grid->Choose(ends ? -1 : index);
        Changed();
      });
  return grid;
}

void UICharacterPicker::Rotate() {
  // Any direction but FrontRight turns to FrontRight, so a pose that faces elsewhere joins the
  // two-way switch after one press.
  const bool looksRight = _pose.FaceDirection == IsoDirection::FrontRight;
  _pose.FaceDirection = looksRight ? IsoDirection::FrontLeft : IsoDirection::FrontRight;
  Changed();
}

void UICharacterPicker::Changed() {
  if (OnChanged) OnChanged();
}

// There is no chosen item until a background is pressed, so one that the profile already had is
// not reported as locked.
bool UICharacterPicker::IsLocked() const { return _chosenItem && _chosenItem->IsLocked(); }

bool UICharacterPicker::IsModified() const {
  return IdOf(_background) != IdOf(_savedBackground) || _pose != _savedPose;
}

Task<> UICharacterPicker::SaveAsync() {
  auto* profiles = ProfileManager::Instance();
  if (_pose != _savedPose) {
    co_await profiles->ChangeProfile([pose = _pose](ProfileSettings& settings) { settings.Pose = pose; });
  }
  if (IdOf(_background) == IdOf(_savedBackground)) co_return;
  // _background changes only in the press handler, which sets _chosenItem too, so the item is
  // there whenever the ids differ.
  co_await profiles->UpdateProfileBackgroundAsync(_chosenItem, false);
  // Follows the awaited update, so the local user keeps the old background if that call throws.
  User::Local()->UpdateProfileBackground(_background);
}

void UICharacterPicker::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnChanged = nullptr;
}

}  // namespace Vaziza::UI
