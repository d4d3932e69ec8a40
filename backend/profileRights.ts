import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../src/core/backend/documentValues";
import { isVoid } from "../src/core/rules/orderState";
import {
  isAdministratorProfile,
  mayAsStaff,
  type PermissionHolder,
  type PermissionId,
  restaurantOperationPermissions,
} from "../src/core/rules/permissions";
import { capitalizeWords, digitsOnly, toText } from "../src/core/rules/text";
import { isLayawayPaid } from "../src/customers/credit/creditStatus";
import { isCustomOrderPaidInParts } from "../src/sales/customOrders/customOrderState";
import {
  isCorrectedInTime,
  isCorrectionRecent,
  isEditApproval,
  isOrderOver,
  isPaidOffCredit,
} from "../src/sales/records/saleCorrections";
import { getOrderIdOfSale } from "../src/sales/records/saleOrderLinks";
import { type FinanceKind, readFinanceKind } from "./financeRights";
import type { StoredDocument } from "./firestore/documents";
import type { Fields, PlainRecord } from "./firestore/values";
import { readText } from "./plainData";
import { keepsLotPrices } from "./stock/broughtLots";
import { inMoneyOf } from "./storeMoney";

/**
 * What a profile must be allowed to do before the device that it is open on may write something of its store. Its screens
 * ask the same, so only requests of somebody's own are refused here.
 *
 * | what                                       | who writes it                                                         |
 * |--------------------------------------------|-----------------------------------------------------------------------|
 * | `stores/{id}`                              | `settings_manage`; of the catalog and the products' editor also those |
 * |                                            | who work there; everybody the change markers                          |
 * | `inventory`                                | `inventory_edit`; stock goes with a sale, whoever makes it; what a    |
 * |                                            | purchase or an import brings, with its cost and lots, through a       |
 * |                                            | function, for all but sellers                                         |
 * | `orders`, `finances`                       | everybody adds and corrects their own; that of others who looks after |
 * |                                            | it. Money taken out needs `finances`; administrators put it in        |
 * | `sales`                                    | everybody adds; functions alone change them. While their order is     |
 * |                                            | open, everybody corrects their own for two days, and who looks after  |
 * |                                            | orders all of them. Once they are complete, everybody corrects their  |
 * |                                            | last one, and who approves discounts all of them; `orders_cancel`     |
 * |                                            | voids them, work that was paid in parts and handed over, and credit   |
 * |                                            | that is paid off. Nobody else opens their orders anew                 |
 * | `layaways`                                 | everybody adds; administrators take payments, and who looks after     |
 * |                                            | orders voids them while something is owed                             |
 * | `shifts`                                   | everybody opens and closes their own; the rest who may open the       |
 * |                                            | administration                                                        |
 * | `customers`                                | everybody; name, phone and document of another's who may answer       |
 * |                                            | somebody's request to change them                                     |
 * | `discount_requests`, `authorization_logs`  | everybody asks; who may approve it decides                            |
 * | `suppliers` and what they send, `imports`  | all but sellers                                                       |
 * | `finance_debts`                            | `finances`                                                            |
 * | `invoice_scans`, `invoice_product_matches` | functions, for whoever works with scanned invoices                    |
 * | `catalog_import_jobs`                      | functions, for `inventory_edit`                                       |
 * | a restaurant's `orders`,                   | functions, for who does that part of the work; not even the owner's   |
 * | `restaurant_service_requests`              | devices write the orders                                              |
 * | `inventory_verifications`                  | everybody adds; administrators delete                                 |
 * | `stock_movements`                          | functions, whenever somebody moves stock by hand; administrators      |
 * |                                            | delete them, with the store's data                                    |
 * | `public_catalogs`, files: see below        |                                                                       |
 * | anything else                              | everybody: carts, chats …                                             |
 *
 * Changes that a device made without a network arrive under whichever profile is open by then. So nothing here stops a new
 * sale, order, credit or payment with its stock; another change waits on the device for a profile that may make it.
 *
 * Reading needs no right beyond the store: the sale screen of every profile works with its customers, sales and finances.
 * Only the lists of what buyers sent are for those who answer them.
 */
export type Right = (profile: WorkingProfile) => boolean;

/** Whoever works on a device. */
export interface WorkingProfile extends PermissionHolder {
  id: string;
}

const anyOf =
  (...permissions: PermissionId[]): Right =>
  (profile) =>
    mayAsStaff(profile, ...permissions);

const either =
  (...rights: Right[]): Right =>
  (profile) =>
    rights.some((right) => right(profile));

