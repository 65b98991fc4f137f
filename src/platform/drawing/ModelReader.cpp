#define TINYGLTF_IMPLEMENTATION
#include "drawing/GltfCurve.h"
#include "drawing/GltfMesh.h"
#include "drawing/Model.h"
#include "drawing/PictureFile.h"
#include <glm/ext/matrix_transform.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <glm/matrix.hpp>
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

// ---- extras, which are 0 if they are missing

float ReadNumber(const tinygltf::Value& extras, const char* name)
{
    return extras.Has(name) ? float(extras.Get(name).GetNumberAsDouble()) : 0;
}
glm::vec3 ReadVector(const tinygltf::Value& extras, const char* name)
{
    glm::vec3 vector(0);
    if (extras.Has(name))
        for (int i = 0; i < 3; ++i)
            vector[i] = float(extras.Get(name).Get(i).GetNumberAsDouble());
    return vector;
}

// ---- nodes

glm::vec3 Translation(const tinygltf::Node& node)
{
    if (node.matrix.size() == 16) return {node.matrix[12], node.matrix[13], node.matrix[14]};
    return node.translation.size() == 3 ? glm::vec3(glm::make_vec3(node.translation.data())) : glm::vec3(0);
}

// Sets the position, rotation and scale, which a node has as a matrix or each by itself.
void ReadTransform(const tinygltf::Node& node, Model::Part& part)
{
    glm::mat4 matrix(1);
    if (node.matrix.size() == 16) matrix = glm::make_mat4(node.matrix.data());
    for (int i = 0; i < 3; ++i)
        part.scale[i] = glm::length(matrix[i]);
    part.rotation =
        glm::quat_cast(glm::mat3(matrix[0] / part.scale.x, matrix[1] / part.scale.y, matrix[2] / part.scale.z));
    if (const auto& r = node.rotation; r.size() == 4)
        part.rotation = {float(r[3]), float(r[0]), float(r[1]), float(r[2])};
    if (const auto& s = node.scale; s.size() == 3) part.scale = {float(s[0]), float(s[1]), float(s[2])};
    part.position = Mirrored(Translation(node));
    part.rotation = Mirrored(part.rotation);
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
        const bool isRead =
            bytes.starts_with("glTF")
                ? library.LoadBinaryFromMemory(&_file, &error, &warning, data, unsigned(bytes.size()))
                : library.LoadASCIIFromString(&_file, &error, &warning, bytes.data(), unsigned(bytes.size()), "");
        if (!isRead) throw std::runtime_error(error.empty() ? "no glTF file" : error);
    }

    std::unique_ptr<Model> ReadModel()
    {
        for (const tinygltf::Material& material : _file.materials)
            _materials.push_back(ReadMaterial(material));
        for (const tinygltf::Skin& skin : _file.skins)
            _boneNodes.insert(skin.joints.begin(), skin.joints.end());
        if (!_file.scenes.empty())
            for (const int node : _file.scenes.at(size_t(std::max(_file.defaultScene, 0))).nodes)
                AddNode(node, {});
        for (const auto& [part, skin] : _skinnedParts) // now that all bones are known
            AttachToBones(_model->parts[part], _file.skins.at(size_t(skin)));
        if (!_skeleton->bones.empty()) _model->skeleton = _skeleton;
        return std::move(_model);
    }

    std::vector<ModelClip> ReadClips()
    {
        ReadModel(); // finds the bones that the animations move
        std::vector<ModelClip> clips;
        for (const tinygltf::Animation& animation : _file.animations)
            clips.push_back({animation.name, ReadClip(animation)});
        return clips;
    }

