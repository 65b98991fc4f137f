#include "effects/FlyTrail.h"
#include "core/MathExtensions.h"
#include "drawing/Camera.h"
#include "drawing/FilledMesh.h"
#include "drawing/InstancedDraw.h"
#include "runtime/Jobs.h"
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
constexpr size_t MaxSegments = 10922; // any large number; older segments aren't drawn
constexpr size_t SegmentVertices = 6;
constexpr uint32_t SegmentTriangles[] = {0, 2, 1, 1, 2, 3, 2, 4, 3, 3, 4, 5}; // indices of the vertices
}

// The data that the background job reads and writes.
struct FlyTrail::Ribbon
{
    void WriteSegment(size_t i, std::span<RibbonVertex> vertices, std::span<uint32_t> indices) const;
    glm::vec3 AcrossAt(size_t index) const;

    FilledMesh<RibbonVertex> mesh{"trail"};
    std::vector<TimePosition> positions; // the oldest first
    double time = 0;                     // now
    float length = 0;                    // seconds
    float size = 0;                      // units to each side
    bool rectangular = false;            // doesn't get narrower towards its end
    Colour color;
    glm::vec3 view{0}, eye{0}; // direction and position of the camera
    JobHandle job;
    bool scheduled = false; // the job has been started, and its result not yet been used
};

// Returns the direction across the ribbon at a position, as seen from the camera. Neighbouring segments share it, so
// there are no gaps or overlaps.
glm::vec3 FlyTrail::Ribbon::AcrossAt(size_t index) const
{
    const glm::vec3 &older = positions[index ? index - 1 : 0].position,
                    &newer = positions[std::min(index + 1, positions.size() - 1)].position;
    const glm::vec3 along = NormalizedOrZero(older - newer), toEye = NormalizedOrZero(eye - positions[index].position);
    const glm::vec3 across = glm::cross(along, toEye);
    const glm::vec3 besideView = NormalizedOrZero(glm::cross(view, across));
    return glm::cross(view, besideView); // the part of `across` that is parallel to the screen
}

// A quad between two positions, with a small cap at the ends of the ribbon. The newest segment comes first.
void FlyTrail::Ribbon::WriteSegment(size_t i, std::span<RibbonVertex> vertices, std::span<uint32_t> indices) const
{
    const size_t newerIndex = positions.size() - 1 - i, olderIndex = newerIndex - 1;
    const TimePosition &newer = positions[newerIndex], &older = positions[olderIndex];
    const auto widthAt = [this](const TimePosition& position) {
        return rectangular ? size : size * (1 - float(time - position.time) / length);
    };
    const float newerWidth = widthAt(newer), olderWidth = widthAt(older);
    const glm::vec3 newerSide = AcrossAt(newerIndex) * newerWidth, olderSide = AcrossAt(olderIndex) * olderWidth;
    const bool isFirst = i == 0, isLast = olderIndex == 0;
    const glm::vec3 corners[SegmentVertices] = {newer.position + view * (isFirst ? newerWidth : 0),
                                                newer.position - newerSide,
                                                newer.position + newerSide,
                                                older.position - olderSide,
                                                older.position + olderSide,
                                                older.position - view * (isLast ? olderWidth : 0)};
    const size_t firstVertex = i * SegmentVertices, firstIndex = i * std::size(SegmentTriangles);
    for (size_t k = 0; k < SegmentVertices; ++k)
        vertices[firstVertex + k] = {corners[k], color};
    for (size_t k = 0; k < std::size(SegmentTriangles); ++k)
        indices[firstIndex + k] = uint32_t(firstVertex) + SegmentTriangles[k];
}

FlyTrail::FlyTrail(const FlyAttachData& attachData) : _attachData(attachData), _ribbon(std::make_shared<Ribbon>()) {}
FlyTrail::~FlyTrail() { Jobs::Complete(_ribbon->job); }

void FlyTrail::OnUpdate(double time)
{
    constexpr float UnitsPerTailSize = 0.01f;
    FinishJob();
    const Ref<Camera> camera = Camera::Main();
    const auto positions = Positions();
    if (positions.size() < 2 || !camera || (_attachData.tailLength <= 0 && !_attachData.rectShape)) return;
    Ribbon& ribbon = *_ribbon;
    ribbon.positions.assign(positions.end() - ptrdiff_t(std::min(positions.size(), MaxSegments + 1)), positions.end());
    ribbon.time = time;
    ribbon.length = _attachData.tailLength;
    ribbon.size = _attachData.tailSize * UnitsPerTailSize;
    ribbon.rectangular = _attachData.rectShape;
    ribbon.color = _attachData.tailColor;
    ribbon.view = camera->Host()->Forward();
    ribbon.eye = camera->Host()->Position();
    const size_t segments = ribbon.positions.size() - 1;
    ribbon.mesh.Begin(segments * SegmentVertices, segments * std::size(SegmentTriangles));
    ribbon.scheduled = true;
    constexpr size_t SegmentsPerTask = 16;
    ribbon.job = Jobs::For(segments, SegmentsPerTask, [&ribbon](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            ribbon.WriteSegment(i, ribbon.mesh.NewVertices(), ribbon.mesh.NewIndices());
    });
}

void FlyTrail::FinishJob()
{
    if (!_ribbon->scheduled) return;
    _ribbon->scheduled = false;
    Jobs::Complete(_ribbon->job);
    _ribbon->mesh.Finish();
}

void FlyTrail::Draw(const std::shared_ptr<const Material>& material)
{
    FinishJob(); // the last finished ribbon would end behind the projectile
    const Ref<Camera> camera = Camera::Main();
    if (!camera || _ribbon->mesh.Shown().empty()) return;
    InstancedDraw{.mesh = {_ribbon, &_ribbon->mesh}, .material = material, .onlyFor = camera.Get()}.Draw();
}

void FlyTrail::UpdateNewPosition(double time, glm::vec3 position)
{
    _positions.push_back({time, position});
    while (_first < _positions.size() && _positions[_first].time + double(_attachData.tailLength) < time)
        ++_first;
    const bool areMostOutdated = _first >= _positions.size() / 2;
    if (!areMostOutdated) return;
    _positions.erase(_positions.begin(), _positions.begin() + ptrdiff_t(_first));
    _first = 0;
}
}
