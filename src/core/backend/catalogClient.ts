import { type CallableClient, type CallableClientSettings, createMethods } from "./callableClient";
import { createDiscreetCaller } from "./discreetCaller";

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
};

interface StoreKey {
  ownerUid: string;
  storeId: string;
}

/**
 * What the store decides about an order that a buyer paid or says to have paid. With the id of the order that shows the
 * payment, no other order's payment is decided.
 */
type PaymentDecision = StoreKey & { sessionId: string; orderId?: string };

interface KnownMethods {
  connect(connection: object): Promise<{ authorizationUrl?: string }>;
  orderTrackingRemembered<Order>(request: {
    catalogId: string;
    references: readonly object[];
  }): Promise<{ orders?: Order[]; validSessionIds?: string[] }>;
  orderTrackingSearch<Order>(request: {
    catalogId: string;
    query: string;
    /** References of the orders that the device sent itself. */
    references: readonly object[];
  }): Promise<{ orders?: Order[] }>;
  confirmTransfer(decision: PaymentDecision): Promise<unknown>;
  rejectTransfer(decision: PaymentDecision): Promise<unknown>;
  cancelTransfer(decision: PaymentDecision): Promise<unknown>;
  confirmPaidOrder<Order>(decision: PaymentDecision): Promise<{ order?: Order }>;
  rejectPaidOrder<Order>(decision: PaymentDecision): Promise<{ order?: Order }>;
  getCustomerForm<Form>(request: { formId: string; accessToken: string }): Promise<{ form?: Form }>;
  /** To "release" gives back the goods of an order that goes on; to "cancel" ends it. */
  resolveOrderReservation(
    reservation: StoreKey & { orderId: string; action: "consume" | "cancel" | "release" },
  ): Promise<unknown>;
}

export type CatalogClient = CallableClient<keyof typeof callableNames, KnownMethods>;

/** The public catalog, its buyers with their forms, orders and payments, and the store's accounts for these payments. */
export function createCatalogClient(settings: CallableClientSettings): CatalogClient {
  return createMethods(callableNames, createDiscreetCaller(settings));
}
