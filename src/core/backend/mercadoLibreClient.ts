import type { Fields } from "../rules/cloudValues";
import {
  type CallableClient,
  type CallableClientSettings,
  type CallableFailure,
  createFailure,
  createFunctionCaller,
  createMethods,
} from "./callableClient";

/** The store's channel on Mercado Libre. What the marketplace answers can hold a buyer's data: screens see it redacted. */
const UNREACHABLE = "No pudimos completar la operacion con Mercado Libre. Intenta nuevamente.";

const callableNames = { refreshOrder: "mercadoLibreRefreshOrder" };

/** As the cloud left them. */
interface RefreshedOrder<Order> {
  ok?: boolean;
  order?: Order;
  sale?: Order;
}

interface KnownMethods {
  refreshOrder<Order>(request: { ownerUid: string; storeId: string; orderId: string }): Promise<RefreshedOrder<Order>>;
}

type MercadoLibreClient = CallableClient<keyof typeof callableNames, KnownMethods>;

export function createMercadoLibreClient(settings: CallableClientSettings): MercadoLibreClient {
  const call = createFunctionCaller(settings, {
    unreachable: UNREACHABLE,
    describeFailure: normalizeMarketplaceError,
  });
  return createMethods(callableNames, call);
}

function normalizeMarketplaceError(failure: CallableFailure): Error {
  const customData = failure.customData as Fields | undefined;
  return createFailure(failure.message || UNREACHABLE, {
    code: failure.code || "marketplace/error",
    details: redactMarketplaceDetails(failure.details ?? customData?.details ?? customData ?? null),
    cause: failure,
  });
}

const SENSITIVE_KEY = /authorization|token|secret|credential|password|buyer|address|phone|email|document/i;
const DEEPEST_LEVEL = 4;

function redactMarketplaceDetails(value: unknown, key = "", level = 0): unknown {
  if (value === undefined || value === null) return value;
  if (SENSITIVE_KEY.test(key) || level > DEEPEST_LEVEL) return "[redactado]";
  if (Array.isArray(value)) return value.slice(0, 30).map((item) => redactMarketplaceDetails(item, key, level + 1));
  if (typeof value !== "object") return String(value).slice(0, 500);
  const members = Object.entries(value).slice(0, 80);
  return Object.fromEntries(members.map(([name, member]) => [name, redactMarketplaceDetails(member, name, level + 1)]));
}
