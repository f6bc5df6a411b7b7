// The profile editor: name, slogan, portrait, frame, gender and zodiac sign. A guest gets the same one without photos:
//
//     EditProfilePopup::open();
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text_field.h"
#include "social/friends/new_profile_pic_script.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

ENUM(Gender, None, Male, Female)  // the save has the name

/// A portrait or a frame to choose. The template social/profiles/choice.
class SelectBlock : public Component {
    COMPONENT(SelectBlock, Profile_img, Frame_img, newProfile, ProfileIcon, card, select, locked, level)
    ACTIONS(OnClick)

    enum WhichBlock { ProfileBlock, FrameBlock, Google, FaceBook };  // the last two are the player's photos
    struct Choice {
        WhichBlock kind = ProfileBlock;
        int index = 0;  // 0 for a photo
        bool operator==(const Choice&) const = default;
    };

    Ref<Image> Profile_img, Frame_img, card;
    Ref<Image> ProfileIcon;  // marks a photo
    Ref<NewProfilePicScript> newProfile;
    Ref<Object> select, locked;
    Ref<Text> level;  // at which it unlocks

    void SetData(const Choice&, bool islocked, bool isselected, const PictureName& portrait);
    void OnClick();

private:
    Choice choice_;
    bool islocked_ = false;
};

class EditProfilePopup : public PopOpenCloseAnim {
    COMPONENT_FROM(EditProfilePopup, PopOpenCloseAnim, list, profileImg, FrameImg, newProfile, genderDropdown,
                   zodiacDropdown, EditName, EditSlogan, AvtarBtn, FrameBtn)
    ACTIONS(SaveChangesClick, AvtarBtnClick, FrameBtnClick, OnGenderDropdownValueChanged, OnZodiacDropdownValueChanged)

    Ref<LongList> list;               // of the portraits or the frames
    Ref<Image> profileImg, FrameImg;  // the preview
    Ref<NewProfilePicScript> newProfile;
    Ref<Dropdown> genderDropdown, zodiacDropdown;
    Ref<TextField> EditName, EditSlogan;
    Ref<ThemeChanger> AvtarBtn, FrameBtn;

    /// A signed-in player needs a connection, and a toast says so.
    static void open();

    void SaveChangesClick();
    void AvtarBtnClick() { SetView(true); }
    void FrameBtnClick() { SetView(false); }
    void OnGenderDropdownValueChanged() { genderIndex = Gender(genderDropdown->chosen); }
    void OnZodiacDropdownValueChanged() { zodiacSignIndex = zodiacDropdown->chosen; }
    void choose(const SelectBlock::Choice&);

    void onOpening() override;
    void onClosed() override;
    void onFocus(bool) override;

    /// The highest picture that a player of this level may choose. The current choice is never locked.
    static int openIndex(int highestLevel, int current, bool isGuest);

private:
    void UpdateProfile();
    void SetView(bool isAvtar);
    void showChoices();
    void keepChoices();
    std::string refusal(const std::string& name, const std::string& slogan);
    bool isChanged(const std::string& name, const std::string& slogan) const;

    bool isGuest_ = false, showsAvatars_ = true;
    std::vector<SelectBlock::Choice> choices_;  // in the list
    SelectBlock::Choice avatar_, frame_{SelectBlock::FrameBlock};
    Gender genderIndex = Gender::None;
    int zodiacSignIndex = 0;         // 0 for none
    std::string m_name, shownName_;  // the stored name, and what the field shows of it
};

}  // namespace vantorel
