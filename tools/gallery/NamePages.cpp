#include "Pages.h"
#include "app/GameSetting.h"
#include "assets/Template.h"
#include "drawing/InstancedMesh.h"
#include "drawing/LowPoly.h"
#include "entities/CommonColours.h"
#include "entities/TextTailManager.h"
#include "inspector/PlayedSession.h"
#include "model/events/SceneEvents.h"
#include "model/events/TargetEvents.h"
#include "screens/hud/PanelHUD.h"
#include "screens/hud/PanelMiniMap.h"
#include "testing/FakeCrowd.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
std::string Tinted(Colour tint, const std::string& text)
{
    return fmt::format("<color=#{:02X}{:02X}{:02X}>{}</color>", tint.r, tint.g, tint.b, text);
}
std::string NameWithLevel(int level, Colour tint, const std::string& name)
{
    return Tinted(Color_Level, fmt::format("Lv {}", level)) + " " + Tinted(tint, name);
}

// The models that name plates need, for pages without a running game, and the characters.
struct Models
{
    Singletons<GameSetting, Timer, GameEventToUI, GameEventToInGame, GamePlayer, GameGuild, GameNetworkStream>
        singletons;
    FakeCharacters world;
    FakeCrowd people;

    FakeEntity& AddWithPlate(EnumActorType type, const std::string& name, glm::vec3 position,
                             const std::string& guild = "", float height = 1.8f)
    {
        FakeEntity& entity = people.Add(type, name, position, height);
        world.Add(entity);
        const Ref<EntityHUD> plate = TargetEvents::Instance().CreateEntityHUD(entity);
        if (plate && type != TYPE_SHOP)
        {
            plate->SetVisibleName(name);
            plate->SetGuildName(guild);
        }
        return entity;
    }
};

// Draws a simple body for each character.
struct Bodies
{
    Ref<InstancedMesh> mesh;
    std::vector<RenderQueue::Instance> instances;

    void Show(const FakeCrowd& people)
    {
        if (!mesh)
        {
            LowPoly body;
            body.Tube({0, 0, 0}, {0, 1.4f, 0}, 0.26f, 0.2f, Colour::Hex(0x3B4A63));
            body.Ball({0, 1.6f, 0}, glm::vec3(0.17f), Colour::Hex(0xC9A083));
            mesh = Object::Create("Bodies", people.Parent)->Add<InstancedMesh>();
            mesh->Mesh = body.Take("Body");
            mesh->Material = std::make_shared<Material>(Material{.name = "Body"});
        }
        instances.clear();
        for (const auto& entity : people.All)
        {
            const glm::vec3 position = entity->AnswerGetPixelPosition;
            const float size = entity->AnswerIsEnemy ? 0.5f : 1;
            instances.push_back({{{size, 0, 0, position.x}, {0, size, 0, position.y}, {0, 0, size, position.z}}});
        }
        mesh->Instances = {instances};
    }
};

// Name plates of 2,000 walking characters, with one character of every kind in front. As in the game, "*" marks
// monsters that attack on their own, and "@" separates the owner and the name of a shop.
class PlatePage final : public Component
{
public:
    void Created() override
    {
        _models.people.Parent = _world = OpenTestFloor(Host());
        _world->Find("Eye")->SetPosition({0, 4.2f, -8.5f});
        _world->Find("Eye")->SetAngles({13, 0, 0});
        OpenScreen<PanelHUD>(Host());
        const char* names[] = {"Odrin", "Maroun", "Quickthorn", "Sennet", "Tolvar", "Brakka", "Wren", "Hask"};
        for (int i = 0; i < Walkers; ++i)
        {
            const glm::vec3 position(std::fmod(float(i) * 7.31f, 90.0f) - 45, 0,
                                     14 + std::fmod(float(i) * 3.77f, 80.0f)); // looks random
            if (i % 3)
                _models.AddWithPlate(TYPE_PC, NameWithLevel(i % 99, i % 5 ? CHR_NAME_PC : CHR_NAME_PARTY, names[i % 8]),
                                     position, i % 4 ? "" : "Lanternguard");
            else
                _models.AddWithPlate(TYPE_ENEMY, NameWithLevel(i % 99, CHR_NAME_MOB, "*Grey Wolf"), position, "", 1);
        }
        AddEveryKind();
        _bodies.Show(_models.people);
    }
    void Update(float) override
    {
        for (size_t i = 0; i < Walkers; ++i)
        {
            FakeEntity& walker = *_models.people.All[i];
            const float angle = float(Clock::Time()) * 0.4f + float(i); // walks in a circle
            const glm::vec3 step = glm::vec3(std::cos(angle), 0, std::sin(angle)) * Clock::Delta();
            FakeCrowd::MoveTo(walker, walker.AnswerGetPixelPosition + step);
        }
        _bodies.Show(_models.people);
    }

private:
    void AddEveryKind()
    {
        FakeEntity& player =
            _models.AddWithPlate(TYPE_PC, NameWithLevel(12, CHR_NAME_PC, "Ilveth"), {0, 0, 0}, "Lanternguard");
        player.AnswerIsMain = true;
        _models.world.Main = player;
        const auto say = [](FakeEntity& speaker, const char* text) {
            const Ref<EntityHUD> plate = TargetEvents::Instance().CreateEntityHUD(speaker); // the existing plate
            plate->SetMessageBubbleText(text);
            plate->SetMessageBubbleActive(true);
        };
        say(_models.AddWithPlate(TYPE_PC, NameWithLevel(12, CHR_NAME_PARTY, "Odrin"), {-2.6f, 0, 0.6f}, "Lanternguard"),
            "Leave the black one to me. And mind the wolf behind the tree!");
        _models.AddWithPlate(TYPE_NPC, Tinted(CHR_NAME_NPC, "Maren the Trader"), {2.3f, 0, 0.8f});
        _models.AddWithPlate(TYPE_ENEMY, NameWithLevel(4, CHR_NAME_MOB, "*Grey Wolf"), {-1.3f, 0, 1.6f}, "", 1);
        const char* shops[] = {"Brakka@Brakka's Furs", "Odrin@Forge sale!",   "Quickthorn@Fresh carp",
                               "Maroun@Old maps",      "Hask@Raven feathers", "Sennet@Wedding rings"};
        for (uint32_t i = 0; i < std::size(shops); ++i)
        {
            const float angle = float(i) * 0.5f - 1.25f; // in a half circle behind the player
            const glm::vec3 position = glm::vec3(std::sin(angle), 0, std::cos(angle)) * 4.4f;
            FakeEntity& shop = _models.people.Add(TYPE_SHOP, shops[i], position, 2.3f);
            shop.AnswerGetRace = 30000 + i; // each has its own sign: ShopSigns in NamePlate.cpp
            TargetEvents::Instance().CreateEntityHUD(shop);
        }
    }
    Models _models;
    Ref<Object> _world;
    Bodies _bodies;
    static constexpr int Walkers = 1990; // the first entities; those in front follow
};

