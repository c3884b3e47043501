#pragma once
#include "engine/DataAsset.h"

namespace Vaziza::Engine {

// What scenes are drawn with for beauty's sake, where a device can afford it.
struct RenderPipeline {
  int samples = 1;  // of each pixel, where places in three dimensions have their edges
  void ReadFields(DataReader& fields) { FIELDS(samples); }

  static RenderPipeline Current;
};
inline RenderPipeline RenderPipeline::Current;

}  // namespace Vaziza::Engine
