import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../../src/core/backend/documentValues";
import { isAdministratorProfile } from "../../src/core/rules/permissions";
import { measureRecordBytes } from "../../src/core/rules/recordSize";
import { capitalizeWords, digitsOnly, toText } from "../../src/core/rules/text";
import { CLOSING_FIELDS } from "../../src/pos/register/cashTurns";
import type { Fields, PlainRecord, Value } from "../firestore/values";
import { readText } from "../plainData";
import { listBrought } from "../stock/broughtGoods";
import { keepWords } from "./chatRights";
import { correctFinance } from "./financeRights";
import { correctLayaway, correctOrder } from "./orderRights";
import {
  accountant,
  administration,
  anyOf,
  catalogKeeper,
  discountApprover,
  either,
  importKeeper,
  inventoryEditor,
  nobody,
  purchaseKeeper,
  type Right,
  staff,
} from "./profileRights";
import {
  AUTHOR_FIELDS,
  listChangedFields,
  ownWorkOr,
  type RecordPlace,
  type RightsOfChange,
  STAMPS,
} from "./recordChange";
import { correctSale, isBornVoid } from "./saleRights";
import { isShort, isShortNews } from "./storeNews";

/**
 * The rights that a profile needs before the device on which it is open may write a record of its store. The
 * application's screens check the same rights, so only requests that somebody has made up are refused here.
 *
 * | records                                    | who writes them                                                      |
 * |--------------------------------------------|----------------------------------------------------------------------|
 * | `stores/{id}`                              | Whoever has `settings_manage`. Some fields have rights of their own: |
 * |                                            | see `STORE_FIELDS`. Everybody writes the change markers, which are   |
 * |                                            | short.                                                               |
 * | `inventory`                                | Whoever has `inventory_edit`. Stock also moves with a sale, whoever  |
 * |                                            | makes it. Everybody but sellers can add a purchase or an import,     |
 * |                                            | with its costs and lots, through a function.                         |
 * | `orders`, `finances`                       | Everybody adds records and corrects their own, but not what they     |
 * |                                            | have paid out of a drawer. Whoever looks after them corrects those   |
 * |                                            | of others. Taking money out needs `finances`, and administrators put |
 * |                                            | it in. What an order has taken from the stock changes through        |
 * |                                            | functions, and it is deleted with its author's profile.              |
 * | `sales`                                    | Everybody adds sales, but only functions change them. While a sale's |
 * |                                            | order is open, everybody corrects their own for five days, and       |
 * |                                            | whoever looks after orders corrects all of them. Once they are       |
 * |                                            | complete, everybody corrects their last one, and whoever approves    |
 * |                                            | discounts corrects all of them. With `orders_cancel` they can be     |
 * |                                            | voided, and so can work that was paid in parts and handed over, and  |
 * |                                            | credit that is paid off. Nobody else reopens their orders. What a    |
 * |                                            | restaurant's guests paid changes with their account alone.           |
 * | `layaways`                                 | Everybody adds them. Administrators take payments. Whoever looks     |
 * |                                            | after orders voids them while something is owed.                     |
 * | `shifts`                                   | Everybody opens and closes their own, which keep what they began     |
 * |                                            | with. The rest is for whoever may open the administration.           |
 * | `customers`                                | Everybody. The name, phone and document of another's customer are    |
 * |                                            | for whoever may answer requests to change them.                      |
 * | `discount_requests`, `authorization_logs`  | Everybody asks, and whoever may approve the request decides.         |
 * | `suppliers` and what they send, `imports`  | Everybody but sellers. Administrators change and delete what was     |
 * |                                            | bought.                                                              |
 * | `finance_debts`                            | Whoever has `finances`.                                              |
 * | `invoice_scans`, `invoice_product_matches` | Functions, for whoever works with scanned invoices.                  |
 * | `catalog_import_jobs`                      | Functions, for whoever has `inventory_edit`.                         |
 * | a restaurant's `orders`,                   | Functions, for whoever does that part of the work. Not even the      |
 * | `restaurant_service_requests`              | owner's devices write the orders themselves.                         |
 * | `inventory_verifications`                  | Everybody adds them. Administrators change and delete them.          |
 * | `stock_movements`                          | Functions, whenever somebody moves stock by hand. Administrators     |
 * |                                            | delete them, together with the store's data.                         |
 * | `taken_changes`                            | Everybody adds them, and nobody takes one back before its time.      |
 * | `support_chats`, `internal_chats`          | Functions write what is said there, each person's under their own    |
 * |                                            | name, not even the owner's devices. Everybody writes the rest.       |
 * | `public_catalogs`                          | Whoever looks after the catalog.                                     |
 * | anything else                              | Everybody: carts …                                                   |
 *
 * Changes that a device made without a network arrive under whichever profile is open by then. So nothing here stops a
 * new sale, order, credit or payment with its stock, unless it is void from the start: no screen makes one. Any other
 * change waits on the device for a profile that may make it.
 *
 * Reading needs no right beyond access to the store, since the sale screen of every profile works with its customers,
 * sales and finances. Only the lists of what buyers sent are for those who answer them.
 */