/** The account's owner alone. */
const nobody: Right = () => false;
const staff: Right = ({ role }) => role !== "seller";
/** Who may open the administration, where requests are answered. */
const administration = anyOf("settings_manage", "profiles_manage", "discounts_approve");
const discountApprover = either(anyOf("discounts_approve"), ({ role }) => role === "master");
const orderKeeper = anyOf("orders", "orders_cancel", ...restaurantOperationPermissions);
/** Who looks after the money. */
export const accountant = anyOf("finances");
const catalogKeeper = anyOf("catalog_manage", "settings_manage");
/** Who opens the page of the catalog, which shows what its buyers do there. */
export const catalogVisitor = either(catalogKeeper, administration);
/** Who sees what buyers have ordered, and turns it down. */
export const buyerOrderKeeper = anyOf("orders", "catalog_manage", "settings_manage");
export const inventoryEditor = anyOf("inventory_edit");
/** Who may read supplier invoices with the scanner. */
export const invoiceScanner = anyOf(
  ...(["inventory_edit", "settings_manage", "invoice_scanner_use", "invoice_scanner_manage"] as const),
);
/** Who decides what a scanned invoice is for. */
export const invoiceScannerUser = anyOf("invoice_scanner_use");
/** Who sees the files of all that were scanned, and deletes them. */
export const invoiceOriginalsKeeper = anyOf("settings_manage", "invoice_scanner_manage");
export const orderManager = anyOf("orders");
/** Who brings goods from abroad into the inventory, and takes them back. */
export const importKeeper = staff;
/** Who sets up the store. */
export const settingsKeeper = anyOf("settings_manage");
/** Who asks carriers for guides: whoever sells, since a sale on delivery asks at once. */
export const shippingStaff = staff;
/** Who decides which account carriers pay to. */
export const shippingAccountKeeper = anyOf("settings_manage", "envios99_configure");
/** Who decides about buyers' transfers and paid orders, and how buyers can pay. */
export const catalogPaymentManager = anyOf("catalog_payments_manage");
/** Who sees how buyers can pay: it stands among the store's settings. */
export const catalogPaymentReader = anyOf("catalog_payments_manage", "catalog_payments_view", "settings_manage");

/** Who looks after the store's listings on marketplaces. */
export const salesChannelKeeper = either(anyOf("marketplaces_manage"), ({ role }) => role === "master");
/** Who sees how they stand. */
export const salesChannelVisitor = either(anyOf("marketplaces_view"), salesChannelKeeper);

/** Where a record stands. */
interface RecordPlace {
  id: string;
  /** The device writes it by itself, and asks no function. */
  isDirect: boolean;
  /** What else its account has, with this change or before it. */
  read(collection: string, id: string): StoredDocument | undefined;
}

interface RecordChange extends RecordPlace {
  /** Undefined for a new record. */
  before: PlainRecord | undefined;
  /** Undefined for a deleted one. */
  after: PlainRecord | undefined;
  changed: string[];
}

type RightsOfChange = (change: RecordChange) => Right[];

/** Every sending renews them. */
const STAMPS = ["updatedAt", "localFirst"];

/** All of them are needed. Neither state counts as changed where only stamps differ. */
export function listNeededRights(
  collection: string,
  before: Fields | undefined,
  after: Fields | undefined,
  place: RecordPlace,
): Right[] {
  const rule = Object.hasOwn(RECORD_RULES, collection) ? RECORD_RULES[collection] : undefined;
  if (!rule) return [];
  const changed = listChangedFields(before, after).filter((name) => !STAMPS.includes(name));
  if (changed.length === 0) {
    // Devices ask for what is newer than their last reading: an earlier time would hide somebody's change from them.
    if (!after || readTime(after) >= readTime(before)) return [];
    changed.push("updatedAt");
  }
  return rule({ ...place, before: before && decodeFields(before), after: after && decodeFields(after), changed });
}

function readTime(fields: Fields = {}): string {
  const { updatedAt } = fields;
  return updatedAt && "stringValue" in updatedAt ? updatedAt.stringValue : "";
}

export function listChangedFields(before: PlainRecord = {}, after: PlainRecord = {}): string[] {
  const names = [...new Set([...Object.keys(before), ...Object.keys(after)])];
  return names.filter((name) => !isDeepStrictEqual(before[name], after[name]));
}

/** Whether anything is another than before, besides what every sending renews. */
export const isChanged = (before: PlainRecord | undefined, after: PlainRecord | undefined): boolean =>
  listChangedFields(before, after).some((name) => !STAMPS.includes(name));

