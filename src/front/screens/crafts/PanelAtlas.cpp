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
constexpr float TerrainSize = 256, ShownSize = 518; // ShownSize: of the picture's longer side
constexpr std::string_view OpenedKey = "PanelAtlas_EntityListOpened";
}

void PanelAtlas::Created()
{
    for (const Ref<Object>& sample : {_atlasMarkPrefab, _landMark, _atlasTarget})
        sample->SetActive(false);
    ListenToMap();
    PopupEvents::Instance().EventCloseAllPopup.Add(*this, [this] { HideCanvas(); });
    SetClicks(*_buttonClose, *this, {[this] { HideCanvas(); }});
    SetClicks(*_buttonEntityListOpen, *this, {[this] { SetEntityListOpened(true); }});
    SetClicks(*_buttonEntityListClose, *this, {[this] { SetEntityListOpened(false); }});
    SetClicks(*_buttonPathClose, *this, {[this] { ClosePath(); }});
    _pathListView->DataSourceChanged.Add(*this, [this] { ClosePath(); });
    _pathListView->ItemSelected.Add(*this, [this](int) { OnSelected(*_pathListView->SelectedItem()); });
    SetEntityListOpened(Preferences::Get(OpenedKey, 0) == 1);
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
    Preferences::Set(OpenedKey, int32_t(isOpened));
}

// Removes the marks, the list and the path, which belong to the old map.
void PanelAtlas::OnMapLeave()
{
    OnAtlasMarkClear();
    _panelEntityList->SetActive(false);
    _pathListView->SetDataSource({}); // ends the path, too
}

// ---- the picture

bool PanelAtlas::HasPicture() const { return !_mapName.empty() && Assets::Exists(PictureAddress()); }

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
    _imageAtlas->SetPicture(TextureManager::Instance().GetOrCreateSprite(PictureAddress()));
    _imageAtlas->SetNativeSize();
    _atlasSize = _imageAtlas->GetRectangle().Size();
    _imageAtlas->GetRectangle().SetScale(ShownSize / std::max({_atlasSize.x, _atlasSize.y, 1.0f}));
}

glm::vec2 PanelAtlas::MapToAtlas(float x, float y) const
{
    return {x * _atlasSize.x / _mapWidth - _atlasSize.x / 2,
            (_mapHeight - y) * _atlasSize.y / _mapHeight - _atlasSize.y / 2};
}

void PanelAtlas::Drag(const PointerEvent& event)
{
    Rectangle& panel = Rectangle::GetOrAdd(*_canvas);
    const Rectangle& screen = Rectangle::GetOrAdd(*Host());
    const glm::vec2 way = screen.ScreenToLocal(event.position) - screen.ScreenToLocal(event.position - event.delta);
    const auto corners = panel.Corners();
    const glm::vec2 low = screen.ScreenToLocal(corners[0]), high = screen.ScreenToLocal(corners[2]);
    // Keeps the panel on the screen.
    panel.SetPosition(panel.Position() + glm::min(glm::max(way, screen.Local().min - low), screen.Local().max - high));
}

// ---- marks

Ref<Rectangle> PanelAtlas::MakeMark(const Ref<Object>& sample, float size)
{
    const Ref<Object> made = Instantiate(sample, _atlasMarkRoot);
    made->SetActive(true);
    const Ref<Rectangle> place = Rectangle::GetOrAdd(*made);
    place->SetSize(glm::vec2(size));
    return place;
}

void PanelAtlas::OnAtlasMarkClear()
{
    _atlasSelectedNPC->Host()->SetParent(_atlasMarkRoot->Parent(), false);
    for (size_t i = _atlasMarkRoot->ChildCount(); i--;)
        Destroy(_atlasMarkRoot->Child(i));
    _atlasEntities.clear();
    _atlasEntitiesGuildLand.clear();
}

void PanelAtlas::OnAtlasMarkRegister(uint8_t type, float x, float y)
{
    const Ref<Rectangle> mark = MakeMark(_atlasMarkPrefab, 8);
    if (!std::isfinite(x) || !std::isfinite(y)) return;
    const bool isNpc = type == uint8_t(EnumAtlasMarkType::Npc);
    mark->Host()->Find("Dot")->Get<Image>()->SetColour(isNpc ? NpcColour : WarpColour);
    PlaceMark(*mark, x, y);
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
        const Ref<Rectangle> mark = MakeMark(_landMark, 12);
        PlaceMark(*mark, float(land.X), float(land.Y));
        _atlasEntitiesGuildLand.push_back({.Type = EnumAtlasMarkType::Land,
                                           .X = float(land.X),
                                           .Y = float(land.Y),
                                           .Id = land.Id,
                                           .RectTransform = mark});
    }
}

void PanelAtlas::OnTargetCreate(uint32_t id, const std::string& name, uint32_t vid)
{
    OnTargetDelete(id); // the server reuses the IDs in each land
    _atlasEntitiesTarget.push_back({.Type = EnumAtlasMarkType::Target,
                                    .Name = name,
                                    .VID = vid,
                                    .Id = id,
                                    .RectTransform = MakeMark(_atlasTarget, 8)});
}

void PanelAtlas::OnTargetUpdate(uint32_t id, glm::vec2 position)
{
    const auto target = std::ranges::find(_atlasEntitiesTarget, id, &AtlasEntity::Id);
    if (target == _atlasEntitiesTarget.end() || !std::isfinite(position.x) || !std::isfinite(position.y)) return;
    target->X = position.x;
    target->Y = position.y;
    const glm::vec2 scene = MapManager::Instance().GlobalToLocalPosition(position);
    if (target->RectTransform) PlaceMark(*target->RectTransform, std::abs(scene.x), scene.y);
}

void PanelAtlas::OnTargetDelete(uint32_t id)
{
    const auto target = std::ranges::find(_atlasEntitiesTarget, id, &AtlasEntity::Id);
    if (target == _atlasEntitiesTarget.end()) return;
    if (target->RectTransform) Destroy(target->RectTransform->Host());
    _atlasEntitiesTarget.erase(target);
}

void PanelAtlas::Pulse(float time)
{
    for (const AtlasEntity& target : _atlasEntitiesTarget)
    {
        if (!target.RectTransform) continue;
        const float scale = target.RectTransform->Host()->LocalScale().y + (_isUp ? time : -time);
        if (scale >= _maxSize)
            _isUp = false;
        else if (scale <= _minSize)
            _isUp = true;
        const float shown = std::clamp(scale, _minSize, _maxSize);
        target.RectTransform->Host()->SetLocalScale({shown, shown, 0});
    }
}
}
