import { ServiceError } from "../errors";

/** Creates a refusal of the aggregator, whose text people read unchanged. */
export function refuseAsCarrier(message: string, providerStatus = 422): ServiceError {
  const providerBody = { status: providerStatus, message };
  const details = { provider: "99envios", status: providerStatus, providerStatus, providerBody };
  return new ServiceError("FAILED_PRECONDITION", message, details);
}
