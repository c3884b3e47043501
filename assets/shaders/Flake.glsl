SHARED vec2 at;
SHARED vec4 tint;
SHARED float air;
#ifdef VERTEX
in vec4 color;
in vec4 uv1;  // from the middle to the corner, right and up

void main() {
  vec3 place = (_ObjectToWorld * vec4(position, 1.0)).xyz;
  place += _CameraAxes[0] * uv1.x + _CameraAxes[1] * uv1.y;
  gl_Position = _ViewProjection * vec4(place, 1.0);
  at = uv;
  tint = color;
  air = Fog(gl_Position.w);
}
#else
uniform sampler2D _BaseMap;
uniform float _BaseMapPremultiplied;
uniform vec4 _BaseColor;

void main() {
  fragment = Premultiply(texture(_BaseMap, at), _BaseMapPremultiplied) * Premultiply(_BaseColor * tint);
#ifdef LIGHT
  fragment.rgb *= 1.0 - air;
#else
  fragment.rgb = mix(fragment.rgb, _FogColor.rgb * fragment.a, air);
#endif
}
#endif
