// The faces of a card. They are darker when they turn away, and a gleam runs over them just before they look at us.
#pragma blend alpha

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

void main() {
  fragment = Premultiply(texture(_BaseMap, at), _BaseMapPremultiplied);
  if (fragment.a < 0.02) discard;
  float gleam = (at.x + at.y * 0.4 + 0.7 - 3.0 * abs(normal.x)) * 5.0;
  fragment.rgb *= mix(0.5, 1.0, smoothstep(0.0, 0.8, abs(normal.z)));
  fragment.rgb += 0.35 * exp(-gleam * gleam) * (fragment.a - fragment.rgb);
}
#endif
