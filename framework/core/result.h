// The outcome of an operation. Asynchronous operations pass it to their callbacks.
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

// An outcome whose data may have any type. Changing a copy leaves the original as it is.
template <>
class Result<void> {
public:
    // Creates a successful result. Careful: Canceled() is true for every new result, even for a successful one. If the
    // receiver checks Canceled(), call SetCanceled(false) first.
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
    // SetCanceled(bool) only sets the flag. SetCanceled(message) also makes the result fail.
    void SetCanceled(std::same_as<bool> auto canceled) { _canceled = canceled; }
    void SetCanceled(std::string message);
    void SetFailure(std::string message);
    void SetFailure(const std::vector<std::string>& messages);

    void AddMessage(std::string message) { _message.push_back(std::move(message)); }
    void AddMessage(const std::vector<std::string>& messages);
    // Adds the messages of the other result. If the other result has failed, this one fails too.
    Result& AddResult(const Result& result);
    [[nodiscard]] friend Result operator+(Result a, const Result& b) { return std::move(a.AddResult(b)); }

    void AssertError(bool condition, std::string message);
    // Called by the macro ValidateExpression: result.ValidateExpression(_button != nullptr). If the expression is false
    // or throws, the result fails. It gets a message that contains the expression or the exception.
    template <class Condition>
    void ValidateCondition(Condition&& condition, std::string_view text) {
        try {
            if (!condition()) FailExpression(text);
        } catch (...) {
            FailThrowingExpression();
        }
    }
#define ValidateExpression(...) ValidateCondition([&] { return static_cast<bool>(__VA_ARGS__); }, #__VA_ARGS__)

    // Returns "Result successful: True" or "… False", then the numbered messages.
    std::string ToString() const;

    // The type of the data. Null if this was made as a Result<> without data. Even if there is a type, Data() may be
    // null.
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

// An outcome with data of type T. It adds no fields of its own, so it can be passed as a Result<> without losing
// anything.
template <class T>
class Result : public Result<> {
public:
    Result() : Result(Result<>()) {}
    Result(T data) { SetData<T>(std::make_shared<const T>(std::move(data))); }
    // Shares the data instead of copying it. Use this for decoded messages and other large values.
    Result(std::shared_ptr<const T> data) { SetData<T>(std::move(data)); }
    // Makes a result from another outcome. The data of that outcome is available only if it has type T.
    explicit Result(Result<> untyped) : Result<>(std::move(untyped)) {
        if (DataType()) return;
        // Numbers and flags always have data: 0 or false by default.
        if constexpr (std::is_scalar_v<T>) SetData<T>(std::make_shared<const T>());
        else SetData<T>(nullptr);
    }

    // Makes a result from the outcome of another operation, but with this data.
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
    // Returns the data, or an empty value if there is none.
    const T& Data() const {
        static const T none{};
        return HasData() ? *static_cast<const T*>(_data.get()) : none;
    }
    std::shared_ptr<const T> SharedData() const {
        return HasData() ? std::static_pointer_cast<const T>(_data) : nullptr;
    }
};

}  // namespace Foundation
