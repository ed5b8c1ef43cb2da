#pragma once
#include <QHash>

#include "APPS/Morvel/base/Configuration.h"
#include "APPS/Morvel/base/CoordinateTables.h"
#include "APPS/Morvel/base/UserCommands.h"
#include "APPS/Morvel/catalogue/TemplateFile.h"
#include "COMMON/CAD/bridge/Interactive.h"
#include "COMMON/Misc/async/MessageBus.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "PLATFORM/automation/Automation.h"

class QWidget;

namespace morvel {

// What the workspace tells the main window. This one is no window, and ignores it.
class WorkspaceWindow {
public:
    virtual ~WorkspaceWindow() = default;
    virtual QWidget* Widget() { return nullptr; }  // the parent of the tools' windows
    virtual void ShowBusy(bool /*busy*/) {}
    virtual void ShowInFront(bool /*inFront*/, bool /*withFocus*/) {}
    virtual void ShowActiveTemplate() {}
    virtual void ShowDesignPath(const QString& /*path*/) {}
    virtual void ShowElement() {}  // Workspace::ShownElement
};

// All that the tools use of the program: its configuration, its catalogue, and what it knows of the host's drawing.
// There is one at a time, which Morvel() gives; it is the program's ICadClientApplication too. Points are the model's
// (x east, y north) unless they are called X and Y.
class Workspace {
public:
    using Entity = cad::ICadModelEntity;
    using Template = cad::TCadObjTemplate;

    explicit Workspace(WorkspaceWindow* window = nullptr);
    Workspace(const Workspace&) = delete;
    ~Workspace();

    WorkspaceWindow& Window() { return fWindow; }

    // ------------------------------------------------------------------------------------------- the configuration

    Configuration Config;
    std::expected<void, QString> LoadConfiguration(const QString& path);  // after a failure the former one stays
    void ApplyConfiguration();  // tells the bridge and the attribute helpers, after a change of Config

    cad::ByUser ByUser() const;  // how he draws an element; a command that needs the new one waits for it in any case
    double DefaultSymbolScale() const { return Config.DrawingScale * Config.SymbolRescale; }
    QString GetReportsPath() const;  // made if it is missing; ends with a separator

    // ----------------------------------------------------------------------------------------------- the catalogue

    const TMorvelCsvGrid& Grid() const { return fGrid; }
    const cad::TCadObjTemplateBase& Templates() const;  // with the colour numbers of the host: connect first to draw
    const std::vector<misc::TGM_rule>& ExportRules() const { return fExportRules; }  // of all bases

    // By its code, else by layer and symbol; a text also by the layer of the labels. Empty when none fits.
    Template GetTemplateForEntity(const Entity& entity, bool useAttributes = true) const;
    // True when the object has a template that gives it a label. `label` is a template of a text.
    bool GetTemplatesForEntity(const Entity& entity, Template& main, Template& label) const;

    const Template& ActiveTemplate() const { return fActive; }
    void SetActiveTemplate(const Template& t, bool setHostProperties, bool updateWindow);

    // ----------------------------------------------------------------------------------------------------- drawing

    // kDraw lets the user place the object. kRecognised runs the user command for the element of DescribedHandle.
    enum Mode { kDraw = 0, kRecognised = 8 };
    struct NewText {
        QString proposed;    // where the template has no text of its own
        QString attributes;  // of the element
    };
    void ExecuteTemplate(const Template& t, int mode = kDraw, const NewText& text = {});
    // Of an object that has none: its area, if it is drawn already, and the defaults of the configuration and the
    // template. What is `given` goes before these.
    QString AttributesOfNew(const Template& t, const cad::Ref<Entity>& element = nullptr, QString given = {}) const;
    // What follows the placement: the offer to close it, its attributes, and the template's command. The host
    // has the `holes` of an area as elements of their own.
    void CompleteNewElement(const Template& t, QString handle, const cad::ICadModelEntitiesCollection* holes = nullptr);

