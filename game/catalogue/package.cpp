/*
 * Wraps rows of the catalogue without copying their texts, items or packages: such members are
 * references into the row, so it must outlive the object. Only the times of a period are copied.
 */
#include "game/catalogue/package.h"

#include "content/gcPrizePackage.pb.h"
#include "content/gcRandomPackage.pb.h"
#include "content/gcTimeRange.pb.h"

namespace Engine {

GameContentPackage::GameContentPackage(const pellavo::Package& row)
    : Id(row.id()), Hri(row.hri()), Items(row.items()) {}

GameContentPrize::GameContentPrize(const pellavo::PrizePackage& row) : Package(row.package()) {}

GameContentRandomPackage::GameContentRandomPackage(const pellavo::RandomPackage& row)
    : Hri(row.hri()), Asset(row.asset().name()) {}

GameContentTimeRange::GameContentTimeRange(const pellavo::TimeRange& row)
    : Hri(row.hri()), Id(row.id()), StartsAt(row.startsat()), EndsAt(row.endsat()) {}

}  // namespace Engine
