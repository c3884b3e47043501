/*
 * Lets the user choose the height of their avatar with a slider, between pictures of themselves at
 * both ends. A position of the slider is an index into Sizes. Moving it changes the outfit in the
 * wardrobe's editor, and each change of the editor, undoing included, moves the slider back in
 * line.
 */
#include "screens/closet/UIBodyModifiers.h"

#include "avatar/CharacterImageOptions.h"
#include "avatar/OutfitUtils.h"
#include "core/Constants.h"
#include "screens/closet/Wardrobe.h"
#include "ui/fields/UISlider.h"
#include "ui/images/CharacterPictureProvider.h"
#include "ui/images/UIImage.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBodyModifiers, UIView)

// From the slimmest on
static constexpr std::array<std::string_view, 4> Sizes{"humanoid-size-slim", Constants::DefaultBodySizeId,
                                                       "humanoid-size-round", "humanoid-size-strong"};

Ref<UIBodyModifiers> UIBodyModifiers::Instantiate(Ref<Wardrobe> wardrobe) {
  auto view = UIView::Instantiate<UIBodyModifiers>();
  // Draw() reads the wardrobe, so it has to be set first. The two pictures are drawn only here and
  // do not follow later changes of the outfit.
  view->_wardrobe = std::move(wardrobe);
  view->Draw(*view->_first, 0);
  view->Draw(*view->_last, Sizes.size() - 1);
  return view;
}

void UIBodyModifiers::Bind() {
  _bodyHeightSlider->SetLowValue(0);
  // With four sizes the slider goes from 0 to 3, which keeps the index below within the array.
  _bodyHeightSlider->SetHighValue(int(Sizes.size()) - 1);
  _bodyHeightSlider->RegisterCallback<Engine::IntChangeEvent>([this](auto& change) {
    const auto size = std::string(Sizes.at(size_t(change.newValue)));
    // The first change after a press starts a step, and the later ones join it. Dragging from 0
    // over 1 and 2 to 3 is thus undone at once.
    if (_wardrobe) _isHeld |= _wardrobe->Editor.SetHeight(size, _isHeld);
  }).Keep();
  // Heard on the way down, before the slider itself reacts to the press. Otherwise its first
  // change could still be counted to the step before.
  _bodyHeightSlider->RegisterCallback<Engine::PointerDownEvent>([this](auto&) { _isHeld = false; },
                                                                Engine::TrickleDown::TrickleDown).Keep();
}

void UIBodyModifiers::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_wardrobe) return;
  WhileDisplayed(_wardrobe->Editor.Changed.Add([this] { SelectCurrent(); }));
  // Catches up with what changed while the view was not displayed and not listening.
  SelectCurrent();
}

void UIBodyModifiers::SelectCurrent() {
  const auto* size = _wardrobe->Editor.Current().BodySize();
  const auto found = std::ranges::find(Sizes, size ? std::string_view(size->DescriptorId) : Constants::DefaultBodySizeId);
  // Without notifying, or the slider would send the height back to the editor as a new change. A
  // size that is not in the list leaves the slider where it is.
  if (found != Sizes.end()) _bodyHeightSlider->SetValueWithoutNotify(int(found - Sizes.begin()));
}

// The user, as they would be at that end.
void UIBodyModifiers::Draw(UIImage& image, size_t size) const {
  const auto& worn = _wardrobe->Editor.Current();
  const ClothingEntity piece{.DescriptorId = std::string(Sizes.at(size)), .ColorId = ColorId::NotChosen};
  // If the size cannot be put on, the outfit is drawn as it is worn.
  image.Load(std::make_shared<CharacterPictureProvider>(
      CharacterPicture{.Outfit = {TryEquipItem(worn, piece).value_or(worn).WithPet(nullptr)},
                       .Options = CharacterImageOptions::Figure(),
                       .Animation = "idle"}));
}

}  // namespace Vaziza::UI