// Two characters with a text tail each. One of them also says something.
class TailPage final : public Component
{
public:
    void Created() override
    {
        const Ref<Object> world = _models.people.Parent = OpenTestFloor(Host());
        world->Find("Eye")->SetPosition({0, 2, -7});
        if (!TextTailManager::Instantiated()) Host()->Add<TextTailManager>();
        _models.world.Main = AddWithTail("Ilveth", {-1.6f, 0, 0}, "");
        AddWithTail("Odrin", {1.6f, 0, 0}, "The alpha is back at the pass!");
        _bodies.Show(_models.people);
    }

private:
    FakeEntity& AddWithTail(const char* name, glm::vec3 position, const std::string& message)
    {
        FakeEntity& entity = _models.people.Add(TYPE_PC, name, position);
        _models.world.Add(entity);
        entity.AnswerCanPickInstance = true;
        entity.Actor->GetTransform().SetPosition(position);
        const Ref<TextTail> tail = OpenScreen<TextTail>(Host());
        tail->VID = entity.VID;
        tail->Owner = entity.Actor;
        TextTailManager& tails = TextTailManager::Instance();
        tails.Register(tail);
        tails.SetCharacterText(entity.VID, name);
        tails.UpdateEntityTextTail(entity.VID);
        tail->SetColor(CHR_NAME_PC);
        if (!message.empty()) tails.RegisterChatTail(entity.VID, message);
        return entity;
    }
    Models _models;
    Bodies _bodies;
};

// The minimap with dots of all colours around the player.
class MiniMapPage final : public Component
{
public:
    void Created() override
    {
        _models.people.Parent = Object::Create("People", Host());
        FakeEntity& player = _models.people.Add(TYPE_PC, "Ilveth", {-460, 0, 520});
        player.AnswerIsMain = true;
        player.AnswerGetAdvancingRotation = 30;
        _models.world.Main = player;
        OpenScreen<PanelMiniMap>(Host());
        SceneEvents::Instance().OnMapEnter();
        const std::pair<glm::vec2, Colour> dots[] = {
            {{-6, 4}, CHR_NAME_MOB},    {{-9, 6}, CHR_NAME_MOB},   {{3, 7}, CHR_NAME_MOB}, {{6, -1}, CHR_NAME_NPC},
            {{-2, -3}, CHR_NAME_PARTY}, {{4, -2}, CHR_NAME_PARTY}, {{9, -5}, CHR_NAME_PC}, {{-8, -6}, CHR_NAME_PK}};
        for (const auto& [offset, tint] : dots) // offset: to the east and north
        {
            const glm::vec3 position = player.AnswerGetPixelPosition + glm::vec3(-offset.x, 0, -offset.y);
            FakeEntity& entity = _models.people.Add(TYPE_PC, "Somebody", position);
            entity.AnswerGetNameColor = tint;
            TargetEvents::Instance().OnEntityCreate(Ref<IGameEntity>(entity));
        }
    }

private:
    Models _models;
    FakeMap _map;
};
}

void BuildPlates(Ref<Object> page) { page->Add<PlatePage>(); }
void BuildTextTails(Ref<Object> page) { page->Add<TailPage>(); }
void BuildMiniMap(Ref<Object> page)
{
    OpenGameData();
    page->Add<MiniMapPage>();
}
