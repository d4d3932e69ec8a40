import { toFields } from "../rules/cloudValues";
import { toLowerText, toText } from "../rules/text";

/** What went wrong in the cloud, read from errors of the SDK, of our functions and of the network. */
interface CloudError {
  code?: unknown;
  message?: unknown;
  details?: unknown;
  customData?: unknown;
  cause?: unknown;
}

const readError = (error: unknown): CloudError => (typeof error === "object" && error !== null ? error : {});

export function isPermissionDeniedError(error: unknown): boolean {
  const { code, message } = readError(error);
  return (
    code === "permission-denied" ||
    /permission-denied|insufficient permissions|storage\/unauthorized|permisos?/i.test(toText(message))
  );
}

/** Passes over the refusal that a device gets for another store's record, when it was admitted to one store only. */
export function passOverForeign(error: unknown): undefined {
  if (!isPermissionDeniedError(error)) throw error;
}

/** The cloud's functions don't know who calls: the session has to be renewed. */
export function isUnauthenticatedCallableError(error: unknown): boolean {
  const { code, details } = readError(error);
  const stated = toLowerText(code || (details as { code?: unknown } | null | undefined)?.code);
  return ["functions/unauthenticated", "unauthenticated"].includes(stated.trim());
}

/**
 * The details that a refusal of our functions holds for programs, beside the message for people. The reason is always
 * among them.
 */
export function getBackendErrorDetails(error: unknown): Partial<Record<string, unknown>> {
  const { details, customData, cause } = readError(error);
  const parts = [details, customData] as (Record<string, unknown> | undefined)[];
  return parts.find((part) => part?.reason) ?? (cause ? getBackendErrorDetails(cause) : {});
}

export function getBackendErrorReason(error: unknown): string {
  return toText(getBackendErrorDetails(error).reason);
}

/** The HTTP status with which the carrier answered our functions; 0 when it was never asked. */
export function getCarrierStatus(error: unknown): number {
  const { providerStatus, status } = toFields(readError(error).details);
  return Number(providerStatus || status) || 0;
}

/** Says at which step a deletion stopped. */
export function buildDeletionError(scope: string, collectionName: string, cause: unknown): Error {
  const { code, message } = readError(cause);
  const place = collectionName ? `${scope} / ${collectionName}` : scope;
  const text = `No se pudo completar el borrado en ${place}. ${toText(message)}`.trim();
  return Object.assign(new Error(text, { cause }), { code: code || "delete-failed", scope, collectionName });
}

export async function runDeletionStep<Result>(
  scope: string,
  collectionName: string,
  task: () => Promise<Result>,
): Promise<Result> {
  try {
    return await task();
  } catch (error) {
    throw buildDeletionError(scope, collectionName, error);
  }
}

/** The cloud is out of reach or asks for patience: what isn't needed should wait. */
export function isOverloadError(error: unknown): boolean {
  const { code, message } = readError(error);
  return /resource-exhausted|quota|timeout|tiempo|unavailable|offline/.test(toLowerText(message || code));
}
