/*
 * Leads the user through making or editing a look post: an avatar with emote, background and
 * outfit, then a cover, a caption and a preview. SetUp builds _look, presses change it and pass it
 * through ShowLook, which voids the cover, and Go switches the page between its steps. Next
 * captures a new cover when the old one no longer fits, and Submit uploads it and creates or
 * updates the post. Several steps wait in coroutines, so they check IsDisposed before touching the
 * page again. The caption panel reports to the page through callbacks and suggests hashtags as
 * they are typed.
 */
#include "screens/feed/create/UICreateLookPost.h"

#include <fmt/ranges.h>

#include <ranges>

#include "analytics/IAnalyticsManager.h"
#include "analytics/OutfitEvents.h"
#include "analytics/ShareEvents.h"
#include "avatar/EmoteItem.h"
#include "avatar/IsoDirections.h"
#include "commands/Items.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/signals/UserSignals.h"
#include "engine/graphics/Picture.h"
#include "engine/ui/Slider.h"
#include "items/IInventoryManager.h"
#include "items/OutfitManager.h"
#include "items/OutfitOfTheDayManager.h"
#include "items/OwnedItems.h"
#include "items/ProfileBackground.h"
#include "l10n/strings/screens/feed/create.h"
#include "net/NetworkExceptions.h"
#include "rooms/CurrentRoom.h"
#include "screens/chat/UIEmoteCell.h"
#include "screens/closet/UICloset.h"
#include "screens/feed/create/LookBackgrounds.h"
#include "screens/feed/looks/UILookStage.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/main/ShareSheet.h"
#include "screens/profile/UICharacterPicker.h"
#include "screens/room/ScreenCapture.h"
#include "screens/room/UIRoomCamera.h"
#include "shop/IPremiumManager.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/fields/UITextFieldCounter.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/texts/UIExpandableText.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreateLookPost, UINavigationView)
VIEW_CLASS(UICreateLookPostCaption, UIView)

namespace {

// The part of a picture that lies in an area of the panel, with rows from the bottom up as well.
Ref<const Engine::Picture> Crop(const Engine::Picture& picture, Rect area, float panelWidth) {
  // Panel units become pixels by the ratio of the widths, and the same scale serves the height.
  // With a picture of 1000 x 2000, a panel 500 wide and an area at (50, 100) of 200 x 300, the
  // scale is 2, left is 100, top 200 and the part 400 x 600.
  const float scale = float(picture.width) / panelWidth;
  auto part = std::make_shared<Engine::Picture>();
  // The clamps keep the part inside the picture and at least one pixel large, even when the area
  // reaches over an edge.
  const int left = std::clamp(int(area.x * scale), 0, picture.width - 1);
  const int top = std::clamp(int(area.y * scale), 0, picture.height - 1);
  part->width = std::clamp(int(area.width * scale), 1, picture.width - left);
  part->height = std::clamp(int(area.height * scale), 1, picture.height - top);
  // The area counts from the top but the rows from the bottom, so the range is flipped: in the
  // example above, rows 1200 to 1799 of 2000 are copied, and their order stays as it was.
  for (int y = picture.height - top - part->height; y < picture.height - top; ++y) {
    const auto row = picture.pixels.begin() + std::ptrdiff_t(y) * picture.width + left;
    part->pixels.insert(part->pixels.end(), row, row + part->width);
  }
  return part;
}

// True when at least one piece of clothing isn't in the inventory. Without an inventory manager it
// is false, so SubmitAsync then doesn't mark the post as one of the outfit of the day.
bool WearsBorrowed(const Outfit& outfit) {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  return inventory &&
         std::ranges::any_of(outfit.Clothing(), [&](auto& piece) { return !inventory->HasItem(piece.Key()); });
}

}  // namespace

Ref<UICreateLookPost> UICreateLookPost::Instantiate(Configuration configuration) {
  auto page = UIView::Instantiate<UICreateLookPost>();
  page->SetUp(std::move(configuration));
  return page;
}

