#include "ui/toolkit/UIManager.h"

namespace GameMain
{
using namespace UI;
namespace
{
std::unordered_map<EnumScreenType, Ref<UIScreen>> screens;
Ref<IScreen> current;
}

void UIManager::RegisterScreen(EnumScreenType type, Ref<UIScreen> screen) { screens[type] = screen; }

void UIManager::ReleaseScreen(EnumScreenType type, Ref<UIScreen> screen)
{
    const auto found = screens.find(type);
    if (found != screens.end() && found->second == screen) screens.erase(found);
}

Ref<UIScreen> UIManager::TryGetScreen(EnumScreenType type)
{
    const auto found = screens.find(type);
    return found == screens.end() ? Ref<UIScreen>() : found->second;
}

Ref<IScreen> UIManager::Screen() { return current; }
void UIManager::SetScreen(Ref<IScreen> screen) { current = screen; }
bool UIManager::CheckCurrentScreen(EnumScreenType type) { return current && current->ScreenType() == type; }

Task<bool> UIManager::CloseAllScreens(bool forced)
{
    if (!current) co_return true;
    if (!co_await current->CloseSelf(forced)) co_return false;
    current = {};
    co_return true;
}

void UIManager::CloseAllScreensForced() { HandleExceptions(CloseAllScreens(/*forced=*/true)); }

Task<bool> UIManager::ShowScreenSequence(bool rootFirstScreen, bool queueLastScreen,
                                         std::vector<Ref<IScreen>> controllers)
{
    if (controllers.size() < 2) throw std::invalid_argument("A sequence has two screens at least");
    if (current && !co_await current->CloseSelf(/*forced=*/false)) co_return false;
    const Ref<IScreen> last = controllers.back();
    controllers.pop_back();
    EnumScreenState state = rootFirstScreen ? EnumScreenState::Root : EnumScreenState::Queued;
    for (const Ref<IScreen>& controller : controllers)
        controller->QueueScreen(std::exchange(state, EnumScreenState::Queued));
    last->ShowScreen(queueLastScreen ? EnumScreenState::Queued : EnumScreenState::Temporary);
    co_return true;
}
}
