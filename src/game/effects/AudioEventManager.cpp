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
    _gridCorner = corner;
    _gridSize = std::clamp(size, 1, 1000);
    _spatialGrid.assign(size_t(_gridSize) * size_t(_gridSize), {});
}

void AudioEventManager::FitGridToMap()
{
    if (!MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const Ref<MapConfig> map = MapManager::Instance().GetMapConfig();
    if (!map || map == _map) return;
    _map = map;
    const glm::vec2 size = map->Grids()->Size();
    const glm::vec2 corner(-size.x, 0); // maps extend from the origin to negative x and positive z
    SetGrid(corner, int32_t(std::ceil(std::max(size.x, size.y) / _gridCellSize)));
}

AudioEventManager::GridCell& AudioEventManager::CellAt(glm::vec3 position)
{
    const auto cellIndex = [this](float distance) {
        return size_t(std::clamp(distance / _gridCellSize, 0.0f, float(_gridSize - 1)));
    };
    const size_t column = cellIndex(position.x - _gridCorner.x), row = cellIndex(position.z - _gridCorner.y);
    return _spatialGrid[row * size_t(_gridSize) + column];
}

float AudioEventManager::PriorityAt(glm::vec3 position) const
{
    const glm::vec3 offset = position - Camera::Main()->Host()->Position();
    return 1 - glm::dot(offset, offset) / (_maxAudioDistance * _maxAudioDistance);
}

bool AudioEventManager::PooledSource::IsPlaying() const { return endTime > Clock::Time(); }

size_t AudioEventManager::CountPlaying() const
{
    return size_t(std::ranges::count_if(_audioPool, &PooledSource::IsPlaying));
}

void AudioEventManager::RequestAudioEvent(glm::vec3 position, Asset<Sound> clip, float volume, float pitch,
                                          int32_t actorId, bool isMovementSound, bool isMainActor)
{
    if (!clip) return;
    CacheClip(clip);
    if (isMainActor) return PlayMainActorSound(position, clip, volume, pitch);
    if (int32_t(_pendingRequests.size()) >= _maxPendingRequests || !Camera::Main()) return;
    const float priority = PriorityAt(position);
    const bool isAudible = priority >= 0;
    if (!isAudible) return;

    GridCell& cell = CellAt(position);
    // After two sounds, only the actor of the last one is heard until the cell has been silent for CellResetTime.
    const bool isBusy = Clock::Time() - cell.lastSoundTime < double(_minTimeBetweenCellSounds) || cell.soundCount > 1;
    if (isBusy && actorId != cell.dominantActorId) return;
    cell = {.soundCount = cell.soundCount + 1, .dominantActorId = actorId, .lastSoundTime = Clock::Time()};

    const auto next =
        std::ranges::upper_bound(_pendingRequests, priority, std::greater(), &AudioEventRequest::priority);
    _pendingRequests.insert(next, {.position = position,
                                   .clip = std::move(clip),
                                   .volume = volume,
                                   .pitch = pitch,
                                   .priority = priority,
                                   .isMovementSound = isMovementSound});
}

void AudioEventManager::ResetCellThrottle(glm::vec3 position) { CellAt(position) = {}; }

void AudioEventManager::CacheClip(const Asset<Sound>& clip)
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
    constexpr double MaxUnusedTime = 60; // seconds
    const size_t removed = std::erase_if(
        _audioClipCache, [](const CachedClip& cached) { return Clock::Time() - cached.lastUse > MaxUnusedTime; });
    if (!removed) return;
    Platform::Log::Write(LogLevel::Info,
                         fmt::format("[AudioEventManager] Cleaned {} unused audio clips. Cache size: {}/{}", removed,
                                     _audioClipCache.size(), _maxCachedClips));
}

void AudioEventManager::Update(float)
{
    constexpr double CellResetTime = 1; // seconds without a sound until a cell forgets its sounds
    constexpr uint32_t FramesBetweenResets = 30;
    FitGridToMap();
    ProcessPendingRequests();
    if (Clock::Time() >= _nextCacheCleanup)
    {
        CleanAudioCache();
        _nextCacheCleanup = Clock::Time() + double(_cacheCleanupInterval);
    }
    if (Clock::Frame() % FramesBetweenResets != 0) return;
    for (GridCell& cell : _spatialGrid)
    {
        if (Clock::Time() - cell.lastSoundTime <= CellResetTime) continue;
        cell.soundCount = 0;
        cell.dominantActorId = -1;
    }
}

void AudioEventManager::ProcessPendingRequests()
{
    constexpr size_t MaxPerFrame = 5;
    if (_pendingRequests.empty() || !Camera::Main()) return;
    const size_t count = std::min(_pendingRequests.size(), MaxPerFrame);
    for (size_t i = 0; i < count; ++i)
    {
        const bool hasRoom = int32_t(CountPlaying()) < _maxSimultaneousSounds ||
                             TryReplaceLowerPrioritySound(_pendingRequests[i].priority);
        if (hasRoom) PlaySound(_pendingRequests[i]);
    }
    _pendingRequests.erase(_pendingRequests.begin(), _pendingRequests.begin() + ptrdiff_t(count));
}

void AudioEventManager::PlaySound(const AudioEventRequest& request)
{
    const auto free = std::ranges::find_if_not(_audioPool, &PooledSource::IsPlaying);
    const bool isCached = std::ranges::find(_audioClipCache, request.clip, &CachedClip::clip) != _audioClipCache.end();
    if (free == _audioPool.end() || !isCached) return;
    static std::minstd_rand random;
    const float variation = request.isMovementSound ? 0.1f : 0.05f; // so that repeated sounds differ a little
    const float pitch = request.pitch + std::uniform_real_distribution(-variation, variation)(random);
    SoundSource& source = *free->source;
    source.Host()->SetPosition(request.position);
    source.Volume = request.volume;
    source.Pitch = std::clamp(pitch, 0.5f, 1.3f);
    source.Sound = request.clip;
    source.Play();
    free->endTime = Clock::Time() + double(request.clip->Seconds() / source.Pitch);
}

// Stops the sound with the lowest priority. Returns false if none is lower than the given one.
bool AudioEventManager::TryReplaceLowerPrioritySound(float priority)
{
    PooledSource* lowest = nullptr;
    for (PooledSource& pooled : _audioPool)
    {
        if (!pooled.IsPlaying()) continue;
        const float itsPriority = PriorityAt(pooled.source->Host()->Position());
        if (itsPriority >= priority) continue;
        lowest = &pooled;
        priority = itsPriority;
    }
    if (!lowest) return false;
    lowest->source->Stop();
    lowest->endTime = 0;
    return true;
}

void AudioEventManager::PlayMainActorSound(glm::vec3 position, const Asset<Sound>& clip, float volume, float pitch)
{
    if (!_mainActorAudioSource)
    {
        _mainActorAudioSource = Object::Create("MainActorAudio", Host())->Add<SoundSource>();
        _mainActorAudioSource->InWorld = true;
        _mainActorAudioSource->Blend = 0.5f;
        _mainActorAudioSource->Priority = 0; // the last to end when too many sounds play
    }
    _mainActorAudioSource->Host()->SetPosition(position);
    _mainActorAudioSource->Volume = volume;
    _mainActorAudioSource->Pitch = pitch;
    _mainActorAudioSource->PlayOnce(clip);
}
}
