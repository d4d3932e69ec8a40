import { ServiceError } from "../errors";

/** The aggregator's own refusal, which people read as it stands. */
export function refuseAsCarrier(message: string, providerStatus = 422): ServiceError {
  const providerBody = { status: providerStatus, message };
  const details = { provider: "99envios", status: providerStatus, providerStatus, providerBody };
  return new ServiceError("FAILED_PRECONDITION", message, details);
}
