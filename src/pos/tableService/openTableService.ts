import { lazyWindow } from "../../ui/modal/lazyWindow";
import { isChargedNow } from "../sale/posDerived";
import type { PosStores } from "../sale/posSaleState";

/** A shop never needs its code. A restaurant has it before its waiters lose the network. */
export const TableServiceWindow = lazyWindow(() => import("./TableServiceDialog"));

/** Asks for the table that the cart is for. */
export function chooseTable({ sale, shell }: PosStores): void {
  const state = sale.getState();
  if (isChargedNow(state)) {
    // If a restaurant no longer has a counter, something sold there may still be in the cart.
    const problem = "Esto ya se cobra en caja y no va a una mesa. Vacía el pedido para tomar una comanda.";
    shell.getState().actions.showNotification(problem, "error");
  } else if (state.cart.length > 0) sale.setState({ dialog: "table-order" });
}

/** Shows what can be done at the tables that have ordered. */
export const openTables = ({ sale }: PosStores): void => sale.setState({ dialog: "table-service" });
