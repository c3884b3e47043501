/*
 * Takes one picture from binding to display. BindTo attaches the element and LoadOnceDisplayed
 * waits until it can be seen; Reload then takes what FindAsset has or runs LoadAsync. Both ways
 * end in SetAsset, which applies the mask, hands the texture to the element and announces it a
 * frame later. If the source could not be reached, LoadOnceConnected begins again later. Unbind
 * ends whatever of this is still going on.
 */
#include "ui/images/ImageProvider.h"

#include "content/IVirtualScene.h"
#include "content/Images.h"
#include "content/Unreachable.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "device/GameStats.h"
#include "engine/graphics/GraphicsDevice.h"
#include "ui/images/UIImage.h"

namespace Vaziza::UI {

using Engine::GeometryChangedEvent;

namespace {

constexpr double SecondsUntilIndicator = 1;  // pictures that are nearly there show none
constexpr double SecondsUntilNextTry = 30;

}  // namespace

std::optional<Vector2Int> ImageProvider::ImageSize() const {
  auto image = Image();
  const auto size = image ? image->GetPixelSize() : std::nullopt;
  return size ? size : _size;
}

bool ImageProvider::IsImageDisplayed() const {
  auto image = Image();
  return image && image->GetPanel() && image->IsDisplayed() && image->IsHierarchyDisplayed() && image->GetPixelSize();
}

void ImageProvider::BindTo(UIImage& image, ImageProvider* previous) {
  _counted = GameStats::ImageProviderCount.IncrementAndAutoDecrement();
  if (previous) {
    // Taken over before Unbind resets them, so the earlier picture stays alive on the element
    // until SetAsset replaces it.
    _asset = std::move(previous->_asset);
    _masked = std::move(previous->_masked);
    previous->Unbind();
  }
  _image = std::static_pointer_cast<UIImage>(image.Share());
  if (!ClassName().empty()) image.AddToClassList(fmt::format("image-{}", ClassName()));
  if (NeedsReloadOnRootGeometryChange()) {
    _rootChange = std::make_unique<CallsDebouncer>(0.2f);
    _rootChange->OnReady = [this] { LoadOnceDisplayed(); };  // or it would come back blurred
    auto listening = std::make_shared<std::array<Connection, 2>>();
    *listening = {Signal::AddListener<Signals::RootGeometryChanged>([this](auto&) { _rootChange->Start(); }),
                  image.RegisterCallback<GeometryChangedEvent>([this](auto&) {  // lists may place their cells later
                    // Without _size nothing has been loaded yet, and the first load takes the size
                    // of that moment anyway.
                    if (_size && ImageSize() != _size) _rootChange->Start();
                  })};
    // One Connection stands for both listeners: closing it empties the shared array.
    _listening = Connection([listening] { *listening = {}; });
  }
  LoadOnceDisplayed();
}

void ImageProvider::LoadOnceDisplayed() {
  // Nobody is told who comes back to the same place before the next layout, as pages do where the window turns.
  constexpr double afterLayout = 0.1;
  const auto load = [this] { LoadIfDisplayed(); };
  auto waiting = std::make_shared<std::array<Connection, 2>>();
  *waiting = {Image()->RegisterCallback<GeometryChangedEvent>(load), Image()->Schedule(load, {.delay = afterLayout})};
  // Set before LoadIfDisplayed, which closes it when the element can be seen already. The other
  // way round, the listeners would stay after the load had begun.
  _waiting = Connection([waiting] { *waiting = {}; });
  LoadIfDisplayed();
}

void ImageProvider::LoadOnceConnected() {
  _asset.reset();  // the picture before it is another one's
  _masked.reset();
  _moving.Close();
  Image()->SetTexture(nullptr);
  // The two signals and the timer below all lead here, and the first to come starts the new try:
  // the signals are dropped here, and LoadOnceDisplayed replaces the timer in _waiting.
  auto load = [this] {
    _connecting = {};
    LoadOnceDisplayed();
  };
  auto hear = [load](auto&) { load(); };
  _connecting = {Signal::AddListener<Signals::SessionBegin>(hear),
                 Signal::AddListener<Signals::SessionConnectionRestored>(hear)};
  _waiting = Image()->Schedule(load, {.delay = SecondsUntilNextTry});  // pictures have servers of their own
}

void ImageProvider::Unbind() {
  auto self = shared_from_this();  // the element may have held the last reference
  AsyncContext::Cancel(_load);
  AsyncContext::Cancel(_loaded);
  _waiting.Close();
  _indicator.Close();
  _listening.Close();
  _connecting = {};
  _rootChange.reset();
  _moving.Close();
  // Called while the element and the asset are still held, so that a derived class can use them
  // one last time.
  OnUnbind();
  _image.reset();
  _asset.reset();
  _masked.reset();
  OnImageLoaded = nullptr;
  _counted.Close();
}

void ImageProvider::LoadIfDisplayed() {
  if (!IsImageDisplayed() && !IsPreloadAllowed()) return;
  if (!Engine::GraphicsDevice::Exists()) return;  // nobody sees it
  _waiting.Close();
  Reload();
}

void ImageProvider::Reload() {
  auto image = Image();
  if (!image) return;
  if (!IsImageDisplayed() && !IsPreloadAllowed()) return LoadOnceDisplayed();  // what is hidden has no size to draw it in
  AsyncContext::Cancel(_load);
  _connecting = {};
  _size = image->GetPixelSize();  // it may be hidden before the file is there
  image->ShowLoadingIndicator(false);
  // A picture at hand is set within this call, so no indicator is scheduled for it. Otherwise the
  // indicator waits: a load of 0.4 seconds shows none, one of 3 seconds shows it after the first.
  if (auto asset = FindAsset()) return SetAsset(std::move(asset));
  _indicator =
      image->Schedule([image = image.get()] { image->ShowLoadingIndicator(true); }, {.delay = SecondsUntilIndicator});
  _load = Async::Run([self = shared_from_this()](Ref<AsyncContext> context) { return self->LoadAsync(context); });
}

Task<> ImageProvider::LoadAsync(Ref<AsyncContext> context) {
  auto self = shared_from_this();
  std::exception_ptr error;
  bool isUnreachable = false;
  Ref<ImageAsset> asset;
  // The handlers only sort the outcome. A cancelled load or a missing asset just leaves no
  // picture, an unreachable source leads to another try, and any other unknown error is kept and
  // rethrown at the end, after the element has been put in order.
  try {
    asset = co_await LoadAssetAsync();
    if (!asset) Log::Warning("Setting null asset!");
  } catch (const OperationCancelled&) {
  } catch (const AssetNotFoundException&) {
  } catch (const AssetLoadException&) {
    isUnreachable = IsUnreachable(std::current_exception());
  } catch (...) {
    isUnreachable = IsUnreachable(std::current_exception());
    if (!isUnreachable) error = std::current_exception();  // nobody is told of what comes later
  }
  if (_load != context) co_return;  // a newer load, or another picture, has taken over
  _load = nullptr;
  if (asset) {
    SetAsset(std::move(asset));
  } else if (auto image = Image()) {
    image->ShowLoadingIndicator(false);
    if (isUnreachable) LoadOnceConnected();
    else image->Unload();
  }
  if (error) std::rethrow_exception(error);
}

void ImageProvider::SetAsset(Ref<ImageAsset> asset) {
  auto image = Image();
  if (!image) return;
  _indicator.Close();
  image->ShowLoadingIndicator(false);
  _asset = std::move(asset);
  _masked.reset();
  auto texture = _asset->Texture();
  if (texture && !ObjectName().empty()) texture->SetName(ObjectName());
  // The mask is drawn into a texture of its own with the same size, so that of the asset stays as
  // it was.
  if (texture && _mask) {
    static const Engine::PropertyId topColor("_TopColor"), bottomColor("_BottomColor");
    auto material = Images::GradientMaskMaterial();
    material.SetColor(topColor, _mask->TopColor);
    material.SetColor(bottomColor, _mask->BottomColor);
    _masked = Engine::RenderTexture::Create(texture->Width(), texture->Height());
    Engine::GraphicsDevice::Current().Copy(texture, _masked, material);
  }
  if (_masked) image->SetTexture(_masked);
  else image->SetTexture(texture);
  // A scene without a texture shows itself in the element, whose texture has just been set to
  // null.
  if (_asset->Scene() && !texture) _asset->Scene()->ShowIn(image);
  _moving = {};
  if (_asset->IsMoving() && !IsMasked()) {
    // The callback holds a bare this, so Unbind has to close _moving. Move is not called while the
    // element is hidden.
    _moving = image->Schedule([this] {
      auto image = Image();
      if (IsImageDisplayed() && _asset->Move()) image->MarkDirtyRepaint();
    }, {.every = 0});
  }
  // The weak reference keeps this short wait from holding the provider alive once its element has
  // let go of it.
  _loaded = Async::RunNextRenderFrame([weak = weak_from_this()] {
    auto self = weak.lock();
    if (self && self->OnImageLoaded) self->OnImageLoaded();
  });
}

}  // namespace Vaziza::UI
