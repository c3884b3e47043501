/*
 * Lets a user edit the room held by a RoomDesign, while the original stays at hand for comparison,
 * camera settings and rights. Presses, keys and the picker act on the selected piece or on the one
 * in the hand, and pass the edits to the design. The design reports back through OnChanged and
 * OnOthersChanged, which bring selection, picker and buttons up to date. InstantiateAsync opens
 * the design before SetUp connects it, so what may run earlier checks for it. Loading, asking and
 * saving are asynchronous, and state is checked again after they have been awaited.
 */
#include "screens/designer/UIRoomDesigner.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RoomEvents.h"
#include "commands/Main.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "device/audio/AVManager.h"
#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/Gestures.h"
#include "device/input/InputManager.h"
#include "device/input/InputSignals.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Panel.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "l10n/RightToLeft.h"
#include "l10n/strings/screens/designer.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/BackdropsManager.h"
#include "rooms/RoomInfo.h"
#include "screens/designer/RoomDesignManager.h"
#include "screens/designer/UIFurniturePicker.h"
#include "screens/designer/UISetTeleportDestination.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UIErrorPopup.h"
#include "social/Crew.h"
#include "social/User.h"
#include "ui/KeyboardFocus.h"
#include "ui/buttons/UndoKeys.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/Ask.h"
#include "ui/popups/PopupKeys.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomDesigner, UIView)

using namespace VirtualWorld;
using fbs::furniture::FurnitureDesignAction;
using fbs::furniture::FurnitureType;

namespace {

constexpr int MostSteps = 10;  // of what moves by itself: how often, how fast

std::string BackdropOf(const Room2D& room) { return room.Backdrop() ? room.Backdrop()->DescriptorId : std::string(); }

// Compares the design with the original, so it has to run before saving brings the two together. A
// backdrop without a descriptor leaves its id and name unset, and the owner is a user, else a
// crew, else "N/A".
void LogSaved(Room2D& original, const Room2D& room, double minutes) {
  const auto& info = *original.Info();
  const auto descriptor = FindDescriptor<FurnitureDescriptor>(BackdropOf(room));
  const auto crew = info.OwnerCrew;
  const auto none = std::string("N/A");
  Analytics::Log(Analytics::DesignModeRoomSaved{
      .room_name = info.Name,
      .room_id = original.Id(),
      .background_changed = BackdropOf(original) != BackdropOf(room),
      .background_id = descriptor ? std::optional(descriptor->Id) : std::nullopt,
      .background_name = descriptor ? std::optional(descriptor->Name) : std::nullopt,
      .role = original.IsOwner(User::Local().get()) ? "owner" : original.CanDesign() ? "designer" : "regular",
      .owner_username = info.Owner ? info.Owner->Name : crew ? crew->Name : none,
      .owner_id = info.Owner ? info.Owner->Id : crew ? crew->Id : none,
      .time_spent_minutes = minutes});
}

}  // namespace

// The sound is named by a pointer to a member of RoomDesignManager and looked up when it is
// played. Without an AVManager there is silence.
void UIRoomDesigner::Play(Ref<AudioShader> RoomDesignManager::*sound) {
  if (auto* sounds = AVManager::Instance()) sounds->PlaySound(Module::Get<RoomDesignManager>().*sound);
}

Task<Ref<UIRoomDesigner>> UIRoomDesigner::InstantiateAsync(Room2D& room) {
  const Engine::Handle original(&room);
  auto design = co_await RoomDesign::OpenAsync(original);
  auto view = Instantiate<UIRoomDesigner>();
  view->SetUp(std::move(design), *original);
  co_return view;
}

