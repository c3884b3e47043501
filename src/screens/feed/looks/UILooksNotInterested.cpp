/*
 * Gathers what the user wants to see less of, starting from one look, and sends it as feedback.
 * Instantiate adds an option for the author and one for each different hashtag of the caption,
 * while Bind wires the two fixed options and the button. Each press on an option flips a piece of
 * state and calls Update; Submit turns that state into one request, and then a toast.
 */
#include "screens/feed/looks/UILooksNotInterested.h"

#include "base/Pattern.h"
#include "commands/Toasts.h"
#include "l10n/strings/screens/feed/looks.h"
#include "screens/feed/posts/PostActions.h"
#include "social/feed/FeedManager.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UILooksNotInterested, UIView)

Ref<UILooksNotInterested> UILooksNotInterested::Instantiate(Ref<UserPost> look) {
  auto view = UIView::Instantiate<UILooksNotInterested>();
  view->_look = std::move(look);
  if (const auto& author = view->_look->Author) {
    view->AddOption(Strings::creator, author->ShownName(), [&chosen = view->_isCreatorChosen] { chosen = !chosen; });
  }
  // A # right after = or < is passed over: "#red <#5> #red #blue" yields #red, #red and #blue.
  static const Pattern hashtags(R"((?<![=<])#\w+)");  // those that can be tapped
  std::set<std::string_view> seen;
  for (auto& match : hashtags.FindAll(view->_look->Caption)) {
    const auto word = match[0];
    // The comparison is exact: a second #red adds nothing, but #Red would get an option of its
    // own.
    if (!seen.insert(word).second) continue;
    view->AddOption(Strings::hashtag, std::string(word), [&all = view->_hashtags, tag = std::string(word.substr(1))] {
      // The tag is kept without its #. If nothing was erased it had not been chosen, so it is
      // added; otherwise this press took it back.
      if (std::erase(all, tag) == 0) all.push_back(tag);
    });
  }
  return view;
}

void UILooksNotInterested::Bind() {
  for (auto [element, flag] :
       {std::pair(&*_repetitiveOption, &_isRepetitive), {&*_inappropriateOption, &_isInappropriate}}) {
    BindPress(*element, [this, element, flag] {
      *flag = !*flag;
      element->SetCheckedPseudoState(*flag);
      Update();
    });
  }
  BindPress(*_submitButton, [this] { Submit(); });
  Update();
}

void UILooksNotInterested::AddOption(std::string title, std::string name, std::function<void()> toggle) {
  auto option = Engine::Make<Engine::VisualElement>();
  option->AddToClassList("looks-not-interested__option");
  auto add = [&](Ref<UILabel> label, std::string_view styleClass) {
    label->AddToClassList(styleClass);
    option->Add(std::move(label));
  };
  add(UILabel::PreLocalized(std::move(title)), "looks-not-interested__option-title");
  add(UILabel::EmojiPrelocalized(std::move(name)), "looks-not-interested__option-subtitle");
  // The option keeps its own isChosen, as toggle returns nothing. Both begin as not chosen and
  // flip together, so they stay in step.
  BindPress(*option, [this, option = option.get(), toggle = std::move(toggle), isChosen = false]() mutable {
    toggle();
    isChosen = !isChosen;
    option->SetCheckedPseudoState(isChosen);
    Update();
  });
  _optionContainer->Add(std::move(option));
}

void UILooksNotInterested::Update() {
  _submitButton->SetEnabled(_isCreatorChosen || _isRepetitive || _isInappropriate || !_hashtags.empty());
}

void UILooksNotInterested::Submit() {
  using Reason = FeedManager::NotInterestedReason;
  std::vector<Reason> reasons;
  if (_isRepetitive) reasons.push_back(Reason::Repetitive);
  if (_isInappropriate) reasons.push_back(Reason::Inappropriate);
  // The author is there whenever _isCreatorChosen is set, since that option is added just for
  // looks that have one.
  const auto creator = _isCreatorChosen ? std::optional(_look->Author->Id) : std::nullopt;
  RunAsync([this, creator, reasons](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<FeedManager>().SendNotInterestedFeedbackAsync(_look->Id, creator, _hashtags, reasons);
    // Stands after the await, so a request that throws brings no confirmation.
    ScheduleCommand(ShowConfirmationToast{Strings::well_show_fewer_posts_like_this});
  }, {.callback = [this] { ClosePopupOrNavigateBack(*this); }});
}

}  // namespace Vaziza::UI
