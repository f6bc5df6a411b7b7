/*
 * Downloads, installs, mounts and removes packs. A download fetches the current list, then the
 * archive, unpacks it on the thread pool, and swaps the result into the installed folder. Folders
 * change places by renaming, so mountAll() can repair at the next start whatever a kill
 * interrupted. It has to run before packs are looked up, because has() knows only mounted ones.
 * Every caller who asks for a pack during its download shares one transfer.
 */
#include "leveldata/content/pack_cache.h"

#include <memory>
#include <utility>
#include <vector>

#include "core/diagnostics/debug_class.h"
#include "engine/assets/asset_search.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"
#include "leveldata/content/pack_watch.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;
constexpr const char* ListName = "packs.json";

// A pack moves from new/ to installed/. The one that it replaces waits in old/ until that has succeeded.
fs::path cacheFolder(const char* part) { return game().options.data / "packs" / part; }

// The name becomes a single folder in the cache and the end of an address, so it can't contain a
// slash.
bool isPackName(const std::string& name) { return isAssetName(name) && name.find('/') == std::string::npos; }

std::vector<std::string> foldersIn(const fs::path& folder) {
    std::vector<std::string> names;
    std::error_code ignored;
    for (const auto& entry : fs::directory_iterator(folder, ignored))
        if (entry.is_directory(ignored)) names.push_back(entry.path().filename());
    return names;
}

bool moveFolder(const fs::path& from, const fs::path& to) {
    std::error_code error;
    fs::create_directories(to.parent_path(), error);
    // Fails when the target is a folder that has files in it. mountAll() relies on this.
    fs::rename(from, to, error);
    return !error;
}

void removeAll(const fs::path& path) {
    std::error_code ignored;
    fs::remove_all(path, ignored);
}

/// Moves the folder away first, so that a kill never leaves half of it under its name.
void discard(const fs::path& folder, const fs::path& trash) {
    removeAll(trash);
    // If the move fails, the folder stays whole under its name.
    if (moveFolder(folder, trash)) removeAll(trash);
}

PackList parseList(const std::string& text) try {
    return fromData<PackList>(Data::fromJson(text));
} catch (const DataError&) {
    // A broken list counts as empty, so its packs are not found.
    return {};
}

void mountInstalled(const std::string& name) {
    const fs::path folder = cacheFolder("installed") / name;
    state<AssetSearch>().mount(name, {folder, folder / "sounds"});
}

bool swapIn(const fs::path& unpacked, const std::string& name) {
    const fs::path installed = cacheFolder("installed") / name, old = cacheFolder("old") / name;
    moveFolder(installed, old);  // fails on a first download
    if (!moveFolder(unpacked, installed)) {
        // Puts the replaced pack back, so a failed update leaves the player with the earlier one.
        moveFolder(old, installed);
        return false;
    }
    mountInstalled(name);
    return true;
}

/// Waits for a step of a download. It is aborted when the download is, or when the server is out of reach.
Until follow(const Transfer& step, const Transfer& download, bool showsProgress) {
    return until([=] {
        constexpr float TransferShare = .99f;  // 1 means that the pack is installed
        // Comes before the connection check, so a cancelled step ends as Aborted even when the
        // device is offline. Only the first result counts.
        if (download.done()) step.abort();
        if (!contentServer().isReachable()) step.finish({TransferError::Connection});
        if (showsProgress) download.setProgress(step.progress() * TransferShare);
        return step.done();
    });
}

Answer<TransferError> onThreadPool(std::function<TransferError()> work) {
    const Answer<TransferError> answer;
    // Nobody gives this answer, so a routine that awaits it does not go on in the copy.
    if (areWritesDiscarded()) return answer;  // a forked copy must leave its parent's files alone
    // Shared by both callbacks, which run after this function has returned. It reads Disk until
    // the work has returned something else.
    const auto error = std::make_shared<TransferError>(TransferError::Disk);
    state<ThreadPool>().run([error, work = std::move(work)] { *error = work(); },
                            [error, answer] {
                                if (!areWritesDiscarded()) answer.give(*error);
                            });
    return answer;
}

}  // namespace

void PackCache::mountAll() {
    if (IsLoadBundleFromLocal.get()) {
        const fs::path sources = game().options.assets / "../content/packs";
        for (const std::string& name : foldersIn(sources))
            state<AssetSearch>().mount(name, {sources / name, buildFolder() / "pack_sounds/content" / name});
        return;
    }
    if (game().options.data.empty()) return;
    // A pack still in old/ means that a swap or its cleanup was cut short. If its place in
    // installed/ is free, it returns there. Otherwise the new pack has arrived, and the old one
    // goes.
    for (const std::string& name : foldersIn(cacheFolder("old"))) {
        const fs::path old = cacheFolder("old") / name;
        if (!moveFolder(old, cacheFolder("installed") / name)) discard(old, cacheFolder("new") / name);
    }
    // Anything here belongs to downloads that never finished, or is trash.
    removeAll(cacheFolder("new"));
    const std::string culprit = state<PackWatch>().findCulprit();
    for (const std::string& name : foldersIn(cacheFolder("installed"))) {
        const fs::path folder = cacheFolder("installed") / name;
        if (name != culprit && isIntact(folder))
            mountInstalled(name);
        else
            discard(folder, cacheFolder("new") / name);  // the player is offered the download again
    }
    PackWatch::forgetLastRun();
}

