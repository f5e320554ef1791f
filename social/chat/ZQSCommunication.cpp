/*
 * Builds a scene of four tabs, each with a view of its own, and decides which one is shown first.
 * Creation makes the views and picks the tab; opening then joins the lobby and refreshes the
 * contacts, whichever tab is in front. Tab presses meet in showTab(), which switches page, mark
 * and header together and closes the contacts when another page takes over.
 */
#include "social/chat/ZQSCommunication.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQVBugReport.h"
#include "social/chat/ZQVChat.h"
#include "social/chat/ZQVContacts.h"
#include "ui/Tabs.h"

static const auto declaration = engine::Class<ZQSCommunication>("ZQSCommunication")
                                    .base<ZQVSceneBase>()
                                    .field("chatViewPrefab", &ZQSCommunication::chatViewPrefab)
                                    .field("contactViewPrefab", &ZQSCommunication::contactViewPrefab)
                                    .field("findViewPrefab", &ZQSCommunication::findViewPrefab)
                                    .field("reportViewPrefab", &ZQSCommunication::reportViewPrefab)
                                    .field("chatTab", &ZQSCommunication::chatTab)
                                    .field("contactTab", &ZQSCommunication::contactTab)
                                    .field("findTab", &ZQSCommunication::findTab)
                                    .field("reportTab", &ZQSCommunication::reportTab)
                                    .field("chatSelection", &ZQSCommunication::chatSelection)
                                    .field("contactSelection", &ZQSCommunication::contactSelection)
                                    .field("findSelection", &ZQSCommunication::findSelection)
                                    .field("reportSelection", &ZQSCommunication::reportSelection)
                                    .optional("chatLabel", &ZQSCommunication::chatLabel)
                                    .optional("contactLabel", &ZQSCommunication::contactLabel)
                                    .optional("findLabel", &ZQSCommunication::findLabel)
                                    .optional("reportLabel", &ZQSCommunication::reportLabel)
                                    .optional("headerLabel", &ZQSCommunication::headerLabel)
                                    .operation("chatTabPress", &ZQSCommunication::chatTabPress)
                                    .operation("contactTabPress", &ZQSCommunication::contactTabPress)
                                    .operation("findTabPress", &ZQSCommunication::findTabPress)
                                    .operation("reportTabPress", &ZQSCommunication::reportTabPress);

static ZQContact& contact() {
    return *ZQApplication::app()->contact();
}

bool ZQSCommunication::isNews() const {
    return contact().hasMessages() || contact().hasGifts() || contact().hasAwards();
}

void ZQSCommunication::OnZQSceneCreate() {
    setCaption(localizable("contact.titleCommunication", "Contact"));
    engine::setText(headerLabel, localizable("contact.tabContactFull", "Profile"));
    turnOffMessageNotification();
    m_chatView = chatViewPrefab->instantiate<ZQVChat>(chatTab);
    m_contactView = contactViewPrefab->instantiate<ZQVContacts>(contactTab);
    // Nothing here calls the search view later, so no reference to it is kept.
    findViewPrefab->instantiate<ZQVObject>(findTab);
    m_reportView = reportViewPrefab->instantiate<ZQVBugReport>(reportTab);
    engine::setText(chatLabel, localizable("contact.tabChat", "Profile"));
    engine::setText(contactLabel, localizable("contact.tabContact", "Profile"));
    engine::setText(findLabel, localizable("contact.tabFind", "Profile"));
    engine::setText(reportLabel, localizable("contact.tabReport", "Profile"));

    // The context may hold a user or a word, and the branches below rank them. A pending complaint
    // wins over both, and news counts only if neither leads anywhere: with the word "find" and a
    // waiting message, the search opens. With nothing at all, the chat does.
    const auto user = m_context.share<ZQMUser>();
    const std::string word = m_context.as<std::string>("");
    // Taking the complaint out of the contact object makes it count once; otherwise the next visit
    // would open the report form for the same player again.
    if (const auto about = std::exchange(contact().m_userComplaint, nullptr)) {
        reportTabPress();
        // This works before or after the form has started, since its onStart() keeps the player
        // and shows the subject anew.
        m_reportView->complaint(about);
    } else if (user) {
        m_contactView->writeTo(user);
    } else if (word == "bugreport") {
        reportTabPress();
    } else if (word == "find") {
        findTabPress();
    } else if (isNews()) {
        m_contactView->writeTo();
    } else {
        chatTabPress();
    }
}

void ZQSCommunication::OnZQSceneOpen() {
    m_chatView->chatOpen(ZQVChat::lobby, "");
    m_contactView->contactUpdate(false);
}

void ZQSCommunication::onWake() {
    // Nothing here closes the room before the scene is destroyed, so waking refreshes the view
    // instead of opening it again.
    m_chatView->chatReopen();
    m_contactView->contactUpdate(false);
}

void ZQSCommunication::OnZQSceneDestroy() {
    // The view may have gone before the scene.
    if (m_chatView) m_chatView->chatClose();
}

void ZQSCommunication::onNavbarMessageButtonPress() {
    isNews() ? contactTabPress() : chatTabPress();
}

void ZQSCommunication::contactTabPress() {
    // The contact is chosen before the tab shows: a conversation in view counts as read.
    m_contactView->contactOpen();
    m_contactView->contactUpdate(true);
    showTab(contactTab, contactSelection, "contact.tabContactFull");
}

bool ZQSCommunication::talkTo(const std::shared_ptr<ZQMUser>& user) {
    if (!contactTab->active()) return false;
    m_contactView->writeTo(user);
    m_contactView->contactUpdate(true);
    return true;
}

void ZQSCommunication::showTab(const engine::Object* page, const engine::Object* mark, const char* header) {
    // The contacts page is exempt: contactTabPress() has just opened its view, and closing it here
    // would undo that.
    if (page != contactTab) m_contactView->contactClose();
    // The caller must pass a page and a mark that belong together. A new tab has to be put in both
    // lists, or it would be left out when the others are switched.
    showOnly(page, {chatTab, contactTab, findTab, reportTab});
    showOnly(mark, {chatSelection, contactSelection, findSelection, reportSelection});
    engine::setText(headerLabel, localizable(header, "Profile"));
}
