/*
 * Runs the scene of the best players, with two lists of tops and a page for a game's two
 * competitions. The first list opens with the scene, the others at the first press of their tabs.
 * A game chosen in CompetitionList comes through topOpen() to createCompetition(), which gives
 * Competition a new model. Closing the scene stops the competition's updates but keeps the model,
 * so that opening can start them again. Competition may be absent, so it is tested before use.
 */
#include "tops/ZQSTop.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "engine/Class.h"
#include "engine/Selectable.h"
#include "screens/ZQVNavigator.h"
#include "tops/ZQVCompetition.h"
#include "tops/ZQVTopUsers.h"
#include "tops/ZQVTopsList.h"
#include "ui/Labels.h"
#include "ui/Tabs.h"

static const auto declaration = engine::Class<ZQSTop>("ZQSTop")
                                    .base<ZQVSceneBase>()
                                    .field("m_topView", &ZQSTop::m_topView)
                                    .field("m_top2View", &ZQSTop::m_top2View)
                                    .inSomeTemplate("Competition", &ZQSTop::Competition)
                                    .field("topList", &ZQSTop::topList)
                                    .field("top2List", &ZQSTop::top2List)
                                    .field("CompetitionList", &ZQSTop::CompetitionList)
                                    .field("topTab", &ZQSTop::topTab)
                                    .field("top2Tab", &ZQSTop::top2Tab)
                                    .field("competitionTab", &ZQSTop::competitionTab)
                                    .field("topSelection", &ZQSTop::topSelection)
                                    .field("top2Selection", &ZQSTop::top2Selection)
                                    .field("absoluteSelection", &ZQSTop::absoluteSelection)
                                    .field("progressSelection", &ZQSTop::progressSelection)
                                    .inSomeTemplate("topLabel", &ZQSTop::topLabel)
                                    .inSomeTemplate("top2Label", &ZQSTop::top2Label)
                                    .inSomeTemplate("absoluteLabel", &ZQSTop::absoluteLabel)
                                    .inSomeTemplate("progressLabel", &ZQSTop::progressLabel)
                                    .field("absoluteButton", &ZQSTop::absoluteButton)
                                    .field("progressButton", &ZQSTop::progressButton)
                                    .operation("topTabPress", &ZQSTop::topTabPress)
                                    .operation("top2TabPress", &ZQSTop::top2TabPress)
                                    .operation("absoluteTabPress", &ZQSTop::absoluteTabPress)
                                    .operation("progressTabPress", &ZQSTop::progressTabPress);

void ZQSTop::OnZQSceneCreate() {
    ZQVSceneBase::OnZQSceneCreate();
    setCaption(localizable("top.titleTop", "Top"));
    setTexts({{topLabel, "top.top50"},
              {top2Label, "top.topWin50"},
              {absoluteLabel, "top.topAbsolute"},
              {progressLabel, "top.topProgress"}});
    // Slot machines have no competitions, and some builds none of the games that do.
    const bool competes = Competition && !CompetitionList->games().empty() &&
                          ZQApplication::app()->targetName().find("slot") == std::string::npos;
    // This decides whether the buttons are there at all; createCompetition() later changes only
    // whether they can be pressed.
    for (const auto& button : {absoluteButton, progressButton}) button->object().setActive(competes);
}

void ZQSTop::OnZQSceneOpen() {
    ZQVSceneBase::OnZQSceneOpen();
    m_help = "Ratings";
    openList(*topList, m_topView);
    if (const auto shown = Competition ? Competition->m_competition : nullptr)
        Competition->createCompetition(shown);  // its updates go on
}

void ZQSTop::OnZQSceneClose() {
    ZQVSceneBase::OnZQSceneClose();
    if (Competition) Competition->unsignUpdate();
}

void ZQSTop::OnZQSceneDestroy() {
    m_topView->topClose();
    m_top2View->topClose();
    ZQVSceneBase::OnZQSceneDestroy();
}

// The list gets its owner before create() and topOpen(), so a choice made while opening already
// has a receiver. A set m_owner also tells the tab methods that the list was opened.
void ZQSTop::openList(ZQVTopsList& list, IZQVTop* owner) {
    list.m_owner = owner;
    list.create();
    // isGameRoom() gives a name, not a yes or no, and an empty one leads to the last viewed top. A
    // name the list lacks, such as "top_rich" in a list that holds only games, is replaced by
    // defaultTop(); if that is empty too, nothing opens.
    std::string name = ZQApplication::app()->navigator()->isGameRoom();
    if (name.empty()) name = ZQVTopsList::m_lastViewedTop;
    if (!list.m_tops.contains(name)) name = list.defaultTop();
    if (!name.empty()) list.topOpen(name, true);
}

// Both competitions share the page competitionTab and differ only in their selection, hence the
// two separate groups.
void ZQSTop::showTab(const engine::Object* page, const engine::Object* selection) {
    showOnly(page, {topTab, top2Tab, competitionTab});
    showOnly(selection, {topSelection, top2Selection, absoluteSelection, progressSelection});
}

void ZQSTop::topTabPress() {
    showTab(topTab, topSelection);
}

void ZQSTop::top2TabPress() {
    showTab(top2Tab, top2Selection);
    // Without an owner the list has never been opened. Later presses skip this and keep the top
    // chosen there.
    if (!top2List->m_owner) openList(*top2List, m_top2View);
}

void ZQSTop::showCompetition(const engine::Object* selection) {
    showTab(competitionTab, selection);
    if (!CompetitionList->m_owner) openList(*CompetitionList, this);
}

void ZQSTop::absoluteTabPress() {
    if (Competition) Competition->topTabPress();
    showCompetition(absoluteSelection);
}

void ZQSTop::progressTabPress() {
    if (Competition) Competition->progressTabPress();
    showCompetition(progressSelection);
}

// A handle without a positive id leaves the former competition as it is and only makes both
// buttons unpressable.
void ZQSTop::createCompetition(const std::string& handle) {
    const bool known = Competition && ZQConfig::gameId(handle) > 0;
    if (known) Competition->createCompetition(std::make_shared<ZQMCompetition>(handle, 15));
    for (const auto& button : {absoluteButton, progressButton}) button->setInteractable(known);
}

void ZQSTop::destroyCompetition() {
    if (!Competition || !Competition->m_competition) return;
    topTabPress();
    // Updates have to stop before the model goes: the event handlers of ZQVCompetition use
    // m_competition without a test, and showGame() relies on a running competition having one.
    Competition->unsignUpdate();
    Competition->m_competition = nullptr;
}
