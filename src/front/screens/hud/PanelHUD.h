#pragma once
#include "screens/hud/NamePlate.h"
#include "ui/ObjectPool.h"
#include <map>

namespace GameMain
{
class IGameEntity;

// The name plates of all characters, shops and buildings. Moves the visible ones each frame, after the cameras.
class PanelHUD final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelHUD";
    static constexpr int Order = 1100; // of LateUpdate: after the cameras, which have 1000

    size_t Count() const { return _list.size(); } // plates in use
    // Units from the player beyond which plates are hidden. As the members below hold 70% of the view ranges in the
    // settings, this is 35% of them, and 28% for shops.
    float GetCullingDistance() const { return _cullingDistance * 0.5f; }
    float GetCullingDistanceShop() const { return _cullingDistanceShop / 2.5f; }

    void Created() override;
    void LateUpdate(float) override;
    void Destroyed() override { LabelPlacement::ButtonAreas.clear(); }

private:
    using Plates = std::map<int32_t, Ref<NamePlate>>; // by the ID of their owner's actor
    struct View;
    static constexpr size_t InitialPlates = 256, MaxPooledPlates = 2048;

    void ListenToSettings();
    void OnSettingViewRange(int32_t range);
    void OnSettingViewRangeShop(int32_t range);
    void OnCullChange();
    Ref<EntityHUD> CreateActorHUD(const Ref<IGameEntity>& entity);
    void DeleteEntityHUD(int32_t key);
    void DeleteAllEntityHUD();
    void Release(const Ref<NamePlate>& plate);
    Ref<NamePlate> CreatePlate();
    void FillPool();
    void UpdatePlate(NamePlate& plate, const View& view) const;
    void SortPlatesByDistance();
    void UpdateButtonAreas();
    bool ShouldShow(const IActor& actor, const IGameEntity& entity, float distance) const;

    Plates _dicEntityHUD, _dicShopHUD;
    std::vector<Ref<NamePlate>> _list; // the plates of both maps
    double _nextButtonUpdate = 0;      // game time in seconds
    struct SortedPlate
    {
        NamePlate* plate;
        size_t index; // among this object's children
    };
    std::vector<SortedPlate> _shown; // used by SortPlatesByDistance only; kept to save allocations
    float _cullingDistance = 0, _cullingDistanceShop = 0, _nameplateSize = 1;
    bool _showCharacterName = true, _showMonsterName = true, _showNpcName = true, _showShopName = true;
    ObjectPool<Ref<NamePlate>> _pool{{.create = [this] { return CreatePlate(); },
                                      .take =
                                          [](Ref<NamePlate>& plate) {
                                              plate->Hide();
                                              plate->ResetAll();
                                          },
                                      .giveBack =
                                          [](Ref<NamePlate>& plate) {
                                              plate->Host()->Name = "pooled hud";
                                              plate->Hide();
                                          },
                                      .destroy =
                                          [](Ref<NamePlate>& plate) {
                                              if (plate) Destroy(plate->Host());
                                          }},
                                     InitialPlates,
                                     MaxPooledPlates};
};
}
