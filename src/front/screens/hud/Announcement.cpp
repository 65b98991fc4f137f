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
// Returns the text for the floor at a position; empty on maps without floors.
std::string GetFloorText(const std::string& map, float x, float y)
{
    if (map == "map_deviltower1") return TR::LocalizeGame("DEVILTOWER_FLOOR_TEXT", MapUtil::GetDevilTowerFloor(x, y));
    if (map == "map_devilscatacomb") return TR::LocalizeGame("DEVILTOWER_FLOOR_TEXT", MapUtil::GetDevilBase(x, y));
    return {};
}

struct NameStyle
{
    Colour colour;
    bool isDark; // needs a pale background to be readable
};
constexpr NameStyle EmpireStyles[] = { // by the empire that owns the map; 0 = none
    {{255, 255, 255}, false},
    {{173, 42, 37}, true},
    {{212, 163, 0}, false},
    {{0, 13, 103}, true}};
}

void Announcement::ShowArea(const std::string& map, float x, float y)
{
    std::string name = Lower(map);
    std::string details = GetFloorText(name, std::abs(x), y);     // X is negative in the scene, but positive on maps
    if (name == "map_devilscatacomb") name = "map_devilcatacomb"; // its name in the tables
    const MetaData::AtlasConfig* row = MetaData::AtlasConfig::GetEntity(name);
    if (row && row->LevelStart > 0)
    {
        const std::string levels = TR::LocalizeGame("MAP_MOB_LEVEL", row->LevelStart, row->LevelEnd);
        details = details.empty() ? levels : fmt::format("{}<br>({})", details, levels);
    }

    const NameStyle& style = EmpireStyles[row && row->EmpireId < std::size(EmpireStyles) ? row->EmpireId : 0];
    _textTop->SetStyle(style.isDark ? "area.dark" : "area"); // area.dark has a pale rim
    _paleBackground->SetEnabled(style.isDark);
    _textTop->SetText(TR::LocalizeGame(Upper(name)));
    _textTop->SetColour(style.colour);
    constexpr float MaxWidth = 340; // units, also for the pale background
    Rectangle::GetOrAdd(*_textTop->Host()).SetSize(0, std::min(_textTop->PreferredSize().x, MaxWidth));
    _textBottom->SetText(details);
    _bottom->SetActive(!details.empty());
    _textNotice->Host()->SetActive(false);
    _isArea = true;
}

void Announcement::ShowNotice(const std::string& text)
{
    _textTop->Host()->SetActive(false);
    _bottom->SetActive(false);
    _textNotice->SetText(text);
}

// Returns true if the player attacks, or has lost health since the last call.
bool Announcement::HasFightBegun()
{
    if (!GamePlayer::Instantiated() || !CharacterManager::Instantiated()) return false;
    const int32_t health = GamePlayer::Instance().GetStatus(POINT_HP);
    const int32_t previousHealth = std::exchange(_health, health);
    const Ref<IGameEntity> player = CharacterManager::Instance().GetMainEntity();
    return health < previousHealth || (player && player->IsAttacking());
}

// Hides the announcement at its end; a land's name also as soon as a fight begins. The end is a point in the game's
// time, so that it also comes while the playing view is hidden.
void Announcement::Update(float)
{
    constexpr float DestroyDelay = 4; // seconds; longer than the animation
    if (_isHiding) return;
    const bool isOver = Clock::Time() >= _end || (_isArea && HasFightBegun());
    if (!isOver) return;
    _isHiding = true;
    _animator->Play("Show"); // despite its name, this animation fades the announcement out
    Destroy(Host(), DestroyDelay);
}
}
