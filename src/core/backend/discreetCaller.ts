import {
  type CallableClientSettings,
  type CallableFailure,
  type CallFunction,
  createFailure,
  createFunctionCaller,
} from "./callableClient";

const UNREACHABLE = "No fue posible completar la operacion de pagos. Intenta nuevamente.";

/** Calls functions that know buyers. What screens learn of a failure says nothing about them. */
export function createDiscreetCaller(settings: CallableClientSettings): CallFunction {
  return createFunctionCaller(settings, { unreachable: UNREACHABLE, describeFailure });
}

/** Keeps only those details that screens read: the rest can hold a buyer's data. */
function describeFailure(failure: Partial<CallableFailure>): Error {
  const given = failure.details ?? (failure.customData as { details?: unknown } | undefined)?.details;
  return createFailure(failure.message || UNREACHABLE, {
    code: String(failure.code || "catalog-payments/error"),
    details: typeof given === "object" && given ? describeDetails(given) : null,
    cause: failure,
  });
}

function describeDetails(given: Partial<Record<string, unknown>>) {
  const shorten = (value: unknown) => String(value ?? "").slice(0, 120);
  const { code, diagnosticId, whatsappAvailable, productId, variantId, unitsLeft } = given;
  return {
    code: shorten(code),
    diagnosticId: shorten(diagnosticId),
    whatsappAvailable: whatsappAvailable === true,
    ...(productId
      ? { productId: String(productId), variantId: String(variantId ?? ""), unitsLeft: Number(unitsLeft) }
      : {}),
  };
}
