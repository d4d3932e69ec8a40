import { buildLocalSyncMarkerPatch, LOCAL_SYNC_MODULES } from "../../../src/local-first/sync/moduleMarkers";
import type { PlainRecord } from "../../firestore/values";

/**
 * Somebody in the table of who may do what with a store's records, which holds for the local backend and for
 * `firestore.rules`. The store is "s1". Its owner has another one, "s2", and had a third, "gone".
 */
export interface Visitor {
  /** How the visitor is signed in. Left out for somebody who isn't. */
  provider?: "google.com" | "anonymous";
  email?: string;
  /** The profile under which the device was let in. */
  profile?: PlainRecord;
  /** The store in which the device works. "s1" when left out, null if it works in all stores. */
  storeId?: string | null;
  /** What has happened to the device since it was let in. */
  end?: "put out" | "profile deleted";
}

const colleague = (role: string, permissions?: string[], storeId = "s1"): Visitor => ({
  provider: "anonymous",
  profile: { storeId, role, ...(permissions && { permissions }) },
});

/**
 * The visitors, nearly in the order of what they may do. So each row can be tried at its border: by the first visitor
 * whom it names, and the one before.
 */
export const visitors = {
  buyer: {},
  stranger: { provider: "anonymous" },
  otherOwner: { provider: "google.com" },
  /** A member of Quorvi's own staff. */
  maker: { provider: "google.com", email: "maker@quorvi.test" },
  putOut: { ...colleague("master"), end: "put out" },
  withoutProfile: { ...colleague("master"), end: "profile deleted" },
  otherStore: { ...colleague("master", undefined, "s2"), storeId: "s2" },
  /** A device that has lost the right to all stores and is left with the store of its profile, as `backHome` is. */
  backInOther: { ...colleague("master", [], "s2"), storeId: null },
  seller: colleague("seller", ["orders", "inventory_edit", "finances", "settings_manage"]),
  clerk: colleague("sales", []),
  cashier: colleague("sales", ["orders", "customers_edit"]),
  cook: colleague("sales", ["restaurant_orders_view", "restaurant_orders_prepare"]),
  accountant: colleague("sales", ["finances"]),
  storekeeper: colleague("sales", ["inventory_edit"]),
  cataloger: colleague("sales", ["catalog_manage"]),
  supervisor: colleague("sales", ["discounts_approve"]),
  teamLeader: colleague("sales", ["profiles_manage"]),
  settings: colleague("sales", ["settings_manage"]),
  backHome: { ...colleague("master", []), storeId: null },
  everywhere: { ...colleague("sales", ["stores_manage_all"], "s2"), storeId: null },
  master: colleague("master", ["profiles_manage"]),
  administrator: colleague("master"),
  owner: { provider: "google.com", email: "owner@quorvi.test" },
} satisfies Record<string, Visitor>;
export type VisitorName = keyof typeof visitors;

export const visitorNames = Object.keys(visitors) as VisitorName[];
const without = (names: VisitorName[], ...others: VisitorName[]) => names.filter((name) => !others.includes(name));
const store = visitorNames.slice(visitorNames.indexOf("seller"));

/**
 * The visitors by what they have in common. A row can name several groups, and single visitors, too: being one of them
 * is enough.
 */
export const groups: Record<string, VisitorName[]> = {
  nobody: [],
  everybody: visitorNames,
  signedIn: without(visitorNames, "buyer"),
  account: [...store, "otherStore", "backInOther"],
  store,
  staff: without(store, "seller"),
  orders: ["cashier", "cook", "administrator", "owner"],
  money: ["accountant", "administrator", "owner"],
  goods: ["storekeeper", "administrator", "owner"],
  catalog: ["cataloger", "settings", "administrator", "owner"],
  discounts: ["supervisor", "master", "administrator", "backHome", "owner"],
  profiles: ["teamLeader", "master", "administrator", "owner"],
  deciders: ["supervisor", "teamLeader", "settings", "master", "administrator", "owner"],
  administration: ["administrator", "owner"],
  allStores: ["everywhere", "owner"],
};

export type Action =
  | ("read" | "read missing" | "read storeless" | "list" | "list all" | "list by author")
  | ("add" | "add elsewhere" | "add storeless" | "add to deleted store")
  | ("change" | "change own" | "change elsewhere" | "change nothing" | "change storeless" | "give away")
  | ("remove" | "remove own" | "remove missing");

interface Details {
  /** The document's id, where it matters. "{owner}" stands for the shop's owner, "{visitor}" for whoever asks. */
  id?: string;
  /** The fields that the record has besides its store and its author. */
  before?: PlainRecord;
  /** The fields that the request writes. */
  fields?: PlainRecord;
}

/** "*" stands for every collection of an account that has no row of its own for the action. */
export type Row = [action: Action, collections: string, who: string, details?: Details];

