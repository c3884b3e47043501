// Comes before every shader. A shader is compiled twice, with VERTEX defined for the first stage. What it needs besides
// its text stands in pragmas:
//   #pragma blend alpha | add           none is the default
//   #pragma depth test | none           test: without writing; writing is the default
//   #pragma cull back                   only triangles whose corners run clockwise are seen; all is the default
//   #pragma source NAME                 the text of that file stands here; errors count it as string 1
//   #pragma keyword NAME                a variant that materials switch on
//   #pragma default _Name 1 0 0 1       of a float or a vector; others start with 0, textures with white
// Fragments are premultiplied by their opacity.
precision highp float;
precision highp sampler2DArray;
precision highp int;

uniform vec3 _CameraPosition;
uniform mat3 _CameraAxes;   // right, up, forward
uniform float _CameraSize;  // half the visible height, in world units
uniform vec4 _FogColor;     // its opacity: how much it hides at most

#ifdef VERTEX
#define SHARED out
in vec3 position;
in vec2 uv;
uniform mat4 _ViewProjection;
uniform mat4 _ObjectToWorld;

// How much the air of the scene hides of something at that depth. In corners nobody sees the difference.
uniform vec3 _Fog;  // where it begins, 1 / how far it goes on from there, density if it has no end
uniform float _FogPower;
float Fog(float depth) {
  float way = max(depth - _Fog.x, 0.0);
  return _FogColor.a * (_Fog.z > 0.0 ? 1.0 - exp(-pow(way * _Fog.z, _FogPower)) : min(way * _Fog.y, 1.0));
}
#else
#define SHARED in
layout(location = 0) out vec4 fragment;
uniform vec2 _TargetSize;   // pixels
#endif

// The colour of a texture, for which the device says whether it is premultiplied already: declare
// `uniform float _NamePremultiplied` beside `uniform sampler2D _Name`.
vec4 Premultiply(vec4 color, float already) { return vec4(color.rgb * mix(color.a, 1.0, already), color.a); }
vec4 Premultiply(vec4 color) { return vec4(color.rgb * color.a, color.a); }
