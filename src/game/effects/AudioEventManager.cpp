#include "effects/AudioEventManager.h"
#include "core/Log.h"
#include "drawing/Camera.h"
#include "runtime/Clock.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"
#include <cmath>
#include <glm/geometric.hpp>
#include <random>

namespace GameMain
{
void AudioEventManager::Created()
{
    SingletonBehaviour::Created();
    SetGrid({0, 0}, _gridSize);
    for (int32_t i = 0; i < _audioPoolSize; ++i)
    {
        const Ref<SoundSource> source = Object::Create(fmt::format("PooledAudio_{}", i), Host())->Add<SoundSource>();
        source->InWorld = true;
        source->MaxDistance = _maxAudioDistance;
        _audioPool.push_back({source});
    }
}

void AudioEventManager::SetGrid(glm::vec2 corner, int32_t size)
{
    _corner = corner;
    _gridSize = std::clamp(size, 1, 1000);
    _spatialGrid.assign(size_t(_gridSize) * size_t(_gridSize), {});
}

void AudioEventManager::CoverMap()
{
    if (!MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const Ref<MapConfig> map = MapManager::Instance().GetMapConfig();
    if (!map || map == _map) return;
    _map = map;
    const glm::vec2 size = map->Grids()->Size();
    SetGrid({-size.x, 0}, int32_t(std::ceil(std::max(size.x, size.y) / _gridCellSize)));
}

AudioEventManager::GridCell& AudioEventManager::CellAt(glm::vec3 position)
{
    const auto place = [this](float distance) {
        return size_t(std::clamp(distance / _gridCellSize, 0.0f, float(_gridSize - 1)));
    };
    return _spatialGrid[place(position.z - _corner.y) * size_t(_gridSize) + place(position.x - _corner.x)];
}

float AudioEventManager::PriorityAt(glm::vec3 position) const
{
    const glm::vec3 way = position - Camera::Main()->Host()->Position();
    return 1 - glm::dot(way, way) / (_maxAudioDistance * _maxAudioDistance);
}

size_t AudioEventManager::CountPlaying() const
{
    return size_t(std::ranges::count_if(_audioPool, [](const Pooled& one) { return one.endTime > Clock::Time(); }));
}

void AudioEventManager::RequestAudioEvent(glm::vec3 position, Asset<Sound> clip, float volume, float pitch,
                                          int32_t actorId, bool isMovementSound, bool isMainActor)
{
    if (!clip) return;
    KeepClip(clip);
    if (isMainActor) return PlayMainActorSound(position, clip, volume, pitch);
    if (int32_t(_pendingRequests.size()) >= _maxPendingRequests || !Camera::Main()) return;
    const float priority = PriorityAt(position);
    if (!(priority >= 0)) return;
    GridCell& cell = CellAt(position);
    const bool isBusy = Clock::Time() - cell.lastSoundTime < double(_minTimeBetweenCellSounds) || cell.soundCount > 1;
    if (actorId != cell.dominantActorId && isBusy) return;
    const auto place =
        std::ranges::upper_bound(_pendingRequests, priority, std::greater(), &AudioEventRequest::priority);
    _pendingRequests.insert(place, {position, std::move(clip), volume, pitch, priority, isMovementSound});
    cell = {cell.soundCount + 1, actorId, Clock::Time()};
}

void AudioEventManager::ResetCellThrottle(glm::vec3 position) { CellAt(position) = {}; }

void AudioEventManager::KeepClip(const Asset<Sound>& clip)
{
    auto cached = std::ranges::find(_audioClipCache, clip, &CachedClip::clip);
    if (cached == _audioClipCache.end())
    {
        if (!_audioClipCache.empty() && int32_t(_audioClipCache.size()) >= _maxCachedClips)
            _audioClipCache.erase(std::ranges::min_element(_audioClipCache, {}, &CachedClip::lastUse));
        cached = _audioClipCache.insert(_audioClipCache.end(), {clip, 0});
    }
    cached->lastUse = Clock::Time();
}

void AudioEventManager::CleanAudioCache()
{
    constexpr double Unused = 60; // seconds
    const size_t removed =
        std::erase_if(_audioClipCache, [](const CachedClip& one) { return Clock::Time() - one.lastUse > Unused; });
    if (!removed) return;
    Platform::Log::Write(LogLevel::Info,
                         fmt::format("[AudioEventManager] Cleaned {} unused audio clips. Cache size: {}/{}", removed,
                                     _audioClipCache.size(), _maxCachedClips));
}

void AudioEventManager::Update(float)
{
    constexpr double Quiet = 1; // seconds without a sound until a cell is free
    CoverMap();
    ProcessPendingRequests();
    if (Clock::Time() >= _nextCacheCleanup)
    {
        CleanAudioCache();
        _nextCacheCleanup = Clock::Time() + double(_cacheCleanupInterval);
    }
    if (Clock::Frame() % 30) return;
    for (GridCell& cell : _spatialGrid)
        if (Clock::Time() - cell.lastSoundTime > Quiet)
        {
            cell.soundCount = 0;
            cell.dominantActorId = -1;
        }
}

void AudioEventManager::ProcessPendingRequests()
{
    constexpr size_t MostInAFrame = 5;
    if (_pendingRequests.empty() || !Camera::Main()) return;
    const size_t count = std::min(_pendingRequests.size(), MostInAFrame);
    for (size_t i = 0; i < count; ++i)
        if (int32_t(CountPlaying()) < _maxSimultaneousSounds ||
            TryReplaceLowerPrioritySound(_pendingRequests[i].priority))
            PlaySound(_pendingRequests[i]);
    _pendingRequests.erase(_pendingRequests.begin(), _pendingRequests.begin() + ptrdiff_t(count));
}

void AudioEventManager::PlaySound(const AudioEventRequest& request)
{
    const auto free = std::ranges::find_if(_audioPool, [](const Pooled& one) { return one.endTime <= Clock::Time(); });
    if (free == _audioPool.end() ||
        std::ranges::find(_audioClipCache, request.clip, &CachedClip::clip) == _audioClipCache.end())
        return;
    static std::minstd_rand random;
    const float about = request.isMovementSound ? 0.1f : 0.05f;
    SoundSource& source = *free->source;
    source.Host()->SetPosition(request.position);
    source.Volume = request.volume;
    source.Pitch = std::clamp(request.pitch + std::uniform_real_distribution(-about, about)(random), 0.5f, 1.3f);
    source.Sound = request.clip;
    source.Play();
    free->endTime = Clock::Time() + double(request.clip->Seconds() / source.Pitch);
}

bool AudioEventManager::TryReplaceLowerPrioritySound(float priority)
{
    Pooled* least = nullptr;
    for (Pooled& one : _audioPool)
        if (one.endTime > Clock::Time())
            if (const float its = PriorityAt(one.source->Host()->Position()); its < priority)
            {
                least = &one;
                priority = its;
            }
    if (!least) return false;
    least->source->Stop();
    least->endTime = 0;
    return true;
}

void AudioEventManager::PlayMainActorSound(glm::vec3 position, const Asset<Sound>& clip, float volume, float pitch)
{
    if (!_mainActorAudioSource)
    {
        _mainActorAudioSource = Object::Create("MainActorAudio", Host())->Add<SoundSource>();
        _mainActorAudioSource->InWorld = true;
        _mainActorAudioSource->Blend = 0.5f;
        _mainActorAudioSource->Priority = 0;
    }
    _mainActorAudioSource->Host()->SetPosition(position);
    _mainActorAudioSource->Volume = volume;
    _mainActorAudioSource->Pitch = pitch;
    _mainActorAudioSource->PlayOnce(clip);
}
}
