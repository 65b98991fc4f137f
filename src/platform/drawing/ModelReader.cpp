#define TINYGLTF_IMPLEMENTATION
#include "drawing/GltfCurve.h"
#include "drawing/GltfLibrary.h"
#include "drawing/Model.h"
#include "drawing/PictureFile.h"
#include <glm/ext/matrix_transform.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <glm/matrix.hpp>
#include <limits>
#include <set>
#include <stdexcept>

namespace Platform
{
namespace
{
// Keeps only the bytes of an image. They are decoded when a material needs the picture.
bool KeepImage(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes, int size,
               void*)
{
    image->image.assign(bytes, bytes + size);
    return true;
}

class Reader
{
public:
    explicit Reader(const std::string& bytes)
    {
        if (IsTooDeep(JsonOf(bytes))) throw std::runtime_error("its text has too many levels");
        tinygltf::TinyGLTF library;
        library.SetImageLoader(&KeepImage, nullptr);
        std::string error, warning;
        const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
        const bool good =
            bytes.starts_with("glTF")
                ? library.LoadBinaryFromMemory(&_file, &error, &warning, data, unsigned(bytes.size()))
                : library.LoadASCIIFromString(&_file, &error, &warning, bytes.data(), unsigned(bytes.size()), "");
        if (!good) throw std::runtime_error(error.empty() ? "no glTF file" : error);
    }

    std::unique_ptr<Model> Read()
    {
        for (const tinygltf::Material& from : _file.materials)
            _materials.push_back(MaterialOf(from));
        for (const tinygltf::Skin& skin : _file.skins)
            for (const int joint : skin.joints)
                _joints.insert(joint);
        if (!_file.scenes.empty())
            for (const int node : _file.scenes.at(size_t(std::max(_file.defaultScene, 0))).nodes)
                AddPart(node, {});
        for (const auto& [part, skin] : _skinned)
            Hang(_model->parts[part], _file.skins.at(size_t(skin)));
        if (!_skeleton->bones.empty()) _model->skeleton = _skeleton;
        return std::move(_model);
    }

    std::vector<ModelClip> Clips()
    {
        Read();
        std::vector<ModelClip> all;
        for (const tinygltf::Animation& from : _file.animations)
            all.push_back({from.name, ClipOf(from)});
        return all;
    }

private:
    // Converts movements and rotations of a bone from the file's space to that of the bone above.
    struct Frame
    {
        glm::mat3 move;
        glm::quat turn;
    };

    struct Above // what a node is attached to
    {
        int part = -1, bone = -1;
        float size = 1; // scale of the bone
        int level = 0;
    };
    void AddPart(int at, Above above)
    {
        if (above.level > Deepest) throw std::runtime_error("its parts hang too deep below each other");
        const tinygltf::Node& node = _file.nodes.at(size_t(at));
        if (_count++ == _file.nodes.size()) throw std::runtime_error("its nodes go round in a circle");
        Model::Part part{.name = node.name.empty() ? "Part" : node.name, .parent = above.part, .bone = above.bone};
        glm::mat4 matrix(1);
        if (node.matrix.size() == 16) matrix = glm::make_mat4(node.matrix.data());
        for (int i = 0; i < 3; ++i)
            part.scale[i] = glm::length(matrix[i]);
        part.position = matrix[3];
        part.rotation =
            glm::quat_cast(glm::mat3(matrix[0] / part.scale.x, matrix[1] / part.scale.y, matrix[2] / part.scale.z));
        const auto number = [](const std::vector<double>& all, size_t i) { return float(all[i]); };
        if (const auto& t = node.translation; t.size() == 3) part.position = {number(t, 0), number(t, 1), number(t, 2)};
        if (const auto& r = node.rotation; r.size() == 4)
            part.rotation = {number(r, 3), number(r, 0), number(r, 1), number(r, 2)};
        if (const auto& s = node.scale; s.size() == 3) part.scale = {number(s, 0), number(s, 1), number(s, 2)};
        part.position = Mirrored(part.position);
        part.rotation = Mirrored(part.rotation);
        part.swing = {Three(node.extras, "move"), Three(node.extras, "turn"), NumberOf(node.extras, "grow"),
                      NumberOf(node.extras, "period"), Three(node.extras, "spin")};
        if (_joints.contains(at)) return AddBone(node, at, part, above);
        if (node.mesh >= 0)
            for (const tinygltf::Primitive& primitive : _file.meshes.at(size_t(node.mesh)).primitives)
                part.primitives.push_back(
                    {MeshOf(primitive, part.name),
                     primitive.material < 0 ? _plain : _materials.at(size_t(primitive.material))});
        const int own = int(_model->parts.size());
        if (node.skin >= 0 && node.mesh >= 0) _skinned.emplace_back(size_t(own), node.skin);
        _model->parts.push_back(std::move(part));
        for (const int child : node.children)
            AddPart(child, {.part = own, .level = above.level + 1});
    }

