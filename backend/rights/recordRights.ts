import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../../src/core/backend/documentValues";
import { toFields } from "../../src/core/rules/cloudValues";
import { isOrderPaid, isVoid } from "../../src/core/rules/orderState";
import { isAdministratorProfile } from "../../src/core/rules/permissions";
import { toAmount } from "../../src/core/rules/recordAmounts";
import { measureRecordBytes } from "../../src/core/rules/recordSize";
import { asArray, capitalizeWords, digitsOnly, toText } from "../../src/core/rules/text";
import { toTimestampMs } from "../../src/core/rules/timestamps";
import { isLayawayPaid, isLayawayPaidStatus } from "../../src/customers/credit/creditStatus";
import { listWorkPayments } from "../../src/finance/wallets/saleWallets";
import { CLOSING_FIELDS } from "../../src/pos/register/cashTurns";
import { isCustomOrderPaidInParts } from "../../src/sales/customOrders/customOrderState";
import { isCashChangeTrue } from "../../src/sales/records/cashChanges";
import {
  isCorrectedInTime,
  isCorrectionRecent,
  isEditApproval,
  isOrderOver,
  isPaidOffCredit,
} from "../../src/sales/records/saleCorrections";
import { getOrderIdOfSale } from "../../src/sales/records/saleOrderLinks";
import type { Fields, PlainRecord, Value } from "../firestore/values";
import { readText } from "../plainData";
import { listBrought } from "../stock/broughtGoods";
import { type FinanceKind, readFinanceKind } from "./financeRights";
import {
  accountant,
  administration,
  anyOf,
  buyerOrderKeeper,
  catalogKeeper,
  discountApprover,
  either,
  importKeeper,
  inventoryEditor,
  invoiceScanner,
  nobody,
  orderKeeper,
  purchaseKeeper,
  type Right,
  saleVoider,
  staff,
} from "./profileRights";
import {
  AUTHOR_FIELDS,
  inMoneyOfStore,
  isAuthorOf,
  listChangedFields,
  ownWorkOr,
  type RecordChange,
  type RecordPlace,
  type RightsOfChange,
  STAMPS,
} from "./recordChange";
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
 * | `public_catalogs`, files                   | See below.                                                           |
 * | anything else                              | Everybody: carts …                                                   |
 *
 * Changes that a device made without a network arrive under whichever profile is open by then. So nothing here stops a
 * new sale, order, credit or payment with its stock, unless it is void from the start: no screen makes one. Any other
 * change waits on the device for a profile that may make it.
 *
 * Reading needs no right beyond access to the store, since the sale screen of every profile works with its customers,
 * sales and finances. Only the lists of what buyers sent are for those who answer them.
 */

const MAX_STAMP_BYTES = 10_000;

/**
 * Returns false for a stamp that is more than a note. Everybody may write stamps into any record, and one that fills it
 * would leave no room for what the record is there for: no till could sell such a product.
 */
const isNote = (stamp: Value | undefined): boolean =>
  !stamp || (!("nullValue" in stamp) && measureRecordBytes(stamp) <= MAX_STAMP_BYTES);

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
 * The right to add a sale, an order or credit, which everybody has. One that is void or reduced from the start would count as
 * money that was given back: it would be missing from a drawer that never held it.
 */
const addSold = (record: PlainRecord | undefined): Right[] => (isBornVoid(record) ? [saleVoider] : []);

const isBornVoid = (record: PlainRecord = {}): boolean =>
  isVoid(record) || Boolean(record.canceledAt) || Boolean(record.cashChanges) || Boolean(record.returnedPayments);

/** Stands before a sale's id in the id of its copy: see `findDuplicateSaleGroups`. */
const COPY_PREFIX = "sale-";

