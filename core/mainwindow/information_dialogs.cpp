/*
 * Builds the dialogs that show legal pages and ways to get in touch. WfHtmlBrowserDialog loads its
 * pages from the program's resources. The feedback and about dialogs share a base that puts the
 * logo on top and then stacks texts and links in the order of the calls, so that order is the
 * layout. Addresses come from the configuration, and whatever has none leaves no trace in the
 * dialog.
 */
#include "core/mainwindow/information_dialogs.h"

#include "core/services/addresses.h"
#include "core/services/analytics.h"
#include "core/widgets/button_group.h"

#include <QDesktopServices>
#include <QFile>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QTextBrowser>
#include <QTextStream>

namespace {

// Both parts are escaped, since an address may contain characters such as & or quotes that would
// break the markup.
QString anchor(const QString& address, const QString& text) {
    return QString(R"(<a href="%1">%2</a>)").arg(address.toHtmlEscaped(), text.toHtmlEscaped());
}

// The label doesn't open links by itself, so that the click can be counted under `event` first.
// The lambda keeps that bare pointer, so it must point to a string that outlives the dialog, such
// as a literal.
void addLink(QFormLayout& form, const QString& caption, const QString& name, const QString& link, const char* event) {
    auto* label = new QLabel(link);
    label->setObjectName(name);
    QObject::connect(label, &QLabel::linkActivated, [event](const QString& address) {
        trackUsage("UI", event);
        QDesktopServices::openUrl(QUrl(address));
    });
    form.addRow(caption, label);
}

} // namespace

WfHtmlBrowserDialog::WfHtmlBrowserDialog(Kind kind, QWidget* parent) : WfDialog(parent), m_browser(new QTextBrowser) {
    setObjectName("WfHtmlBrowserDialog");
    setWindowTitle(titleOf(kind));
    resize(800, 640);
    m_browser->setObjectName("textBrowser");
    // Otherwise the browser would try to load a clicked page itself; now onAnchorClicked()
    // decides.
    m_browser->setOpenLinks(false);
    m_browser->document()->setDocumentMargin(20);
    connect(m_browser, &QTextBrowser::anchorClicked, this, &WfHtmlBrowserDialog::onAnchorClicked);

    auto* buttons = new WfButtonGroup(*this, {}, tr("确定"), {});
    buttons->firstButton()->setObjectName("pushButtonOK");

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_browser);
    layout->addWidget(buttons);
    loadDocument(kind == licenseTerms ? "EULA" : kind == legalNotice ? "Legal" : "Privacy");
}

QString WfHtmlBrowserDialog::titleOf(Kind kind) {
    return kind == licenseTerms ? tr("软件许可条款") : kind == legalNotice ? tr("专利和法律声明") : tr("隐私保护政策");
}

void WfHtmlBrowserDialog::loadDocument(const QString& name) {
    // For example, "EULA" becomes ":/help/EULA-en.html" in an English interface. If the file can't
    // be opened, the page shown before stays.
    QFile file(QString(":/help/%1-%2.html").arg(name, isEnglishUi() ? "en" : "chs"));
    if (file.open(QIODevice::ReadOnly))
        m_browser->setHtml(QTextStream(&file).readAll()); // The byte-order mark tells the encoding.
}

void WfHtmlBrowserDialog::onAnchorClicked(const QUrl& url) {
    // The one link between the built-in pages. Web links go to the desktop's browser, and other
    // schemes are ignored.
    if (url == QUrl("opensource.html"))
        loadDocument("Opensource");
    else if (url.scheme() == "http" || url.scheme() == "https")
        QDesktopServices::openUrl(url);
}

WfContactDialog::WfContactDialog(const QString& title, QWidget* parent)
    : WfDialog(parent), m_layout(new QVBoxLayout(this)) {
    setWindowTitle(title);
    m_layout->setContentsMargins(32, 24, 32, 24);
    m_layout->setSpacing(8);
    // The dialog follows the size of its content and can't be resized by the user; the strut below
    // keeps it at least 260 wide inside the margins.
    m_layout->setSizeConstraint(QLayout::SetFixedSize);
    m_layout->addStrut(260);
    auto* logo = new QLabel;
    logo->setObjectName("labelIcon");
    logo->setPixmap(QIcon(":/Wrenfel_64_tr.png").pixmap(64));
    m_layout->addWidget(logo, 0, Qt::AlignHCenter);
}