void UIRoomDesigner::SetUp(std::unique_ptr<RoomDesign> design, Room2D& original) {
  // What follows reads _design and _original, so both are set first.
  _design = std::move(design);
  _original = &original;
  _openedAt = Clock::Current().Seconds();
  PlaceCamera();
  _gestureHandler = _design->Room().CreateGestureHandler();
  _design->OnChanged = [this](Furniture* selected) {
    Select(selected);
    _furniturePicker->SelectBackdrop(BackdropOf(_design->Room()));
    // Select updates the buttons only if the selection changes. Undo, redo and save depend on each
    // edit, hence the extra call.
    UpdateUI();
  };
  _design->OnOthersChanged = [this] {
    // The change may have taken away the very piece that was being moved. New pieces are left
    // alone, since they have no selection while they load.
    if (_hand && !_hand->isNew && !_selection) Drop(true);
    _furniturePicker->SelectBackdrop(BackdropOf(_design->Room()));
    ShowTile();
    UpdateUI();
  };
  _closing = Signal::AddListener<Signals::WindowCloses>([this](auto& signal) {
    // The window gets a question to await rather than an answer. The captured reference keeps this
    // view alive until it is answered.
    if (_design && _design->IsModified()) *signal.MayClose = [self = Share(), this] { return MayLeaveAsync(); };
  });
  SetUpPicker();
  UpdateUI();
}

static Vector2 DisplaySize() { return {Screen::DisplayWidth(), Screen::DisplayHeight()}; }

void UIRoomDesigner::PlaceCamera() {
  // FollowScreen compares this with the display at the first layout, to see whether the camera was
  // placed for another shape.
  _cameraDisplay = DisplaySize();
  auto& room = _design->Room();
  if (auto* camera = room.AvatarCamera.Get(); camera && _original && _original->AvatarCamera) {
    // On upright screens: below by the furniture, less by the buttons above.
    const float hiddenHeight = UIFurniturePicker::IsLow() ? 210 : 276;
    constexpr float panelWidth = 384;    // at the end of other screens
    constexpr float wallHeight = 3;
    Vector3 middle = room.WorldBounds.center;
    middle.y = room.WorldBounds.Min().y + wallHeight / 2;
    // Zoom and offset start from the original camera each time, so placing it repeatedly doesn't
    // add up.
    camera->CopyFrom(*_original->AvatarCamera);
    camera->Center(middle, 0);
    if (Screen::IsLandscape()) {
      // The width beside the panel, in units of the display height: 1184 by 800 leaves (1184 -
      // 384) / 800 = 1.
      const float free = (Screen::DisplayWidth() - panelWidth) / Screen::DisplayHeight();
      const auto size = room.Layout->Size();
      // The width of the floor seen along its diagonal, as the zoom that would show all of it. A
      // floor of 8 by 8 with free = 1 needs 16 * 1.414 / 2 = 11.3.
      const float whole = float(size.x + size.y) * std::numbers::sqrt2_v<float> / 2 / free;
      constexpr float farthest = 1.6f;  // large rooms are seen in parts, here as before
      // With a zoom of 10, the limit is 16, so 11.3 is taken. With a zoom of 7, the limit is 11.2,
      // and the zoom stays at 7. The maximum keeps small rooms from being brought closer than
      // before.
      if (whole < farthest * camera->Zoom()) camera->SetZoom(std::max(camera->Zoom(), whole));
      const float hidden = panelWidth / Screen::DisplayHeight() * (Localization::RightToLeft::IsEnabled() ? -1 : 1);
      // Half of the hidden width moves the room to the middle of what is free. With a zoom of 10
      // and a height of 800, it is 10 * 0.48 / 2 = 2.4, in the other direction if the layout runs
      // from right to left.
      camera->SetOffset({camera->Zoom() * hidden / 2, 0, 0});
    } else {
      // The same for the height: 276 hidden of 800 at a zoom of 10 gives an offset of -1.725,
      // which raises the room on the screen.
      camera->SetOffset({0, -camera->Zoom() * hiddenHeight / Screen::DisplayHeight() / 2, 0});
    }
  }
  room.UpdateVirtualCameras();
}

void UIRoomDesigner::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  FollowScreen();
}

