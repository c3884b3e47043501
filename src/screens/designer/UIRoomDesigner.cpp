#include "screens/designer/UIRoomDesigner.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RoomEvents.h"
#include "app/UIApplication.h"
#include "app/audio/AVManager.h"
#include "app/input/InputManager.h"
#include "app/input/InputSignals.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Image.h"
#include "engine/ui/Panel.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "l10n/RightToLeft.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/BackdropsManager.h"
#include "rooms/RoomInfo.h"
#include "screens/designer/RoomDesignManager.h"
#include "screens/designer/UIFurniturePicker.h"
#include "screens/designer/UISetTeleportDestination.h"
#include "social/Crew.h"
#include "social/User.h"
#include "ui/commands/CommandTable.h"
#include "ui/commands/PopupCommands.h"
#include "ui/gestures/DragPinchGesture.h"
#include "ui/gestures/GestureRecognizer.h"
#include "ui/gestures/Gestures.h"
#include "ui/gestures/IGestureHandler.h"
#include "world2d/Subfloor.h"
#include "world2d/furniture/FurnitureImageProvider.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomDesigner, UIView)

using namespace VirtualWorld;
using fbs::furniture::FurnitureDesignAction;
using fbs::furniture::FurnitureType;

namespace {

constexpr double SecondsBetweenMoveSounds = 0.05;

void Play(Ref<AudioShader> RoomDesignManager::*sound) {
  if (auto* sounds = AVManager::Instance()) sounds->PlaySound(RoomDesignManager::Instance()->*sound);
}

std::string BackdropOf(const Room2D& room) { return room.Backdrop() ? room.Backdrop()->DescriptorId : std::string(); }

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

Task<Ref<UIRoomDesigner>> UIRoomDesigner::InstantiateAsync(Room2D& room) {
  const Engine::Handle original(&room);
  auto design = co_await RoomDesign::OpenAsync(original);
  auto view = Instantiate<UIRoomDesigner>();
  view->SetUp(std::move(design), *original);
  co_return view;
}

void UIRoomDesigner::SetUp(std::unique_ptr<RoomDesign> design, Room2D& original) {
  _design = std::move(design);
  _original = &original;
  _openedAt = Clock::Current().Seconds();
  PlaceCamera();
  _gestureHandler = _design->Room().CreateGestureHandler(*_roomInputController);
  _design->OnChanged = [this](Furniture* selected) {
    Select(selected);
    _furniturePicker->SelectBackdrop(BackdropOf(_design->Room()));
    UpdateUI();
  };
  SetUpPicker();
  UpdateUI();
}

void UIRoomDesigner::PlaceCamera() {
  auto& room = _design->Room();
  if (auto* camera = room.AvatarCamera.Get(); camera && _original && _original->AvatarCamera) {
    constexpr float hiddenPart = 0.31f;  // of a telephone's screen, more below than above
    constexpr float panelWidth = 384;    // at the end of other screens
    constexpr float wallHeight = 3;
    Vector3 middle = room.WorldBounds.center;
    middle.y = room.WorldBounds.Min().y + wallHeight / 2;
    camera->CopyFrom(*_original->AvatarCamera);
    camera->Center(middle, 0);
    if (UIApplication::IsLandscape()) {
      const float hidden = panelWidth / UIApplication::DisplayHeight() * (Localization::RightToLeft::IsEnabled() ? -1 : 1);
      camera->SetOffset({camera->Zoom() * hidden / 2, 0, 0});
    } else {
      camera->SetOffset({0, -camera->Zoom() * hiddenPart / 2, 0});
    }
  }
  room.UpdateVirtualCameras();
}

void UIRoomDesigner::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  FollowScreen();
}

void UIRoomDesigner::FollowScreen() {
  const Screen screen{Layout().Size(), UIApplication::IsLandscape()};
  if (!_design || !_original || screen.size == Vector2()) return;
  const Screen before = std::exchange(_screen, screen);
  if (before == screen || before.size == Vector2()) return;
  _original->FitInto(screen.size);
  PlaceCamera();
}

void UIRoomDesigner::Bind() {
  Carry(std::nullopt);
  BindPress(*_exitButton, [this] { Leave(); });
  BindPress(*_saveButton, [this] { Save(false); });
  BindPress(*_undoButton, [this] { _design->Undo(); });
  BindPress(*_redoButton, [this] { _design->Redo(); });
  BindPress(*_shopButton, [this] { ScheduleCommand(RouteToFurnitureShop{Share()}); });
  SetUpToolbar();
  ListenToGestures();
}

