/*
 * Puts stored chat lines on the screen in cells that are used again. The provider keeps the lines
 * and announces each change to the list; BindCell then fills a cell from the line at its index,
 * and the cell passes that line on to its text. Lines and cells must therefore keep the same
 * order.
 */
#include "screens/chat/UIChatHistoryCell.h"

#include "commands/People.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/texts/UrlDecorator.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza::UI {

using VirtualWorld::ChatMessageType;

// --- The text

ELEMENT_CLASS(UIChatMessage, UITranslatableLabel)

UIChatMessage::UIChatMessage() {
  SetEnableRichText(true);
  SetAppearance(Appearance::Short);
  SetEntityUrlDecoration(EntityUrlDecorationOption::All);
  SetOnLinkPress([this](const std::string& link) { HandleLinkClick(link); });
}

void UIChatMessage::BindMessage(const ChatHistoryMessage& line) {
  const auto texts = UI::Format(line);
  SetPrefix(texts.Prefix);
  SetTranslatedContent(texts.Message, texts.OriginalMessage, {.isTrusted = true});
  // Only somebody else's line whose shown words differ from the original can be switched between
  // the two.
  if (line.From && !line.From->IsLocal() && texts.Message != texts.OriginalMessage) EnableTranslation(line.Language);
}

// "@Ann" finds a player named "ann", since case is ignored. Without a current room, in a 3D one or
// with nobody of that name, the press does nothing.
void UIChatMessage::HandleLinkClick(const std::string& link) {
  if (!link.starts_with('@')) return UITranslatableLabel::HandleLinkClick(link);
  const auto* room = VirtualWorld::Room::Current();
  if (!room || room->Is3D()) return;
  for (auto* player : room->Players()) {
    if (ToLower(player->Name()) == ToLower(link.substr(1))) return ScheduleCommand(OpenMiniProfile{player->User()});
  }
}

// --- A line

VIEW_CLASS(UIChatHistoryCell, UIRecyclableCell)

void UIChatHistoryCell::Bind() {
  BindPress(*this, nullptr, {.onLongPress = [this] {
    if (OnLongPress) OnLongPress();
  }, .effect = PressEffect::NONE});
  _thumbnail->SetUserClickListener([this](auto&) {
    if (OnUserClicked) OnUserClicked();
  });
  _thumbnail->SetShowOnlineIndicator(false);
  _chatMessage->OnValueUpdated = [this] { NotifyCellSizeUpdated(); };
}

// The cell may have shown another line before, so classes and thumbnail are set both ways.
void UIChatHistoryCell::BindContent(const ChatHistoryMessage& line) {
  SetChatClasses(*_content, line.Type, line.IsWhisper);
  _content->EnableInClassList("chat-history-cell--unheard", line.UnheardId != 0);
  const bool hasFace = line.From && line.Type != ChatMessageType::RoomBoost && line.Type != ChatMessageType::Tip;
  _thumbnail->SetDisplay(hasFace);
  if (hasFace) _thumbnail->Load(line.From);
  _chatMessage->BindMessage(line);
}

void UIChatHistoryCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnLongPress = OnUserClicked = nullptr;
}

// --- All of them

void UIChatHistoryProvider::AddChatMessage(ChatHistoryMessage line) {
  // The line is stored first because BindCell looks it up by index.
  _lines.push_back(std::move(line));
  PerformUpdates([this] { AddCells(1); });
}

// id must not be 0, which lines that are not unheard carry: the first of them would go. An unknown
// id changes nothing.
void UIChatHistoryProvider::RemoveUnheard(int id) {
  const auto found = std::ranges::find(_lines, id, &ChatHistoryMessage::UnheardId);
  if (found == _lines.end()) return;
  const int index = int(found - _lines.begin());
  _lines.erase(found);
  PerformUpdates([this, index] {
    if (Cells()) Cells()->RemoveCells(index, 1);
  });
}

void UIChatHistoryProvider::ClearAllEntries() {
  PerformUpdates([this] {
    if (Cells()) Cells()->RemoveAllCells();
  });
  _lines.clear();
}

void UIChatHistoryProvider::BindCell(UIView& cell, int index) {
  auto& shown = static_cast<UIChatHistoryCell&>(cell);
  // A copy, since the callbacks keep it: an index or a reference could go wrong once lines are
  // added or removed.
  const auto line = _lines.at(size_t(index));
  shown.BindContent(line);
  shown.OnUserClicked = [this, line] { _onUserClicked(line); };
  shown.OnLongPress = [this, line, &shown] { _onLineClicked(line, shown.Message()); };
}

}  // namespace Vaziza::UI