bool PackCache::has(const std::string& name) const { return state<AssetSearch>().pack(name) != nullptr; }

const PackInfo* PackCache::published(const std::string& name) {
    // The list is read again only when the content base changes. That also ends the life of
    // pointers returned earlier.
    if (listBase_ != ContentBase.get()) {
        listBase_ = ContentBase.get();
        std::string text;
        readFile(localContentFile(contentUrl(ListName)).value_or(buildFolder() / "content" / ListName), text);
        list_ = parseList(text);
    }
    const auto found = list_.find(name);
    return found == list_.end() ? nullptr : &found->second;
}

Transfer PackCache::download(const std::string& name) {
    // Whoever aborts the shared transfer aborts it for all callers.
    if (const auto found = running_.find(name); found != running_.end() && !found->second.done()) return found->second;
    Transfer transfer;
    if (!isPackName(name))
        transfer.finish({TransferError::BadAddress});
    else if (IsLoadBundleFromLocal.get())
        transfer.finish({has(name) ? TransferError::None : TransferError::NotFound});
    else if (game().options.data.empty())
        transfer.finish({TransferError::Disk});
    else
        run(*this, [this, name, transfer]() -> Routine {
            co_await until([&] { return !running_.contains(name); });  // an aborted download is still cleaning up
            // Stays until the cleanup is over, even when the transfer is done earlier, so two
            // installations never use the same work folder.
            running_[name] = transfer;
            co_await install(name, transfer);
            transfer.abort();  // only counts when an exception ended the installation
            running_.erase(name);
        });
    return transfer;
}

Routine PackCache::install(std::string name, Transfer transfer) {
    // Fetched anew for each download, so the size and hash belong to what the server offers now
    // and not to the list that published() keeps.
    const Transfer listing = contentServer().getText(contentUrl(ListName));
    co_await follow(listing, transfer, false);
    if (!listing.result()) co_return transfer.finish({listing.result().error});
    const PackList list = parseList(listing.result().text);
    if (!list.contains(name)) co_return transfer.finish({TransferError::NotFound});
    const PackInfo& info = list.at(name);
    if (info.size > ContentServer::LargestFile) co_return transfer.finish({TransferError::TooLarge});

    const fs::path work = cacheFolder("new") / name, archive = work / "archive", unpacked = work / "unpacked";
    const fs::path old = cacheFolder("old") / name;
    // The published size is also the limit, so a longer file stops with TooLarge before it fills
    // the disk.
    const Transfer file = contentServer().getFile(contentUrl(name), archive, info.size);
    co_await follow(file, transfer, true);

    TransferError error = file.result().error;
    if (error == TransferError::None)
        error = co_await onThreadPool([=] {
            // The checksum covers everything in the folder, so leftovers would become part of the
            // pack.
            removeAll(unpacked);
            std::string bytes;
            return readFile(archive, bytes) ? unpack(bytes, info, unpacked) : TransferError::Disk;
        });
    // The player may have aborted during the unpacking. Then the installed pack must stay as it
    // is.
    if (error == TransferError::None && !transfer.done() && !swapIn(unpacked, name)) error = TransferError::Disk;
    if (error != TransferError::None) DebugClass::DebugErrorMessage("Pack " + name + " failed: " + nameOf(error));
    // Does nothing after an abort, so the next line sees a failed result and raises no event.
    transfer.finish({.error = error, .size = error == TransferError::None ? info.size : -1});
    if (transfer.result()) installed.raise(name);

    // Deleting many files takes time, so it also happens on the thread pool, after the caller has
    // the result.
    co_await onThreadPool([=] {
        if (error == TransferError::None) discard(old, unpacked);
        removeAll(work);
        return TransferError::None;
    });
}

void PackCache::remove(const std::string& name) {
    if (!has(name) || IsLoadBundleFromLocal.get() || areWritesDiscarded()) return;
    // Unmounted first, so that no search leads to files that are about to go.
    state<AssetSearch>().unmount(name);
    // The trash lies in new/, which the next start empties if this is cut short.
    discard(cacheFolder("installed") / name, cacheFolder("new") / name / "removed");
}

void PackCache::removeSourceOf(const std::string& file) {
    if (const AssetSearch::Root root = state<AssetSearch>().rootOf(file); isPack(root->folder))
        remove(root->folder.filename());
}

void PackCache::clear() {
    // The names are collected before the first removal, so the loop does not walk a folder that
    // changes.
    for (const std::string& name : foldersIn(cacheFolder("installed"))) remove(name);
}

void usePackSources() {
    IsLoadBundleFromLocal.set(true);
    state<PackCache>().mountAll();
}

}  // namespace vantorel
