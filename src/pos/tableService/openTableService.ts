import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { PosStores } from "../sale/posSaleState";

/** A shop never needs its code. A restaurant has it before its waiters lose the network. */
export const TableServiceWindow = lazyWindow(() => import("./TableServiceDialog"));

/** Asks for the table that the cart is for. */
export function chooseTable({ sale }: PosStores): void {
  if (sale.getState().cart.length > 0) sale.setState({ dialog: "table-order" });
}

/** Shows what can be done at the tables that have ordered. */
export const openTables = ({ sale }: PosStores): void => sale.setState({ dialog: "table-service" });
