// Analytics events that couldn't be sent. They are stored in the preferences and sent later.
#pragma once

#include <deque>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/analytics_service.h"

namespace Foundation {

struct AnalyticsEvent {
    std::string Name;
    // The number of the event, counted from 1 in each session.
    int EventId = 0;
    // The properties of the event, in the order in which they are sent.
    std::vector<std::pair<std::string, AnalyticsValue>> Properties;

    std::string ToJsonText() const;
};
using AnalyticsEvents = std::vector<AnalyticsEvent>;

class AnalyticsLocalSave {
public:
    // Reads the batches that earlier sessions have stored.
    AnalyticsLocalSave();

    // Stores batches. If there are too many, the oldest ones are dropped.
    void SaveBatches(std::deque<AnalyticsEvents> batches);
    bool HasRestoredAnalytics() const { return !_batches.empty(); }
    // The oldest batch and its id.
    const AnalyticsEvents& FirstBatch() const { return _batches.front().Events; }
    int FirstBatchId() const { return _batches.front().Id; }
    void DeleteBatch(int id);

private:
    struct Batch {
        int Id;
        AnalyticsEvents Events;
        // The text that is stored for this batch. Created only once.
        std::string Text;
    };

    void Load();
    void Add(AnalyticsEvents events);
    void Store() const;

    std::deque<Batch> _batches;
    int _nextId = 0;
};

}  // namespace Foundation