private:
    struct Parent // of a node: a part or a bone, or neither
    {
        int part = -1, bone = -1;
        float boneScale = 1;
        int level = 0;
    };
    // Converts the animation of a bone from the space of its node to that of the parent bone.
    struct AnimationSpace
    {
        glm::mat3 toOffset;
        glm::quat toRotation;
    };

    void AddNode(int index, Parent parent)
    {
        if (parent.level > MaxLevels) throw std::runtime_error("its parts hang too deep below each other");
        const tinygltf::Node& node = _file.nodes.at(size_t(index));
        if (_nodeCount++ == _file.nodes.size()) throw std::runtime_error("its nodes go round in a circle");
        Model::Part part{.name = node.name.empty() ? "Part" : node.name, .parent = parent.part, .bone = parent.bone};
        ReadTransform(node, part);
        if (_boneNodes.contains(index)) return AddBone(index, part, parent);

        part.swing = {.Move = ReadVector(node.extras, "move"),
                      .Turn = ReadVector(node.extras, "turn"),
                      .Grow = ReadNumber(node.extras, "grow"),
                      .Period = ReadNumber(node.extras, "period"),
                      .Spin = ReadVector(node.extras, "spin")};
        if (node.mesh >= 0)
            for (const tinygltf::Primitive& primitive : _file.meshes.at(size_t(node.mesh)).primitives)
            {
                const bool hasMaterial = primitive.material >= 0;
                part.primitives.push_back({ReadMesh(_file, primitive, part.name),
                                           hasMaterial ? _materials.at(size_t(primitive.material)) : _plain});
            }
        const size_t partIndex = _model->parts.size();
        if (node.skin >= 0 && node.mesh >= 0) _skinnedParts.emplace_back(partIndex, node.skin);
        _model->parts.push_back(std::move(part));
        for (const int child : node.children)
            AddNode(child, {.part = int(partIndex), .level = parent.level + 1});
    }

    // ---- bones

    // Applies the scale of bones to the positions below them, so that poses only consist of rotations and movements.
    void AddBone(int nodeIndex, const Model::Part& part, const Parent& parent)
    {
        std::vector<Skeleton::Bone>& bones = _skeleton->bones;
        if (bones.size() == Skeleton::MaxBones) throw std::runtime_error("it has too many bones");
        const bool isValid = std::isfinite(glm::dot(part.position, part.position)) &&
                             glm::length(part.rotation) > 0.5f && part.scale.x > 0;
        if (!isValid) throw std::runtime_error(part.name + " is no place for a bone");
        Skeleton::Bone bone{part.name, parent.bone, part.position * parent.boneScale, glm::normalize(part.rotation),
                            Skeleton::KeyOf(part.name)};
        AnimationSpace space{glm::mat3(parent.boneScale), {1, 0, 0, 0}};
        // The first bone may be below parts, which don't move it: their transformations become a part of its own.
        const int firstPart = parent.bone < 0 ? part.parent : -1;
        for (int i = firstPart; i >= 0; i = _model->parts[size_t(i)].parent)
        {
            const Model::Part& above = _model->parts[size_t(i)];
            bone.position = above.position + above.rotation * (above.scale * bone.position);
            bone.rotation = above.rotation * bone.rotation;
            const glm::mat3 scale(glm::scale(glm::mat4(1), above.scale));
            space = {glm::mat3_cast(above.rotation) * scale * space.toOffset, above.rotation * space.toRotation};
        }
        _animationSpaces.push_back(space);
        const int boneIndex = int(bones.size());
        const glm::mat4 toParent = glm::translate(glm::mat4(1), bone.position) * glm::mat4_cast(bone.rotation);
        _restPoses.push_back(parent.bone < 0 ? toParent : _restPoses[size_t(parent.bone)] * toParent);
        bones.push_back(std::move(bone));
        _boneOfNode[nodeIndex] = boneIndex;
        const Parent own{.bone = boneIndex, .boneScale = parent.boneScale * part.scale.x, .level = parent.level + 1};
        for (const int child : _file.nodes.at(size_t(nodeIndex)).children)
            AddNode(child, own);
    }

    void AttachToBones(Model::Part& part, const tinygltf::Skin& from) const
    {
        const auto skin = std::make_shared<MeshSkin>();
        if (from.joints.empty() || from.joints.size() > MeshSkin::MaxJoints)
            throw std::runtime_error(part.name + " has no bones, or too many");
        const std::vector<float> matrices =
            from.inverseBindMatrices < 0 ? std::vector<float>() : ReadNumbers(_file, from.inverseBindMatrices, 16);
        for (size_t i = 0; i < from.joints.size(); ++i)
        {
            const auto bone = _boneOfNode.find(from.joints[i]);
            if (bone == _boneOfNode.end())
                throw std::runtime_error(part.name + " hangs on bones that don't stand in the scene");
            const size_t boneIndex = size_t(bone->second);
            const bool hasMatrix = matrices.size() >= (i + 1) * 16;
            const glm::mat4 toBone =
                hasMatrix ? Mirrored(glm::make_mat4(&matrices[i * 16])) : glm::inverse(_restPoses[boneIndex]);
            for (int k = 0; k < 16; ++k)
                if (!std::isfinite(toBone[k / 4][k % 4]))
                    throw std::runtime_error(part.name + " has a bone without a place");
            skin->joints.push_back({_skeleton->bones[boneIndex].name, toBone});
        }
        for (Model::Primitive& primitive : part.primitives)
        {
            skin->reach = std::max(skin->reach, FindReach(*primitive.mesh, *skin, part.name));
            if (!primitive.mesh->Influences().empty()) primitive.skin = skin;
        }
        // Only its bones move it.
        part.position = {};
        part.rotation = {1, 0, 0, 0};
        part.scale = glm::vec3(1);
        part.parent = part.bone = -1;
    }

    // Returns the largest distance between a vertex and a bone that moves it.
    static float FindReach(const Mesh& mesh, const MeshSkin& skin, const std::string& partName)
    {
        float reach = 0;
        const std::vector<BoneInfluence>& influences = mesh.Influences();
        for (size_t i = 0; i < influences.size(); ++i)
            for (size_t k = 0; k < 4; ++k)
            {
                if (!influences[i].weights[k]) continue;
                const size_t joint = influences[i].bones[k];
                if (joint >= skin.joints.size())
                    throw std::runtime_error(partName + " names bones that it doesn't have");
                const glm::vec3 fromBone = skin.joints[joint].toBone * glm::vec4(mesh.Vertices()[i].position, 1);
                reach = std::max(reach, glm::length(fromBone));
            }
        return reach;
    }

    // ---- animations

    AnimationClip ReadClip(const tinygltf::Animation& from) const
    {
        constexpr float MaxSeconds = 600;
        float length = 0;
        for (const tinygltf::AnimationSampler& sampler : from.samplers)
            for (const float time : ReadNumbers(_file, sampler.input, 1))
                length = std::max(length, time);
        if (!(length > 0 && length <= MaxSeconds)) throw std::runtime_error(from.name + " can't be that long");
        std::map<int, AnimationClip::Track> trackOfBone;
        for (const tinygltf::AnimationChannel& channel : from.channels)
        {
            const auto bone = _boneOfNode.find(channel.target_node);
            const bool isSupported = channel.target_path == "rotation" || channel.target_path == "translation";
            if (bone != _boneOfNode.end() && isSupported)
                AddChannel(trackOfBone[bone->second], size_t(bone->second), from, channel, length);
        }
        std::vector<AnimationClip::Track> tracks;
        for (auto& [bone, track] : trackOfBone)
            tracks.push_back(std::move(track));
        return AnimationClip(length, from.extras.Has("loop"), tracks);
    }

    // Adds a curve, sampled at the rate of clips, to the track of its bone.
    void AddChannel(AnimationClip::Track& track, size_t bone, const tinygltf::Animation& from,
                    const tinygltf::AnimationChannel& channel, float length) const
    {
        const bool isRotation = channel.target_path == "rotation";
        track.bone = _skeleton->bones[bone].key;
        const AnimationSpace& space = _animationSpaces[bone];
        const glm::vec3 atRest = Mirrored(Translation(_file.nodes[size_t(channel.target_node)]));
        const GltfCurve curve = ReadCurve(from.samplers.at(size_t(channel.sampler)), isRotation ? 4 : 3);
        const size_t sampleCount = size_t(length * AnimationClip::Rate + 0.5f) + 1;
        for (size_t i = 0; i < sampleCount; ++i)
        {
            const glm::vec4 value = curve.At(length * float(i) / float(sampleCount - 1));
            if (!(glm::dot(value, value) < 1e12f)) throw std::runtime_error(from.name + " has numbers that are none");
            if (!isRotation)
                track.offsets.push_back(space.toOffset * (Mirrored(glm::vec3(value)) - atRest));
            else if (glm::length(value) > 0.5f)
                track.rotations.push_back(space.toRotation *
                                          Mirrored(glm::normalize(glm::quat(value.w, value.x, value.y, value.z))));
            else
                throw std::runtime_error(from.name + " has a turn that is none");
        }
    }

    GltfCurve ReadCurve(const tinygltf::AnimationSampler& from, size_t width) const
    {
        GltfCurve curve{.times = ReadNumbers(_file, from.input, 1),
                        .isRotation = width == 4,
                        .isStep = from.interpolation == "STEP",
                        .isSmooth = from.interpolation == "CUBICSPLINE"};
        const std::vector<float> numbers = ReadNumbers(_file, from.output, width);
        for (size_t i = 0; i < numbers.size(); i += width)
            curve.values.emplace_back(numbers[i], numbers[i + 1], numbers[i + 2], width == 4 ? numbers[i + 3] : 0);
        if (curve.times.empty() || curve.values.size() != curve.times.size() * (curve.isSmooth ? 3 : 1))
            throw std::runtime_error("a motion has more times than places, or fewer");
        return curve;
    }

    // ---- materials

    std::shared_ptr<Material> ReadMaterial(const tinygltf::Material& from) const
    {
        auto material = std::make_shared<Material>(Material{.name = from.name});
        material->colour = FromLinear(glm::make_vec4(from.pbrMetallicRoughness.baseColorFactor.data()));
        material->bothSides = from.doubleSided;
        material->glows = from.extensions.contains("KHR_materials_unlit");
        if (from.alphaMode == "BLEND") material->blend = Material::Blend::Transparent;
        if (from.extras.Has("light")) material->blend = Material::Blend::Additive;
        material->onlyInDark = from.extras.Has("dusk");
        material->rim = ReadNumber(from.extras, "rim");
        if (const int texture = from.pbrMetallicRoughness.baseColorTexture.index; texture >= 0)
        {
            const auto& image = _file.images.at(size_t(_file.textures.at(size_t(texture)).source)).image;
            material->texture = ReadPicture({reinterpret_cast<const char*>(image.data()), image.size()});
        }
        return material;
    }

    tinygltf::Model _file;
    size_t _nodeCount = 0;                             // nodes read
    std::set<int> _boneNodes;                          // nodes that are bones
    std::map<int, int> _boneOfNode;                    // bone index of each of these nodes
    std::vector<AnimationSpace> _animationSpaces;      // of bones
    std::vector<glm::mat4> _restPoses;                 // of bones, to the root of the model
    std::vector<std::pair<size_t, int>> _skinnedParts; // parts, and their skins
    const std::shared_ptr<Skeleton> _skeleton = std::make_shared<Skeleton>();
    std::unique_ptr<Model> _model = std::make_unique<Model>();
    std::vector<std::shared_ptr<Material>> _materials;
    const std::shared_ptr<Material> _plain = std::make_shared<Material>(Material{.name = "Plain"});
};

// Calls `read` with a reader of the file. Files refer to their parts by index; wrong ones give an error that says so.
auto ReadFile(const std::string& bytes, auto read)
try
{
    return read(Reader(bytes));
}
catch (const std::out_of_range&)
{
    throw std::runtime_error("it names a part of itself that isn't there");
}
}

std::unique_ptr<Model> AssetReader<Model>::Read(AssetFile file)
{
    return ReadFile(file.bytes, [](Reader reader) { return reader.ReadModel(); });
}

std::vector<ModelClip> ReadClips(const std::string& model)
{
    return ReadFile(model, [](Reader reader) { return reader.ReadClips(); });
}
}
