/*
 * Draws meshes with materials into the display or a render texture, and keeps track of the OpenGL
 * state to avoid repeating calls. A Draw picks the shader program, sets its state in Use and its
 * uniforms in Apply, then issues the triangles, in portions if a DrawingPace is current. _drawn
 * remembers what was set last, so code that changes this state behind its back has to reset it.
 * SetTarget binds what all of it draws into, and TargetScope switches that for a while.
 */
#include "engine/graphics/GraphicsDevice.h"

#include <malloc.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/DrawingPace.h"
#include "engine/graphics/GraphicsContext.h"
#include "engine/graphics/GraphicsLibrary.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

GraphicsDevice* s_current = nullptr;

// The triple product of the axes is negative if an odd number of them is flipped: a scale of -1
// along x gives -1, along x and y it gives 1.
bool IsMirrored(const Matrix4x4& transform) {
  auto axis = [&](int column) {
    return Vector3{transform.m[column][0], transform.m[column][1], transform.m[column][2]};
  };
  return Dot(Cross(axis(0), axis(1)), axis(2)) < 0;
}

}  // namespace

GraphicsDevice::GraphicsDevice(Window& window) : _window(window) {
  if (s_current) throw Error("there is a graphics device already");
  // The software renderer takes and frees 64 KB with every change of shader. Unless the heap keeps them, each change
  // costs 18 microseconds instead of 2. What is larger, pictures above all, goes back to the system at once: among what
  // stays it would leave holes, and the program would grow for an hour.
  mallopt(M_TRIM_THRESHOLD, 64 << 20);
  // Setting a threshold also stops glibc from adjusting it by itself as larger blocks are freed.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
  _context = window.CreateGraphicsContext();
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &_maxTextureSize);
  auto* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
  _hasHalfFloatTargets = extensions && (std::string_view(extensions).contains("EXT_color_buffer_half_float") ||
                                        std::string_view(extensions).contains("EXT_color_buffer_float"));
  // Rows of pixels come without padding. With the default of 4, a row of 3 bytes would be read as
  // if 4 long.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  for (auto colors : {VertexAttribute::Color, VertexAttribute::Color1}) {  // of meshes without them
    glVertexAttrib4f(static_cast<GLuint>(colors), 1, 1, 1, 1);
  }

  s_current = this;
  try {
    _white = Texture2D::Create(1, 1);
    _white->Upload(std::array<uint8_t, 4>{255, 255, 255, 255});
    const MeshVertex corners[] = {{{0, 0, 0}, {0, 0}}, {{1, 0, 0}, {1, 0}}, {{1, 1, 0}, {1, 1}}, {{0, 1, 0}, {0, 1}}};
    _unitQuad = Mesh::Create(corners, {{0, 1, 2, 0, 2, 3}});
    SetTarget(nullptr);
  } catch (...) {
    // No destructor runs for a constructor that throws, so the pointer would be left dangling.
    s_current = nullptr;
    throw;
  }
}

// What the device holds goes first, then _releases closes, and only then does Current stop
// working. The context is a member and outlasts this body.
GraphicsDevice::~GraphicsDevice() {
  _globals = {};
  _shaders.clear();
  _white.reset();
  _unitQuad.reset();
  _display.reset();
  _releases->Close();
  s_current = nullptr;
}

GraphicsDevice& GraphicsDevice::Current() {
  if (!s_current) throw Error("there is no graphics device");
  return *s_current;
}

bool GraphicsDevice::Exists() { return s_current != nullptr; }

Vector2Int GraphicsDevice::DisplaySize() const { return _window.Now().size; }