    // ---- bones

    // Applies the scale of bones to the positions below them, so that poses only consist of rotations and movements.
    void AddBone(const tinygltf::Node& node, int at, const Model::Part& part, const Above& above)
    {
        std::vector<Skeleton::Bone>& bones = _skeleton->bones;
        if (bones.size() == Skeleton::MaxBones) throw std::runtime_error("it has too many bones");
        const auto isNumber = [](float f) { return std::isfinite(f); };
        if (!isNumber(glm::dot(part.position, part.position)) || !(glm::length(part.rotation) > 0.5f) ||
            !(part.scale.x > 0))
            throw std::runtime_error(part.name + " is no place for a bone");
        Skeleton::Bone bone{part.name, above.bone, part.position * above.size, glm::normalize(part.rotation),
                            Skeleton::KeyOf(part.name)};
        Frame frame{glm::mat3(above.size), {1, 0, 0, 0}};
        if (above.bone < 0)
            // parts between the bone and the root of the model.
            for (int i = part.parent; i >= 0; i = _model->parts[size_t(i)].parent)
            {
                const Model::Part& over = _model->parts[size_t(i)];
                bone.position = over.position + over.rotation * (over.scale * bone.position);
                bone.rotation = over.rotation * bone.rotation;
                frame = {glm::mat3_cast(over.rotation) * glm::mat3(glm::scale(glm::mat4(1), over.scale)) * frame.move,
                         over.rotation * frame.turn};
            }
        _frames.push_back(frame);
        const int own = int(bones.size());
        const glm::mat4 rest = glm::translate(glm::mat4(1), bone.position) * glm::mat4_cast(bone.rotation);
        _rest.push_back(above.bone < 0 ? rest : _rest[size_t(above.bone)] * rest);
        bones.push_back(std::move(bone));
        _boneOf[at] = own;
        for (const int child : node.children)
            AddPart(child, {-1, own, above.size * part.scale.x, above.level + 1});
    }

    void Hang(Model::Part& part, const tinygltf::Skin& from)
    {
        auto skin = std::make_shared<MeshSkin>();
        if (from.joints.empty() || from.joints.size() > MeshSkin::MaxJoints)
            throw std::runtime_error(part.name + " has no bones, or too many");
        const std::vector<float> matrices =
            from.inverseBindMatrices < 0 ? std::vector<float>() : Numbers(from.inverseBindMatrices, 16);
        for (size_t i = 0; i < from.joints.size(); ++i)
        {
            const auto bone = _boneOf.find(from.joints[i]);
            if (bone == _boneOf.end())
                throw std::runtime_error(part.name + " hangs on bones that don't stand in the scene");
            glm::mat4 toBone = matrices.size() < (i + 1) * 16 ? glm::inverse(_rest[size_t(bone->second)])
                                                              : Mirrored(glm::make_mat4(&matrices[i * 16]));
            for (int k = 0; k < 16; ++k)
                if (!std::isfinite(toBone[k / 4][k % 4]))
                    throw std::runtime_error(part.name + " has a bone without a place");
            skin->joints.push_back({_skeleton->bones[size_t(bone->second)].name, toBone});
        }
        for (Model::Primitive& look : part.primitives)
        {
            const std::vector<BoneInfluence>& influences = look.mesh->Influences();
            for (size_t i = 0; i < influences.size(); ++i)
                for (size_t k = 0; k < 4; ++k)
                    if (influences[i].weights[k] && influences[i].bones[k] >= skin->joints.size())
                        throw std::runtime_error(part.name + " names bones that it doesn't have");
                    else if (influences[i].weights[k])
                        skin->reach = std::max(skin->reach,
                                               glm::length(glm::vec3(skin->joints[influences[i].bones[k]].toBone *
                                                                     glm::vec4(look.mesh->Vertices()[i].position, 1))));
            if (!influences.empty()) look.skin = skin;
        }
        // Only its bones move it.
        part.position = {};
        part.rotation = {1, 0, 0, 0};
        part.scale = glm::vec3(1);
        part.parent = part.bone = -1;
    }

