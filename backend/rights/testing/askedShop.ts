import { createHash } from "node:crypto";
import { defaultCatalogPaymentSettings } from "../../../src/catalog/payments/checkoutSettings";
import { normalizeGuestFlowEntry } from "../../../src/restaurant/guest/guestFlow";
import { type CatalogPurchase, placeCatalogOrder } from "../../catalogCheckout/catalogOrders";
import { hashTrackingToken } from "../../catalogCheckout/checkoutSessions";
import { type KeptTransferMethod, keepPaymentAccounts } from "../../catalogPayments/paymentAccounts";
import { repeatDraws } from "../../chance";
import type { Database } from "../../database";
import { openTrash } from "../../deletion/accountTrash";
import { issueAccessTicket } from "../../deviceAccess/accessTickets";
import {
  approveRequest,
  beginAccess,
  readDeviceProof,
  receiveRequest,
  refuseRequest,
} from "../../deviceAccess/deviceRequests";
import { INVITE_TABLE, type StoreInvite } from "../../deviceAccess/storeInvites";
import { type Draft, TableDraft } from "../../draft";
import { keepFile } from "../../files/storedFiles";
import type { PlainRecord } from "../../firestore/values";
import { saveAttempt } from "../../mercadoLibre/authorization";
import { saveConnection } from "../../mercadoLibre/connections";
import { keepSeller } from "../../mercadoLibre/knownSellers";
import { notToldYet, saveLink } from "../../mercadoLibre/links";
import { SELLER_TABLE, type Seller } from "../../mercadoLibre/played/sellers";
import { readText } from "../../plainData";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import { CATERING_COLLECTION } from "../../restaurant/cateringEvents";
import { keepForm, keepGuests } from "../../restaurant/guests/storedGuests";
import { findRestaurant } from "../../restaurant/openRestaurant";
import { addRestaurantOrder } from "../../restaurant/restaurantOrders";
import { SERVICE_REQUESTS } from "../../restaurant/serviceRequests";
import { TABLE_COLLECTION } from "../../restaurant/tables";
import type { SecretBox } from "../../secretBox";
import { connectStore } from "../../shipping/carrierAccounts";
import { sampleAccount } from "../../shipping/played/sampleAccounts";
import { openSupportThread } from "../../support/supportThreads";
import { connectSampleNumber } from "../../testing/whatsappNumber";
import { saveNotice } from "../../whatsapp/notices";
import { type Visitor, type VisitorName, visitors } from "./accessTable";

export const BUCKET = "files";
/** The shop belongs to the visitor "owner", whose account has the visitor's name, as all have. */
const place = { ownerUid: "owner", storeId: "s1" };

/** The record of an invoice that was scanned in the shop. */
export const SCAN = {
  id: "scan-000000000000",
  storeId: "s1",
  fingerprint: "a".repeat(64),
  original: {
    path: "invoiceScannerSources/owner/s1/2026/scan-000000000000/source.bin",
    contentType: "image/png",
    createdAt: "2026-03-05",
    expiresAt: "2099-01-01",
  },
};

/** The warehouse of the shop's seller account on the marketplace. */
export const WAREHOUSE = "1000000001";

/** The id of guests who have reserved a table in the shop. */
export const GUESTS = "2999-03-05T2000-eva";

const inviteOf = (storeId: string): StoreInvite => ({ ...place, storeId, inviteId: `to-${storeId}`, isEnabled: true });
const describeDevice = (uid: string) => ({ deviceId: uid, deviceRecoveryKey: uid.padEnd(24, "-") });

/** Returns what every request contains, whatever it is for. Each function reads what it needs. */
export function describeVisitor(name: VisitorName): PlainRecord {
  const { profile }: Visitor = visitors[name];
  return {
    ...place,
    ...describeDevice(name),
    catalogId: "faro",
    inviteId: "to-s1",
    profileId: name,
    adminProfileId: name,
    homeStoreId: profile?.storeId,
  };
}

/**
 * Creates a small shop with one of everything that a function can be asked for, and with the devices of all visitors.
 */
