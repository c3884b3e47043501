// The light on a smooth surface: what is white in the mask shines, and wanders as the surface turns.
#pragma blend add
#pragma depth test
#pragma default _Shine 0.2

SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  vec3 normal = normalize(mat3(_ObjectToWorld) * vec3(0.0, 0.0, -1.0));
  at = uv + normal.xy * 0.35;
}
#else
uniform sampler2D _BaseMap;
uniform float _Shine;

void main() { fragment = vec4(vec3(texture(_BaseMap, at).r * _Shine), 0.0); }
#endif