void UIRoomDesigner::FollowScreen() {
  const ScreenShape screen{Layout().Size(), Screen::IsLandscape()};
  EnableInClassList("room-designer--low", UIFurniturePicker::IsLow());
  // An empty size is not recorded, so the first real layout still counts as the first one.
  if (!_design || !_original || screen.size == Vector2()) return;
  const ScreenShape before = std::exchange(_screen, screen);
  const bool isFirst = before.size == Vector2();  // the display may have been turned while all this was loading
  // At first, the display is compared with the one the camera was placed for, later the shape with
  // the previous shape. Without a difference, the camera stays where the user has moved it.
  if (isFirst ? _cameraDisplay == DisplaySize() : before == screen) return;
  _original->FitInto(screen.size);
  PlaceCamera();
}

void UIRoomDesigner::Bind() {
  Carry(std::nullopt);
  BindPress(*_exitButton, [this] { Leave(); });
  BindPress(*_saveButton, [this] { Save(); });
  // The design is read when the button is pressed, not here, so Bind can do without one.
  BindPress(*_undoButton, [this] { _design->Undo(); });
  BindPress(*_redoButton, [this] { _design->Redo(); });
  BindPress(*_shopButton, [this] { ScheduleCommand(RouteToFurnitureShop{Share()}); });
  SetUpToolbar();
  ListenToGestures();
}

void UIRoomDesigner::SetUpToolbar() {
  constexpr int steps = MostSteps + 1;
  auto& toolbar = *_furnitureToolbar;
  toolbar.RotatePressed = [this] { Rotate(); };
  toolbar.RemovePressed = [this] { Remove(); };
  // This and the other actions on *_selection count on a selected piece. UpdateUI shows the
  // toolbar only while there is one.
  toolbar.ChangeStatePressed = [this] { _design->ChangeState(*_selection); };
  toolbar.SetTeleportPressed = [this] { ChooseTeleportDestination(); };
  // Counts from 0 to 10 and starts over: after 10 comes 11 % 11 = 0.
  toolbar.SetCadencePressed = [this] { _design->SetCadence(*_selection, (_selection->Cadence + 1) % steps); };
  toolbar.SetSpeedPressed = [this] { _design->SetSpeed(*_selection, (_selection->Speed + 1) % steps); };
  toolbar.MovePressed = [this] {
    // Goes from All to Horizontal to Vertical and back, (2 + 1) % 3 = 0. It relies on the enum
    // having three values without gaps.
    _moveDirection = MoveDirection((int(_moveDirection) + 1) % 3);
    UpdateUI();
  };
}

void UIRoomDesigner::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_design) return;
  FollowScreen();
  // The original stops drawing before the room of the design gets the view, so that they aren't
  // both rendered.
  if (_original) _original->SetRenderTarget(nullptr);
  _design->Room().SetRenderTarget(_view.Get());
  Screen::ShowVirtualWorld(this, true);
  auto* input = InputManager::Instance();
  input->EnableEditorInput();
  // Undoes the above when the display ends. The piece in the hand is given up first, while input
  // and room are still set up.
  WhileDisplayed(Connection([this, input] {
    Drop(true);
    input->DisableEditorInput();
    Screen::ShowVirtualWorld(this, false);
    _design->Room().SetRenderTarget(nullptr);
  }));
  WhileDisplayed(PressWithUndoKeys(*_undoButton, &*_redoButton));
  // Keys have no button that could be covered or disabled, so they are ignored here while
  // something runs or a dialog is open. Centring the camera changes nothing in the design and goes
  // without this check.
  const auto isMeant = [this] { return !IsRunningAsync() && !TopmostDialog(*Screen::Root()); };
  ListenWhileDisplayed<Signals::EditorRotate>([=, this](auto&) {
    if (isMeant()) Rotate();
  });
  ListenWhileDisplayed<Signals::EditorDelete>([=, this](auto&) {
    if (isMeant()) Remove();
  });
  ListenWhileDisplayed<Signals::EditorFrame>([this](auto&) {
    if (_selection) _design->Room().AvatarCamera->Center(_selection->WorldBounds().center, 0);
  });
  ListenWhileDisplayed<Signals::RoomJoined>([this](auto& joined) {  // the user was sent out of the one that is designed
    if (!IsFor(joined.Room->Info()->Address)) ScheduleCommand(ExitEditor());
  });
  RegisterBackCallback([this] {
    Leave();
    return true;
  });
  // The selection is taken out of _selectedBefore as it is restored, so it is used once.
  if (auto* piece = std::exchange(_selectedBefore, {}).Get()) Select(piece);
}

