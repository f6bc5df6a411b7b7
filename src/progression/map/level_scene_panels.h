// Small bubbles that explain a part of the map or of a popup. A tap on that part shows its bubble for 2 s:
//
//     <Button click="...OnClickInfoPop('Tags/Explanation')"/>
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"

namespace vantorel {

class LevelScenePanels : public Component {
    COMPONENT(LevelScenePanels)
    ACTIONS(OnClickInfoPop, CloseInfoPopUp)

    void OnClickInfoPop(Ref<Object> InfoPop);  // hides it if it is shown
    void CloseInfoPopUp(Ref<Object> InfoPop);

private:
    Tween closeAutomatic;  // of the bubble that was shown last
};

}  // namespace vantorel