void UIRoomDesigner::SetUpToolbar() {
  constexpr int steps = 11;
  auto& toolbar = *_furnitureToolbar;
  toolbar.RotatePressed = [this] { Rotate(); };
  toolbar.RemovePressed = [this] { Remove(); };
  toolbar.ChangeStatePressed = [this] { _design->ChangeState(*_selection); };
  toolbar.SetTeleportPressed = [this] { ChooseTeleportDestination(); };
  toolbar.SetCadencePressed = [this] { _design->SetCadence(*_selection, (_selection->Cadence + 1) % steps); };
  toolbar.SetSpeedPressed = [this] { _design->SetSpeed(*_selection, (_selection->Speed + 1) % steps); };
  toolbar.MovePressed = [this] {
    _moveDirection = MoveDirection((int(_moveDirection) + 1) % 3);
    UpdateUI();
  };
}

void UIRoomDesigner::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_design) return;
  FollowScreen();
  if (_original) _original->SetRenderTarget(nullptr);
  _design->Room().SetRenderTarget(_view.Get());
  UIApplication::ShowVirtualWorld(this, true);
  auto* input = InputManager::Instance();
  input->EnableEditorInput();
  WhileDisplayed(Connection([this, input] {
    Drop(true);
    input->DisableEditorInput();
    UIApplication::ShowVirtualWorld(this, false);
    _design->Room().SetRenderTarget(nullptr);
  }));
  ListenWhileDisplayed<Signals::EditorRotate>([this](auto&) { Rotate(); });
  ListenWhileDisplayed<Signals::EditorDelete>([this](auto&) { Remove(); });
  ListenWhileDisplayed<Signals::EditorFrame>([this](auto&) {
    if (_selection) _design->Room().AvatarCamera->Center(_selection->WorldBounds().center, 0);
  });
  RegisterBackCallback([this] {
    Leave();
    return true;
  });
}

void UIRoomDesigner::OnDisplayEnd() {
  Select(nullptr);
  UIView::OnDisplayEnd();
}

void UIRoomDesigner::OnDispose() {
  _gestureHandler.reset();
  if (_design) _design->OnChanged = nullptr;
  _design.reset();
}

void UIRoomDesigner::UpdateUI() {
  _undoButton->SetEnabled(_design->CanUndo());
  _redoButton->SetEnabled(_design->CanRedo());
  _saveButton->SetEnabled(_design->IsModified());
  auto* piece = _selection.Get();
  _furnitureToolbar->SetDisplay(piece != nullptr);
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
  _furnitureToolbar->UpdateMoveButton(_moveDirection);
  _furnitureToolbar->UpdateCadence(piece->Cadence);
  _furnitureToolbar->UpdateSpeed(piece->Speed);
}

void UIRoomDesigner::SlideAway(bool away) {
  EnableInClassList("room-designer--away", away && !UIApplication::IsLandscape());
}

// --- The piece that the buttons are about

void UIRoomDesigner::Select(Furniture* piece, bool sound) {
  if (piece && !piece->Owner().IsActive()) piece = nullptr;
  if (piece != _selection.Get()) {
    if (_hand) Drop(true);
    if (_selection) _selection->SetSelected(false);
    _selection = piece;
    if (piece) {
      piece->SetSelected(true);
      _design->GiveDestination(*piece);
    }
    if (piece && sound) Play(&RoomDesignManager::selectFurnitureSound);
    UpdateUI();
  }
  ShowTile();
}

void UIRoomDesigner::ShowTile() {
  const bool isShown = _selection && _selection->Layer() == RenderLayer::Furniture && _selection->State();
  if (_tile) _tile->SetActive(isShown);
  if (!isShown) return;
  if (!_tile) {
    auto& node = _design->Room().Owner().AddChild("Tile");
    auto& renderer = node.Add<Engine::MeshRenderer>();
    const std::array corners{Engine::MeshVertex{{0, 0, 0}, {0, 0}}, Engine::MeshVertex{{0, 0, 1}, {0, 1}},
                             Engine::MeshVertex{{1, 0, 1}, {1, 1}}, Engine::MeshVertex{{1, 0, 0}, {1, 0}}};
    renderer.SetMesh(Engine::Mesh::Create(corners, {{0, 1, 2, 3, 0, 2}}));
    auto material = std::make_shared<Engine::Material>("Sprite");
    material->SetMainColor(ParseHexColor("#52FFA5").value_or(Color::White()));
    renderer.SetMaterial(std::move(material));
    renderer.SetSortOrder(-1);
    _tile = &node;
  }
  Vector3 place = *_design->TransformOf(*_selection).Position;
  place.y = _design->FindTopBelow(*_selection);
  const Vector3 size = _selection->State()->Bounds;
  _tile->SetLocalPosition(place);
  _tile->SetLocalScale({size.x, 1, size.z});
}