void UIRoomDesigner::OnDisplayEnd() {
  // Select(nullptr) alone wouldn't do: while a new piece is loading, nothing is selected, so
  // Select sees no change and leaves the hand as it is.
  Drop(true);
  // Copied first, because the next line clears it.
  const auto selected = _selection;
  Select(nullptr);
  if (!GetPanel()) _selectedBefore = selected;  // the window turns: it goes on in the other layout
  UIView::OnDisplayEnd();
}

void UIRoomDesigner::OnDispose() {
  // The handler was made by the room of the design, so it goes before the design is released.
  _gestureHandler.reset();
  if (_design) {
    // A save that is still running shares the design and may outlive this view. Its callbacks
    // capture this view and must not be called any more.
    _design->OnChanged = nullptr;
    _design->OnOthersChanged = nullptr;
  }
  _design.reset();
}

void UIRoomDesigner::UpdateUI() {
  _undoButton->SetEnabled(_design->CanUndo());
  _redoButton->SetEnabled(_design->CanRedo());
  _saveButton->SetEnabled(_design->IsModified());
  auto* piece = _selection.Get();
  _furnitureToolbar->SetDisplay(piece != nullptr);
  // The shop button and the toolbar take turns: one shows without a selection, the other with one.
  // The shop also has to be reachable by command.
  _shopButton->SetDisplay(!piece && CanCarryOut(RouteToFurnitureShop()));
  if (!piece) return;
  _furnitureToolbar->SetUp({
      .CanRotate = piece->CanRotate(),
      .CanMove = !piece->IsFloor() && !piece->IsWallOrDecor(),
      .CanEditState = piece->CanBeDesigned(FurnitureDesignAction::ChangeState),
      .CanSetTeleportDestination = piece->CanBeDesigned(FurnitureDesignAction::SetTeleportDestination),
      .CanSetCadence = piece->CanBeDesigned(FurnitureDesignAction::SetCadence),
      .CanSetSpeed = piece->CanBeDesigned(FurnitureDesignAction::SetSpeed),
  });
  _furnitureToolbar->ShowFurniture(piece->Descriptor().Id);
  // No next side means that the piece can't be turned where it stands. The button remains visible,
  // but disabled.
  _furnitureToolbar->UpdateRotateButton(_design->NextSideOf(*piece).has_value());
  _furnitureToolbar->UpdateMoveButton(_moveDirection);
  _furnitureToolbar->UpdateCadence(piece->Cadence, MostSteps);
  _furnitureToolbar->UpdateSpeed(piece->Speed, MostSteps);
}

void UIRoomDesigner::SlideAway(bool away) {
  // On landscape screens the panel stands beside the room, so nothing slides away there.
  EnableInClassList("room-designer--away", away && !Screen::IsLandscape());
}

// --- The piece that the buttons are about

void UIRoomDesigner::Select(Furniture* piece, bool sound) {
  // An inactive piece counts as none, so selecting it clears the selection.
  if (piece && !piece->Owner().IsActive()) piece = nullptr;
  if (piece != _selection.Get()) {
    // Has to come before the selection changes, since the piece in the hand is the selected one.
    if (_hand) Drop(true);
    if (_selection) _selection->SetSelected(false);
    _selection = piece;
    if (piece) {
      piece->SetSelected(true);
      _design->GiveDestination(*piece);
    }
    if (piece && sound) Play(&RoomDesignManager::selectFurnitureSound);
    UpdateUI();
    if (piece) LeadKeysInto(*_furnitureToolbar);
  }
  // Also done for the same piece, which may have been moved or turned since.
  ShowTile();
  constexpr double untilButtonsArePlaced = 0.05;
  // Assigning replaces the connection of an earlier call, and an empty one is left if nothing is
  // selected. The delay lets the toolbar get its layout, which KeepInSight measures.
  _sight = piece ? Schedule([this] { KeepInSight(); }, {.delay = untilButtonsArePlaced}) : Connection();
}