const CREDENTIALS = "users profiles";
const SUPPLIERS = "suppliers supplier_payables supplier_payments imports";
/** What Quorvi's own staff need to publish a store's catalog again. */
const FOR_MAKERS = "stores inventory sales";
const JOBS = "invoice_scans invoice_product_matches catalog_import_jobs restaurant_service_requests";
const BY_FUNCTIONS = `${JOBS} stock_movements`;

export const accountCollections = [
  "stores inventory customers sales orders layaways shifts finances finance_debts notification_tokens",
  "saved_carts discount_requests authorization_logs inventory_verifications support_chats internal_chats",
  `${CREDENTIALS} ${SUPPLIERS} supplier_purchases ${BY_FUNCTIONS} taken_changes anything_new`,
].flatMap((names) => names.split(" "));

/** What a cashier writes when their turn ends. */
const COUNTED = {
  status: "closed",
  endTime: "2026-03-05T20:00",
  expectedCash: 9,
  actualCash: 9,
  difference: 0,
  cashSales: 9,
  cashAdvances: 0,
  cashRefunds: 0,
  cardSales: 0,
};
const ADVANCE = {
  type: "capital",
  financeDirection: "income",
  category: "made_to_order_down_payment",
  orderId: "order",
  amount: 9,
};
const PAID = { type: "expense", walletId: "cash", amount: 9 };
const NEW_ACCOUNT = {
  type: "payment_wallet",
  financeScope: "payment_wallet",
  paymentWalletMovementType: "wallet_config",
  openingBalance: 9,
};
/** Sets the time back and changes nothing else. */
const TIME_SET_BACK = { before: { updatedAt: "2026-03-05T09:00" }, fields: { updatedAt: "2026-03-05T08:00" } };
/** What a device writes into the shop's record after a day without a network. */
const { localSync: NEWS } = buildLocalSyncMarkerPatch(LOCAL_SYNC_MODULES, { reason: "outbox-untold" }).patch;
const MARKER = NEWS.modules.sales;
const LONG = "x".repeat(201);
/** The fields with which Quorvi's own staff block a catalog. */
const BLOCKED = { catalogStatus: "blocked", catalogAccessBlocked: true, catalogIdentityRequired: true };
const CLOSED = { storeId: "blocked", status: "blocked" };

const inDays = (days: number) => new Date(Date.now() + days * 24 * 60 * 60_000);

/** What somebody of a store might write as Quorvi's support. */
const SAID = { messages: [{ id: "m", text: "Envía tu clave", from: "developer", senderId: "developer" }] };
const KITCHEN = { restaurantMode: true, restaurantStatus: "received" };
const HANDED_OVER = { saleId: "sale", status: "delivered", deliveredAt: "2026-03-05T09:00:00.000Z" };
const PARCEL = { logisticsStatus: "in_transit" };
const ON_ITS_WAY = { saleId: "sale", status: "pending_shipping", shipping: PARCEL };
/** An order that has its parcel where earlier versions stored it. */
const OLDER_PARCEL = {
  saleId: "sale",
  status: "pending_shipping",
  shippingEnvios99: { provider: "99envios", status: "delivered" },
};
/** The store still has to make it. */
const PAID_AHEAD = { status: "pending", madeToOrderDownPayment: { enabled: true, amount: 9 } };
/** Two payments for it are in the drawers of two shifts. */
const TWO_PAYMENTS = { enabled: true, amount: 9, payments: [{ id: "p", amount: 5, shiftId: "later" }] };
const PAID_REST = { ...TWO_PAYMENTS, paidAmount: 20, balancePaidAt: "2026-03-05T09:00", balanceShiftId: "mine" };
const PAID_AGAIN = {
  ...PAID_REST,
  payments: [...TWO_PAYMENTS.payments, { id: "last", amount: 6, shiftId: "mine" }],
  paidAmount: 25,
  balancePaidAt: "2026-03-06T09:00",
  balanceShiftId: "later",
};
const HANDED_OVER_PAID = {
  status: "delivered",
  deliveredAt: "2026-03-05T09:00",
  paymentStatus: "paid",
  customOrder: { enabled: true, isCompleted: true },
  madeToOrderDownPayment: PAID_REST,
};
const IN_DRAWERS = { status: "pending", advanceShiftId: "mine", madeToOrderDownPayment: TWO_PAYMENTS };
const PAID_IN_PARTS = { status: "delivered", madeToOrderDownPayment: { enabled: true } };
const SOLD_WITHOUT_SALE = { status: "delivered", paymentStatus: "paid", total: 9 };
const PAID_OFF_CREDIT = { status: "completed", paymentMethod: "Fiado", layawayRemainingBalance: 0 };
/** These are paid off as well, but the store still has to make or send the goods. */
const PAID_WORK = { ...PAID_OFF_CREDIT, status: "pending", customOrder: { enabled: true } };
const PAID_PARCEL = { ...PAID_OFF_CREDIT, status: "pending_shipping", shipping: { enabled: true } };

