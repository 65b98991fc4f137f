#include "screens/hud/PanelMiniMap.h"
#include "core/TextureManager.h"
#include "data/WorldTables.h"
#include "drawing/Theme.h"
#include "entities/CharacterManager.h"
#include "entities/CommonColours.h"
#include "model/events/SceneEvents.h"
#include "model/events/TargetEvents.h"
#include "runtime/Find.h"
#include "ui/Clicks.h"
#include "world/MapManager.h"

namespace GameMain
{
// ---- drawing

void MiniMapPicture::Draw(Painter& painter)
{
    const glm::vec4 size = Vector("_Size"), padding = Vector("_Padding"); // see the class for their components
    const glm::vec2 mapSize(size.z, size.w), player(padding.x, padding.y);
    const float scale = padding.z;
    if (!Shown() || scale <= 0) return;
    const Rect area = Area();
    // The player's position is in the middle of the area. Y grows downwards on the map, but upwards on the screen.
    const glm::vec2 upperLeft = area.Centre() + glm::vec2(-player.x, player.y) * scale;
    const glm::vec2 shownSize = mapSize * scale;
    painter.PushClip(area);
    painter.Image(*Shown(), {upperLeft - glm::vec2(0, shownSize.y), upperLeft + glm::vec2(shownSize.x, 0)});
    painter.PopClip();
}

MinimapEntity* MiniMapDots::Find(uint32_t vid) { return FindBy(All, vid, &MinimapEntity::vid); }

void MiniMapDots::Draw(Painter& painter)
{
    constexpr float Radius = 2; // units at scale 1
    static FrameStyle style;    // static: assigning to it reuses its memory
    style = Theme::Frame("map.dot");
    for (const MinimapEntity& dot : All)
    {
        if (!dot.colour.a) continue;
        style.layers.back().fill.colours[0] = dot.colour;
        const glm::vec2 halfSize(Radius * dot.scale);
        painter.Frame(style, {dot.position - halfSize, dot.position + halfSize});
    }
}

// ---- the panel

void PanelMiniMap::Created()
{
    constexpr float ZoomStep = 0.3f;
    Host()->MoveFirst(); // below the menus
    SetClickActions(*_btnMinimapMagnificationPlus, *this, {[this] { Zoom(ZoomStep); }});
    SetClickActions(*_btnMinimapMagnificationMinus, *this, {[this] { Zoom(-ZoomStep); }});
    _dots->All.reserve(200);
    SceneEvents::Instance().EventOnMapEnter.Add(*this, [this] { OnMapEnter(); });
    SceneEvents::Instance().EventOnMapLeave.Add(*this, [this] { _dots->All.clear(); });
    TargetEvents::Instance().EventOnEntityCreate.Add(
        *this, [this](const Ref<IGameEntity>& entity) { OnEntityCreate(entity); });
    TargetEvents::Instance().EventOnEntityDestroy.Add(
        *this, [this](const Ref<IGameEntity>& entity) { OnEntityDestroy(entity); });
}

void PanelMiniMap::Zoom(float step)
{
    constexpr float MinMagnification = 4, MaxMagnification = 8;
    _minimapMagnification = std::clamp(_minimapMagnification + step, MinMagnification, MaxMagnification);
}

void PanelMiniMap::OnMapEnter()
{
    const std::string name = MapManager::Instance().GetMapName(), picture = "ui/MiniMap/" + name + ".png";
    const auto maps = MetaData::AtlasInfo::All();
    if (const auto map = std::ranges::find(maps, name, &MetaData::AtlasInfo::MapName); map != maps.end())
        _mapSize = {map->SizeX, map->SizeY};
    const bool hasPicture = !name.empty() && Assets::Exists(picture);
    _imageMiniMap->SetPicture(hasPicture ? TextureManager::Instance().GetOrCreateSprite(picture) : Asset<Picture>());
    SetCanvasEnabled(hasPicture);
}

void PanelMiniMap::OnEntityCreate(const Ref<IGameEntity>& entity)
{
    if (_dots->Find(entity->GetVID())) return;
    MinimapEntity& dot = _dots->All.emplace_back(entity, entity->GetVID());
    if (const auto main = CharacterManager::Instance().GetMainEntity()) UpdatePosition(dot, main->GetPixelPosition());
}

void PanelMiniMap::OnEntityDestroy(const Ref<IGameEntity>& entity)
{
    std::erase_if(_dots->All, [vid = entity->GetVID()](const MinimapEntity& dot) { return dot.vid == vid; });
}

// ---- each frame

void PanelMiniMap::OnUpdate(float)
{
    constexpr float TerrainSize = 256; // units
    if (!IsCanvasEnabled()) return;
    const Ref<IGameEntity> player = CharacterManager::Instance().GetMainEntity();
    if (!player) return;
    const glm::vec3 position = player->GetPixelPosition();
    _imageMiniMap->SetVector("_Size", {_imageMiniMap->Area().Size(), _mapSize * TerrainSize});
    _imageMiniMap->SetVector("_Padding", {std::abs(position.x), position.z, _minimapMagnification, 0});
}

void PanelMiniMap::UpdatePosition(MinimapEntity& dot, glm::vec3 player) const
{
    constexpr float MaxX = 85, MaxY = 55; // units from the middle; farther dots are hidden
    constexpr float BaseScale = 0.67f, ScalePerMagnification = 0.33f;
    const IGameEntity& entity = *dot.entity;
    const glm::vec3 position = entity.GetPixelPosition();
    // X is negative in the scene, but positive on maps.
    const glm::vec2 offset(std::abs(position.x) - std::abs(player.x), player.z - position.z);
    dot.position = offset * _minimapMagnification;
    dot.colour.a = 0; // hidden
    if (std::abs(dot.position.x) > MaxX || std::abs(dot.position.y) > MaxY) return;
    if (entity.IsMain()) return; // the arrow shows the player
    // Even invisible characters have a dot, but a smaller one.
    dot.scale = (entity.CanSee() ? BaseScale : 0) + ScalePerMagnification * _minimapMagnification;
    dot.colour = entity.IsStone() ? CHR_NAME_MOB : entity.GetNameColor();
}

void PanelMiniMap::LateUpdate(float)
{
    if (!IsCanvasEnabled()) return;
    const CharacterManager& characters = CharacterManager::Instance();
    const Ref<IGameEntity> player = characters.GetMainEntity();
    if (!player) return;
    const glm::vec3 position = player->GetPixelPosition();
    for (MinimapEntity& dot : _dots->All)
    {
        if (!dot.entity) dot.entity = characters.GetEntity(dot.vid);
        if (dot.entity) UpdatePosition(dot, position);
    }
    // Headings turn clockwise, rectangles counter-clockwise.
    Rectangle::GetOrAdd(*_imageEntitySelf).SetRotation(360 - player->GetAdvancingRotation());
}
}
