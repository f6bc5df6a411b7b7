// Puts many screenshots side by side.
#pragma once
#include <filesystem>
#include <vector>

namespace vantorel {

/// Writes sheet-01.png and so on into `folder`: twelve pictures to a sheet, each labelled with its file name.
/// The pictures must have the same proportions. Returns the number of sheets.
int writeContactSheets(const std::vector<std::filesystem::path>& pictures, const std::filesystem::path& folder);

}  // namespace vantorel
