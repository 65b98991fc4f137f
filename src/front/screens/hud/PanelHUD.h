#pragma once
#include "screens/hud/NamePlate.h"
#include "ui/ObjectPool.h"
#include <map>

namespace GameMain
{
class IGameEntity;

// The name plates of everybody in the world. Places those that are visible each frame, after the cameras have moved.
class PanelHUD final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelHUD";
    static constexpr int Order = 1100;

    size_t Count() const { return _list.size(); } // plates in use
    float GetCullingDistance() const { return _cullingDistance * 0.5f; }
    float GetCullingDistanceShop() const { return _cullingDistanceShop / 2.5f; }

    void Created() override;
    void LateUpdate(float) override;
    void Destroyed() override { LabelPlacement::ButtonAreas.clear(); }

private:
    using Plates = std::map<int32_t, Ref<NamePlate>>; // by the id of their owner's actor
    struct Sight;

    void ListenToSettings();
    void OnSettingViewRange(int32_t range);
    void OnSettingViewRangeShop(int32_t range);
    void OnCullChange();
    Ref<EntityHUD> CreateActorHUD(const Ref<IGameEntity>& entity);
    void DeleteEntityHUD(int32_t key);
    void DeleteAllEntityHUD();
    void Release(const Ref<NamePlate>& plate);
    Ref<NamePlate> MakePlate();
    void Place(NamePlate& plate, const Sight& sight) const;
    void PutNearOnesOnTop();
    void KeepTextsOffButtons();
    bool IsShown(const IActor& actor, const IGameEntity& entity, float distance) const;

    Plates _dicEntityHUD, _dicShopHUD;
    std::vector<Ref<NamePlate>> _list; // the plates of both maps
    double _nextLook = 0;              // seconds; when the buttons are collected again
    struct Child
    {
        NamePlate* plate;
        size_t index;
    };
    std::vector<Child> _shown; // in drawing order
    float _cullingDistance = 0, _cullingDistanceShop = 0, _nameplateSize = 1;
    bool _showCharacterName = true, _showMonsterName = true, _showNpcName = true, _showShopName = true;
    ObjectPool<Ref<NamePlate>> _pool{{.create = [this] { return MakePlate(); },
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
                                     256,
                                     2048};
};
}
