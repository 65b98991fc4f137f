#include "drawing/Graphics.h"
#include "drawing/Texture.h"
#include <GLES3/gl3.h>
#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>
#include <utility>

namespace Platform
{
namespace
{
// Never destroyed: at exit, meshes elsewhere may outlive the objects of this file.
auto& forgotten = *new std::vector<std::pair<uint32_t, GpuResource::Kind>>;
uint32_t context = 0; // number of the current context; objects of older ones are gone

uint32_t Compile(uint32_t kind, const char* text)
{
    const uint32_t shader = glCreateShader(kind);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled) return shader;
    char reason[2000] = "";
    glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    throw std::runtime_error(fmt::format("Shader - {}", reason));
}
}

Shader::Shader(const std::string& vertex, const std::string& fragment) : _handle(glCreateProgram())
{
    const uint32_t parts[] = {Compile(GL_VERTEX_SHADER, vertex.c_str()), Compile(GL_FRAGMENT_SHADER, fragment.c_str())};
    for (const uint32_t part : parts)
        glAttachShader(_handle, part);
    glLinkProgram(_handle);
    int linked = 0;
    glGetProgramiv(_handle, GL_LINK_STATUS, &linked);
    for (const uint32_t part : parts)
        glDeleteShader(part);
    if (!linked) throw std::runtime_error("Shader - Its parts do not fit");
}
Shader::~Shader() { glDeleteProgram(_handle); }
void Shader::Use() const { glUseProgram(_handle); }
int Shader::Place(const char* uniform) const
{
    const auto known = std::ranges::find(_places, uniform, &std::pair<const char*, int>::first);
    if (known != _places.end()) return known->second;
    return _places.emplace_back(uniform, glGetUniformLocation(_handle, uniform)).second;
}

Target::Target(int width, int height) : _width(width), _height(height)
{
    glGenTextures(1, &_colour);
    glBindTexture(GL_TEXTURE_2D, _colour);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glGenRenderbuffers(1, &_depth);
    glBindRenderbuffer(GL_RENDERBUFFER, _depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glGenFramebuffers(1, &_frame);
    glBindFramebuffer(GL_FRAMEBUFFER, _frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _colour, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _depth);
}

Target::~Target()
{
    glDeleteFramebuffers(1, &_frame);
    glDeleteRenderbuffers(1, &_depth);
    glDeleteTextures(1, &_colour);
}

void Target::Use() const
{
    glBindFramebuffer(GL_FRAMEBUFFER, _frame);
    glViewport(0, 0, _width, _height);
}

std::vector<Colour> Target::Pixels() const
{
    const size_t width = size_t(_width), height = size_t(_height);
    std::vector<Colour> lowestFirst(width * height), result(width * height);
    Use();
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, lowestFirst.data());
    for (size_t row = 0; row < height; ++row)
        std::copy_n(&lowestFirst[row * width], width, &result[(height - 1 - row) * width]);
    return result;
}

uint32_t Graphics::NewName(GpuResource& object, GpuResource::Kind kind)
{
    if (object._name && object._context == context) return 0;
    for (const auto& [old, oldKind] : std::exchange(forgotten, {}))
        oldKind == GpuResource::Kind::Texture ? glDeleteTextures(1, &old) : glDeleteBuffers(1, &old);
    object._context = context;
    object._kind = kind;
    kind == GpuResource::Kind::Texture ? glGenTextures(1, &object._name) : glGenBuffers(1, &object._name);
    return object._name;
}

uint32_t Graphics::Handle(const Texture& texture)
{
    if (texture._pixels.empty()) return TargetOf(texture).Picture();
    const uint32_t made = NewName(texture._resource, GpuResource::Kind::Texture);
    if (!made) return texture._resource._name;
    glBindTexture(GL_TEXTURE_2D, made);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture.Width(), texture.Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 texture.Pixels().data());
    glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return made;
}

const Target& Graphics::TargetOf(const Texture& texture)
{
    if (!texture._target || texture._resource._context != context)
        texture._target = std::make_shared<Target>(texture.Width(), texture.Height());
    texture._resource._context = context;
    return *texture._target;
}

void Graphics::Forget(const GpuResource& object)
{
    if (object._context == context) forgotten.emplace_back(object._name, object._kind);
}

void Graphics::Start()
{
    ++context;
    forgotten.clear();
    StartScreens();
    StartWorld();
}

void Graphics::Stop()
{
    StopWorld();
    StopScreens();
    ++context;
}
}
