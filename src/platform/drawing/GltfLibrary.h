// tinygltf without its own image loader and without file access: a model comes in one piece from the catalogue.
#pragma once
#define TINYGLTF_NO_STB_IMAGE
#define TINYGLTF_NO_STB_IMAGE_WRITE
#define TINYGLTF_NO_EXTERNAL_IMAGE
#define TINYGLTF_NO_FS
#include <fstream> // tiny_gltf.h needs it, but doesn't include it with TINYGLTF_NO_FS
#include <glm/gtc/quaternion.hpp>
#include <tiny_gltf.h>

namespace Platform
{
// The x axis of glTF points the other way. The same functions convert positions, directions and rotations from glTF and
// to it. The order of a triangle's corners stays, because the camera's view is mirrored, too.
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

constexpr int MaxLevels = 100; // of parts, and of brackets in the text: the library is recursive

// Returns the text of a .gltf file, or the text part of a .glb file.
inline std::string_view JsonOf(std::string_view file)
{
    constexpr size_t FileHeader = 12, PartHeader = 8; // bytes; a part begins with its length
    constexpr size_t TextStart = FileHeader + PartHeader;
    if (!file.starts_with("glTF") || file.size() < TextStart) return file;
    uint32_t length = 0;
    std::memcpy(&length, &file[FileHeader], sizeof length);
    return file.substr(TextStart, length);
}

inline bool IsTooDeep(std::string_view json)
{
    int level = 0;
    bool isInString = false;
    for (size_t i = 0; i < json.size() && level <= MaxLevels; ++i)
    {
        const char c = json[i];
        if (c == '"')
            isInString = !isInString;
        else if (isInString)
            i += c == '\\' ? 1 : 0; // skips the character after a backslash
        else if (c == '{' || c == '[')
            ++level;
        else if (c == '}' || c == ']')
            --level;
    }
    return level > MaxLevels;
}
}
