/*
 * Builds the page of reasons for moderating a user, post or comment, and carries out what is
 * chosen there. MakeModeration turns each reason into a line. Choosing one starts a chain of
 * questions: PickResolution for the measure, then a form for notes and an explanation, and at last
 * ModerateAsync with the answers. The reason of type Unknown takes another way,
 * OfferToUnfollowOrBlock, which sends no moderation. Cancelling any question ends the chain and
 * leaves the page open.
 */
#include "screens/safety/Moderate.h"

#include "commands/Posts.h"
#include "core/Async.h"
#include "l10n/strings/screens/safety.h"
#include "screens/safety/UIReasons.h"
#include "social/IUserManager.h"
#include "social/ModerateReason.h"
#include "social/Moderation.h"
#include "social/UserFollower.h"
#include "social/UserProfile.h"
#include "social/feed/Comment.h"
#include "social/feed/Post.h"
#include "ui/UIViewExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/popups/Ask.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIGenericMenu;
using UI::UIReasons;
using ResolutionType = fbs::networking::socket::user::ResolutionType;

namespace {

struct Offender {
  std::string Id, Name;
};

// A named user goes before the post's author, and that one before the comment's. A post without an
// author falls through to the comment, and if nothing fits, both strings are empty.
Offender OffenderOf(const Moderate& about) {
  if (about.User) return {about.User->Id, about.User->Name};
  if (about.Post && about.Post->Author) return {about.Post->Author->Id, about.Post->Author->Name};
  if (about.Comment) return {about.Comment->AuthorId, about.Comment->AuthorName};
  return {};
}

struct Resolution {
  ResolutionType Type;
  std::string Title;
};

// Bans are for senior moderators.
std::vector<Resolution> Resolutions() {
  using enum ResolutionType;
  // The warning has to stay first: PickResolution gives the first entry the primary button.
  std::vector<Resolution> resolutions{{Warn, Strings::warn}};
  // Below Moderator2 the list ends here, so the menu offers the warning and Cancel alone.
  if (User::Local()->Privilege < fbs::user::Privilege::Moderator2) return resolutions;
  resolutions.insert(resolutions.end(), {{Ban1Hour, Strings::timeout_ban},
                                         {Ban12Hour, Strings::hours_amount_ban.Format(12)},
                                         {Ban24Hour, Strings::hours_amount_ban.Format(24)},
                                         {Ban3Day, Strings::days_amount_ban.Format(3)},
                                         {Ban1Week, Strings::weeks_amount_ban.Format(1)}});
  return resolutions;
}

// Opens a menu with a button for each resolution and waits for the press. The result is empty if
// the moderator picks none of them.
Task<std::optional<Resolution>> PickResolution(std::string offenderId) {
  return UI::Ask<Resolution>([offenderId](auto answer) {
    UIGenericMenu::Configuration menu{.Title = Strings::action, .User = User::Find(offenderId)};
    for (auto& resolution : Resolutions()) {
      // The buttons are empty in the first round only, so one button is primary and the others are
      // custom.
      const auto type = menu.Buttons.empty() ? UIGenericMenu::ButtonType::Primary : UIGenericMenu::ButtonType::Custom;
      menu.Buttons.push_back({.Type = type, .Text = resolution.Title, .Callback = answer.With(resolution)});
    }
    menu.Buttons.push_back(UIGenericMenu::Button::Cancel());
    return UIGenericMenu::Open(menu);
  });
}

Ref<UI::UITextField> MakeField(std::string_view placeholder) {
  auto field = Engine::Make<UI::UITextField>();
  field->SetMultiline(true);
  field->AddToClassList("generic-menu__words");
  field->SetPlaceholderText(placeholder);
  return field;
}

// False: the moderator thought better of it.
Task<bool> ActAsync(Moderate about, const ModerateReason& reason) {
  const auto offender = OffenderOf(about);
  const auto resolution = co_await PickResolution(offender.Id);
  if (!resolution) co_return false;
  // This choice runs through all the wording below: what the moderator reads, both placeholders
  // and the sentence for the offender.
  const bool isWarning = resolution->Type == ResolutionType::Warn;
  const auto what = (isWarning ? Strings::user_will_be_warned_for : Strings::user_will_be_banned_for)
                        .Format(offender.Name, reason.Offense);
  const auto notes = MakeField(std::string(isWarning ? Strings::optional_reason : Strings::required_reason));
  // The placeholder shows roughly what the offender will read if the field stays empty. It isn't
  // part of the field's value.
  const auto explanation = MakeField(
      (isWarning ? Strings::you_are_being_warned_for : Strings::you_have_been_banned_for).Format(reason.Offense));
  auto content = Engine::Make<Engine::VisualElement>();
  // The content is put together from finished strings, hence PreLocalized.
  content->Add(UI::UILabel::PreLocalized(
      fmt::format("{}. {}", what, std::string(Strings::explain_your_reason_for_taking_action))));
  content->Add(notes);
  content->Add(explanation);
  const UIGenericMenu::Configuration question{
      .Title = resolution->Title,
      .User = User::Find(offender.Id),
      .Content = content,
      .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::submit},
                  UIGenericMenu::Button::Cancel()}};
  if (!co_await UIGenericMenu::Confirm(question)) co_return false;
  auto told = explanation->Value();
  // The offender is told something in any case: an empty field is replaced by a standard sentence
  // with the reason's type.
  if (told.empty()) {
    told = (isWarning ? Strings::you_have_been_warned_for : Strings::you_have_been_banned_for).Format(reason.Type);
  }
  // The fields are read only now, after the confirmation, so they hold what was typed while the
  // question was open. Both ids are set if the command has both a post and a comment.
  co_await ModerateAsync({.UserId = offender.Id,
                          .Offense = std::string(reason.Type),
                          .Resolution = resolution->Type,
                          .PostId = about.Post ? std::optional(about.Post->Id) : std::nullopt,
                          .CommentId = about.Comment ? std::optional(about.Comment->Id) : std::nullopt,
                          .Explanation = std::move(told),
                          .Notes = notes->Value()});
  co_return true;
}

