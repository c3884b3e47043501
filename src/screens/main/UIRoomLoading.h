#pragma once
#include "rooms/LoadingInfo.h"
#include "ui/UIView.h"

namespace Vaziza::Signals {
struct WorldDownloadProgress;
}

namespace Vaziza::UI {

class UIProgressBar;
class UITypingIndicator;

// On the way into a room: what it looks like, as far as that is known, and the way back.
class UIRoomLoading : public UIView {
  VIEW(UIRoomLoading)

 public:
  static Ref<UIRoomLoading> Instantiate(const std::optional<LoadingInfo>& info);
  std::function<void()> OnCancel;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override { _listening.Close(); }

 private:
  void ShowProgress(const Signals::WorldDownloadProgress& progress);

  BIND(UIImage, _background);
  BIND(Engine::VisualElement, _cancelButton);
  BIND(UIUserThumbnail, _person);
  BIND(Engine::VisualElement, _place);
  BIND(UIImage, _thumbnail);
  BIND(UILabel, _name);
  BIND(UILabel, _createdBy);
  BIND(UITypingIndicator, _loadingIndicator);
  BIND(UILabel, _betaWarning);
  BIND(Engine::VisualElement, _downloadInfo);
  BIND(UIProgressBar, _progressBar);
  BIND(UILabel, _downloadProgress);
  Connection _listening;
};

}  // namespace Vaziza::UI
