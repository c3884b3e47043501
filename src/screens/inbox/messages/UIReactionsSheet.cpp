/*
 * Shows a tab for each kind of reaction to a message, with its count, and below them the users who
 * chose the selected one. Open copies the message's id and the reaction ids into the sheet, so
 * later changes to the message do not shift the tabs. Select marks a tab and gives the list a new
 * provider, which fetches its users page by page.
 */
#include "screens/inbox/messages/UIReactionsSheet.h"

#include "commands/People.h"
#include "l10n/EmojiUtils.h"
#include "l10n/NumberText.h"
#include "screens/inbox/UIPickUserCell.h"
#include "screens/inbox/pickers/PickerSheet.h"
#include "social/UniversalReactionManager.h"
#include "social/User.h"
#include "social/inbox/Message.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIReactionsSheet, UIView)

namespace {

class ReactionsProvider final : public UICollectionAsyncProvider<Ref<User>> {
 public:
  ReactionsProvider(std::string messageId, std::string reactionId)
      : _messageId(std::move(messageId)), _reactionId(std::move(reactionId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto found = co_await Module::Get<UniversalReactionManager>().GetMessageReactions(
        _messageId, _reactionId, page.Last ? std::optional(page.Last->Id) : std::nullopt);
    co_return PrefetchResult(std::move(found.Users), found.HasMore);
  }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIPickUserCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    const auto& user = Items()[index];
    // The press keeps its own reference to the user, so it does not depend on the list's items
    // staying as they are.
    static_cast<UIPickUserCell&>(cell).Show(user, false, [user] { ScheduleCommand(RouteToUserProfile{.User = user}); });
  }

  const std::string _messageId, _reactionId;
};

}  // namespace

void UIReactionsSheet::Open(const Ref<Inbox::Message>& message) {
  // Without reactions nothing opens. Select(0) below needs at least one id.
  if (message->Reactions.empty()) return;
  auto sheet = UIView::Instantiate<UIReactionsSheet>();
  sheet->_messageId = message->Id;
  for (int i = 0; i < int(message->Reactions.size()); ++i) {
    const auto& reaction = message->Reactions[i];
    // Ids and tabs are added in step, so position i means the same reaction in both; Select relies
    // on that.
    sheet->_reactionIds.push_back(reaction.ReactionId);
    auto tab = UILabel::EmojiPrelocalized(
        fmt::format("{} {}", EmojiUtils::UnicodeEmojiNameToSprite(reaction.ReactionId), WithCommas(reaction.Count)));
    tab->AddToClassList("pill");
    BindPress(*tab, [sheet = sheet.get(), i] { sheet->Select(i); });
    sheet->_tabsContainer->Add(std::move(tab));
  }
  // Only now are there tabs to mark and an id to list.
  sheet->Select(0);
  OpenPickerSheet(std::move(sheet), 440);
}

void UIReactionsSheet::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _users->Collection()->ScrollView()}));
}

void UIReactionsSheet::Select(int index) {
  for (int i = 0; i < _tabsContainer->ChildCount(); ++i) {
    _tabsContainer->ElementAt(i)->SetCheckedPseudoState(i == index);
  }
  // A new provider starts again at the first page, so pressing the selected tab once more also
  // loads its users anew.
  _users->SetProvider(std::make_shared<ReactionsProvider>(_messageId, _reactionIds[size_t(index)]));
}

}  // namespace Vaziza::UI
