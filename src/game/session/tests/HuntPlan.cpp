/*
 * Draws the random circumstances of one test hunt from the spawns and the character's build, and
 * puts them into words. DrawHunt takes its numbers from the caller's generator, so the same
 * generator state, spawns and build give the same plan. Describe turns a finished plan into one
 * line of text.
 */
#include "HuntPlan.h"

namespace GameMain::Testing
{
HuntPlan DrawHunt(std::mt19937& random, const std::vector<DevServer::Spawn>& spawns, const CharacterBuild& build)
{
    constexpr uint32_t Masks[] = {101, 102, 103, 105, 301}; // dog, wolf, boar, bear, bandit
    // Gives 0 to end - 1, so end must not be 0: at least one spawn needs a Count above 3.
    const auto draw = [&](size_t end) { return size_t(random() % uint32_t(end)); };
    std::vector<const DevServer::Spawn*> common; // bosses and stars are alone
    for (const DevServer::Spawn& spawn : spawns)
        if (spawn.Count > 3) common.push_back(&spawn);

    HuntPlan plan;
    const DevServer::Spawn& spawn = *common.at(draw(common.size()));
    plan.place = spawn.Place;
    plan.prey = spawn.Race;
    plan.terrain = HuntTerrain(draw(3));
    plan.posture = HuntPosture(draw(3));
    if (plan.posture == HuntPosture::Masked) plan.mask = Masks[draw(std::size(Masks))];
    const bool mayAutoHunt = plan.posture != HuntPosture::Mounted;
    // AutoHunt is 0, so 1 + draw(2) leaves a rider Taps or AttackButton.
    plan.control = HuntControl(mayAutoHunt ? draw(3) : 1 + draw(2));
    plan.weapon = build.weapon == ItemIds::Bell && draw(2) ? ItemIds::Fan : build.weapon;
    plan.hasArrows = build.arrows && !(plan.mask && draw(2)); // masked players bite, even without arrows
    plan.frameTime = draw(2) ? 1.0 / 60 : 1.0 / 15;
    plan.stutters = draw(4) == 0;
    plan.hasLongWay = draw(3) == 0;
    return plan;
}

std::string HuntPlan::Describe() const
{
    return fmt::format("{} with {}{}{}, {} {} in {} ({}), {:.0f} frames a second{}{}", EnumName(control), weapon,
                       hasArrows ? " and arrows" : "", mask ? fmt::format(" under the mask {}", mask) : "",
                       EnumName(posture), prey, place, EnumName(terrain), 1 / frameTime, stutters ? ", stutters" : "",
                       hasLongWay ? ", after a long run" : "");
}
}
