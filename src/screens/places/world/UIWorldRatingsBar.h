#pragma once
#include "rooms/directory/WorldProfile.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// Whether the user has seen enough of the world to say how it is.
bool CanReview(const WorldProfile& world);

// What people think of a world, and the thumbs with which the user says the same.
class UIWorldRatingsBar : public UIView {
  VIEW(UIWorldRatingsBar)

 public:
  void BindWorld(Ref<const WorldProfile> world);

 protected:
  void Bind() override;

 private:
  void Rate(LikeStatus status);
  void AskToVisit();
  Task<> Like();

  BIND(UILabel, _likes);
  BIND(UILabel, _ratings);
  BIND(Engine::VisualElement, _like);
  BIND(Engine::VisualElement, _dislike);
  Ref<const WorldProfile> _world;
};

}  // namespace Vaziza::UI