void UICreateLookPost::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _stage->LetZoom();
  BindPress(*_backButton, [this] { GoBack(); });
  BindPress(*_nextButton, [this] { Next(); });
  BindPress(*_postButton, [this] { Submit(); });
  BindPress(*_emoteButton, [this] { OpenDrawer(Drawer::Emotes); });
  BindPress(*_backgroundButton, [this] { OpenDrawer(Drawer::Backgrounds); });
  BindPress(*_outfitButton, [this] { OpenCloset(); });
  BindPress(*_rotateButton, [this] {
    using enum fbs::geometry::IsoDirection;
    auto& direction = _look.Pose->FaceDirection;
    // Any direction other than FrontRight turns to FrontRight, so from the second press on it
    // swaps between the two front views.
    direction = direction == FrontRight ? FrontLeft : FrontRight;
    ShowLook();
  });
  BindPress(*_stageOverlay, [this] { OpenDrawer(Drawer::None); }, {.effect = PressEffect::NONE});
  _drawer->OnCollapse.Add([this] { OpenDrawer(Drawer::None); }).Keep();  // somebody has dragged it down
  // The back command takes the same way as the back button, so it also closes the drawer or goes
  // one step back before it leaves the page. OnDispose takes the callback off again.
  RegisterBackCallback([this] {
    GoBack();
    return true;
  });
  _captionPanel->OnChange = [this] { _postButton->SetEnabled(_captionPanel->Fits()); };
  _captionPanel->OnEditCover = [this] { Go(State::Cover); };
  _captionPanel->OnPreview = [this] { Go(State::Preview); };
  BindPress(*_editCoverButton, [this] { Go(State::Cover); });
  for (auto* button : {_downloadButton.Get().get(), _coverDownloadButton.Get().get()}) {
    BindPress(*button, [this] { Download(); });
  }
  for (auto* button : {_shareButton.Get().get(), _coverShareButton.Get().get()}) {
    BindPress(*button, [this] { SharePicture(); });
  }
  _poseSlider->SetHighValue(1);
  // The slider's value goes to the stage unchanged, so both count the movement on the same scale,
  // with 1 at its end.
  _poseSlider->RegisterCallback<Engine::FloatChangeEvent>([this](auto& change) { _stage->Hold(change.newValue); })
      .Keep();
  // Cells are looked up by index in _emoteItems, so FillEmotes has to fill that vector before it
  // adds cells; at() throws for an index beyond it.
  _emotes->SetProvider(std::make_shared<UICollectionDelegateProvider>([this](int index) -> Ref<UIView> {
    const auto& emote = _emoteItems.at(size_t(index));
    auto cell = UIEmoteCell::Instantiate(*emote);
    BindPress(*cell, [this, index, id = emote->DescriptorId()] {
      _emotes->Select(index);
      _look.Pose->AnimationId = id;
      ShowLook();
    });
    return cell;
  }));
  _backgrounds->SetProvider(std::make_shared<UICollectionDelegateProvider>([this](int index) -> Ref<UIView> {
    const auto& background = _backgroundItems.at(size_t(index));
    auto cell = UIView::Instantiate<UIBackgroundCell>();
    cell->BindBackground(*background);
    BindPress(*cell, [this, index, background] {
      _backgrounds->Select(index);
      // The item is kept beside the look's own descriptor because NeedsSubscription asks the item
      // whether it is locked.
      _chosenBackground = background;
      _look.ProfileBackground = background->Descriptor();
      ShowLook();
    });
    return cell;
  }));
}