void UIRoomDesigner::KeepInSight() {
  if (!_selection || _hand) return;
  constexpr float margin = 8, duration = 0.25f;
  auto& room = _design->Room();
  auto* camera = room.AvatarCamera.Get();
  const auto buttons = _furnitureToolbar->Layout(), below = _bottomSection->Layout();
  // The toolbar's layout is relative to the bottom section, so both positions are added.
  const float height = Layout().height, left = below.x + buttons.x;
  if (!camera || !room.Camera() || height <= 0 || buttons.height <= 0) return;
  const auto view = room.Camera()->Now();
  const Bounds piece = _selection->WorldBounds();
  // The limits start inside out, so that the first corner sets all four.
  float top = height, bottom = 0, start = Layout().width, end = 0;
  for (int corner = 0; corner < 8; ++corner) {
    // Each bit of the number picks a side on one axis: corner 5 is binary 101, which gives +x, -y,
    // +z.
    const Vector3 side{corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f, corner & 4 ? 1.0f : -1.0f};
    const Vector3 seen = view.WorldToViewport(piece.center + side * piece.extents);
    // The viewport counts upwards and the layout downwards: 0.25 at a height of 800 becomes 600.
    const float x = seen.x * Layout().width, y = (1 - seen.y) * height;
    top = std::min(top, y), bottom = std::max(bottom, y);
    start = std::min(start, x), end = std::max(end, x);
  }
  const float free = top - _topSection->Layout().Max().y - margin;
  // How far the piece reaches below the upper edge of the buttons, but no more than there is room
  // above it. If it ends at 620 and the buttons begin at 560, 68 are hidden; with 32 free above,
  // it moves by 32 only.
  const float hidden = std::min(bottom + margin - below.y - buttons.y, free);
  // Pieces entirely to the left or right of the buttons aren't covered by them.
  if (hidden <= 0 || end < left || start > left + buttons.width) return;
  // Pixels become world units through the zoom: 32 of 800 at a zoom of 10 are 0.4. Lowering the
  // camera raises the piece on the screen.
  camera->BlendTogether([&] { camera->SetOffset(camera->Offset() - Vector3{0, camera->Zoom() * hidden / height, 0}); }, duration);
}

void UIRoomDesigner::ShowTile() {
  const bool isShown = _selection && _selection->Layer() == RenderLayer::Furniture && _selection->State();
  if (_tile) _tile->SetActive(isShown);
  if (!isShown) return;
  // Made when first needed, then kept in the room and merely moved, scaled and hidden.
  if (!_tile) {
    auto& node = _design->Room().Owner().AddChild("Tile");
    auto& renderer = node.Add<Engine::MeshRenderer>();
    const std::array corners{Engine::MeshVertex{{0, 0, 0}, {0, 0}}, Engine::MeshVertex{{0, 0, 1}, {0, 1}},
                             Engine::MeshVertex{{1, 0, 1}, {1, 1}}, Engine::MeshVertex{{1, 0, 0}, {1, 0}}};
    // Two triangles form a square from 0 to 1, with its origin in a corner. So the size of the
    // piece can serve directly as the scale below.
    renderer.SetMesh(Engine::Mesh::Create(corners, {{0, 1, 2, 3, 0, 2}}));
    auto material = std::make_shared<Engine::Material>("Sprite");
    material->SetMainColor(ParseHexColor("#52FFA5").value_or(Color::White()));
    renderer.SetMaterial(std::move(material));
    renderer.SetSortOrder(-1);
    _tile = &node;
  }
  Vector3 place = *_design->TransformOf(*_selection).Position;
  // The piece may be lifted or stand on another one, so the height comes from whatever surface
  // lies beneath it.
  place.y = _design->FindTopBelow(*_selection);
  const Vector3 size = _selection->State()->Bounds;
  _tile->SetLocalPosition(place);
  _tile->SetLocalScale({size.x, 1, size.z});
}