void UIRoomDesigner::Rotate() {
  if (_selection && !_hand) _design->Rotate(*_selection);
}

void UIRoomDesigner::Remove() {
  if (!_selection || _hand || IsRunningAsync()) return;
  RunAsync(
      [this, piece = _selection](auto) -> Task<> {
        using Menu = UIGenericMenu;
        const auto type = piece->Descriptor().FurnitureType;
        const bool isGrab = type == FurnitureType::UserGrab;
        const bool isSure =
            (!isGrab && type != FurnitureType::Tipjar) ||
            co_await Menu::Confirm(
                {.Title = isGrab ? Strings::are_you_sure_to_remove_grab_machine : Strings::remove_tip_jar_question,
                 .Icon = Menu::IconType::Destructive,
                 .Content = UILabel::PreLocalized(isGrab ? Strings::remove_grab_description : Strings::remove_tip_jar_description),
                 .Buttons = {{.Type = Menu::ButtonType::Destructive,
                              .Text = isGrab ? Strings::remove_grab_machine : Strings::remove_tip_jar},
                             Menu::Button::Cancel()}});
        if (isSure && piece && !IsDisposed()) _design->Remove(*piece);
      },
      {.modal = false, .disable = false});
}

void UIRoomDesigner::ChooseTeleportDestination() {
  auto page = UISetTeleportDestinationRoom::Instantiate([this, view = Weak<VisualElement>(Share()), piece = _selection](
                                                            TeleportConfiguration configuration) {
    if (!view.expired() && !IsDisposed() && piece) _design->SetTeleport(*piece, std::move(configuration));
  });
  ScheduleCommand(OpenFullscreen{.View = page, .ParentView = Share()});
}

// --- Fingers

void UIRoomDesigner::ListenToGestures() {
  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(std::make_shared<TapGesture>()).Add(std::make_shared<DragPinchGesture>(5.0f));
  gestures->AttachTo(*_roomInputController);
  auto& room = *_roomInputController;
  room.RegisterCallback<TapEvent>([this](auto& tap) {
        UIApplication::Blur();
        const auto hits = _design->Room().Raycast(RayAt(tap.Position));
        Select(hits.empty() ? nullptr : dynamic_cast<Furniture*>(hits.front().Entity.Get()), true);
      }).Keep();
  room.RegisterCallback<PinchGestureBegan>([this](auto& pinch) {
        if (!Take(pinch.StartPosition)) _gestureHandler->HandlePinchBegan(pinch);
      }).Keep();
  room.RegisterCallback<PinchGestureChanged>([this](auto& pinch) {
        if (!_hand || pinch.IsPinching) _gestureHandler->HandlePinchChanged(pinch);
        if (_hand) Drag(pinch.IsPinching ? _hand->position : pinch.Position);  // a second finger moves the room below it
      }).Keep();
  room.RegisterCallback<PinchGestureEnded>([this](auto& pinch) {
        _hand ? Drop() : _gestureHandler->HandlePinchEnded(pinch);
      }).Keep();
  room.RegisterCallback<Engine::WheelEvent>([this](auto& wheel) { _gestureHandler->HandleScrollWheel(wheel); }).Keep();
}

Ray UIRoomDesigner::RayAt(Vector2 position) const {
  const auto point = GetPanel()->Space().ToDisplay(Engine::PanelPoint{position.x, position.y});
  return _design->Room().Camera()->Now().ScreenPointToRay(point);
}

bool UIRoomDesigner::Take(Vector2 position) {
  if (!_selection) return false;
  const auto hits = _design->Room().Raycast(RayAt(position), {.IsDetailed = false});
  if (hits.empty() || hits.front().Entity != _selection.Get()) return false;
  auto& piece = *_selection;
  Hand hand{.start = _design->TransformOf(piece), .position = position};
  if (piece.IsWallOrDecor()) {
    const Vector3 way = piece.Owner().Position() - hits.front().Position;
    hand.offset = {piece.Direction() == IsoDirection::FrontLeft ? way.z : way.x, way.y};
  }
  auto& ghost = _design->Room().Owner().AddChild("Ghost");
  for (auto& part : piece.Parts()) {
    if (!part.Renderer->IsActive() || !part.Renderer->GetMaterial()) continue;
    auto& node = ghost.AddChild("Part");
    node.SetPosition(part.Renderer->Owner().Position());
    auto material = std::make_shared<Engine::Material>(*part.Renderer->GetMaterial());
    material->SetMainColor({1, 1, 1, 0.25f});
    auto& renderer = node.Add<Engine::MeshRenderer>();
    renderer.SetMesh(part.Renderer->GetMesh());
    renderer.SetMaterial(std::move(material));
    renderer.SetSortOrder(part.Renderer->SortOrder());
  }
  hand.ghost = &ghost;
  _hand = std::move(hand);
  if (const auto& state = piece.State()) {
    _carried->Load(std::make_shared<FurnitureImageProvider>(
        piece.Descriptor().Id, FurniturePicture{.State = state->Name, .Direction = state->Direction}));
  }
  SlideAway(true);
  return true;
}

