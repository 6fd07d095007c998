#pragma once

#include "core/widgets/dialog.h"

class QTextBrowser;
class QVBoxLayout;

/// Shows one of the legal pages in the language of the interface.
class WfHtmlBrowserDialog : public WfDialog {
    Q_OBJECT

public:
    enum Kind { licenseTerms = 0, legalNotice = 1, privacyPolicy = 3 };

    WfHtmlBrowserDialog(Kind kind, QWidget* parent = callingWindow());

    static QString titleOf(Kind kind);

private:
    void loadDocument(const QString& name);
    void onAnchorClicked(const QUrl& url);

    QTextBrowser* m_browser;
};

/// The logo, and links to the maker from `configuredAddress`: "mail", "forum", and "chat", in which "%1" stands for
/// "chat_number". A link without an address is left out.
class WfContactDialog : public WfDialog {
    Q_OBJECT

protected:
    WfContactDialog(const QString& title, QWidget* parent);

    void addCentredText(const QString& name, const QString& text);
    /// False when there is no address at all; nothing is added then.
    bool addContacts(const QString& heading, bool withForum);

    QVBoxLayout* m_layout;
};

class WfFeedbackDialog : public WfContactDialog {
    Q_OBJECT

public:
    explicit WfFeedbackDialog(QWidget* parent = callingWindow());
};

class WfAboutDialog : public WfContactDialog {
    Q_OBJECT

public:
    explicit WfAboutDialog(QWidget* parent = callingWindow());
};
