import { listAdvances, listCreditPayments, listSalePayments } from "../../finance/drawer/payments";
import { findGivingDrawer } from "../../pos/register/givingDrawer";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { findRelatedLayaway, findRelatedSale } from "../../sales/voiding/voidPlan";
import { type CancellationShell, listStoreSales } from "./cancellationShell";

/** Whose drawer the money of a deal comes out of that is called off. */
export function findDrawerOfDeal(shell: CancellationShell, entry: OrderListEntry) {
  const sale = findRelatedSale(entry, listStoreSales(shell));
  const layaway = findRelatedLayaway(entry, shell.data.layaways);
  const payments = [
    ...(sale ? listSalePayments(sale) : []),
    ...(layaway ? listCreditPayments(layaway) : []),
    ...(entry.sourceType === "order" ? listAdvances(entry) : []),
  ];
  return findGivingDrawer(shell, payments);
}