const AUTHOR_FIELDS = ["profileId", "sellerId", "createdByProfileId"];

/** Everybody adds records, and changes their own; those of others take this right. Their work can go with a profile. */
const ownWorkOr =
  (right: Right, remover = anyOf("profiles_manage")): RightsOfChange =>
  ({ before, after }) => {
    if (!before) return [];
    return [after ? either(isAuthorOf(before), right) : either(isAuthorOf(before), right, remover)];
  };

const isAuthorOf =
  (record: PlainRecord): Right =>
  ({ id }) =>
    AUTHOR_FIELDS.some((field) => record[field] === id);

/** Who voids completed sales without asking. */
const saleVoider = either(discountApprover, anyOf("orders_cancel"));

/** Of a sale's id, in that of its copy (`findDuplicateSaleGroups`). */
const COPY_PREFIX = "sale-";

/** By the rules of `saleCorrections`. */
const correctSale: RightsOfChange = (change) => {
  const { id: saleId, before, after, changed, isDirect, read } = change;
  if (!before) {
    // An earlier way of editing left such copies, and an administrator's device deletes the older of the two.
    const isCopy = saleId.startsWith(COPY_PREFIX) && read("sales", saleId.slice(COPY_PREFIX.length)) !== undefined;
    return isCopy ? [discountApprover] : [];
  }
  if (!after) return [administration];
  // Where a sale is there twice, the one that stays takes the other's order.
  if (isDirect) return [changed.every((name) => name === "orderId") ? administration : nobody];
  const { createTime, updateTime } = read("sales", saleId) ?? {};
  const isAuthor: Right = (profile) => isCorrectionRecent(createTime, updateTime) && isAuthorOf(before)(profile);
  if (isOfOpenOrder(change)) return [either(isAuthor, orderKeeper)];
  if (isVoid(after)) {
    // It may have waited for a network. The sale says when it was made by its till's clock, or else the cloud knows.
    const isInTime = [before.createdAt || before.date, createTime].some((soldAt) =>
      isCorrectedInTime(soldAt, after.canceledAt),
    );
    return [either((profile) => isInTime && isAuthor(profile), saleVoider)];
  }
  // Any other change needs a network: the cloud goes by its own clock.
  const isOwn: Right = (profile) => isCorrectedInTime(createTime, updateTime) && isAuthor(profile);
  const approvalId = changed.includes("editAuthorizationId") ? toText(after.editAuthorizationId) : "";
  const approval = approvalId && read("authorization_logs", approvalId);
  const isApproved: Right = ({ id }) => isEditApproval(approval && decodeFields(approval.fields), saleId, id);
  return [either(isOwn, discountApprover, isApproved)];
};

/**
 * Nobody has to ask before they call off what the store still has to send. The order has to be as old as the sale, or as its
 * correction at the till: any later one could have been made up for that.
 */
function isOfOpenOrder({ id, before, read }: RecordChange): boolean {
  const sale = read("sales", id);
  const order = read("orders", getOrderIdOfSale({ ...before, id }));
  return (
    sale !== undefined &&
    order !== undefined &&
    (order.createTime <= sale.createTime || isCorrectedInTime(sale.createTime, order.createTime)) &&
    !isOrderSettled(decodeFields(order.fields))
  );
}

const GONE = { status: "deleted" };

/** No sale stands for what was paid in parts, or on store credit: its money stops counting with the order. */
function isUnsold(before: PlainRecord, after: PlainRecord, read: RecordPlace["read"]): boolean {
  if (isPaidOffCredit(before)) return !isPaidOffCredit(after);
  const isVoided = !isVoid(before) && isVoid(after);
  return isVoided && isOrderOver(before) && inMoneyOfStore(before, read, () => isCustomOrderPaidInParts(before));
}

/** Whether something is still owed: 40 cents are, where the store has cents. */
function inMoneyOfStore({ storeId }: PlainRecord, read: RecordPlace["read"], isOwed: () => boolean): boolean {
  const store = read("stores", toText(storeId));
  return inMoneyOf(store && decodeFields(store.fields), isOwed);
}

const isOrderSettled = (order: PlainRecord): boolean => isVoid(order) || isOrderOver(order);

const always =
  (right: Right): RightsOfChange =>
  () => [right];

