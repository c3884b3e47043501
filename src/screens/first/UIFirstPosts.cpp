/*
 * Shows the timeline under a navigation bar and lets the user add a post. Load asks the session
 * for the posts and Show replaces all rows with the answer; it runs on a stale display, on a pull
 * to refresh and when a new session begins. Post sends the caption and puts the returned post on
 * top without loading the rest again. The empty state follows the number of rows.
 */
#include "screens/first/UIFirstPosts.h"

#include "core/signals/AppSignals.h"
#include "l10n/Strings.h"
#include "net/ISession.h"
#include "screens/first/UIFirstSettings.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFirstPosts, UINavigationView)

namespace feed = fbs::networking::socket::feed;

namespace {

Ref<Engine::VisualElement> MakePost(const fbs::feed::Post& post) {
  auto view = Engine::Make<Engine::VisualElement>();
  view->AddToClassList("first-posts__post");
  // Author and user are both optional in the message; without them the name is left blank.
  auto* user = post.author() ? post.author()->user() : nullptr;
  auto author = UILabel::PreLocalized(user ? flatbuffers::GetString(user->display_name()) : "");
  author->AddToClassList("first-posts__author");
  view->Add(author);
  // GetString copies out of the buffer and gives an empty string for an absent field, so the view
  // outlives the response and a post without a caption gets no label.
  if (auto text = flatbuffers::GetString(post.caption()); !text.empty()) {
    auto caption = Engine::Make<UILabel>();
    caption->AddToClassList("first-posts__caption");
    caption->SetSocialEmojiText(std::move(text));
    view->Add(caption);
  }
  if (auto url = flatbuffers::GetString(post.media_url()); !url.empty()) {
    auto picture = Engine::Make<UIImage>();
    picture->SetHasSkeleton(true);
    picture->SetScaling(Engine::ScaleMode::ScaleAndCrop);  // also when the screen turns
    picture->Load(std::move(url), {.resizeMode = ImageResizeMode::ScaleToFill});
    picture->AddToClassList("first-posts__picture");
    view->Add(picture);
  }
  return view;
}

}  // namespace

void UIFirstPosts::Bind() {
  NavigationItem().SetTitle(Strings::feed);
  auto settings = Engine::Make<UIButton>();
  settings->SetName("_settings");
  settings->AddToClassList("button-default-transparent");
  settings->AddToClassList("first__settings");
  auto icon = Engine::Make<Engine::VisualElement>();
  icon->AddToClassList("icon");
  icon->AddToClassList("icon-settings");
  settings->Add(icon);
  // The controller is looked up at the press, not here, as the view need not be on one yet while
  // it is being bound.
  BindPress(*settings, [this] { NavigationController()->Push(Instantiate<UIFirstSettings>()); });
  NavigationItem().SetRight(settings);
  _nothing->SetDisplay(false);
  _loading->SetDisplay(false);
  _refresh->OnRefresh = [this] { Load(); };
  _caption->RegisterCallback<ReturnEvent>([this](auto&) { Post(); }).Keep();
  BindPress(*_post, [this] { Post(); });
}

void UIFirstPosts::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) { Load(); });  // what the last one was asked is lost
  // Coming back to posts that are still fresh keeps the rows and sends nothing.
  if (IsStale()) Load();
}

void UIFirstPosts::Load() {
  // With rows already there, a reload goes on behind them and the loading cell stays hidden.
  _loading->SetDisplay(_posts->ChildCount() == 0);
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        WireBuilder builder;
        auto request = feed::CreateGetTimelineRequest(builder);
        Show(*co_await _session->Send<feed::GetTimelineResponse>(std::move(builder), request));
        // An exception from Send skips this, along with Show, so the old rows stay.
        EndLoading();
      },
      {.modal = false, .disable = false, .callback = [this] {
         _loading->SetDisplay(false);
         _refresh->SetRefreshing(false);
       }});
}

void UIFirstPosts::Show(const feed::GetTimelineResponse& timeline) {
  ClearAndDisposeChildren(*_posts);
  // An absent vector is a null pointer in FlatBuffers, not an empty list, so it has to be tested
  // before the loop.
  if (timeline.posts()) {
    for (auto* post : *timeline.posts()) _posts->Add(MakePost(*post));
  }
  _nothing->SetDisplay(_posts->ChildCount() == 0);
}

void UIFirstPosts::Post() {
  auto text = std::string(Trim(_caption->Value()));
  // A caption of nothing but spaces is not sent, and the field keeps it.
  if (text.empty()) return;
  RunAsync([this, text](Ref<AsyncContext>) -> Task<> {
    WireBuilder builder;
    // FlatBuffers can't build a string while a table is open, so the text is written before the
    // request builder starts.
    auto caption = builder.Text(text);
    feed::CreatePostRequestV2Builder request(builder);
    request.add_caption(caption);
    auto answer = co_await _session->Send<feed::CreatePostResponse>(std::move(builder), request.Finish());
    // Cleared only once the answer is here: if Send throws, the user still has the text.
    _caption->SetValue("");
    if (answer->post()) _posts->Insert(0, MakePost(*answer->post()));
    _nothing->SetDisplay(false);
  });
}

}  // namespace Vaziza::UI
