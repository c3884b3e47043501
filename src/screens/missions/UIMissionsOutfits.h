#pragma once
#include "core/Newest.h"
#include "events/missions/Campaign.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UILabel;

// An outfit, level by level, and how much of it the user has.
class UIMissionsOutfitCell : public UIView {
  VIEW(UIMissionsOutfitCell)

 public:
  static Ref<UIMissionsOutfitCell> Instantiate(const CampaignRewards& track);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _name);
  BIND(VisualElement, _progressBar);
  BIND(UILabel, _progress);
  BIND(VisualElement, _completedIndicator);
  BIND(VisualElement, _itemsContainer);
};

// All outfits that a mission has.
class UIMissionsOutfits : public UINavigationView {
  VIEW(UIMissionsOutfits)

 public:
  static Ref<UIMissionsOutfits> Instantiate(std::string campaignId);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();

  BIND(VisualElement, _cells);
  BIND(VisualElement, _failed);
  std::string _campaignId;
  Newest _loading;
};

}  // namespace Vaziza::UI