    // A command that has no keyword of ours goes to the host, or, on an element, does nothing.
    void ExecuteUserCommand(const QString& command, const Template& t);
    void ExecuteUserCommand(const QString& command, const Template& t, const OnElement& gctOnElement);

    // A label along the line, where it is nearest to the point. With `allowMultiple` the user is asked for a spacing
    // and gets labels all along; if he wants none, it is cleared.
    void OpisPrzewoduWPunkcieLubWiele(bool& allowMultiple, const cad::TCadPoint3D& point, cad::Vertices line,
                                      const QString& label, const QString& attributes);

    QString DescribedHandle;  // of the element that the next label describes

    // ------------------------------------------------------------------------------------------ the host's drawing

    QString GetActiveDesignPath();
    struct ChosenSystem {
        QString Name;
        platform::HostValue Document;  // tells the drawing when it gets another name
    };
    QHash<QString, ChosenSystem> ChosenSystems;  // by CadIdentifyDrawing, where a drawing's coordinates fit several
    // Gives it the catalogue's symbols and line styles, if it lacks them. Whatever draws in the host passes here: a
    // HostBatch, AllOrNothing and SetActiveTemplate do.
    void PrepareDrawing();

    cad::Ref<cad::ICadModelEntities> EntitiesCache;  // null before the first update, and for an empty drawing
    void EntitiesCacheUpdate();                      // no host tells of changes, so it reads anew each time

    // From the cache, unless a source is given. The labels found are left selected.
    std::vector<cad::Ref<cad::ICadModelTextEntity>> MrvFindLabels(const Entity& entity,
                                                                  cad::ICadModelEntitiesCollection* source = nullptr);

    bool GetBoundingBoxOfBlock(const QString& name, cad::TCadPoint3D& min, cad::TCadPoint3D& max);  // at scale 1
    void MrvLoadBlockDef(const QString& name);

    // For the next elements. One that the drawing lacks is loaded with all the others of the configuration; what the
    // host doesn't know even then is told.
    void UseLineStyle(const QString& name);

    CoordinateTables Tables;
    void ReadChangedTables();  // each command begins with it
    // Of the point of the tables that lies there. X is north.
    std::optional<double> FindPointHeightInTables(double X, double Y);

    cad::Ref<Entity> ShownElement;  // in the attribute window; may be null
    void ShowElement(const cad::Ref<Entity>& element);
    void RequireShownElement();  // throws when another drawing is open: its handle is that of another element there

private:
    void IndexTemplates();
    bool IsPrepared(const std::optional<QString>& drawing) const;
    void LoadLineStyles();
    void RunCommandAfter(const Template& t, const cad::Ref<Entity>& element);

    WorkspaceWindow fNoWindow;
    WorkspaceWindow& fWindow;
    TMorvelCsvGrid fGrid;
    cad::TCadObjTemplateBase fUstnTemplates;  // the grid's, in the same order
    std::vector<misc::TGM_rule> fExportRules;
    QHash<QString, std::vector<int>> fByCode, fByLayer, fByLabelLayer;  // layers in upper case
    Template fActive;
    misc::TMessageBusSubscribers fSubscriptions;
    std::optional<QString> fPreparedDrawing, fDrawingOfShown;
    platform::HostValue fDocumentOfShown;
    QSet<QString> fSeenLineStyles;  // in that drawing
    QString fSymbolOfPrepared;      // which is gone when the preparation was undone
    cad::Ref<cad::ICadModelDocument> fSeed;
    QHash<QString, std::optional<cad::Box3D>> fBlockBoxes;
};

Workspace& Morvel();

// A length as the text of a head line: |mode| decimals, or to 0.05 for 50; a negative mode puts "-" on both sides.
QString MrvCzolowka(int mode, double length);

// Layer, colour, line style and weight for the host's next elements.
void SetHostProperties(const cad::TCadProperties& look);

}  // namespace morvel
