// Triangles, filled boxes and borders of the interface, cut by the boxes around them. Edges are computed pixel by
// pixel: geometry for smooth corners costs the software renderer several times as much.
#pragma blend alpha
#pragma depth none
#pragma keyword TEXTURED
#pragma keyword CLIPPED
#pragma keyword NESTED
#pragma keyword BOX
#pragma keyword BORDER
#pragma keyword INSIDE
#if defined(BOX) || defined(BORDER)
#define SHAPED
#endif

SHARED vec4 tint;
#ifdef TEXTURED
SHARED vec2 at;
#endif
#ifdef SHAPED
SHARED vec2 place;  // pixels from the middle of the box, y down
uniform vec4 _Box;  // its middle and half its size, in units
uniform vec2 _Scale;  // pixels per unit
uniform vec4 _Radii;  // pixels, from the top left, clockwise
#endif
#ifdef BOX
uniform float _Inset;  // pixels by which it ends before its edges
#endif
#ifdef BORDER
uniform vec4 _Widths;  // pixels: left, top, right, bottom
#endif

#ifdef VERTEX
uniform mat3x2 _Transform;  // from units to the target's -1..1
uniform vec4 _Tint;

#ifdef SHAPED
uniform vec4 _Colors[4];  // of the sides; a filled box has the first
uniform vec4 _Uv;

void main() {
  vec2 p = position.xy * (_Box.zw + 0.5 / _Scale);
#ifdef BORDER
  if (position.z > 0.0) {  // the inside of the frame, where certainly nothing of the border is left
    vec2 low = _Widths.xy - _Box.zw * _Scale, high = _Box.zw * _Scale - _Widths.zw, middle = (low + high) * 0.5;
    float rounding = 0.3 * max(max(_Radii.x, _Radii.y), max(_Radii.z, _Radii.w)) + 1.0;
    p = mix(min(low + rounding, middle), max(high - rounding, middle), position.xy * 0.5 + 0.5) / _Scale;
  }
#endif
  gl_Position = vec4(_Transform * vec3(_Box.xy + p, 1.0), 0.0, 1.0);
  place = p * _Scale;
  tint = Premultiply(_Colors[int(uv.x)] * _Tint);
#ifdef TEXTURED
  at = _Uv.xy + _Uv.zw * (p / _Box.zw * vec2(0.5, -0.5) + 0.5);
#endif
}
#else
in vec4 color;

void main() {
  gl_Position = vec4(_Transform * vec3(position.xy, 1.0), 0.0, 1.0);
  tint = Premultiply(color * _Tint);
#ifdef TEXTURED
  at = uv;
#endif
}
#endif

#else  // fragments

#ifdef TEXTURED
uniform sampler2D _Texture;
uniform float _TexturePremultiplied;
#endif

float RadiusAt(vec2 p, vec4 radii) {
  vec2 sides = p.y < 0.0 ? radii.xy : radii.wz;
  return p.x < 0.0 ? sides.x : sides.y;
}

// The share of a pixel that lies between two edges each way. What is thinner than a pixel never fills one.
float EdgeCoverage(vec2 beyond, vec2 halfSize) {
  vec2 share = min(clamp(0.5 - beyond, 0.0, 1.0), 2.0 * halfSize);
  return share.x * share.y;
}

float Coverage(vec2 p, vec2 halfSize, vec4 radii, float inset) {
  vec2 beyond = abs(p) - halfSize;
  float radius = max(RadiusAt(p, radii), 2.0 * inset);
  float corner = radius > 0.0 ? clamp(0.5 + radius - inset - length(max(beyond + radius, 0.0)), 0.0, 1.0) : 1.0;
  return min(EdgeCoverage(beyond, halfSize), corner);
}

#ifdef BORDER
// Of the hole in a border. Its corners are ellipses where two widths differ.
float HoleCoverage(vec2 p) {
  vec2 halfSize = _Box.zw * _Scale - (_Widths.xy + _Widths.zw) * 0.5;
  if (min(halfSize.x, halfSize.y) <= 0.0) return 0.0;
  p -= (_Widths.xy - _Widths.zw) * 0.5;
  vec2 beyond = abs(p) - halfSize;
  vec2 radii = RadiusAt(p, _Radii) - vec2(p.x < 0.0 ? _Widths.x : _Widths.z, p.y < 0.0 ? _Widths.y : _Widths.w);
  float corner = 1.0;
  if (min(radii.x, radii.y) > 0.0) {
    vec2 part = max(beyond + radii, 0.0) / radii;
    float way = max(length(part), 0.0001);
    corner = clamp(0.5 - (way - 1.0) * way / max(length(part / radii), 0.000001), 0.0, 1.0);
  }
  return min(EdgeCoverage(beyond, halfSize), corner);
}
#endif

#ifdef CLIPPED
const int MaxClips = 8;
uniform int _ClipCount;
uniform mat3x2 _Clips[MaxClips];  // from pixels to a box around the origin, y down, still in pixels
uniform vec2 _ClipSizes[MaxClips];  // half of the box
uniform vec4 _ClipRadii[MaxClips];
#endif

void main() {
  fragment = tint;
#ifdef TEXTURED
  fragment *= Premultiply(texture(_Texture, at), _TexturePremultiplied);
#endif
#if defined(SHAPED) && !defined(INSIDE)
#ifdef BOX
  float share = Coverage(place, _Box.zw * _Scale, _Radii, _Inset);
#else
  float share = Coverage(place, _Box.zw * _Scale, _Radii, 0.0);
  share -= min(HoleCoverage(place), share);
#endif
  fragment *= share;
#endif
#ifdef CLIPPED
#ifdef NESTED
  int count = _ClipCount;
#else
  const int count = 1;  // mostly; the loop takes the software renderer three times as long to compile
#endif
  for (int i = 0; i < count; ++i) {
    fragment *= Coverage(_Clips[i] * vec3(gl_FragCoord.xy, 1.0), _ClipSizes[i], _ClipRadii[i], 0.0);
  }
#endif
}
#endif
