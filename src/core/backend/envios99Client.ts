import {
  type CallableClientSettings,
  type CallableFailure,
  type CallableMethod,
  createFailure,
  createFunctionCaller,
  createMethods,
} from "./callableClient";
import { getCarrierStatus } from "./cloudErrors";
import { envios99Unreachable } from "./envios99Unreachable";

/** Quotes and guides of the carrier 99Envios. What it answers can hold customers' data: screens see it redacted. */
const QUOTE_FAILED = "99Envios no pudo cotizar en este momento. Tus datos siguen aquí; pulsa Cotizar para reintentar.";
const RETRY_DELAY_MS = 350;
const PASSING_STATUSES = [500, 502, 503, 504];

const callableNames = {
  connectAccount: "shippingConnectAccount99Envios",
  disconnectAccount: "shippingDisconnectAccount99Envios",
  quote: "shippingQuote99Envios",
  listOfficePickupPoints: "shippingListOfficePickupPoints99Envios",
  preShipment: "shippingCreatePreShipment99Envios",
  guideStatus: "shippingGetGuideStatus99Envios",
  resetMissingGuide: "shippingResetMissingGuide99Envios",
  pdf: "shippingGetGuidePdf99Envios",
  refreshStatus: "shippingRefreshStatus99Envios",
  getNovelties: "shippingGetNovelties99Envios",
  updateNovelty: "shippingUpdateNovelty99Envios",
};

export function create99EnviosClient(settings: CallableClientSettings) {
  const call = createFunctionCaller(settings, {
    unreachable: envios99Unreachable,
    describeFailure: normalize99EnviosError,
  });
  const client = createMethods(callableNames, call);
  return { ...client, quote: retryOnce(client.quote) };
}

/** The carrier's servers fail for a moment now and then. */
function retryOnce(quote: CallableMethod): CallableMethod {
  return async <Answer>(payload?: object) => {
    try {
      return await quote<Answer>(payload);
    } catch (error) {
      if (!isPassingFailure(error)) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    try {
      return await quote<Answer>(payload);
    } catch (error) {
      if (error instanceof Error && isPassingFailure(error)) error.message = QUOTE_FAILED;
      throw error;
    }
  };
}

function isPassingFailure(error: unknown): boolean {
  const { provider } = toRecord((error as CallableFailure).details) ?? {};
  return provider === "99envios" && PASSING_STATUSES.includes(getCarrierStatus(error));
}

/** Messages that say nothing to a person: they speak of our own servers, or are a bare status such as "INTERNAL". */
const TECHNICAL_MESSAGE = /functions|httpscallable|backend seguro|^[a-z]+([_-][a-z]+)*$/i;

function normalize99EnviosError(failure: CallableFailure): unknown {
  const { message = "", code = "", details, customData } = failure;
  const given = details ?? toRecord(customData)?.details ?? customData;
  const redacted = toRecord(given) ? toRecord(redact99EnviosDetails(given)) : undefined;
  if (redacted?.provider === "99envios") {
    return createFailure(message.trim() || envios99Unreachable, { code, details: redacted, cause: failure });
  }
  if (TECHNICAL_MESSAGE.test(message)) {
    return createFailure(envios99Unreachable, { code, ...(redacted && { details: redacted }), cause: failure });
  }
  return failure;
}

const SENSITIVE_KEY =
  /authorization|bearer|token|jwt|password|contrasena|secret|credential|credencial|encrypted|email|correo|telefono|phone|address|direccion|documento|document/i;

function redact99EnviosDetails(value: unknown, key = "", level = 0): unknown {
  if (value === undefined || value === null) return value;
  if (level >= 5) return "[redactado]";
  if (Array.isArray(value)) return value.slice(0, 20).map((item) => redact99EnviosDetails(item, key, level + 1));
  if (typeof value === "object") {
    const members = Object.entries(value).slice(0, 80);
    // The street in an address is as private as the address.
    const nameFor = (name: string) => (SENSITIVE_KEY.test(key) ? key : name);
    return Object.fromEntries(
      members.map(([name, member]) => [name, redact99EnviosDetails(member, nameFor(name), level + 1)]),
    );
  }
  if (SENSITIVE_KEY.test(key)) return "[redactado]";
  return String(value)
    .replace(/Bearer\s+[\w.-]+/gi, "Bearer [redactado]")
    .replace(/(token|jwt|password|contrasena|authorization)\s*[:=]\s*[\w.@-]+/gi, "$1=[redactado]");
}

function toRecord(value: unknown): Partial<Record<string, unknown>> | undefined {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? value : undefined;
}