// What one only doesn't like is no offence.
Task<> OfferToUnfollowOrBlock(Moderate about) {
  enum class Way { Unfollow, Block };
  // Stays empty if there is neither a post with an author nor a comment, and then the condition
  // below withholds Unfollow.
  std::string author;
  if (about.Post && about.Post->Author) author = about.Post->Author->Id;
  else if (about.Comment) author = about.Comment->AuthorId;
  // The lambdas may refer to author and about, since both live in this coroutine while it waits
  // for the answer.
  const auto way = co_await UI::Ask<Way>([&](auto answer) {
    using enum UIGenericMenu::ButtonType;
    return UIGenericMenu::Open({.Title = Strings::dont_like_it,
                                .Content = Engine::Make<UI::UILabel>(Strings::unfollowing_or_blocking_info),
                                .Buttons = {{.Type = Primary,
                                             .Text = Strings::unfollow,
                                             .Callback = answer.With(Way::Unfollow),
                                             .Condition = [&] { return !author.empty(); }},
                                            {.Type = Primary,
                                             .Text = Strings::block,
                                             .Callback = answer.With(Way::Block),
                                             .Condition = [&] { return about.User != nullptr; }},
                                            UIGenericMenu::Button::Cancel()}});
  });
  // Block is offered only if the command names a user, so about.User is set here.
  if (way == Way::Block) co_await Module::Get<UserFollower>().BlockUserAsync(about.User->Id, true);
  // Also the way out after Cancel: an empty answer equals neither value.
  if (way != Way::Unfollow) co_return;
  auto user = User::Find(author);
  // The author of a post may not be known locally. Then the profile is fetched, because Unfollow
  // takes a user and not an id.
  if (!user) user = (co_await Module::Get<IUserManager>().GetUserProfileAsync(author))->UserStatus.User;
  co_await Module::Get<UserFollower>().Unfollow(user);
}

// Here the post goes first and the user last, the other way round than in OffenderOf. With a user
// and a post the heading speaks of the post, while the measure is aimed at the user.
std::string HeadingOf(const Moderate& about) {
  if (about.Post) return Strings::choose_reason_for_moderating_post;
  if (about.Comment) return Strings::choose_reason_for_moderating_comment;
  if (about.User) {
    return Strings::choose_reason_for_moderating_user.Format(about.User->Name);
  }
  // A command without a subject fails here, before a page is made.
  throw Error("Unsupported moderation type");
}

}  // namespace

Ref<UI::UIView> MakeModeration(const Moderate& about) {
  UIReasons::Options page{
      .Title = Strings::moderate, .Heading = HeadingOf(about), .About = User::Find(OffenderOf(about).Id), .Reasons{}};
  for (auto& reason : ModerateReason::AllModerationReasons()) {
    // A subtitle that only repeats the title is left out.
    const bool hasSubtitle = reason.Subtitle && *reason.Subtitle != reason.Title;
    page.Reasons.push_back({.Title = reason.Title,
                            .Subtitle = hasSubtitle ? std::string(*reason.Subtitle) : "",
                            .OnChosen = [about, &reason](UIReasons& reasons) {
                              // The lambdas copy about but refer to the reason, so the list of
                              // reasons has to outlive the page.
                              reasons.RunAsync([&reasons, about, &reason](Ref<AsyncContext>) -> Task<> {
                                if (reason.Type == ModerationType::Unknown)
                                  co_return co_await OfferToUnfollowOrBlock(about);
                                // The page closes only after a measure was sent. If the moderator
                                // cancels, another reason can be chosen.
                                if (co_await ActAsync(about, reason)) ClosePopupOrNavigateBack(reasons);
                              });
                            }});
  }
  return UIReasons::Instantiate(page);
}

}  // namespace Vaziza
