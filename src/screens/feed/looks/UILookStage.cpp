/*
 * Puts an avatar in a look's outfit and pose, with its pet, before its background. Show hands the
 * look to the avatar and the background. Rest works out from the layout of _who where the figure
 * stands and how large it is, applies the nearness and passes the result to Place. Changes of
 * geometry, style or nearness lead back to Rest.
 */
#include "screens/feed/looks/UILookStage.h"

#include "items/ProfileBackground.h"
#include "l10n/RightToLeft.h"
#include "screens/feed/create/LookBackgrounds.h"
#include "screens/people/UILiveAvatar.h"
#include "social/User.h"

namespace Vaziza::UI {

VIEW_CLASS(UILookStage, UIStage)

void UILookStage::Bind() {
  UIStage::Bind();
  _who->RegisterCallback<Engine::GeometryChangedEvent>([this](auto&) { Rest(0.25f); }).Keep();
  _who->RegisterCallback<Engine::CustomStyleResolvedEvent>([this](auto&) { Rest(0.25f); }).Keep();
}

// As large as sheets want it, unless that is too high for the screen.
void UILookStage::Rest(float seconds) {
  constexpr float figureHeight = 580, topHeight = 60, pixels = 371, ground = 33;  // pets stand nearer
  const Rect place = _who->Layout();
  const float room = place.Max().y - topHeight;
  // With _who 371 high and ending at 640, room is 580 and the limit is 1: a --scale of 1.2 still
  // gives a scale of 1, and the ground lies at 640 - 33 = 607.
  const float scale = std::min(_who->GetCustomProperty<float>("--scale"), room / figureHeight) * place.height / pixels;
  // Put this way round, the test stops a NaN as well as zero, before either can reach _whole.
  if (!(scale > 0) || _size == Vector2()) return;
  _whole = {{place.Center().x, place.Max().y - ground * scale}, scale};
  Place(Nearness().On(_whole).Within(_whole, _size), seconds);
}

void UILookStage::PlaceTile(const StagePlacement& whole) {
  constexpr float drawnFor = 1.73f;
  UIStage::PlaceTile(whole);
  _tile->Style().SetScale(Engine::Scale(Vector2{whole.Scale, whole.Scale} / drawnFor));
}

void UILookStage::SetNearness(const StagePlacement& nearness) {
  if (nearness == Nearness()) return;
  _nearer = nearness;
  _isZoomed = nearness != StagePlacement();
  Rest(0.25f);
}

void UILookStage::Show(const Look& look) {
  // Outfits are compared by value, so another look with equal clothes keeps the model.
  if (!_model || *_model->Outfit != look.Outfit) {
    _model = std::make_shared<User>("", "");
    _model->Outfit = std::make_shared<Outfit>(look.Outfit);
    _avatar->Show(_model);
  }
  _avatar->ShowPet(look.Pet, Localization::RightToLeft::IsEnabled());  // where there are no buttons
  EnableInClassList("look-stage--pet", look.Pet != nullptr);
  _avatar->Play(
      look.Pose.value_or(Pose{.AnimationId = "idle", .FaceDirection = fbs::geometry::IsoDirection::FrontLeft}));

  const auto& background = look.ProfileBackground ? look.ProfileBackground : DefaultLookBackgrounds::Default();
  if (std::exchange(_shownBackground, background->Id) == background->Id) return;
  const auto color = ProfileBackground::FindColor(background->Id);
  EnableInClassList("look-stage--nowhere", color && color->a == 0);
  ShowBackground(background);
}

void UILookStage::Hold(std::optional<float> moment) { _avatar->Hold(moment); }
float UILookStage::Moment() const { return _avatar->Moment(); }

void UILookStage::Clear() {
  _avatar->Show(nullptr);
  _avatar->ShowPet(nullptr);
  _background->Unload();
  _model = nullptr;
  // The background has been unloaded, so the next Show must not take its id for one still there.
  _shownBackground.clear();
}

}  // namespace Vaziza::UI
