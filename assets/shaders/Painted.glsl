SHARED vec4 paint;
#ifdef VERTEX
in vec4 color;
in vec4 color1;
uniform float Night;  // scripts know it by this name

void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  paint = mix(color, color1, Night);
#ifndef SKY
  paint.rgb = mix(paint.rgb, _FogColor.rgb, Fog(gl_Position.w));
#endif
  paint = Premultiply(paint);
}
#else
void main() { fragment = paint; }
#endif
