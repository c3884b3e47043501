/*
 * Leads the user through slides one at a time, with a figure, a caption and two pictured things
 * that change along with the step. Instantiate makes one tile and one caption per slide, collects
 * the things and then shows the first slide. The next button, the tiles and the swipe all end in
 * Show, which keeps _slideIndex and redraws whatever depends on it. Clothes are loaded in the
 * background and join the things later, so the pictures may be drawn a second time.
 */
#include "screens/events/UIEventHowToPlay.h"

#include "avatar/ClothingDescriptor.h"
#include "commands/Account.h"
#include "core/tween/TweenStyle.h"
#include "device/gestures/DragGesture.h"
#include "events/EventManager.h"
#include "items/IDescriptors.h"
#include "items/Item.h"
#include "l10n/RightToLeft.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/EventLook.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/popups/PopupKeys.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventHowToPlay, UIView)

Ref<UIEventHowToPlay> UIEventHowToPlay::Instantiate(std::vector<EventHowToPlaySlide> slides,
                                                    fbs::events::AnyEvent type) {
  // At least one slide is needed: Show(0) reads _slides.at(0), which throws on an empty list.
  auto view = UIView::Instantiate<UIEventHowToPlay>();
  view->_slides = std::move(slides);
  for (int i = 0; i < std::ssize(view->_slides); ++i) {
    auto tile = Engine::Make<VisualElement>();
    tile->AddToClassList("tile");
    BindPress(*tile, [self = view.get(), i] { self->Show(i); });
    view->_pageIndicator->Add(std::move(tile));
    // Captions and tiles are added in the same order, one each per slide, because Show uses a
    // single index for both.
    view->_captions->Add(Engine::Make<UILabel>(view->_slides[size_t(i)].Caption));
  }
  if (User::Local()) view->_who->Load(User::Local());
  view->FindThings(type);
  view->Show(0);
  return view;
}

void UIEventHowToPlay::Bind() {
  BindPress(*_nextButton, [this] {
    if (_slideIndex + 1 < std::ssize(_slides)) Show(_slideIndex + 1);
    else ClosePopupOrNavigateBack(*this);
  });
  AnswerWithReturn(*this);
  auto swipe = std::make_shared<DragGesture>(5.0f);
  swipe->Horizontal();
  RegisterGesture(*this, std::move(swipe));
  RegisterCallback<DragGestureEnded>([this](auto& drag) {
    if (!drag.Cancelled) Swipe(drag.Position.x - drag.StartPosition.x);
  }).Keep();
  BindPress(*_moreDetailsButton, [this] {
    // The link is looked up at the press, so it belongs to the slide that is shown then.
    ScheduleCommand(RouteToExternalUrl{_slides.at(size_t(_slideIndex)).SeeMoreLink});
  });
  RegisterBackCallback([this] {  // a tap beside it doesn't close it
    ClosePopupOrNavigateBack(*this);
    return true;
  });
}

void UIEventHowToPlay::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(CloseWithEvent(*this));  // nobody can play it any more
}

// To the step that lies on that side, if there is one.
void UIEventHowToPlay::Swipe(float way) {
  constexpr float shortest = 30;
  // Shorter moves don't count as a swipe; exactly 30 does.
  if (std::abs(way) < shortest) return;
  // The comparison flips the direction for right-to-left languages. A drag of -50 goes one step
  // forward in a left-to-right language (true != false) and one step back in a right-to-left one
  // (true != true).
  const int slide = _slideIndex + ((way < 0) != Localization::RightToLeft::IsEnabled() ? 1 : -1);
  // A swipe past either end does nothing, unlike the next button, which closes the view on the
  // last slide.
  if (slide >= 0 && slide < std::ssize(_slides)) Show(slide);
}

void UIEventHowToPlay::Show(int slide) {
  _slideIndex = slide;
  const auto& shown = _slides.at(size_t(slide));
  const bool isLast = slide + 1 == std::ssize(_slides);
  _nextButtonLabel->SetText(isLast ? Strings::got_it_exclamation : Strings::next);
  // Hidden rather than taken out of the layout, so the space stays and nothing around it moves
  // between slides.
  _moreDetailsButton->Style().SetVisibility(shown.SeeMoreLink.empty() ? Engine::Visibility::Hidden
                                                                       : Engine::Visibility::Visible);
  for (int i = 0; i < _pageIndicator->ChildCount(); ++i) {
    _pageIndicator->ElementAt(i)->EnableInClassList("tile--free", i != slide);
    _captions->ElementAt(i)->Style().SetVisibility(i == slide ? Engine::Visibility::Visible : Engine::Visibility::Hidden);
  }
  _who->SetFigure(isLast ? UserFigure::Waving : UserFigure::Standing);
  ShowThings();
  TweenScale(*_stage, 0.6f, 1).Duration(0.12f).Play();
}

// Clothes where one dresses up, otherwise what one gathers.
void UIEventHowToPlay::FindThings(fbs::events::AnyEvent type) {
  const auto* manager = Events::EventManager::Instance();
  const auto event = manager ? manager->ActiveEvent() : nullptr;
  const auto theme = event ? event->ThemeToShow() : nullptr;
  // Without a theme the list of things stays empty, and ShowThings then passes null for both
  // places.
  if (!theme) return;
  for (auto& item : event->Collectibles) _things.push_back(item->ToGameItem());
  if (type != fbs::events::AnyEvent::style_StyleEvent) return;
  // The ids are copied because the loading outlasts this method, and the theme is held only by a
  // local here.
  std::vector<std::string> ids;
  for (auto& boost : theme->ItemBoosts) ids.push_back(boost.ItemId);
  RunAsync([this, ids](Ref<AsyncContext>) -> Task<> {
    co_await LoadDescriptors<ClothingDescriptor>(ids);
    std::vector<Ref<const GameItem>> clothes;
    for (auto& id : ids) {
      // An id whose descriptor can't be found is left out, so there may be fewer clothes than
      // boosts.
      if (const auto descriptor = FindDescriptor<ClothingDescriptor>(id)) clothes.push_back(GameItem::Of(descriptor, ItemStack{.Count = 1}));
    }
    // Clothes go before the collectibles, so the first slides show them. With four clothes and two
    // collectibles, slides 0 and 1 show clothes and slide 2 shows the collectibles.
    _things.insert(_things.begin(), clothes.begin(), clothes.end());
    if (!IsDisposed()) ShowThings();
  }, {.modal = false, .disable = false});
}

void UIEventHowToPlay::ShowThings() {
  const auto thing = [&](int place) {
    // Each slide takes the next two things and starts over when they run out. With three things,
    // slide 0 shows 0 and 1, slide 1 shows 2 and 0, and slide 2 shows 1 and 2. The check for an
    // empty list also avoids a remainder by zero.
    return _things.empty() ? nullptr : _things[size_t(2 * _slideIndex + place) % _things.size()].get();
  };
  ShowOnPlinth(*_leftThing, *_leftPicture, thing(0));
  ShowOnPlinth(*_rightThing, *_rightPicture, thing(1));
}

}  // namespace Vaziza::UI
