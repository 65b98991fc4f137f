#include "effects/legacy/PlayableEffects.h"
#include "drawing/Camera.h"
#include "effects/runtime/TimeEventHelpers.h"
#include "log/Log.h"
#include "runtime/Clock.h"
#include <fmt/format.h>
#include <glm/gtc/quaternion.hpp>
#include <glm/matrix.hpp>

namespace VuriZaz::Effect
{
using GameMain::TimeEventHelpers;

void MeshEffectModel::Created()
{
    _renderer = Host()->Get<MeshView>();
    if (!_renderer) return;
    _material = _renderer->Material ? Asset<Material>::Make(*_renderer->Material) : Asset<Material>::Make();
    _material->blend = {_blendingTypeSrc, _blendingTypeDst};
    _renderer->Material = _material;
}

void MeshEffectModel::Play(float frameDelay)
{
    if (!_paused)
    {
        _localTime = 0;
        _currentFrame = 0;
        _remainingDelay = _startTime;
    }
    _frameDelay = frameDelay;
    UpdateFrame();
    _active = true;
    _paused = false;
    if (_renderer) _renderer->SetEnabled(true);
}

void MeshEffectModel::Pause(bool stopRendering)
{
    _active = false;
    _paused = true;
    if (stopRendering && _renderer) _renderer->SetEnabled(false);
}

void MeshEffectModel::Stop()
{
    _active = false;
    if (_renderer) _renderer->SetEnabled(false);
}

void MeshEffectModel::UpdateFrame()
{
    _frameTime = _frameDelay;
    if (_renderer && size_t(_currentFrame) < _frames.size()) _renderer->Mesh = GetMeshByFrame(_currentFrame);
}

Asset<Mesh> MeshEffectModel::GetMeshByFrame(int32_t frame) const
{
    return size_t(frame) < _frames.size() ? _frames[size_t(frame)].FrameMesh : Asset<Mesh>();
}

float MeshEffectModel::GetTimeEventAlpha() const { return TimeEventHelpers::Evaluate(_alphaCurve, _localTime); }
glm::vec3 MeshEffectModel::GetPosition() const
{
    return TimeEventHelpers::EvaluatePosition(_timeEventPosition, _localTime);
}

bool MeshEffectModel::NextFrame()
{
    ++_currentFrame;
    if (_currentFrame >= int32_t(_frames.size()))
    {
        _currentFrame = 0;
        if (!_loop || _loopCount == 1)
        {
            _loopCount = 1;
            return false;
        }
        _loopCount = std::max(_loopCount - 1, 0);
    }
    UpdateFrame();
    return true;
}

void MeshEffectModel::OnFixedUpdate()
{
    constexpr float RoundingError = 0.0001f; // steps never add up exactly
    const float step = Clock::FixedDelta();
    if (!_active) return;
    if (_startTime > 0) _remainingDelay -= step;
    if (_startTime > 0 && _remainingDelay > 0) return;
    _localTime += step;
    _frameTime -= step;
    if (_frameTime > RoundingError) return;
    const bool isPlaying = NextFrame();
    if (!isPlaying) Stop();
}

void MeshEffectModel::OnUpdate()
{
    if (!_active || size_t(_currentFrame) >= _frames.size() || !_material) return;
    const float alpha = GetTimeEventAlpha() * _frames[size_t(_currentFrame)].Visibility;
    _material->colour = _colorFactor;
    _material->colour.a = uint8_t(std::clamp(alpha, 0.0f, 1.0f) * 255 + 0.5f);

    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const glm::mat3 toWorld(glm::inverse(camera->ToView()));
    // The format defines these rotations. That of TYPE_Y differs from `Vertical` in EffectDraws.cpp.
    glm::mat3 rotation(1);
    if (_billboardType == EnumMeshBillboardType::MESH_BILLBOARD_TYPE_ALL)
        rotation = glm::mat3({1, 0, 0}, {0, 0, 1}, {0, -1, 0}) * toWorld;
    else if (_billboardType == EnumMeshBillboardType::MESH_BILLBOARD_TYPE_Y)
        for (int column = 0; column < 2; ++column)
            for (int row = 0; row < 2; ++row)
                rotation[column][row] = toWorld[column][row];
    Host()->SetLocalPosition(GetPosition());
    Host()->SetLocalRotation(glm::normalize(glm::quat_cast(rotation)));
}

void MeshEffect::Play()
{
    for (const Ref<MeshEffectModel>& model : _models)
        model->Play(_frameDelay);
}
void MeshEffect::Pause()
{
    constexpr bool IsHidden = false;
    for (const Ref<MeshEffectModel>& model : _models)
        model->Pause(IsHidden);
}
void MeshEffect::Stop()
{
    for (const Ref<MeshEffectModel>& model : _models)
        model->Stop();
}
void MeshEffect::OnUpdate()
{
    for (const Ref<MeshEffectModel>& model : _models)
        model->OnUpdate();
}
void MeshEffect::OnFixedUpdate()
{
    for (const Ref<MeshEffectModel>& model : _models)
        model->OnFixedUpdate();
}

// ---- materials

namespace
{
struct MaterialPoolData
{
    Asset<Material> source;
    std::vector<Asset<Material>> all, available;
    Asset<Material> Add()
    {
        const auto copy = Asset<Material>::Make(*source);
        copy->name = fmt::format("{}_Pool_{}", source->name, all.size());
        return all.emplace_back(copy);
    }
};
std::vector<MaterialPoolData> pools;
constexpr size_t InitialPoolSize = 5, MaxPoolSize = 50;
}

Asset<Material> MaterialPool::Get(const Asset<Material>& source)
{
    if (!source) return {};
    auto pool = std::ranges::find(pools, source, &MaterialPoolData::source);
    if (pool == pools.end())
    {
        pools.push_back({source, {}, {}});
        pool = pools.end() - 1;
        for (size_t i = 0; i < InitialPoolSize; ++i)
            pool->available.push_back(pool->Add());
    }
    if (!pool->available.empty())
    {
        const auto first = pool->available.front();
        pool->available.erase(pool->available.begin());
        return first;
    }
    if (pool->all.size() < MaxPoolSize) return pool->Add();
    Platform::Log::Write(LogLevel::Warning, fmt::format("MaterialPool: Hit max pool size ({}) for material {}",
                                                        MaxPoolSize, source->name));
    return source;
}

void MaterialPool::Return(const Asset<Material>& material)
{
    for (MaterialPoolData& pool : pools)
        if (material && std::ranges::find(pool.all, material) != pool.all.end())
        {
            const std::string name = material->name;
            *material = *pool.source;
            material->name = name;
            if (pool.available.size() < MaxPoolSize) pool.available.push_back(material);
            return;
        }
}

void MaterialPool::ClearPools() { pools.clear(); }

void MaterialPool::GetPoolStats(int32_t& totalPools, int32_t& totalMaterials, int32_t& totalAvailable)
{
    totalPools = int32_t(pools.size());
    totalMaterials = totalAvailable = 0;
    for (const MaterialPoolData& pool : pools)
    {
        totalMaterials += int32_t(pool.all.size());
        totalAvailable += int32_t(pool.available.size());
    }
}
}
