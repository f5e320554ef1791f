/*
 * Shows the help texts, choosing text and title by a topic word that is turned into localization
 * keys. A scene takes its word from the m_help of the scene below it or from the game room around
 * it, and showTopic() fills the header and the page for both the single text and the topic list.
 * The list passes a choice on by writing its own m_help, which the next scene reads when it is
 * created. The rules scene skips all this and sets two fixed keys.
 */
#include "screens/ZQSHelp.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/ScrollView.h"
#include "screens/ZQVNavigator.h"
#include "ui/Labels.h"

static const auto helpBase = engine::Class<HelpScene>("HelpScene")
                                 .base<ZQVSceneBase>()
                                 .field("HeaderLabel", &HelpScene::HeaderLabel)
                                 .field("WebViewLabel", &HelpScene::WebViewLabel);
static const auto help = engine::Class<ZQSHelp>("ZQSHelp").base<HelpScene>();
static const auto topic = engine::Class<ZQSHelpTopic>("ZQSHelpTopic")
                              .base<HelpScene>()
                              .field("topics", &ZQSHelpTopic::topics)
                              .field("marks", &ZQSHelpTopic::marks)
                              .field("InviteLabel", &ZQSHelpTopic::InviteLabel)
                              .field("Game", &ZQSHelpTopic::Game)
                              .operation("showHelp", &ZQSHelpTopic::showHelp)
                              .operation("showHelp2", &ZQSHelpTopic::showHelp2);
static const auto rules = engine::Class<ZQSRules>("ZQSRules").base<HelpScene>();

// The word is appended as it is: "Rules" gives "help.titleRules", the same key that ZQSRules uses.
std::string HelpScene::titleKey(const std::string& word) {
    return "help.title" + word;
}

void HelpScene::showTopic(const std::string& word) {
    const std::string game = ZQApplication::app()->navigator()->isGameRoom();
    // "Game" is the one word whose text depends on the room: the game's target name follows
    // "help.text_", with an underscore. Every other word is appended directly, so "Cashier" gives
    // "help.textCashier".
    const std::string text =
        word == "Game" ? "help.text_" + ZQConfig::targetBySupportedGame(ZQConfig::gameId(game)) : "help.text" + word;
    setTexts({{HeaderLabel, titleKey(word)}, {WebViewLabel, text}});
    // showHelp2() puts a new text into the same page, so the scroll position is set afresh with
    // each topic. A template without a scroll view skips this.
    if (auto* page = find<engine::ScrollView>()) page->setNormalizedPosition({0, 1});
}

void ZQSHelp::OnZQSceneCreate() {
    disableInfoButton();
    // If the player has chosen a topic, that is shown, and not the game's rules.
    const auto* below = prevScene();
    const bool chosen = dynamic_cast<const ZQSHelpTopic*>(below);
    const bool game = !ZQApplication::app()->navigator()->isGameRoom().empty();
    // In a game room the word is "Game" unless the topic list lies below. Otherwise the scene
    // below names the word, and with no scene below it is "Help".
    const std::string word = game && !chosen ? "Game" : below ? below->m_help : "Help";
    setCaption(localizable(titleKey(word)));
    showTopic(word);
}

void ZQSHelpTopic::OnZQSceneCreate() {
    disableInfoButton();
    setCaption(localizable("help.title"));
    setTexts({{InviteLabel, "help.invite"}});
    // The shorter list sets the limit. m_helps has seven words, so a template with five labels
    // fills five, and one with nine leaves the last two untouched.
    for (std::size_t i = 0; i < std::min(topics.size(), m_helps.size()); ++i)
        setTexts({{topics[i], titleKey(m_helps[i])}});
    m_handle = ZQApplication::app()->navigator()->isGameRoom();
    // Outside a game room there are no rules to offer, so the entry for them is hidden.
    if (m_handle.empty() && Game) Game->setActive(false);
    const auto* below = prevScene();
    open(!m_handle.empty() ? "Game" : below ? below->m_help : "Help");
}

void ZQSHelpTopic::open(const std::string& word) {
    showTopic(word);
    // A mark is lit only where its word equals the open one, so opening a topic also puts out the
    // previous mark. A word that is not in m_helps leaves them all dark.
    for (std::size_t i = 0; i < std::min(marks.size(), m_helps.size()); ++i)
        engine::setActive(marks[i], m_helps[i] == word);
}

void ZQSHelpTopic::showHelp(std::int32_t i) {
    // m_help must be set before the scene changes, because ZQSHelp reads it from the scene below
    // while it is created. An index outside the list, negative ones included, makes at() throw.
    m_help = m_helps.at(static_cast<std::size_t>(i));
    m_navigator->gotoScene("ZQSHelp");
}

void ZQSHelpTopic::showHelp2(std::int32_t i) {
    m_help = m_helps.at(static_cast<std::size_t>(i));
    open(m_help);
}

void ZQSRules::OnZQSceneCreate() {
    setCaption(localizable("help.titleRules"));
    setTexts({{HeaderLabel, "help.titleRules"}, {WebViewLabel, "help.textRules"}});
}
