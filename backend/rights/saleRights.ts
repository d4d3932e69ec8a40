import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../../src/core/backend/documentValues";
import { toFields } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import { asArray, toText } from "../../src/core/rules/text";
import { toTimestampMs } from "../../src/core/rules/timestamps";
import { isCashChangeTrue } from "../../src/sales/records/cashChanges";
import {
  isCorrectedInTime,
  isCorrectionRecent,
  isEditApproval,
  isOrderOver,
} from "../../src/sales/records/saleCorrections";
import { getOrderIdOfSale } from "../../src/sales/records/saleOrderLinks";
import type { PlainRecord } from "../firestore/values";
import { administration, discountApprover, either, nobody, orderKeeper, type Right, saleVoider } from "./profileRights";
import { inMoneyOfStore, isAuthorOf, type RecordChange, type RightsOfChange } from "./recordChange";

/** Who may add, change or delete a sale, by the rules of `saleCorrections`. */
export const correctSale: RightsOfChange = (change) => {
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

/** The beginning of a copy's id, before the id of the sale itself: see `findDuplicateSaleGroups`. */
const COPY_PREFIX = "sale-";

/**
 * The right to add a sale, an order or credit, which everybody has. One that is void or reduced from the start would
 * count as money that was given back: it would be missing from a drawer that never held it.
 */
export const addSold = (record: PlainRecord | undefined): Right[] => (isBornVoid(record) ? [saleVoider] : []);

export const isBornVoid = (record: PlainRecord = {}): boolean =>
  isVoid(record) || Boolean(record.canceledAt) || Boolean(record.cashChanges) || Boolean(record.returnedPayments);

/**
 * The right to name the drawer that a sale's money comes out of, or goes into. Everybody names their own, or that of
 * whoever sold it, which is meant when none is named. Only administrators name another, also for whoever asked them: a
 * cashier could otherwise take money that a colleague would lack.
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
 * Returns false when a sale changes to another day, drawer or order. Its goods would be gone without a trace, or a
 * colleague would miss its cash.
 */
function keepsOrigin({ id, before = {}, after = {}, changed }: RecordChange): boolean {
  const [order, orderNow] = [before, after].map((sale) => getOrderIdOfSale({ ...sale, id }));
  const isMoved = ORIGIN_FIELDS.some((name) => before[name] && changed.includes(name));
  return order === orderNow && !isMoved && !changed.includes("soldAt");
}

/** Returns true when an administrator agrees to void a sale. Its order ends together with it. */
export const endsAsAgreed = ({ after, changed }: RecordChange): boolean =>
  after?.status === "canceled" && changed.includes("authorizationLogId");

/**
 * Returns true for a sale that came after its shift was counted. Void or reduced, it would count as money that is given
 * back out of the next drawer, where nobody has seen that money. A sale that was voided within its own shift is none of
 * these: a phone without a network sends both later, and the next drawer gives nothing.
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

export const isOrderSettled = (order: PlainRecord): boolean => isVoid(order) || isOrderOver(order);
