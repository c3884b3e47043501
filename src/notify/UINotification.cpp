/*
 * Moves notices in from above, keeps them for a time and takes them away again, and fills the two
 * kinds, toasts and banners, from their descriptions. A notice goes through its states in one
 * direction: OnDisplayBegin starts the arrival, whose end starts the timer, and Dismiss starts the
 * departure, whose end closes the connection. SetUp has to come before the display, since the
 * movement and the timer read its values. The Instantiate methods build the content, and OnClick
 * carries what a tap does.
 */
#include "notify/UINotification.h"

#include "core/signals/NotificationSignals.h"
#include "core/tween/PlayAfterLayout.h"
#include "device/gestures/GestureEvents.h"
#include "device/gestures/Gestures.h"
#include "engine/ui/Panel.h"
#include "items/GameItem.h"
#include "notify/Banner.h"
#include "social/User.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/popups/PopupKeys.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UINotification, UIView)
VIEW_CLASS(UIToast, UINotification)
VIEW_CLASS(UIBanner, UINotification)

// --- Coming and going

void UINotification::SetUp(float movement, float stay, Connection shown) {
  _movement = movement;
  _stay = stay;
  _shown = std::move(shown);
}

void UINotification::Bind() {
  BindPress(*this, [this] {
    // Taps count just while the notice stands still. One that hits it on its way in or out does
    // nothing, and a second tap can't run the action again.
    if (_state != State::Staying) return;
    Dismiss();
    // Called through a copy, because the action may destroy this view and the member along with it
    // while it still runs.
    if (auto click = OnClick) click();  // may take this notice away
  });
  RegisterGesture(*this, std::make_shared<SwipeGesture>(SwipeDirection::Up, 100));
  RegisterCallback<SwipeEvent>([this] {
    if (_state != State::Staying) return;
    Signal::Dispatch(Signals::SuppressBannersRequest());
    Dismiss();
  }).Keep();
}

void UINotification::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // A view that is displayed again doesn't start over.
  if (_state != State::Waiting) return;
  _state = State::Coming;
  // Out of sight until there is a layout: the height may not be known yet, but an opacity of 0
  // hides it regardless. The movement waits for the layout because SetInPlace works with the
  // height.
  SetInPlace(0);
  _moving = PlayAfterLayout(Move(1).EaseOutBack(0.3f).OnStop([this] {
    _state = State::Staying;
    // The time to stay counts from the arrival, not from the start of the movement. With 0 no
    // timer is set.
    if (_stay > 0) _staying = Schedule([this] { Dismiss(); }, {.delay = _stay});
  }));
}

void UINotification::Dismiss() {
  // Relies on the order of the enum: Leaving and Ended come last. A notice that is still on its
  // way in can be dismissed.
  if (_state >= State::Leaving) return;
  _state = State::Leaving;
  _staying.Close();
  _moving.Stop(false);
  _moving = Move(0).EaseInBack(0.3f).OnStop([this] { End(); }).Play();
}

// Reached from the end of the departure and from OnDispose, so that whoever waits for the
// connection from SetUp hears of the end even if the view is removed halfway.
void UINotification::End() {
  _state = State::Ended;
  _shown.Close();
}

void UINotification::OnDispose() {
  _moving.Stop(false);
  End();
}

Tween UINotification::Move(float inPlace) {
  auto self = std::static_pointer_cast<UINotification>(Share());
  return UIAnimation::Interactive(TweenOf<&UINotification::InPlace, &UINotification::SetInPlace>(self, inPlace))
      .Duration(_movement);
}

// With a height of 80, 0 lies 160 above the final place, 0.5 lies 80 above it and 1 is the place
// itself. The easing may overshoot: 1.1 lies 16 below, while the opacity is held at 1.
void UINotification::SetInPlace(float inPlace) {
  _inPlace = inPlace;
  Style().SetTranslate(Engine::Translate{0, (inPlace - 1) * 2 * ResolvedStyle().Height()});
  Style().SetOpacity(std::clamp(inPlace, 0.0f, 1.0f));
}

// --- What they show

Ref<UIToast> UIToast::Instantiate(const Toast& toast) {
  auto view = UIView::Instantiate<UIToast>();
  view->AddToClassList(toast.Kind);
  view->_message->SetEmojiPrelocalizedText(toast.Message);
  if (!toast.IconClass.empty()) view->_icon->AddToClassList(toast.IconClass);
  if (toast.Tint) view->_icon->Style().SetBackgroundImageTintColor(*toast.Tint);
  // The picture of the item goes into the same icon element that IconClass and Tint style.
  if (toast.Item) {
    SetRarityClass(*view, toast.Item->Rarity);
    LoadItemImage(*view->_icon, *toast.Item);
  }
  // A user's face takes the first place and hides the icon, whatever was put into it before.
  if (toast.User) {
    auto face = UIUserThumbnail::Instantiate();
    face->AddToClassList("face");
    face->Load(std::const_pointer_cast<User>(toast.User));
    view->Insert(0, face);
    view->_icon->SetDisplay(false);
  }
  view->OnClick = toast.OnClick;
  return view;
}

