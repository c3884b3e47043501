#pragma once
#include "social/inbox/MessageMedia.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class RadialProgress;
class UIImage;
class UILabel;

// One photo, film or GIF of a message. Films are played in their place, or larger after a tap beside the button.
class UIMediaCellGridCell : public UIView {
  VIEW(UIMediaCellGridCell)

 public:
  void Show(const Inbox::MessageMedia& media, bool isAlone, bool isUploading);
  double VideoTimestamp() const;  // of a film that has begun, else 0
  std::function<void(double time)> InterruptVideo();  // lets it go on from there; none if it does not play

  std::function<void(bool isLong)> OnPress;
  std::function<void(Vector2Int size)> OnLoaded;  // in pixels
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayEnd() override;

 private:
  bool IsVideo() const { return _type == Inbox::MessageMediaType::Video; }
  void PlayOrPause();
  void UpdateVideoControls();
  void FollowUpload(Ref<const Inbox::PendingMediaUploadTask> task);

  BIND(UIImage, _image);
  BIND(UIImage, _thumbnailImage);
  BIND(VisualElement, _videoControls);
  BIND(VisualElement, _videoPlayContainer);
  BIND(VisualElement, _videoPlay);
  BIND(UILabel, _videoDurationLabel);
  BIND(VisualElement, _videoMute);
  BIND(VisualElement, _gifPlay);
  BIND(RadialProgress, _progress);
  Inbox::MessageMediaType _type{};
  std::string _mediaId;
  Connection _uploading;
};

}  // namespace Vaziza::UI
