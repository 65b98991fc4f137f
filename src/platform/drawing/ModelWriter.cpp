#include "drawing/GltfLibrary.h"
#include "drawing/Model.h"
#include <sstream>
#include <stdexcept>

namespace Platform
{
namespace
{
class Writer
{
public:
    std::string Write(const Model& model)
    {
        _file.asset.version = "2.0";
        _file.asset.generator = "Corvane";
        _file.buffers.emplace_back();
        _file.scenes.emplace_back();
        for (const Model::Part& part : model.parts)
            AddNode(part);
        std::ostringstream stream;
        if (!tinygltf::TinyGLTF().WriteGltfSceneToStream(&_file, stream, /*prettyPrint=*/false, /*writeBinary=*/true))
            throw std::runtime_error("the model can't be written");
        return std::move(stream).str();
    }

private:
    void AddNode(const Model::Part& part)
    {
        const int index = int(_file.nodes.size());
        tinygltf::Node& node = _file.nodes.emplace_back();
        const glm::vec3 position = Mirrored(part.position);
        const glm::quat rotation = Mirrored(part.rotation);
        node.name = part.name;
        node.translation = {position.x, position.y, position.z};
        node.rotation = {rotation.x, rotation.y, rotation.z, rotation.w};
        node.scale = {part.scale.x, part.scale.y, part.scale.z};
        if (const Swing& swing = part.swing; swing.Moves())
        {
            const auto vector = [](glm::vec3 v) {
                return tinygltf::Value(
                    {tinygltf::Value(double(v.x)), tinygltf::Value(double(v.y)), tinygltf::Value(double(v.z))});
            };
            node.extras = tinygltf::Value({{"move", vector(swing.Move)},
                                           {"turn", vector(swing.Turn)},
                                           {"grow", tinygltf::Value(double(swing.Grow))},
                                           {"period", tinygltf::Value(double(swing.Period))},
                                           {"spin", vector(swing.Spin)}});
        }
        if (!part.primitives.empty())
        {
            node.mesh = int(_file.meshes.size());
            tinygltf::Mesh& mesh = _file.meshes.emplace_back();
            mesh.name = part.name;
            for (const Model::Primitive& primitive : part.primitives)
                mesh.primitives.push_back(ToFile(primitive));
        }
        std::vector<int>& siblings =
            part.parent < 0 ? _file.scenes[0].nodes : _file.nodes[size_t(part.parent)].children;
        siblings.push_back(index);
    }

    tinygltf::Primitive ToFile(const Model::Primitive& from)
    {
        std::vector<glm::vec3> positions, normals;
        std::vector<std::array<uint16_t, 4>> colours;
        for (const MeshVertex& v : from.mesh->Vertices())
        {
            const auto toLinear = [](uint8_t c) {
                return uint16_t(std::lround(std::pow(float(c) / 255, 2.2f) * 65535));
            };
            positions.push_back(Mirrored(v.position));
            normals.push_back(Mirrored(glm::normalize(glm::vec3(v.normal[0], v.normal[1], v.normal[2]))));
            colours.push_back(
                {toLinear(v.colour.r), toLinear(v.colour.g), toLinear(v.colour.b), uint16_t(v.colour.a * 257)});
        }

        tinygltf::Primitive primitive;
        primitive.mode = TINYGLTF_MODE_TRIANGLES;
        primitive.material = FindOrAddMaterial(*from.material);
        primitive.indices =
            AddNumbers(from.mesh->Indices(), TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT);
        const int accessor = AddNumbers(positions, TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
        primitive.attributes["POSITION"] = accessor;
        primitive.attributes["NORMAL"] = AddNumbers(normals, TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
        primitive.attributes["COLOR_0"] =
            AddNumbers(colours, TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT);
        glm::vec3 low = positions.at(0), high = low;
        for (const glm::vec3 p : positions)
        {
            low = glm::min(low, p);
            high = glm::max(high, p);
        }
        _file.accessors[size_t(accessor)].minValues = {low.x, low.y, low.z};
        _file.accessors[size_t(accessor)].maxValues = {high.x, high.y, high.z};
        return primitive;
    }

    // Returns the index of the new accessor.
    template<class T> int AddNumbers(const std::vector<T>& values, int type, int component)
    {
        std::vector<unsigned char>& bytes = _file.buffers[0].data;
        tinygltf::BufferView view;
        view.buffer = 0;
        view.byteOffset = bytes.size();
        view.byteLength = values.size() * sizeof(T);
        view.target =
            type == TINYGLTF_TYPE_SCALAR ? TINYGLTF_TARGET_ELEMENT_ARRAY_BUFFER : TINYGLTF_TARGET_ARRAY_BUFFER;
        const auto* first = reinterpret_cast<const unsigned char*>(values.data());
        bytes.insert(bytes.end(), first, first + view.byteLength);
        tinygltf::Accessor accessor;
        accessor.bufferView = int(_file.bufferViews.size());
        accessor.type = type;
        accessor.componentType = component;
        accessor.normalized = component == TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT; // colours: 65535 = 1
        accessor.count = values.size();
        _file.bufferViews.push_back(view);
        _file.accessors.push_back(accessor);
        return int(_file.accessors.size()) - 1;
    }

    int FindOrAddMaterial(const Material& from) // returns its index
    {
        for (size_t i = 0; i < _file.materials.size(); ++i)
            if (_file.materials[i].name == from.name) return int(i);
        tinygltf::Material& material = _file.materials.emplace_back();
        material.name = from.name;
        material.doubleSided = from.bothSides;
        material.pbrMetallicRoughness.metallicFactor = 0;
        if (from.blend != Material::Blend::Opaque) material.alphaMode = "BLEND";
        if (from.glows)
        {
            material.extensions["KHR_materials_unlit"] = tinygltf::Value(tinygltf::Value::Object());
            _file.extensionsUsed = {"KHR_materials_unlit"};
        }
        tinygltf::Value::Object extras;
        if (from.rim > 0) extras["rim"] = tinygltf::Value(double(from.rim));
        if (from.onlyInDark) extras["dusk"] = tinygltf::Value(true);
        if (from.blend == Material::Blend::Additive) extras["light"] = tinygltf::Value(true);
        if (!extras.empty()) material.extras = tinygltf::Value(extras);
        return int(_file.materials.size()) - 1;
    }

    tinygltf::Model _file;
};
}

std::string WriteModel(const Model& model) { return Writer().Write(model); }
}
