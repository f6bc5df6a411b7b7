// Lets a program of the test visit the web pages that the game opens, as a player does in the browser.
#pragma once
#include "ui/outside_pages.h"

namespace vantorel {

class ScriptedBrowser : public OutsidePages, public Mortal {
public:
    ScriptedBrowser();
    void open(const std::string& address) override;
};

}  // namespace vantorel
