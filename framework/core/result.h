// How an operation ended. Every asynchronous operation hands one to its callback.
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "framework/engine.h"

namespace Foundation {

template <class T = void>
class Result;

using ResultCallback = std::function<void(const Result<>&)>;
template <class T>
using ResultCallbackOf = std::function<void(const Result<T>&)>;

// A value: whoever marks a result changes a copy. Data travels along, also where nobody knows its type.
template <>
class Result<void> {
public:
    // Successful, and with its cancelled flag already set: whoever has to tell the two apart clears it.
    Result() = default;
    Result(bool success, std::string message, int errorCode = 0);
    static Result Successful() { return {}; }
    static Result Failure(std::string message, int errorCode = 0) { return {false, std::move(message), errorCode}; }

    bool Success() const { return _success; }
    bool Failed() const { return !_success; }
    bool Canceled() const { return _canceled; }
    int ErrorCode() const { return _errorCode; }
    const std::vector<std::string>& Messages() const { return _message; }

    void SetSuccess(bool success) { _success = success; }
    void SetErrorCode(int errorCode) { _errorCode = errorCode; }
    // Only the flag; a text makes the result fail as well.
    void SetCanceled(std::same_as<bool> auto canceled) { _canceled = canceled; }
    void SetCanceled(std::string message);
    void SetFailure(std::string message);
    void SetFailure(const std::vector<std::string>& messages);

    void AddMessage(std::string message) { _message.push_back(std::move(message)); }
    void AddMessage(const std::vector<std::string>& messages);
    // Fails when the other one failed, and takes over its messages.
    Result& AddResult(const Result& result);
    [[nodiscard]] friend Result operator+(Result a, const Result& b) { return std::move(a.AddResult(b)); }

    void AssertError(bool condition, std::string message);
    // For result.ValidateExpression(_button != nullptr): a false or throwing expression fails the result and shows in
    // its message.
    template <class Condition>
    void ValidateCondition(Condition&& condition, std::string_view text) {
        try {
            if (!condition()) FailExpression(text);
        } catch (...) {
            FailThrowingExpression();
        }
    }
#define ValidateExpression(...) ValidateCondition([&] { return static_cast<bool>(__VA_ARGS__); }, #__VA_ARGS__)

    // "Result successful: True", then the numbered messages.
    std::string ToString() const;

    // Nothing unless it was made as a Result<T>. That one may still hold no data.
    const std::type_info* DataType() const { return _dataType; }
    const void* Data() const { return _data.get(); }

protected:
    template <class T>
    void SetData(std::shared_ptr<const T> data) {
        _dataType = &typeid(T);
        _data = std::move(data);
    }

private:
    void FailExpression(std::string_view text);
    void FailThrowingExpression();

    int _errorCode = 0;
    bool _success = true;
    bool _canceled = true;
    std::vector<std::string> _message;

protected:
    std::shared_ptr<const void> _data;
    const std::type_info* _dataType = nullptr;
};

// Typed access to the data. Adds no member, so nothing is lost when it travels as Result<>.
template <class T>
class Result : public Result<> {
public:
    Result() : Result(Result<>()) {}
    Result(T data) { SetData<T>(std::make_shared<const T>(std::move(data))); }
    // Shares a decoded message or another large value.
    Result(std::shared_ptr<const T> data) { SetData<T>(std::move(data)); }
    // The same outcome; its data stays readable when it is of this type.
    explicit Result(Result<> untyped) : Result<>(std::move(untyped)) {
        if (DataType()) return;
        // A number or flag is never absent: it is 0.
        if constexpr (std::is_scalar_v<T>) SetData<T>(std::make_shared<const T>());
        else SetData<T>(nullptr);
    }

    // Another operation's outcome, with what this one makes of its data.
    Result(Result<> outcome, std::shared_ptr<const T> data) : Result<>(std::move(outcome)) {
        SetData<T>(std::move(data));
    }
    Result(Result<> outcome, T data) : Result(std::move(outcome), std::make_shared<const T>(std::move(data))) {}

    static Result Failure(std::string message, int errorCode = 0) {
        return Result(Result<>::Failure(std::move(message), errorCode));
    }
    static Result Failure(const std::vector<std::string>& messages, int errorCode = 0) {
        Result result;
        result.SetFailure(messages);
        result.SetErrorCode(errorCode);
        return result;
    }

    [[nodiscard]] friend Result operator+(Result a, const Result<>& b) {
        a.AddResult(b);
        return a;
    }

    bool HasData() const { return _data && *_dataType == typeid(T); }
    // An empty value when there is none.
    const T& Data() const {
        static const T none{};
        return HasData() ? *static_cast<const T*>(_data.get()) : none;
    }
    std::shared_ptr<const T> SharedData() const {
        return HasData() ? std::static_pointer_cast<const T>(_data) : nullptr;
    }
};

}  // namespace Foundation
