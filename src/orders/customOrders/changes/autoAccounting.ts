import { toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import {
  findCustomOrderSale,
  getCurrentCustomOrderStatus,
  shouldCreateCustomOrderSale,
} from "../../../sales/customOrders/customOrderState";
import { toIsoDateText } from "../../../ui/controls/calendarDates";
import type { CustomOrderChanges, CustomOrderChangesShell } from "./customOrderChanges";

interface AutoAccountingShell
  extends Pick<CustomOrderChangesShell, "accountForCustomOrder" | "showNotification">,
    Pick<CustomOrderChanges, "isMoving"> {
  readSituation: () => {
    /** The open store's orders. */
    orders: readonly StoreRow[];
    sales: readonly StoreRow[];
    /** YYYY-MM-DD. */
    today: string;
    canReachCloud: boolean;
  };
}

/**
 * Work can be finished without a network, or on a device that closes before its sale is made. Whoever looks at the page
 * later makes up for it: to be run after each change of orders, sales and network.
 */
export function createAutoAccounting(shell: AutoAccountingShell): () => Promise<void> {
  /** Orders that were tried. Each is tried once, until it changes again. */
  const tried = new Set<string>();
  let isRunning = false;

  const findNext = (): StoreRow | undefined => {
    const { canReachCloud, orders, sales, today } = shell.readSituation();
    if (!canReachCloud) return undefined;
    return orders.find(
      (order) =>
        wasWorkedOn(order, today) &&
        !order.saleId &&
        !tried.has(nameState(order)) &&
        !shell.isMoving(order.id) &&
        shouldCreateCustomOrderSale(order, getCurrentCustomOrderStatus(order)) &&
        !findCustomOrderSale(order, sales),
    );
  };

  return async function runCustomOrderAutoAccounting() {
    if (isRunning) return;
    isRunning = true;
    let count = 0;
    for (let order = findNext(); order; order = findNext()) {
      tried.add(nameState(order));
      // An order that fails must not keep the others from being counted.
      const isSold = await shell.accountForCustomOrder(order, getCurrentCustomOrderStatus(order)).catch(() => false);
      if (isSold) count += 1;
    }
    isRunning = false;
    const plural = count === 1 ? "" : "s";
    if (count > 0) shell.showNotification(`${count} encargo${plural} contabilizado${plural} en ventas.`);
  };
}

/** Whether the order was worked on today. The store has accounted for earlier ones in its own way by now. */
function wasWorkedOn(order: StoreRow, today: string): boolean {
  const { enabled, completedAt, updatedAt } = toFields(order.customOrder);
  if (enabled !== true) return false;
  return toIsoDateText(firstText(completedAt, updatedAt, order.updatedAt, order.createdAt, order.date)) === today;
}

const nameState = ({ id, customOrder, updatedAt }: StoreRow) =>
  [id, toText(toFields(customOrder).statusId), toText(updatedAt)].join(":");
