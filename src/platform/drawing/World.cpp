#include "drawing/World.h"
#include "drawing/Camera.h"
#include "drawing/Surface.h"
#include "text/Json.h"
#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>
#include <tuple>

namespace Platform
{
namespace
{
// The edges of what is seen; a ball that lies behind one of them is out of sight.
struct View
{
    explicit View(const glm::mat4& toClip) : rows(glm::transpose(toClip))
    {
        for (int i = 0; i < 6; ++i)
        {
            const glm::vec4 plane = i & 1 ? rows[3] - rows[i / 2] : rows[3] + rows[i / 2];
            planes[size_t(i)] = plane / glm::length(glm::vec3(plane));
        }
    }
    bool Contains(glm::vec4 centre, float radius) const
    {
        return std::ranges::none_of(planes, [&](const glm::vec4& plane) { return glm::dot(plane, centre) < -radius; });
    }

    glm::mat4 rows;
    std::array<glm::vec4, 6> planes;
};
}

void WorldList::Collect(const glm::mat4& toClip, uint32_t layers, bool onlyCasters)
{
    const View sight(toClip);
    _seen.clear();
    for (const MeshView* view : MeshView::All())
    {
        if (!IsAlive(view->Id()) || !view->Mesh || !view->Material || (onlyCasters && !view->CastsShadow)) continue;
        const Object& host = *view->Host();
        const glm::mat4& place = host.World();
        const glm::vec4 centre = place * glm::vec4(view->Mesh->Centre(), 1);
        const float scale = std::sqrt(std::max({glm::dot(place[0], place[0]), glm::dot(place[1], place[1]), glm::dot(place[2], place[2])}));
        if (layers >> host.Layer & 1 && sight.Contains(centre, view->Mesh->Radius() * scale)) _seen.push_back({view, glm::dot(sight.rows[3], centre)});
    }

    // By number, not by address: each run of the program gives the same order.
    std::ranges::sort(_seen, {}, [](const Seen& s) {
        const bool isSolid = s.view->Material->blend == Material::Blend::Solid;
        return std::tuple(!isSolid, isSolid ? 0 : -s.distance, s.view->Material->id, s.view->Mesh->Id(), -s.view->Id());
    });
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

std::string World::Dump()
{
    std::string lines;
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !Surface::IsOpen()) return lines;
    WorldList list;
    list.Collect(camera->ToClip(Surface::Size()), camera->Layers, false);
    for (const WorldList::Batch& batch : list.Batches())
    {
        Json one;
        one["mesh"] = batch.mesh->Name();
        one["material"] = batch.material->name;
        one["count"] = int64_t(batch.count);
        for (size_t i = batch.first; i < batch.first + batch.count; ++i)
        {
            const WorldList::Instance& instance = list.Instances()[i];
            Json matrix;
            for (const glm::vec4& row : instance.rows)
                for (int k = 0; k < 4; ++k) matrix.Add(double(row[k]));
            one["matrices"].Add(std::move(matrix));
            one["values"].Add(fmt::format("#{:02X}{:02X}{:02X}{:02X}", instance.tint.r, instance.tint.g, instance.tint.b, instance.tint.a));
        }
        lines += one.Write() + '\n';
    }
    return lines;
}
}