/** Decides who may change a sale, by the rules of `saleCorrections`. */
const correctSale: RightsOfChange = (change) => {
  const { id: saleId, before, after, changed, isDirect, read } = change;
  if (!before) {
    // Editing a sale left such copies in earlier versions. An administrator's device deletes the older of the two.
    const isCopy = saleId.startsWith(COPY_PREFIX) && read("sales", saleId.slice(COPY_PREFIX.length)) !== undefined;
    // Functions add what guests pay for their account. A restaurant doesn't expect the cash of such a sale a second time.
    return isCopy ? [discountApprover] : after?.restaurantAccountId ? [saleVoider] : addSold(after);
  }
  if (!after) return [administration];
  // When a sale exists twice, the one that is kept takes over the other's order.
  if (isDirect) return [changed.every((name) => name === "orderId") ? administration : nobody];
  // What guests have paid is corrected in their account, which would go on saying that all of it is there.
  if (before.restaurantAccountId || after.restaurantAccountId) return [nobody];
  const mayNameDrawer = findDrawerRight(change);
  const isCashChanged = changed.includes("cashChanges");
  // Money counts as given back only where the sale has so much less.
  if (isCashChanged && !inMoneyOfStore(before, read, () => isCashChangeTrue(before, after))) return [nobody];
  const { createTime, updateTime } = read("sales", saleId) ?? {};
  const isSettled = isVoid(after) || isCashChanged;
  const isOwnToCorrect = isCorrectionRecent(createTime, updateTime) && !(isSettled && isFromCountedShift(change));
  const isOriginKept = keepsOrigin(change);
  const isAuthor: Right = (profile) => isOwnToCorrect && isOriginKept && isAuthorOf(before)(profile);
  const decider = endsAsAgreed(change) ? administration : nobody;
  if (isOfOpenOrder(change)) return [mayNameDrawer, either(isAuthor, orderKeeper, decider)];
  if (isVoid(after)) {
    // The change may have waited for a network. The till's clock says when the sale was made, or else the cloud's does.
    const isInTime = [before.createdAt || before.date, createTime].some((soldAt) =>
      isCorrectedInTime(soldAt, after.canceledAt),
    );
    return [mayNameDrawer, either((profile) => isInTime && isAuthor(profile), saleVoider, decider)];
  }
  // Any other change is made online, so the cloud's clock decides.
  const isOwn: Right = (profile) => isCorrectedInTime(createTime, updateTime) && isAuthor(profile);
  const approvalId = changed.includes("editAuthorizationId") ? toText(after.editAuthorizationId) : "";
  const approval = approvalId && read("authorization_logs", approvalId);
  const isApproved: Right = ({ id }) =>
    isOriginKept && isEditApproval(approval && decodeFields(approval.fields), saleId, id);
  return [mayNameDrawer, either(isOwn, discountApprover, isApproved)];
};

/**
 * The right to say out of whose drawer a sale's money comes, or into whose it goes: one's own, or that of whoever sold it, as if
 * nothing was said. A cashier could have a colleague lack what they took themselves, so only administrators name another. They
 * do so for whoever asked them.
 */
function findDrawerRight({ before = {}, after = {}, read }: RecordChange): Right {
  const [old = [], now = []] = [before, after].map(({ cashChanges }) => asArray(cashChanges).map(toFields));
  const isVoided = isVoid(after) && !isVoid(before);
  const isKept = isVoided || before.canceledShiftId === after.canceledShiftId;
  // Whoever rewrites what was noted earlier could move money from one drawer to another.
  if (!isKept || !isDeepStrictEqual(now.slice(0, old.length), old)) return nobody;
  const readShift = (id: unknown) => decodeFields(read("shifts", toText(id))?.fields);
  const { profileId: sellerId } = readShift(before.shiftId);
  const changed = now.slice(old.length).flatMap(({ shiftId }) => (shiftId ? [readShift(shiftId)] : []));
  // A void takes money out of a drawer, so nobody lacks any by it. It may have waited for a network: by now the shift can be
  // counted, or deleted with its profile, and somebody else is at the till.
  const giver = isVoided && after.canceledShiftId ? readShift(after.canceledShiftId) : {};
  const isOwn: Right = ({ id }) =>
    changed.every(({ status, profileId }) => status === "open" && [id, sellerId].includes(profileId)) &&
    [undefined, id, sellerId, after.canceledByProfileId].includes(giver.profileId);
  return either(isOwn, administration, discountApprover);
}

/** When, by whom and in which shift something was sold. */
const ORIGIN_FIELDS = ["date", "operationalDate", "createdAt", "shiftId", "profileId", "sellerId"];

