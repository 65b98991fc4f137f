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
auto& released = *new std::vector<std::pair<uint32_t, GpuResource::Kind>>; // deleted when the next object is made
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
int Shader::Location(const char* uniform) const
{
    const auto known = std::ranges::find(_locations, uniform, &std::pair<const char*, int>::first);
    if (known != _locations.end()) return known->second;
    return _locations.emplace_back(uniform, glGetUniformLocation(_handle, uniform)).second;
}

RenderTarget::RenderTarget(int width, int height) : _width(width), _height(height)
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
    glGenFramebuffers(1, &_frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _colour, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _depth);
}

RenderTarget::~RenderTarget()
{
    glDeleteFramebuffers(1, &_frameBuffer);
    glDeleteRenderbuffers(1, &_depth);
    glDeleteTextures(1, &_colour);
}

void RenderTarget::Use() const
{
    glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
    glViewport(0, 0, _width, _height);
}

std::vector<Colour> RenderTarget::Pixels() const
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

uint32_t Graphics::CreateOnce(GpuResource& resource, GpuResource::Kind kind)
{
    if (resource._handle && resource._context == context) return 0;
    for (const auto& [handle, itsKind] : std::exchange(released, {}))
        itsKind == GpuResource::Kind::Texture ? glDeleteTextures(1, &handle) : glDeleteBuffers(1, &handle);
    resource._context = context;
    resource._kind = kind;
    kind == GpuResource::Kind::Texture ? glGenTextures(1, &resource._handle) : glGenBuffers(1, &resource._handle);
    return resource._handle;
}

uint32_t Graphics::Handle(const Texture& texture)
{
    if (texture._pixels.empty()) return TargetOf(texture).Picture(); // a camera draws into it
    const uint32_t created = CreateOnce(texture._resource, GpuResource::Kind::Texture);
    if (!created) return texture._resource._handle;
    glBindTexture(GL_TEXTURE_2D, created);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture.Width(), texture.Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 texture.Pixels().data());
    glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return created;
}

const RenderTarget& Graphics::TargetOf(const Texture& texture)
{
    if (!texture._target || texture._resource._context != context)
        texture._target = std::make_shared<RenderTarget>(texture.Width(), texture.Height());
    texture._resource._context = context;
    return *texture._target;
}

void Graphics::Release(const GpuResource& object)
{
    if (object._context == context) released.emplace_back(object._handle, object._kind);
}

void Graphics::Start()
{
    ++context;
    released.clear();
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
