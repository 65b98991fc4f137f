#include "Pages.h"
#include "core/Angles.h"
#include "core/Async.h"
#include "core/GameTypes.h"
#include "core/MathExtensions.h"
#include "core/UIExtensions.h"
#include "data/DataCallbacks.h"
#include "data/ItemData.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "drawing/Theme.h"
#include "locale/TR.h"
#include "runtime/Frame.h"
#include "runtime/Instantiate.h"
#include "ui/Canvas.h"
#include "ui/Dropdown.h"
#include "ui/Panel.h"
#include "ui/ProgressBar.h"

using namespace GameMain;
using namespace GameMain::MetaData;

namespace
{
uint32_t race = 0; // of the player for whom items and skills are shown
constexpr int32_t Level = 7;
constexpr const char* RaceNames[] = {"Warrior, man",  "Assassin, woman", "Sura, man",
                                     "Shaman, woman", "Warrior, woman",  "Assassin, man",
                                     "Sura, woman",   "Shaman, man",     "Wolfman"};
float skillEffect = 0; // value in the latest description of a skill

void UseSamplePlayer()
{
    OpenGameData();
    Callbacks.GetRace = [] { return race; };
    Callbacks.GetStatus = [](EnumPointTypes point) { return point == POINT_LEVEL ? Level : 40; }; // 40: any
    Callbacks.LocalizeSkill = [](const std::string& key, float min, float max) {
        skillEffect = std::max(min, max);
        return TR::LocalizeSkill(key, min, max);
    };
}

// ---- drawing

struct Drawing final : Graphic
{
    std::function<void(Painter&, Rect)> paint;
    void Draw(Painter& painter) override { paint(painter, Area()); }
};
void DrawOn(Ref<Object> object, std::function<void(Painter&, Rect)> paint)
{
    object->Add<Drawing>()->paint = std::move(paint);
}

void DrawDot(Painter& painter, glm::vec2 position, float radius, Colour colour)
{
    painter.Box({position - radius, position + radius}, colour);
}

// Draws the values as steps from left to right. The largest one reaches the top of the area.
void DrawGraph(Painter& painter, Rect area, std::span<const float> values, Colour colour)
{
    const float max = std::max(*std::ranges::max_element(values), 0.001f);
    const float stepWidth = area.Size().x / float(values.size());
    float lastY = -1; // below 0 = none
    for (size_t i = 0; i < values.size(); ++i)
    {
        const float x = area.min.x + float(i) * stepWidth, y = area.min.y + values[i] / max * area.Size().y;
        if (lastY >= 0) painter.Box({{x - 1, std::min(lastY, y) - 1}, {x + 1, std::max(lastY, y) + 1}}, colour);
        painter.Box({{x - 1, y - 1}, {x + stepWidth + 1, y + 1}}, colour);
        lastY = y;
    }
}

void DrawBorder(Painter& painter, Rect area, Colour colour, bool isDashed)
{
    const float dashLength = isDashed ? 4 : 1e6f;
    for (int axis = 0; axis < 2; ++axis)
        for (const glm::vec2 corner : {area.min, area.max})
            for (float start = area.min[axis]; start < area.max[axis]; start += 2 * dashLength)
            {
                Rect dash{corner, corner};
                dash.min[axis] = start;
                dash.max[axis] = std::min(start + dashLength, area.max[axis]);
                painter.Box({dash.min - 0.75f, dash.max + 0.75f}, colour);
            }
}

Ref<Object> Copy(Ref<Object> original, Ref<Object> parent, std::string_view rectangle)
{
    const auto copy = Instantiate(original, parent);
    Rectangle::Of(*copy)->Read(rectangle);
    copy->SetActive(true);
    return copy;
}

// ---- the board

// A window of 100 x 50 units that sticks out of the screen, before and after CorrectPositionResolution().
struct WindowExample
{
    glm::vec2 position;
    float scale = 1, margin = 0;
    const char* description = "";
    Rect before{}, after{};

