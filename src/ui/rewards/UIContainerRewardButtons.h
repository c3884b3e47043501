#pragma once
#include "ui/UIView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

class UIButton;

// What can be done with a container that was won: open it, hatch it, keep it for later.
class UIContainerRewardButtons : public UIView {
  VIEW(UIContainerRewardButtons)

 public:
  std::function<void()> OnSkip;
  std::function<void(const ContainerOpeningInfo&)> OnContainerOpened;
  std::function<bool()> IsReady = [] { return true; };
  // Makes what shows the rewards of a container, and says in the end what the user has. None: they come out of boxes.
  using Finished = std::function<void(const Rewards&)>;
  std::function<Ref<UIView>(const GameItems& rewards, Finished finished)> MakeReveal;

  void BindItem(Ref<const GameItem> item);  // none: hides all of it
  void Use();                               // whatever the container is for
  // Pets get their names in a flow of their own; whoever hears of the end has to know whether it was theirs.
  void SetIsLatestFlow(bool isLatest) { _isLatestFlow = isLatest; }

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void OpenContainer();
  Task<> OpenAsync();
  void Hatch();
  void OnPetNamed(const Ref<const GameItem>& pet);

  BIND(UIButton, _openContainerButton);
  BIND(UIButton, _laterButton);
  BIND(UIButton, _hatchButton);
  Ref<const GameItem> _item;
  bool _isLatestFlow = true;
  Connection _petRenamed, _petRenameSkipped;
};

}  // namespace Vaziza::UI
