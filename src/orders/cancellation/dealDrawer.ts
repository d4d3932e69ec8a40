/*
 * Gathers the payments behind a deal that is called off, from its sale, its store credit and its
 * advances, and lets findGivingDrawer choose from them. Where the sale went with closed books, the
 * cash noted in the order stands in for it.
 */
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { listAdvances, listCreditPayments, listSalePayments } from "../../finance/drawer/payments";
import { findGivingDrawer } from "../../pos/register/givingDrawer";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { findRelatedLayaway, findRelatedSale } from "../../sales/voiding/voidPlan";
import { type CancellationShell, listStoreSales } from "./cancellationShell";
import { findRefundingTurn, getCashOfClosedSale } from "./closedYearRefund";

/** Whose drawer the money of a deal comes out of that is called off. */
export function findDrawerOfDeal(shell: CancellationShell, entry: OrderListEntry) {
  const sale = findRelatedSale(entry, listStoreSales(shell));
  const layaway = findRelatedLayaway(entry, shell.data.layaways);
  const { shifts } = shell.data;
  const isSaleGone = !sale && isInClosedBooks(entry, shell.settings.financesClosedAt);
  // No giver is passed, so the turn is matched by the order's own profileId. It stays undefined
  // offline or without cashier mode, and then no cash is added.
  const seller = isSaleGone && findRefundingTurn(entry, shifts, shell.settings);
  const payments = [
    ...(sale ? listSalePayments(sale) : []),
    ...(layaway ? listCreditPayments(layaway) : []),
    ...(entry.sourceType === "order" ? listAdvances(entry) : []),
    ...(seller ? [{ amount: getCashOfClosedSale(entry), isCash: true, shiftId: seller.id }] : []),
  ];
  return findGivingDrawer(shell, payments);
}
