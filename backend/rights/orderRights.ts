import { decodeFields } from "../../src/core/backend/documentValues";
import { toFields } from "../../src/core/rules/cloudValues";
import { isOrderPaid, isVoid } from "../../src/core/rules/orderState";
import { isAdministratorProfile } from "../../src/core/rules/permissions";
import { toAmount } from "../../src/core/rules/recordAmounts";
import { toText } from "../../src/core/rules/text";
import { isLayawayPaid, isLayawayPaidStatus } from "../../src/customers/credit/creditStatus";
import { listWorkPayments } from "../../src/finance/wallets/saleWallets";
import { isCustomOrderPaidInParts } from "../../src/sales/customOrders/customOrderState";
import { isOrderOver, isPaidOffCredit } from "../../src/sales/records/saleCorrections";
import type { PlainRecord } from "../firestore/values";
import { administration, anyOf, either, orderKeeper, saleVoider } from "./profileRights";
import { inMoneyOfStore, ownWorkOr, type RecordPlace, type RightsOfChange } from "./recordChange";
import { addSold, endsAsAgreed, isOrderSettled } from "./saleRights";

/** Who may add, change or delete an order. */
export const correctOrder: RightsOfChange = (change) => {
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
};

/** The fields that say which goods the order takes from the stock. */
const GOODS_OF_ORDER = ["items", "inventoryDispatch"];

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
 * Returns false when an order no longer says all that was paid for it, or whose drawer has it. Somebody could keep that
 * money unnoticed, or a colleague would miss it.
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

/** Who may add, change or delete store credit, on which goods are taken along before they are paid. */
export const correctLayaway: RightsOfChange = (change) => {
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
};

/** The fields that say what is owed, and the order that shows whether anything still has to be done. */
const CREDIT_FACTS = ["total", "payments", "returnedPayments", "paidAmount", "remainingBalance", "orderId"];
