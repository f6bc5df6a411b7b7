// Named text styles. Every XML file in assets/styles/ may define some:
//
//     <styles>
//         <style name="title" face="display" fontSize="78" colour="#FFFFFF" outline="#6E1628"/>
//         <style name="raceTitle" basedOn="title" outline="#16357E"/>
//     </styles>
//
// A scene file uses one with <Text style="title"/>.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/data/data.h"

namespace engine {

struct Element;

class TextStyles {
public:
    /// Takes the root elements of the style files. Throws a DataError with file and line for a bad definition.
    explicit TextStyles(const std::vector<const Element*>& files);

    /// Returns the Text fields that a style sets. Every style sets the same fields, so a style named in an override
    /// leaves nothing of the template's style behind. Throws a DataError for an unknown name.
    const Data::Map& fields(const std::string& name) const;

private:
    std::map<std::string, Data::Map> styles_;
};

}  // namespace engine
