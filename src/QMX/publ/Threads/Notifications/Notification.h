#pragma once

#include <array>
#include <utility>

#include "QMX/publ/Base/ForeignPlugin.h"
#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// A message of the engine, which the foundation only stores and transfers.
class Notification : public Implements<I_Serializable, ForeignPlugin_imp> {
public:
    /// What the items mean is up to the engine. They travel in this order.
    struct Contents {
        std::array<long long, 2> numbers;
        std::array<String, 2> texts;
        bool flag;
        unsigned short code;

        bool operator==(Contents const&) const = default;
    };

    Notification() = default;
    explicit Notification(Contents contents) : mContents(std::move(contents)) {}

    Contents const& get_Contents() const { return mContents; }

    /// A packet that cannot be read leaves the notification as it was.
    void From(I_PacketRcv* packet, bool block) override;
    void To(I_PacketSnd* packet, bool block) const override;

private:
    // With `{}`, compilers make the constructor `noexcept`, and a lack of memory for the texts would end the process.
    Contents mContents = Contents();
};

}  // namespace qmx