const RECORD_RULES: Record<string, RightsOfChange> = {
  stores: ({ before, after, changed }) => (before && after ? listFieldRights(STORE_FIELDS, changed) : [nobody]),
  inventory({ before, after, changed, isDirect }) {
    if (!before || !after) return [inventoryEditor];
    // A sale gives products from before there were several stores to the one that sells them.
    const isClaimed = !before.storeId;
    const edited = isClaimed ? changed.filter((name) => name !== "storeId") : changed;
    const isBrought = !isDirect && keepsLotPrices(before, after);
    return listFieldRights(isBrought ? [BROUGHT_FIELDS, ...PRODUCT_FIELDS] : PRODUCT_FIELDS, edited);
  },
  sales: correctSale,
  orders: (change) => {
    // It ends with the sale that an administrator agrees to delete.
    const { before, after, changed, read } = change;
    const isDecided = after?.status === "canceled" && changed.includes("authorizationLogId");
    const rights = ownWorkOr(isDecided ? either(orderKeeper, administration) : orderKeeper)(change);
    // Opened anew, it would let its sale be called off as one that still waits.
    const isReopened =
      before?.saleId && after && isOrderSettled(before) && !(isOrderSettled(after) && after.saleId === before.saleId);
    const isCalledOff = before && isUnsold(before, after ?? GONE, read);
    return isReopened || isCalledOff ? [...rights, after ? saleVoider : either(saleVoider, administration)] : rights;
  },
  layaways: (change) => {
    const { before, after, changed, read } = change;
    if (!before) return [];
    if (!after) return [anyOf("profiles_manage")];
    // What is still owed is for administrators to say, also of one's own sales: nobody forgives a friend.
    if (changed.some((name) => CREDIT_FACTS.includes(name))) return [isAdministratorProfile];
    // Owed again, since the sale that had paid it off is void, or was deleted by who answers requests.
    const isReopened = after.status === "active";
    if (isReopened) return ownWorkOr(either(orderKeeper, administration))(change);
    const order = read("orders", toText(before.orderId));
    const isSold = () => isLayawayPaid(before) && (!order || isPaidOffCredit(decodeFields(order.fields)));
    const isVoided = !isVoid(before) && isVoid(after);
    return isVoided && inMoneyOfStore(before, read, isSold) ? [orderKeeper, saleVoider] : [orderKeeper];
  },
  shifts({ before, after }) {
    // Whoever has counted a drawer doesn't count it again, nor one that was never opened: the next turn begins with it.
    const { status, profileId } = before ?? after ?? {};
    const isOpen = status === "open" && after !== undefined;
    return [either(({ id }) => isOpen && profileId === id, administration)];
  },
  finances: (change) => {
    const { id, before, after } = change;
    const kinds = [before, after].flatMap((finance) => (finance ? readFinanceKind({ ...finance, id }) : []));
    const isOfOrder = ORDER_LINKS.some((field) => before?.[field]);
    const keeper = isOfOrder ? either(accountant, orderKeeper) : accountant;
    const isDaysWork = kinds.every((kind) => DAYS_WORK.includes(kind));
    if (!after) return isDaysWork ? ownWorkOr(keeper)(change) : [either(keeper, anyOf("profiles_manage"))];
    return [...kinds.map((kind) => FINANCE_RIGHTS[kind]), ...(isDaysWork ? ownWorkOr(keeper)(change) : [])];
  },
  finance_debts: always(accountant),
  customers: (change) => {
    const { before, after } = change;
    if (before && !after) return [isAdministratorProfile];
    if (!before || !after || isDeepStrictEqual(identify(before), identify(after))) return [];
    return ownWorkOr(either(discountApprover, administration))(change);
  },
  /** Deleted by the sale that it was for, or by who asked. */
  discount_requests: ({ before, after }) => (after && (before || after.status !== "pending") ? [discountApprover] : []),
  authorization_logs: ({ before, after, changed }) => {
    if (!before && ["pending", "completed"].includes(readText(after ?? {}, "status"))) return [];
    // Who asked notes that the permission is used up, for good.
    if (after && !before?.consumedAt && changed.every((name) => name.startsWith("consumed"))) return [];
    return [before?.type === "pin_reset" ? anyOf("profiles_manage") : administration];
  },
  suppliers: always(staff),
  supplier_purchases: always(staff),
  supplier_payables: always(staff),
  supplier_payments: always(staff),
  imports: always(importKeeper),
  /** Whoever counts the stock closes the count; the list of those that were closed isn't theirs to shorten. */
  inventory_verifications: ({ after }) => (after ? [] : [isAdministratorProfile]),
  stock_movements: ({ after }) => [after ? nobody : isAdministratorProfile],
  invoice_scans: always(nobody),
  invoice_product_matches: always(nobody),
  catalog_import_jobs: always(nobody),
  restaurant_service_requests: always(nobody),
  public_catalogs: always(catalogKeeper),
};