/**
 * Returns false when a sale changes to another day, drawer or order. Its goods would be gone without a trace, or a colleague
 * would miss its cash.
 */
function keepsOrigin({ id, before = {}, after = {}, changed }: RecordChange): boolean {
  const [order, orderNow] = [before, after].map((sale) => getOrderIdOfSale({ ...sale, id }));
  const isMoved = ORIGIN_FIELDS.some((name) => before[name] && changed.includes(name));
  return order === orderNow && !isMoved && !changed.includes("soldAt");
}

/** Returns true when an administrator agrees to void a sale. Its order ends together with it. */
const endsAsAgreed = ({ after, changed }: RecordChange): boolean =>
  after?.status === "canceled" && changed.includes("authorizationLogId");

/**
 * Returns true for a sale that came after its shift was counted. Void or reduced, it would count as money that is given back
 * out of the next one, and nobody has seen that money in the drawer. One that was void by then names the same shift: a phone
 * without a network sends both later, and the next drawer gives nothing.
 */
function isFromCountedShift({ id, after = {}, changed, read }: RecordChange): boolean {
  const isWithinShift = isVoid(after) && after.canceledShiftId === after.shiftId && !changed.includes("cashChanges");
  const { status, endTime } = decodeFields(read("shifts", toText(after.shiftId))?.fields);
  const isCounted =
    status === "closed" && (toTimestampMs(endTime) ?? 0) < Date.parse(read("sales", id)?.createTime ?? "");
  return isCounted && !isWithinShift;
}

/**
 * Returns true for a sale whose order the store still has to send: nobody needs approval to cancel it. The order must
 * be as old as the sale, or as its correction at the till, since a later one could have been made up to avoid the
 * approval.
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

/**
 * The fields of chats that hold somebody's words. Written by a device itself, they could be anybody's: a cashier could
 * write to the owner as Quorvi's support.
 */
const WORDS = ["messages", "threads", "lastMessage", "lastSender"];

/** The fields that a device changes beside them, once somebody has read what is new. */
const NEWS_FIELDS = ["unreadStore", "updatedAt"];

/**
 * Returns true when a change of a chat adds, changes or removes something that was said. What a store's people say is all
 * in the document with the store's id. It takes nothing else, since anything that fills it leaves no room for words.
 */
export function changesWords(collection: string, isOfStore: boolean, changed: string[]): boolean {
  if (!["support_chats", "internal_chats"].includes(collection)) return false;
  return changed.some((name) => WORDS.includes(name) || (isOfStore && !NEWS_FIELDS.includes(name)));
}

const keepWords =
  (collection: string): RightsOfChange =>
  ({ id, before = {}, after = {}, changed }) =>
    changesWords(collection, after.storeId === id, changed) ? [nobody] : [before, after].map(isMarkOf);

/**
 * People note beside the chats what they have read, and where they are typing. Nobody does so for a colleague, who would
 * miss a message that seems read.
 */
const isMarkOf =
  ({ readerId, typingPersonId }: PlainRecord): Right =>
  ({ id }) =>
    [readerId, typingPersonId].every((person) => !person || person === id);

/**
 * Returns true when a change ends an order that was paid in parts or on store credit. No sale stands for that money, so
 * it stops counting together with the order.
 */
function isUnsold(before: PlainRecord, after: PlainRecord, read: RecordPlace["read"]): boolean {
  if (isPaidOffCredit(before)) return !isPaidOffCredit(after);
  const isVoided = !isVoid(before) && isVoid(after);
  return isVoided && isOrderOver(before) && inMoneyOfStore(before, read, () => isCustomOrderPaidInParts(before));
}

/**
 * Returns false when an order no longer says all that was paid for it, or whose drawer has it. They could keep it unnoticed, or
 * a colleague would miss it.
 */
function keepsPayments(before: PlainRecord, after: PlainRecord, changed: readonly string[]): boolean {
  if (isPaidOffCredit(before)) return !changed.some((name) => name === "total" || name === "layawayTransfers");
  // Without a sale, the order itself counts as one.
  const isSold = isOrderOver(before) && !before.saleId && isOrderPaid(before) && !isVoid(after);
  if (isSold && !(isOrderPaid(after) && toAmount(after.total) >= toAmount(before.total))) return false;
  const left = listDrawerPayments(after);
  return listDrawerPayments(before).every((payment) => {
    const place = left.indexOf(payment);
    return place >= 0 && left.splice(place, 1);
  });
}