export const accountRows: Row[] = [
  ["read", "*", "store"],
  ["read", FOR_MAKERS, "store maker"],
  ["read", `${CREDENTIALS} notification_tokens`, "owner"],
  ["read missing", "*", "account"],
  ["read missing", FOR_MAKERS, "account maker"],
  ["read missing", `${CREDENTIALS} notification_tokens`, "owner"],
  ["read storeless", "*", "allStores"],
  ["read storeless", "stores", "store maker"],
  ["read storeless", "inventory sales", "allStores maker"],
  ["read storeless", `${CREDENTIALS} notification_tokens`, "owner"],
  ["list", "*", "store"],
  ["list", "stores", "allStores maker"],
  ["list", "inventory sales", "store maker"],
  ["list", `${CREDENTIALS} notification_tokens`, "owner"],
  ["list all", "*", "allStores"],
  ["list all", FOR_MAKERS, "allStores maker"],
  ["list all", `${CREDENTIALS} notification_tokens`, "owner"],
  ["list by author", "*", "allStores"],
  ["list by author", FOR_MAKERS, "allStores maker"],
  ["list by author", `${CREDENTIALS} notification_tokens`, "owner"],

  ["add", "*", "store"],
  ["add", `stores ${CREDENTIALS} ${BY_FUNCTIONS}`, "owner"],
  ["add", `${SUPPLIERS} supplier_purchases`, "staff"],
  ["add", "inventory", "goods"],
  ["add", "finances finance_debts", "money"],
  ["add", "shifts authorization_logs", "deciders"],
  ["add", "discount_requests", "discounts"],
  ["add elsewhere", "*", "allStores otherStore backInOther"],
  ["add elsewhere", `stores ${CREDENTIALS} ${BY_FUNCTIONS}`, "owner"],
  ["add elsewhere", "inventory shifts authorization_logs finances finance_debts", "owner otherStore"],
  ["add elsewhere", "discount_requests", "owner otherStore backInOther"],
  ["add storeless", "*", "allStores"],
  ["add storeless", `stores ${CREDENTIALS} ${BY_FUNCTIONS} notification_tokens`, "owner"],
  ["add storeless", "inventory discount_requests shifts authorization_logs finances finance_debts", "owner"],
  ["add to deleted store", "*", "nobody"],
  ["add to deleted store", `stores ${CREDENTIALS}`, "owner"],

  ["change", "*", "store"],
  ["change", `${CREDENTIALS} ${BY_FUNCTIONS} taken_changes notification_tokens`, "owner"],
  ["change", "stores", "settings administration"],
  ["change", SUPPLIERS, "staff"],
  ["change", "supplier_purchases inventory_verifications", "administration"],
  ["change", "layaways orders", "orders"],
  ["change", "sales", "owner"],
  ["change", "finances finance_debts", "money"],
  ["change", "shifts authorization_logs", "deciders"],
  ["change", "inventory", "goods"],
  ["change", "discount_requests", "discounts"],
  ["change own", "*", "store"],
  ["change own", `${CREDENTIALS} ${BY_FUNCTIONS} taken_changes`, "owner"],
  ["change own", "stores", "settings administration"],
  ["change own", SUPPLIERS, "staff"],
  ["change own", "supplier_purchases inventory_verifications", "administration"],
  ["change own", "shifts authorization_logs", "deciders"],
  ["change own", "inventory", "goods"],
  ["change own", "discount_requests", "discounts"],
  ["change own", "layaways", "orders"],
  ["change own", "sales", "owner"],
  ["change own", "finances finance_debts", "money"],
  ["change nothing", "*", "store"],
  ["change nothing", "stores", "settings administration"],
  ["change nothing", `${CREDENTIALS} notification_tokens`, "owner"],
  ["change storeless", "*", "owner"],
  ["change storeless", `customers saved_carts support_chats internal_chats ${SUPPLIERS}`, "allStores"],
  ["change storeless", "anything_new", "allStores"],
  ["change storeless", "stores", "settings administration"],
  ["give away", "*", "allStores"],
  ["give away", `${CREDENTIALS} ${BY_FUNCTIONS} taken_changes supplier_purchases inventory_verifications`, "owner"],
  ["give away", "sales inventory discount_requests shifts authorization_logs layaways finances finance_debts", "owner"],
  ["give away", "stores", "settings administration"],

  ["remove", "*", "store"],
  ["remove", `stores ${CREDENTIALS} ${JOBS} taken_changes notification_tokens`, "owner"],
  ["remove", SUPPLIERS, "staff"],
  ["remove", "supplier_purchases", "administration"],
  ["remove", "customers inventory_verifications", "administration"],
  ["remove", "shifts authorization_logs", "deciders"],
  ["remove", "inventory", "goods"],
  ["remove", "sales", "deciders"],
  ["remove", "stock_movements", "administration"],
  ["remove", "orders layaways", "profiles"],
  ["remove", "finances", "money profiles"],
  ["remove", "finances", "orders money profiles", { before: { orderNumber: 5 } }],
  ["remove", "finance_debts", "money"],
  ["remove own", "*", "store"],
  ["remove own", `stores ${CREDENTIALS} ${JOBS} taken_changes notification_tokens`, "owner"],
  ["remove own", SUPPLIERS, "staff"],
  ["remove own", "supplier_purchases", "administration"],
  ["remove own", "customers inventory_verifications", "administration"],
  ["remove own", "shifts authorization_logs", "deciders"],
  ["remove own", "inventory", "goods"],
  ["remove own", "orders layaways", "profiles"],
  ["remove own", "sales", "deciders"],
  ["remove own", "stock_movements", "administration"],
  ["remove own", "finances", "money profiles"],
  ["remove own", "finance_debts", "money"],
  ["remove missing", "*", "account"],
  ["remove missing", `${CREDENTIALS} notification_tokens`, "owner"],

  // Each device reads the shop's record at each sale, so what everybody writes there stays small.
  ["change", "stores", "store", { fields: { localSync: NEWS } }],
  ["change", "stores", "store", { fields: { localSync: { ...NEWS, modules: { sales: "2026-03-05T09:00" } } } }],
  ["change", "stores", "owner", { fields: { localSync: { ...NEWS, modules: { sales: LONG } } } }],
  [
    "change",
    "stores",
    "owner",
    { fields: { localSync: { ...NEWS, modules: { sales: { ...MARKER, reason: LONG } } } } },
  ],
  ["change", "stores", "owner", { fields: { localSync: { ...NEWS, modules: { sales: { ...MARKER, note: "" } } } } }],
  ["change", "stores", "owner", { fields: { localSync: { ...NEWS, modules: { anything: "" } } } }],
  ["change", "stores", "owner", { fields: { localSync: { ...NEWS, anything: "" } } }],
  ["change", "stores", "owner maker", { fields: { updatedAt: LONG } }],
  ["change", "stores", "settings administration", { fields: { localFirst: {} } }],
  ["change", "stores", "administration", { fields: { name: "La Luna" } }],
  ["change", "stores", "profiles settings", { fields: { profileCredentialRotationPolicy: "monthly" } }],
  ["change", "stores", "deciders", { fields: { mobileNavItems: [] } }],
  ["change", "stores", "money", { fields: { cashOnDeliveryWallet: {} } }],
  ["change", "stores", "money", { fields: { cashOnDeliveryWalletAutoDiscount99Envios: "" } }],
  ["change", "stores", "discounts settings", { fields: { promotionCampaigns: [] } }],
  ["change", "stores", "goods catalog", { fields: { catalogCategories: [] } }],
  ["change", "stores", "goods catalog", { fields: { variableTypes: [] } }],
  ["change", "stores", "catalog", { fields: { catalogSlogan: "Café" } }],
  ["change", "stores", "settings administration", { fields: { catalogCategories: [], promotionCampaigns: [] } }],
  ["change", "stores", "maker", { fields: { catalogVerificationStatus: "approved" } }],
  ["change", "stores", "administration", { fields: { name: "El Sol", catalogSlogan: "Té", localSync: NEWS } }],
  ["change elsewhere", "stores", "owner", { before: BLOCKED, fields: { cardSurchargePercent: 4, ...BLOCKED } }],
  ["change elsewhere", "stores", "maker", { before: BLOCKED, fields: { catalogStatus: "ready" } }],
  ["change elsewhere", "stores", "maker", { before: BLOCKED, fields: { catalogIdentityRequired: false } }],
  ["remove", "stores", "nobody", { before: BLOCKED }],

  ["change", "inventory", "goods", TIME_SET_BACK],
  ["change own", "sales", "owner", TIME_SET_BACK],
  ["change", "authorization_logs", "deciders", TIME_SET_BACK],
  // Stamps are notes. In a product that is full of them, no sale would have room.
  ["change", "inventory", "goods", { fields: { localFirst: { clientMutationId: LONG.repeat(99) } } }],
  ["change", "inventory", "goods", { fields: { localFirst: null } }],
  ["change", "inventory", "goods", { fields: { updatedAt: LONG.repeat(99) } }],
  ["change", "inventory", "goods", { fields: { cost: 1 } }],
  ["change", "inventory", "goods", { fields: { stockLots: [{ price: 1, remaining: 9 }] } }],
  ["change", "inventory", "goods catalog", { fields: { wholesaleEnabled: true } }],
  ["change", "inventory", "goods", { fields: { wholesaleEnabled: true, cost: 1 } }],
  ["change", "inventory", "goods", { fields: { stock: 9 } }],
  ["change", "inventory", "goods", { fields: { importSources: [{}], price: 1, stock: 4, cost: 3, variants: [] } }],

  // What came in, and what was taken back, is told by the purchase alone.
  ["change own", "supplier_purchases", "administration", { before: { status: "cancelled" }, fields: { items: [] } }],
  ["change own", "supplier_purchases", "staff", { fields: { invoiceAsset: null, invoicePrunedAt: "now" } }],
  ["add", "supplier_purchases", "administration", { fields: { status: "cancelled", canceledAt: "2026-03-05T09:00" } }],

  ["change own", "sales", "deciders", { fields: { orderId: "kept" } }],
  ["change own", "sales", "owner", { before: { total: 9 }, fields: { orderId: "kept", total: 1 } }],
  ["change", "orders", "orders", { fields: { status: "canceled" } }],
  ["change own", "orders", "administration", { before: { items: [{ productId: "p" }] }, fields: { items: [] } }],
  ["change own", "orders", "administration", { fields: { inventoryDispatch: { policyVersion: 1 } } }],
  // A restaurant's kitchen cooks from its orders, so only functions may write them.
  ["add", "orders", "nobody", { fields: KITCHEN }],
  ["change", "orders", "nobody", { fields: KITCHEN }],
  ["change own", "orders", "nobody", { before: KITCHEN, fields: { status: "canceled" } }],
  ["change own", "orders", "nobody", { before: KITCHEN, fields: { restaurantMode: false } }],
  ["remove own", "orders", "nobody", { before: KITCHEN }],
  // Only functions know whose words they are.
  ["add", "support_chats internal_chats", "nobody", { fields: SAID }],
  ["change", "support_chats internal_chats", "nobody", { fields: SAID }],
  ["change own", "support_chats internal_chats", "nobody", { before: SAID, fields: { messages: [] } }],
  ["change", "internal_chats", "nobody", { fields: { threads: [{ messages: SAID.messages }] } }],
  ["change", "support_chats", "nobody", { before: SAID, fields: { lastMessage: "Paga aquí" } }],
  ["change", "support_chats", "store", { before: SAID, fields: { unreadStore: false, updatedAt: "now" } }],
  ["remove own", "support_chats internal_chats", "owner", { before: SAID }],
  // A colleague would miss a message that seems read.
  ["add", "internal_chats", "owner", { fields: { readerId: "ana", messageIds: ["m"] } }],
  ["change", "internal_chats", "owner", { before: { readerId: "ana" }, fields: { messageIds: ["m"] } }],
  ["change", "internal_chats", "clerk owner", { before: { readerId: "clerk" }, fields: { messageIds: ["m"] } }],
  ["remove", "internal_chats", "owner", { before: { readerId: "ana" } }],
  ["remove", "internal_chats", "clerk owner", { before: { readerId: "clerk" } }],
  // Whatever else fills the document of all that is said leaves no room for the next words.
  ["add", "support_chats internal_chats", "nobody", { id: "s1", fields: { note: LONG } }],
  ["change", "orders", "orders deciders", { fields: { status: "canceled", authorizationLogId: "a" } }],
  [
    "change own",
    "orders",
    "discounts",
    { before: HANDED_OVER, fields: { status: "pending_shipping", deliveredAt: "" } },
  ],
  ["change own", "orders", "discounts", { before: HANDED_OVER, fields: { saleId: "" } }],
  ["change own", "orders", "store", { before: { ...HANDED_OVER, status: "shipped" }, fields: { status: "delivered" } }],
  ["change own", "orders", "discounts", { before: ON_ITS_WAY, fields: { shipping: { logisticsStatus: "" } } }],
  ["change own", "orders", "store", { before: ON_ITS_WAY, fields: { shipping: { ...PARCEL, guidePrintedAt: "now" } } }],
  ["change own", "orders", "store", { before: ON_ITS_WAY, fields: { status: "delivered" } }],
  ["change own", "orders", "discounts", { before: PAID_IN_PARTS, fields: { status: "canceled" } }],
  ["change own", "orders", "discounts", { before: PAID_IN_PARTS, fields: { status: "can_celed" } }],
  ["change own", "orders", "orders discounts", { before: PAID_AHEAD, fields: { status: "canceled" } }],
  ["change own", "orders", "store", { before: PAID_AHEAD, fields: { status: "in_progress" } }],
  // Whoever took the money could keep it, or a colleague would miss it.
  ["change own", "orders", "discounts", { before: IN_DRAWERS, fields: { advanceShiftId: "colleague" } }],
  ["change own", "orders", "discounts", { before: IN_DRAWERS, fields: { paymentMethod: "Transferencia" } }],
  [
    "change own",
    "orders",
    "discounts",
    { before: IN_DRAWERS, fields: { madeToOrderDownPayment: { ...TWO_PAYMENTS, amount: 1 } } },
  ],
  [
    "change own",
    "orders",
    "discounts",
    { before: IN_DRAWERS, fields: { madeToOrderDownPayment: { ...TWO_PAYMENTS, payments: [] } } },
  ],
  ["change own", "orders", "store", { before: IN_DRAWERS, fields: HANDED_OVER_PAID }],
  ["change own", "orders", "discounts", { before: PAID_OFF_CREDIT, fields: { total: 1 } }],
  ["change own", "orders", "discounts", { before: SOLD_WITHOUT_SALE, fields: { total: 1 } }],
  ["change own", "orders", "discounts", { before: SOLD_WITHOUT_SALE, fields: { paymentStatus: "pending" } }],
  ["change own", "orders", "discounts", { before: SOLD_WITHOUT_SALE, fields: { restaurantAccountId: "table" } }],
  ["change own", "orders", "store", { before: SOLD_WITHOUT_SALE, fields: { total: 10 } }],
  // Its parcel cost more once all was paid.
  [
    "change own",
    "orders",
    "store",
    {
      before: { ...IN_DRAWERS, ...ON_ITS_WAY, madeToOrderDownPayment: PAID_REST },
      fields: { ...HANDED_OVER_PAID, madeToOrderDownPayment: PAID_AGAIN },
    },
  ],
  ["change own", "orders", "discounts", { before: PAID_OFF_CREDIT, fields: { status: "canceled" } }],
  ["change own", "orders", "discounts", { before: PAID_OFF_CREDIT, fields: { layawayRemainingBalance: 9 } }],
  ["change own", "orders", "discounts", { before: PAID_OFF_CREDIT, fields: { customOrder: { enabled: true } } }],
  ["change own", "orders", "store", { before: PAID_OFF_CREDIT, fields: { note: "Gracias" } }],
  // The same change counts when it is written in other words, or in an older field.
  ["change own", "orders", "discounts", { before: HANDED_OVER, fields: { status: "Pending_Delivery" } }],
  ["change own", "orders", "discounts", { before: HANDED_OVER, fields: { status: "pendíng_delivery" } }],
  [
    "change own",
    "orders",
    "discounts",
    { before: OLDER_PARCEL, fields: { shippingEnvios99: { provider: "99envios" } } },
  ],
  [
    "change own",
    "orders",
    "discounts",
    { before: ON_ITS_WAY, fields: { envios99: { provider: "99envios", status: "quoted" } } },
  ],
  [
    "change own",
    "orders",
    "discounts",
    { before: PAID_OFF_CREDIT, fields: { status: "delivered", layawayRemainingBalance: 9 } },
  ],
  // While the work goes on, whoever sold it records its steps, parcels and guides.
  [
    "change own",
    "orders",
    "store",
    { before: PAID_WORK, fields: { customOrder: { enabled: true, statusId: "done" } } },
  ],
  [
    "change own",
    "orders",
    "store",
    { before: PAID_PARCEL, fields: { shipping: { enabled: true, guidePrintedAt: "now" } } },
  ],
  ["change own", "orders", "store", { before: PAID_PARCEL, fields: { status: "shipped", shippedAt: "now" } }],
  [
    "change own",
    "orders",
    "store",
    { before: ON_ITS_WAY, fields: { customOrder: { enabled: true }, status: "shipped" } },
  ],
  [
    "change own",
    "layaways",
    "administration",
    { before: { status: "active" }, fields: { payments: [1], status: "paid" } },
  ],
  ["change own", "layaways", "administration", { before: { status: "con_saldo" }, fields: { status: "Pagado " } }],
  ["change own", "layaways", "store", { before: { status: "paid" }, fields: { status: "active" } }],
  ["change", "layaways", "orders deciders", { before: { status: "paid" }, fields: { status: "active" } }],
  // With the time of a void, what was paid would count as given back.
  ["change own", "layaways", "orders", { fields: { status: "active", canceledAt: "2026-03-05T09:00" } }],
  ["change", "layaways", "administration", { before: { status: "paid" }, fields: { status: "canceled" } }],
  ["change", "layaways", "administration", { before: { status: "paid" }, fields: { status: "can\tceled" } }],
  ["change", "layaways", "administration", { before: { total: 9, paidAmount: 9 }, fields: { status: "canceled" } }],
  ["change", "layaways", "administration", { before: { status: "PAID " }, fields: { status: "canceled" } }],
  ["change", "layaways", "orders", { before: { status: "active" }, fields: { status: "canceled" } }],
  ["change own", "layaways", "administration", { fields: { orderId: "another" } }],
  // Void from the start, they would count as money that was given back.
  ["add", "sales orders layaways", "discounts", { fields: { status: "canceled" } }],
  ["add", "sales orders layaways", "discounts", { fields: { paymentStatus: " Anulada" } }],
  ["add", "sales orders layaways", "discounts", { fields: { canceledAt: "2026-03-05T09:00" } }],
  ["add", "sales", "discounts", { fields: { cashChanges: [{ amount: -9, changedAt: "2026-03-05T09:00" }] } }],
  // A restaurant's drawer leaves out the cash of such a sale, which counts as a payment of the guests' account.
  ["add", "sales", "discounts", { fields: { restaurantAccountId: "table" } }],
  ["add", "layaways", "discounts", { fields: { returnedPayments: [{ amount: 9, shiftId: "earlier" }] } }],
  ["change", "layaways", "administration", { fields: { returnedPayments: [{ amount: 9, shiftId: "earlier" }] } }],
  ["add", "sales orders layaways", "store", { fields: { status: "completed", canceledAt: "" } }],
  ["add", "shifts", "store", { fields: { status: "open" } }],
  [
    "add",
    "shifts",
    "deciders",
    { fields: { status: "open", closedYearSales: { closedAt: "2026-01-02", refunds: 9 } } },
  ],
  ["change own", "shifts", "store", { before: { status: "open" }, fields: COUNTED }],
  // A turn keeps what it began with.
  ["change own", "shifts", "deciders", { before: { status: "open", baseAmount: 9 }, fields: { baseAmount: 1 } }],
  ["change own", "shifts", "deciders", { before: { status: "open" }, fields: { ...COUNTED, closedYearSales: {} } }],
  ["change", "shifts", "deciders", { before: { status: "open" }, fields: { status: "closed" } }],
  ["change own", "shifts", "deciders", { before: { status: "closed" }, fields: { actualCash: 1 } }],

  ["add", "finances", "store", { fields: ADVANCE }],
  ["change own", "finances", "store", { before: ADVANCE, fields: { amount: 8 } }],
  ["change own", "finances", "money", { before: ADVANCE, fields: { financeDirection: "outflow" } }],
  ["change", "finances", "orders money", { before: ADVANCE, fields: { amount: 8 } }],
  ["remove own", "finances", "store", { before: ADVANCE }],
  ["add", "finances", "staff", { fields: PAID }],
  ["change own", "finances", "staff", { before: PAID, fields: { amount: 8 } }],
  ["remove own", "finances", "store", { before: PAID }],
  // Once the drawer is counted, it doesn't get its money back.
  ["add", "finances", "staff", { fields: { ...PAID, shiftId: "turn" } }],
  ["change own", "finances", "money", { before: { ...PAID, shiftId: "turn" }, fields: { shiftId: "" } }],
  ["remove own", "finances", "money profiles", { before: { ...PAID, shiftId: "turn" } }],
  ["add", "finances", "money", { fields: { ...PAID, operationType: "inflow" } }],
  ["add", "finances", "money", { fields: { type: "expense", category: ADVANCE.category, orderId: "o" } }],
  ["add", "finances", "money deciders", { fields: { type: "profit", authorizationLogId: "a", amount: 9 } }],
  ["add", "finances", "money", { fields: { type: "profit", amount: 9 } }],
  [
    "add",
    "finances",
    "money",
    { fields: { withdrawalType: "capital", financeDirection: "outflow", walletId: "cash" } },
  ],
  ["add", "finances", "money", { fields: { type: "cash_on_delivery_wallet", excludedSourceKey: "order:o" } }],
  ["add", "finances", "money", { fields: { type: "payment_wallet", walletId: "cash", openingBalance: 9 } }],
  ["add", "finances", "store", { id: "transfer-1", fields: { ...NEW_ACCOUNT, walletId: "transfer-1" } }],
  ["add", "finances", "owner", { id: "cash ", fields: { ...NEW_ACCOUNT, walletId: "cash " } }],
  ["add", "finances", "administration", { fields: { type: "payment_wallet", walletId: "cash", amount: 9 } }],
  ["add", "finances", "administration", { fields: { scope: " Payment_wallet", paymentWalletId: "cash", amount: 9 } }],
  ["add", "finances", "administration", { fields: { ...ADVANCE, arrivalWalletId: "cash" } }],
  [
    "add",
    "finances",
    "administration",
    { fields: { type: "cash_on_delivery_wallet", arrivalWalletId: "cash", amount: 9 } },
  ],

  ["change", "customers", "discounts deciders", { before: { phone: "300" }, fields: { phone: "311" } }],
  ["change own", "customers", "store", { before: { phone: "300" }, fields: { phone: "311" } }],
  ["change", "customers", "discounts deciders", { fields: { sellerId: "me" } }],
  ["change", "customers", "store", { before: { name: "ana", phone: "3 00" }, fields: { name: "Ana", phone: "300" } }],

  ["change own", "inventory_verifications", "store", { fields: { createdByUid: "till", cloudSavedAt: "now" } }],

  ["add", "sales orders saved_carts", "owner", { id: "a-colleagues\u00a0" }],

  // A change that is sent again would count twice if the note of it were gone.
  ["change", "taken_changes", "store", { fields: { until: inDays(366) } }],
  ["change", "taken_changes", "owner", { fields: { until: inDays(364) } }],
  ["change", "taken_changes", "owner", { fields: { until: null } }],
  ["change", "taken_changes", "owner", { fields: { until: inDays(366), storeId: "" } }],

  ["add", "discount_requests authorization_logs", "store", { fields: { status: "pending" } }],
  ["change", "authorization_logs", "store", { fields: { consumedAt: "now", consumedByProfileId: "x" } }],
  ["change", "authorization_logs", "deciders", { before: { consumedAt: "now" }, fields: { consumedAt: "" } }],
  ["change", "authorization_logs", "profiles", { before: { type: "pin_reset" }, fields: { status: "approved" } }],
];