void GraphicsDevice::SetTarget(RenderTexture* target) {
  _target = target;
  if (target) ++target->_timesDrawn;
  auto size = TargetSize();
  GLuint framebuffer = !target ? 0 : target == _sampled.target ? _sampled.framebuffer : target->_framebuffer;
  // Without a display, framebuffer 0 shows nothing, so a texture takes its place. It is made anew
  // when the window's size differs.
  if (!target && !_context->HasDisplay()) {
    if (!_display || _display->Size() != size) _display = RenderTexture::Create(size.x, size.y, true);
    framebuffer = _display->_framebuffer;
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glViewport(0, 0, size.x, size.y);
  _isWhole = true;
}

void GraphicsDevice::SetViewport(const Rect& part) {
  const auto size = TargetSize();
  // Both edges are rounded, and the size is their difference, so that neighbouring parts meet
  // without gap or overlap. Halves of 5 pixels become 0 to 3 and 3 to 5.
  auto pixels = [](float place, int all) { return int(std::lround(std::clamp(place, 0.0f, 1.0f) * float(all))); };
  const int x = pixels(part.x, size.x), y = pixels(part.y, size.y);
  const int width = pixels(part.Max().x, size.x) - x, height = pixels(part.Max().y, size.y) - y;
  glViewport(x, y, std::max(width, 0), std::max(height, 0));
  glScissor(x, y, std::max(width, 0), std::max(height, 0));
  _isWhole = part == Rect{0, 0, 1, 1};
}

void GraphicsDevice::Clear(std::optional<Color> color, bool depth) {
  // Binding again also resets the viewport, so this is left out while only a part of the display
  // is drawn into.
  if (!_target && _isWhole) SetTarget(nullptr);  // the window may have changed its size
  _isDisplayDrawn |= !_target;
  ClearBound(color, depth);
}

void GraphicsDevice::ClearBound(std::optional<Color> color, bool depth) {
  // glClear ignores the viewport but obeys the scissor, which SetViewport has set to the same
  // part.
  _isWhole ? glDisable(GL_SCISSOR_TEST) : glEnable(GL_SCISSOR_TEST);
  // Clearing obeys the depth mask too, and the last shader may have turned it off.
  glDepthMask(GL_TRUE);
  // The mask and the scissor test have changed, so the next Use must set its state again even for
  // the same program.
  _drawn = {};
  // Colours in the target are premultiplied, so the clear colour has to be as well.
  if (color) glClearColor(color->r * color->a, color->g * color->a, color->b * color->a, color->a);
  glClear((color ? GL_COLOR_BUFFER_BIT : 0) | (depth ? GL_DEPTH_BUFFER_BIT : 0));
}

void GraphicsDevice::Use(const Shader& shader, const ShaderProgram& program) {
  _isDisplayDrawn |= !_target;
  if (_drawn.program == &program) return;
  _drawn = {};
  _drawn.program = &program;
  glUseProgram(program.id);
  glDisable(GL_SCISSOR_TEST);  // the interface's clips

  if (shader.BlendMode() == Shader::Blend::None) {
    glDisable(GL_BLEND);
  } else {  // colours are premultiplied
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, shader.BlendMode() == Shader::Blend::Add ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
  }
  shader.CullsBack() ? glEnable(GL_CULL_FACE) : glDisable(GL_CULL_FACE);
  if (shader.DepthMode() == Shader::Depth::None) {
    glDisable(GL_DEPTH_TEST);
  } else {
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(shader.DepthMode() == Shader::Depth::Write);
  }
}

void GraphicsDevice::Apply(const ShaderProgram& program, const GraphicsView& view, const Material& material,
                           const PropertyBlock* own) {
  // Stamps stand in for comparing all values. The target's size belongs here because it is a
  // uniform too, and may change while the material stays.
  const Drawn drawn{&program, material.Stamp(), own ? own->Stamp() : 0, _globals.Stamp(), view, TargetSize()};
  if (drawn == _drawn) return;
  _drawn = drawn;

  glUniformMatrix4fv(program.viewProjection, 1, GL_FALSE, &view.viewProjection.m[0][0]);
  glUniform3f(program.cameraPosition, view.cameraPosition.x, view.cameraPosition.y, view.cameraPosition.z);
  const Vector3 axes[] = {view.cameraRotation * Vector3{1, 0, 0}, view.cameraRotation * Vector3{0, 1, 0},
                          view.cameraRotation * Vector3{0, 0, 1}};
  glUniformMatrix3fv(program.cameraAxes, 1, GL_FALSE, &axes[0].x);
  glUniform1f(program.cameraSize, view.cameraSize);
  glUniform2f(program.targetSize, static_cast<float>(drawn.targetSize.x), static_cast<float>(drawn.targetSize.y));

  for (auto& uniform : program.uniforms) {
    // The renderer's own properties win over the material's, and the globals serve where neither
    // has a value.
    const PropertyBlock* block = &_globals;
    if (own && own->Find(uniform.id)) {
      block = own;
    } else if (auto* said = material.BlockWith(uniform.id)) {
      block = said;
    }
    Vector4 v = block->GetVector(uniform.id);
    switch (uniform.type) {
      case GL_INT: glUniform1i(uniform.location, block->GetInt(uniform.id)); break;
      case GL_FLOAT: glUniform1f(uniform.location, block->GetFloat(uniform.id)); break;
      case GL_FLOAT_VEC2: glUniform2f(uniform.location, v.x, v.y); break;
      case GL_FLOAT_VEC3: glUniform3f(uniform.location, v.x, v.y, v.z); break;
      case GL_FLOAT_VEC4: glUniform4f(uniform.location, v.x, v.y, v.z, v.w); break;
      case GL_SAMPLER_2D:
      case GL_SAMPLER_2D_ARRAY: {
        auto texture = block->GetTexture(uniform.id);
        // A missing texture, or one without an id, is replaced by the white pixel.
        if (!texture || !texture->_id) texture = _white;
        glActiveTexture(GL_TEXTURE0 + uniform.unit);
        glBindTexture(texture->_target, texture->_id);
        glUniform1f(uniform.premultiplied, texture->IsPremultiplied());
        break;
      }
    }
  }
}

void GraphicsDevice::Draw(const GraphicsView& view, const Mesh& mesh, const Material& material,
                          const Matrix4x4& transform, const PropertyBlock* properties, MeshRange range) {
  Draw(view, mesh, material, transform, properties, std::span(&range, 1));
}

void GraphicsDevice::Draw(const GraphicsView& view, const Mesh& mesh, const Material& material,
                          const Matrix4x4& transform, const PropertyBlock* properties,
                          std::span<const MeshRange> ranges) {
  if (mesh._indexCount == 0 || ranges.empty()) return;
  auto* pace = DrawingPace::Current;
  constexpr size_t least = 20;  // a call costs as much as that many triangles
  // Each call is charged before any state is set; 0 means that the frame's time is used up.
  if (pace && pace->Take(least) == 0) return;
  auto& program = material.GetShader()->Program(material.Keywords());
  // Uniforms go to the program in use, so this must come before Apply.
  Use(*material.GetShader(), program);
  Apply(program, view, material, properties);
  // Set with each call, as _drawn doesn't cover it: many meshes can share the rest.
  glUniformMatrix4fv(program.objectToWorld, 1, GL_FALSE, &transform.m[0][0]);
  glBindVertexArray(mesh.Array());
  // Front faces run clockwise here, and mirroring turns that round.
  if (material.GetShader()->CullsBack()) glFrontFace(IsMirrored(transform) ? GL_CCW : GL_CW);
  const size_t cost = mesh.Pieces().empty() ? 5 : 1;  // of a triangle: those of places are small, others may fill the screen
  for (auto& range : ranges) {
    size_t first = std::min(range.first, mesh._indexCount);
    for (size_t left = std::min(range.count, mesh._indexCount - first); left > 0;) {
      // Converts indices to triangles, and those to cost. For 300 indices at cost 5 it asks for
      // 500; if 202 are granted, that makes (202 + 4) / 5 = 41 triangles, or 123 indices. Rounding
      // up gives at least one triangle for any grant above 0, so the loop always advances.
      const size_t count = pace ? std::min(left, 3 * ((pace->Take((left + 2) / 3 * cost) + cost - 1) / cost)) : left;
      // Drops the rest of this range and the ranges after it.
      if (count == 0) return;
      glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), mesh._isWide ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
                     reinterpret_cast<void*>(first * (mesh._isWide ? sizeof(uint32_t) : sizeof(uint16_t))));
      first += count;
      left -= count;
    }
  }
}

