#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIRoomsSearch;
class UITextField;

// A page that finds rooms, and nothing else.
class UIRoomSearch : public UINavigationView {
  VIEW(UIRoomSearch)

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UITextField, _search);
  BIND(UIRoomsSearch, _rooms);
};

}  // namespace Vaziza::UI