void UIRoomDesigner::Rotate() {
  // A piece in the hand isn't turned, since its move is still undecided.
  if (_selection && !_hand) _design->Rotate(*_selection);
}

void UIRoomDesigner::Remove() {
  // While something runs, a second press does nothing, so questions don't pile up.
  if (!_selection || _hand || IsRunningAsync()) return;
  RunAsync(
      [this, piece = _selection](auto) -> Task<> {
        using Menu = UIGenericMenu;
        const auto type = piece->Descriptor().FurnitureType;
        const bool isGrab = type == FurnitureType::UserGrab;
        // Only the grab machine and the tip jar ask. For other types the left side is already
        // true, and nothing is awaited.
        const bool isSure =
            (!isGrab && type != FurnitureType::Tipjar) ||
            co_await Menu::Confirm(
                {.Title = isGrab ? Strings::are_you_sure_to_remove_grab_machine : Strings::remove_tip_jar_question,
                 .Icon = Menu::IconType::Destructive,
                 .Content = UILabel::PreLocalized(isGrab ? Strings::remove_grab_description : Strings::remove_tip_jar_description),
                 .Buttons = {{.Type = Menu::ButtonType::Destructive,
                              .Text = isGrab ? Strings::remove_grab_machine : Strings::remove_tip_jar},
                             Menu::Button::Cancel()}});
        // During the question, the piece may have gone or the view may have been disposed, hence
        // both checks.
        if (isSure && piece && !IsDisposed()) _design->Remove(*piece);
      },
      {.modal = false, .disable = false});
}

void UIRoomDesigner::ChooseTeleportDestination() {
  auto page = UISetTeleportDestinationRoom::Instantiate(
      WhileThere(*this, [this, piece = _selection](TeleportConfiguration configuration) {
        // The piece may have been removed while the page was open.
        if (piece) _design->SetTeleport(*piece, std::move(configuration));
      }));
  ScheduleCommand(OpenFullscreen{.View = page, .ParentView = Share()});
}

// --- What comes out of the picker

void UIRoomDesigner::SetUpPicker() {
  auto& picker = *_furniturePicker;
  const auto isDoor = [](const Furniture* piece) {
    // Inactive doors don't count, so a door can be taken again once the former one is inactive.
    return piece->Descriptor().FurnitureType == FurnitureType::Door && piece->Owner().IsActive();
  };
  picker.MayBeTaken = [this, isDoor](const Item& item) {
    const auto descriptor = std::static_pointer_cast<const FurnitureDescriptor>(item.Descriptor());
    const auto all = _design->Room().Entities().OfType<Furniture>();
    if (descriptor->FurnitureType != FurnitureType::Door || std::ranges::none_of(all, isDoor)) return true;
    Notify(Toast::Alert(Strings::only_one_door));
    return false;
  };
  picker.OnTapped = [this](auto& item) { PutNew(item); };
  picker.OnTaken = [this](auto& item, Vector2 position) { TakeNew(item, position); };
  picker.OnDragged = [this](Vector2 position) {
    // Pieces that were already in the room are moved by gestures, not by the picker.
    if (_hand && _hand->isNew) Drag(position);
  };
  picker.OnDropped = [this](Vector2 position, bool isCancelled) {
    if (!isCancelled) _furniturePicker->OnDragged(position);  // in a slow frame, the last way is long
    Drop(isCancelled);
  };
  picker.OnBackdrop = [this](const Ref<GameItem>& item) {
    // No item means no backdrop, which the design gets as an empty optional.
    _design->SetBackdrop(item ? std::optional(FurnitureEntity{.DescriptorId = item->Id, .IsAccountBound = item->IsAccountBound})
                              : std::nullopt);
  };
  picker.SetUp(_original->IsOwner(User::Local().get()), BackdropOf(_design->Room()));
}

