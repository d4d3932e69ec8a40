import { notificationDispatchCallableNames } from "../../../src/core/backend/notificationDispatchClient";
import { deletionWords } from "../../../src/core/rules/deletionWords";
import { confirmationPhrases } from "../../../src/integrations/mercadoLibre/confirmationPhrases";
import type { PlainRecord } from "../../firestore/values";
import { groups } from "./accessTable";
import { GUESTS, SCAN, WAREHOUSE } from "./askedShop";

/**
 * Who can use which function for something of the store "s1". The visitors are those of `accessTable`. Visitors count
 * as let in unless the function refuses them because they lack rights, or finds nothing for them although it exists.
 * `askedShop` has everything that is named here.
 *
 * Each function has a row. Further rows show what else somebody may ask for, or which claims aren't enough to be let
 * in.
 */
export type FunctionRow = [functions: string, who: string, request?: PlainRecord];

/** The fields by which requests name a thing of the store. */
export const thingNames =
  "orderId sessionId jobId requestId entryId accountId connectionId sourceId eventId outboxId".split(" ");

const BY_SECRET =
  "catalogCheckoutCancel catalogPublicGetCustomerForm restaurantOrderSubscribeNotifications restaurantOrderUnsubscribeNotifications";
const CHANNEL_KEEPERS = "master administrator backHome owner";
const NOTICES = Object.values(notificationDispatchCallableNames).join(" ");

/** The devices that the store has accepted. One whose profile was deleted has to be accepted again. */
const accepted = groups.store?.filter((name) => name !== "owner" && name !== "everywhere").join(" ") ?? "";

const write = (collectionName: string, id: string, data: PlainRecord = {}) => ({
  idempotencyKey: "a-new-one",
  writes: [{ collectionName, id, mode: "set", merge: true, data: { storeId: "s1", ...data } }],
  inventoryDeltas: [],
});
const nothingWritten = { idempotencyKey: "a-new-one", writes: [], inventoryDeltas: [] };

const tableOrder = { tableId: "window", idempotencyKey: "a-new-one", items: [{ productId: "soap" }] };
const atWindow = { tableCode: "1", participantId: "guest-1", tableAccessKey: "printed" };
const tomorrow = new Date(Date.now() + 24 * 60 * 60_000).toISOString().slice(0, 10);
const dinner = { actionId: "a-new-one", serviceDate: tomorrow, serviceTime: "20:00", partySize: 2 };
const arrival = { ...dinner, guestDisplayName: "Eva", guestPhone: "300 555 1234" };
const consent = { privacyConsent: true, consentVersion: "restaurant-reservation-v1" };
const booked = { entryId: GUESTS, expectedRevision: 1 };
const imported = { importId: "shipment", importItemId: "coffee", receiptId: "first", quantity: 1 };
const parcel = { orderId: "marketplace", providerId: "envia", shipmentId: "parcel" };
const scannedLine = { productId: "coffee", productName: "Café", quantity: 1, unitPrice: 0, discount: 0, taxAmount: 0 };
const original = { scanId: SCAN.id, storagePath: SCAN.original.path, documentFingerprint: SCAN.fingerprint };
const scannedInvoice = {
  scanId: SCAN.id,
  confirmed: true,
  mode: "inventory_only",
  direction: "outbound",
  accountingAction: "none",
  reconcileTargetType: "sale",
  lines: [{ ...scannedLine, associationConfirmed: true }],
  totals: { subtotal: 0, discount: 0, tax: 0, total: 0 },
  invoice: { documentType: "invoice", issuer: {} },
};

