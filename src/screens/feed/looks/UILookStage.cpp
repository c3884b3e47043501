#include "screens/feed/looks/UILookStage.h"

#include "device/Screen.h"
#include "items/ProfileBackground.h"
#include "l10n/RightToLeft.h"
#include "screens/feed/create/LookBackgrounds.h"
#include "screens/people/UILiveAvatar.h"
#include "social/User.h"

namespace Vaziza::UI {

VIEW_CLASS(UILookStage, UIView)

void UILookStage::Bind() {
  _background->SetScaling(Engine::ScaleMode::ScaleAndCrop);
  _avatar->Frame({.Height = 371, .Ground = 33});  // pets stand nearer
  _who->RegisterCallback<Engine::GeometryChangedEvent>([this](auto&) { Fit(); }).Keep();
  _who->RegisterCallback<Engine::CustomStyleResolvedEvent>([this](auto&) { Fit(); }).Keep();
}

// As large as sheets want it, unless that is too high for the screen.
void UILookStage::Fit() {
  constexpr float figureHeight = 580, topHeight = 60;
  const Rect place = _who->Layout();
  if (std::isnan(place.height)) return;
  const float room = std::max(place.y + place.height - topHeight, 0.0f);
  const float scale = std::min(_who->GetCustomProperty<float>("--scale"), room / figureHeight);
  _who->Style().SetScale(Engine::Scale(Vector2{scale, scale}));
}

void UILookStage::Show(const Look& look) {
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
  if (color) {
    _background->Unload();
    _background->Style().SetBackgroundColor(*color);
  } else {
    _background->Load(background->GetImageUrl(Screen::DisplayResolutionTier()),
                      {.resizeMode = ImageResizeMode::ScaleToFill});
  }
}

void UILookStage::Hold(std::optional<float> moment) { _avatar->Hold(moment); }
float UILookStage::Moment() const { return _avatar->Moment(); }

void UILookStage::Clear() {
  _avatar->Show(nullptr);
  _avatar->ShowPet(nullptr);
  _background->Unload();
  _model = nullptr;
  _shownBackground.clear();
}

}  // namespace Vaziza::UI
