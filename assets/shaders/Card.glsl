// The faces of a card. They are darker when they turn away, and a gleam runs over them just before they look at us. Some
// glitter as they turn.
#pragma blend alpha
#pragma default _Opacity 1
#pragma default _Shine 0.35

SHARED vec2 at;
SHARED vec3 normal;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv;
  normal = normalize(mat3(_ObjectToWorld) * vec3(0.0, 0.0, -1.0));
}
#else
uniform sampler2D _BaseMap;
uniform float _BaseMapPremultiplied;
uniform float _Opacity, _Shine, _Glitter, _Mythical;
uniform float _OverlayStrength;  // of white

// Flakes here and there, each of which shines at an angle of its own.
float Glitter() {
  vec2 grid = at * vec2(30.0, 42.0), cell = floor(grid);
  float seed = fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453);
  vec2 place = vec2(fract(seed * 17.0), fract(seed * 31.0)) * 0.7 + 0.15;
  float size = mix(0.05, 0.16, fract(seed * 53.0));
  float angle = sin(normal.x * 40.0 + normal.y * 30.0 + seed * 6.2832);
  return step(0.5, fract(seed * 7.0)) * pow(max(angle, 0.0), 6.0) * smoothstep(size, 0.0, length(grid - cell - place));
}

void main() {
  fragment = Premultiply(texture(_BaseMap, at), _BaseMapPremultiplied);
  if (fragment.a < 0.02) discard;
  float gleam = (at.x + at.y * 0.4 + 0.7 - 3.0 * abs(normal.x)) * 5.0;
  fragment.rgb *= mix(0.5, 1.0, smoothstep(0.0, 0.8, abs(normal.z)));
  fragment.rgb += _Shine * exp(-gleam * gleam) * (fragment.a - fragment.rgb);
  vec3 rainbow = 0.5 + 0.5 * cos(6.2832 * (at.x * 0.5 + at.y + normal.x * 2.0 + vec3(0.0, 0.33, 0.67)));
  fragment.rgb = mix(fragment.rgb, fragment.rgb * 0.9 + rainbow * 0.12 * fragment.a, _Mythical);
  fragment.rgb += _Glitter * Glitter() * (fragment.a - fragment.rgb);
  fragment.rgb = mix(fragment.rgb, vec3(fragment.a), _OverlayStrength);
  fragment *= _Opacity;
}
#endif
