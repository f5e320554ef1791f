#pragma once
#include "core/Names.h"
#include "engine/WeakRef.h"
#include "social/chat/SupportLetter.h"
#include "ui/ZQVObject.h"
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Text;
class TextInput;
}  // namespace engine

/// The form to tell support of a problem, or to complain about a player; the client's log goes along. The text is kept
/// until it has been sent.
class ZQVBugReport : public ZQVObject {
public:
    void onStart() override;
    void complaint(const std::shared_ptr<ZQMUser>& user);
    void onEdit();
    void onEmailEdit();
    void send();
    /// Leads back from the result to the form.
    void close() { onStart(); }

    /// The text that the logged-on player has written so far.
    static std::string& g_description() { return SupportLetter::own().m_text; }

    engine::WeakRef<engine::Text> m_header, m_footer, m_descriptionText, m_emailText, m_sendText, m_exitText;
    engine::WeakRef<engine::TextInput> m_description, m_email;
    engine::WeakRef<engine::Button> m_send;
    engine::WeakRef<engine::Object> m_before, m_after, m_reportIcon, m_complaintIcon;
    std::shared_ptr<ZQMUser> m_complaintUser;

protected:
    void engineUpdate() override;

private:
    void showSubject();
    void onSent(ZQEvent& e);
    void allowSend();

    SupportLetter* letter_ = nullptr;  // of the player who is logged on when the form starts
};

/// The form as a screen of its own.
class ZQSBugReport : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
};
