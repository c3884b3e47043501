/*
 * Declares the page that makes or edits a look post and the panel for its caption. The page owns
 * the look, the cover and the current step; the panel owns the words and the switch for the
 * profile. They meet through the panel's callbacks, which the page sets in Bind, and through
 * getters the page reads when it previews or submits. Instantiate creates the page and sets it up
 * from a Configuration, which also decides whether it is a new post, an edit or an outfit of the
 * day.
 */
#pragma once
#include "avatar/Look.h"
#include "core/Newest.h"
#include "items/SubmitOotdSource.h"
#include "net/Changes.h"
#include "screens/feed/create/MediaAsset.h"
#include "screens/feed/posts/PostWords.h"
#include "screens/people/UIStage.h"
#include "social/feed/FeedRecords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class EmoteItem;
class ProfileBackgroundItem;
class UserPost;
struct OutfitOfTheDayInfo;
}

namespace Vaziza::Engine {
struct Picture;
class Slider;
}

namespace Vaziza::UI {

class UIBottomDrawer;
class UICollectionCells;
class UICreateLookPostCaption;
class UIExpandableText;
class UILookStage;
class UIScrollView;
class UISwitchToggle;

// Shows what the user's avatar wears: doing something, somewhere, with a picture of it for the lists, and a few words.
class UICreateLookPost : public UINavigationView {
  VIEW(UICreateLookPost)

 public:
  struct Configuration {
    Ref<const Vaziza::Outfit> Outfit{};  // none: what the user wears
    // Used only if the look brings no pose of its own.
    fbs::geometry::IsoDirection Direction = fbs::geometry::IsoDirection::FrontRight;
    // With a post the page edits: its look goes before Outfit, and submitting updates it instead
    // of creating another.
    Ref<UserPost> EditedPost{};
    Ref<const OutfitOfTheDayInfo> Ootd{};  // this is for that
    SubmitOotdSource OotdSource = SubmitOotdSource::FeedPostShared;
  };
  static Ref<UICreateLookPost> Instantiate(Configuration configuration);

  // Called whenever a drawer or step changes, also with the same value as before, so a listener
  // must bear repeats.
  std::function<void(bool isDrilledIn)> OnDrilledIn;  // something else than its first step is there
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  // The usual way is Avatar, Caption, Preview. Cover is entered by choice, and in passing while
  // Next captures a cover.
  enum class State { Avatar, Caption, Preview, Cover };
  enum class Drawer { None, Emotes, Backgrounds };

  void SetUp(Configuration configuration);
  void Go(State state);
  void GoBack();
  void OpenDrawer(Drawer drawer);
  void LetDragDrawer();
  void OpenCloset();
  void FillEmotes();
  void LoadOotdEmotes();
  bool NeedsSubscription() const;
  void FillBackgrounds();
  void ShowLook();  // with another cover, as that is of what was there before
  // Null if the page is disposed or has left its panel, so callers check the picture.
  Task<Ref<const Engine::Picture>> Capture(const Engine::VisualElement& area);
  // Leaves the page on the cover step; the caller moves on.
  Task<> CaptureCover();
  void Download();
  void SharePicture();
  void ShowPreview();
  void Next();
  Task<> SubmitOotd();
  void Submit();
  Task<> SubmitAsync();

  BIND(UILookStage, _stage);
  BIND(Engine::VisualElement, _stageOverlay);
  BIND(Engine::VisualElement, _backButton);
  BIND(Engine::VisualElement, _backIcon);
  BIND(UILabel, _titleLabel);
  BIND(UIButton, _nextButton);
  BIND(UILabel, _nextButtonLabel);
  BIND(UIButton, _postButton);
  BIND(UILabel, _postButtonLabel);
  BIND(Engine::VisualElement, _toolsContainer);
  BIND(Engine::VisualElement, _emoteButton);
  BIND(Engine::VisualElement, _backgroundButton);
  BIND(Engine::VisualElement, _outfitButton);
  BIND(Engine::VisualElement, _rotateButton);
  BIND(Engine::VisualElement, _downloadButton);
  BIND(Engine::VisualElement, _shareButton);
  BIND(UIBottomDrawer, _drawer);
  BIND(UILabel, _drawerTitle);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _emotes);
  BIND(UICollectionCells, _backgrounds);
  BIND(UICreateLookPostCaption, _captionPanel);
  BIND(Engine::VisualElement, _coverPanel);
  BIND(Engine::VisualElement, _coverFrame);
  BIND(Engine::Slider, _poseSlider);
  BIND(Engine::VisualElement, _coverDownloadButton);
  BIND(Engine::VisualElement, _coverShareButton);
  BIND(Engine::VisualElement, _preview);
  BIND(UIUserThumbnail, _previewUserThumbnail);
  BIND(UILabel, _previewUserLabel);
  BIND(UIExpandableText, _previewCaptionText);
  BIND(UIButton, _editCoverButton);
  // Not constant: OpenCloset puts the chosen outfit here, which also ends following what the user
  // wears.
  Configuration _configuration;
  Look _look;
  State _state = State::Avatar, _afterCover = State::Caption;
  // Cells refer to this and to _backgroundItems by index, so vector and cells must be filled
  // together and in the same order.
  std::vector<Ref<EmoteItem>> _emoteItems;
  std::vector<Ref<ProfileBackgroundItem>> _backgroundItems;
  Ref<ProfileBackgroundItem> _chosenBackground;  // none: what was there
  Ref<UIMediaPickerAsset> _cover;  // none: that of the edited post is still right
  std::vector<UploadLink> _sentCover;  // when nobody answered whether the post was made
  // _hasCover tells whether the cover, new or from the edited post, still matches the look and
  // zoom. ShowLook clears it and CaptureCover sets it.
  bool _hasCover = false, _isOotdSubmitted = false;
  float _moment = 0;  // of the movement, on the cover
  StagePlacement _nearness;  // there, too
  Changes _changes;
};

// The words, and where else the post shows.
class UICreateLookPostCaption : public UIView {
  VIEW(UICreateLookPostCaption)

 public:
  std::function<void()> OnChange, OnEditCover, OnPreview;
  void ForgetCallbacks() override;

  void SetCaption(const std::string& caption);
  void KeepDraft();
  void ForgetDraft();
  std::string Caption() const;
  bool Fits() const { return _words.Fits(); }
  void SetCover(const std::string& address, bool isOnDevice);
  bool HidesFromProfilePosts() const;
  // Sets the switch without a change event, as it is meant for the initial state.
  void SetHidesFromProfilePosts(bool hides);

 protected:
  void Bind() override;
  void OnDispose() override { _words.Dispose(); }

 private:
  void Append(char sign);
  void SuggestHashtags();
  void HideHashtags();

  BIND(UIImage, _coverImage);
  BIND(UILabel, _editCoverLabel);
  BIND(UITextField, _captionField);
  BIND(UITextFieldCounter, _captionCounter);
  BIND(UILabel, _hashtagLabel);
  BIND(UILabel, _mentionLabel);
  BIND(UIScrollView, _hashtags);
  BIND(Engine::VisualElement, _suggestions);
  BIND(Engine::VisualElement, _hideFromPostsInfoButton);
  BIND(UISwitchToggle, _hideFromPostsSwitch);
  PostWords _words;
  // Lets only the latest hashtag search fill the suggestions.
  Newest _search;
};

}  // namespace Vaziza::UI
