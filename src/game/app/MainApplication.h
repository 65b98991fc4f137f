#pragma once
#include "core/TextureManager.h"
#include "sound/SoundSource.h"

namespace GameMain
{
// The root of the game: creates everything that lives as long as the process, and updates the session, the clocks and
// the world each frame. It belongs to the scene "Main" and outlives it. A second one logs a warning and destroys its
// object.
class MainApplication final : public Component
{
public:
    static constexpr int Order = -1000; // first, so that all others see the packets of this frame

    static MainApplication& Instance() { return Singleton<MainApplication>::Instance(); }
    static bool Instantiated() { return Singleton<MainApplication>::Instantiated(); }

    // True if the game database couldn't be loaded. The game can't be played then: show an error instead of the login.
    bool HasFailed() const { return _failed; }

    // Plays the music of a scene or land. Music that is playing already goes on. Null = silence.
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
