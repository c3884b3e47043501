#pragma once
#include "core/Newest.h"
#include "events/missions/Campaign.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UIUserThumbnail;

// The user as they would be in the end.
class UIMissionsTrackCell : public UIView {
  VIEW(UIMissionsTrackCell)

 public:
  static Ref<UIMissionsTrackCell> Instantiate(Ref<const CampaignRewards> track);
  const Ref<const CampaignRewards>& Track() const { return _track; }

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UIUserThumbnail, _figure);
  Ref<const CampaignRewards> _track;
  Newest _dressing;
};

// One chooses whom one wants to become: oneself, several times. At first nobody knows as whom.
class UIMissionsSelect : public UINavigationView, public IPanelConfigurator {
  VIEW(UIMissionsSelect)

 public:
  static Ref<UIMissionsSelect> Instantiate(Ref<const CampaignSelection> offer, bool isClosingDisabled);
  std::string_view PanelClass() const override { return "panel-controller-missions"; }

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  enum class Step { Reveal, Select, Confirm };
  void Go(Step step);
  void Choose(Ref<const CampaignRewards> track);
  void Activate();

  BIND(VisualElement, _pictures);  // of the tracks, in their order
  BIND(VisualElement, _tracks);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _outfitsButton);
  BIND(UILabel, _description);
  BIND(VisualElement, _levels);
  BIND(UIButton, _revealButton);
  BIND(UIButton, _selectButton);
  BIND(UIButton, _backButton);
  BIND(UIButton, _confirmButton);
  Ref<const CampaignSelection> _offer;
  Ref<const CampaignRewards> _chosen;  // none yet
};

}  // namespace Vaziza::UI
