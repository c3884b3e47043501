/*
 * On each display the room directory is fetched and its sections are flattened into one list of
 * rows with name and visitor count. Pressing a row joins nothing by itself: it dispatches a
 * JoinRoomRequest, to which UIFirstPages listens while displayed.
 */
#include "screens/first/UIFirstPlaces.h"

#include "core/signals/RoomSignals.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFirstPlaces, UIView)

namespace {

Ref<Engine::VisualElement> MakePlace(const Ref<RoomInfo>& room) {
  auto row = Engine::Make<Engine::VisualElement>();
  row->AddToClassList("first-places__place");
  auto name = Engine::Make<UILabel>();
  name->AddToClassList("first-places__name");
  name->AddToClassList("one-line");
  name->SetEmojiPrelocalizedText(room->Name);
  auto icon = Engine::Make<Engine::VisualElement>();
  icon->AddToClassList("icon");
  icon->AddToClassList("icon-visitors");
  auto count = UILabel::PreLocalized(fmt::to_string(room->ActiveUsersCount));
  count->AddToClassList("first-places__count");
  for (const Ref<Engine::VisualElement>& part : {Ref<Engine::VisualElement>(name), icon, Ref<Engine::VisualElement>(count)}) {
    row->Add(part);
  }
  // The handler holds its own Ref to the room, so the address is still there after the directory
  // response has gone.
  BindPress(*row, [room] {
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(room->Address)});
  });
  return row;
}

}  // namespace

void UIFirstPlaces::Bind() { _loading->SetDisplay(false); }

void UIFirstPlaces::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Load();
}

void UIFirstPlaces::Load() {
  // Only an empty list shows the loading cell; on a reload the old rows stay until the answer
  // replaces them.
  _loading->SetDisplay(_places->ChildCount() == 0);
  // The awaited response lives until this statement ends, which covers the whole of Show.
  RunAsync([this](Ref<AsyncContext>) -> Task<> { Show(*co_await RoomDirectoryManager::Instance()->GetDirectoryAsync({})); },
           {.modal = false, .disable = false, .callback = [this] { _loading->SetDisplay(false); }});
}

void UIFirstPlaces::Show(const DirectoryResponse& directory) {
  ClearAndDisposeChildren(*_places);
  for (auto& section : directory.Sections) {
    for (auto& entry : section.Entries) {
      // An entry may have no room; it gets no row.
      if (entry.Room) _places->Add(MakePlace(entry.Room));
    }
  }
}

}  // namespace Vaziza::UI
