#pragma once
#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVSceneBase.h"

class ZQVBugReport;
class ZQVChat;
class ZQVContacts;
namespace engine {
class Text;
}

/// All ways to reach others: the lobby's chat, the contacts, a search for players, and support.
class ZQSCommunication : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneDestroy() override;
    void onWake() override;
    void onNavbarMessageButtonPress() override;

    void chatTabPress() { showTab(chatTab, chatSelection, "contact.tabChatFull"); }
    void contactTabPress();
    /// Opens the conversation with this contact. Returns false, and does nothing, while another tab is shown.
    bool talkTo(const std::shared_ptr<ZQMUser>& user);
    void findTabPress() { showTab(findTab, findSelection, "contact.tabFindFull"); }
    void reportTabPress() { showTab(reportTab, reportSelection, "contact.tabReportFull"); }

    engine::Template<ZQVChat> chatViewPrefab;
    engine::Template<ZQVContacts> contactViewPrefab;
    engine::Template<ZQVObject> findViewPrefab;
    engine::Template<ZQVBugReport> reportViewPrefab;
    engine::WeakRef<ZQVChat> m_chatView;
    engine::WeakRef<ZQVContacts> m_contactView;
    engine::WeakRef<ZQVBugReport> m_reportView;
    engine::WeakRef<engine::Object> chatTab, contactTab, findTab, reportTab;
    engine::WeakRef<engine::Object> chatSelection, contactSelection, findSelection, reportSelection;
    engine::WeakRef<engine::Text> chatLabel, contactLabel, findLabel, reportLabel, headerLabel;

private:
    void showTab(const engine::Object* page, const engine::Object* mark, const char* header);
    bool isNews() const;
};
