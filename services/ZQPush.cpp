/*
 * Registers for push messages in steps, each started by the answer to the one before. signPush()
 * makes the shared instance, start() asks whether the service is available, and onChecked()
 * connects the handlers, subscribes and asks for permission. The token arrives separately and is
 * kept in a static member.
 */
#include "services/ZQPush.h"

#include "engine/Log.h"

using engine::PushMessaging;

namespace ZQ::Common {

void ZQPush::signPush() {
    // The token is static and would outlive the old instance, so it is emptied until the service
    // gives a new one.
    m_token.clear();
    instance = std::make_shared<ZQPush>();
    instance->start();
}

void ZQPush::start() {
    // Connected before check(), so that even an immediate answer is received.
    PushMessaging::get().checked.connect(this, &ZQPush::onChecked);
    PushMessaging::get().check();
}

void ZQPush::onChecked(int status, const std::string& what) {
    dependencyStatus = status;
    // With any status but 0 no handler is connected, and m_initialized stays false.
    if (status != 0) return engine::logInfo("push messages stay off: {}", what);
    PushMessaging& service = PushMessaging::get();
    service.messageReceived.connect(this, &ZQPush::OnMessageReceived);
    service.tokenReceived.connect(this, &ZQPush::OnTokenReceived);
    service.subscribed.connect(this, &ZQPush::onSubscribed);
    service.permissionAnswered.connect(this, &ZQPush::onPermission);
    service.subscribe("velmaro");
    logMsg("push messaging initialized");
    service.askPermission();
    // Means that the requests were sent, not that they were granted; the outcomes come later
    // through onSubscribed() and onPermission().
    m_initialized = true;
}

bool ZQPush::LogTaskCompletion(const PushMessaging::Outcome& task, const std::string& operation) const {
    if (task.state == PushMessaging::Outcome::Canceled) logMsg(operation + " canceled.");
    if (task.state == PushMessaging::Outcome::Failed) {
        logMsg(operation + " encounted an error.");
        // An error without a name is logged as its bare text, and one named "Code" with the text
        // "x" as "Error.Code: x".
        for (const auto& [name, text] : task.errors)
            logMsg(name.empty() ? text : fmt::format("Error.{}: {}", name, text));
    }
    if (task.state != PushMessaging::Outcome::Completed) return false;
    logMsg(operation + " completed");
    return true;
}

void ZQPush::OnTokenReceived(const std::string& token) {
    logMsg("Received Registration Token");
    // A later token replaces the earlier one. The log line above leaves out its value.
    m_token = token;
}

void ZQPush::OnMessageReceived(const PushMessaging::Message& message) {
    logMsg("Received a new message");
    if (message.title || message.body) {
        logMsg("title: " + message.title.value_or(""));
        logMsg("body: " + message.body.value_or(""));
    }
    if (!message.from.empty()) logMsg("from: " + message.from);
    if (message.link) logMsg("link: " + *message.link);
    if (message.data.empty()) return;
    std::string data = "data:";
    // All pairs are gathered into one log entry, each on an indented line of its own.
    for (const auto& [key, value] : message.data) data += fmt::format("\n  {}: {}", key, value);
    logMsg(data);
}

}  // namespace ZQ::Common
