#include "assets/Scenes.h"
#include "log/Crash.h"
#include "machine/Device.h"
#include "machine/Preferences.h"
#include "scenes/ScenePreIntro.h"
#include "text/Format.h"

namespace GameMain
{
namespace
{
constexpr const char* Content = "default"; // label of the content that every player needs

std::string JoinFailures(const AssetTransfer& transfer)
{
    std::string text;
    for (const AssetFailure& failure : transfer.Failures())
    {
        if (!text.empty()) text += ": ";
        text += failure.text;
    }
    return text;
}

// Returns what the player should do: check the disk if saving has failed, otherwise `defaultAdvice`.
std::string AdviceFor(const AssetTransfer& transfer, const char* defaultAdvice)
{
    const auto& failures = transfer.Failures();
    const auto disk = std::ranges::find_if(failures, &AssetFailure::isDisk);
    return disk == failures.end()
               ? defaultAdvice
               : fmt::format("The update can't be saved: {}. Please check your disk and try again.", disk->text);
}

void Report(const char* message, const AssetTransfer& transfer)
{
    Crash::Log(message);
    Crash::Report(std::runtime_error(JoinFailures(transfer)));
}
}

Routine ScenePreIntro::ShowProgressOf(AssetUpdates::Transfer transfer, std::string format)
{
    const auto update = [&] { ShowProgress(transfer->Progress(), Format(format, transfer->Progress() * 100)); };
    for (; !transfer->Done(); co_await NextFrame{})
        update();
    update();
}

Routine ScenePreIntro::CheckCatalogs()
{
    constexpr const char* ConnectionError =
        "Failed to check for updates. Please check your internet connection and try again.";
    _slider->Host()->SetActive(true);
    _textInfo->SetText("Checking for updates...");
    const auto check = AssetUpdates::Check();
    co_await ShowProgressOf(check, "{0:0} %");
    if (check->Failed())
    {
        Report("Failed to check for catalog updates", *check);
        co_return _dialog->Fail(ConnectionError);
    }
    if (!check->Names().empty())
    {
        _textInfo->SetText("Updating catalogs...");
        const auto update = AssetUpdates::FetchManifest(check->Names());
        co_await ShowProgressOf(update, "{0:0} %");
        if (update->Failed())
        {
            Report("Failed to update catalogs", *update);
            co_return _dialog->Fail(AdviceFor(*update, ConnectionError));
        }
    }
    const auto missing = AssetUpdates::PrepareDownload(Content);
    co_await Until{[missing] { return missing->Done(); }};
    if (missing->Size() > 0) co_return AskForDownload(missing->Size());
    _slider->Host()->SetActive(false);
    _textPercent->SetText("");
    _textInfo->SetText("Checking completed.");
    co_await Seconds{0.5f};
    Restart(_iEnumerator, *this, LoadMain());
}

void ScenePreIntro::AskForDownload(uint64_t size)
{
    std::string question = "Additional patches are being downloaded. Do you want to continue?<br>";
    // Only the first run downloads so much that the player should know the size. "FirstRun" is 1 once it is over.
    if (Preferences::Get("FirstRun", 0) == 0)
        question = fmt::format(
            "Additional patches are being downloaded.<br><b>Download size: {}</b><br>Do you want to continue?<br>",
            FormatSize(int64_t(size)));
    const auto download = [this] {
        _dialog->Hide();
        Restart(_iEnumerator, *this, DownloadPatches());
    };
    _dialog->Show(question, download, &Device::Quit);
}

Routine ScenePreIntro::DownloadPatches()
{
    _textInfo->SetText("Downloading updates...");
    const auto download = AssetUpdates::Download(Content);
    co_await ShowProgressOf(download, "{0:F2} %");
    if (!download->Failed())
        co_return void(Scenes::Reload()); // starts again with the logo, and finds nothing left to download
    std::string error = GetDownloadError(*download);
    if (error.empty())
    {
        Report("DownloadPatches failed", *download);
        error =
            AdviceFor(*download, "Failed to download updates. Please check your internet connection and try again.");
    }
    _dialog->Fail(error);
}

std::string ScenePreIntro::GetDownloadError(const AssetTransfer& transfer)
{
    const auto& failures = transfer.Failures();
    const auto remote = std::ranges::find_if(failures, &AssetFailure::isRemote);
    if (remote == failures.end())
    {
        if (transfer.Failed()) Crash::Log(JoinFailures(transfer));
        return {};
    }
    Crash::Report(std::runtime_error(remote->text));
    return remote->text;
}

std::string ScenePreIntro::FormatSize(int64_t bytes)
{
    constexpr const char* Units[] = {"Bytes", "KB", "MB", "GB", "TB", "PB"};
    double value = double(bytes);
    size_t unit = 0;
    constexpr double MaxShown = 512; // "0.6 KB" instead of "600.0 Bytes"
    for (; value > MaxShown && unit + 1 < std::size(Units); ++unit)
        value /= 1024;
    return Format("{0:N1} {1}", value, Units[unit]);
}
}
