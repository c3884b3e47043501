#pragma once
#include <concepts>
#include <cstdint>

namespace Vaziza::Engine {

// What is reached through handles: scene nodes, their components, running sounds. Main thread only.
class Object {
 public:
  Object();
  virtual ~Object();
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  int32_t InstanceId() const { return _id; }    // counts up from 1: no other object ever has it
  static Object* WithInstanceId(int32_t id);  // none: it is destroyed

 protected:
  void Invalidate();  // handles read as none from now on, though the memory may live until the end of the frame

 private:
  template <class T>
  friend class Handle;
  static Object* Find(uint32_t index, uint32_t generation);

  uint32_t _index, _generation;
  int32_t _id;
};

// Refers to an object without keeping it: none once the object is destroyed.
template <class T>
class Handle {
 public:
  Handle() = default;
  Handle(std::nullptr_t) {}
  Handle(T* object) {
    if (object) _index = object->Object::_index, _generation = object->Object::_generation;
  }
  template <std::derived_from<T> D>
  Handle(const Handle<D>& other) : Handle(other.Get()) {}

  T* Get() const { return static_cast<T*>(Object::Find(_index, _generation)); }
  T* operator->() const { return Get(); }
  T& operator*() const { return *Get(); }
  explicit operator bool() const { return Get() != nullptr; }
  friend bool operator==(const Handle& a, const Handle& b) { return a.Get() == b.Get(); }

 private:
  uint32_t _index = 0, _generation = 0;
};

}  // namespace Vaziza::Engine