    static BoneInfluence InfluenceOf(const float* bones, const float* weights)
    {
        const float all = weights[0] + weights[1] + weights[2] + weights[3];
        if (!(all > 0 && all < 1e6f)) throw std::runtime_error("it has corners that hang on nothing");
        BoneInfluence influence;
        int left = 255;
        size_t most = 0;
        for (size_t i = 0; i < 4; ++i)
        {
            if (!(weights[i] >= 0) || !(bones[i] >= 0 && bones[i] < 256))
                throw std::runtime_error("it has corners that hang on no bone");
            influence.bones[i] = uint8_t(bones[i]);
            left -= influence.weights[i] = uint8_t(std::lround(weights[i] / all * 255));
            if (weights[i] > weights[most]) most = i;
        }
        influence.weights[most] = uint8_t(influence.weights[most] + left); // the weights have to add up to 255
        return influence;
    }

    // ---- motions

    AnimationClip ClipOf(const tinygltf::Animation& from) const
    {
        constexpr float Longest = 600; // seconds
        float length = 0;
        for (const tinygltf::AnimationSampler& sampler : from.samplers)
            for (const float time : Numbers(sampler.input, 1))
                length = std::max(length, time);
        if (!(length > 0 && length <= Longest)) throw std::runtime_error(from.name + " can't be that long");
        const size_t samples = size_t(length * AnimationClip::Rate + 0.5f) + 1;
        std::map<int, AnimationClip::Track> tracks;
        for (const tinygltf::AnimationChannel& channel : from.channels)
        {
            const auto bone = _boneOf.find(channel.target_node);
            const bool isTurn = channel.target_path == "rotation";
            if (bone == _boneOf.end() || (!isTurn && channel.target_path != "translation")) continue;
            const Skeleton::Bone& rest = _skeleton->bones[size_t(bone->second)];
            const Frame& frame = _frames[size_t(bone->second)];
            const glm::vec3 stands = Mirrored(Translation(_file.nodes[size_t(channel.target_node)]));
            AnimationClip::Track& track = tracks[bone->second];
            track.bone = rest.key;
            const GltfCurve curve = CurveOf(from.samplers.at(size_t(channel.sampler)), isTurn ? 4 : 3);
            for (size_t i = 0; i < samples; ++i)
            {
                const glm::vec4 at = curve.At(length * float(i) / float(samples - 1));
                if (!(glm::dot(at, at) < 1e12f)) throw std::runtime_error(from.name + " has numbers that are none");
                if (!isTurn)
                    track.offsets.push_back(frame.move * (Mirrored(glm::vec3(at)) - stands));
                else if (glm::length(at) > 0.5f)
                    track.rotations.push_back(frame.turn * Mirrored(glm::normalize(glm::quat(at.w, at.x, at.y, at.z))));
                else
                    throw std::runtime_error(from.name + " has a turn that is none");
            }
        }
        std::vector<AnimationClip::Track> all;
        for (auto& [bone, track] : tracks)
            all.push_back(std::move(track));
        return AnimationClip(length, from.extras.Has("loop"), all);
    }

    static glm::vec3 Translation(const tinygltf::Node& node)
    {
        if (node.matrix.size() == 16) return {node.matrix[12], node.matrix[13], node.matrix[14]};
        return node.translation.size() == 3 ? glm::vec3(glm::make_vec3(node.translation.data())) : glm::vec3(0);
    }

    GltfCurve CurveOf(const tinygltf::AnimationSampler& from, size_t width) const
    {
        GltfCurve curve{
            Numbers(from.input, 1), {}, width == 4, from.interpolation == "STEP", from.interpolation == "CUBICSPLINE"};
        const std::vector<float> numbers = Numbers(from.output, width);
        for (size_t i = 0; i < numbers.size(); i += width)
            curve.values.emplace_back(numbers[i], numbers[i + 1], numbers[i + 2], width == 4 ? numbers[i + 3] : 0);
        if (curve.times.empty() || curve.values.size() != curve.times.size() * (curve.isSmooth ? 3 : 1))
            throw std::runtime_error("a motion has more times than places, or fewer");
        return curve;
    }

    // ---- parts