export function openAskedShop(database: Database): TableDraft {
  // The first random values are fixed, so that requests can name them: a request's id, a code, the content of a QR
  // code, and a backup's id.
  const draft = new TableDraft(database, repeatDraws(["new-phone", Buffer.alloc(6), Buffer.alloc(24), "backup"]));
  const [account, root] = [new PlainDocuments(draft, accountDataPath("owner")), new PlainDocuments(draft, "")];
  for (const storeId of ["s1", "s2"]) {
    account.set("stores", storeId, { name: storeId, shippingFeatureFlags: { shippingEnvia: true } });
    draft.set(INVITE_TABLE, `to-${storeId}`, inviteOf(storeId));
  }
  openSupportThread(draft, place).changeRecord({ status: "open" });
  receiveRequest(draft, inviteOf("s1"), readDeviceProof(describeDevice("new-phone"), "new-phone"), newcomer);
  for (const kind of ["code", "qr"] as const) issueAccessTicket(draft, kind, inviteOf("s1"));
  openTrash(draft, "owner");
  letVisitorsIn(draft, account);
  addBuyers(root, account);
  openRestaurant(draft, account);
  addGoods(draft, account, database.secrets);
  return draft;
}

const newcomer = { requesterName: "", deviceLabel: "", accessMethod: "link", redeemedAt: "" } as const;

/**
 * Lets in the visitors' devices: their requests are accepted, and then a profile is opened on them. Each device was in
 * the other store before, under the profile of the boss.
 */
function letVisitorsIn(draft: Draft, account: PlainDocuments): void {
  account.set("profiles", "owner", { storeId: "s1", role: "master", isOwner: true });
  const boss = { storeId: "s2", role: "master" };
  account.set("profiles", "boss", boss);
  for (const [name, { profile, storeId = "s1", end }] of Object.entries<Visitor>(visitors)) {
    if (!profile) continue;
    if (end !== "profile deleted") account.set("profiles", name, profile);
    const open = (opened: PlainRecord, profileId: string, accessTo: string | null) => {
      const proof = readDeviceProof(describeDevice(name), name);
      const received = receiveRequest(draft, inviteOf(readText(opened, "storeId")), proof, newcomer);
      const request = approveRequest(draft, received);
      beginAccess(draft, request, { ...opened, id: profileId }, accessTo);
      if (end === "put out") refuseRequest(draft, { ...request, profileId });
    };
    open(boss, "boss", null);
    open(profile, name, storeId);
  }
}

/** Adds what buyers have sent. All of them show the same secret. */
function addBuyers(root: PlainDocuments, account: PlainDocuments): void {
  const accessToken = "secret";
  account.set("inventory", "soap", { storeId: "s1", name: "Jabón", price: 5_000, stock: 9 });
  root.set("public_catalogs", "faro", place);
  root.set("public_customer_forms", "form", {
    ...place,
    accessTokenHash: createHash("sha256").update(accessToken).digest("base64url"),
  });
  const order = (id: string, payment: Pick<CatalogPurchase, "provider" | "sessionId">) =>
    placeCatalogOrder(
      { root, account },
      {
        ...place,
        ...payment,
        orderId: id,
        orderNumber: id,
        paymentMethod: "",
        customer: { name: "Eva" },
        items: [{ id: "soap", productId: "soap", name: "Jabón", price: 5_000, quantity: 1 }],
        deliveryMode: "pickup",
        trackingTokenHash: hashTrackingToken(accessToken),
      },
      root.now,
    );
  order("talked-over", { provider: "", sessionId: "" });
  order("transfer", { provider: "transfer", sessionId: "transfer" });
  order("paid", { provider: "wompi", sessionId: "paid" });
}

function openRestaurant(draft: Draft, account: PlainDocuments): void {
  const display = { advancedOperationsReady: true, advancedOperationsEnabled: true };
  const guestFlow = { enabled: true, publicReservationsEnabled: true };
  for (const storeId of ["s1", "s2"]) {
    account.merge("stores", storeId, {
      businessType: "restaurant",
      restaurant: { enabled: true, ...display, guestFlow },
    });
  }
  const restaurant = findRestaurant(draft, place);
  const soup = { name: "Ajiaco", price: 18_000, quantity: 2, manual: true };
  if (restaurant) {
    new PlainDocuments(draft, "").set(TABLE_COLLECTION, "window", { ...place, tableCode: "1", accessKey: "printed" });
    new PlainDocuments(draft, "").set(CATERING_COLLECTION, "wedding", {
      ...place,
      eventName: "Boda",
      status: "quoted",
    });
    const { guests } = keepForm(restaurant, "phone", {
      ...normalizeGuestFlowEntry({ guestDisplayName: "Eva", serviceDate: "2026-03-05", serviceTime: "20:00" }),
    });
    keepGuests(restaurant, { ...guests, id: GUESTS });
    addRestaurantOrder(restaurant, { id: "dinner", lines: [soup], details: { restaurantSource: "table" } });
    addRestaurantOrder(restaurant, { id: "brought", lines: [soup], details: { restaurantSource: "delivery" } });
  }
  account.set(SERVICE_REQUESTS, "check", { storeId: "s1", status: "open" });
  account.set("customers", "eva", { storeId: "s1", name: "Eva" });
}

