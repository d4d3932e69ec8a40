/*
 * Offers the shipping operations as methods and decides for each call whether it goes to the
 * 99Envios client or to a general cloud function. A call's arguments are first brought to one
 * form, a provider and a payload. Then the provider and the operation pick the way: 99Envios has
 * its own handlers for some operations, and the rest is sent to the function named in the table,
 * with the provider's id in the payload. The client keeps no state of its own between calls.
 */
import { isRecord } from "../rules/cloudValues";
import { type CallableClientSettings, createFunctionCaller } from "./callableClient";
import { create99EnviosClient } from "./envios99Client";

/** The one client that the shipping screens use: it sends each call to the carrier that it is for. */
const UNREACHABLE = "No pudimos conectar con Quorvi Envios en este momento.";
const ENVIOS_99 = "99envios";

/**
 * The keys are the operations that the client knows, since the Operation type is derived from
 * them; the values are the names under which the cloud functions are called.
 */
const callableNames = Object.freeze({
  listConnectors: "shippingListConnectors",
  getConnectionStatus: "shippingGetConnectionStatus",
  startOAuth: "shippingStartOAuth",
  connectProvider: "shippingConnectProvider",
  disconnectProvider: "shippingDisconnectProvider",
  quote: "shippingQuote",
  createShipment: "shippingCreateShipment",
  getShipment: "shippingGetShipment",
  getLabel: "shippingGetLabel",
  track: "shippingTrack",
  cancelShipment: "shippingCancelShipment",
  schedulePickup: "shippingSchedulePickup",
  createManifest: "shippingCreateManifest",
  createReturn: "shippingCreateReturn",
});

type Operation = keyof typeof callableNames;

/** The members that the client itself reads; the rest goes to the carrier as it is. */
interface ShippingPayload {
  providerId?: string;
  provider?: string;
  credentials?: object;
  shipmentRequest?: object;
  preShipmentRequest?: object;
}

/** The store's own account at 99Envios. Its password goes to the cloud and is kept nowhere here. */
interface Envios99Account {
  storeId: string;
  ownerUid: string;
  email: string;
  password: string;
}

/** Takes the provider and the payload, or a payload that names its provider. */
type ProviderMethod = <Answer = unknown>(provider?: string | object, payload?: object) => Promise<Answer>;

export function createShippingCenterClient(settings: CallableClientSettings) {
  const envios99 = create99EnviosClient(settings);
  const call = createFunctionCaller(settings, { unreachable: UNREACHABLE });

  /** Operations that 99Envios handles differently. */
  const envios99Operations: Partial<Record<Operation, <Answer>(payload: ShippingPayload) => Promise<Answer>>> = {
    // The members of credentials are lifted to the top level and win over payload members of the
    // same name. Without credentials the second spread adds nothing, so an account given flat
    // works too.
    connectProvider: (payload) => envios99.connectAccount({ ...payload, ...payload.credentials }),
    disconnectProvider: (payload) => envios99.disconnectAccount(payload),
    quote: (payload) => envios99.quote(payload),
    createShipment: (payload) => {
      // The shipment may come under either name or be the payload itself. Only null and undefined
      // fall through to the next choice, so an empty object under shipmentRequest is sent as it
      // is.
      const preShipmentRequest = payload.shipmentRequest ?? payload.preShipmentRequest ?? payload;
      return envios99.preShipment({ ...payload, preShipmentRequest });
    },
    getShipment: (payload) => envios99.guideStatus(payload),
    getLabel: (payload) => envios99.pdf(payload),
    track: (payload) => envios99.refreshStatus(payload),
  };

  // Compares the provider trimmed and in lower case, so " 99Envios " finds the handlers above.
  const route =
    (operation: Operation): ProviderMethod =>
    (first, second) => {
      const { provider, payload } = resolveProvider(first, second);
      const providerId = provider.trim().toLowerCase();
      // Undefined for another carrier, and also for 99Envios operations without a handler, such as
      // cancelShipment: those go to the general function with the providerId "99envios".
      const ownOperation = providerId === ENVIOS_99 ? envios99Operations[operation] : undefined;
      // The providerId stands last so that the cleaned id replaces one in the payload. A 99Envios
      // handler gets the payload without an added id.
      return ownOperation ? ownOperation(payload) : call(callableNames[operation], { ...payload, providerId });
    };
  // Goes to the general function for 99Envios as well, and passes the provider on as it was
  // written, neither trimmed nor in lower case.
  const callNeutral =
    (operation: Operation): ProviderMethod =>
    (first, second) => {
      const { provider, payload } = resolveProvider(first, second);
      return call(callableNames[operation], { ...payload, providerId: provider });
    };
  // Gives the provider as the first argument, which outranks a providerId inside the payload, so
  // these calls can't end up at another carrier.
  const for99Envios =
    (operation: Operation) =>
    <Answer = unknown>(payload: object = {}) =>
      route(operation)<Answer>(ENVIOS_99, payload);

  return {
    callableNames,
    // Concerns no single provider, so the payload is sent without a providerId being added.
    listConnectors: <Answer = unknown>(payload: object = {}) => call<Answer>(callableNames.listConnectors, payload),
    getConnectionStatus: callNeutral("getConnectionStatus"),
    startOAuth: callNeutral("startOAuth"),
    connectProvider: route("connectProvider"),
    disconnectProvider: route("disconnectProvider"),
    quote: route("quote"),
    createShipment: route("createShipment"),
    getShipment: route("getShipment"),
    getLabel: route("getLabel"),
    track: route("track"),
    cancelShipment: route("cancelShipment"),
    schedulePickup: route("schedulePickup"),
    createManifest: route("createManifest"),
    createReturn: route("createReturn"),

    connectAccount: (account: Envios99Account) => route("connectProvider")(ENVIOS_99, account),
    disconnectAccount: for99Envios("disconnectProvider"),
    preShipment: for99Envios("createShipment"),
    guideStatus: for99Envios("getShipment"),
    pdf: for99Envios("getLabel"),
    refreshStatus: for99Envios("track"),
    resetMissingGuide: envios99.resetMissingGuide,
    listOfficePickupPoints: envios99.listOfficePickupPoints,
    getNovelties: envios99.getNovelties,
    updateNovelty: envios99.updateNovelty,
  };
}

/**
 * Reads both ways of calling: ("abc", { weight: 1 }) gives the provider "abc" and that payload,
 * while ({ providerId: "abc", weight: 1 }) alone gives the same provider and keeps the whole
 * object as the payload.
 */
function resolveProvider(first: unknown, second: unknown): { provider: string; payload: ShippingPayload } {
  const isPayloadOnly = isRecord(first) && second === undefined;
  const given = isPayloadOnly ? first : second;
  const payload: ShippingPayload = isRecord(given) ? given : {};
  const named = isPayloadOnly ? "" : String(first ?? "");
  // Empty strings fall through as well: ("", { provider: "abc" }) gives "abc". A call that names
  // nobody goes to 99Envios.
  return { provider: named || payload.providerId || payload.provider || ENVIOS_99, payload };
}
