// Lets loading scenes and opening popups wait until what they will show is drawn, so that no frame has to do it all.
#pragma once
#include <deque>

#include "engine/draw/screen.h"
#include "engine/scene/object.h"

namespace engine {

/// Prepares pictures and texts for one screen, as long as it exists.
class PicturePreparation : public Mortal {
public:
    explicit PicturePreparation(Screen&);
    /// Prepares objects for a few milliseconds. It happens at the end of each frame.
    void prepareSome();

private:
    void prepare(Object&);

    Screen& screen_;
    std::deque<Ref<Object>> waiting_;
};

}  // namespace engine
