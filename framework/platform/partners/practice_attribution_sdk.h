/*
 * Declares the attribution partner that works through the practice server. Its id is set in the
 * constructor, so GetAppsFlyerId can answer before Start is called.
 */
#pragma once

#include "framework/platform/partners/attribution_sdk.h"
#include "framework/platform/partners/practice_connection.h"

namespace Foundation {

class PracticeAttributionSdk final : public IAttributionSdk {
public:
    explicit PracticeAttributionSdk(std::string address);

    void Start(const AppsFlyerConfig& account) override;
    std::string GetAppsFlyerId() const override { return _id; }
    void GenerateUserInviteLink(const Parameters& parameters) override;
    void SendEvent(const std::string& name, const Parameters& parameters) override;

private:
    void ResolveLink();

    // Its destruction ends the callbacks that use this object.
    PracticeConnection _connection;
    std::string _id;
};

}  // namespace Foundation