namespace {

// The first that is there wins: users, then an item, then the image.
Ref<VisualElement> MakePart(const Banner::Part& part) {
  if (!part.Users.empty()) {
    auto users = UIUserThumbnail::Instantiate();
    users->Load(part.Users);
    return users;
  }
  if (part.Item) {
    auto item = UIView::Instantiate<UITinyItemCard>();
    item->BindItem(*part.Item, UITinyItemCardOptions::InAppNotification);
    return item;
  }
  auto image = Engine::Make<UIImage>();
  image->AddToClassList("banner__image");
  image->SetScaling(Engine::ScaleMode::ScaleAndCrop);
  image->Load(part.ImageUrl);
  return image;
}

// A part from Parts goes before one from OwnParts at the same position. A column that gets neither
// is hidden, so that it takes no room.
void FillColumn(VisualElement& column, const Banner& banner, Banner::Position position) {
  auto part = banner.Parts.find(position);
  auto own = banner.OwnParts.find(position);
  if (part != banner.Parts.end()) column.Add(MakePart(part->second));
  else if (own != banner.OwnParts.end()) column.Add(own->second());
  column.SetDisplay(column.ChildCount() > 0);
}

}  // namespace

Ref<UIBanner> UIBanner::Instantiate(const Banner& banner) {
  auto view = UIView::Instantiate<UIBanner>();
  if (!banner.Kind.empty()) view->AddToClassList(banner.Kind);
  FillColumn(*view->_leftColumn, banner, Banner::Position::Left);
  FillColumn(*view->_rightColumn, banner, Banner::Position::Right);
  FillColumn(*view->_footerContainer, banner, Banner::Position::Footer);
  view->EnableInClassList("banner--with-footer", view->_footerContainer->ChildCount() > 0);
  // Comes after the footer class is set, so that a bar alone doesn't count as a footer. FillColumn
  // has hidden an empty footer, hence it is displayed again here.
  if (banner.ShowsTimeLeft) {
    view->_timeLeft = Engine::Make<VisualElement>();
    view->_timeLeft->SetName("_progress");
    view->_footerContainer->Add(view->_timeLeft);
    view->_footerContainer->SetDisplay(true);
  }
  view->_titleLabel->SetSocialEmojiText(banner.Title);
  view->_titleLabel->SetDisplay(!banner.Title.empty());
  view->_messageLabel->SetSocialEmojiText(banner.Message);
  view->_messageLabel->SetDisplay(!banner.Message.empty());
  // A label is marked as alone when the other one has no text.
  view->_titleLabel->EnableInClassList("alone", banner.Message.empty());
  view->_messageLabel->EnableInClassList("alone", banner.Title.empty());
  view->_caller->SetDisplay(banner.Caller != nullptr);
  if (banner.Caller) {
    auto caller = UIUserThumbnail::Instantiate();
    caller->SetFigure(UserFigure::Waving);
    caller->Load(banner.Caller);
    view->_caller->Add(caller);
  }
  view->_makesWay = banner.MakesWay;
  view->EnableInClassList("banner--makes-way", banner.MakesWay);
  // The command is copied, since the banner it came from may be gone by the time of the tap.
  if (banner.Command) view->OnClick = [command = banner.Command] { ScheduleCommand(command); };
  return view;
}

// Otherwise it is seen or not like all around it: nobody wants it in their photos.
void UIBanner::MakeWay() {
  const bool isInTheWay = TopmostDialog(*GetPanel()->VisualTree()) != nullptr;
  if (isInTheWay) SetVisible(false);
  else Style().SetVisibility(Engine::StyleKeyword::Null);
  EnableInClassList("banner--away", isInTheWay);
}

void UIBanner::OnDisplayBegin() {
  UINotification::OnDisplayBegin();
  if (_makesWay) {
    // Looks a little later, once the change of popups has gone through, and also right away below,
    // as a dialog may already be open when the banner comes.
    ListenWhileDisplayed<PopupsChanged>([this](auto&) { Schedule([this] { MakeWay(); }).Keep(); });
    MakeWay();
  }
  if (!_timeLeft) return;
  using enum Engine::StyleProperty;
  // The member is emptied as the bar starts, so that another display doesn't run it again.
  TweenStyle<Width>(*std::exchange(_timeLeft, nullptr), Engine::Length::Percent(100), Engine::Length::Percent(0))
      .Duration(StayDuration())
      .Play();
}

}  // namespace Vaziza::UI
