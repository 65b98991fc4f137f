#include "data/WorldTables.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "screens/hud/PanelToast.h"
#include "text/Encoding.h"
#include "world/MapUtil.h"

namespace GameMain
{
namespace
{
std::string FloorOf(const std::string& map, float x, float y)
{
    if (map == "map_deviltower1") return TR::LocalizeGame("DEVILTOWER_FLOOR_TEXT", MapUtil::GetDevilTowerFloor(x, y));
    if (map == "map_devilscatacomb") return TR::LocalizeGame("DEVILTOWER_FLOOR_TEXT", MapUtil::GetDevilBase(x, y));
    return {};
}
}

void Announcement::ShowArea(const std::string& map, float x, float y)
{
    struct Look
    {
        Colour colour;
        bool isDark;
    };
    constexpr Look Empires[] = {
        {{255, 255, 255}, false}, {{173, 42, 37}, true}, {{212, 163, 0}, false}, {{0, 13, 103}, true}};
    std::string name = Lower(map), below = FloorOf(name, std::abs(x), y);
    if (name == "map_devilscatacomb") name = "map_devilcatacomb";
    const MetaData::AtlasConfig* row = MetaData::AtlasConfig::GetEntity(name);
    const Look& look = Empires[row && row->EmpireId < std::size(Empires) ? row->EmpireId : 0];
    if (row && row->LevelStart > 0)
    {
        const std::string levels = TR::LocalizeGame("MAP_MOB_LEVEL", row->LevelStart, row->LevelEnd);
        below = below.empty() ? levels : fmt::format("{}<br>({})", below, levels);
    }
    _textTop->SetStyle(look.isDark ? "area.dark" : "area"); // area.dark has a pale rim
    _pale->SetEnabled(look.isDark);
    _textTop->SetText(TR::LocalizeGame(Upper(name)));
    _textTop->SetColour(look.colour);
    constexpr float Widest = 340;
    // Also the width of the pale ground.
    Rectangle::GetOrAdd(*_textTop->Host()).SetSize(0, std::min(_textTop->PreferredSize().x, Widest));
    _textBottom->SetText(below);
    _bottom->SetActive(!below.empty());
    _textName->Host()->SetActive(false);
    _isArea = true;
}

void Announcement::ShowNotice(const std::string& text)
{
    _textTop->Host()->SetActive(false);
    _bottom->SetActive(false);
    _textName->SetText(text);
}

// Returns true if the player attacks, or has lost health since the last call.
bool Announcement::SeesFight()
{
    if (!GamePlayer::Instantiated() || !CharacterManager::Instantiated()) return false;
    const int32_t health = GamePlayer::Instance().GetStatus(POINT_HP), before = std::exchange(_health, health);
    const Ref<IGameEntity> hero = CharacterManager::Instance().GetMainEntity();
    return health < before || (hero && hero->IsAttacking());
}

// Follows the game's time, so that it also ends while the playing view is hidden. A land's name disappears early when a
// fight begins.
void Announcement::Update(float)
{
    constexpr float Leaving = 4;
    if (_isLeaving || (Clock::Time() < _end && !(_isArea && SeesFight()))) return;
    _isLeaving = true;
    _animator->Play("Show");
    Destroy(Host(), Leaving);
}
}
