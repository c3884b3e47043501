// A picture behind a scene. It covers the whole view and moves a little as the camera does, as if it were far away.
// Shadows over all of it, at the top and at the bottom keep the interface readable.
#pragma depth none
#pragma default _ParallaxModifier 1
#pragma default _TextureOffset 0.5 0.5 0 0
#pragma default _TextureZoom 1

SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * vec4(position, 1.0);
  at = uv;
}
#else
uniform sampler2D _Texture;
uniform vec4 _CameraStartPosition;
uniform vec4 _TextureOffset;  // what lies in the middle of the view
uniform float _TextureZoom;
uniform float _ParallaxModifier;
uniform float _FullscreenOverlayStrength;
uniform float _OverlayBotStrength;
uniform float _OverlayTopStrength;
uniform float _OverlayBotLength;  // in parts of the view's height
uniform float _OverlayTopLength;

const float Parallax = 0.1;  // of the way that the scene moves

float Shadow(float distance, float length, float strength) {
  return length > 0.0 ? strength * clamp(1.0 - distance / length, 0.0, 1.0) : 0.0;
}

void main() {
  vec2 size = vec2(textureSize(_Texture, 0));
  vec2 fit = _TargetSize / size;
  fit /= max(fit.x, fit.y) * max(_TextureZoom, 0.001);
  vec2 moved = ((_CameraPosition - _CameraStartPosition.xyz) * _CameraAxes).xy / (2.0 * _CameraSize);
  moved *= vec2(_TargetSize.y / _TargetSize.x, 1.0) * _ParallaxModifier * Parallax;
  vec3 color = texture(_Texture, _TextureOffset.xy + (at - 0.5 + moved) * fit).rgb;

  float light = 1.0 - clamp(_FullscreenOverlayStrength, 0.0, 1.0);
  light *= 1.0 - clamp(Shadow(at.y, _OverlayBotLength, _OverlayBotStrength), 0.0, 1.0);
  light *= 1.0 - clamp(Shadow(1.0 - at.y, _OverlayTopLength, _OverlayTopStrength), 0.0, 1.0);
  fragment = vec4(color * light, 1.0);
}
#endif