void UICreateLookPost::SetUp(Configuration configuration) {
  _configuration = std::move(configuration);
  const auto& post = _configuration.EditedPost;
  // An outfit given in the configuration goes before the one the local user wears. The look of an
  // edited post goes before both.
  const auto worn = _configuration.Outfit ? _configuration.Outfit : User::Local() ? User::Local()->Outfit : nullptr;
  if (post && post->Look) _look = *post->Look;
  else if (worn) _look.Outfit = *worn;
  // From here on Pose and ProfileBackground are set. The rest of the page dereferences them
  // without a check, so nothing may empty them later.
  if (!_look.Pose) _look.Pose = Pose{.AnimationId = "idle", .FaceDirection = _configuration.Direction};
  if (!_look.ProfileBackground) _look.ProfileBackground = DefaultLookBackgrounds::Default();
  _outfitButton->SetDisplay(!post && !_configuration.Ootd);
  _postButtonLabel->SetText(post ? Strings::done : Strings::post);
  if (post) {
    const auto media = As<MediaPost>(post);
    _captionPanel->SetCaption(post->Caption);
    _captionPanel->SetHidesFromProfilePosts(post->IsHiddenFromProfile());
    if (media) _captionPanel->SetCover(media->GetThumbnailUrl(), false);
  } else if (_configuration.Ootd) {
    _captionPanel->SetCaption(Strings::ootd_post_text.Format("#" + _configuration.Ootd->Hashtag));
  } else {
    // Only a new, ordinary post keeps a draft. An edited post starts with its own caption and an
    // outfit of the day with the hashtag text.
    _captionPanel->KeepDraft();
  }
  if (_configuration.Ootd) LoadOotdEmotes();
  ShowLook();
  // This has to follow ShowLook, which sets it to false. An edited post begins with a valid cover,
  // so Next captures another one only after the look or the zoom has changed.
  _hasCover = post != nullptr;
  Go(State::Avatar);
}

void UICreateLookPost::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  LetDragDrawer();
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& update) {
    // The page follows what the user wears only while the look came from there. OpenCloset stores
    // its choice in _configuration.Outfit, so from then on a change of clothes elsewhere no longer
    // replaces it.
    const bool isTheirs = !_configuration.Outfit && !_configuration.EditedPost;
    if (!update.User->IsLocal() || !update.OutfitChanged() || !isTheirs) return;
    _look.Outfit = *update.User->Outfit;
    ShowLook();
  });
}

void UICreateLookPost::OnDispose() {
  UINavigationView::OnDispose();
  UnregisterBackCallback();
}

// --- Steps

void UICreateLookPost::Go(State state) {
  // Cover leaves this untouched, so that the step after it is known: from Preview to Cover and on
  // leads back to Preview, while from Avatar it leads to Caption, even though CaptureCover goes
  // through Cover in between.
  if (state != State::Cover) _afterCover = state == State::Preview ? State::Preview : State::Caption;
  _state = state;
  // OpenDrawer reads _state to choose the tools, the next button and the back icon, so the new
  // state must be set before.
  OpenDrawer(Drawer::None);
  const bool isEdit = _configuration.EditedPost != nullptr;
  for (auto [each, name] : {std::pair(State::Avatar, "create-look--avatar"), {State::Caption, "create-look--caption"},
                            {State::Preview, "create-look--preview"}, {State::Cover, "create-look--cover"}}) {
    EnableInClassList(name, each == state);
  }
  const bool isMaking = state == State::Avatar || state == State::Cover;
  _stage->SetPicking(isMaking ? Engine::PickingMode::Position : Engine::PickingMode::Ignore);
  // The preview shows the stage in its default placement and the other steps in the one Next
  // stored. A zoom made on the cover step and left with the back button is therefore dropped.
  _stage->SetNearness(state == State::Preview ? StagePlacement() : _nearness);
  _toolsContainer->SetDisplay(state == State::Avatar);
  _captionPanel->SetDisplay(state == State::Caption);
  _coverPanel->SetDisplay(state == State::Cover);
  _nextButtonLabel->SetText(state == State::Cover ? Strings::done : Strings::next);
  _preview->SetDisplay(state == State::Preview);
  if (state == State::Preview) ShowPreview();
  _postButton->SetDisplay(state == State::Caption || state == State::Preview);
  const bool hasTitle = state != State::Avatar || _configuration.Ootd;
  _titleLabel->SetVisible(hasTitle);
  if (state == State::Cover) {
    _titleLabel->SetText(Strings::edit_cover);
  } else if (state == State::Preview) {
    _titleLabel->SetText(Strings::preview);
  } else if (state == State::Avatar && _configuration.Ootd) {
    _titleLabel->SetText(Strings::hashtag_name, _configuration.Ootd->Hashtag);
  } else {
    _titleLabel->SetText(isEdit ? Strings::edit_post : Strings::new_post);
  }
  if (state == State::Cover) {
    // The slider is set silently and the stage told directly, so the stage is held at _moment even
    // if the slider already stood there.
    _poseSlider->SetValueWithoutNotify(_moment);
    _stage->Hold(_moment);
  } else {
    _stage->Hold(std::nullopt);
  }
}

