#include "engine/graphics/Shader.h"

#include "base/Resources.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

namespace {

// Returns a shader object that the caller must delete. On failure the object is deleted after its
// log is read and before the throw, since nobody else would know its number. The log is cut to fit
// the buffer.
GLuint Compile(GLenum kind, const std::string& name, const std::string& text) {
  GLuint shader = glCreateShader(kind);
  const char* source = text.c_str();
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  GLint compiled = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
  if (compiled) return shader;
  char log[2000] = "";
  glGetShaderInfoLog(shader, sizeof log, nullptr, log);
  glDeleteShader(shader);
  throw Error(fmt::format("the shader {} does not compile: {}", name, log));
}

bool IsTexture(GLenum type) { return type == GL_SAMPLER_2D || type == GL_SAMPLER_2D_ARRAY; }

std::string ReadSource(std::string_view name) {
  constexpr std::string_view elsewhere = "#pragma source ";
  const auto text = ReadResource(fmt::format("assets/shaders/{}.glsl", name));
  std::string source;
  for (int number = 1; auto line : Split(text, '\n')) {
    ++number;
    if (line.starts_with(elsewhere)) {
      source += fmt::format("#line 1 1\n{}#line {} 0\n", ReadSource(Trim(line.substr(elsewhere.size()))), number);
    } else {
      source.append(line) += '\n';
    }
  }
  return source;
}

}  // namespace

Ref<Shader> Shader::Find(std::string_view name) {
  // These shaders go into a map of their own, as the other one belongs to the device.
  if (!GraphicsDevice::Exists()) {  // nothing is drawn, but materials say all the same what they are like
    static std::map<std::string, Ref<Shader>, std::less<>> unseen;
    auto found = unseen.find(name);
    if (found == unseen.end()) found = unseen.emplace(name, Share(new Shader(std::string(name)))).first;
    return found->second;
  }
  auto& shaders = GraphicsDevice::Current()._shaders;
  auto found = shaders.find(name);
  if (found != shaders.end()) return found->second;
  auto shader = Share(new Shader(std::string(name)));
  // Compiling the variant without keywords here makes a broken shader throw at once. It comes
  // before `emplace`, so a shader that fails isn't remembered.
  shader->Program(0);
  return shaders.emplace(name, shader).first->second;
}

Shader::Shader(std::string name)
    : GraphicsObject(false), _name(std::move(name)), _source(ReadSource(_name)) {
  auto number = [](std::string_view text) { return Parse<float>(text).value_or(0); };
  for (auto line : Split(_source, '\n')) {
    if (!line.starts_with("#pragma ")) continue;
    auto words = Split(Trim(line), ' ');
    if (words.size() < 3) continue;
    if (words[1] == "blend") {
      _blend = words[2] == "add" ? Blend::Add : Blend::Alpha;
    } else if (words[1] == "depth") {
      _depth = words[2] == "test" ? Depth::Test : Depth::None;
    } else if (words[1] == "cull") {
      _cullsBack = words[2] == "back";
    } else if (words[1] == "keyword") {
      _keywords.emplace_back(words[2]);
    } else if (words[1] == "default" && words.size() == 4) {
      _defaults.SetFloat(words[2], number(words[3]));
    } else if (words[1] == "default" && words.size() == 7) {
      _defaults.SetVector(words[2], {number(words[3]), number(words[4]), number(words[5]), number(words[6])});
    }
  }
}

Shader::~Shader() {
  // Programs go away with their device, so once it is closed there is nothing left to delete.
  if (!IsDeviceOpen()) return;
  for (auto& [keywords, program] : _programs) glDeleteProgram(program->id);
}

// The third keyword has index 2 and so gives 1 << 2 = 4. An unknown one gives 0, which changes
// nothing when it is combined with other bits.
uint32_t Shader::KeywordBit(std::string_view keyword) const {
  auto found = std::ranges::find(_keywords, keyword);
  return found == _keywords.end() ? 0 : 1u << (found - _keywords.begin());
}

