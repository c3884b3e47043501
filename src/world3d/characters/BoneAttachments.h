#pragma once
#include "engine/scene/Node.h"

namespace Vaziza {

class Character;

// Things that hang on the bones of a character, on whichever of its sides is seen.
class BoneAttachments {
 public:
  struct Request {
    std::string bone;
    bool keepsPosition = false, keepsRotation = false;  // in the world
    std::optional<Vector3> position{};                  // otherwise, on the bone
    std::optional<Quaternion> rotation{};
  };
  explicit BoneAttachments(Character& character) : _character(character) {}
  ~BoneAttachments();

  void Attach(Engine::Node& thing, Request request);  // as soon as there are bones; until then it can't be seen
  void Detach(Engine::Node& thing);                   // it stays where it is in the world
  void Update();

 private:
  struct Bone {
    Engine::Handle<Engine::Node> node{};
    int front = -1, back = -1;  // -1: that side has none
    Quaternion backOffset{};    // how it is turned there, against the front
  };
  struct Waiting {
    Engine::Handle<Engine::Node> thing, parent;
    bool wasActive;
    Request request;
  };
  Bone* FindBone(const std::string& name);
  void Put(Engine::Node& thing, const Request& request);
  void Place(const Bone& bone) const;

  Character& _character;
  std::map<std::string, Bone> _bones;
  std::vector<std::pair<Engine::Handle<Engine::Node>, std::string>> _attached;
  std::vector<Waiting> _waiting;
};

}  // namespace Vaziza
