#pragma once

namespace Vaziza {

// A copy of a curve weighs little for a script, and much for the client.
constexpr std::string_view HoardingScript = R"(
  local curve, copies = AnimationCurve.Linear(0, 0, 1, 1), {}
  for i = 2, 9000 do curve:AddKey(i, i) end
  function Tick()
    for i = 1, 200 do
      local copy = AnimationCurve.Linear(0, 0, 1, 1)
      copy:CopyFrom(curve)
      copies[#copies + 1] = copy
    end
  end)";

}  // namespace Vaziza
