/*
 * Loads animation clips from JSON, applies their tracks to objects and plays them over time.
 * Reading sorts keys and events by time, because the search for a key and the walk through the
 * events depend on that order. A ClipRun finds the properties that it moves once, when it is made.
 * After that, Advance moves the time and collects the events that were reached, Show writes the
 * values for that time, and Calls::Raise calls the functions last, so they see the updated object.
 */
#include "stage/motion/clip.h"

#include <cstring>

#include "stage/core/clock.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"

namespace stage {

STAGE_REGISTER(AnimationClip);

namespace {

// In seconds. Clips of this length or less don't loop.
constexpr float ShortestLoop = 1e-3f;
constexpr float LongestClip = 3600;
// A clip repeats at most this many times in one frame. Players couldn't see any more repetitions.
constexpr float MostPasses = 100;

// Compares the number of problems before and after reading, so a key with a bad time, value or
// ease is dropped as a whole. The caller goes on with the other keys.
std::optional<ClipKey> ReadKey(const Json& json, const AnimatedProperty& property, ReadContext& context) {
    if (!json.is_array() || json.size() < 2 || json.size() > 3 || !json[0].is_number()) {
        context.Report("expected [time, value] or [time, value, ease]");
        return std::nullopt;
    }
    const std::size_t problems = context.Problems().size();
    ClipKey key;
    key.time = json[0].get<float>();
    if (std::abs(key.time) > LongestClip) context.Report("a clip can't be longer than an hour");
    key.value = property.Value().Make();
    property.Value().Read(json[1], key.value.get(), context);
    // Copies the leading floats of the value, so a property with a NumberCount above 0 needs a
    // type that begins with that many floats. With a count of 0, nothing is copied and the numbers
    // stay 0.
    std::memcpy(key.numbers.data(), key.value.get(), property.NumberCount() * sizeof(float));
    if (json.size() == 3) ValueTraits<Ease>::Read(json[2], key.ease, context);
    return context.Problems().size() == problems ? std::optional(std::move(key)) : std::nullopt;
}

// Calls the operation on every component that has it, not just the first. An exception is logged
// for its component, and the remaining ones are still called.
void Raise(const AnimationClip& clip, const ClipEvent& event, Object& object) {
    bool isAnswered = false;
    // Use an index: the called function may add components.
    for (std::size_t i = 0; i < object.Components().size(); ++i) {
        Component& component = *object.Components()[i];
        const OperationInfo* operation = component.GetType().Operation(event.Call);
        if (!operation) continue;
        isAnswered = true;
        std::shared_ptr<void> argument;
        // An operation with an argument gets a newly made value even if the event has none, so it
        // never receives null merely because the clip omits the argument.
        if (operation->Argument) {
            ReadContext context;
            argument = operation->Argument->Make();
            if (event.Argument) operation->Argument->Read(*event.Argument, argument.get(), context);
        }
        try {
            (*operation)(component.Address(), argument.get());
        } catch (...) {
            LogCurrentException("clip " + clip.AssetName() + " calling " + event.Call + " on " + object.Path());
        }
    }
    if (!isAnswered)
        LogWarning("[Stage][Animation] clip " + clip.AssetName() + " calls " + event.Call + ", but no component of " +
                   object.Path() + " has such an operation");
}

}  // namespace

void ClipTrack::Show(const AnimatedProperty::Place& place, float time) const {
    if (Keys.empty()) return;
    // Finds the first key later than `time`. A key at exactly this time therefore counts as
    // reached, and of several keys at the same time, the last one wins.
    auto next =
        std::upper_bound(Keys.begin(), Keys.end(), time, [](float t, const ClipKey& key) { return t < key.time; });
    const ClipKey& last = next == Keys.begin() ? *next : *(next - 1);
    // Values that can't be blended jump: each holds until the next key is reached.
    if (Property->NumberCount() == 0) return place.Set(last.value.get());
    if (next == Keys.begin() || next == Keys.end()) return place.Set(last.numbers.data());
    // The search guarantees last.time <= time < next->time, so the divisor is above 0. With keys
    // at 0 and 0.35 and a time of 0.07, the fraction is 0.2 before the ease is applied.
    const float way = Evaluate(next->ease, (time - last.time) / (next->time - last.time));
    AnimatedProperty::Numbers numbers;
    // Blends the whole array. Numbers that the property doesn't use are 0 in both keys and stay 0.
    for (std::size_t i = 0; i < numbers.size(); ++i) numbers[i] = Lerp(last.numbers[i], next->numbers[i], way);
    place.Set(numbers.data());
}

void ValueTraits<ClipTrack>::Read(const Json& json, ClipTrack& track, ReadContext& context) {
    if (!json.is_object()) return context.Report("expected an object with a Path, a Property and Keys");
    std::string property;
    for (const auto& [field, value] : json.items()) {
        ReadContext::At at(context, field);
        if (field == "Path") detail::ReadText(value, track.Path, context);
        else if (field == "Property") detail::ReadText(value, property, context);
        else if (field != "Keys") context.Report("a track has no such key, only Path, Property and Keys");
    }
    // Keys can only be read once the property is known, since it determines their type. Fields may
    // come in any order, so the loop above only collects the names and the keys follow here.
    track.Property = AnimatedProperty::Find(property);
    if (!track.Property) return context.Report("clips can't animate the property \"" + property + "\"");

    const auto keys = json.find("Keys");
    if (keys == json.end() || !keys->is_array()) return context.Report("expected a list of Keys");
    for (std::size_t i = 0; i < keys->size(); ++i) {
        ReadContext::At list(context, "Keys");
        ReadContext::At at(context, std::to_string(i));
        if (auto key = ReadKey((*keys)[i], *track.Property, context)) track.Keys.push_back(std::move(*key));
    }
    // A stable sort keeps the file's order for equal times. Two keys at time 1 thus make a jump:
    // the value blends towards the first and becomes the second at 1.
    std::stable_sort(
        track.Keys.begin(), track.Keys.end(), [](const ClipKey& a, const ClipKey& b) { return a.time < b.time; });
}

void ValueTraits<ClipTrack>::Write(Json& json, const ClipTrack& track) {
    json = nullptr;
    if (!track.Property) return;
    Json keys = Json::array();
    for (const ClipKey& key : track.Keys) {
        keys.push_back(Json::array({key.time, track.Property->Value().Write(key.value.get())}));
        // Linear is the default of a key, so it is left out and reading restores it.
        if (key.ease != Ease::Linear) keys.back().push_back(EnumName(key.ease));
    }
    json = {{"Path", track.Path}, {"Property", track.Property->Name()}, {"Keys", std::move(keys)}};
}

void AnimationClip::OnAfterDeserialize(ReadContext& context) {
    const auto isTooLate = [](const ClipEvent& event) { return std::abs(event.Time) > LongestClip; };
    if (std::abs(Length) > LongestClip || std::any_of(Events.begin(), Events.end(), isTooLate)) {
        context.Report("a clip can't be longer than an hour");
        // A length of 0 makes the code below derive it from the remaining keys and events.
        Length = 0;
        std::erase_if(Events, isTooLate);
    }
    // Tracks without keys must go before the length is derived, because that calls Keys.back().
    // The events are sorted first for the same reason: Events.back() has to be the latest. With a
    // last key at 0.35 and a last event at 0.5, the length becomes 0.5.
    std::erase_if(Tracks, [](const ClipTrack& track) { return track.Keys.empty(); });
    std::stable_sort(
        Events.begin(), Events.end(), [](const ClipEvent& a, const ClipEvent& b) { return a.Time < b.Time; });
    if (Length <= 0) {
        for (const ClipTrack& track : Tracks) Length = std::max(Length, track.Keys.back().time);
        if (!Events.empty()) Length = std::max(Length, Events.back().Time);
    }
    // Move events that are beyond the end to the end. Otherwise they would never be called.
    for (ClipEvent& event : Events) event.Time = std::clamp(event.Time, 0.0f, Length);
}

bool AnimationClip::HasEvent(std::string_view call) const {
    return std::any_of(Events.begin(), Events.end(), [&](const ClipEvent& event) { return event.Call == call; });
}

// Looks up objects and properties on every call, unlike a ClipRun. Tracks whose object or property
// isn't found are skipped.
void AnimationClip::Sample(Object& object, float time) const {
    for (const ClipTrack& track : Tracks)
        if (Object* moved = track.Path.empty() ? &object : object.Descendant(track.Path))
            if (const auto place = track.Property->On(*moved)) track.Show(place, time);
}

// Each call shares ownership of its clip, so its event pointer stays valid even if an earlier
// function removes the run. The object is looked up again before each call and skipped if it is
// null.
void ClipRun::Calls::Raise() const {
    for (const Call& call : _calls)
        if (Object* object = call.object.Get()) stage::Raise(*call.clip, *call.event, *object);
}

// The targets point into the clip's tracks, which `_clip` keeps alive. Descendants are searched
// only here, so an object added later isn't animated by this run.
ClipRun::ClipRun(std::shared_ptr<const AnimationClip> clip, Object& object) : _clip(std::move(clip)), _object(&object) {
    if (!_clip) return;
    for (const ClipTrack& track : _clip->Tracks)
        if (Object* moved = track.Path.empty() ? _object.Get() : _object->Descendant(track.Path))
            if (const auto place = track.Property->On(*moved)) _targets.push_back({&track, place});
}

// Also resets the passes and the next event. With events at 0, 0.35 and 0.5 in a clip of length
// 0.5, a time of 0.35 leaves the second event to be called, while 0.5 leaves none.
void ClipRun::SetTime(float time) {
    _passes = 0;
    _time = std::clamp(time, 0.0f, Length());
    _nextEvent = 0;
    if (!_clip) return;
    const auto& events = _clip->Events;
    // Skip the events before this time. At the end of the clip, also skip those at the very end. But a clip of length 0
    // is still at its beginning, so it must call its events.
    const bool isAtEnd = _time > 0 && _time >= Length();
    while (_nextEvent < events.size() && (events[_nextEvent].Time < _time || isAtEnd)) ++_nextEvent;
}

// For example, two full passes and a time of 0.25 in a clip of length 0.5 give 2.5.
float ClipRun::NormalizedTime() const { return Length() > 0 ? static_cast<float>(_passes) + _time / Length() : 1; }

void ClipRun::Start() {
    _startFrame = Get<Clock>().FrameCount();
    Show();
}

bool ClipRun::Advance(float seconds, Calls& calls) {
    if (!_clip) return false;
    // In the frame of Start no time passes, but the code below still runs, so events at the
    // current time are called in that frame.
    if (_startFrame == Get<Clock>().FrameCount()) seconds = 0;
    const float length = Length();
    const bool loops = _clip->Loop && length > ShortestLoop;
    // Bounds the step, and with it the number of turns in the loops below. A clip of length 0.5
    // advances by at most 50 seconds at once.
    const float most = MostPasses * std::max(length, ShortestLoop);
    float time = _time + std::clamp(seconds, -most, most);
    if (seconds < 0) {
        while (loops && time < 0) time += length, --_passes;
        // A looping clip has wrapped by now: from 0.1, a step of -0.3 at length 0.5 gives 0.3 and
        // one pass less. Other clips stop at 0.
        _time = std::max(time, 0.0f);
        return _time > 0 || loops;
    }
    const auto& events = _clip->Events;
    // Each turn handles one pass. At length 0.5, going from 0.4 by 0.7 gives 1.1, then 0.6, then
    // 0.1, with two passes added. Events are collected before the end is tested, so those at the
    // very end are included.
    while (true) {
        for (; _nextEvent < events.size() && events[_nextEvent].Time <= time + FrameTolerance; ++_nextEvent)
            calls._calls.push_back({_clip, &events[_nextEvent], _object});
        if (time + FrameTolerance < length) break;
        if (!loops) {
            _time = length;
            return false;
        }
        // The tolerance can end a pass slightly before `length`, which would make the difference
        // negative.
        time = std::max(time - length, 0.0f);
        ++_passes;
        _nextEvent = 0;
    }
    _time = time;
    return true;
}

void ClipRun::Show() const {
    for (const Target& target : _targets)
        if (target.place) target.track->Show(target.place, _time);
}

STAGE_COMPILE(AnimationClip);

}  // namespace stage
