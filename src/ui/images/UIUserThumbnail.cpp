/*
 * Shows a portrait or figure, a crew flag, or a group built of nested thumbnails, and passes taps
 * on to its owner. A switch to another subject goes through SetType, which clears the former user,
 * crew, badge, classes and members and makes or drops _image; the Load overloads then fill in
 * their own part. The pictures themselves are set up on _image by the functions of UserImages. A
 * lookup by id is asynchronous and compares _changes before it shows its result.
 */
#include "ui/images/UIUserThumbnail.h"

#include "core/AsyncContext.h"
#include "core/signals/UserSignals.h"
#include "engine/ui/StyleSheet.h"
#include "net/InBackground.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserThumbnail, UIView, {"online-indicator", &UIUserThumbnail::SetShowOnlineIndicator},
           {"figure", &UIUserThumbnail::SetFigure})

namespace {

constexpr std::string_view UssClassName = "user-thumbnail", UserOnlineUssClassName = "user-thumbnail--user-online",
                           BadgeUssClassName = "user-thumbnail__badge", FigureUssClassName = "user-thumbnail--figure";
constexpr int MostGroupMembers = 4, Grounds = 8;

}  // namespace

Ref<UIUserThumbnail> UIUserThumbnail::Instantiate() {
  auto thumbnail = Engine::Make<UIUserThumbnail>();
  BindHierarchy(thumbnail.get());
  return thumbnail;
}

void UIUserThumbnail::OnCreated() {
  UIView::OnCreated();
  AddToClassList(UssClassName);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/images/UIUserThumbnail.css"));
  _imageContainer = Engine::Make<VisualElement>();
  _imageContainer->AddToClassList("user-thumbnail__image-container");
  _imageContainer->SetPicking(Engine::PickingMode::Ignore);  // the members of a group lie below it
  Add(_imageContainer);
  // Away from the screen it holds no picture, but knows whose it is: pages may come back.
  RegisterCallback<Engine::DetachFromPanelEvent>([this](Engine::DetachFromPanelEvent& event) {
    // An expired destination means that it leaves for no panel at all; a move to another panel
    // keeps the picture.
    if (event.destinationPanel.expired() && _image) _image->Unload();
  }).Keep();
  RegisterCallback<Engine::AttachToPanelEvent>([this] {
    // _image exists whenever _user or _crew is set, since SetType makes it before Load stores
    // either.
    if (_user) LoadUserImage();
    else if (_crew) LoadCrewFlag(*_image, _crew);
  }).Keep();
}

void UIUserThumbnail::OnDispose() {
  // Goes through SetType, so it also disposes the members of a group and ends the listening for
  // user updates.
  Unload();
  _userClickAction = nullptr;
  _crewClickAction = nullptr;
}

// --- What it shows

void UIUserThumbnail::SetType(ImageType type) {
  static constexpr std::string_view classes[] = {"", "user-thumbnail-user", "user-thumbnail-crew",
                                                 "user-thumbnail-group"};
  // A lookup still under way holds the older number and so drops its result.
  ++_changes;
  // Lets the same id be looked up again after something else was shown.
  _userBeingLoaded.clear();
  _user = nullptr;
  _crew = nullptr;
  ClearBadge();
  RemoveFromClassList(UserOnlineUssClassName);
  // The array follows the order of ImageType: Crew is 2 and gives "user-thumbnail-crew". The old
  // type is needed here, so _imageType changes further down.
  RemoveFromClassList(classes[static_cast<int>(_imageType)]);
  AddToClassList(classes[static_cast<int>(type)]);
  RemoveFromClassList(std::exchange(_shownClass, {}));
  // Runs from the end, so that a member that leaves the hierarchy while it is disposed doesn't
  // shift those still to be visited.
  for (int i = ChildCount() - 1; i >= 0; --i) {
    if (auto member = std::dynamic_pointer_cast<UIUserThumbnail>(ElementAt(i))) member->Dispose();
  }
  _imageType = type;

  // A change between User and Crew keeps the same image element, with its press handler; None and
  // Group have no image of their own.
  const bool hasImage = type == ImageType::User || type == ImageType::Crew;
  if (!hasImage && _image) {
    _image->Unload();
    std::exchange(_image, nullptr)->RemoveFromHierarchy();
  } else if (hasImage && !_image) {
    _image = Engine::Make<UIImage>();
    _image->SetHasLoadingIndicator(_figure == UserFigure::None);
    BindPress(*_image, [this] { OnPress(); });
    _imageContainer->Add(_image);
  }
  // Both updates read _imageType, and picking also needs the new _image, so they come last.
  UpdatePicking();
  UpdateOnlineIndicator();
}

