#pragma once
#include <QColor>
#include <QLabel>
#include <functional>

namespace misc {

// A label that opens an address when it is clicked.
class TRUrllabel : public QLabel {
    Q_OBJECT
public:
    explicit TRUrllabel(const QString& caption = {}, QWidget* parent = nullptr);

    enum class TUrlType { Http, Mail, Ftp, Custom };
    QString URL;  // without what the type puts before it
    TUrlType UrlType = TUrlType::Http;
    QString CustomUrlType;  // what Custom puts before it, such as "https://"
    const QString& MailSubject() const { return fMailSubject; }
    void SetMailSubject(const QString& subject);  // for Mail only

    bool DetectMouse = true;  // the label changes its colour under the pointer
    QColor ActiveColor = Qt::red;
    std::function<void()> OnMouseEnter, OnMouseLeave;

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    void SetColour(const QColor& colour);
    QString Address() const;
    QString fMailSubject;
};

}  // namespace misc
