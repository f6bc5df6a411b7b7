// Writes .desktop files, which add a program to the desktop's menus or start it at login:
//
//     const std::string text = DesktopEntry()
//                                  .section("Desktop Entry")
//                                  .set("Type", "Application")
//                                  .set("Name", "Vantorel")
//                                  .setCommand("Exec", {program, "--notify"})
//                                  .text();
#pragma once
#include <string>
#include <vector>

namespace engine {

class DesktopEntry {
public:
    DesktopEntry& section(const std::string& name);
    DesktopEntry& set(const std::string& key, const std::string& value);
    /// Quotes the arguments, so that they may contain any character.
    DesktopEntry& setCommand(const std::string& key, const std::vector<std::string>& arguments);

    const std::string& text() const { return text_; }

private:
    std::string text_;
};

}  // namespace engine
