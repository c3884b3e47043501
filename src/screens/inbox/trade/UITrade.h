/*
 * Declares the trade panel and the cell for one place of an offer. The panel keeps the last trade
 * it was told about, the step derived from it and one Row of cells for each side. Requests, timers
 * and loading views are held in members, so a later event can replace or end them.
 */
#pragma once
#include "core/Newest.h"
#include "social/inbox/Gift.h"
#include "social/inbox/ITradePanel.h"
#include "social/inbox/TradeStep.h"
#include "ui/UIView.h"

namespace Vaziza {
namespace Inbox {
struct TradeChange;
struct TradeMessage;
}  // namespace Inbox

namespace UI {

class UIButton;
class UIImage;
class UILabel;
class UIUserThumbnail;

// One place of an offer.
class UITradeItemCell : public UIView {
  VIEW(UITradeItemCell)

 public:
  void Show(const GameItem* item, bool isMine, bool isLocked);  // none: an empty place

 private:
  BIND(UIImage, _itemImage);
  BIND(VisualElement, _plusIcon);
  BIND(UILabel, _itemAmount);
};

// Two people face each other, and what each gives lies before them.
class UITrade : public UIView, public ITradePanel {
  VIEW(UITrade)

 public:
  // A repeated call with the same partner only replaces the conversation and the token. The
  // conversation may be null, in which case Start begins one.
  void Bind(Ref<User> partner, Ref<Inbox::Conversation> conversation, std::string conversationToken) override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  using Goods = std::vector<Ref<GameItem>>;
  // Remembers what the cells show at the moment, so that ShowSide can tell whether anything has to
  // be drawn.
  struct Row {
    std::vector<Ref<UITradeItemCell>> Cells{};
    Goods Shown{};
    std::optional<bool> WasLocked{};  // none: nothing has been shown
  };

  void Load();
  // Show displays exactly one of the two views, so this becomes true with the first answer, even
  // if that answer is that there is no trade.
  bool IsKnown() const { return _noTradeView->IsDisplayed() || _activeTradeView->IsDisplayed(); }
  void Show(Ref<const Trade> trade);
  void ShowSide(Row& row, const Trade::Side& side, bool isMine);
  void PlayChange(const Trade& before) const;
  void ShowStep();
  void OnCellPress(bool isMine, size_t index);
  void Change(const Ref<const GameItem>& item, int32_t change);
  void Start();
  void Act();
  void Cancel();
  void Run(std::function<Task<>()> work);  // one thing at a time
  void Tell(const Inbox::TradeMessage& step, const Inbox::TradeChange* change = nullptr);
  int SecondsLeft() const;  // to look at what has changed
  void GiveTimeToLook();

  BIND(VisualElement, _failed);
  BIND(VisualElement, _noTradeView);
  BIND(UIUserThumbnail, _meAlone);
  BIND(UIUserThumbnail, _partnerAlone);
  BIND(UIButton, _startATradeButton);
  BIND(VisualElement, _activeTradeView);
  BIND(VisualElement, _traderOne);
  BIND(UIUserThumbnail, _traderOneFigure);
  BIND(UILabel, _traderOneName);
  BIND(VisualElement, _traderOneIcon);
  BIND(VisualElement, _traderOneItems);
  BIND(VisualElement, _traderTwo);
  BIND(UIUserThumbnail, _traderTwoFigure);
  BIND(VisualElement, _traderTwoIcon);
  BIND(VisualElement, _traderTwoItems);
  BIND(UILabel, _warningLabel);
  BIND(UILabel, _waitingToCollectLabel);
  BIND(UIButton, _cancelTradeButton);
  BIND(UIButton, _actionButton);
  BIND(VisualElement, _actionButtonIcon);
  BIND(UILabel, _actionButtonLabel);
  Ref<User> _partner;
  Ref<Inbox::Conversation> _conversation;
  std::string _token;
  // Null both before the first answer and when there is no trade; IsKnown tells these apart.
  Ref<const Trade> _trade;
  Row _mine, _theirs;
  // Keeps its last value after a trade ends, and Show reads it then to see whether the goods were
  // being collected.
  TradeStep _step = TradeStep::Lock;
  // In seconds of Clock::Current; 0 means at once.
  double _readyAt = 0;  // when the button may be pressed
  bool _isBusy = false;
  Connection _ticking, _starting;
  Newest _loading;
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