void UIRoomDesigner::TakeNew(Ref<Item> item, Vector2 position) {
  Play(&RoomDesignManager::placeFurnitureSound);
  // Comes before the new hand is set, because Select would otherwise drop that one.
  Select(nullptr);
  // The hand exists before its piece does. Until the piece is loaded, only the picture follows the
  // finger.
  _hand = Hand{.position = position, .isNew = true};
  _carried->Load(std::make_shared<FurnitureImageProvider>(item->DescriptorId()));
  Carry(position);
  SlideAway(true);
  RunAsync(
      [this, item](auto) -> Task<> {
        Engine::Handle<Furniture> piece;
        try {
          const auto descriptor = std::static_pointer_cast<const FurnitureDescriptor>(item->Descriptor());
          piece = co_await _design->InstantiateAsync(descriptor, item->IsAccountBound());
        } catch (const AssetLoadException&) {
          Notify(Toast::Error(Strings::unknown_error));
          // There is no piece to put back yet, so the picture and the hand are cleared directly
          // instead of through Drop.
          Carry(std::nullopt);
          _hand.reset();
          SlideAway(false);
          co_return;
        }
        // The hand may have been emptied or have taken something else during loading. The piece
        // isn't in the design yet, so it is disposed of here.
        if (IsDisposed() || !_hand || !_hand->isNew || !piece) {
          if (piece) piece->Dispose();
          co_return;
        }
        if (piece->IsWallOrDecor() && piece->State()) {  // the finger has its middle
          const Vector3 size = piece->State()->Bounds;
          // Half of the longer side and half of the height, both backwards: a piece 2 wide and 1
          // high gets {-1, -0.5}.
          _hand->offset = {-std::max(size.x, size.z) / 2, -size.y / 2};
        }
        // A copy, since Drag and Drop work on _hand and may change or clear it.
        const auto hand = *_hand;
        // Set directly, because Select would drop the piece that is in the hand.
        _selection = piece;
        Drag(hand.position);
        // If the finger was lifted during loading, the piece is dropped at its last position right
        // away.
        if (hand.isReleased) Drop();
        else if (_selection) _selection->SetSelected(true);
      },
      {.modal = false, .disable = false});
}

// As near as possible to the middle of what one sees. Whoever taps twice wants two.
void UIRoomDesigner::PutNew(Ref<Item> item) {
  Drop(true);
  Play(&RoomDesignManager::placeFurnitureSound);
  Async::Run([this, view = Share(), item]() -> Task<> {
    // Its own reference to the design, which stays valid even if OnDispose resets the member
    // during loading.
    const auto design = _design;
    Engine::Handle<Furniture> piece;
    try {
      const auto descriptor = std::static_pointer_cast<const FurnitureDescriptor>(item->Descriptor());
      piece = co_await design->InstantiateAsync(descriptor, item->IsAccountBound());
    } catch (const AssetLoadException&) {
      Notify(Toast::Error(Strings::unknown_error));
      co_return;
    }
    if (IsDisposed() || !piece) co_return;
    const auto& room = design->Room();
    // The target of the camera is in world coordinates, while places are looked for in those of
    // the room.
    const Vector3 middle = room.Owner().ToLocal(room.AvatarCamera->BlendedTarget());
    std::optional<VirtualWorld::FurnitureTransform> place;
    // Another tap may have taken the last one meanwhile.
    if (Module::Get<IInventoryManager>().HasItem(item->Key()) && _furniturePicker->MayBeTaken(*item)) {
      place = design->FindPlace(*piece, middle);
      // Only tried if nothing is free. If it succeeds, the piece is neither added nor disposed of
      // here.
      if (!place && design->Replace(*piece, middle)) co_return;
    }
    if (!place) {
      Notify(Toast::Alert(Strings::unable_to_place_furniture));
      co_return piece->Dispose();
    }
    design->Move(*piece, *place);
    // Added after it has been moved, so it enters the design at its final place.
    design->Add(*piece);
  });
}