const ShaderProgram& Shader::Program(uint32_t keywords) const {
  // A reference into the map, filled only at the very end. If compiling or linking throws, the
  // entry stays null and the next call tries again.
  auto& program = _programs[keywords];
  if (program) return *program;

  // `#version` has to be the very first line, so the keywords' defines come after it and before
  // the prelude, which can already test them.
  std::string head = "#version 300 es\n";
  for (size_t i = 0; i < _keywords.size(); ++i) {
    if (keywords & 1u << i) head += fmt::format("#define {}\n", _keywords[i]);
  }
  // Starts counting anew after the prelude, so that messages name lines of the shader's own file.
  auto body = ReadResource("assets/shaders/Prelude.glsl") + "#line 1\n" + _source;
  GLuint vertex = Compile(GL_VERTEX_SHADER, _name, head + "#define VERTEX\n" + body);
  GLuint fragment = Compile(GL_FRAGMENT_SHADER, _name, head + body);

  auto made = std::make_unique<ShaderProgram>();
  GLuint id = made->id = glCreateProgram();
  glAttachShader(id, vertex);
  glAttachShader(id, fragment);
  // Attached shaders are only marked here; they live until the program is deleted.
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  for (auto [attribute, name] : {std::pair(VertexAttribute::Position, "position"), {VertexAttribute::Color, "color"},
                                 {VertexAttribute::Uv, "uv"}, {VertexAttribute::Uv1, "uv1"},
                                 {VertexAttribute::Uv2, "uv2"}, {VertexAttribute::Color1, "color1"},
                                 {VertexAttribute::Normal, "normal"}}) {
    // Gives attributes the same numbers in every program, so that one vertex layout fits all.
    // Linking is what applies them, so this must come before it.
    glBindAttribLocation(id, static_cast<GLuint>(attribute), name);
  }
  glLinkProgram(id);
  GLint linked = 0, count = 0;
  glGetProgramiv(id, GL_LINK_STATUS, &linked);
  if (!linked) {
    char log[2000] = "";
    glGetProgramInfoLog(id, sizeof log, nullptr, log);
    glDeleteProgram(id);
    throw Error(fmt::format("the shader {} does not link: {}", _name, log));
  }

  made->objectToWorld = glGetUniformLocation(id, "_ObjectToWorld");
  made->viewProjection = glGetUniformLocation(id, "_ViewProjection");
  made->cameraPosition = glGetUniformLocation(id, "_CameraPosition");
  made->cameraAxes = glGetUniformLocation(id, "_CameraAxes");
  made->cameraSize = glGetUniformLocation(id, "_CameraSize");
  made->targetSize = glGetUniformLocation(id, "_TargetSize");
  GLint units = 0;
  // The call below changes the current program without the device's drawing code, so what the
  // device remembers in `_drawn` is dropped.
  GraphicsDevice::Current()._drawn = {};
  glUseProgram(id);
  glGetProgramiv(id, GL_ACTIVE_UNIFORMS, &count);
  for (GLint i = 0; i < count; ++i) {
    char name[200];
    GLint size;
    GLenum type;
    glGetActiveUniform(id, i, sizeof name, nullptr, &size, &type, name);
    GLint location = glGetUniformLocation(id, name);
    const GLint known[] = {made->objectToWorld, made->viewProjection, made->cameraPosition,
                           made->cameraAxes,    made->cameraSize,     made->targetSize};
    if (std::ranges::find(known, location) != std::end(known) || std::string_view(name).ends_with("Premultiplied")) {
      continue;  // set by the device, the last with its texture
    }
    std::string_view plain(name);
    if (plain.ends_with("[0]")) plain.remove_suffix(3);  // arrays
    ShaderProgram::Uniform uniform{plain, location, type, -1, -1};
    if (IsTexture(type)) {
      // Units are numbered from 0 in the order the textures turn up. Each sampler is told its unit
      // just once, here, which needs the program to be in use.
      uniform.unit = units++;
      // For `_MainTex` this looks up `_MainTexPremultiplied`; the location is -1 if the program
      // has no such uniform.
      uniform.premultiplied = glGetUniformLocation(id, fmt::format("{}Premultiplied", name).c_str());
      glUniform1i(location, uniform.unit);
    }
    made->uniforms.push_back(uniform);
  }
  program = std::move(made);
  return *program;
}

}  // namespace Vaziza::Engine
