/*
 * Keeps the list of what has been said at its end while the user is there, counts the lines that
 * come while they read older ones, fades the edges, and opens the menu of a line.
 * OnHistoryScrolled decides whether the list follows, and AddToHistory counts by that. Both depend
 * on OnHistoryResized, which records the size that tells a user's scrolling from a change of
 * layout.
 */
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "engine/device/Plugins.h"
#include "l10n/strings/screens/chat.h"
#include "rooms/RoomInfo.h"
#include "screens/chat/UIChat.h"
#include "screens/chat/UIChatHistoryCell.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/texts/UILabel.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza::UI {

using Engine::VisualElement;
using VirtualWorld::ChatMessageType;

constexpr float FadeZone = 30, NearEnd = 8;

void UIChat::ClearHistory() {
  _lines->ClearAllEntries();
  _newMessages = 0;
  _isFollowing = true;
  ShowNewMessages();
}

// line.From must be set. An own line makes the list follow again, so it is not counted; somebody
// else's is counted only while the user has scrolled away. showAsNew governs the unread mark
// alone, not that count.
void UIChat::AddToHistory(ChatHistoryMessage line, bool showAsNew) {
  const bool isOwn = line.From->IsLocal();
  if (isOwn) _isFollowing = true;
  if (!_isFollowing) ++_newMessages;
  // Only who reads, or writes, has seen it.
  if (isOwn) _historyUnreadIndicator->SetDisplay(false);
  else if (showAsNew && !_isHistoryShown) _historyUnreadIndicator->SetDisplay(true);
  // line is moved away here, so whatever is needed from it has to be read above.
  _lines->AddChatMessage(std::move(line));
  ShowNewMessages();
  FadeHistory();
}

void UIChat::OnHistoryScrolled() {
  const auto& list = *_historyCells->Collection()->ScrollView();
  // In a list of another size the lines move by themselves: nobody has turned to older ones.
  const bool isUsersWish = _historyCells->Collection()->Layout().Size() == _historySize;
  // With a scrollable size of 1000, an offset of 992 still follows and 991 does not.
  if (isUsersWish) _isFollowing = list.Value() >= list.ScrollableSize() - NearEnd;
  if (_isFollowing && std::exchange(_newMessages, 0) > 0) ShowNewMessages();
  FadeHistory();
}

void UIChat::OnHistoryResized() {
  const Vector2 size = _historyCells->Collection()->Layout().Size();
  // The exchange stands first so that the new size is stored even when the list is not following;
  // otherwise later scrolling would still be taken for a change of layout.
  if (std::exchange(_historySize, size) != size && _isFollowing) ScrollToEndOfHistory();
  else FadeHistory();
}

void UIChat::ScrollToEndOfHistory() {
  _historyCells->Collection()->ScrollView()->CancelAnimation();
  _historyCells->Collection()->ScrollToEnd();
  _isFollowing = true;
  _newMessages = 0;
  ShowNewMessages();
  FadeHistory();
}

// by counts viewports: -1 at offset 900 with a viewport of 400 leads to 500.
void UIChat::TurnHistoryPage(int by) {
  auto& list = *_historyCells->Collection()->ScrollView();
  list.ScrollToOffset(list.Value() + static_cast<float>(by) * list.ViewportSize());
}

void UIChat::ShowNewMessages() {
  _newMessagesIndicator->SetDisplay(_newMessages > 0);
  if (_newMessages > 0) _newMessagesIndicatorLabel->SetPluralText(Strings::num_new_messages, _newMessages);
}

