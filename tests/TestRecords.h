/*
 * Creates each record's object, lets it read its links and data straight from memory, and then
 * runs the later load passes. Faults are gathered as text.
 */
#pragma once

#include "TestObjects.h"
#include "Writer/BigFile.h"

#include <string>

/// Makes the file's resources at once, without a file, and holds them. What was wrong with them: nothing, for a sound one.
inline std::string LoadRecords(TestObjects& objects, const writer::BigFile& file)
{
    std::string                faults;
    std::vector<BaseObject_K*> loaded;
    for (const writer::Record& record : file.Records) {
        const Handle_K      handle = objects.NewResourceObject(record.Class, record.Name);
        BaseObject_K* const object = handle.GetObject();
        // Ends at once: objects already made stay in Roots, but get no PostLoad pass.
        if (!object)
            return faults + "no such class; ";
        objects.Roots.push_back(handle);
        loaded.push_back(object);
        ReadCursor_K links(record.Links.Bytes), data(record.Data.Bytes);
        object->LoadLinks(links);
        object->Load(data);
        // Bytes left over mean that writer and reader disagree about the layout.
        if (links.Failed() || links.Left() != 0)
            faults += "damaged links; ";
        if (data.Failed() || data.Left() != 0)
            faults += "damaged data, " + std::to_string(data.Left()) + " bytes left; ";
    }
    // Each pass covers all objects before the next begins, so PostLoad2 can count on every
    // PostLoad1.
    for (void (BaseObject_K::*const pass)() : { &BaseObject_K::PostLoad1, &BaseObject_K::PostLoad2, &BaseObject_K::PostLoad3 })
        for (BaseObject_K* const object : loaded)
            (object->*pass)();
    return faults;
}