void UIUserThumbnail::Load(const Ref<User>& user, fbs::geometry::IsoDirection direction, bool lowPriority) {
  // SetType sets _user to null, and the parameter may refer to that very field. The comparison
  // below also needs the old value.
  const auto kept = user;  // may be the one that is showing
  const bool isOther = _user != kept;
  SetType(ImageType::User);
  if (isOther) _image->Unload();  // nobody has somebody else's face until their own has come
  _user = kept;
  _direction = direction;
  _lowPriority = lowPriority;
  // The remainder is 0 to 7: a hash of 21 gives 5, hence "user-thumbnail--ground-5".
  const size_t ground = std::hash<std::string>()(_user->Id) % Grounds;  // the same wherever one meets them
  AddToClassList(_shownClass = fmt::format("{}--ground-{}", UssClassName, ground));
  ShowWhetherActive();
  LoadUserImage();
}

void UIUserThumbnail::LoadUserImage() {
  // The direction matters for the portrait alone; a figure is chosen by its pose.
  if (_figure == UserFigure::None) LoadAvatarThumbnail(*_image, _user, _direction, _lowPriority);
  else LoadFigure(*_image, _user, _figure, _lowPriority);
}

void UIUserThumbnail::SetFigure(UserFigure figure) {
  if (std::exchange(_figure, figure) == figure) return;
  EnableInClassList(FigureUssClassName, figure != UserFigure::None);
  // Markup may set the figure before there is an image or a user, hence the two checks. A user
  // already there is loaded again with the direction and priority of the last Load.
  if (_image) _image->SetHasLoadingIndicator(figure == UserFigure::None);
  UpdateOnlineIndicator();
  if (_user) LoadUserImage();
}

void UIUserThumbnail::Load(const Ref<const Crew>& crew) {
  const auto kept = crew;
  SetType(ImageType::Crew);
  _crew = kept;
  LoadCrewFlag(*_image, _crew);
}

void UIUserThumbnail::Load(const std::string& userId) {
  // A repeated request for the id that is being looked up doesn't start a second lookup.
  if (_userBeingLoaded == userId) return;
  _userBeingLoaded = userId;
  // The count is copied now, when the request is made, so that a SetType during the wait shows up
  // as a difference.
  RunAsync(
      [this, userId, changes = _changes](Ref<AsyncContext> context) {
        return KeepAsking("UIUserThumbnail.Load", [=, this]() -> Task<> {
          const auto profile = co_await Module::Get<IUserManager>().GetMiniProfileAsync(userId);
          context->ThrowIfCancelled();
          if (changes == _changes) Load(profile->UserStatus.User);
        });
      },
      {.modal = false, .disable = false, .callback = [this, userId] {
         // Another lookup may have stored its own id by now, which has to stay.
         if (_userBeingLoaded == userId) _userBeingLoaded.clear();
       }});
}

void UIUserThumbnail::Load(std::span<const Ref<User>> users) {
  // An empty list leaves what is showing as it is; a single user takes the ordinary path and gets
  // a portrait that fills the cell.
  if (users.empty()) return;
  if (users.size() == 1) return Load(users.front());
  // Holds its own references before SetType lets go of the old content. Six users are cut to four,
  // which gives the class "user-thumbnail-usergroup-4".
  const auto shown =
      std::vector(users.begin(), users.begin() + std::min<ptrdiff_t>(std::ssize(users), MostGroupMembers));
  SetType(ImageType::Group);
  AddToClassList(_shownClass = fmt::format("{}-usergroup-{}", UssClassName, shown.size()));
  for (size_t i = 0; i < shown.size(); ++i) {
    auto member = Instantiate();
    member->SetShowOnlineIndicator(false);
    member->AddToClassList(fmt::format("{}__user-{}", UssClassName, i));
    // The group has no image of its own, so its members have to hear the taps.
    member->SetUserClickListener(_userClickAction);
    // Indices from 0 put the members before _imageContainer among the children.
    Insert(static_cast<int>(i), member);
    member->Load(shown[i]);
  }
}