void UICreateLookPost::GoBack() {
  // Back undoes one layer at a time: an open drawer first, then the step, and from the first step
  // the page itself.
  if (_drawer->IsDisplayed()) return OpenDrawer(Drawer::None);
  switch (_state) {
    case State::Avatar: ClosePopupOrNavigateBack(*this); break;
    case State::Caption: return Go(State::Avatar);
    case State::Preview: return Go(State::Caption);
    case State::Cover: return Go(_afterCover);
  }
}

// The user may try on what only subscribers can post.
bool UICreateLookPost::NeedsSubscription() const {
  const auto* premium = Module::TryGet<IPremiumManager>();
  // While it isn't known whether the user subscribes, nothing is held back.
  if (!premium || !premium->IsKnown()) return false;
  const bool hasColors =
      std::ranges::any_of(_look.Outfit.Clothing(), [](auto& piece) { return piece.ColorId.IsPremium(); });
  // _chosenBackground is empty until a background is pressed here, so the one an edited post came
  // with doesn't count. Colors are checked on the whole outfit, wherever it came from.
  return (_chosenBackground && _chosenBackground->IsLocked()) ||
         (hasColors && !Module::Get<OutfitManager>().AllowPremiumColors());
}

void UICreateLookPost::Next() {
  if (_state == State::Avatar && NeedsSubscription()) return void(ScheduleCommand(RouteToPremiumOverview()));
  const auto nearness = _stage->Nearness();
  // The placement is stored before the capture starts, because CaptureCover calls Go, which puts
  // _nearness back on the stage; otherwise a fresh zoom would be lost. If it differs from the
  // stored one, the cover no longer matches.
  if (std::exchange(_nearness, nearness) != nearness) _hasCover = false;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // On the cover step a capture is always made, as the slider may have moved. From the avatar
    // step an existing cover is reused, so going back and forth without changes costs no capture.
    if (_state == State::Cover || !_hasCover) co_await CaptureCover();
    if (IsDisposed()) co_return;
    // This isn't awaited: the user moves on to the next step while the outfit is being sent. The
    // captured self keeps the page alive for the call.
    if (_configuration.Ootd && !_isOotdSubmitted) Async::Run([this, self = Share()] { return SubmitOotd(); });
    Go(_afterCover);
  });
}

// What fails is tried again on the next way forward.
Task<> UICreateLookPost::SubmitOotd() {
  return _changes.Once("outfit of the day", [this, self = Share()]() -> Task<> {
    co_await Module::Get<OutfitOfTheDayManager>().SubmitAsync(_look.Outfit, _configuration.OotdSource);
    // Reached only if the await didn't throw, so after a failure Next finds the flag still false.
    _isOotdSubmitted = true;
  });
}

void UICreateLookPost::ShowPreview() {
  const auto user = User::Local();
  // Without a local user the name and thumbnail stay as they are, and the caption is shown without
  // an admin's rendering.
  if (user) {
    _previewUserThumbnail->Load(user);
    SetNameWithBadgeText(*_previewUserLabel, user->ShownName(), NonOwnerNameBadgeOf(*user, false), true);
  }
  const auto caption = _captionPanel->Caption();
  _previewCaptionText->SetDisplay(!caption.empty());
  _previewCaptionText->SetSocialEmojiText(caption, {.isByAdmin = user && user->IsAdmin()});
}

// --- The look

void UICreateLookPost::OpenCloset() {
  auto keep = WhileThere(*this, [this](const Outfit& outfit) {
    // Coming back with the same outfit must not go through ShowLook, which would void a cover that
    // is still right.
    if (outfit == _look.Outfit) return;
    _configuration.Outfit = std::make_shared<const Outfit>(outfit);
    _look.Outfit = outfit;
    ShowLook();
  });
  ScheduleCommand(OpenFullscreen{.View = UICloset::Instantiate(ClosetMode::ForLook(_look.Outfit, keep)),
                                 .NavControllerStyle = PopupNavControllerStyle::None});
}

