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
std::string NameOf(int level, Colour tint, const std::string& name)
{
    return Tinted(Color_Level, fmt::format("Lv {}", level)) + " " + Tinted(tint, name);
}

// The models that name plates need, for pages without a running game.
struct Models
{
    Singletons<GameSetting, Timer, GameEventToUI, GameEventToInGame, GamePlayer, GameGuild, GameNetworkStream> all;
    FakeCharacters world;
    FakeCrowd people;

    FakeEntity& Add(EnumActorType type, const std::string& name, glm::vec3 place, const std::string& guild = "",
                    float height = 1.8f)
    {
        FakeEntity& one = people.Add(type, name, place, height);
        world.Add(one);
        const Ref<EntityHUD> plate = TargetEvents::Instance().CreateEntityHUD(one);
        if (plate && type != TYPE_SHOP)
        {
            plate->SetVisibleName(name);
            plate->SetGuildName(guild);
        }
        return one;
    }
};

// Visible bodies below the names.
struct Bodies
{
    Ref<InstancedMesh> drawn;
    std::vector<RenderQueue::Instance> places;

    void Show(const FakeCrowd& people)
    {
        if (!drawn)
        {
            LowPoly body;
            body.Tube({0, 0, 0}, {0, 1.4f, 0}, 0.26f, 0.2f, Colour::Hex(0x3B4A63));
            body.Ball({0, 1.6f, 0}, glm::vec3(0.17f), Colour::Hex(0xC9A083));
            drawn = Object::Create("Bodies", people.Parent)->Add<InstancedMesh>();
            drawn->Mesh = body.Take("Body");
            drawn->Material = std::make_shared<Material>(Material{.name = "Body"});
        }
        places.clear();
        for (const auto& one : people.All)
        {
            const glm::vec3 at = one->AnswerGetPixelPosition;
            const float size = one->AnswerIsEnemy ? 0.5f : 1;
            places.push_back({{{size, 0, 0, at.x}, {0, size, 0, at.y}, {0, 0, size, at.z}}});
        }
        drawn->Instances = {places};
    }
};

// 2,000 walking characters, with one of every kind in front.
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
            const glm::vec3 place(std::fmod(float(i) * 7.31f, 90.0f) - 45, 0, 14 + std::fmod(float(i) * 3.77f, 80.0f));
            if (i % 3)
                _models.Add(TYPE_PC, NameOf(i % 99, i % 5 ? CHR_NAME_PC : CHR_NAME_PARTY, names[i % 8]), place,
                            i % 4 ? "" : "Lanternguard");
            else
                _models.Add(TYPE_ENEMY, NameOf(i % 99, CHR_NAME_MOB, "*Grey Wolf"), place, "", 1);
        }
        AddKinds();
        _bodies.Show(_models.people);
    }
    void Update(float) override
    {
        for (size_t i = 0; i < Walkers; ++i)
        {
            FakeEntity& one = *_models.people.All[i];
            const float turn = float(Clock::Time()) * 0.4f + float(i);
            FakeCrowd::MoveTo(one, one.AnswerGetPixelPosition +
                                       glm::vec3(std::cos(turn), 0, std::sin(turn)) * Clock::Delta());
        }
        _bodies.Show(_models.people);
    }