void UIUserThumbnail::LoadIcon(std::string_view className) {
  if (_image) _image->AddToClassList(className);
}

void UIUserThumbnail::Unload() { SetType(ImageType::None); }

// --- What a tap on it does

void UIUserThumbnail::SetUserClickListener(std::function<void(const Ref<User>&)> action) {
  _userClickAction = std::move(action);
  UpdatePicking();
  // Members hold their own copies of the action, so a later change must be handed down to them.
  for (auto& child : Children()) {
    if (auto* member = dynamic_cast<UIUserThumbnail*>(child.get())) member->SetUserClickListener(_userClickAction);
  }
}

void UIUserThumbnail::SetCrewClickListener(std::function<void(const Ref<const Crew>&)> action) {
  _crewClickAction = std::move(action);
  UpdatePicking();
}

void UIUserThumbnail::UpdatePicking() {
  // Crews have their own action; the other types go by the user's.
  const bool isHeard = _imageType == ImageType::Crew ? _crewClickAction != nullptr : _userClickAction != nullptr;
  if (_image) _image->SetPicking(isHeard ? Engine::PickingMode::Position : Engine::PickingMode::Ignore);
}

void UIUserThumbnail::OnPress() {
  // The press is bound once per image, so the subject and the action are read at the time of the
  // tap.
  if (_user && _userClickAction) _userClickAction(_user);
  else if (!_user && _crew && _crewClickAction) _crewClickAction(_crew);
}

// --- What is around it

void UIUserThumbnail::SetBadge(fbs::user::ActivityType activity) {
  // Replaces a former badge. SetType clears the badge too, so it must be set after Load.
  ClearBadge();
  _badge = Engine::Make<Engine::Image>();
  _badge->SetPicking(Engine::PickingMode::Ignore);
  _badge->AddToClassList(BadgeUssClassName);
  _badge->AddToClassList(fmt::format("ActivityType-{}", fbs::user::EnumNameActivityType(activity)));
  Add(_badge);
}

void UIUserThumbnail::ClearBadge() {
  if (_badge) std::exchange(_badge, nullptr)->RemoveFromHierarchy();
}

void UIUserThumbnail::SetShowOnlineIndicator(bool show) {
  _showOnlineIndicator = show;
  UpdateOnlineIndicator();
}

void UIUserThumbnail::UpdateOnlineIndicator() {
  // The type, the figure and the wish of the owner all count, so whatever changes one of them
  // calls this again.
  const bool wants = _showOnlineIndicator && _imageType == ImageType::User && _figure == UserFigure::None;
  if (wants == (_onlineIndicator != nullptr)) return;
  if (!wants) {
    _userUpdates.Close();
    return std::exchange(_onlineIndicator, nullptr)->RemoveFromHierarchy();
  }
  _onlineIndicator = Engine::Make<VisualElement>();
  _onlineIndicator->SetPicking(Engine::PickingMode::Ignore);
  _onlineIndicator->AddToClassList("user-thumbnail__online-indicator");
  Add(_onlineIndicator);
  // The listener lives just as long as the indicator; Load itself sets the first state through
  // ShowWhetherActive.
  _userUpdates = Signal::AddListener<Signals::UserUpdated>([this](const Signals::UserUpdated& update) {
    if (update.User == _user && update.LastActiveChanged()) ShowWhetherActive();
  });
}

void UIUserThumbnail::ShowWhetherActive() { EnableInClassList(UserOnlineUssClassName, _user && _user->IsActive()); }

}  // namespace Vaziza::UI