// Opens one of the two lists or, with None, closes the drawer and restores the controls of the
// current step. Go calls it on each change of step, so a drawer never stays open from one step to
// the next.
void UICreateLookPost::OpenDrawer(Drawer drawer) {
  const bool isOpen = drawer != Drawer::None;
  if (isOpen) _drawer->Expand(false);
  else _drawer->Collapse(false);
  _drawer->SetDisplay(isOpen);
  LetDragDrawer();
  _toolsContainer->SetDisplay(!isOpen && _state == State::Avatar);
  _stageOverlay->SetDisplay(isOpen);
  EnableInClassList("create-look--drawer", isOpen);
  _nextButton->SetDisplay(!isOpen && (_state == State::Avatar || _state == State::Cover));
  // Both an open drawer and a later step count as drilled in: the icon is then an arrow back
  // instead of a cross, matching what GoBack will do.
  const bool isDrilledIn = isOpen || _state != State::Avatar;
  _backIcon->EnableInClassList("icon-back", isDrilledIn);
  _backIcon->EnableInClassList("icon-close", !isDrilledIn);
  if (OnDrilledIn) OnDrilledIn(isDrilledIn);
  if (!isOpen) return;
  _drawerTitle->SetText(drawer == Drawer::Emotes ? Strings::emotes : Strings::backgrounds);
  // Emotes and backgrounds share one collection, so both sections are emptied before the wanted
  // one is filled. Closing returns earlier and leaves the old cells until the next opening.
  _collection->PerformUpdates([&] {
    _emotes->RemoveAllCells();
    _backgrounds->RemoveAllCells();
    if (drawer == Drawer::Emotes) FillEmotes();
    else FillBackgrounds();
  });
  _collection->ScrollView()->SetValue(0);
}

// A finger that still holds it when it is closed doesn't bring it back. Lying, it stands beside the stage.
void UICreateLookPost::LetDragDrawer() { _drawer->IsDraggable = _drawer->IsDisplayed() && !Screen::IsLandscape(); }

// The list is fetched once, when the page is set up. FillEmotes then uses it in place of the
// emotes the user owns.
void UICreateLookPost::LoadOotdEmotes() {
  Async::Run([this, self = Share()]() -> Task<> {
    _emoteItems = co_await Module::Get<OutfitOfTheDayManager>().GetAllEmoteItemsAsync(_configuration.Ootd);
  });
}

void UICreateLookPost::FillEmotes() {
  if (!_configuration.Ootd) _emoteItems = OwnedItems<EmoteItem>();
  // The list for an outfit of the day lives on between openings, so idle is taken out before it is
  // put in front again. Without this, [wave] would become [idle, wave] and on the next opening
  // [idle, idle, wave].
  std::erase_if(_emoteItems, [](auto& emote) { return emote->DescriptorId() == "idle"; });
  auto idle = std::make_shared<EmoteDescriptor>();
  idle->Id = "idle";
  idle->IsBuiltIn = true;
  _emoteItems.insert(_emoteItems.begin(), std::make_shared<EmoteItem>(std::move(idle)));
  _emotes->AddCells(int(_emoteItems.size()));
  const auto chosen =
      std::ranges::find(_emoteItems, _look.Pose->AnimationId, [](auto& emote) { return emote->DescriptorId(); });
  // An emote that isn't in the list, such as one from an edited post that the user doesn't own,
  // stays in the look with no cell selected.
  if (chosen != _emoteItems.end()) _emotes->Select(int(chosen - _emoteItems.begin()));
}