    void Correct()
    {
        const auto object = Object::Create("Example");
        Rectangle& window = Rectangle::GetOrAdd(*object);
        window.SetSize({100, 50});
        window.SetScale(scale);
        window.SetWorldPosition(position);
        const auto area = [&] { return Rect{window.Corners()[0], window.Corners()[2]}; };
        before = area();
        CorrectPositionResolution(window, {margin, margin, margin, margin});
        after = area();
        DestroyNow(object);
    }
};

AsyncRoutine RepeatForever(AsyncInstruction (*makeInstruction)())
{
    for (;;)
        co_yield makeInstruction();
}

// Five panels, each with results from one part of the foundation.
class FoundationBoard final : public Component
{
public:
    void Created() override
    {
        UseSamplePlayer();
        _board = Host()->Find("Board");
        Ref<Dropdown> races;
        Bind(_board, "Items/Race", races);
        races->SetOptions({std::begin(RaceNames), std::end(RaceNames)});
        races->Changed.Add(*this, [this](int selected) {
            race = uint32_t(selected);
            ShowItems();
            ShowSkills();
        });
        SetText("Items/Level", fmt::format("level {}", Level));
        ShowItems();
        ShowSkills();
        ShowRectangles();
        ShowAngles();
        ShowFrame();
    }

    void Update(float dt) override
    {
        _time = std::fmod(_time + dt, 3.0f);
        const float angle = ClampDegree(GetInterpolatedRotation(350, 10, std::min(_time / MotionSeconds, 1.0f)));
        Rectangle::Of(*_board->Find("Angles/Dial/Hand"))->SetRotation(-angle);
        SetText("Angles/Degrees", fmt::format("350° to 10°, now {:.0f}°", angle));
        SetText("Angles/Way", fmt::format("a push of 10, now {:.1f}", _push[PushStep()]));

        const FrameTimes& times = Frame::Spent();
        ShowTime("Frame/Queue", "queue", times.queue);
        ShowTime("Frame/Game", "game", times.game);
        ShowTime("Frame/Tasks", "tasks", times.tasks);
        SetText("Frame/Counters", Async::Counters());
    }

    void Destroyed() override
    {
        for (const RoutineHandle& routine : _routines)
            Async::StopRoutine(routine);
    }

private:
    static constexpr float MotionSeconds = 2; // length of the rotation and of the push, which start every 3 seconds

    void SetText(std::string_view path, std::string_view text) { _board->Find(path)->Get<Label>()->SetText(text); }

    void ShowItems()
    {
        // Four items a row: three cells high in the first row, two in the second, one in the third.
        static constexpr int32_t itemIds[] = {3010,  2010,  11200, 11209, 8100,  40101,
                                              21010, 50091, 27001, 28030, 52001, 27995};
        static constexpr float rowTops[] = {56, 202, 302};
        for (const auto& card : _items)
            Destroy(card);
        _items.clear();
        for (size_t i = 0; i < std::size(itemIds); ++i)
            if (const ItemData* item = ItemData::GetEntityByKeyKey_Id(itemIds[i]))
                _items.push_back(
                    ShowItem(*item, fmt::format("top left {} {} 154x92", 16 + i % 4 * 157, rowTops[i / 4])));
    }

    Ref<Object> ShowItem(const ItemData& item, std::string_view rectangle)
    {
        const auto card = Copy(_board->Find("Item"), _board->Find("Items"), rectangle);
        const bool canEquip = item.CanEquip();
        const auto slot = card->Find("Slot");
        Rectangle::Of(*slot)->Read(fmt::format("top left 0 0 46x{}", 46 * item.Size));
        if (!canEquip) slot->Get<Panel>()->State = "unwearable";
        slot->Find("Sign")->SetActive(!canEquip);
        SetImage(*slot->Find("Icon")->Get<Image>(), item.GetItemIcon());

        std::string limit = canEquip ? "any level" : "wrong race";
        for (int i = 0; i < ITEM_LIMIT_MAX_NUM; ++i)
            if (const ItemLimit itemLimit = item.GetLimit(i); itemLimit.Type == LIMIT_LEVEL)
                limit = fmt::format("level {}", itemLimit.Value);
        const std::string name = TR::LocalizeItem(item.GetLocaleName(), false);
        card->Find("Text")->Get<Label>()->SetText(
            fmt::format("{}\n<color=#B9C3D1>{} +{}</color>\n<color={}>{}</color>", name.substr(0, name.rfind(" +")),
                        item.Id, item.GetRefine(), canEquip ? "#86D79E" : "#FF8F80", limit));
        return card;
    }

