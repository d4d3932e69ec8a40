/*
 * Offers one client for the catalog, its payments, stock changes and restaurants. `createMethods`
 * turns the table of names into methods, each of which hands its payload to the caller made by
 * `createFunctionCaller`. An answer comes back unwrapped; a failure is first cleaned of the SDK's
 * own words, then rebuilt by `normalizeCatalogPaymentError` with a readable message, a code and a
 * short list of details. The client holds no state of its own, so the settings alone decide how
 * calls travel.
 */
import {
  type CallableClient,
  type CallableClientSettings,
  type CallableFailure,
  createFailure,
  createFunctionCaller,
  createMethods,
} from "./callableClient";
import type { InventoryMutationRequest } from "./inventoryMutation";
import { RESTAURANT_FUNCTIONS, type RestaurantFunction } from "./restaurantFunctions";

/** The public catalog and its buyers, the store's payment gateways, changes of stock, and restaurants. */
const UNREACHABLE = "No fue posible completar la operacion de pagos. Intenta nuevamente.";

/**
 * A restaurant method has the same name as its function, so "restaurantShiftOpen" calls
 * "restaurantShiftOpen". The cast is needed because `Object.fromEntries` forgets the exact keys.
 */
const restaurantNames = Object.fromEntries(RESTAURANT_FUNCTIONS.map((name) => [name, name])) as Record<
  RestaurantFunction,
  string
>;

/**
 * Keys are the methods that callers use, values the names that the cloud knows. The restaurant
 * names are spread last, so one equal to a key above would replace it. `createMethods` freezes
 * this very object, so it can't be changed once a client exists.
 */
const callableNames = {
  getConnections: "catalogPaymentGetConnections",
  saveSettings: "catalogPaymentSaveSettings",
  saveBankAccount: "catalogPaymentSaveBankAccount",
  setBankAccountEnabled: "catalogPaymentSetBankAccountEnabled",
  deleteBankAccount: "catalogPaymentDeleteBankAccount",
  connect: "catalogPaymentConnect",
  testConnection: "catalogPaymentTestConnection",
  setEnabled: "catalogPaymentSetEnabled",
  setDefault: "catalogPaymentSetDefault",
  disconnect: "catalogPaymentDisconnect",
  quote: "catalogCheckoutQuote",
  shippingOptions: "catalogCheckoutShippingOptions",
  start: "catalogCheckoutStart",
  status: "catalogCheckoutStatus",
  cancel: "catalogCheckoutCancel",
  orderTrackingRemembered: "catalogOrderTrackingRemembered",
  orderTrackingSearch: "catalogOrderTrackingSearch",
  confirmTransfer: "catalogPaymentConfirmTransfer",
  rejectTransfer: "catalogPaymentRejectTransfer",
  cancelTransfer: "catalogPaymentCancelTransfer",
  confirmPaidOrder: "catalogPaymentConfirmPaidOrder",
  rejectPaidOrder: "catalogPaymentRejectPaidOrder",
  submitCustomerForm: "catalogPublicSubmitCustomerForm",
  getCustomerForm: "catalogPublicGetCustomerForm",
  submitOrder: "catalogPublicSubmitOrder",
  resolveOrderReservation: "catalogPublicResolveOrderReservation",
  recordCatalogAnalytics: "catalogAnalyticsRecordEvent",
  getCatalogAnalyticsSummary: "catalogAnalyticsGetSummary",
  commitInventoryMutation: "inventoryCommitMutation",
  ...restaurantNames,
};

interface StoreKey {
  ownerUid: string;
  storeId: string;
}

/** What the store decides about an order that a buyer paid or says to have paid. */
type PaymentDecision = StoreKey & { sessionId: string };

/**
 * These types are promises, not checks: the answer is only cast, so a wrong shape shows up where
 * it is read. Names that aren't listed here get the general `CallableMethod`.
 */
interface KnownMethods {
  connect(connection: object): Promise<{ authorizationUrl?: string }>;
  orderTrackingRemembered<Order>(request: {
    catalogId: string;
    references: readonly object[];
  }): Promise<{ orders?: Order[]; validSessionIds?: string[] }>;
  orderTrackingSearch<Order>(request: {
    catalogId: string;
    query: string;
    /** Of the orders that the device sent itself. */
    references: readonly object[];
  }): Promise<{ orders?: Order[] }>;
  confirmTransfer(decision: PaymentDecision): Promise<unknown>;
  rejectTransfer(decision: PaymentDecision): Promise<unknown>;
  cancelTransfer(decision: PaymentDecision): Promise<unknown>;
  confirmPaidOrder<Order>(decision: PaymentDecision): Promise<{ order?: Order }>;
  rejectPaidOrder<Order>(decision: PaymentDecision): Promise<{ order?: Order }>;
  getCustomerForm<Form>(request: { formId: string; accessToken: string }): Promise<{ form?: Form }>;
  resolveOrderReservation(reservation: StoreKey & { orderId: string; action: "consume" | "cancel" }): Promise<unknown>;
  commitInventoryMutation(mutation: InventoryMutationRequest): Promise<unknown>;
}

export type CatalogPaymentClient = CallableClient<keyof typeof callableNames, KnownMethods>;

export function createCatalogPaymentClient(settings: CallableClientSettings): CatalogPaymentClient {
  // With settings that offer no way to send, each method rejects with the plain `UNREACHABLE`
  // error, which skips `describeFailure` and so has neither code nor details.
  const call = createFunctionCaller(settings, {
    unreachable: UNREACHABLE,
    describeFailure: normalizeCatalogPaymentError,
  });
  return createMethods(callableNames, call);
}

/** Of the cloud's details only what screens read: the rest can hold a buyer's data. */
export function normalizeCatalogPaymentError(failure: Partial<CallableFailure>): Error {
  // `customData` is consulted only when `details` is null or undefined.
  const given = failure.details ?? (failure.customData as { details?: unknown } | undefined)?.details;
  // An empty message or code also falls back to the default, because `||` is used rather than
  // `??`.
  return createFailure(failure.message || UNREACHABLE, {
    code: String(failure.code || "catalog-payments/error"),
    details: typeof given === "object" && given ? describeDetails(given) : null,
    cause: failure,
  });
}

function describeDetails(given: Partial<Record<string, unknown>>) {
  // A missing value becomes an empty string, so screens can rely on text.
  const shorten = (value: unknown) => String(value ?? "").slice(0, 120);
  const { code, diagnosticId, whatsappAvailable, productId, variantId, unitsLeft } = given;
  // The product fields appear only when a product is named. A failure with productId "p1" and
  // unitsLeft 2 adds both and an empty `variantId`; a payment failure keeps just the first three
  // fields.
  return {
    code: shorten(code),
    diagnosticId: shorten(diagnosticId),
    whatsappAvailable: whatsappAvailable === true,
    ...(productId
      ? { productId: String(productId), variantId: String(variantId ?? ""), unitsLeft: Number(unitsLeft) }
      : {}),
  };
}