/** Lists the rights that a change needs, all of them together. Fields that change with every sending don't count. */
export function listNeededRights(
  collection: string,
  before: Fields | undefined,
  after: Fields | undefined,
  place: RecordPlace,
): Right[] {
  const rule = Object.hasOwn(RECORD_RULES, collection) ? RECORD_RULES[collection] : undefined;
  if (!rule) return [];
  // Each till reads the store's record at each sale, so its stamps have rights, too.
  const stamps = collection === "stores" ? [] : STAMPS.filter((name) => isNote(after?.[name]));
  const changed = listChangedFields(before, after).filter((name) => !stamps.includes(name));
  if (changed.length === 0) {
    // An earlier time counts as a change: devices ask for records that are newer than their last reading, and would
    // miss this one.
    if (!after || readTime(after) >= readTime(before)) return [];
    changed.push("updatedAt");
  }
  return rule({ ...place, before: before && decodeFields(before), after: after && decodeFields(after), changed });
}

function readTime(fields: Fields = {}): string {
  const { updatedAt } = fields;
  return updatedAt && "stringValue" in updatedAt ? updatedAt.stringValue : "";
}

/**
 * Returns false for a stamp that is more than a note. Everybody may write stamps into any record, and one that fills it
 * would leave no room for what the record is there for: no till could sell such a product.
 */
const isNote = (stamp: Value | undefined): boolean =>
  !stamp || (!("nullValue" in stamp) && measureRecordBytes(stamp) <= MAX_STAMP_BYTES);

const MAX_STAMP_BYTES = 10_000;

const always =
  (right: Right): RightsOfChange =>
  () => [right];

/** The rights for a change in each collection. Everybody in the store writes the collections that aren't here. */
const RECORD_RULES: Record<string, RightsOfChange> = {
  stores({ before, after, changed }) {
    if (!before || !after) return [nobody];
    const isTooLong =
      (changed.includes("localSync") && !isShortNews(after.localSync)) ||
      (changed.includes("updatedAt") && !isShort(after.updatedAt));
    return isTooLong ? [nobody] : listFieldRights(STORE_FIELDS, changed);
  },
  inventory({ before, after, changed, isDirect }) {
    if (!before || !after) return [inventoryEditor];
    // A product from before an account could have several stores gets the store that first sells it.
    const claimed = before.storeId ? [] : ["storeId"];
    const brought = isDirect ? [] : listBrought(before, after, changed);
    const edited = changed.filter((name) => ![...claimed, ...brought].includes(name));
    return [...brought.map(() => staff), ...listFieldRights(PRODUCT_FIELDS, edited)];
  },
  sales: correctSale,
  orders: correctOrder,
  layaways: correctLayaway,
  shifts({ before, after, changed }) {
    // Only the administration changes a closed shift, or adds one that is closed already: the next shift starts with
    // the money that was counted in it. To an open one its cashier adds the count alone: with a lower base, missing money
    // could go unnoticed.
    const { status, profileId } = before ?? after ?? {};
    const isOpen = status === "open" && after !== undefined;
    const isNewOrCounted = before ? changed.every((name) => CLOSING_FIELDS.includes(name)) : !after?.closedYearSales;
    const isOwn = isOpen && isNewOrCounted;
    return [either(({ id }) => isOwn && profileId === id, administration)];
  },
  finances: correctFinance,
  finance_debts: always(accountant),
  customers: (change) => {
    const { before, after } = change;
    if (before && !after) return [isAdministratorProfile];
    if (!before || !after || isDeepStrictEqual(identify(before), identify(after))) return [];
    return ownWorkOr(either(discountApprover, administration))(change);
  },
  /** Requests are deleted without a right, by the sale that they were for, or by whoever asked. */
  discount_requests: ({ before, after }) => (after && (before || after.status !== "pending") ? [discountApprover] : []),
  authorization_logs: ({ before, after, changed }) => {
    if (!before && ["pending", "completed"].includes(readText(after ?? {}, "status"))) return [];
    // Whoever asked may note that the permission is used up. That can't be undone.
    if (after && !before?.consumedAt && changed.every((name) => name.startsWith("consumed"))) return [];
    return [before?.type === "pin_reset" ? anyOf("profiles_manage") : administration];
  },
  suppliers: always(purchaseKeeper),
  supplier_purchases: ({ before, after, changed }) => {
    // The report of movements reads from a purchase what came in with it, and that it was taken back. So nobody who has
    // bought something changes that later. Only functions take purchases back.
    const isOfStaff = before ? changed.every((name) => INVOICE_FIELDS.includes(name)) : !isBornVoid(after);
    return [after && isOfStaff ? purchaseKeeper : isAdministratorProfile];
  },
  supplier_payables: always(purchaseKeeper),
  supplier_payments: always(purchaseKeeper),
  imports: always(importKeeper),
  /**
   * Counts of the stock are saved by whoever counts, and may be sent again. Only administrators change them: nobody else
   * says later that nothing was missing.
   */
  inventory_verifications: ({ before, after, changed }) => {
    const isSentAgain = after && changed.every((name) => SENDING_FIELDS.includes(name));
    return !before || isSentAgain ? [] : [isAdministratorProfile];
  },
  stock_movements: ({ after }) => [after ? nobody : isAdministratorProfile],
  /** Notes of the changes that have arrived. Without its note, a change that is sent again would count twice. */
  taken_changes: ({ id, before, after, changed, read }) => {
    if (!before) return [];
    const { updateTime } = read("taken_changes", id) ?? {};
    const isRenewed = changed.every((name) => name === "until") && isNoteKept(after?.until, updateTime);
    return isRenewed ? [] : [nobody];
  },
  invoice_scans: always(nobody),
  invoice_product_matches: always(nobody),
  catalog_import_jobs: always(nobody),
  restaurant_service_requests: always(nobody),
  support_chats: keepWords("support_chats"),
  internal_chats: keepWords("internal_chats"),
  public_catalogs: always(catalogKeeper),
};

