/*
 * Opens the shelf on the screen's layout once the base scene has opened, and closes it before the
 * base scene closes, so the shelf works within an open scene.
 */
#include "bank/ZQSBank.h"

#include "bank/BankShelf.h"
#include "engine/Class.h"

static const auto declaration =
    engine::Class<ZQSBank>("ZQSBank").base<ZQVSceneBase>().field("m_shelf", &ZQSBank::m_shelf);

void ZQSBank::OnZQSceneCreate() {
    ZQVSceneBase::OnZQSceneCreate();
    disableBankButton();
    setCaption(localizable("bank.titleBank", "Bank"));
}

void ZQSBank::OnZQSceneOpen() {
    ZQVSceneBase::OnZQSceneOpen();
    m_help = "Cashier";
    m_shelf->open(m_layout);
}

void ZQSBank::OnZQSceneClose() {
    m_shelf->close();
    ZQVSceneBase::OnZQSceneClose();
}