export const functionRows: FunctionRow[] = [
  // Stores. Everybody can create one in an account of their own, and can delete only that account.
  ["accountStoreCreate", "signedIn", { storeId: "new", store: {} }],
  ["accountStoreArchive accountStoreReactivate", "owner"],
  ["accountStoreSetMembership", "owner", { profileId: "cashier", enabled: true }],
  ["accountProfileListDevices accountProfileKeepDevices", "owner", { profileId: "cashier", keptRequestIds: [] }],
  ["deleteOwnStoreData", "owner", { confirmation: deletionWords.store }],
  ["deleteOwnAccountData", "owner otherOwner maker", { confirmation: deletionWords.account }],
  // Administrators from before there were lists of rights work in all stores.
  ["accountStoreAuthorizeSwitch", "administrator otherStore everywhere", { targetStoreId: "s1" }],
  [
    "accountStoreAuthorizeSwitch",
    "administrator",
    { targetStoreId: "s1", homeStoreId: "s1", profileId: "administrator" },
  ],
  ["accountStoreAuthorizeSwitch", "nobody", { targetStoreId: "s1", homeStoreId: "s2", profileId: "boss" }],

  // Letting devices in. It isn't enough to name somebody who may do so, nor that they have worked on this device
  // before.
  ["profileInviteCreateOrGet profileInviteRegenerate profileInviteDisable", "profiles"],
  ["profileInviteCreateAccessCode profileInviteCreateQrSession profileInviteListDeviceRequests", "profiles"],
  ["profileInviteApproveDevice profileInviteRejectDevice", "profiles", { requestId: "new-phone" }],
  ["profileInviteApproveDevice", "administration", { requestId: "new-phone", adminProfileId: "administrator" }],
  ["profileInviteApproveDevice", "owner", { requestId: "new-phone", adminProfileId: "boss" }],

  // Asking for access with a device.
  ["profileInviteResolve profileInviteRequestDevice", "signedIn"],
  ["profileInviteRequestDeviceWithCode", "signedIn", { code: "AAAAAA" }],
  ["profileInviteRedeemQrSession", "signedIn", { token: "A".repeat(32) }],
  ["profileInviteListProfiles profileInviteVerifyCredential profileInviteUpdateExpiredCredential", accepted],
  ["profileInviteRestoreSession profileInviteSaveOwnDetails", accepted],

  [NOTICES, "store"],
  // What only Quorvi's own staff may do, who are known by their addresses.
  ["notificationSendDeveloperTestPush", "maker"],
  ["developerInspectAccountDeletion developerListAccountTrash", "maker"],
  ["developerRestoreAccountTrash", "maker", { trashId: "backup" }],
  ["developerDeleteAccountData", "maker", { confirmation: deletionWords.clientAccount }],

  // Conversations with Quorvi's own staff.
  ["supportListThreads", "maker"],
  ["supportUpdateThreadAction", "maker", { action: "resolve" }],
  ["supportListMessages", "store maker"],
  ["supportSendMessage", "store maker", { message: { id: "a-new-one", text: "Hola" } }],
  ["supportChangeMessages", "owner", { change: { personId: "boss" } }],
  ["teamChatChange", "owner", { changes: [{ personId: "boss" }] }],
  ["teamChatChange", "store", { changes: [] }],

  // What these functions write has to obey the rules for the collections.
  ["inventoryCommitMutation", "account", nothingWritten],
  ["inventoryCommitMutation", "store", write("saved_carts", "c1")],
  ["inventoryCommitMutation", "goods", write("inventory", "coffee", { price: 1 })],
  ["inventoryCommitMutation", "nobody", write("profiles", "clerk")],
  ["inventoryCommitMutation", "store", { ...nothingWritten, buyerOrder: { id: "talked-over", isReserved: true } }],
  [
    "inventoryCommitMutation",
    "goods",
    { ...nothingWritten, inventoryDeltas: [{ productId: "coffee", stockDelta: 1 }] },
  ],
  ["inventoryStockAuditList", "goods", { productId: "coffee" }],
  ["inventoryStockAuditList", "nobody", { productId: "coffee", storeId: "s2" }],
  // The units must be those of an import that exists, not of one that somebody made up.
  ["importMoveUnits", "staff", { productId: "coffee", source: imported }],
  ["importMoveUnits", "goods", { productId: "coffee", source: { ...imported, importId: "another" } }],
  ["supplierPurchaseCancel", "staff", { purchaseId: "bought" }],
  ["supplierPurchaseCancel", "nobody", { purchaseId: "bought", storeId: "s2" }],
  ["catalogImportAnalyzeWeb catalogImportStartWeb", "goods"],
  ["catalogImportFetchImage", "goods", { images: [] }],
  ["catalogImportGetJobResult", "goods", { jobId: "reading" }],

  // Invoices from suppliers.
  ["invoiceScanListProductMatchKnowledge", "storekeeper settings administration"],
  ["invoiceScanRegisterSource", "storekeeper settings administration", original],
  ["invoiceScanCloudOcrFallback", "storekeeper settings administration", { sourceId: SCAN.id }],
  ["invoiceScanListSources", "settings administration"],
  ["invoiceScanDeleteSource", "settings administration", { sourceId: SCAN.id }],
  ["invoiceScanApplyConfirmed", "goods", scannedInvoice],

  // Buyers. None of them has an account, but some show the secret of their order or form.
  ["catalogPublicSubmitOrder catalogPublicSubmitCustomerForm catalogAnalyticsRecordEvent", "everybody"],
  ["catalogCheckoutShippingOptions catalogCheckoutQuote catalogCheckoutStart", "everybody"],
  ["catalogOrderTrackingRemembered catalogOrderTrackingSearch", "everybody"],
  ["restaurantRuntimeCapabilities restaurantGeoRuntimeCapabilities restaurantPublicMenuAvailability", "everybody"],
  ["restaurantDeliveryGeocode restaurantDeliveryQuote", "everybody"],
  ["catalogCheckoutStatus", "everybody", { sessionId: "transfer" }],
  [BY_SECRET, "everybody", { sessionId: "transfer", formId: "form", token: "push", accessToken: "secret" }],
  [BY_SECRET, "nobody", { sessionId: "transfer", formId: "form", token: "push", accessToken: "guessed" }],

  // Buyers' payments. Whoever looks after buyers' orders can reject one that is only talked over, but no transfer.
  ["catalogPaymentConfirmTransfer catalogPaymentRejectTransfer", "administration", { sessionId: "transfer" }],
  ["catalogPaymentCancelTransfer", "administration", { sessionId: "transfer" }],
  ["catalogPaymentConfirmPaidOrder catalogPaymentRejectPaidOrder", "administration", { sessionId: "paid" }],
  ["catalogPublicResolveOrderReservation", "store", { orderId: "talked-over", action: "consume" }],
  ["catalogPublicResolveOrderReservation", "store", { orderId: "talked-over", action: "release" }],
  ["catalogPublicResolveOrderReservation", "catalog cashier", { orderId: "talked-over", action: "cancel" }],
  ["catalogPublicResolveOrderReservation", "administration", { orderId: "transfer", action: "cancel" }],
  ["catalogPaymentGetConnections", "settings administration"],
  ["catalogPaymentSaveSettings catalogPaymentSaveBankAccount catalogPaymentConnect", "administration"],
  ["catalogPaymentSetBankAccountEnabled catalogPaymentDeleteBankAccount", "administration", { accountId: "savings" }],
  ["catalogPaymentTestConnection catalogPaymentSetEnabled", "administration", { connectionId: "wompi" }],
  ["catalogPaymentSetDefault catalogPaymentDisconnect", "administration", { connectionId: "wompi" }],

  // A restaurant's orders. Each profile does its own part of the work, and can't do another's by giving its name.
  ["restaurantOperationsList", "cook administration"],
  ["restaurantOrderFindClosed", "administration", { orderNumber: "R-260305-42" }],
  ["restaurantOrderSendFromInbox", "catalog cashier", { orderId: "talked-over" }],
  ["restaurantOrderUpdateStatus", "cook administration", { orderId: "dinner", nextStatus: "preparing" }],
  ["restaurantOrderUpdateStatus", "administration", { orderId: "dinner", nextStatus: "canceled", reason: "Se fue" }],
  ["restaurantOrderUpdateStatus", "administration", { orderId: "dinner", nextStatus: "canceled", profileId: "owner" }],
  ["restaurantOrderUpdateLine", "cook administration", { orderId: "dinner", lineIndex: 0, action: "start" }],
  ["restaurantOrderUpdateTicket", "cook administration", { orderId: "dinner", action: "start" }],
  ["restaurantOrderRegisterPrint", "cook administration", { orderId: "dinner" }],
  ["restaurantOrderRegisterPrint", "administration", { orderId: "dinner", printType: "reprint", reason: "Se mojó" }],
  [
    "restaurantStaffCorrectOrder",
    "administration",
    { orderId: "dinner", lineId: "line-1", quantity: 1, reason: "Una" },
  ],
  ["restaurantDeliveryAssignCourier", "administration", { orderId: "brought", courierName: "Luis" }],
  ["restaurantServiceRequestResolve", "administration", { requestId: "check" }],
  ["restaurantStaffListTables restaurantStaffCreateOrder", "seller cashier master backHome administration", tableOrder],
  ["restaurantStaffTransferTable restaurantStaffRelocateTable", "administration", { tableId: "window" }],
  // What the menu says about a dish, and what the kitchen has run out of.
  ["restaurantGastronomySaveProduct", "settings administration", { profile: { productId: "soap" } }],
  ["restaurantGastronomySetSoldOut", "cook settings administration", { productId: "soap", soldOut: true }],
  ["restaurantGastronomyRecordWaste", "cook settings administration", { quantity: 1 }],
  // Guests at a table. They show its printed code first, and then the key of their visit.
  ["restaurantTableExchangeAccess", "everybody", { ...atWindow, tableAccessKey: "printed" }],
  ["restaurantTableExchangeAccess", "nobody", { ...atWindow, tableAccessKey: "guessed" }],
  ["restaurantTableJoinSession restaurantTableFinalizeSelection restaurantTableRefreshSession", "nobody", atWindow],
  ["restaurantTableWithdrawSelection restaurantTableLeaveSession restaurantTableCreateOrder", "nobody", atWindow],
  ["restaurantTableCreateServiceRequest", "nobody", { ...atWindow, requestType: "check" }],
  ["restaurantAdminListTables", "settings administration"],
  ["restaurantAdminSaveTable", "settings administration", { tableCode: "7" }],
  ["restaurantAdminSaveTableLayout", "settings administration", { tableId: "window", layout: { x: 50, y: 50 } }],
  ["restaurantAdminRotateTableAccess", "settings administration", { tableId: "window" }],
  ["restaurantAggregatorReadiness", "settings administration"],
  // Events belong to the restaurant's settings. Whoever keeps its accounts may quote them, too.
  ["restaurantCateringList restaurantCateringSave", "settings administration", { actionId: "a-new-one" }],
  [
    "restaurantCateringSave restaurantCateringUpdateStatus restaurantCateringActivate",
    "settings administration",
    { eventId: "wedding", actionId: "a-new-one", status: "confirmed" },
  ],
  // Guests who reserve a table or wait for one. This is for those who see the room, and for those who set up how guests
  // are received.
  ["restaurantGuestFlowList restaurantGuestFlowSave", "settings administration", arrival],
  ["restaurantGuestFlowUpdateStatus", "settings administration", { ...booked, nextStatus: "confirmed" }],
  ["restaurantGuestFlowSeat", "settings administration", { ...booked, tableId: "window" }],
  ["restaurantPublicReservationCreate", "everybody", { ...arrival, ...consent }],
  // What guests owe and pay, for those who keep the accounts.
  ["restaurantAccountConfigure restaurantAccountRecordPayment", "administration", { orderId: "dinner" }],
  ["restaurantAccountReversePayment restaurantAccountWaiveRest", "administration", { orderId: "dinner" }],
  ["restaurantAccountCancelWaiver", "administration", { orderId: "dinner" }],
  ["restaurantLoyaltyLinkCheck restaurantLoyaltyRedeem", "administration", { orderId: "dinner" }],
  ["restaurantLoyaltyCancelRedemption", "administration", { orderId: "dinner" }],
  ["restaurantLoyaltyGetAccount", "administration", { customerId: "eva" }],
  // What diners like, and what they can't eat, for those who look after the customers. Cooks and waiters read only what
  // their orders contain of it.
  ["restaurantCustomerProfileGet", "cashier administration", { customerId: "eva" }],
  ["restaurantCustomerProfileSave", "cashier administration", { customerId: "eva", actionId: "a-new-one" }],
  ["restaurantShiftGetCurrent", "administration"],
  [
    "restaurantShiftOpen restaurantShiftClose restaurantShiftRecordCashMovement",
    "administration",
    { actionId: "a-new-one" },
  ],

  // The store's figures.
  ["catalogAnalyticsGetSummary", "catalog deciders", { periodDays: 7 }],
  ["restaurantAccountingExport restaurantAnalyticsSummary", "money", { periodDays: 30 }],
  ["restaurantMultiSiteSummary", "everywhere administrator owner", { periodDays: 30 }],
  ["mercadoLibreRefreshOrder", "administration", { orderId: "marketplace" }],

  // The store's listings on marketplaces. Whoever has the role of an administrator looks after them, whatever their
  // list of rights says.
  ["mercadoLibreStartConnection mercadoLibreListSellerListings mercadoLibreGetSellerListingsByIds", CHANNEL_KEEPERS],
  // This one was begun by the owner.
  ["mercadoLibreFinishConnection", "owner", { attemptId: "allowed" }],
  ["mercadoLibreGetStatus mercadoLibreRefreshAllStatus", CHANNEL_KEEPERS],
  ["mercadoLibreSyncAll", CHANNEL_KEEPERS],
  ["mercadoLibreSyncProduct", CHANNEL_KEEPERS, { productId: "coffee" }],
  ["mercadoLibreLinkListing", CHANNEL_KEEPERS, { productId: "soap", mappingRows: [] }],
  ["mercadoLibreSetSyncPaused", CHANNEL_KEEPERS, { paused: true, confirmation: confirmationPhrases.pause }],
  ["mercadoLibreUnlinkListing", CHANNEL_KEEPERS, { productId: "coffee", confirmation: confirmationPhrases.unlink }],
  ["mercadoLibreDisconnect", CHANNEL_KEEPERS, { confirmation: confirmationPhrases.disconnect }],
  ["mercadoLibreSetManagedWarehouse", CHANNEL_KEEPERS, { storeId: WAREHOUSE }],

  // Notices to customers from the store's own number, for those who keep the settings.
  ["whatsappGetStatus whatsappSavePreferences whatsappCompleteEmbeddedSignup", "settings administration"],
  ["whatsappVerifyConnection whatsappListTemplates whatsappDisconnect", "settings administration"],
  ["whatsappTestNotification", "settings administration", { to: "573001234567", eventType: "order_created" }],
  ["whatsappRetryNotification", "settings administration", { outboxId: "failed" }],

  // Parcels. Sellers can read what they cost and where they are. Guides cost money, so they are for those who keep the
  // orders. Those who keep the settings decide whose account pays, and find the other carriers' parcels there.
  ["shippingQuote99Envios shippingListOfficePickupPoints99Envios", "store"],
  ["shippingListConnectors shippingGetConnectionStatus", "store"],
  ["shippingGetGuideStatus99Envios shippingGetGuidePdf99Envios shippingRefreshStatus99Envios", "store", parcel],
  ["shippingCreatePreShipment99Envios shippingResetMissingGuide99Envios", "orders", parcel],
  ["shippingTrack shippingGetLabel", "staff", parcel],
  ["shippingCancelShipment", "orders settings", parcel],
  ["shippingConnectAccount99Envios shippingDisconnectAccount99Envios", "settings administration"],
  ["shippingConnectProvider shippingDisconnectProvider", "settings administration", { providerId: "envia" }],
];