const listDrawerPayments = (order: PlainRecord): string[] =>
  listWorkPayments(order)
    .filter(({ shiftId }) => shiftId)
    .map(({ amount, shiftId, walletId }) => [amount, shiftId, walletId].join(" "));

const isOrderSettled = (order: PlainRecord): boolean => isVoid(order) || isOrderOver(order);

const always =
  (right: Right): RightsOfChange =>
  () => [right];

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
  orders: (change) => {
    const { before, after, changed, isDirect, read } = change;
    if (!before) return addSold(after);
    // Until it is sold, the order alone tells which goods have left with it.
    if (!after) return [anyOf("profiles_manage")];
    const keeper = endsAsAgreed(change) ? either(orderKeeper, administration) : orderKeeper;
    const rights = ownWorkOr(keeper)(change);
    // Functions see to it that the stock moves with the goods.
    if (isDirect && changed.some((name) => GOODS_OF_ORDER.includes(name))) rights.push(isAdministratorProfile);
    // Once an order is reopened, its sale could be cancelled like one that still waits to be sent.
    const isReopened =
      before.saleId && isOrderSettled(before) && !(isOrderSettled(after) && after.saleId === before.saleId);
    // What was paid ahead goes back to the customer then, out of the drawer of that moment.
    if (isVoid(after) && toFields(after.madeToOrderDownPayment).enabled === true) {
      rights.push(either(keeper, saleVoider));
    }
    const isKept = () => keepsPayments(before, after, changed);
    const isLost = isReopened || isUnsold(before, after, read) || !inMoneyOfStore(before, read, isKept);
    return isLost ? [...rights, saleVoider] : rights;
  },
  layaways: (change) => {
    const { before, after, changed, read } = change;
    if (!before) return addSold(after);
    if (!after) return [anyOf("profiles_manage")];
    // Only administrators change what is owed, even on one's own sales: nobody should waive a friend's debt.
    const isSaidPaid = isLayawayPaidStatus(after.status) && !isLayawayPaidStatus(before.status);
    if (isSaidPaid || changed.some((name) => CREDIT_FACTS.includes(name))) return [isAdministratorProfile];
    // The debt is open again, since the sale that paid it off was voided, or deleted by somebody who answers requests.
    // With the time of a void, its payments would count as given back.
    const isReopened = after.status === "active" && !changed.includes("canceledAt");
    if (isReopened) return ownWorkOr(either(orderKeeper, administration))(change);
    const order = read("orders", toText(before.orderId));
    const isSold = () => isLayawayPaid(before) && (!order || isPaidOffCredit(decodeFields(order.fields)));
    const isVoided = !isVoid(before) && isVoid(after);
    return isVoided && inMoneyOfStore(before, read, isSold) ? [orderKeeper, saleVoider] : [orderKeeper];
  },
  shifts({ before, after, changed }) {
    // Only the administration changes a closed shift, or adds one that is closed already: the next shift starts with
    // the money that was counted in it. An open one is only counted: with a lower base, money could go unnoticed.
    const { status, profileId } = before ?? after ?? {};
    const isOpen = status === "open" && after !== undefined;
    const isNewOrCounted = before ? changed.every((name) => CLOSING_FIELDS.includes(name)) : !after?.closedYearSales;
    const isOwn = isOpen && isNewOrCounted;
    return [either(({ id }) => isOwn && profileId === id, administration)];
  },
  finances: (change) => {
    const { id, before, after } = change;
    const kinds = [before, after].flatMap((finance) => (finance ? readFinanceKind({ ...finance, id }) : []));
    const isOfOrder = ORDER_LINKS.some((field) => before?.[field]);
    const keeper = isOfOrder ? either(accountant, orderKeeper) : accountant;
    const isDaysWork = kinds.every((kind) => DAYS_WORK.includes(kind));
    // Once its drawer is counted, nobody would notice that the money was never paid. Or a colleague would miss it.
    const isOfDrawer = Boolean(before?.shiftId);
    if (!after) {
      return isDaysWork && !isOfDrawer ? ownWorkOr(keeper)(change) : [either(keeper, anyOf("profiles_manage"))];
    }
    const correctors = isOfDrawer ? [keeper] : ownWorkOr(keeper)(change);
    return [...kinds.map((kind) => FINANCE_RIGHTS[kind]), ...(isDaysWork ? correctors : [])];
  },
  finance_debts: always(accountant),
  customers: (change) => {
    const { before, after } = change;
    if (before && !after) return [isAdministratorProfile];
    if (!before || !after || isDeepStrictEqual(identify(before), identify(after))) return [];
    return ownWorkOr(either(discountApprover, administration))(change);
  },
  /** Deleting a request needs no right: the sale that it was for does so, or whoever asked. */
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
   * Whoever counts the stock saves the count, and may send it again. Nobody else's word says later that nothing was
   * missing.
   */
  inventory_verifications: ({ before, after, changed }) => {
    const isSentAgain = after && changed.every((name) => SENDING_FIELDS.includes(name));
    return !before || isSentAgain ? [] : [isAdministratorProfile];
  },
  stock_movements: ({ after }) => [after ? nobody : isAdministratorProfile],
  /** Without its note, a change that is sent again would count twice. */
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