// What the finger points at, as far as the piece can stand or hang there.
std::optional<RoomDesign::Surface> UIRoomDesigner::FindSurface(const Ray& ray) const {
  const auto& piece = *_selection;
  auto& room = _design->Room();
  const RoomRaycastHit* nearest = nullptr;
  const auto hits = room.Raycast(ray, {.IsDetailed = false, .Ignored = &piece});
  for (auto& hit : hits) {
    auto* entity = hit.Entity.Get();
    const bool isBare = !entity || dynamic_cast<Subfloor*>(entity), isFloor = hit.Normal.y > 0.999f;
    if (piece.IsFloor() ? !isBare || !isFloor : piece.IsWallOrDecor() ? entity || isFloor : false) continue;
    if (auto* other = dynamic_cast<Furniture*>(entity)) {  // its box; its pictures face the viewer
      if (other->Layer() != RenderLayer::Furniture || !dynamic_cast<Engine::BoxCollider*>(hit.Collider.Get())) continue;
    }
    if (!nearest || hit.Distance < nearest->Distance) nearest = &hit;
  }
  if (!nearest) return std::nullopt;
  return RoomDesign::Surface{room.Owner().ToLocal(nearest->Position), nearest->Normal};
}

void UIRoomDesigner::Drag(Vector2 position) {
  _hand->position = position;
  if (!_selection) return Carry(position);  // it has yet to come
  auto& piece = *_selection;
  const Ray ray = RayAt(position);
  const Vector3 from = _design->Room().Owner().ToLocal(ray.origin), way = ray.direction;
  const Vector3 now = *_design->TransformOf(piece).Position;
  const bool isFree = _moveDirection == MoveDirection::All || piece.IsFloor() || piece.IsWallOrDecor() || _hand->isNew;
  std::optional<FurnitureTransform> transform;
  if (isFree) {
    if (const auto surface = FindSurface(ray)) transform = _design->Snap(piece, *surface, _hand->offset);
  } else if (_moveDirection == MoveDirection::Horizontal && way.y != 0) {
    const Vector3 point = from + way * ((now.y - from.y) / way.y);
    transform = _design->Snap(piece, {point, {0, 1, 0}}, {}, false);
  } else if (_moveDirection == MoveDirection::Vertical && way.z != 0) {
    constexpr float step = 0.25f;
    const float height = (from + way * ((now.z + 0.5f - from.z) / way.z)).y;
    transform = {Vector3{now.x, std::max(std::floor(height / step) * step, 0.0f), now.z}, std::nullopt};
  }
  const bool isThere = transform && transform->Position == now && piece.Owner().IsActive();
  const bool fits = isThere || (transform && _design->Fits(piece, *transform));
  Carry(fits ? std::nullopt : std::optional(position));
  if (!fits || isThere) return;
  _design->Move(piece, *transform);
  ShowTile();
  const double time = Clock::Current().Seconds();
  if (!piece.IsWallOrDecor() && time > _lastMoveSound + SecondsBetweenMoveSounds) {
    Play(&RoomDesignManager::moveFurnitureSound);
    _lastMoveSound = time;
  }
}

void UIRoomDesigner::Carry(std::optional<Vector2> position) {
  _carried->SetDisplay(position.has_value());
  if (!position) return;
  const Vector2 at = WorldToLocal(*position);
  _carried->Style().SetTranslate(Engine::Translate{at.x, at.y});
}

void UIRoomDesigner::Drop(bool isCancelled) {
  if (!_hand) return;
  Carry(std::nullopt);
  if (_hand->isNew && !_selection) {  // it is loading
    _hand->isReleased = true;
    if (isCancelled) _hand.reset();
    return SlideAway(false);
  }
  const auto hand = *std::exchange(_hand, std::nullopt);
  if (hand.ghost) hand.ghost->Destroy();
  SlideAway(false);
  auto& piece = *_selection;
  if (hand.isNew) {
    const bool isPlaced = piece.Owner().IsActive() && !isCancelled;
    if (isPlaced) return _design->Add(piece);
    Select(nullptr);
    return piece.Dispose();
  }
  const auto end = _design->TransformOf(piece);
  if (end.Position == hand.start.Position && end.Direction == hand.start.Direction) return;
  _design->Move(piece, hand.start);
  if (!isCancelled) _design->Transform(piece, end);
  else ShowTile();
}