    void ShowSkills()
    {
        // By job; 170 is the first one of wolfmen.
        static constexpr int32_t firstSkills[] = {SkillIndex_Warrior_Body_ThreeWayCut, SkillIndex_Assassin_Blade_Ambush,
                                                  SkillIndex_Sura_Weaponry_FingerStrike,
                                                  SkillIndex_Shaman_Dragon_FlyingTalisman, 170};
        for (const auto& row : _skills)
            Destroy(row);
        _skills.clear();
        const int32_t first = firstSkills[RaceToJob(race)];
        for (const SkillData* skill : SkillData::FindEntitiesByIndexIndex_Id(IndexRange::Between, first, first + 4))
            _skills.push_back(ShowSkill(*skill, fmt::format("top 16 {} *x54", 46 + _skills.size() * 59)));
    }

    // Shows the skill with a graph of its cost, cooldown and effect at all levels.
    Ref<Object> ShowSkill(const SkillData& skill, std::string_view rectangle)
    {
        constexpr int MaxLevel = 40;
        const auto row = Copy(_board->Find("Skill"), _board->Find("Skills"), rectangle);
        for (const SkillGrade* grade : SkillGrade::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, skill.Id))
            SetImage(*Copy(_board->Find("Grade"), row->Find("Grades"), "40x40")->Find("Icon")->Get<Image>(),
                     grade->ImageReference);

        std::vector<float> costs, times, effects;
        for (int level = 1; level <= MaxLevel; ++level)
        {
            const float power = float(Skill_Power_By_Level[level]) / 100;
            costs.push_back(float(skill.GetNeedSP(power)));
            times.push_back(float(skill.GetSkillCoolTime(power)));
            skillEffect = 0;
            skill.GetSkillAffectDescription(0, power); // calls LocalizeSkill, which sets the value
            effects.push_back(skillEffect);
        }
        row->Find("Text")->Get<Label>()->SetText(fmt::format("{}\n<color=#B9C3D1>{} to {} SP, {} s</color>",
                                                             TR::LocalizeSkill(skill.GetNameLocalizedKey(1)),
                                                             costs.front(), costs.back(), times.back()));
        DrawOn(row->Find("Graph"), [=](Painter& painter, Rect area) {
            const Rect inside{area.min + 6.0f, area.max - 6.0f};
            DrawGraph(painter, inside, costs, Colour::Hex(0x5FA2EE));
            DrawGraph(painter, inside, times, Theme::Colour("bone"));
            DrawGraph(painter, inside, effects, Theme::Colour("brass"));
        });
        return row;
    }

    void ShowRectangles()
    {
        const glm::vec2 screen = Canvas::Screen();
        std::vector<WindowExample> examples{{{10, 300}},
                                            {screen - glm::vec2(20, 10)},
                                            {{60, 20}, 2, 10, " ×2, margin 10"},
                                            {{screen.x - 40, 400}, 2, 0, " ×2"}};
        std::string list;
        for (size_t i = 0; i < examples.size(); ++i)
        {
            WindowExample& example = examples[i];
            example.Correct();
            const glm::vec2 corrected = example.after.Centre();
            list += fmt::format("<b>{}</b>  {}, {}{}\n<color=#D3AF67>     to {}, {}</color>\n", i + 1,
                                example.position.x, example.position.y, example.description, corrected.x, corrected.y);
        }
        SetText("Rectangles/List", list);
        DrawScreen(_board->Find("Rectangles/Screen"), screen, examples);
    }

    static void DrawScreen(Ref<Object> picture, glm::vec2 screen, const std::vector<WindowExample>& examples)
    {
        const glm::vec2 pictureSize = Rectangle::Of(*picture)->Size();
        const float scale = std::min(pictureSize.x / screen.x, pictureSize.y / screen.y);
        const auto toPicture = [=](Rect rect) {
            return Rect{(rect.min - screen / 2.0f) * scale, (rect.max - screen / 2.0f) * scale};
        };
        DrawOn(picture, [=](Painter& painter, Rect) {
            painter.Box(toPicture({{0, 0}, screen}), Theme::Colour("well"));
            DrawBorder(painter, toPicture({{0, 0}, screen}), Theme::Colour("line"), /*isDashed=*/false);
            for (const WindowExample& example : examples)
            {
                DrawBorder(painter, toPicture(example.before), Theme::Colour("mist"), /*isDashed=*/true);
                DrawBorder(painter, toPicture(example.after), Theme::Colour("brass"), /*isDashed=*/false);
            }
        });
        for (size_t i = 0; i < examples.size(); ++i) // each number is beside its rectangle, towards the centre
        {
            const Rect area = toPicture(examples[i].after);
            const float x = area.Centre().x < 0 ? area.max.x + 11 : area.min.x - 11;
            const auto number = Object::Create("Number", picture);
            const auto label = number->Add<Label>();
            label->SetStyle("tiny.strong");
            label->SetTextPosition(TextPosition::Centre);
            label->SetText(fmt::to_string(i + 1));
            Rectangle::Of(*number)->Read(fmt::format("{} {} 16x20", x, area.Centre().y));
        }
    }