function addGoods(draft: Draft, account: PlainDocuments, secrets: SecretBox): void {
  account.set("inventory", "coffee", { storeId: "s1", name: "Café", price: 9_000, stock: 5 });
  account.set("supplier_purchases", "bought", { storeId: "s1", items: [{ productId: "coffee", quantity: 1 }] });
  account.set("imports", "shipment", { storeId: "s1", items: [{ id: "coffee" }] });
  account.set("catalog_import_jobs", "reading", { storeId: "s1", status: "processing", updatedAt: draft.now });
  account.set("orders", "marketplace", {
    storeId: "s1",
    marketplace: { provider: "mercadolibre" },
    shipping: { providerId: "envia", shipmentId: "parcel" },
  });
  const description = { nickname: "", warehouses: [{ id: WAREHOUSE, description: "" }] };
  draft.set(SELLER_TABLE, "seller", { ...description, isCutOff: false } satisfies Seller);
  keepSeller(draft, { ...place, sellerId: "seller" }, description);
  const sellerPlace = { sellerId: "seller", warehouseId: WAREHOUSE, syncPaused: false, lastSyncAt: "" };
  saveConnection(draft, { ...place, ...sellerPlace });
  const attempt = { storeName: "", callerUid: "owner", returnAddress: "", answer: "code=seller" };
  saveAttempt(draft, "allowed", { ...place, ...attempt });
  const coffee = { ...place, sellerId: "seller", productId: "coffee", rows: [], isWaiting: false, told: notToldYet };
  saveLink(draft, coffee);
  openNumber(draft, secrets);
  for (const storeId of ["s1", "s2"]) {
    connectStore(draft, account, { ...place, storeId }, { email: sampleAccount.email, sealedAccess: "" });
    account.merge("stores", storeId, { shippingConnectionsSummary: { envia: { connected: true } } });
  }
  const sealedCredentials = secrets.sealRecord({});
  const gateway = {
    id: "wompi",
    provider: "wompi",
    status: "connected",
    environment: "sandbox",
    displayName: "",
  } as const;
  keepPaymentAccounts(draft, place, {
    settings: defaultCatalogPaymentSettings,
    connections: [{ ...gateway, enabled: true, isDefault: true, sealedCredentials }],
    transferMethods: [{ id: "savings", sealedNumbers: "" } as KeptTransferMethod],
  });
  const { path: name, contentType, expiresAt: retentionExpiresAt } = SCAN.original;
  account.set("invoice_scans", SCAN.id, SCAN);
  const metadata = { ...place, scanId: SCAN.id, documentFingerprint: SCAN.fingerprint, retentionExpiresAt };
  const caller = { uid: "owner", provider: "google.com" } as const;
  const upload = { caller, place: { bucket: BUCKET, name }, description: { contentType, metadata } };
  keepFile(draft, upload, new Uint8Array(1));
}

/** Connects the shop's number at WhatsApp, and adds a notice that didn't arrive. */
function openNumber(draft: Draft, secrets: SecretBox): void {
  for (const storeId of ["s1", "s2"]) connectSampleNumber(draft, secrets, { ...place, storeId }, "573005550101");
  const template = { name: "pedido_recibido", languageCode: "es_CO" };
  const notice = {
    ...place,
    id: "failed",
    eventType: "order_created",
    to: "573001234567",
    template,
    parameters: ["1"],
  };
  const failure = { status: "failed", attempts: 1, createdAt: draft.now, dueAt: "", problem: "" } as const;
  saveNotice(draft, { ...notice, ...failure });
}
