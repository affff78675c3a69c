#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// Translates texts of stored data, while `GameConfig::MapStreamText` is on. The table ships with the
/// program; desktops write what it lacks to a file of the same name among the player's data. Any thread.
class StoredTextTable {
public:
    /// What the table has for a text that was read, else the text itself.
    static Text TranslateStoredText(const Text& text);
    /// Notes a text that is about to be written. An error of the table's file reaches the caller.
    static void RecordStoredText(const Text& text);
    /// Reads the table anew. The first use does so by itself.
    static void LoadStoredTextTable();

    // Nothing asks for these now

    /// The file that collects what the table lacks.
    static Text GetStoredTextTablePath();
};

}  // namespace vorel
