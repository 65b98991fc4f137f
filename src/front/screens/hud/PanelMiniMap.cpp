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
    const glm::vec4 size = Vector("_Size"), padding = Vector("_Padding");
    const Rect area = Area();
    if (!Shown() || padding.z <= 0) return;
    const glm::vec2 corner = area.Centre() + glm::vec2(-padding.x, padding.y) * padding.z,
                    map = glm::vec2(size.z, size.w) * padding.z;
    painter.PushClip(area);
    painter.Image(*Shown(), {corner - glm::vec2(0, map.y), corner + glm::vec2(map.x, 0)});
    painter.PopClip();
}

MinimapEntity* MiniMapDots::Find(uint32_t vid) { return FindBy(All, vid, &MinimapEntity::vid); }

void MiniMapDots::Draw(Painter& painter)
{
    constexpr float Radius = 2; // within a dot's 8 x 8 units; the rest is free
    static FrameStyle look;
    look = Theme::Frame("map.dot");
    for (const MinimapEntity& dot : All)
    {
        if (!dot.colour.a) continue;
        look.layers.back().fill.colours[0] = dot.colour;
        const glm::vec2 half(Radius * dot.scale);
        painter.Frame(look, {dot.position - half, dot.position + half});
    }
}

// ---- the panel

void PanelMiniMap::Created()
{
    constexpr float Step = 0.3f;
    Host()->MoveFirst(); // below the menus
    SetClicks(*_btnMinimapMagnificationPlus, *this, {[this] { Zoom(Step); }});
    SetClicks(*_btnMinimapMagnificationMinus, *this, {[this] { Zoom(-Step); }});
    _dots->All.reserve(200);
    SceneEvents::Instance().EventOnMapEnter.Add(*this, [this] { OnMapEnter(); });
    SceneEvents::Instance().EventOnMapLeave.Add(*this, [this] { _dots->All.clear(); });
    TargetEvents::Instance().EventOnEntityCreate.Add(
        *this, [this](const Ref<IGameEntity>& entity) { OnEntityCreate(entity); });
    TargetEvents::Instance().EventOnEntityDestroy.Add(
        *this, [this](const Ref<IGameEntity>& entity) { OnEntityDestroy(entity); });
}

void PanelMiniMap::Zoom(float step) { _minimapMagnification = std::clamp(_minimapMagnification + step, 4.0f, 8.0f); }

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
    constexpr float TerrainSize = 256;
    const Ref<IGameEntity> main = IsCanvasEnabled() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    if (!main) return;
    const glm::vec3 here = main->GetPixelPosition();
    _imageMiniMap->SetVector("_Size", {_imageMiniMap->Area().Size(), _mapSize * TerrainSize});
    _imageMiniMap->SetVector("_Padding", {std::abs(here.x), here.z, _minimapMagnification, 0});
}

void PanelMiniMap::UpdatePosition(MinimapEntity& dot, glm::vec3 main) const
{
    constexpr float SeenX = 85, SeenY = 55, Base = 0.67f, PerZoom = 0.33f;
    const IGameEntity& entity = *dot.entity;
    const glm::vec3 place = entity.GetPixelPosition();
    dot.position = glm::vec2(std::abs(place.x) - std::abs(main.x), main.z - place.z) * _minimapMagnification;
    dot.colour.a = 0;
    if (std::abs(dot.position.x) > SeenX || std::abs(dot.position.y) > SeenY || entity.IsMain())
        return; // the arrow shows the player
    dot.scale = (entity.CanSee() ? Base : 0) + PerZoom * _minimapMagnification;
    dot.colour = entity.IsStone() ? CHR_NAME_MOB : entity.GetNameColor();
}

void PanelMiniMap::LateUpdate(float)
{
    if (!IsCanvasEnabled()) return;
    const CharacterManager& characters = CharacterManager::Instance();
    const Ref<IGameEntity> main = characters.GetMainEntity();
    if (!main) return;
    const glm::vec3 here = main->GetPixelPosition();
    for (MinimapEntity& dot : _dots->All)
    {
        if (!dot.entity) dot.entity = characters.GetEntity(dot.vid);
        if (dot.entity) UpdatePosition(dot, here);
    }
    Rectangle::GetOrAdd(*_imageEntitySelf).SetRotation(360 - main->GetAdvancingRotation());
}
}
