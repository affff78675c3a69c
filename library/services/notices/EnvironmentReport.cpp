#include "library/services/notices/EnvironmentReport.h"

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/packing/PackedData.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {

EnvironmentReport::EnvironmentReport() : region(Locale::GetCurrent().GetRegion()) {
    current = this;
}

EnvironmentReport::~EnvironmentReport() {
    EnvironmentReport* self = this;
    current.compare_exchange_strong(self, nullptr);
}

bool EnvironmentReport::IsAllowed() const {
    return IsAlwaysAllowed() || region == Locale::Japan.GetRegion();
}

bool EnvironmentReport::Send(int32_t mode, int32_t value) const {
    if (!IsAllowed()) return false;
    WebResourceClient::GetInstance().BeforeReport();
    return PlatformFacade::SubmitEnvironment(PackedData::Pack(Serialize(mode, value)), mode, value);
}

Bytes EnvironmentReport::Serialize(int32_t mode, int32_t value) const {
    ByteArrayOutputStream output;
    BinarySerializer::WriteInt32(output, GameConfig::TitleNumber);
    BinarySerializer::WriteInt64(output, value);
    if (mode == 1) {
        const auto rows = GetRows();
        BinarySerializer::WriteInt32(output, static_cast<int32_t>(rows.size()));
        for (const std::vector<int64_t>& row : rows)
            BinarySerializer::WriteArray(output, Array<int64_t>::Of(row));
    }
    return output.ToByteArray();
}

}  // namespace vorel
