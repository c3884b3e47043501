/*
 * Declares the layers of the chat history: a provider that owns the lines, a cell that shows one
 * of them, and the label with its text. Presses travel the other way, from the cell's callbacks to
 * the two functions given to the provider.
 */
#pragma once
#include "screens/chat/ChatHistory.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UICollectionProvider.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/texts/UITranslatableLabel.h"

namespace Vaziza::UI {

class UIUserThumbnail;

// What somebody said, with whom it was said to in front. A name in it leads to that person, if they are in the room.
class UIChatMessage final : public UITranslatableLabel {
  ELEMENT(UIChatMessage)

 public:
  UIChatMessage();
  void BindMessage(const ChatHistoryMessage& line);
  void HandleLinkClick(const std::string& link) override;
};

class UIChatHistoryCell final : public UIRecyclableCell, public IResizeableCell {
  VIEW(UIChatHistoryCell)

 public:
  void BindContent(const ChatHistoryMessage& line);
  Engine::VisualElement& Content() { return *_content; }
  UIChatMessage& Message() { return *_chatMessage; }

  // Set anew by BindCell for the line shown; either may be null, and then its press does nothing.
  std::function<void()> OnLongPress, OnUserClicked;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void UpdateResizeableCell() override {}

 private:
  BIND(Engine::VisualElement, _content);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UIChatMessage, _chatMessage);
};

class UIChatHistoryProvider final : public UICollectionProvider {
 public:
  using OnLineClicked = std::function<void(const ChatHistoryMessage& line, ITranslatable& text)>;
  using OnUserClicked = std::function<void(const ChatHistoryMessage& line)>;
  UIChatHistoryProvider(OnLineClicked onLineClicked, OnUserClicked onUserClicked)
      : _onLineClicked(std::move(onLineClicked)), _onUserClicked(std::move(onUserClicked)) {}

  void AddChatMessage(ChatHistoryMessage line);
  void RemoveUnheard(int id);
  void ClearAllEntries();

  // Lines can be stored before this is called, so all those kept so far get their cells here.
  void Bind() override { AddCells(int(_lines.size())); }
  Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UIChatHistoryCell>(); }
  void BindCell(UIView& cell, int index) override;

 private:
  // In the order of the cells: the line at index 2 belongs to cell 2.
  std::vector<ChatHistoryMessage> _lines;
  // BindCell's callbacks call both functions without a check, so neither may be empty.
  const OnLineClicked _onLineClicked;
  const OnUserClicked _onUserClicked;
};

}  // namespace Vaziza::UI
