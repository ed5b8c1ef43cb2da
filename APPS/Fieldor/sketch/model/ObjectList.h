#pragma once
#include <functional>

#include "APPS/Fieldor/sketch/model/Nodes.h"

namespace fieldor {

// The drawing objects of one sketch in their order, and the steps that take changes back.
class T_Object_List {
public:
    using Nodes = std::vector<std::unique_ptr<T_Node>>;

    bool Modified = false;  // since it was stored; set by every change, cleared by who stores or opens

    int Count() const { return int(fList.size()); }
    T_Node& operator[](int index) const { return *fList[index]; }
    Nodes::const_iterator begin() const { return fList.begin(); }
    Nodes::const_iterator end() const { return fList.end(); }
    // The objects of one kind: All<T_Line>(). More may be added while a caller goes through them.
    template <class T>
    std::vector<T*> All() const {
        std::vector<T*> all;
        for (const auto& node : fList)
            if (node->kind == T::kKind) all.push_back(static_cast<T*>(node.get()));
        return all;
    }
    bool SthSelected() const;
    // Grows with every change, so that others know when what they remember of the list is out of date.
    int Revision() const { return fRevision; }

    template <class T>
    T& Add(std::unique_ptr<T> item) {
        T& added = *item;
        Append(std::move(item));
        return added;
    }
    // Call it before changing an object of the list in place.
    void BeforeChange(T_Node& item);
    std::unique_ptr<T_Node> Remove(const T_Node& item);
    int RemoveWhere(const std::function<bool(const T_Node&)>& which);  // in one step; how many there were
    int RemoveSelectedNode();
    // All objects and all steps; a new drawing takes their place. Unmodified.
    void Replace(Nodes list = {});

    // Each change is a step of its own, but those made while a UndoStep lives are one, and those made while a UndoOff
    // lives are none. They may stand inside each other.
    bool CanUndo() const { return fUndoLevel > 1; }
    void Undo();  // what the last step deleted or changed returns at the end of the list
    void ClearUndo();

    void DrawObjects(QPainter& canvas, const T_Viewport& view) const;

    T_Free_Point* FindPoint(const QString& Number) const;  // the first one; nullptr: none
    // The free point nearest to a canvas position, less than 4 pixels from it in row and column; nullptr: none.
    T_Free_Point* Snap_Free_Point(const T_Viewport& view, QPointF position) const;

private:
    friend class UndoStep;
    friend class UndoOff;
    enum class State { Normal, Batch, Inactive };

    void Append(std::unique_ptr<T_Node> item);
    void Changed();
    bool RecordedInThisStep(const T_Node& item) const;
    void Keep(std::unique_ptr<T_Node> copy);
    void EndOfChange();

    Nodes fList, fUndone;
    State fState = State::Normal;
    int fUndoLevel = 1;   // of the step to which the next change belongs
    bool fAdded = false;  // the open step holds a change
    int fRevision = 0;
};

class UndoStep {
public:
    explicit UndoStep(T_Object_List& list);
    ~UndoStep();
    UndoStep(const UndoStep&) = delete;
    UndoStep& operator=(const UndoStep&) = delete;

private:
    T_Object_List& fList;
    bool fOutermost;
};

class UndoOff {
public:
    explicit UndoOff(T_Object_List& list);
    ~UndoOff();
    UndoOff(const UndoOff&) = delete;
    UndoOff& operator=(const UndoOff&) = delete;

private:
    T_Object_List& fList;
    T_Object_List::State fBefore;
};

}  // namespace fieldor
