// Bands that turn their flat side to the viewer: lines, trails. Each corner knows where the band goes and how far it
// lies from its middle.
#pragma blend alpha
#pragma depth test
#pragma default _BaseColor 1 1 1 1
#pragma default _BaseMapScale 1 1 0 0

SHARED vec2 at;
SHARED vec4 tint;
SHARED float air;
#ifdef VERTEX
in vec4 color;
in vec3 normal;  // the way of the band
in vec4 uv1;     // x: to the side; yzw: up, if it lies flat
uniform float _IsFlat;
uniform vec4 _BaseMapScale;

void main() {
  vec3 place = (_ObjectToWorld * vec4(position, 1.0)).xyz, way = mat3(_ObjectToWorld) * normal;
  vec3 sight = _IsFlat > 0.0 ? mat3(_ObjectToWorld) * uv1.yzw : place - _CameraPosition;
  vec3 aside = cross(way, sight);
  float size = length(aside);
  if (size > 0.0) place += aside * (uv1.x / size);
  gl_Position = _ViewProjection * vec4(place, 1.0);
  at = uv * _BaseMapScale.xy + _BaseMapScale.zw;
  tint = color;
  air = Fog(gl_Position.w);
}
#else
uniform sampler2D _BaseMap;
uniform float _BaseMapPremultiplied;
uniform vec4 _BaseColor;

void main() {
  fragment = Premultiply(texture(_BaseMap, at), _BaseMapPremultiplied) * Premultiply(_BaseColor * tint);
  fragment.rgb = mix(fragment.rgb, _FogColor.rgb * fragment.a, air);
}
#endif
