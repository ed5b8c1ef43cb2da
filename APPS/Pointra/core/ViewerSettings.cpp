#include "APPS/Pointra/core/ViewerSettings.h"

#include <QScopeGuard>

#include "APPS/Pointra/core/Messages.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

const QString kSetup = u"setup"_s, kExport = u"ExportSetup"_s;

const struct {
    const char* name;
    std::variant<bool Settings::*, int Settings::*, double Settings::*, QString Settings::*> field;
} kSetupKeys[] = {
    {"StayOnTop", &Settings::StayOnTop},
    {"XYprec", &Settings::XYprec},
    {"Zprec", &Settings::Zprec},
    {"GridFontSize", &Settings::GridFontSize},
    {"DisableCADoptions", &Settings::DisableCADoptions},
    {"SaveLastPoints", &Settings::SaveLastPoints},
    {"CAD3D", &Settings::CAD3D},
    {"CADSetLayerEnable", &Settings::CADSetLayerEnable},
    {"CADSetLayerValue", &Settings::CADSetLayerValue},
    {"CADSetColorEnable", &Settings::CADSetColorEnable},
    {"CADSetColorValue", &Settings::CADSetColorValue},
    {"CADSetTextHeightEnable", &Settings::CADSetTextHeightEnable},
    {"CADSetTextHeightValue", &Settings::CADSetTextHeightValue},
    {"CADSetTextRotationEnable", &Settings::CADSetTextRotationEnable},
    {"CADSetTextRotationValue", &Settings::CADSetTextRotationValue},
    {"CADSetTextJustEnable", &Settings::CADSetTextJustEnable},
    {"CADSetTextJustValue", &Settings::CADSetTextJustValue},
    {"CADdx", &Settings::CADdx},
    {"CADdy", &Settings::CADdy},
};

void Read(const QString& key, bool& value) { value = misc::AppIniReadBool(kSetup, key, value); }
void Read(const QString& key, int& value) { value = misc::AppIniReadInteger(kSetup, key, value); }
void Read(const QString& key, QString& value, const QString& section = kSetup) {
    if (const QString text = misc::AppIniReadString(section, key); !text.isEmpty()) value = text;
}
void Read(const QString& key, double& value) {
    if (const QString text = misc::AppIniReadString(kSetup, key); !text.isEmpty()) value = misc::StrToFloatLoose(text);
}

void Write(const QString& key, bool value) { misc::AppIniWriteBool(kSetup, key, value); }
void Write(const QString& key, int value) { misc::AppIniWriteInteger(kSetup, key, value); }
void Write(const QString& key, const QString& value) { misc::AppIniWriteString(kSetup, key, value); }
void Write(const QString& key, double value) { Write(key, misc::FloatToStrFixedInv(value, 3)); }

}  // namespace

Settings Settings::Load() {
    const auto close = qScopeGuard([opened = misc::OpenAppIni()] {
        if (opened) misc::CloseAppIni();
    });
    Settings read{.CADSetLayerValue = Msg("msgPoints", "Punkty")};
    for (const auto& key : kSetupKeys) std::visit([&](auto field) { Read(key.name, read.*field); }, key.field);
    Read(u"TxtOutFrmt"_s, read.TxtOutFrmt, kExport);
    Read(u"TxtOutSep"_s, read.TxtOutSep, kExport);
    read.TxtOutSep.replace("#9"_L1, "\t"_L1).replace("#32"_L1, " "_L1);
    return read;
}

void Settings::Save() const {
    const bool opened = misc::OpenAppIni();
    for (const auto& key : kSetupKeys) std::visit([&](auto field) { Write(key.name, this->*field); }, key.field);
    misc::AppIniWriteString(kExport, u"TxtOutFrmt"_s, TxtOutFrmt);
    misc::AppIniWriteString(kExport, u"TxtOutSep"_s,
                            QString(TxtOutSep).replace(u'\t', "#9"_L1).replace(u' ', "#32"_L1));
    if (opened) misc::CloseAppIni();
}

}  // namespace pointra
