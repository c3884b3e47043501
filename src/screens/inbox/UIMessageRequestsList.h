#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class ConversationsProvider;
class UICollectionCells;
class UILabel;

// All conversations of one kind: above all those of people who wait to be let in.
class UIMessageRequestsList : public UINavigationView {
  VIEW(UIMessageRequestsList)

 public:
  using Filter = fbs::networking::socket::inbox::ConversationFilterType;
  static Ref<UIMessageRequestsList> Instantiate(Filter filter);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void SetChoosing(bool isChoosing);
  void DeleteChosen();
  void LeaveIfAnswered();

  BIND(VisualElement, _editButton);
  BIND(UILabel, _editButtonLabel);
  BIND(UICollectionCells, _conversations);
  BIND(VisualElement, _selectAll);
  BIND(VisualElement, _deleteConversations);
  Filter _filter{};
  Ref<ConversationsProvider> _provider;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
