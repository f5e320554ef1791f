#pragma once
#include <vector>

#include "ui/ZQVSceneBase.h"

namespace engine {
class Text;
}

/// Base of the scenes that show a help text: the rules of the game around them, or else a topic.
class HelpScene : public ZQVSceneBase {
public:
    engine::WeakRef<engine::Text> HeaderLabel, WebViewLabel;

protected:
    /// Shows the help text for `word`. "Game" stands for the rules of the game from which the help was opened.
    void showTopic(const std::string& word);
    static std::string titleKey(const std::string& word);
};

/// One text of help: about the game, or the topic that the scene below names.
class ZQSHelp : public HelpScene {
public:
    void OnZQSceneCreate() override;
    void onNavbarInfoButtonPress() override {}
};

/// A list of help topics, and beside it the text of one.
class ZQSHelpTopic : public HelpScene {
public:
    void OnZQSceneCreate() override;
    /// Show the topic with this index in m_helps: showHelp() in a scene of its own, showHelp2() here.
    void showHelp(std::int32_t i);
    void showHelp2(std::int32_t i);

    static inline const std::vector<std::string> m_helps = {"Ratings", "Status",  "Cashier", "Help",
                                                            "Rules",   "Privacy", "Game"};
    std::vector<engine::WeakRef<engine::Text>> topics;
    /// The marks beside the topics, each shown while its topic is read.
    std::vector<engine::WeakRef<engine::Object>> marks;
    engine::WeakRef<engine::Text> InviteLabel;
    engine::WeakRef<engine::Object> Game;
    std::string m_handle;

private:
    void open(const std::string& word);
};

/// The rules of the service.
class ZQSRules : public HelpScene {
public:
    void OnZQSceneCreate() override;
};