/** A day less than devices ask for, since their clocks may differ from the cloud's. */
const NOTE_KEPT_MS = 365 * 24 * 60 * 60_000;

/** A device that missed the answer may note its change again, which keeps the note for as long as a new one. */
const isNoteKept = (until: unknown, now = ""): boolean =>
  until instanceof Date && until.getTime() >= Date.parse(now) + NOTE_KEPT_MS;

/** The fields of a purchase that change when its invoice arrives, or is deleted because of its age. */
const INVOICE_FIELDS = ["invoiceAsset", "invoicePrunedAt"];

/** The fields of a count that say who has sent it, and when. */
const SENDING_FIELDS = ["createdByUid", "cloudSavedAt"];

const GOODS_OF_ORDER = ["items", "inventoryDispatch"];

/** The fields that say what is owed, and the order that shows whether anything still has to be done. */
const CREDIT_FACTS = ["total", "payments", "returnedPayments", "paidAmount", "remainingBalance", "orderId"];

const FINANCE_RIGHTS: Record<FinanceKind, Right> = {
  advance: () => true,
  newAccount: () => true,
  expense: staff,
  difference: either(accountant, administration),
  deposit: isAdministratorProfile,
  booking: accountant,
};

/** Kinds of records that everybody corrects who has entered them. */
const DAYS_WORK: FinanceKind[] = ["advance", "newAccount", "expense"];

/** The fields that link a payment to an order. Whoever may change the order may change its payments and refunds. */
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

const PRODUCT_FIELDS: FieldRights = [
  [/^wholesaleEnabled$/, either(inventoryEditor, catalogKeeper)],
  [/./, inventoryEditor],
];

function listFieldRights(fields: FieldRights, changed: string[]): Right[] {
  return changed.flatMap((name) => fields.find(([names]) => names.test(name))?.[1] ?? nobody);
}

/** The collections that not everybody in the store may write. */
export const ruledCollections = Object.keys(RECORD_RULES);

/** Returns what identifies a customer, in the form that the screens compare, and who added the record. */
function identify(customer: PlainRecord): string[] {
  const { name, phone, document } = customer;
  const authors = AUTHOR_FIELDS.map((field) => toText(customer[field]));
  return [capitalizeWords(name), digitsOnly(phone), digitsOnly(document), ...authors];
}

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

/**
 * The rights to read the lists of what buyers sent. A single entry can also be read by whoever sells what it orders.
 */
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

/** Photos with which the owner proves their identity. */
const PRIVATE_PHOTOS = /^storeMedia\/[^/]+\/(?!public\/)/;

/** Lists the rights for reading a private file, besides working in its store. */
export const listReadingRights = (path: string): Right[] => (PRIVATE_PHOTOS.test(path) ? [catalogKeeper] : []);

/** Returns the right to add, change or delete a file. */
export function findFileRight(path: string): Right {
  return FILE_RIGHTS.find(([paths]) => paths.test(path))?.[1] ?? staff;
}
