// Reports that could not be sent. They wait in the preferences for a better connection.
#pragma once

#include <deque>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/analytics_service.h"

namespace Foundation {

struct AnalyticsEvent {
    std::string Name;
    // Counted from 1 in each run.
    int EventId = 0;
    // In the order in which they are sent.
    std::vector<std::pair<std::string, AnalyticsValue>> Properties;

    std::string ToJsonText() const;
};
using AnalyticsEvents = std::vector<AnalyticsEvent>;

class AnalyticsLocalSave {
public:
    // Reads what earlier runs left.
    AnalyticsLocalSave();

    // When there are too many, the oldest are given up.
    void SaveBatches(std::deque<AnalyticsEvents> batches);
    bool HasRestoredAnalytics() const { return !_batches.empty(); }
    // The oldest one, and what tells it from the others.
    const AnalyticsEvents& FirstBatch() const { return _batches.front().Events; }
    int FirstBatchId() const { return _batches.front().Id; }
    void DeleteBatch(int id);

private:
    struct Batch {
        int Id;
        AnalyticsEvents Events;
        // As it is stored. Made once.
        std::string Text;
    };

    void Load();
    void Add(AnalyticsEvents events);
    void Store() const;

    std::deque<Batch> _batches;
    int _nextId = 0;
};

}  // namespace Foundation
