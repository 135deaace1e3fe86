#include "stage/assets/place_reader.h"

#include <utility>

#include "stage/core/json.h"

namespace stage {

namespace {

// The place of a rectangle along one axis.
struct Axis {
    float anchorMin, anchorMax, pivot, position, size;
    float marginLow = 0, marginHigh = 0;
    bool isAnchored = false, isPositioned = false;

    bool IsStretched() const { return anchorMin != anchorMax; }

    // Sets the margins to those that the rectangle has now. Called before the JSON changes some of them.
    void KeepMargins() {
        if (IsStretched() || anchorMin == 0) marginLow = position - size * pivot;
        if (IsStretched()) marginHigh = -size - marginLow;
        else if (anchorMin == 1) marginHigh = -position - size * (1 - pivot);
    }

    // Computes the position and size. If no position is given, the rectangle is placed at the edge to which it is
    // anchored, with its margin in between.
    void Settle() {
        if (!isAnchored) return;
        const float shift = isPositioned ? position : 0;
        if (IsStretched()) {
            size = -marginLow - marginHigh;
            position = marginLow + size * pivot + shift;
        } else if (!isPositioned) {
            if (anchorMin == 0) position = marginLow + size * pivot;
            else if (anchorMin == 1) position = -marginHigh - size * (1 - pivot);
            else position = size * (pivot - 0.5f);
        }
    }
};

class RectReader {
public:
    RectReader(RectTransform& rect, ReadContext& context)
        : _rect(rect),
          _context(context),
          _x{rect.AnchorMin().x, rect.AnchorMax().x, rect.Pivot().x, rect.AnchoredPosition().x, rect.SizeDelta().x},
          _y{rect.AnchorMin().y, rect.AnchorMax().y, rect.Pivot().y, rect.AnchoredPosition().y, rect.SizeDelta().y} {}

    void Read(const Json& json) {
        if (json.is_string()) {
            ReadAnchorName(json.get<std::string>());
        } else if (json.is_object()) {
            for (const auto& [key, value] : json.items()) {
                ReadContext::At at(_context, key);
                ReadKey(key, value);
            }
        } else {
            return _context.Report(
                R"(expected an anchor such as "top left", or an object such as { "anchor": "top", "size": 90 })");
        }
        _x.Settle();
        _y.Settle();
        _rect.SetPivot({_x.pivot, _y.pivot});
        _rect.SetAnchors({_x.anchorMin, _y.anchorMin}, {_x.anchorMax, _y.anchorMax});
        _rect.SetSizeDelta({_x.size, _y.size});
        _rect.SetAnchoredPosition({_x.position, _y.position});
    }

private:
    void ReadKey(const std::string& key, const Json& value) {
        if (key == "anchor") {
            ReadAnchor(value);
        } else if (key == "pivot") {
            ReadPair(value, _x.pivot, _y.pivot);
        } else if (key == "size") {
            if (value.is_number()) _x.size = _y.size = value.get<float>();
            else ReadPair(value, _x.size, _y.size);
        } else if (key == "width") {
            FromJson(value, _x.size, _context);
        } else if (key == "height") {
            FromJson(value, _y.size, _context);
        } else if (key == "position") {
            ReadPair(value, _x.position, _y.position);
            _x.isPositioned = _y.isPositioned = true;
        } else if (key == "margin") {
            ReadMargin(value);
        } else if (!ReadPlace(key, value, _rect, _context)) {
            _context.Report(
                "a rectangle has no such key, only anchor, pivot, size, width, height, position, margin, rotation "
                "and scale");
        }
    }

    void ReadPair(const Json& json, float& x, float& y) {
        Vector2 pair{x, y};
        FromJson(json, pair, _context);
        x = pair.x;
        y = pair.y;
    }

