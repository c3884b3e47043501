// Opaque surfaces without light.
#pragma default _BaseColor 1 1 1 1
#pragma default _BaseMapScale 1 1 0 0

SHARED vec2 at;
#ifdef VERTEX
uniform vec4 _BaseMapScale;

void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv * _BaseMapScale.xy + _BaseMapScale.zw;
}
#else
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor;

void main() { fragment = vec4(texture(_BaseMap, at).rgb * _BaseColor.rgb, 1.0); }
#endif