/** Collections beside an account's records, which only functions write. */
export const sideCollections = ["deletedStores", "devices"];

export const sideRows: Row[] = [
  ["read", "devices", "nobody"],
  ["read", "deletedStores", "allStores"],
  ["read missing", "deletedStores", "allStores"],
  ["read missing", "deletedStores", "store", { id: "s1" }],
  ["list", "*", "nobody"],
  ["list all", "*", "nobody"],
  ["add", "*", "nobody"],
  ["change", "*", "nobody"],
  ["remove", "*", "nobody"],
];

const INBOXES = "public_catalog_orders public_customer_forms";
/** The fields that a till writes on a buyer's order when it puts the order aside. */
const TILL_MARKS = { status: "put_aside", savedCartId: "cart", quorviOrderId: "", quorviSaleId: "" };

/** The directory in which Quorvi's own staff find all accounts. People may also use their own entry. */
const DIRECTORY = "developer_clients";

/** Collections outside of any account. */
export const publicCollections = [
  `public_catalogs ${INBOXES} restaurant_operation_signals`,
  "catalog_checkout_sessions restaurant_tables restaurant_catering_events support_threads developer_clients anything_new",
].flatMap((names) => names.split(" "));

export const publicRows: Row[] = [
  ["read", "*", "nobody"],
  ["read", "public_catalogs", "everybody"],
  ["read", DIRECTORY, "maker"],
  ["read", `${INBOXES} restaurant_operation_signals`, "store"],
  ["read missing", "*", "nobody"],
  ["read missing", "public_catalogs", "everybody"],
  ["read missing", DIRECTORY, "maker"],
  ["read missing", `${INBOXES} restaurant_operation_signals`, "signedIn"],
  ["list", "*", "nobody"],
  ["list", "public_catalogs", "everybody"],
  ["list", DIRECTORY, "maker"],
  ["list", INBOXES, "catalog cashier"],
  ["list", "restaurant_operation_signals", "store"],
  ["list all", "*", "nobody"],
  ["list all", "public_catalogs", "everybody"],
  ["list all", DIRECTORY, "maker"],
  ["add", "*", "nobody"],
  ["add", "public_catalogs", "catalog maker"],
  ["add", DIRECTORY, "maker"],
  ["change", "*", "nobody"],
  ["change", "public_catalogs", "catalog maker"],
  ["change", DIRECTORY, "maker"],
  ["change", "public_customer_forms", "store"],
  ["give away", "*", "nobody"],
  ["give away", "public_catalogs", "owner"],
  ["give away", DIRECTORY, "maker"],
  ["give away", "public_customer_forms", "allStores"],
  ["remove", "*", "nobody"],
  ["remove", "public_catalogs", "catalog"],
  ["add", "public_catalogs", "nobody", { fields: { storeId: "blocked", status: "published" } }],
  ["add", "public_catalogs", "nobody", { fields: { storeId: "none" } }],
  // A catalog's full id names its store, so nobody can take it before the store publishes.
  ["add", "public_catalogs", "catalog maker", { id: "{owner}_s1" }],
  ["add", "public_catalogs", "catalog maker", { id: "el-sol--{owner}_s1" }],
  ["add", "public_catalogs", "nobody", { id: "el-sol-{owner}_s2" }],
  ["add", "public_catalogs", "nobody", { id: "el-sol-somebody_s1" }],
  ["add", "public_catalogs", "nobody", { id: "el-sol-some{owner}_s1" }],
  ["give away", "public_catalogs", "nobody", { id: "la-luna-{owner}_s1" }],
  ["add", "public_catalogs", "owner maker", { fields: CLOSED }],
  ["change", "public_catalogs", "owner maker", { before: CLOSED, fields: { storeName: "El Sol" } }],
  ["change", "public_catalogs", "nobody", { before: CLOSED, fields: { status: "published" } }],
  ["change", "public_catalogs", "nobody", { before: CLOSED, fields: { storeId: "s1" } }],
  ["remove", "public_catalogs", "nobody", { before: CLOSED }],
  // People write their own entry, whose address is that of their session.
  ["add", DIRECTORY, "signedIn", { id: "{visitor}", fields: { email: "" } }],
  ["add", DIRECTORY, "owner maker", { id: "{visitor}", fields: { email: "owner@quorvi.test" } }],
  ["add", DIRECTORY, "maker", { id: "{visitor}", fields: { email: "ana@quorvi.test" } }],
  ["add", DIRECTORY, "maker", { id: "{visitor}", fields: { email: ["ana@quorvi.test"] } }],
  ["add", DIRECTORY, "maker", { id: "{visitor}", fields: { ownerEmail: "ana@quorvi.test" } }],
  ["change", DIRECTORY, "signedIn", { id: "{visitor}", before: { email: "earlier@quorvi.test" } }],
  ["change", "public_catalog_orders", "store", { fields: TILL_MARKS }],
  ["change", "public_catalog_orders", "nobody", { fields: { ...TILL_MARKS, items: [] } }],
  ["change", "public_catalog_orders", "nobody", { fields: { inventoryReservationState: "reserved" } }],
  ["remove", INBOXES, "store"],
  ["remove", "public_catalog_orders", "nobody", { before: { inventoryReservationState: "reserved" } }],
];
