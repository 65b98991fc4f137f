#include "effects/FlyTrail.h"
#include "drawing/Camera.h"
#include "drawing/FilledMesh.h"
#include "drawing/InstancedDraw.h"
#include "runtime/Jobs.h"
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
constexpr size_t MostSegments = 10922; // the newest ones

glm::vec3 Unit(glm::vec3 v)
{
    const float length = glm::length(v);
    return length < 0.00001f ? glm::vec3(0) : v / length;
}
}

// The data that the background job reads and writes.
struct FlyTrail::Ribbon
{
    void WriteSegment(size_t i, std::span<RibbonVertex> vertices, std::span<uint32_t> indices) const;
    glm::vec3 WideAt(size_t place) const;

    FilledMesh<RibbonVertex> mesh{"trail"};
    std::vector<TimePosition> places;
    double time = 0;
    float length = 0, size = 0;
    bool rectangular = false;
    Colour color;
    glm::vec3 view{0}, eye{0};
    JobHandle job;
    bool scheduled = false;
};

// Returns the direction across the ribbon at a position, as seen from the camera. Neighbouring segments share it, so
// there are no gaps or overlaps.
glm::vec3 FlyTrail::Ribbon::WideAt(size_t place) const
{
    const glm::vec3 &older = places[place ? place - 1 : 0].position,
                    &newer = places[std::min(place + 1, places.size() - 1)].position;
    return glm::cross(view,
                      Unit(glm::cross(view, glm::cross(Unit(older - newer), Unit(eye - places[place].position)))));
}

// A quad between two places; the ribbon's ends have a small cap. The newest segment comes first.
void FlyTrail::Ribbon::WriteSegment(size_t i, std::span<RibbonVertex> vertices, std::span<uint32_t> indices) const
{
    const size_t last = places.size() - 1 - i;
    const TimePosition &newer = places[last], &older = places[last - 1];
    const auto widthAt = [this](const TimePosition& at) {
        return rectangular ? size : size * (1 - float(time - at.time) / length);
    };
    const float a = widthAt(newer), b = widthAt(older);
    const glm::vec3 wide = WideAt(last) * a, wideBehind = WideAt(last - 1) * b;
    const glm::vec3 corners[] = {newer.position + view * (i == 0 ? a : 0),
                                 newer.position - wide,
                                 newer.position + wide,
                                 older.position - wideBehind,
                                 older.position + wideBehind,
                                 older.position - view * (last == 1 ? b : 0)};
    constexpr uint32_t Triangles[] = {0, 2, 1, 1, 2, 3, 2, 4, 3, 3, 4, 5};
    for (size_t k = 0; k < std::size(corners); ++k)
        vertices[i * std::size(corners) + k] = {corners[k], color};
    for (size_t k = 0; k < std::size(Triangles); ++k)
        indices[i * std::size(Triangles) + k] = uint32_t(i * std::size(corners)) + Triangles[k];
}

FlyTrail::FlyTrail(const FlyAttachData& attachData) : _attachData(attachData), _ribbon(std::make_shared<Ribbon>()) {}
FlyTrail::~FlyTrail() { Jobs::Complete(_ribbon->job); }

void FlyTrail::OnUpdate(double time)
{
    Finish();
    const Ref<Camera> camera = Camera::Main();
    const auto places = Places();
    if (places.size() < 2 || !camera || (_attachData.tailLength <= 0 && !_attachData.rectShape)) return;
    Ribbon& ribbon = *_ribbon;
    ribbon.places.assign(places.end() - ptrdiff_t(std::min(places.size(), MostSegments + 1)), places.end());
    ribbon.time = time;
    ribbon.length = _attachData.tailLength;
    ribbon.size = _attachData.tailSize * 0.01f;
    ribbon.rectangular = _attachData.rectShape;
    ribbon.color = _attachData.tailColor;
    ribbon.view = camera->Host()->Forward();
    ribbon.eye = camera->Host()->Position();
    const size_t segments = ribbon.places.size() - 1;
    ribbon.mesh.Begin(segments * 6, segments * 12);
    ribbon.scheduled = true;
    ribbon.job = Jobs::For(segments, 16, [&ribbon](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            ribbon.WriteSegment(i, ribbon.mesh.NewVertices(), ribbon.mesh.NewIndices());
    });
}

void FlyTrail::Finish()
{
    if (!std::exchange(_ribbon->scheduled, false)) return;
    Jobs::Complete(_ribbon->job);
    _ribbon->mesh.Finish();
}

void FlyTrail::Draw(const std::shared_ptr<const Material>& material)
{
    Finish(); // or the ribbon would end behind the projectile
    const Ref<Camera> camera = Camera::Main();
    if (!camera || _ribbon->mesh.Shown().empty()) return;
    InstancedDraw{.mesh = {_ribbon, &_ribbon->mesh}, .material = material, .onlyFor = camera.Get()}.Draw();
}

void FlyTrail::UpdateNewPosition(double time, glm::vec3 position)
{
    _places.push_back({time, position});
    while (_first < _places.size() && _places[_first].time + double(_attachData.tailLength) < time)
        ++_first;
    if (_first < _places.size() / 2) return; // the space in front is reused
    _places.erase(_places.begin(), _places.begin() + ptrdiff_t(_first));
    _first = 0;
}
}
