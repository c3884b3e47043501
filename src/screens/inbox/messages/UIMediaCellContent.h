#pragma once
#include "screens/inbox/messages/MessageContent.h"

namespace Vaziza::UI {

// The photos, films and GIFs of a message, side by side.
class UIMediaCellContent : public UIView, public IMessageContent {
  VIEW(UIMediaCellContent)

 public:
  static constexpr int MostColumns = 3;

  void Show(const Ref<Inbox::Message>& message, float width);
  static std::vector<Inbox::MessageMedia> MediaOf(const Inbox::Message& message);  // as many as are shown
  void ForgetCallbacks() override;

  struct Grid {
    int Columns = 0;
    Vector2 Tile;
  };
  static Grid LayOut(std::span<const Inbox::MessageMedia> media, float width, float maxHeight);

 protected:
  void Bind() override;

 private:
  void AddTile(int index);
  void UpdateSize();
  void Press(int index, bool isLong);

  BIND(VisualElement, _container);
  BIND(VisualElement, _contentUnavailableContainer);
  Ref<Inbox::Message> _message;
  std::vector<Inbox::MessageMedia> _media;
  float _width = 0;
};

}  // namespace Vaziza::UI
