#include "drawing/World.h"
#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>
#include <tuple>

namespace Platform
{
void WorldList::Collect(const glm::mat4& toClip, uint32_t layers, bool onlyCasters)
{
    // A ball is out of sight when it lies behind one of the six planes.
    const glm::mat4 rows = glm::transpose(toClip);
    std::array<glm::vec4, 6> planes;
    for (int i = 0; i < 6; ++i)
    {
        const glm::vec4 plane = i & 1 ? rows[3] - rows[i / 2] : rows[3] + rows[i / 2];
        planes[size_t(i)] = plane / glm::length(glm::vec3(plane));
    }

    _seen.clear();
    for (const MeshView* view : MeshView::All())
    {
        if (!IsAlive(view->Id())) continue;
        const Object& host = *view->Host();
        if (!view->Mesh || !view->Material || !(layers >> host.Layer & 1) || (onlyCasters && !view->CastsShadow)) continue;
        const glm::mat4& place = host.World();
        const glm::vec4 centre = place * glm::vec4(view->Mesh->Centre(), 1);
        const float scale = std::sqrt(std::max({glm::dot(place[0], place[0]), glm::dot(place[1], place[1]), glm::dot(place[2], place[2])}));
        const float radius = view->Mesh->Radius() * scale;
        if (std::ranges::any_of(planes, [&](const glm::vec4& plane) { return glm::dot(plane, centre) < -radius; })) continue;
        _seen.push_back({view, glm::dot(rows[3], centre)});
    }

    const auto key = [](const Seen& s) {
        const Material& material = *s.view->Material;
        const bool isSolid = material.blend == Material::Blend::Solid;
        return std::tuple(!isSolid, isSolid ? 0 : -s.distance, &material, s.view->Mesh.Get());
    };
    std::ranges::sort(_seen, {}, key);
    _instances.clear();
    _batches.clear();
    for (const auto& [view, distance] : _seen)
    {
        const Mesh* mesh = view->Mesh.Get();
        const Material* material = view->Material.Get();
        if (_batches.empty() || _batches.back().mesh != mesh || _batches.back().material != material)
            _batches.push_back({mesh, material, _instances.size(), 0});
        ++_batches.back().count;
        const glm::mat4 place = glm::transpose(view->Host()->World());
        _instances.push_back({{place[0], place[1], place[2]}, view->Tint});
    }
}

Json World::Describe()
{
    Json all = Json::Array{};
    for (const WorldList::Batch& batch : LastList().Batches())
    {
        Json one;
        one["mesh"] = batch.mesh->Name();
        one["material"] = batch.material->name;
        one["count"] = int64_t(batch.count);
        for (size_t i = batch.first; i < batch.first + batch.count; ++i)
        {
            const WorldList::Instance& instance = LastList().Instances()[i];
            Json matrix;
            for (const glm::vec4& row : instance.rows)
                for (int k = 0; k < 4; ++k) matrix.Add(double(row[k]));
            one["matrices"].Add(std::move(matrix));
            one["values"].Add(fmt::format("#{:02X}{:02X}{:02X}{:02X}", instance.tint.r, instance.tint.g, instance.tint.b, instance.tint.a));
        }
        all.Add(std::move(one));
    }
    return all;
}
}
