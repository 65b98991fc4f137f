#include "core/TextureManager.h"
#include "scenes/SceneIntro.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
namespace
{
Asset<Picture> GetCharacterImage(uint32_t race)
{
    static constexpr const char* names[] = {"warrior_m", "assassin_w", "sura_m", "shaman_w", "warrior_w", "assassin_m", "sura_w", "shaman_m", "wolfman_m"};
    return race < std::size(names) ? TextureManager::Instance().GetOrCreateSprite(fmt::format("ui/Common/Character/Face/{}.tga", names[race])) : nullptr;
}
}

void SceneIntro::OnCharacterSelect()
{
    _isProcess = false;
    Stop(_iEnumeratorPhase);
    _panelModal->CloseCommonModal();
    Restart(_iEnumerator, *this, ShowCharacters());
    Start(*this, PlayBGM("bgm/characterselect.mp3"));
}

Routine SceneIntro::ShowCharacters()
{
    BlendShots(ShotTime);
    if (_vcLogin) _vcLogin->SetActive(false);
    _trLogin->SetActive(false);
    _languages->SetActive(false);
    _isLoginScreen = false;
    co_await FadeOut([this] {
        if (_vcAfterLogin) _vcAfterLogin->SetActive(false);
        _popupWebView->Host()->SetActive(false); // who read on while logging in
    });
    _trCharacterSelect->SetActive(true);
    CloseAutoLogin(false);
    RefreshCharacters();
    co_await FadeIn();
}

// The one who has played longest is chosen, among new ones the last.
void SceneIntro::RefreshCharacters()
{
    const GameNetworkStream& session = GameNetworkStream::Instance();
    _characterSelectedIndex = 0;
    uint32_t longest = 0;
    for (size_t slot = 0; slot < std::size(_characterInfos); ++slot)
    {
        const auto read = [&](EnumAccountCharacterSlot what) { return session.GetAccountCharacterSlotData(slot, what); };
        const bool isThere = read(ACCOUNT_CHARACTER_SLOT_ID) != 0;
        const uint32_t race = read(ACCOUNT_CHARACTER_SLOT_RACE), playedTime = isThere ? read(ACCOUNT_CHARACTER_SLOT_PLAYTIME) : 0;
        const Ref<CharacterInfoUI>& info = _characterInfos[slot];
        info->SetName(isThere ? session.GetAccountCharacterSlotDataStr(slot, ACCOUNT_CHARACTER_SLOT_NAME) : "");
        info->SetLevel(isThere ? read(ACCOUNT_CHARACTER_SLOT_LEVEL) : 0);
        info->SetGuildName(isThere ? session.GetAccountCharacterSlotDataStr(slot, ACCOUNT_CHARACTER_SLOT_GUILD_NAME) : "");
        info->SetPlayedTime(playedTime);
        info->SetImage(isThere ? GetCharacterImage(race) : nullptr);
        info->OnClick(isThere ? ClickAction([this, slot] { SelectSlot(slot); }) : nullptr);
        const Outfit outfit{race, read(ACCOUNT_CHARACTER_SLOT_FORM), read(ACCOUNT_CHARACTER_SLOT_HAIR), 0, read(ACCOUNT_CHARACTER_SLOT_ACCE)};
        if (isThere) _characterStage->Show(slot, outfit);
        else _characterStage->Clear(slot);
        if (playedTime > longest || (isThere && !longest)) longest = playedTime, _characterSelectedIndex = slot;
    }
    SelectSlot(_characterSelectedIndex);
}

void SceneIntro::SelectSlot(size_t index)
{
    const bool isThere = GameNetworkStream::Instance().GetAccountCharacterSlotData(index, ACCOUNT_CHARACTER_SLOT_ID) != 0;
    for (size_t slot = 0; slot < std::size(_characterInfos); ++slot) _characterInfos[slot]->SetSelected(isThere && slot == index);
    _characterStage->Choose(index);
    if (isThere) _characterSelectedIndex = index;
}
}