    // Reads an anchor: a name, a point, or the lower left and upper right corner.
    void ReadAnchor(const Json& json) {
        _x.isAnchored = _y.isAnchored = true;
        if (json.is_string()) return ReadAnchorName(json.get<std::string>());
        const bool isArea = json.is_array() && json.size() == 2 && json[0].is_array();
        ReadPair(isArea ? json[0] : json, _x.anchorMin, _y.anchorMin);
        _x.anchorMax = _x.anchorMin;
        _y.anchorMax = _y.anchorMin;
        if (isArea) ReadPair(json[1], _x.anchorMax, _y.anchorMax);
    }

    // Reads a name such as "top", "bottom left", "stretch" or "top stretch". With "top", the rectangle is centred
    // horizontally. With "top stretch", it stretches with the width of its parent.
    void ReadAnchorName(const std::string& name) {
        _x.isAnchored = _y.isAnchored = true;
        std::optional<float> x, y;
        bool stretches = false;
        for (std::size_t begin = 0; begin < name.size();) {
            const std::size_t end = std::min(name.find(' ', begin), name.size());
            const std::string word = name.substr(begin, end - begin);
            begin = end + 1;
            if (word == "left") x = 0.0f;
            else if (word == "right") x = 1.0f;
            else if (word == "bottom") y = 0.0f;
            else if (word == "top") y = 1.0f;
            else if (word == "stretch") stretches = true;
            else if (word != "center")
                return _context.Report(
                    "\"" + name +
                    "\" is not an anchor: write one or two of top, bottom, left, right, center and stretch");
        }
        _x.anchorMin = x.value_or(stretches ? 0 : 0.5f);
        _x.anchorMax = x.value_or(stretches ? 1 : 0.5f);
        _y.anchorMin = y.value_or(stretches ? 0 : 0.5f);
        _y.anchorMax = y.value_or(stretches ? 1 : 0.5f);
    }

    // Reads one number for all sides, or an object such as { "left": 20 }. The other sides keep their margins. But if
    // the JSON has already set an anchor, their margins are 0.
    void ReadMargin(const Json& json) {
        const bool isMoved = !std::exchange(_x.isAnchored, true);
        _y.isAnchored = true;
        if (json.is_number()) {
            _x.marginLow = _x.marginHigh = _y.marginLow = _y.marginHigh = json.get<float>();
            return;
        }
        if (!json.is_object())
            return _context.Report("expected a number, or an object with left, right, top and bottom");
        if (isMoved) {
            _x.KeepMargins();
            _y.KeepMargins();
        }
        for (const auto& [side, value] : json.items()) {
            ReadContext::At at(_context, side);
            if (side == "left") FromJson(value, _x.marginLow, _context);
            else if (side == "right") FromJson(value, _x.marginHigh, _context);
            else if (side == "bottom") FromJson(value, _y.marginLow, _context);
            else if (side == "top") FromJson(value, _y.marginHigh, _context);
            else _context.Report("a margin has no such key, only left, right, top and bottom");
        }
    }

    RectTransform& _rect;
    ReadContext& _context;
    Axis _x, _y;
};

// Reads a vector. If there are only two numbers, z stays as it is.
Vector3 ReadVector(const Json& json, Vector3 value, ReadContext& context) {
    if (json.is_array() && json.size() == 2) {
        Vector2 flat;
        FromJson(json, flat, context);
        return {flat, value.z};
    }
    FromJson(json, value, context);
    return value;
}

}  // namespace

void ReadRect(const Json& json, RectTransform& rect, ReadContext& context) { RectReader(rect, context).Read(json); }

bool ReadPlace(const std::string& key, const Json& json, Transform& transform, ReadContext& context) {
    if (key == "position") {
        transform.SetLocalPosition(ReadVector(json, transform.LocalPosition(), context));
    } else if (key == "rotation") {
        // A single number is a rotation about the z axis.
        transform.SetLocalRotation(
            json.is_number() ? Vector3{0, 0, json.get<float>()} : ReadVector(json, transform.LocalRotation(), context));
    } else if (key == "scale") {
        transform.SetLocalScale(json.is_number() ? Vector3{json.get<float>(), json.get<float>(), 1}
                                                 : ReadVector(json, transform.LocalScale(), context));
    } else {
        return false;
    }
    return true;
}

}  // namespace stage
