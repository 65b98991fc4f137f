#pragma once
#include "core/TextureManager.h"
#include "sound/SoundSource.h"

namespace GameMain
{
// The root of the game: makes everything that lives as long as the process, and steps the session, the clocks and the world
// in each frame. It stands in the scene "Main" and outlives it. A second one only warns, and takes its object with it.
class MainApplication final : public Component
{
public:
    static constexpr int Order = -1000; // all others see what the server has said for this frame

    static MainApplication& Instance() { return Singleton<MainApplication>::Instance(); }
    static bool Instantiated() { return Singleton<MainApplication>::Instantiated(); }

    // Without its tables the game can't be played: say so instead of offering a login.
    bool HasFailed() const { return _failed; }

    // The music of every scene, so that it goes on between them. None: silence.
    static void PlayMusic(const Asset<Sound>& sound, float volume = 1);
    static Ref<SoundSource> AudioSourceMusic() { return Instantiated() ? Instance()._music : Ref<SoundSource>(); }

    void Created() override;
    void Started() override;
    void Update(float) override;
    void LateUpdate(float) override;
    void Destroyed() override;

private:
    void CreateSystems();
    bool LoadDatabase();

    bool _failed = false;
    Ref<SoundSource> _music;
    std::unique_ptr<TextureManager> _textures;
};
}