    static float NumberOf(const tinygltf::Value& extras, const char* name) // 0 without it
    {
        return extras.Has(name) ? float(extras.Get(name).GetNumberAsDouble()) : 0;
    }
    static glm::vec3 Three(const tinygltf::Value& extras, const char* name)
    {
        glm::vec3 result(0);
        if (extras.Has(name))
            for (int i = 0; i < 3; ++i)
                result[i] = float(extras.Get(name).Get(i).GetNumberAsDouble());
        return result;
    }

    std::shared_ptr<Mesh> MeshOf(const tinygltf::Primitive& primitive, const std::string& name) const
    {
        if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1)
            throw std::runtime_error(name + " has something else than triangles");
        const auto attribute = [&](const char* kind, size_t width) {
            const auto found = primitive.attributes.find(kind);
            return found == primitive.attributes.end() ? std::vector<float>() : Numbers(found->second, width);
        };
        const auto positions = attribute("POSITION", 3), normals = attribute("NORMAL", 3),
                   colours = attribute("COLOR_0", 4), places = attribute("TEXCOORD_0", 2),
                   bones = attribute("JOINTS_0", 4), weights = attribute("WEIGHTS_0", 4);
        const size_t count = positions.size() / 3;
        std::vector<uint32_t> indices(count);
        for (size_t i = 0; i < count; ++i)
            indices[i] = uint32_t(i);
        if (primitive.indices >= 0)
        {
            indices.clear();
            for (const float i : Numbers(primitive.indices, 1)) // exact up to 16 million
                if (i >= 0 && i < float(count))
                    indices.push_back(uint32_t(i));
                else
                    throw std::runtime_error(name + " names corners that it doesn't have");
        }
        indices.resize(indices.size() / 3 * 3);
        if (!std::ranges::all_of(positions, [](float x) { return std::isfinite(x); }))
            throw std::runtime_error(name + " has corners that are nowhere");

        std::vector<MeshVertex> vertices(count);
        std::vector<BoneInfluence> influences(bones.size() == count * 4 && weights.size() == count * 4 ? count : 0);
        for (size_t i = 0; i < influences.size(); ++i)
            influences[i] = InfluenceOf(&bones[i * 4], &weights[i * 4]);
        for (size_t i = 0; i < count; ++i)
        {
            vertices[i].position = Mirrored(glm::make_vec3(&positions[i * 3]));
            if (normals.size() == count * 3) SetNormal(vertices[i], Mirrored(glm::make_vec3(&normals[i * 3])));
            if (colours.size() == count * 4) vertices[i].colour = ColourOf(&colours[i * 4]);
            if (places.size() == count * 2) vertices[i].at = {places[i * 2], places[i * 2 + 1]};
        }
        if (normals.size() != count * 3) Flatten(vertices, influences, indices);
        return std::make_shared<Mesh>(name, std::move(vertices), std::move(indices), std::move(influences));
    }

    static void SetNormal(MeshVertex& vertex, glm::vec3 normal)
    {
        for (int i = 0; i < 3; ++i)
            vertex.normal[i] = int8_t(std::lround(std::clamp(normal[i], -1.0f, 1.0f) * 127));
    }
    // Gives each triangle its own corners, with the triangle's normal.
    static void Flatten(std::vector<MeshVertex>& vertices, std::vector<BoneInfluence>& influences,
                        std::vector<uint32_t>& indices)
    {
        if (!influences.empty())
        {
            std::vector<BoneInfluence> own;
            for (const uint32_t i : indices)
                own.push_back(influences[i]);
            influences = std::move(own);
        }
        std::vector<MeshVertex> flat;
        for (const uint32_t i : indices)
            flat.push_back(vertices[i]);
        for (size_t i = 0; i < flat.size(); i += 3)
        {
            const glm::vec3 a = flat[i].position,
                            normal = glm::cross(flat[i + 2].position - a, flat[i + 1].position - a);
            for (size_t k = i; k < i + 3; ++k)
                SetNormal(flat[k], normal / std::max(glm::length(normal), 1e-9f));
        }
        vertices = std::move(flat);
        for (size_t i = 0; i < indices.size(); ++i)
            indices[i] = uint32_t(i);
    }
    template<class T> static Colour ColourOf(const T* linear)
    {
        const auto byte = [](double share) { return uint8_t(std::lround(std::clamp(share, 0.0, 1.0) * 255)); };
        const auto shown = [&](T share) { return byte(std::pow(std::clamp(double(share), 0.0, 1.0), 1 / 2.2)); };
        return {shown(linear[0]), shown(linear[1]), shown(linear[2]), byte(linear[3])};
    }