    size_t PushStep() const // index of the push's current value
    {
        return std::min(size_t(_time / MotionSeconds * float(_push.size())), _push.size() - 1);
    }

    void ShowAngles()
    {
        DrawOn(_board->Find("Angles/Dial"), [](Painter& painter, Rect area) {
            const auto pointAt = [&](float degrees) {
                return area.Centre() +
                       glm::vec2(std::sin(glm::radians(degrees)), std::cos(glm::radians(degrees))) * 52.0f;
            };
            for (float degrees = 0; degrees < 360; degrees += 30)
                DrawDot(painter, pointAt(degrees), 1.5f, Theme::Colour("mist"));
            for (float share = 0; share <= 1; share += 0.125f)
                DrawDot(painter, pointAt(GetInterpolatedRotation(350, 10, share)), 2, Theme::Colour("brass.light"));
        });
        DrawOn(_board->Find("Angles/Dial/Hand"),
               [](Painter& painter, Rect area) { painter.Box(area, Theme::Colour("brass.light")); });

        EaseOutInterpolation push;
        push.Setup(0, 10, MotionSeconds);
        for (push.Interpolate(0.05f); push.IsPlaying(); push.Interpolate(0.05f))
            _push.push_back(push.GetValue());
        DrawOn(_board->Find("Angles/Push"), [this](Painter& painter, Rect area) {
            const Rect inside{area.min + 8.0f, area.max - 8.0f};
            DrawGraph(painter, inside, _push, Theme::Colour("brass"));
            const glm::vec2 share(float(PushStep()) / float(_push.size() - 1), _push[PushStep()] / _push.back());
            DrawDot(painter, inside.min + inside.Size() * share, 4, Theme::Colour("brass.light"));
        });
    }

    void ShowTime(const std::string& path, std::string_view name, double seconds)
    {
        const float microseconds = float(seconds) * 1e6f;
        _board->Find(path)->Get<ProgressBar>()->Set(microseconds);
        SetText(path, fmt::format("{} {:.0f} µs", name, microseconds));
    }

    void ShowFrame()
    {
        // Runs an endless routine for each kind of instruction, so that none of the counters stays 0.
        static RoutineHandle ticking;
        const auto run = [this](AsyncInstruction (*makeInstruction)()) {
            return _routines.emplace_back(Async::Run(RepeatForever(makeInstruction)));
        };
        ticking = run([]() -> AsyncInstruction { return FixedStep{}; });
        run([]() -> AsyncInstruction { return ticking; });
        run([]() -> AsyncInstruction { return Until{[] { return false; }}; });
        run([]() -> AsyncInstruction { return {}; });

        Platform::Log::Written().Add(*this, [board = Ref(*this)](const LogEntry& entry) {
            MainQueue::Post([board, text = std::string(entry.text)] {
                if (board) board->ShowLine(text);
            });
        });
        SetText("Frame/Log",
                fmt::format("{}until there is one, this shows how errors look", VuriZaz::Log::ErrorPrefix));
    }

    void ShowLine(const std::string& text)
    {
        _lines = text + "\n" + _lines.substr(0, 1000); // the last one first
        SetText("Frame/Log", _lines);
    }

    Ref<Object> _board;
    std::vector<Ref<Object>> _items, _skills;
    std::vector<RoutineHandle> _routines;
    std::vector<float> _push; // values at equal intervals
    std::string _lines;       // of the log
    float _time = 0.5f;       // seconds since the rotation and the push started
};
}

void BuildFoundation(Ref<Object> page) { page->Add<FoundationBoard>(); }
