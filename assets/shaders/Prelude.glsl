// Comes before every shader. A shader is compiled twice, with VERTEX defined for the first stage. What it needs besides
// its text stands in pragmas:
//   #pragma blend alpha | add           none is the default
//   #pragma depth test | none           test: without writing; writing is the default
//   #pragma keyword NAME                a variant that materials switch on
//   #pragma default _Name 1 0 0 1       of a float or a vector; others start with 0, textures with white
// Fragments are premultiplied by their opacity.
precision highp float;
precision highp sampler2DArray;
precision highp int;

#ifdef VERTEX
#define SHARED out
in vec3 position;
in vec2 uv;
uniform mat4 _ViewProjection;
uniform mat4 _ObjectToWorld;
#else
#define SHARED in
layout(location = 0) out vec4 fragment;
uniform vec3 _CameraPosition;
uniform mat3 _CameraAxes;   // right, up, forward
uniform float _CameraSize;  // half the visible height, in world units
uniform vec2 _TargetSize;   // pixels
#endif

// The colour of a texture, for which the device says whether it is premultiplied already: declare
// `uniform float _NamePremultiplied` beside `uniform sampler2D _Name`.
vec4 Premultiply(vec4 color, float already) { return vec4(color.rgb * mix(color.a, 1.0, already), color.a); }
vec4 Premultiply(vec4 color) { return vec4(color.rgb * color.a, color.a); }
