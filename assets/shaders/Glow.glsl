// A light behind something, with faint rays. It adds more than it covers, or it would look like dust on a light ground.
#pragma blend alpha
#pragma depth test
#pragma default _BaseColor 1 1 1 1

SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv * 2.0 - 1.0;
}
#else
uniform vec4 _BaseColor;
uniform float _Turn;  // radians

void main() {
  float way = min(length(at), 1.0), light = (1.0 - way) * (1.0 - way);
  light *= 1.0 + 0.35 * smoothstep(0.1, 0.5, way) * sin(12.0 * (atan(at.y, at.x) + _Turn));
  float edge = min(gl_FragCoord.y, _TargetSize.y - gl_FragCoord.y) / _TargetSize.y;
  light *= smoothstep(0.0, 0.12, edge);  // the page may go on behind its picture, and would show where that ends
  fragment = Premultiply(_BaseColor) * light * vec4(1.2, 1.2, 1.2, 0.5);
  float grain = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453);  // hides the steps of the colours
  fragment.rgb += fragment.a * (grain - 0.5) * 0.04;
}
#endif
