/*
 * Registers commands with which a script starts downloads and decides how the content server
 * answers them. The commands that shape the answers write to the scripted content server, and the
 * first use of one puts that server in the place of the current one. Its running transfers read
 * these settings in each frame, so a change reaches them too. The sheet command needs no server,
 * because it hands its rows straight to the events manager.
 */
#include "leveldata/content/script_commands.h"

#include <algorithm>

#include "core/online/internet.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/bundle_download_manager.h"
#include "leveldata/content/common_download_popups.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/scripted_content_server.h"
#include "leveldata/import/csv_parser.h"
#include "leveldata/sheets/ab_testing_events_manager.h"

namespace vantorel {
namespace {

/// Shows the progress popup until the process ends, which closes it at 100 % or after a failure.
Routine downloadBehindPopup(CommonDownloadingProgressView& view, std::string url, std::string record) {
    const auto process = state<BundleDownloadManager>().CheckForDownloadFromURL<Data>(url, record);
    // The process is polled once a frame. A null process skips the loop and ends below like a
    // failed one.
    while (process && !process->isDone) {
        view.OnSetProgress(process->progress * 100);
        co_await nextFrame();
    }
    if (process && process->downloadProcessState == DownloadProcessState::SUCCESS) co_return view.OnSetProgress(100);
    view.OnHidePanel();
    state<InternetConnection>().OpenNoInternetConnectionPanel();
}

void askAndDownload(const Arguments& arguments) {
    const std::string url = contentUrl(arguments.at(1, "a pack"));
    const std::string& record = arguments.at(2, "a record");
    CommonDownloadPopUpController& question = *CommonDownloadPopUpController::instance;
    question.ShowConfimationPopUp(arguments.at(3, "a text"), [url, record] {
        CommonDownloadingProgressView::Instance->OnShowPanel();
        downloadBehindPopup(*CommonDownloadingProgressView::Instance, url, record);
    });
    // The question is already on the screen when the size is requested, so its size text is filled
    // in later, when the callback runs.
    BundleDownloadManager::GetFileSize(question, url,
                                       [&question](float size) { question.OnDownloadSizeSet(downloadSizeText(size)); });
}

void serveFile(const Arguments& arguments) {
    // The file is read now, and the server answers with these bytes even if the file changes
    // later. An entry in files also wins over the local content folder.
    std::string& bytes = scriptedContentServer().files[arguments.at(1, "an address")];
    if (!readFile(arguments.at(2, "a file"), bytes)) throw ScriptError("there is no such file");
}

void supplySheet(const Arguments& arguments) {
    std::string text = arguments.at(2, "the sheet's rows");
    // A script gives the sheet on one line: "Level,Gems;1,5" becomes a header line and one row.
    // Quotes don't protect a semicolon, so a cell can't contain one.
    std::ranges::replace(text, ';', '\n');
    if (!state<ABTestingEventsManager>().supply(arguments.at(1, "a sheet"), sheetRowsOf(CSVParser::ParseCSV(text))))
        throw ScriptError("no feature reads this sheet");
}

}  // namespace

void addContentCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add(
        "content online|offline", "Makes the content server reachable or not.",
        [](const Arguments& arguments) { scriptedContentServer().offline = arguments.either(1, "offline", "online"); });
    commands.add("sheet NAME ROWS", "Supplies a settings sheet. ROWS is CSV with ; between the rows.", supplySheet);
    commands.add("download TRUCK", "Starts to download a truck's pack.", [](const Arguments& arguments) {
        AssetBundleDownloader::queueTruck(int(arguments.number(1, "a truck")));
    });
    commands.add("ask_download PACK RECORD TEXT", "Asks whether to download a pack, and then shows the progress.",
                 askAndDownload);
    commands.addValue("pack:NAME", "Whether the pack is on the device.",
                      [](const std::string& name) { return Data(state<PackCache>().has(name)); });
    commands.add("damage_pack PACK", "Lets the server send other bytes than its list names for this pack.",
                 [](const Arguments& arguments) {
                     // The transfer itself can still succeed with these bytes. It is the check
                     // against the pack list that has to refuse them.
                     scriptedContentServer().files[contentUrl(arguments.at(1, "a pack"))] = "damaged";
                 });
    commands.add("serve ADDRESS FILE", "Answers this address, such as that of a photo, with a file.", serveFile);
    commands.add(
        "disk full|free", "Lets file downloads fail for lack of space, or not.",
        [](const Arguments& arguments) { scriptedContentServer().isDiskFull = arguments.either(1, "full", "free"); });
    commands.add("downloads whole|cut [SECONDS]",
                 "Lets file downloads arrive or break off halfway. Each transfer takes SECONDS.",
                 [](const Arguments& arguments) {
                     ScriptedContentServer& server = scriptedContentServer();
                     // The word that stands for true comes first, so the order is the reverse of
                     // the one in the help text. Only requests for files are cut, not those for
                     // text or sizes.
                     server.cutsFiles = arguments.either(1, "cut", "whole");
                     // Without SECONDS the duration goes back to 0, and a transfer then ends after
                     // one frame.
                     server.duration = float(arguments.number(2, "seconds", 0));
                 });
}

}  // namespace vantorel
