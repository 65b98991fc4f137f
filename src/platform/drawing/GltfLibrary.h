// tinygltf without its own image loader and without file access: a model comes in one piece from the catalogue.
#pragma once
#define TINYGLTF_NO_STB_IMAGE
#define TINYGLTF_NO_STB_IMAGE_WRITE
#define TINYGLTF_NO_EXTERNAL_IMAGE
#define TINYGLTF_NO_FS
#include <fstream>
#include <glm/gtc/quaternion.hpp>
#include <tiny_gltf.h>

namespace Platform
{
// The x axis of glTF points the other way. The same functions convert positions, directions and rotations in both
// directions. The order of corners stays, because the viewer is mirrored, too.
inline glm::vec3 Mirrored(glm::vec3 v) { return {-v.x, v.y, v.z}; }
inline glm::quat Mirrored(glm::quat q) { return {q.w, q.x, -q.y, -q.z}; }
inline glm::mat4 Mirrored(glm::mat4 m)
{
    for (int i = 1; i < 4; ++i)
    {
        m[0][i] = -m[0][i];
        m[i][0] = -m[i][0];
    }
    return m;
}

constexpr int Deepest = 100; // levels of parts, and of brackets in the text: the library is recursive

inline std::string_view JsonOf(std::string_view file)
{
    uint32_t length = 0;
    if (!file.starts_with("glTF") || file.size() < 20) return file;
    std::memcpy(&length, &file[12], sizeof length);
    return file.substr(20, length);
}

inline bool IsTooDeep(std::string_view json)
{
    int level = 0;
    bool inText = false;
    for (size_t i = 0; i < json.size() && level <= Deepest; ++i)
    {
        const char c = json[i];
        if (c == '"')
            inText = !inText;
        else if (inText)
            i += c == '\\';
        else if (c == '{' || c == '[')
            ++level;
        else if (c == '}' || c == ']')
            --level;
    }
    return level > Deepest;
}
}
