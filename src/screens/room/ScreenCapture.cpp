/*
 * Takes a picture of the next drawn frame, and can hide the rest of a panel meanwhile. The two
 * parts are independent: an OnlyVisible has to live until the capture is finished to have any
 * effect on it.
 */
#include "screens/room/ScreenCapture.h"

#include "core/Async.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"

namespace Vaziza {

Task<Ref<const Engine::Picture>> CaptureScreen() {
  TaskSource<Ref<const Engine::Picture>> source;
  auto captured = source.GetTask();
  // Before the device passes the picture on to the screen: then it is gone.
  const Connection reading = Engine::FrameLoop::Current().InsertBefore(
      Engine::Phase::EndOfFrame, "Graphics", "CaptureScreen", [source]() mutable {
        auto& device = Engine::GraphicsDevice::Current();
        // A frame that was not drawn is passed over and the next one tried; once the picture is
        // delivered, further calls do nothing.
        if (!device.IsDisplayDrawn() || source.IsSettled()) return;
        auto picture = device.ReadPixels();
        // Makes the picture opaque, whatever alpha the drawing left behind.
        for (auto& pixel : picture.pixels) pixel.a = 255;
        source.Finish(std::make_shared<Engine::Picture>(std::move(picture)));
      });
  // Waiting here keeps the connection above alive in the coroutine until there is a picture.
  co_return co_await Async::Wait(std::move(captured));
}

// Needs at least one element, and all in one panel, since the root is taken from the first.
// Visibility is inherited but can be overridden, so children show again under a hidden root.
OnlyVisible::OnlyVisible(std::vector<Ref<Engine::VisualElement>> elements) : _elements(std::move(elements)) {
  _root = _elements.front()->GetPanel()->VisualTree();
  _root->Style().SetVisibility(Engine::Visibility::Hidden);
  for (auto& element : _elements) element->Style().SetVisibility(Engine::Visibility::Visible);
}

// Null removes the inline value, so the style sheets decide again.
OnlyVisible::~OnlyVisible() {
  for (auto& element : _elements) element->Style().SetVisibility(Engine::StyleKeyword::Null);
  _root->Style().SetVisibility(Engine::StyleKeyword::Null);
}

}  // namespace Vaziza