private:
    void AddKinds()
    {
        FakeEntity& hero = _models.Add(TYPE_PC, NameOf(12, CHR_NAME_PC, "Ilveth"), {0, 0, 0}, "Lanternguard");
        hero.AnswerIsMain = true;
        _models.world.Main = hero;
        const auto say = [](FakeEntity& who, const char* words) {
            const Ref<EntityHUD> plate = TargetEvents::Instance().CreateEntityHUD(who); // returns the existing plate
            plate->SetMessageBubbleText(words);
            plate->SetMessageBubbleActive(true);
        };
        say(_models.Add(TYPE_PC, NameOf(12, CHR_NAME_PARTY, "Odrin"), {-2.6f, 0, 0.6f}, "Lanternguard"),
            "Leave the black one to me. And mind the wolf behind the tree!");
        _models.Add(TYPE_NPC, Tinted(CHR_NAME_NPC, "Maren the Trader"), {2.3f, 0, 0.8f});
        _models.Add(TYPE_ENEMY, NameOf(4, CHR_NAME_MOB, "*Grey Wolf"), {-1.3f, 0, 1.6f}, "", 1);
        const char* shops[] = {"Brakka@Brakka's Furs", "Odrin@Forge sale!",   "Quickthorn@Fresh carp",
                               "Maroun@Old maps",      "Hask@Raven feathers", "Sennet@Wedding rings"};
        for (uint32_t i = 0; i < 6; ++i)
        {
            FakeEntity& shop = _models.people.Add(
                TYPE_SHOP, shops[i],
                glm::vec3(std::sin(float(i) * 0.5f - 1.25f), 0, std::cos(float(i) * 0.5f - 1.25f)) * 4.4f, 2.3f);
            shop.AnswerGetRace = 30000 + i;
            TargetEvents::Instance().CreateEntityHUD(shop);
        }
    }
    Models _models;
    Ref<Object> _world;
    Bodies _bodies;
    static constexpr int Walkers = 1990; // come first
};

// The same two with a text tail each, one of them talking.
class TailPage final : public Component
{
public:
    void Created() override
    {
        const Ref<Object> world = _models.people.Parent = OpenTestFloor(Host());
        world->Find("Eye")->SetPosition({0, 2, -7});
        if (!TextTailManager::Instantiated()) Host()->Add<TextTailManager>();
        _models.world.Main = Add("Ilveth", {-1.6f, 0, 0}, "");
        Add("Odrin", {1.6f, 0, 0}, "The alpha is back at the pass!");
        _bodies.Show(_models.people);
    }

private:
    FakeEntity& Add(const char* name, glm::vec3 place, const char* words)
    {
        FakeEntity& one = _models.people.Add(TYPE_PC, name, place);
        _models.world.Add(one);
        one.AnswerCanPickInstance = true;
        one.Actor->GetTransform().SetPosition(place);
        const Ref<TextTail> tail = OpenScreen<TextTail>(Host());
        tail->VID = one.VID;
        tail->Owner = one.Actor;
        TextTailManager& tails = TextTailManager::Instance();
        tails.Register(tail);
        tails.SetCharacterText(one.VID, name);
        tails.UpdateEntityTextTail(one.VID);
        tail->SetColor(CHR_NAME_PC);
        if (*words) tails.RegisterChatTail(one.VID, words);
        return one;
    }
    Models _models;
    Bodies _bodies;
};

// A dot of each colour around the player.
class MapPage final : public Component
{
public:
    void Created() override
    {
        _models.people.Parent = Object::Create("People", Host());
        FakeEntity& hero = _models.people.Add(TYPE_PC, "Ilveth", {-460, 0, 520});
        hero.AnswerIsMain = true;
        hero.AnswerGetAdvancingRotation = 30;
        _models.world.Main = hero;
        OpenScreen<PanelMiniMap>(Host());
        SceneEvents::Instance().OnMapEnter();
        const std::pair<glm::vec2, Colour> dots[] = {
            {{-6, 4}, CHR_NAME_MOB},    {{-9, 6}, CHR_NAME_MOB},   {{3, 7}, CHR_NAME_MOB}, {{6, -1}, CHR_NAME_NPC},
            {{-2, -3}, CHR_NAME_PARTY}, {{4, -2}, CHR_NAME_PARTY}, {{9, -5}, CHR_NAME_PC}, {{-8, -6}, CHR_NAME_PK}};
        for (const auto& [at, tint] : dots)
        {
            FakeEntity& one =
                _models.people.Add(TYPE_PC, "Somebody", hero.AnswerGetPixelPosition + glm::vec3(-at.x, 0, -at.y));
            one.AnswerGetNameColor = tint;
            TargetEvents::Instance().OnEntityCreate(Ref<IGameEntity>(one));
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
    page->Add<MapPage>();
}
