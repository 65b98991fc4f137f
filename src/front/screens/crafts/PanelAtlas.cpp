#include "screens/crafts/PanelAtlas.h"
#include "core/TextureManager.h"
#include "data/WorldTables.h"
#include "locale/TR.h"
#include "locale/ToUpperLocalized.h"
#include "machine/Preferences.h"
#include "model/GameGuild.h"
#include "model/events/GuildEvents.h"
#include "model/events/MapEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/SceneEvents.h"
#include "runtime/Instantiate.h"
#include "text/Encoding.h"
#include "ui/Clicks.h"
#include "world/MapManager.h"

// The map and its marks.
namespace GameMain
{
namespace
{
constexpr float TerrainSize = 256;               // map units
constexpr float PictureSize = 518;               // units, of the longer side
constexpr float MarkSize = 8, LandMarkSize = 12; // units
constexpr std::string_view ListOpenedKey = "PanelAtlas_EntityListOpened";
}

void PanelAtlas::Created()
{
    for (const Ref<Object>& markTemplate : {_atlasMarkPrefab, _landMark, _atlasTarget})
        markTemplate->SetActive(false);
    ListenToMap();
    PopupEvents::Instance().EventCloseAllPopup.Add(*this, [this] { HideCanvas(); });
    SetClickActions(*_buttonClose, *this, {[this] { HideCanvas(); }});
    SetClickActions(*_buttonEntityListOpen, *this, {[this] { SetEntityListOpened(true); }});
    SetClickActions(*_buttonEntityListClose, *this, {[this] { SetEntityListOpened(false); }});
    SetClickActions(*_buttonPathClose, *this, {[this] { ClosePath(); }});
    _pathListView->DataSourceChanged.Add(*this, [this] { ClosePath(); });
    _pathListView->ItemSelected.Add(*this, [this](int) { OnSelected(*_pathListView->SelectedItem()); });
    SetEntityListOpened(Preferences::Get(ListOpenedKey, 0) == 1);
    _canvas->SetActive(false);
    ClosePath();
}

void PanelAtlas::ListenToMap()
{
    MapEvents& map = MapEvents::Instance();
    map.EventAtlasMarkRegister.Add(
        *this, [this](uint8_t type, uint32_t, float x, float y) { OnAtlasMarkRegister(type, x, y); });
    map.EventAtlasMarkClear.Add(*this, [this] { OnAtlasMarkClear(); });
    map.EventNPCListReceived.Add(*this, [this] { OnNPCListReceived(); });
    map.EventOnMinimapTargetCreate.Add(
        *this, [this](uint32_t id, const std::string& name, uint32_t vid) { OnTargetCreate(id, name, vid); });
    map.EventOnMinimapTargetUpdate.Add(*this,
                                       [this](uint32_t id, glm::vec2 position) { OnTargetUpdate(id, position); });
    map.EventOnMinimapTargetDelete.Add(*this, [this](uint32_t id) { OnTargetDelete(id); });
    GuildEvents::Instance().EventLandListReceive.Add(*this, [this] { OnLandListReceive(); });
    SceneEvents::Instance().EventOnMapEnter.Add(*this, [this] { OnMapEnter(); });
    SceneEvents::Instance().EventOnMapLeave.Add(*this, [this] { OnMapLeave(); });
}

void PanelAtlas::SetEntityListOpened(bool isOpened)
{
    _pathListView->Host()->SetActive(isOpened);
    _buttonEntityListOpen->Host()->SetActive(!isOpened);
    _buttonEntityListClose->Host()->SetActive(isOpened);
    Preferences::Set(ListOpenedKey, int32_t(isOpened));
}

// Removes the marks, the list and the path, which belong to the old map.
void PanelAtlas::OnMapLeave()
{
    OnAtlasMarkClear();
    _panelEntityList->SetActive(false);
    _pathListView->SetDataSource({}); // ends the path, too
}

// ---- the picture

bool PanelAtlas::HasPicture() const { return !_mapName.empty() && Assets::Exists(GetPicturePath()); }

void PanelAtlas::OnMapEnter()
{
    ClosePath();
    _mapName = MapManager::Instance().GetMapName();
    const auto maps = MetaData::AtlasInfo::All();
    if (const auto map = std::ranges::find(maps, _mapName, &MetaData::AtlasInfo::MapName); map != maps.end())
    {
        _mapWidth = float(map->SizeX) * TerrainSize;
        _mapHeight = float(map->SizeY) * TerrainSize;
    }
    _textTitle->SetText(ToUpperLocalized(TR::LocalizeGame(Upper(_mapName))));
    if (!HasPicture()) return HideCanvas();
    _imageAtlas->SetPicture(TextureManager::Instance().GetOrCreateSprite(GetPicturePath()));
    _imageAtlas->SetNativeSize();
    _atlasSize = _imageAtlas->GetRectangle().Size();
    _imageAtlas->GetRectangle().SetScale(PictureSize / std::max({_atlasSize.x, _atlasSize.y, 1.0f}));
}

// The origin is the upper left corner of the map, but the middle of the picture, whose Y axis points up.
glm::vec2 PanelAtlas::MapToAtlas(float x, float y) const
{
    const glm::vec2 fraction(x / _mapWidth, 1 - y / _mapHeight);
    return (fraction - 0.5f) * _atlasSize;
}

// Moves the map with the finger, but not beyond the edges of the screen.
void PanelAtlas::Drag(const PointerEvent& event)
{
    Rectangle& map = Rectangle::GetOrAdd(*_canvas);
    const Rectangle& screen = Rectangle::GetOrAdd(*Host());
    const auto corners = map.Corners();
    const glm::vec2 minOffset = screen.Local().min - screen.ScreenToLocal(corners[0]);
    const glm::vec2 maxOffset = screen.Local().max - screen.ScreenToLocal(corners[2]);
    const glm::vec2 offset = screen.ScreenToLocal(event.position) - screen.ScreenToLocal(event.position - event.delta);
    map.SetPosition(map.Position() + glm::min(glm::max(offset, minOffset), maxOffset));
}

// ---- marks

Ref<Rectangle> PanelAtlas::CreateMark(const Ref<Object>& markTemplate, float size)
{
    const Ref<Object> mark = Instantiate(markTemplate, _atlasMarkRoot);
    mark->SetActive(true);
    const Ref<Rectangle> rectangle = Rectangle::GetOrAdd(*mark);
    rectangle->SetSize(glm::vec2(size));
    return rectangle;
}

// Also removes the marks of targets. Their entries stay until the server deletes them or creates them anew.
void PanelAtlas::OnAtlasMarkClear()
{
    _atlasSelectedNPC->Host()->SetParent(_atlasMarkRoot->Parent(), false); // keeps it from being destroyed
    for (size_t i = _atlasMarkRoot->ChildCount(); i--;)
        Destroy(_atlasMarkRoot->Child(i));
    _atlasEntities.clear();
    _atlasEntitiesGuildLand.clear();
}

void PanelAtlas::OnAtlasMarkRegister(uint8_t type, float x, float y)
{
    if (!std::isfinite(x) || !std::isfinite(y)) return;
    const Ref<Rectangle> mark = CreateMark(_atlasMarkPrefab, MarkSize);
    const bool isNpc = type == TYPE_NPC;
    mark->Host()->Find("Dot")->Get<Image>()->SetColour(isNpc ? NpcColour : WarpColour);
    MoveMark(*mark, x, y);
    _atlasEntities.push_back(
        {.Type = isNpc ? EnumAtlasMarkType::Npc : EnumAtlasMarkType::Warp, .X = x, .Y = y, .RectTransform = mark});
}

void PanelAtlas::OnLandListReceive()
{
    for (const AtlasEntity& land : std::exchange(_atlasEntitiesGuildLand, {}))
        if (land.RectTransform) Destroy(land.RectTransform->Host());
    if (!GameGuild::Instantiated()) return;
    for (const GuildLand& land : GameGuild::Instance().GetLands())
    {
        const Ref<Rectangle> mark = CreateMark(_landMark, LandMarkSize);
        MoveMark(*mark, float(land.X), float(land.Y));
        _atlasEntitiesGuildLand.push_back({.Type = EnumAtlasMarkType::Land,
                                           .X = float(land.X),
                                           .Y = float(land.Y),
                                           .Id = land.Id,
                                           .RectTransform = mark});
    }
}

void PanelAtlas::OnTargetCreate(uint32_t id, const std::string& name, uint32_t vid)
{
    OnTargetDelete(id); // the server reuses the IDs on each map
    _atlasEntitiesTarget.push_back({.Type = EnumAtlasMarkType::Target,
                                    .Name = name,
                                    .VID = vid,
                                    .Id = id,
                                    .RectTransform = CreateMark(_atlasTarget, MarkSize)});
}

void PanelAtlas::OnTargetUpdate(uint32_t id, glm::vec2 position)
{
    const auto target = std::ranges::find(_atlasEntitiesTarget, id, &AtlasEntity::Id);
    if (target == _atlasEntitiesTarget.end() || !std::isfinite(position.x) || !std::isfinite(position.y)) return;
    target->X = position.x;
    target->Y = position.y;
    const glm::vec2 scenePosition = MapManager::Instance().GlobalToLocalPosition(position);
    // X is negative in the scene, but positive on maps.
    if (target->RectTransform) MoveMark(*target->RectTransform, std::abs(scenePosition.x), scenePosition.y);
}

void PanelAtlas::OnTargetDelete(uint32_t id)
{
    const auto target = std::ranges::find(_atlasEntitiesTarget, id, &AtlasEntity::Id);
    if (target == _atlasEntitiesTarget.end()) return;
    if (target->RectTransform) Destroy(target->RectTransform->Host());
    _atlasEntitiesTarget.erase(target);
}

void PanelAtlas::AnimateTargets(float time)
{
    for (const AtlasEntity& target : _atlasEntitiesTarget)
    {
        if (!target.RectTransform) continue;
        const float scale = target.RectTransform->Host()->LocalScale().y + (_isUp ? time : -time);
        if (scale >= _maxSize)
            _isUp = false;
        else if (scale <= _minSize)
            _isUp = true;
        const float newScale = std::clamp(scale, _minSize, _maxSize);
        target.RectTransform->Host()->SetLocalScale({newScale, newScale, 0}); // the marks are flat
    }
}
}
