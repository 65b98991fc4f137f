#pragma once
#include "core/Singleton.h"
#include "sound/SoundSource.h"
#include <vector>

namespace GameMain
{
class MapConfig;

// Plays the short sounds of the many characters around the player. The ground is divided into cells. While one actor is
// heard in a cell, the others there are mostly silent. At most five sounds start in a frame, the nearest first. A
// nearer sound replaces a distant one. Tests replace this class by a derived one.
class AudioEventManager : public SingletonBehaviour<AudioEventManager>
{
public:
    // `actorId` tells whose sound it is. Steps and the like are movement sounds. Sounds of the main actor are always
    // played.
    virtual void RequestAudioEvent(glm::vec3 position, Asset<Sound> clip, float volume, float pitch, int32_t actorId,
                                   bool isMovementSound, bool isMainActor);

    void ResetCellThrottle(glm::vec3 position); // lets the cell play another sound at once, for an important one

    // Sets the position of the grid's corner with the lowest x and z, and the number of cells along a side. Each new
    // map does so.
    void SetGrid(glm::vec2 corner, int32_t size);
    size_t CountPlaying() const;
    size_t CountCachedClips() const { return _audioClipCache.size(); }

    void Created() override;
    void Update(float) override;
    static void Fields(auto& self, auto&& field)
    {
        field("maxPendingRequests", self._maxPendingRequests);
        field("audioPoolSize", self._audioPoolSize);
        field("maxSimultaneousSounds", self._maxSimultaneousSounds);
        field("maxAudioDistance", self._maxAudioDistance);
        field("gridCellSize", self._gridCellSize);
        field("gridSize", self._gridSize);
        field("minTimeBetweenCellSounds", self._minTimeBetweenCellSounds);
        field("maxCachedClips", self._maxCachedClips);
        field("cacheCleanupInterval", self._cacheCleanupInterval);
    }

private:
    struct AudioEventRequest
    {
        glm::vec3 position;
        Asset<Sound> clip; // isn't played if it has left the cache meanwhile
        float volume, pitch, priority;
        bool isMovementSound;
    };
    struct GridCell
    {
        int32_t soundCount = 0;       // since it was last silent for a while
        int32_t dominantActorId = -1; // whose sound was the last; others have to wait; -1 = none
        double lastSoundTime = -1000; // seconds; at first long ago, so that the cell is free
    };
    struct PooledSource
    {
        Ref<SoundSource> source;
        double endTime = 0; // of its sound
        bool IsPlaying() const;
    };
    struct CachedClip
    {
        Asset<Sound> clip;
        double lastUse;
    };
    void FitGridToMap();
    void CacheClip(const Asset<Sound>& clip);
    void CleanAudioCache();
    GridCell& CellAt(glm::vec3 position);
    float PriorityAt(glm::vec3 position) const; // 1 at the listener, 0 at the limit of hearing
    void ProcessPendingRequests();
    void PlaySound(const AudioEventRequest& request);
    bool TryReplaceLowerPrioritySound(float priority);
    void PlayMainActorSound(glm::vec3 position, const Asset<Sound>& clip, float volume, float pitch);

    int32_t _maxPendingRequests = 200, _audioPoolSize = 30, _maxSimultaneousSounds = 15;
    float _maxAudioDistance = 50, _gridCellSize = 5; // metres
    int32_t _gridSize = 100;                         // cells along a side
    float _minTimeBetweenCellSounds = 0.2f;          // seconds; only for sounds of different actors
    int32_t _maxCachedClips = 50;
    float _cacheCleanupInterval = 30; // seconds

    std::vector<AudioEventRequest> _pendingRequests; // the nearest first
    std::vector<CachedClip> _audioClipCache;         // keeps frequent sounds loaded
    double _nextCacheCleanup = 0;
    std::vector<PooledSource> _audioPool;
    std::vector<GridCell> _spatialGrid;
    glm::vec2 _gridCorner{0};
    Ref<MapConfig> _map; // the map that the grid covers
    Ref<SoundSource> _mainActorAudioSource;
};
}
