/*
 * Shows one post in a drawer and logs, when the view is about to be disposed of, how long it was
 * open and how far it was scrolled. Open makes the view, fills it through SetUp and only then
 * schedules the command that presents it. While it is open, the scroll callback from Bind records
 * the furthest position, which OnWillDispose turns into a percentage.
 */
#include "screens/feed/UIWhatsNewPopup.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/SessionEvents.h"
#include "commands/Account.h"
#include "commands/PopupCommands.h"
#include "core/RichText.h"
#include "l10n/CustomaryDate.h"
#include "screens/feed/posts/UIPostCells.h"
#include "screens/feed/posts/UIPostHeader.h"
#include "screens/feed/posts/UIPostReaction.h"
#include "ui/UIViewExtensions.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWhatsNewPopup, UIView)

void UIWhatsNewPopup::Open(Ref<UserPost> post, Ref<const void> lease) {
  auto popup = UIView::Instantiate<UIWhatsNewPopup>();
  // The callback does nothing itself: it is there for its capture, which holds the lease for as
  // long as the popup holds the callback.
  WhenGone(*popup, [lease = std::move(lease)] {});
  popup->SetUp(std::move(post));
  ScheduleCommand(OpenPopup{.View = popup, .Config = PopupConfig::ActionSheet()});
}

void UIWhatsNewPopup::Bind() {
  const std::pair<Engine::VisualElement*, SocialMediaUrl> ways[] = {
      {&*_instagramButton, SocialMediaUrls::Instagram}, {&*_twitterButton, SocialMediaUrls::Twitter},
      {&*_discordButton, SocialMediaUrls::Discord}};
  for (auto& [button, url] : ways) BindPress(*button, [url] { ScheduleCommand(RouteToSocialUrl{url}); });
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  _scrollView->RegisterValueChangedCallback([this](auto& change) {
    // Only the maximum is kept, so scrolling back up doesn't lower what is logged.
    _furthest = std::max(_furthest, change.newValue);
  }).Keep();
}

void UIWhatsNewPopup::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView.Get()}));
}

void UIWhatsNewPopup::SetUp(Ref<UserPost> post) {
  _post = std::move(post);
  _openedAt = Clock::Current().Seconds();
  _date->SetPrelocalizedText(Localization::CustomaryDate(_post->Time, "MMMM dd, yyyy"));
  const auto cell = InstantiatePostCell(*_post, {});
  // The cast also gives null when there is no cell, so this may stand before the check for one.
  if (auto* written = dynamic_cast<UIPostCell*>(cell.get())) {
    written->Header().SetDisplay(false);
    written->Reaction().SetupForWhatsNew();
    written->Insert(written->IndexOf(&written->Reaction()), _header.Get());  // between the picture and the words
  }
  // The post and the time are set by now, so closing is still logged for a post that has no cell.
  if (!cell) return;
  _postContainer->Add(cell);
  cell->BindItem(std::make_shared<UIFeedPostDisplayItem>(_post, true, true));
}

void UIWhatsNewPopup::OnWillDispose() {
  if (!_post) return;
  const float height = _scrollView->ViewportSize(), content = _scrollView->ContentSize();
  // Content of 1500 in a viewport of 600 can scroll by 900, so a furthest position of 450 is
  // logged as 50. Content that fits counts as 0, which also avoids a division by zero, and the cap
  // holds when the scroll goes past the end.
  const float read = content > height ? std::min(_furthest / (content - height), 1.0f) : 0;
  Analytics::Log(Analytics::WhatsNewPopupClosed{
      .post_id = _post->Id,
      .post_caption_first_50 = ToUtf8(ToUtf16(RichTextUtils::RemoveAllTags(_post->Caption)).substr(0, 50)),
      .time_spent_open = int(std::nearbyint(Clock::Current().Seconds() - _openedAt)),
      .max_percent_content_scrolled = int(std::nearbyint(read * 100)),
      .content_height = int(std::nearbyint(content)),
      .scroll_container_height = int(std::nearbyint(height))});
}

}  // namespace Vaziza::UI
