// Things in the light of their scene. Corners without a normal count as looking up, those without a colour as white.
#pragma cull back
#pragma default _BaseColor 1 1 1 1
#pragma default _BaseMapScale 1 1 0 0

SHARED vec2 at;
SHARED vec3 light;
SHARED vec4 tint;
SHARED float air;
#ifdef VERTEX
in vec3 normal;
in vec4 color;
uniform vec4 _BaseMapScale;
uniform vec3 _AmbientSky, _AmbientEquator, _AmbientGround, _SunDirection, _SunColor;
uniform vec4 _Light0, _Light1, _Light2, _Light3;  // places and ranges
uniform vec3 _LightColor0, _LightColor1, _LightColor2, _LightColor3;

vec3 Lamp(vec4 lamp, vec3 shining, vec3 place, vec3 front) {
  vec3 way = lamp.xyz - place;
  float near = max(1.0 - length(way) / max(lamp.w, 0.001), 0.0);
  return shining * near * near * max(dot(front, normalize(way)), 0.0);
}

void main() {
  vec4 place = _ObjectToWorld * vec4(position, 1.0);
  gl_Position = _ViewProjection * place;
  vec3 front = dot(normal, normal) > 0.0 ? normalize(mat3(_ObjectToWorld) * normal) : vec3(0.0, 1.0, 0.0);
  light = mix(_AmbientEquator, front.y > 0.0 ? _AmbientSky : _AmbientGround, abs(front.y));
  light += _SunColor * max(-dot(front, _SunDirection), 0.0);
  light += Lamp(_Light0, _LightColor0, place.xyz, front) + Lamp(_Light1, _LightColor1, place.xyz, front) +
           Lamp(_Light2, _LightColor2, place.xyz, front) + Lamp(_Light3, _LightColor3, place.xyz, front);
  at = uv * _BaseMapScale.xy + _BaseMapScale.zw;
  tint = color;
  air = Fog(gl_Position.w);
}
#else
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor;

void main() {
  vec3 painted = texture(_BaseMap, at).rgb * _BaseColor.rgb * tint.rgb;
  fragment = vec4(mix(painted * light, _FogColor.rgb, air), 1.0);
}
#endif