void UICreateLookPost::FillBackgrounds() {
  _backgroundItems.clear();
  auto add = [this](Ref<const ProfileBackground> background) {
    _backgroundItems.push_back(std::make_shared<ProfileBackgroundItem>(std::move(background)));
  };
  // A transparent background isn't offered for an outfit of the day. The order in which items are
  // added is the order of the cells, as the provider looks them up by index.
  if (!_configuration.Ootd) add(ProfileBackground::OfColor("Transparent"));
  add(DefaultLookBackgrounds::Dark());
  add(DefaultLookBackgrounds::Light());
  std::ranges::copy(ProfileBackgroundItem::Choices(), std::back_inserter(_backgroundItems));
  _backgrounds->AddCells(int(_backgroundItems.size()));
  const auto chosen = std::ranges::find(_backgroundItems, _look.ProfileBackground->Id,
                                        [](auto& background) { return background->DescriptorId(); });
  if (chosen != _backgroundItems.end()) _backgrounds->Select(int(chosen - _backgroundItems.begin()));
}

void UICreateLookPost::ShowLook() {
  // For a new post the pet follows the outfit. An edited post keeps the one in its look.
  if (!_configuration.EditedPost) _look.Pet = _look.Outfit.Pet();
  _stage->Show(_look);
  _hasCover = false;
}

// Everything but the look is out of sight for so long.
Task<Ref<const Engine::Picture>> UICreateLookPost::Capture(const VisualElement& area) {
  // The class clears the page for the picture, and the connection takes it off again on every way
  // out of the coroutine, early returns included.
  EnableInClassList("create-look--capturing", true);
  const Connection end([this] { EnableInClassList("create-look--capturing", false); });
  co_await Async::Delay(250);  // the stage moves there
  // The page may have been closed or taken off its panel during the wait. The same is checked
  // again after the screen has been captured.
  if (IsDisposed() || !GetPanel()) co_return nullptr;
  _stage->Arrive();
  const OnlyVisible only({Share()});
  const auto picture = co_await CaptureScreen();
  const auto panel = GetPanel();
  // The bounds are read while the capturing class is still on, so they belong to the layout in the
  // picture. The width of the panel's root gives Crop its scale.
  co_return IsDisposed() || !panel ? nullptr
                                   : Crop(*picture, area.WorldBound(), panel->VisualTree()->Layout().width);
}

Task<> UICreateLookPost::CaptureCover() {
  // The moment is settled before Go, which puts it on the slider and the stage. On the cover step
  // the slider decides; otherwise it is the moment the stage is showing, or 0 for idle.
  if (_state == State::Cover) _moment = _poseSlider->Value();
  else _moment = _look.Pose->AnimationId == "idle" ? 0 : _stage->Moment();  // nobody blinks at 0
  // The page really changes to the cover step, also when it comes from the avatar, so that
  // _coverFrame is laid out and can be measured. Next leads on from there.
  Go(State::Cover);
  const auto picture = co_await Capture(*_coverFrame);
  if (!picture) co_return;
  auto cover = co_await UIMediaPickerAsset::FromPictureAsync(picture);
  co_await cover->ProcessAsync();
  if (IsDisposed()) co_return;
  _cover = std::move(cover);
  // Links kept from an unanswered attempt belong to the former cover. Clearing them makes
  // SubmitAsync upload this one.
  _sentCover.clear();
  _hasCover = true;
  _captionPanel->SetCover(_cover->MediaPath, true);
}

void UICreateLookPost::Download() {
  if (_configuration.Ootd) {
    const auto ids = _look.Outfit.Clothing() | std::views::transform(&ClothingEntity::DescriptorId);
    Analytics::Log(Analytics::OOTD_SavedPhoto{.outfit_items = fmt::format("{}", fmt::join(ids, ","))});
  }
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The whole stage is taken here, not the cover frame, and _cover isn't touched. Nothing is
    // saved if the capture gives no picture.
    if (const auto picture = co_await Capture(*_stage)) co_await SavePhoto(picture);
  });
}

void UICreateLookPost::SharePicture() {
  if (_configuration.Ootd) Analytics::Log(Analytics::SharedOOTD());
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    if (const auto picture = co_await Capture(*_stage)) co_await ShareSheet::SharePicture(picture);
  });
}

// --- Posting

void UICreateLookPost::Submit() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto loading = ShowLoading(*this);
    // An exception skips the message and the closing, so the page stays with its caption and cover
    // for another try.
    co_await SubmitAsync();
    ScheduleCommand(
        ShowConfirmationToast{_configuration.EditedPost ? Strings::changes_have_been_saved : Strings::post_uploaded});
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  });
}

