import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { RestaurantOperationCapabilities } from "../staff/operationCapabilities";
import { type BoardFilters, findFiltersFor, listAreaOrders, listTickets } from "./boardFilters";
import type { OperationsBoardProps } from "./boardProps";
import type { FocusFailure, RestaurantTable } from "./operationsState";
import { orderMatchesTable } from "./tables/occupiedTables";

interface FocusOptions extends Pick<OperationsBoardProps, "focusRequest" | "onFocusUnavailable" | "onFindClosedOrder"> {
  now: number;
  advancedOperationsEnabled: boolean;
  orders: readonly RestaurantOrder[];
  tables: readonly RestaurantTable[];
  capabilities: RestaurantOperationCapabilities;
  showFilters: (filters: BoardFilters) => void;
  /** Missing for who may not collect. Then what is closed can't be looked at. */
  openAccount: ((order: RestaurantOrder) => void) | undefined;
}

interface FocusedOrder {
  orderId: string;
  /** Its card hasn't been brought into view yet. */
  isSought: boolean;
}

const NOBODY: FocusedOrder = { orderId: "", isSought: false };

/** Shows the one order that another page or a notice asks for, or says once why it can't. */
export function useFocusRequest(options: FocusOptions) {
  const { focusRequest, orders, capabilities } = options;
  const [focused, setFocused] = useState(NOBODY);
  const applied = useRef("");
  const reported = useRef("");
  const sought = useRef("");

  const follow = useEffectEvent(() => {
    const orderId = focusRequest?.orderId.trim();
    const nonce = focusRequest?.nonce.trim();
    if (!focusRequest || !orderId || !nonce) return;
    const report = (reason: FocusFailure) => {
      if (reported.current === nonce) return;
      reported.current = nonce;
      setFocused(NOBODY);
      options.onFocusUnavailable?.(focusRequest, { reason });
    };
    const order = orders.find(({ id }) => id === orderId);
    const { onFindClosedOrder, openAccount } = options;
    if (!order) {
      const { orderNumber, refreshSettled } = focusRequest;
      if (!refreshSettled || sought.current === nonce) return;
      if (!orderNumber || !onFindClosedOrder || !openAccount) return report("not_loaded");
      // It comes with the orders. Where it doesn't, the search has said why.
      sought.current = nonce;
      void onFindClosedOrder(orderNumber).then((found) => found && found.id !== orderId && report("not_loaded"));
      return;
    }
    if (applied.current === nonce) return;
    const filters = findFiltersFor(order, capabilities);
    if (order.restaurantStatus === "closed" && openAccount) {
      applied.current = nonce;
      setFocused(NOBODY);
      openAccount(order);
    } else if (order.restaurantStatus === "closed") report("closed");
    else if (!filters) report("unsupported_source");
    // A cook asks for what has left the kitchen, or isn't due there yet.
    else if (listTickets(listAreaOrders([order], filters), filters, options).length === 0) report("not_loaded");
    else {
      applied.current = nonce;
      reported.current = "";
      const table = options.tables.find((known) => orderMatchesTable(order, known));
      options.showFilters({ ...filters, tableId: table?.id ?? "" });
      setFocused({ orderId, isSought: true });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is asked for may come with any of them
  useEffect(follow, [focusRequest, orders, capabilities]);

  const onFound = useCallback(() => setFocused(({ orderId }) => ({ orderId, isSought: false })), []);
  return { ...focused, onFound };
}
