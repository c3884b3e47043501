// A character in the plane: each vertex follows up to four bones. Their matrices stand in the row of the character in a
// texture that all characters share, three texels a bone: x axis, y axis, translation.
#pragma blend alpha
#pragma depth test
#pragma default _BaseColor 1 1 1 1
#pragma keyword PLACE   in a world with ground and air

SHARED vec2 at;
#ifdef PLACE
SHARED float air;  // before it
#endif
#ifdef VERTEX
in vec4 uv1;  // bones
in vec4 uv2;  // weights
uniform sampler2D _BoneTex;
uniform int _boneIndex;

vec2 Follow(float bone, vec2 p) {
  int x = int(bone) * 3;
  return texelFetch(_BoneTex, ivec2(x, _boneIndex), 0).xy * p.x +
         texelFetch(_BoneTex, ivec2(x + 1, _boneIndex), 0).xy * p.y +
         texelFetch(_BoneTex, ivec2(x + 2, _boneIndex), 0).xy;
}

void main() {
  vec2 p = vec2(0.0);
  for (int i = 0; i < 4; ++i) {
    if (uv2[i] > 0.0) p += uv2[i] * Follow(uv1[i], position.xy);
  }
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(p, 0.0, 1.0);
  // All of it has the depth of its origin: things hide it as a whole, or not at all.
  vec4 foot = _ObjectToWorld[3];
#ifdef PLACE
  foot.xyz -= _CameraAxes[2] * 0.12;  // shoes reach into the ground before them
#endif
  vec4 origin = _ViewProjection * foot;
  gl_Position.z = origin.z / origin.w * gl_Position.w;
#ifdef PLACE
  air = Fog(origin.w);
#endif
  at = uv;
}
#else
uniform sampler2D _BaseMap;  // premultiplied
uniform vec4 _BaseColor;
#ifdef PLACE
uniform float Night;
#endif

void main() {
  const float sharper = -0.5;  // than the next smaller copy
  fragment = texture(_BaseMap, at, sharper) * Premultiply(_BaseColor);
#ifdef PLACE
  const vec3 lampLight = vec3(0.91, 0.86, 0.95);
  fragment.rgb = mix(fragment.rgb * mix(vec3(1.0), lampLight, Night), _FogColor.rgb * fragment.a, air);
#endif
}
#endif
