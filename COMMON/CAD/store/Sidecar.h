#pragma once
#include <QString>
#include <expected>
#include <memory>

#include "COMMON/CAD/store/RecordStore.h"

namespace cad {

// The attribute texts of a MicroStation drawing that don't fit into its elements, in "plan.dgn.nvb" beside "plan.dgn".
// The keys are element IDs in decimal digits, and "-1" for the drawing; the values are one-byte texts.
//
// A store of the older layout, which has no text keys, is converted. A file that is no store any more is renamed, never
// deleted, and reported: the error is a text for the user, and the next call begins a new store.
std::expected<std::unique_ptr<KeyedRecordStore>, QString> OpenAttributeSidecarStore(const QString& path);

}  // namespace cad