/** The collections that not everybody in the store may write. */
export const ruledCollections = Object.keys(RECORD_RULES);

/** The right for each field, by the first of the names that fits. */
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

const PRODUCT_FIELDS: FieldRights = [
  [/^wholesaleEnabled$/, either(inventoryEditor, catalogKeeper)],
  [/./, inventoryEditor],
];

function listFieldRights(fields: FieldRights, changed: string[]): Right[] {
  return changed.flatMap((name) => fields.find(([names]) => names.test(name))?.[1] ?? nobody);
}

/** Returns what identifies a customer, in the form that the screens compare, and who added the record. */
function identify(customer: PlainRecord): string[] {
  const { name, phone, document } = customer;
  const authors = AUTHOR_FIELDS.map((field) => toText(customer[field]));
  return [capitalizeWords(name), digitsOnly(phone), digitsOnly(document), ...authors];
}

/** The fields of a purchase that change when its invoice arrives, or is deleted because of its age. */
const INVOICE_FIELDS = ["invoiceAsset", "invoicePrunedAt"];

/** The fields of a count that say who has sent it, and when. */
const SENDING_FIELDS = ["createdByUid", "cloudSavedAt"];

/**
 * Returns true when the note of an arrived change is kept for as long as a new one. A device that missed the answer
 * writes it again.
 */
const isNoteKept = (until: unknown, now = ""): boolean =>
  until instanceof Date && until.getTime() >= Date.parse(now) + NOTE_KEPT_MS;

/**
 * The shortest time for which such a note is kept: a day less than devices ask for, since their clocks may differ from
 * the cloud's.
 */
const NOTE_KEPT_MS = 365 * 24 * 60 * 60_000;

/** Returns true for records that move stock when they change, whoever changes them. */
export const movesStock = (collection: string) =>
  ["sales", "orders", "layaways", "supplier_purchases"].includes(collection);

/**
 * Lists the rights that a change of stock needs. None are needed if a sale, an order or a purchase changes with it.
 * When a sale is voided after its year was deleted, its units are returned with nothing but an entry in the log.
 */
export function listStockRights(changedCollections: string[], isReturned: boolean): Right[] {
  const tells = (name: string) => movesStock(name) || (isReturned && name === "authorization_logs");
  return changedCollections.some(tells) ? [] : [inventoryEditor];
}