Task<> UICreateLookPost::SubmitAsync() {
  auto& feed = *FeedManager::Instance();
  // Links left from an attempt without an answer are used up first, and only if there are none is
  // the cover uploaded. Without a new cover they stay empty.
  auto links = std::exchange(_sentCover, {});
  if (_cover && links.empty()) links = co_await FeedManager::UploadMediaAsync({_cover->Content()}, "posts");
  auto look = _look;
  // The moment goes into the copy, not into _look, since it describes the cover and is chosen anew
  // with each capture.
  look.Pose->FrameTime = _moment;
  const auto& post = _configuration.EditedPost;
  const bool hides = _captionPanel->HidesFromProfilePosts();
  if (!post) {
    try {
      co_await feed.CreateLookPostAsync({.Caption = _captionPanel->Caption(), .Links = links, .Look = look,
                                         .IsOotd = _configuration.Ootd && WearsBorrowed(look.Outfit),
                                         .HideFromProfilePosts = hides});
    } catch (const NoAnswerException&) {
      // Without an answer the post may exist already. The links are kept so that the next try
      // sends the same ones instead of uploading the cover again; after any other failure it is
      // uploaded anew.
      _sentCover = links;
      throw;
    }
    // Forgotten only once the post has been created, so a failed attempt doesn't cost the user the
    // words.
    _captionPanel->ForgetDraft();
    co_return;
  }
  FeedManager::LookEdit edit{.Caption = _captionPanel->Caption(), .Links = std::move(links)};
  const auto& old = post->Look;
  // Only what differs goes into the edit. From idle to wave, both facing FrontRight, the pose is
  // sent; with the same emote and direction edit.Pose stays unset. An old look without a pose
  // counts as different.
  const bool hasMoved = !old || !old->Pose || old->Pose->AnimationId != look.Pose->AnimationId ||
                        old->Pose->FaceDirection != look.Pose->FaceDirection;
  if (hasMoved) edit.Pose = look.Pose;
  const bool isElsewhere = !old || !old->ProfileBackground || old->ProfileBackground->Id != look.ProfileBackground->Id;
  if (isElsewhere) edit.Background = look.ProfileBackground;
  co_await feed.UpdateLookPostAsync(post, std::move(edit));
  // Visibility has a call of its own, made after the edit has gone through and only if the switch
  // differs from the post.
  if (hides != post->IsHiddenFromProfile()) co_await feed.UpdatePostHiddenFromProfileAsync(post, hides);
}

void UICreateLookPost::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  OnDrilledIn = nullptr;
}

// --- Words

void UICreateLookPostCaption::Bind() {
  _hashtags->SetDisplay(false);
  _hashtagLabel->SetPrelocalizedText("#");
  _mentionLabel->SetPrelocalizedText("@");
  // This runs on changes of the text. OnChange is looked up at that time, so the page can set it
  // after the view has been bound.
  _words.Attach(_captionField.Get(), *_captionCounter, [this] {
    if (OnChange) OnChange();
    SuggestHashtags();
  });
  _captionField->RegisterCallback<Engine::FocusInEvent>([this](auto&) { SuggestHashtags(); }).Keep();
  _captionField->RegisterCallback<Engine::FocusOutEvent>([this](auto&) { HideHashtags(); }).Keep();
  RegisterCallback<DisplayChangedEvent>([this](DisplayChangedEvent& change) {
    if (change.IsDisplayed && IsKeyboardAtHand()) _captionField->Focus();
  }).Keep();
  auto editCover = [this] {
    if (OnEditCover) OnEditCover();
  };
  BindPress(*_coverImage, [this] {
    if (OnPreview) OnPreview();
  });
  BindPress(*_editCoverLabel, editCover);
  BindPress(*_hashtagLabel, [this] { Append('#'); });
  BindPress(*_mentionLabel, [this] { Append('@'); });
  _hideFromPostsSwitch->AnswerFor(*_hideFromPostsSwitch->Parent());
  BindPress(*_hideFromPostsInfoButton, [] {
    UIGenericMenu::SoftError(Strings::hide_from_posts_tab, Strings::hide_from_posts_explanation, Strings::got_it);
  });
}