// Lines go out at the edges behind which there are more.
void UIChat::FadeHistory() {
  auto fade = [this] {
    const auto& list = *_historyCells->Collection()->ScrollView();
    const float height = list.ViewportSize(), offset = list.Value();
    if (!(height > 0)) return;
    for (auto& [cell, index] : _historyCells->VisibleCells()) {
      auto* line = dynamic_cast<UIChatHistoryCell*>(cell.get());
      const float center = _historyCells->Collection()->WorldToLocal(cell->WorldBound()).Center().y;
      if (!line || std::isnan(center)) continue;
      float opacity = 1;
      // Both edges can dim a line, and the smaller value wins: in a height of 400, a center at 390
      // gives 10 / 30 = 0.33, unless the list is at its end. Centers beyond a fading edge come out
      // negative and are clamped to 0.
      if (offset > 0) opacity = std::min(opacity, center / FadeZone);
      if (!list.IsAtEnd()) opacity = std::min(opacity, (height - center) / FadeZone);
      line->Content().Style().SetOpacity(std::clamp(opacity, 0.0f, 1.0f));
    }
  };
  fade();
  _fading = Schedule(fade);  // lines that have just come, or moved, have their places then
}

void UIChat::ShowHistory() {
  _isHistoryShown = true;
  AddToClassList("chat--show-history");
  _historyUnreadIndicator->SetDisplay(false);
  ScrollToEndOfHistory();
  _leavingHistory = BackPressDispatcher::AddCallback([this] {
    if (!_historyButton->IsDisplayed()) return false;  // large screens always have it
    HideHistory();
    return true;
  });
  TellWhetherUnfolded();
}

void UIChat::HideHistory() {
  _isHistoryShown = false;
  // Without this, going back would still be caught after the history is hidden.
  _leavingHistory.Close();
  RemoveFromClassList("chat--show-history");
  TellWhetherUnfolded();
}

void UIChat::ToggleHistory() { _isHistoryShown ? HideHistory() : ShowHistory(); }

// Offers to copy, translate or report the line and to visit its sender. The actions run after this
// has returned, so they hold copies of the words and the user, not the references passed in.
void UIChat::OnChatEventClicked(const ChatHistoryMessage& line, ITranslatable& text) {
  const auto user = line.From;
  const std::string words = text.TextToCopy();
  UIActionSheet::Category about;
  using enum ChatMessageType;
  if (line.ReactionId.empty() && line.Type != RoomBoost && line.Type != Tip && line.Type != System) {
    about.Buttons.push_back({.Icon = "icon-copy", .Title = Strings::copy_text,
                             .Action = [words] { Engine::Plugins::Current().clipboard->SetText(words); }});
  }
  if (text.CanTranslate()) {
    auto* label = dynamic_cast<VisualElement*>(&text);
    // The label may be gone by the time of the press, so only a weak reference is kept and cast
    // back to ITranslatable then; if either step fails, nothing happens.
    about.Buttons.push_back({.Icon = "icon-translate",
                             .Title = text.IsTranslated() ? Strings::see_original : Strings::translate,
                             .Action = [weak = label ? Weak<VisualElement>(label->Share()) : Weak<VisualElement>()] {
                               const auto element = weak.lock();
                               if (auto* shown = dynamic_cast<ITranslatable*>(element.get())) {
                                 shown->ToggleTranslation();
                               }
                             }});
  }
  const std::string room = _room && _room->Info() ? _room->Info()->Id : std::string();
  // The subject is created now, while the sheet is built, not at the press. A null one, as the
  // base class returns, sends no signal.
  about.Buttons.push_back({.Icon = "icon-report",
                           .Title = Strings::report_chat,
                           .Type = UIActionSheet::ButtonType::Destructive,
                           .Action = [subject = CreateChatReportSubject(user->Id, words, room)] {
                             if (subject) Signal::Dispatch(Signals::OpenReport{subject});
                           }});
  UIActionSheet::Category sender{{{.Icon = "icon-profile", .Title = Strings::visit_profile,
                                   .Action = [user] { ScheduleCommand(RouteToUserProfile{.User = user}); }}}};
  ScheduleCommand(OpenPopup{.View = UIActionSheet::Instantiate({.Categories = {std::move(about), std::move(sender)}}),
                            .Config = PopupConfig::ActionSheet()});
}

Ref<IReportSubject> UIChat::CreateChatReportSubject(const std::string&, const std::string&, const std::string&) {
  return nullptr;
}

}  // namespace Vaziza::UI
