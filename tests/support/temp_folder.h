#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>

/// An empty folder that is deleted, with its contents, when this object is destroyed.
struct TempFolder {
    const std::filesystem::path path = create();

    TempFolder() = default;
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;
    ~TempFolder() { std::filesystem::remove_all(path); }

private:
    static std::filesystem::path create() {
        std::string name = std::filesystem::temp_directory_path() / "test-XXXXXX";
        return mkdtemp(name.data());
    }
};