    // Returns `width` numbers for each entry. Missing ones are 1, surplus ones are left out.
    std::vector<float> Numbers(int at, size_t width) const
    {
        const tinygltf::Accessor& accessor = _file.accessors.at(size_t(at));
        const tinygltf::BufferView& view = _file.bufferViews.at(size_t(accessor.bufferView));
        const std::vector<unsigned char>& bytes = _file.buffers.at(size_t(view.buffer)).data;
        const int stride = accessor.ByteStride(view),
                  size = tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType));
        const int has = tinygltf::GetNumComponentsInType(uint32_t(accessor.type));
        const size_t first = view.byteOffset + accessor.byteOffset;
        if (size <= 0 || has <= 0 || stride < has * size || first > bytes.size() ||
            accessor.count > (bytes.size() - first + size_t(stride - has * size)) / size_t(stride))
            throw std::runtime_error("it ends too early");
        std::vector<float> numbers(accessor.count * width, 1);
        for (size_t i = 0; i < accessor.count; ++i)
            for (size_t k = 0; k < std::min(width, size_t(has)); ++k)
                numbers[i * width + k] = NumberAt(&bytes[first + i * size_t(stride) + k * size_t(size)],
                                                  accessor.componentType, accessor.normalized);
        return numbers;
    }
    static float NumberAt(const unsigned char* from, int type, bool isShare)
    {
        const auto as = [&]<class T>(T number) {
            std::memcpy(&number, from, sizeof number);
            return isShare ? float(number) / float(std::numeric_limits<T>::max()) : float(number);
        };
        switch (type)
        {
        case TINYGLTF_COMPONENT_TYPE_BYTE: return as(int8_t());
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return as(uint8_t());
        case TINYGLTF_COMPONENT_TYPE_SHORT: return as(int16_t());
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return as(uint16_t());
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return as(uint32_t());
        case TINYGLTF_COMPONENT_TYPE_FLOAT: isShare = false; return as(float());
        default: throw std::runtime_error("it has numbers of an unknown type");
        }
    }

    std::shared_ptr<Material> MaterialOf(const tinygltf::Material& from) const
    {
        auto material = std::make_shared<Material>(Material{.name = from.name});
        material->colour = ColourOf(from.pbrMetallicRoughness.baseColorFactor.data());
        material->bothSides = from.doubleSided;
        material->glows = from.extensions.contains("KHR_materials_unlit");
        if (from.alphaMode == "BLEND") material->blend = Material::Blend::Transparent;
        if (from.extras.Has("light")) material->blend = Material::Blend::Additive;
        material->atDusk = from.extras.Has("dusk");
        material->rim = NumberOf(from.extras, "rim");
        if (const int texture = from.pbrMetallicRoughness.baseColorTexture.index; texture >= 0)
        {
            const auto& image = _file.images.at(size_t(_file.textures.at(size_t(texture)).source)).image;
            material->texture = ReadPicture({reinterpret_cast<const char*>(image.data()), image.size()});
        }
        return material;
    }

    tinygltf::Model _file;
    size_t _count = 0;                            // number of nodes read
    std::set<int> _joints;                        // nodes that are bones
    std::map<int, int> _boneOf;                   // bone index of each of these nodes
    std::vector<Frame> _frames;                   // of bones
    std::vector<glm::mat4> _rest;                 // of bones, relative to the root of the model
    std::vector<std::pair<size_t, int>> _skinned; // parts, and their skins
    const std::shared_ptr<Skeleton> _skeleton = std::make_shared<Skeleton>();
    std::unique_ptr<Model> _model = std::make_unique<Model>();
    std::vector<std::shared_ptr<Material>> _materials;
    const std::shared_ptr<Material> _plain = std::make_shared<Material>(Material{.name = "Plain"});
};
}

template<class Read> static auto Readable(const std::string& bytes, Read read)
try
{
    return read(Reader(bytes));
}
catch (const std::out_of_range&)
{
    throw std::runtime_error("it names a part of itself that isn't there");
}

std::unique_ptr<Model> AssetReader<Model>::Read(AssetFile file)
{
    return Readable(file.bytes, [](Reader reader) { return reader.Read(); });
}

std::vector<ModelClip> ReadClips(const std::string& model)
{
    return Readable(model, [](Reader reader) { return reader.Clips(); });
}
}