// --- The way out

Ref<AsyncContext> UIRoomDesigner::Save() {
  // A move that isn't finished is undone first, so it doesn't get saved.
  Drop(true);
  return RunAsync([this](auto) -> Task<> {
    const auto backdrop = BackdropOf(_design->Room());
    auto* backdrops = BackdropsManager::Instance();
    // A locked backdrop stops the save only if it is new here. A room that already had it can
    // still be saved with it.
    if (backdrops && backdrops->IsBackdropLocked(backdrop) && (!_original || BackdropOf(*_original) != backdrop)) {
      ScheduleCommand(RouteToPremiumOverview{.ParentView = Share()});
      co_return;
    }
    const double now = Clock::Current().Seconds();
    if (_original) LogSaved(*_original, _design->Room(), (now - _openedAt) / 60);
    // The next save counts from this one: saves at 300 and 420 seconds after opening log 5 and 2
    // minutes.
    _openedAt = now;
    const Connection waiting = ShowLoading(*this);
    // The design is handed over as a shared pointer, so saving can go on after the view is gone.
    co_await Module::Get<RoomDesignManager>().SaveAsync(_design);
    if (IsDisposed()) co_return;
    ScheduleCommand(ShowConfirmationToast{Strings::changes_have_been_saved});
  });
}

bool UIRoomDesigner::IsFor(const RoomAddress& room) const {
  // False until there is a design.
  return _design && _design->Room().Info()->Address.IsSameRoom(room);
}

void UIRoomDesigner::Leave() {
  if (IsRunningAsync()) return;  // the changes are being saved
  Async::Run([this, self = Share()]() -> Task<> {
    if (co_await MayLeaveAsync()) Exit();
  });
}

Task<bool> UIRoomDesigner::MayLeaveAsync() {
  // Keeps the view alive across the waits below, whose results are checked against its members.
  const auto self = Share();
  while (!IsDisposed() && IsRunningAsync()) co_await Async::Delay(100);  // the changes are being saved
  if (IsDisposed() || !_design->IsModified()) co_return true;
  // Only one question is open at a time; a later request to leave replaces the earlier one.
  if (const auto asked = _question.lock()) ClosePopupOrNavigateBack(*asked, false);  // they want to go elsewhere now
  // There are three outcomes: true to save, false to leave without saving, and no value if the
  // question is cancelled.
  const auto saves = co_await Ask<bool>([&](auto answer) {
    using Menu = UIGenericMenu;
    Ref<Engine::VisualElement> parent = IsHierarchyDisplayed() ? self : nullptr;  // a page may lie over it
    // An open error popup would cover the question, so it becomes the child of the topmost popup.
    if (UIErrorPopup::IsOpen()) parent = TopmostPopup(*Screen::Root());
    const auto menu = Menu::Open({.Icon = Menu::IconType::Alert,
                                  .Sign = "icon-inventory-furniture",
                                  .Content = UILabel::PreLocalized(Strings::save_changes_prompt),
                                  .Buttons = {{.Type = Menu::ButtonType::Primary,
                                               .Text = Strings::save_changes,
                                               .Callback = answer.With(true)},
                                              {.Type = Menu::ButtonType::Destructive,
                                               .Text = Strings::leave_without_saving,
                                               .Callback = answer.With(false)},
                                              Menu::Button::Cancel()}},
                                 {.ParentView = parent});
    _question = menu;
    return menu;
  });
  if (saves == true && !IsDisposed()) co_await Save()->WhenCompleted();
  // No value means staying, and false means leaving. After true, the design must no longer be
  // modified: Save may have ended early, for instance at a locked backdrop, and then the user
  // stays.
  co_return saves && (!*saves || IsDisposed() || !_design->IsModified());
}

void UIRoomDesigner::Exit() { ExecuteCommand(ExitEditor()); }

}  // namespace Vaziza::UI
