#pragma once
#include <thread>

namespace Vaziza::Engine {

class GraphicsObject;

// Where graphics objects go when their last reference does. The device drains it on the main thread.
class GraphicsReleases {
 public:
  void Release(GraphicsObject* object);  // destroys it, on other threads later
  void Destroy();                        // what has been released elsewhere
  void Close();                          // from now on objects die where they are released: their device is gone
  bool IsOpen() const { return _open; }
  bool IsHere() const { return std::this_thread::get_id() == _thread; }

 private:
  const std::thread::id _thread = std::this_thread::get_id();
  std::mutex _lock;
  std::vector<GraphicsObject*> _released;
  bool _open = true;
};

// What holds memory of the graphics device. Made and used on the main thread; references may go on any.
class GraphicsObject {
 public:
  virtual ~GraphicsObject() = default;
  GraphicsObject(const GraphicsObject&) = delete;
  GraphicsObject& operator=(const GraphicsObject&) = delete;

 protected:
  explicit GraphicsObject(bool needsDevice = true);  // without one it dies where its last reference goes
  bool IsDeviceOpen() const { return _releases->IsOpen(); }  // its memory went with it otherwise

  template <class T>
  static Ref<T> Share(T* object) {
    return Ref<T>(object, [releases = object->_releases](T* last) { releases->Release(last); });
  }

 private:
  std::shared_ptr<GraphicsReleases> _releases;
};

}  // namespace Vaziza::Engine
