#include "screens/quests/PopupGuildBuilding.h"
#include "core/GameTypes.h"
#include "data/WorldTables.h"
#include "drawing/DebugLines.h"
#include "drawing/Model.h"
#include "drawing/RendererFeatures.h"
#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GameData.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "model/events/GuildEvents.h"
#include "runtime/Fields.h"
#include "session/GameRequests.h"
#include "world/MapManager.h"

namespace GameMain
{
using MetaData::GuildBuilding;

// ---- rows

void BuildingMaterialData::ReadMaterials(std::string_view text)
{
    while (!text.empty())
    {
        const std::string_view entry = text.substr(0, text.find('/'));
        text.remove_prefix(std::min(text.size(), entry.size() + 1));
        const size_t comma = std::min(entry.find(','), entry.size());
        uint32_t itemId = 0, count = 0;
        const bool hasCount = comma < entry.size();
        if (!ReadField(entry.substr(0, comma), itemId) || (hasCount && !ReadField(entry.substr(comma + 1), count)))
        {
            Log::Error("PopupGuildBuilding - {} of building {} is no item with a count", entry, Id);
            count = 0;
        }
        if (const auto* found = std::ranges::find(Materials, itemId); found != std::end(Materials))
            MaterialCount[found - Materials] = count;
    }
}

void BuildingMaterialCellView::SetData(const BuildingMaterialData& building)
{
    const auto coloured = [](bool isAvailable, const auto& amount) {
        return fmt::format("<color={}>{}</color>", isAvailable ? "white" : "red", amount);
    };
    _textName->SetText(TR::LocalizeMob(fmt::format("guild_{}", building.Id)));
    _textGold->SetText(coloured(building.GoldAvailable, ToMoneyStr(building.GoldAmount)));
    for (size_t i = 0; i < std::size(_textMaterials); ++i)
        _textMaterials[i]->SetText("x " + coloured(building.MaterialAvailable[i], building.MaterialCount[i]));
}

// ---- opening and closing

void PopupGuildBuilding::Created()
{
    for (size_t i = 0; i < std::size(_categories); ++i)
        _categories[i]->Changed.Add(*this, [this, i](bool isOn) {
            if (isOn) ListBuildings(i);
        });
    _togglePosition->Changed.Add(*this, [this](bool isOn) { SetMode(isOn); });
    _list->ItemSelected.Add(*this, [this](int index) { SelectBuilding(index); });
    SetClickActions(*_buttonOk, *this, {[this] { OnOk(); }});
    SetClickActions(*_buttonCancel, *this, {[this] { Close(); }});
}

void PopupGuildBuilding::Activated()
{
    _questionDialog->Close();
    _categories[0]->SetQuiet(true);
    _togglePosition->SetQuiet(true);
    SetMode(true);
    RendererFeatures::SetActive("DebugLinesFeature", true);
    SetBounds();
    ListBuildings(0);
}

void PopupGuildBuilding::Deactivated()
{
    Destroy(_selectedObject);
    RendererFeatures::SetActive("DebugLinesFeature", false);
    GuildEvents::Instance().OnGuildBuildingClose();
}

void PopupGuildBuilding::SetMode(bool isMoving) const
{
    RTSCameraTargetController& camera = *_cameraTargetController;
    camera.AllowDragMove = isMoving;
    camera.AllowRotate = !isMoving;
    camera.AllowZoom = true;
    camera.AllowTiltRotate = camera.AllowKeysMove = camera.AllowScreenSideMove = false;
}

void PopupGuildBuilding::SetBounds()
{
    const Ref<IGameEntity> character = GamePlayer::Instance().GetMainActor();
    if (!character) return;
    const glm::vec3 position = character->GetPixelPosition();
    const GuildLand* land =
        GameGuild::Instance().GetGuildArea(Truncate<int32_t>(position.x), Truncate<int32_t>(position.z));
    if (!land) return;
    RTSCameraTargetController& camera = *_cameraTargetController;
    // The map's x axis points in the opposite direction to the scene's.
    camera.BoundaryMinX = float(-(land->X + land->Width));
    camera.BoundaryMaxX = float(-land->X);
    camera.BoundaryMinZ = float(land->Y);
    camera.BoundaryMaxZ = float(land->Y + land->Height);
    OutlineLand();
}

// Each side consists of several pieces, which follow the ground.
void PopupGuildBuilding::OutlineLand()
{
    constexpr int PiecesPerSide = 10;
    constexpr float HeightAboveGround = 0.3f;
    const RTSCameraTargetController& camera = *_cameraTargetController;
    const glm::vec2 corners[] = {{camera.BoundaryMinX, camera.BoundaryMinZ},
                                 {camera.BoundaryMaxX, camera.BoundaryMinZ},
                                 {camera.BoundaryMaxX, camera.BoundaryMaxZ},
                                 {camera.BoundaryMinX, camera.BoundaryMaxZ}};
    _border.clear();
    for (int i = 0; i <= PiecesPerSide * int(std::size(corners)); ++i)
    {
        const size_t side = size_t(i / PiecesPerSide) % std::size(corners);
        const glm::vec2 start = corners[side], end = corners[(side + 1) % std::size(corners)];
        const glm::vec2 point = glm::mix(start, end, float(i % PiecesPerSide) / PiecesPerSide);
        const float height = MapManager::Instance().GetHeight(point.x, point.y) + HeightAboveGround;
        _border.push_back({point.x, height, point.y});
    }
}

// ---- the buildings of a category

void PopupGuildBuilding::ListBuildings(size_t category)
{
    static constexpr std::string_view Types[] = {"HEADQUARTER", "FACILITY", "OBJECT"};
    const GamePlayer& player = GamePlayer::Instance();
    std::vector<BuildingMaterialData> rows;
    for (const GuildBuilding& building : GuildBuilding::All())
    {
        if (!building.IsEnable || building.Type != Types[category]) continue;
        BuildingMaterialData& row = rows.emplace_back();
        row.Id = building.Id;
        row.ReadMaterials(building.Material);
        for (size_t i = 0; i < std::size(row.Materials); ++i)
            row.MaterialAvailable[i] = player.GetInventoryItemCount(row.Materials[i]) >= row.MaterialCount[i];
        row.GoldAmount = building.Price;
        row.GoldAvailable = player.GetGoldAmount() >= building.Price;
    }
    _list->SetDataSource(std::make_shared<ObservableList<BuildingMaterialData>>(std::move(rows)));
    constexpr float HeaderHeight = 76, RowHeight = 66, BottomMargin = 4;
    constexpr size_t MaxVisibleRows = 5;
    constexpr int VerticalAxis = 1;
    const size_t visibleRows = std::clamp<size_t>(_list->DataSource()->Count(), 1, MaxVisibleRows);
    _panel->SetSize(VerticalAxis, HeaderHeight + RowHeight * float(visibleRows) + BottomMargin);
    _list->Select(0);
    if (_list->SelectedIndex() < 0) Destroy(_selectedObject);
}

void PopupGuildBuilding::SelectBuilding(int index)
{
    Destroy(_selectedObject);
    const int32_t id = (*_list->DataSource())[size_t(index)].Id;
    const GuildBuilding* building = GuildBuilding::GetEntityByKeyKey_Id(id);
    // "BUILDIN" belongs to the land and can't be built, so ListBuildings() doesn't offer it either.
    if (building && building->Type != "BUILDIN") ShowModel(id);
}

// Puts the model into the middle of the land.
void PopupGuildBuilding::ShowModel(int32_t buildingId)
{
    const Asset<RaceData> race = GameData::Instance().raceManager.Get(uint32_t(buildingId));
    if (!race) return Log::Error("Race not found: {}", buildingId);
    const RTSCameraTargetController& camera = *_cameraTargetController;
    const float x = (camera.BoundaryMinX + camera.BoundaryMaxX) / 2,
                z = (camera.BoundaryMinZ + camera.BoundaryMaxZ) / 2;
    _selectedObject = Object::Create("Preview");
    _selectedObject->SetPosition({x, MapManager::Instance().GetHeight(x, z), z});
    _selectedObject->Add<ModelView>()->Show(Assets::LoadNow<Model>(race->BaseModelFileName));
    _cameraTargetController->CameraTarget = _virtualCamera->Follow = _selectedObject;
}

// ---- building

void PopupGuildBuilding::OnOk()
{
    const BuildingMaterialData* building = _list->SelectedItem();
    if (!building) return;
    if (!building->GoldAvailable) return ShowError("GUILD_NOT_ENOUGH_MONEY");
    if (!std::ranges::all_of(building->MaterialAvailable, std::identity()))
        return ShowError("GUILD_NOT_ENOUGH_MATERIAL");
    if (!_selectedObject) return;
    RequestBuilding(building->Id);
    Close();
}

void PopupGuildBuilding::RequestBuilding(int32_t buildingId) const
{
    const glm::vec3 position = _selectedObject->Position();
    const float yaw = std::fmod(std::fmod(_selectedObject->Angles().y, 360.0f) + 360.0f, 360.0f); // 0 to 360 degrees
    const int32_t wholeYaw = (Truncate<int32_t>(yaw - 180) + 180) % 360; // the server expects it rounded towards 180
    constexpr int32_t ServerUnits = 100;                                 // per unit of the scene
    // "c" constructs a building. The zeros are its angles about the other axes, which are unused.
    GameRequests::SendCommand(fmt::format("/build c {} {} {} 0 0 {}", buildingId,
                                          std::abs(Truncate<int32_t>(position.x)) * ServerUnits,
                                          Truncate<int32_t>(position.z) * ServerUnits, wholeYaw));
}

void PopupGuildBuilding::ShowError(const char* textKey) const
{
    _questionDialog->SetQuestionDialog(TR::LocalizeInterface("INFO"), TR::LocalizeGame(textKey),
                                       TR::LocalizeInterface("OK"), "");
    _questionDialog->SetButtonEvent([dialog = _questionDialog] { dialog->Close(); }, nullptr);
    _questionDialog->Host()->SetActive(true);
}

// ---- each frame

void PopupGuildBuilding::Update(float)
{
    const std::vector<GestureFinger> fingers = Gestures::Fingers();
    // Hides the controls while the land is touched.
    _canvasBuilding->SetEnabled(fingers.empty() || std::ranges::any_of(fingers, &GestureFinger::isOver));
    constexpr float Thickness = 2.5f;
    for (size_t i = 1; i < _border.size(); ++i)
        DebugLines::Line(_border[i - 1], _border[i], {255, 0, 0}, Thickness);
}
}