void WfContactDialog::addCentredText(const QString& name, const QString& text) {
    auto* label = new QLabel(text);
    label->setObjectName(name);
    label->setAlignment(Qt::AlignCenter);
    label->setOpenExternalLinks(true);
    m_layout->addWidget(label);
}

bool WfContactDialog::addContacts(const QString& heading, bool withForum) {
    // Held here until it is known whether there is a row at all. An empty form is deleted on
    // return; otherwise the dialog's layout takes it over.
    auto form = std::make_unique<QFormLayout>();
    form->setFormAlignment(Qt::AlignHCenter);
    form->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    if (const QString mail = configuredAddress("mail"); !mail.isEmpty()) {
        const QString address = QString("mailto:%1?subject=%2&body=%3").arg(mail, tr("请输入邮件标题"), tr("邮件正文"));
        addLink(*form, tr("邮箱："), "labelEMail", anchor(address, mail), "SendFeedbackMail");
    }
    const QString number = configuredAddress("chat_number");
    // The address is a pattern: both it and the number must be configured, or the row is left out.
    if (QString chat = configuredAddress("chat"); !chat.isEmpty() && !number.isEmpty())
        addLink(*form, tr("官方QQ："), "labelQQ", anchor(chat.replace("%1", number), number), "FeedbackQQ");
    if (const QString forum = configuredAddress("forum"); withForum && !forum.isEmpty())
        addLink(*form, tr("在线论坛："), "labelForum", anchor(forum, forum), "Forum");
    if (form->rowCount() == 0)
        return false;
    // The heading waits until here so that it never stands above nothing.
    addCentredText("Caption", heading);
    m_layout->addLayout(form.release());
    return true;
}

WfFeedbackDialog::WfFeedbackDialog(QWidget* parent) : WfContactDialog(tr("反馈"), parent) {
    addCentredText({}, tr("您的反馈对我们非常重要\n我们珍视每一次聆听您的见解的机会"));
    if (!addContacts(tr("请联系我们"), true))
        addCentredText("Note", tr("尚未设置联系方式，请联系向您提供本软件的人。"));
}

WfAboutDialog::WfAboutDialog(QWidget* parent) : WfContactDialog(tr("关于"), parent) {
    addCentredText("Caption", Product::name);
    addCentredText("labelVersion", tr("版本：") + WfOptions::appVersion());
    if (const QString site = configuredAddress("product"); !site.isEmpty())
        addCentredText("labelWebsite", anchor(site, site));
    // The result doesn't matter here: without addresses the section is simply missing, while the
    // feedback dialog puts a note in its place.
    addContacts(tr("联系我们："), false);

    m_layout->addSpacing(12);
    const std::pair<WfHtmlBrowserDialog::Kind, const char*> documents[] = {
        {WfHtmlBrowserDialog::licenseTerms, "pushButtonLicense"},
        {WfHtmlBrowserDialog::privacyPolicy, "pushButtonPrivate"},
        {WfHtmlBrowserDialog::legalNotice, "pushButtonLaw"},
    };
    for (const auto& [kind, name] : documents) {
        auto* button = new QPushButton(WfHtmlBrowserDialog::titleOf(kind));
        button->setObjectName(name);
        // In a dialog, push buttons are auto-default, so Enter could open one of these pages.
        button->setAutoDefault(false);
        // `kind = kind` makes a copy, because C++17 doesn't let a lambda capture a structured
        // binding directly.
        connect(button, &QPushButton::clicked, this, [kind = kind] { WfHtmlBrowserDialog(kind).exec(); });
        m_layout->addWidget(button);
    }
    trackUsage("UI", "ShowAboutDialog");
}