void UICreateLookPostCaption::Append(char sign) {
  const std::string text(Trim(_captionField->Value()));
  // "Hello" and '#' give "Hello #", an empty field gives "#", and a text that already ends with
  // the sign is left alone, so repeated presses don't pile up signs.
  if (!text.ends_with(sign)) _captionField->SetValue(text + (text.empty() ? "" : " ") + sign);
  _captionField->Focus();
  _captionField->SelectTextEnd();
}

// What others call it. A hashtag that is being written is the last word.
void UICreateLookPostCaption::SuggestHashtags() {
  const auto& text = _captionField->Value();
  // Without a space or line break find_last_of gives npos, and npos + 1 wraps to 0, the start of
  // the text. In "Hi #su" the space is at 2, so start is 3, the word "#su" and the query "su".
  const size_t start = text.find_last_of(" \n") + 1;
  const auto word = text.substr(start);
  if (word.size() < 2 || word[0] != '#') return HideHashtags();
  _search.Run([this, start, query = word.substr(1)](Newest::Turn turn) -> Task<> {
    co_await Async::Delay(300);  // until whoever types pauses
    const auto found = co_await Module::Get<FeedManager>().SearchHashtagsAsync(query, false, 0);
    // A search started later, or HideHashtags, may have overtaken this one while it waited. Its
    // answer must then not replace the list.
    if (!turn.IsNewest()) co_return;
    ClearAndDisposeChildren(*_suggestions);
    _hashtags->SetDisplay(!found.SearchResult.empty());
    _hashtags->SetValue(0);
    for (auto& hashtag : found.SearchResult) {
      const auto cell = Engine::Make<VisualElement>();
      const auto name = Engine::Make<UILabel>(), count = Engine::Make<UILabel>();
      cell->AddToClassList("pill");
      name->SetText(Strings::hashtag_name, hashtag.Name);
      count->SetPluralText(Strings::num_posts, hashtag.Count);
      count->AddToClassList("create-look__posts");
      cell->Add(name);
      cell->Add(count);
      BindPress(*cell, [this, start, name = hashtag.Name] {
        // All from the start of the word is replaced: "Hi #su" becomes "Hi #summer ". The space at
        // the end finishes the word, so no new search starts for it.
        _captionField->SetValue(_captionField->Value().substr(0, start) + "#" + name + " ");
        _captionField->Focus();
        _captionField->SelectTextEnd();
      });
      _suggestions->Add(cell);
    }
  });
}

void UICreateLookPostCaption::HideHashtags() {
  // Cancelled first, so that an answer still on its way doesn't bring the list back.
  _search.Cancel();
  _hashtags->SetDisplay(false);
  ClearAndDisposeChildren(*_suggestions);
}

void UICreateLookPostCaption::SetCaption(const std::string& caption) { _words.Edit(caption); }
void UICreateLookPostCaption::KeepDraft() { _words.KeepDraft("look"); }
void UICreateLookPostCaption::ForgetDraft() { _words.ForgetDraft(); }
// Trimmed, so a caption of nothing but spaces is empty to the preview and the post.
std::string UICreateLookPostCaption::Caption() const { return std::string(Trim(_words.Text())); }
bool UICreateLookPostCaption::HidesFromProfilePosts() const { return _hideFromPostsSwitch->Value(); }
void UICreateLookPostCaption::SetHidesFromProfilePosts(bool hides) {
  _hideFromPostsSwitch->SetValueWithoutNotify(hides);
}

void UICreateLookPostCaption::SetCover(const std::string& address, bool isOnDevice) {
  // The address is a link for the thumbnail of an edited post and a local path for a cover
  // captured here; isOnDevice tells the image which.
  _coverImage->Load(address, {.resizeMode = ImageResizeMode::ScaleToFill, .isOnDevice = isOnDevice});
}

void UICreateLookPostCaption::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnChange = OnEditCover = OnPreview = nullptr;
}

}  // namespace Vaziza::UI