// --- What comes out of the picker

void UIRoomDesigner::SetUpPicker() {
  auto& picker = *_furniturePicker;
  const auto isDoor = [](const Furniture* piece) {
    return piece->Descriptor().FurnitureType == FurnitureType::Door && piece->Owner().IsActive();
  };
  picker.MayBeTaken = [this, isDoor](const Item& item) {
    const auto descriptor = std::static_pointer_cast<const FurnitureDescriptor>(item.Descriptor());
    const auto all = _design->Room().Entities().OfType<Furniture>();
    if (descriptor->FurnitureType != FurnitureType::Door || std::ranges::none_of(all, isDoor)) return true;
    Notify(Toast::Alert(Strings::only_one_door));
    return false;
  };
  picker.OnTaken = [this](auto& item, Vector2 position) { TakeNew(item, position); };
  picker.OnDragged = [this](Vector2 position) {
    if (_hand && _hand->isNew) Drag(position);
  };
  picker.OnDropped = [this](Vector2, bool isCancelled) { Drop(isCancelled); };
  picker.OnBackdrop = [this](const Ref<GameItem>& item) {
    _design->SetBackdrop(item ? std::optional(FurnitureEntity{.DescriptorId = item->Id, .IsAccountBound = item->IsAccountBound})
                              : std::nullopt);
  };
  picker.SetUp(_original->IsOwner(User::Local().get()), BackdropOf(_design->Room()));
}

void UIRoomDesigner::TakeNew(Ref<Item> item, Vector2 position) {
  Play(&RoomDesignManager::placeFurnitureSound);
  Select(nullptr);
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
        } catch (const AssetLoadException&) {  // the log has it
          Carry(std::nullopt);
          _hand.reset();
          SlideAway(false);
          co_return;
        }
        if (IsDisposed() || !_hand || !_hand->isNew || !piece) {
          if (piece) piece->Dispose();
          co_return;
        }
        if (piece->IsWallOrDecor() && piece->State()) {  // the finger has its middle
          const Vector3 size = piece->State()->Bounds;
          _hand->offset = {-std::max(size.x, size.z) / 2, -size.y / 2};
        }
        const auto hand = *_hand;
        _selection = piece;
        Drag(hand.position);
        if (hand.isReleased) Drop();
        else if (_selection) _selection->SetSelected(true);
      },
      {.modal = false, .disable = false});
}

// --- The way out

void UIRoomDesigner::Save(bool leaves) {
  Drop(true);
  RunAsync([this, leaves](auto) -> Task<> {
    const auto backdrop = BackdropOf(_design->Room());
    auto* backdrops = BackdropsManager::Instance();
    if (backdrops && backdrops->IsBackdropLocked(backdrop) && (!_original || BackdropOf(*_original) != backdrop)) {
      ScheduleCommand(RouteToPremiumOverview{.ParentView = Share()});
      co_return;
    }
    const double now = Clock::Current().Seconds();
    if (_original) LogSaved(*_original, _design->Room(), (now - _openedAt) / 60);
    _openedAt = now;
    co_await RoomDesignManager::Instance()->SaveAsync(_design);
    if (IsDisposed()) co_return;
    ScheduleCommand(ShowConfirmationToast{Strings::changes_have_been_saved});
    if (leaves) Exit();
  });
}

void UIRoomDesigner::Leave() {
  if (!_design->IsModified()) return Exit();
  using Menu = UIGenericMenu;
  Menu::Open({.Icon = Menu::IconType::Alert,
              .Sign = "icon-inventory-furniture",
              .Content = UILabel::PreLocalized(Strings::save_changes_prompt),
              .Buttons = {{.Type = Menu::ButtonType::Primary, .Text = Strings::save_changes, .Callback = WhileThere(*this, [this] { Save(true); })},
                          {.Type = Menu::ButtonType::Destructive, .Text = Strings::leave_without_saving, .Callback = WhileThere(*this, [this] { Exit(); })},
                          Menu::Button::Cancel()}},
             {.ParentView = Share()});
}

void UIRoomDesigner::Exit() { ExecuteCommand(ExitEditor()); }

}  // namespace Vaziza::UI
