/*
 * Shows an outfit on a live avatar and frames it. Show splits the outfit: the clothing goes to a
 * model user, the pet to the avatar by itself, and the place of the face is looked up
 * asynchronously. Whatever affects the framing is stored first, and then Rest works out the
 * placement from those fields. While the user has zoomed, just SetNear moves the camera back.
 */
#include "screens/closet/UIClosetStage.h"

#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "avatar/Pet.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "l10n/RightToLeft.h"
#include "screens/people/UILiveAvatar.h"
#include "social/User.h"
#include "ui/images/ItemImageProviders.h"

namespace Vaziza::UI {

VIEW_CLASS(UIClosetStage, UIStage)

void UIClosetStage::Bind() {
  UIStage::Bind();
  LetZoom();
}

void UIClosetStage::Rest(float seconds) {
  _isZoomed = false;
  // Without a size there is nothing to place in, but the zoom is forgotten all the same.
  if (_size == Vector2()) return;
  constexpr float air = 40;  // heads are clear of the buttons, which meet in the middle of a narrow window
  const float top = Screen::SafeArea().Top + air;
  _whole = StagePlacement::WholeFigure(_size, top);
  if (_hasPet && !_isPetAlone) _whole = _whole.BesidePet(_size.x, Localization::RightToLeft::IsEnabled());
  Place(_isNear ? _whole.Near(top, _face).Within(_whole, _size) : _whole, seconds);
}

void UIClosetStage::SetNear(bool isNear) {
  // The exchange returns the old value, so asking twice for the same view moves nothing, unless
  // the user has zoomed in between.
  if (std::exchange(_isNear, isNear) != isNear || _isZoomed) Rest(0.5f);
}

void UIClosetStage::FindFace(const Outfit& outfit) {
  _findingFace.Run([this, outfit](Newest::Turn turn) -> Task<> {
    // The skeleton's scale is units per pixel, so a scale of 0.01 gives 100 pixels per unit.
    const float pixelsPerUnit = 1 / Module::Get<ICharacterManager>().HumanoidSkeleton()->Scale();
    const auto face = co_await LoadFaceOffset(outfit) * pixelsPerUnit;
    // Another outfit may have been shown during the wait. The turn is tested first, so that an
    // outdated result never overwrites the face.
    if (!turn.IsNewest() || std::exchange(_face, face) == face) co_return;
    if (_isNear && !_isZoomed) Rest(0.5f);
  });
}

void UIClosetStage::Show(const Outfit& outfit) {
  FindFace(outfit);
  const auto clothing = [&] { return std::make_shared<const Outfit>(outfit.WithPet(nullptr)); };
  // The first outfit has nothing to differ from, so it comes without the turn and the sound.
  if (!_model) {
    _model = std::make_shared<User>("", "");
    _model->Outfit = clothing();
    _avatar->Show(_model);
  } else if (outfit.Clothing() != _model->Outfit->Clothing()) {
    _model->UpdateOutfit(clothing());
    _avatar->PlayOnce("dress-up-turn");  // they look at what is new
    PlayOnceDressed();
  }
  _avatar->ShowPet(outfit.Pet(), Localization::RightToLeft::IsEnabled());
  const bool hasPet = outfit.Pet() != nullptr;
  if (std::exchange(_hasPet, hasPet) != hasPet && !_isZoomed) Rest(0.4f);
}

// Whoever taps quickly hears the last piece alone.
void UIClosetStage::PlayOnceDressed() {
  _dressing = Schedule([this] {
    if (_avatar->IsDressing()) return;
    PlaySound("shop/Dress");
    _dressing.Close();
  }, {.delay = 0.1, .every = 0.05});
}

void UIClosetStage::ShowPetAlone(const Ref<const PetEntity>& pet) {
  _isPetAlone = pet != nullptr;
  _avatar->SetDisplay(!pet);
  _pet->SetDisplay(pet != nullptr);
  if (!_isZoomed) Rest(0.4f);
  if (pet) _pet->Load(std::make_shared<PetImageProvider>(pet, ItemImageOptions{.quality = ImageQuality::Ultra}));
  else _pet->Unload();
}

void UIClosetStage::Look(IsoDirection direction) { _avatar->Play({.AnimationId = "idle", .FaceDirection = direction}); }

}  // namespace Vaziza::UI
