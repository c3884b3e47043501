#pragma once
#include "base/Curve.h"
#include "engine/scene/Renderer.h"

namespace Vaziza::Engine {

class MeshData;
struct Camera;

enum class LineAlignment { View = 0, TransformZ = 1 };  // scripts know the numbers
enum class LineTextureMode { Stretch = 0, Tile = 1, DistributePerSegment = 2, RepeatPerSegment = 3, Static = 4 };

// A band through points: width and colour change along it. What a field says counts from the next frame on.
class BandRenderer : public Renderer {
 public:
  AnimationCurve widthCurve{{{0, 1}}};  // along the band, 0 to 1
  float widthMultiplier = 1;
  Gradient colorGradient;
  int numCapVertices = 0, numCornerVertices = 0;  // how round ends and corners are
  LineAlignment alignment = LineAlignment::View;
  LineTextureMode textureMode = LineTextureMode::Stretch;
  Vector2 textureScale{1, 1};
  bool generateLightingData = false;  // for materials that want light: otherwise it looks up everywhere

  float StartWidth() const { return widthCurve.Evaluate(0) * widthMultiplier; }
  float EndWidth() const { return widthCurve.Evaluate(1) * widthMultiplier; }
  void SetWidths(float start, float end);
  void SetColors(Color start, Color end);

  // What a camera sees of it now, as a mesh: where its points are, or with the node's transform over them.
  void Bake(MeshData& mesh, const Camera& camera, bool useTransform) const;

  size_t PositionCount() const { return _points.size(); }
  Vector3 Position(size_t index) const;  // throws if there is none
  std::span<const Vector3> Positions() const { return _points; }

 protected:
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;
  virtual void OnFrame() {}  // before the band is made
  virtual bool IsLoop() const { return false; }
  virtual bool StartsAtLast() const { return false; }  // the first width and colour are at the last point
  virtual float LengthGone() const { return 0; }       // of the way before the first point

  static constexpr size_t MostPoints = 100'000;  // what scripts may ask for
  std::vector<Vector3> _points;

 private:
  struct Shape;
  Shape MakeShape() const;
  Ref<Mesh> MakeMesh(const Shape& shape) const;
  void Bake(const Shape& shape, MeshData& mesh, Vector3 viewer) const;
  void Build();
  Connection _frames;
};

class LineRenderer final : public BandRenderer {
 public:
  bool loop = false;
  bool UsesWorldSpace() const { return _usesWorldSpace; }
  void SetUseWorldSpace(bool uses);
  void SetPositionCount(size_t count);
  void SetPosition(size_t index, Vector3 position);
  void SetPositions(std::span<const Vector3> positions);  // as many as it has; the rest stays
  void Simplify(float tolerance);                         // leaves out what lies nearly on the way between others

 protected:
  void OnCreated() override;
  void ReadFields(ComponentFields& fields) override;
  bool IsLoop() const override { return loop; }

 private:
  bool _usesWorldSpace = true;
};

// Follows its node and forgets where that was a while ago.
class TrailRenderer final : public BandRenderer {
 public:
  float time = 5, minVertexDistance = 0.1f;
  bool emitting = true, autodestruct = false;  // destroys the node once nothing is left
  void AddPosition(Vector3 position);
  void SetPosition(size_t index, Vector3 position);
  void Clear();

 protected:
  void OnCreated() override;
  void ReadFields(ComponentFields& fields) override;
  void OnFrame() override;
  bool StartsAtLast() const override { return true; }  // at the node
  float LengthGone() const override { return _lengthGone; }

 private:
  std::deque<double> _times;  // of the points
  float _lengthGone = 0;
  bool _hasBegun = false;
};

}  // namespace Vaziza::Engine