/** What is owed, and the order that says whether anything is still to be done for it. */
const CREDIT_FACTS = ["total", "payments", "paidAmount", "remainingBalance", "orderId"];

const FINANCE_RIGHTS: Record<FinanceKind, Right> = {
  advance: () => true,
  newAccount: () => true,
  expense: staff,
  difference: either(accountant, administration),
  deposit: isAdministratorProfile,
  booking: accountant,
};

/** Whoever has noted it corrects it. */
const DAYS_WORK: FinanceKind[] = ["advance", "newAccount", "expense"];

/** A payment for an order, or its refund, goes with the order. */
const ORDER_LINKS = ["orderId", "saleId", "layawayId", "orderNumber"];

type FieldRights = [names: RegExp, right: Right][];

const STORE_FIELDS: FieldRights = [
  [/^(localSync|updatedAt)$/, () => true],
  [/^name$/, isAdministratorProfile],
  [/^profileCredentialRotationPolicy$/, anyOf("profiles_manage", "settings_manage")],
  [/^mobileNavItems$/, administration],
  [/^cashOnDeliveryWallet/, accountant],
  [/^promotion/, either(discountApprover, anyOf("settings_manage"))],
  [
    /^(catalogCategories|catalogWholesale\w+|catalogPhotoAspectRatio|variableTypes)$/,
    either(inventoryEditor, catalogKeeper),
  ],
  [/^(catalog|publicCustomerForm)/, catalogKeeper],
  [/./, anyOf("settings_manage")],
];

/** A purchase changes them, by its function. */
const BROUGHT_FIELDS: FieldRights[number] = [
  /^(cost|stockLots|primarySupplierId|supplierIds|supplierNameSnapshot)$/,
  staff,
];

const PRODUCT_FIELDS: FieldRights = [
  [/^wholesaleEnabled$/, either(inventoryEditor, catalogKeeper)],
  [/./, inventoryEditor],
];

function listFieldRights(fields: FieldRights, changed: string[]): Right[] {
  return changed.flatMap((name) => fields.find(([names]) => names.test(name))?.[1] ?? nobody);
}

/** Whose records not everybody in the store may write. */
export const ruledCollections = Object.keys(RECORD_RULES);

/** Whom a customer's record is about, as the screens compare it, and whose work it is. */
function identify(customer: PlainRecord): string[] {
  const { name, phone, document } = customer;
  const authors = AUTHOR_FIELDS.map((field) => toText(customer[field]));
  return [capitalizeWords(name), digitsOnly(phone), digitsOnly(document), ...authors];
}

/** Records that move stock with what changes in them, whoever makes them. */
export const movesStock = (collection: string) =>
  ["sales", "orders", "layaways", "supplier_purchases"].includes(collection);

/** Whoever voids a sale that went with its year gives its units back, and writes only that they did. */
export function listStockRights(changedCollections: string[], isReturned: boolean): Right[] {
  const tells = (name: string) => movesStock(name) || (isReturned && name === "authorization_logs");
  return changedCollections.some(tells) ? [] : [inventoryEditor];
}

/** The lists of what buyers sent. A single entry is also for whoever sells what it orders. */
export const INBOX_READERS: Record<string, Right> = {
  public_catalog_orders: buyerOrderKeeper,
  public_customer_forms: anyOf("customers_edit", "catalog_manage", "settings_manage"),
};

const FILE_RIGHTS: [path: RegExp, right: Right][] = [
  [/^inventoryMedia\//, inventoryEditor],
  [/^storeMedia\/[^/]+\/public\/profile\//, anyOf("profiles_manage")],
  [/^storeMedia\/[^/]+\/public\/category\//, either(inventoryEditor, catalogKeeper)],
  [/^(storeMedia|catalog-snapshots|premiumStores)\//, catalogKeeper],
  [/^invoiceScannerSources\//, invoiceScanner],
];

/** Photos by which the owner proves who they are. */
const IDENTITY_PHOTOS = /^storeMedia\/[^/]+\/(?!public\/)/;

/** To read a private file, besides working in its store. */
export const listReadingRights = (path: string): Right[] => (IDENTITY_PHOTOS.test(path) ? [catalogKeeper] : []);

/** To add, change or delete a file. */
export function findFileRight(path: string): Right {
  return FILE_RIGHTS.find(([paths]) => paths.test(path))?.[1] ?? staff;
}