void GraphicsDevice::Flush() { glFlush(); }

void GraphicsDevice::Fill(const Material& material, const GraphicsView& view, const PropertyBlock* properties) {
  auto whole = view;
  // Maps the unit quad onto the whole viewport, whatever the view's own matrix is. The view's
  // camera values still reach the shader.
  whole.viewProjection = OrthographicProjection(0, 1, 0, 1, -1, 1);
  Draw(whole, *_unitQuad, material, {}, properties);
}

void GraphicsDevice::Copy(const Ref<Texture>& source, const Ref<RenderTexture>& target, const Material& material) {
  PropertyBlock properties;
  properties.SetTexture(Material::MainTextureId(), source);
  TargetScope scope(target);
  Fill(material, {}, &properties);
}

Picture GraphicsDevice::ReadPixels() const {
  auto size = TargetSize();
  Picture picture{size.x, size.y, std::vector<Color32>(static_cast<size_t>(size.x) * size.y)};
  // Undoes the premultiplication: 0.25 at an alpha of 0.5 becomes 0.5. Fully transparent pixels
  // become black instead of dividing by zero.
  auto straight = [](float channel, float alpha) { return alpha > 0 ? std::min(channel / alpha, 1.0f) : 0; };
  if (_target && _target->Format() == TextureFormat::RgbaHalf) {
    std::vector<Color> pixels(picture.pixels.size());
    glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_FLOAT, pixels.data());
    std::ranges::transform(pixels, picture.pixels.begin(), [&](Color c) {
      return ToColor32({straight(c.r, c.a), straight(c.g, c.a), straight(c.b, c.a), c.a});
    });
    return picture;
  }
  glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
  for (auto& pixel : picture.pixels) {
    if (pixel.a == 255) continue;
    auto c = ToColor(pixel);
    pixel = ToColor32({straight(c.r, c.a), straight(c.g, c.a), straight(c.b, c.a), c.a});
  }
  return picture;
}

void GraphicsDevice::Present() {
  // Resets the mark while reading it, so a frame in which nothing was drawn to the display isn't
  // presented.
  if (std::exchange(_isDisplayDrawn, false)) _context->Present();
}
void GraphicsDevice::DestroyReleased() { _releases->Destroy(); }

// Remembers the earlier target before replacing it. That one is held by a plain pointer, so it has
// to outlive the scope, and nested scopes must end in reverse order.
TargetScope::TargetScope(Ref<RenderTexture> target)
    : _target(std::move(target)), _previous(GraphicsDevice::Current().Target()) {
  GraphicsDevice::Current().SetTarget(_target.get());
}

// Also makes the viewport whole again: a part set before the scope is not restored.
TargetScope::~TargetScope() { GraphicsDevice::Current().SetTarget(_previous); }

}  // namespace Vaziza::Engine
