#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UIUserThumbnail;
class UIWallet;

// Tells how it stands with a streak: two on one tile, which is lit as long as both come. Lost ones can be brought back.
class UIStreakPopup : public UIView {
  VIEW(UIStreakPopup)

 public:
  using StreakStatus = fbs::streak::StreakStatus;
  // The status may be newer than what the conversation knows.
  static void Open(const Ref<Inbox::Conversation>& conversation, std::optional<StreakStatus> status = {});
  static Ref<UIStreakPopup> Instantiate(const Ref<Inbox::Conversation>& conversation,
                                        std::optional<StreakStatus> status = {});

 protected:
  void Bind() override;

 private:
  void Update();
  void FitStage();

  BIND(VisualElement, _stage);
  BIND(UIUserThumbnail, _thumbnailOther);
  BIND(UIUserThumbnail, _thumbnailLocal);
  BIND(UILabel, _title);
  BIND(UILabel, _duration);
  BIND(UILabel, _description);
  BIND(UILabel, _warning);
  BIND(UIWallet, _wallet);
  BIND(UIButton, _gotItButton);
  BIND(UIButton, _restoreButton);
  BIND(UILabel, _restoreLabel);
  BIND(UIButton, _cancelButton);
  Ref<Inbox::Conversation> _conversation;
  std::optional<StreakStatus> _overrideStatus;
};

}  // namespace Vaziza::UI
