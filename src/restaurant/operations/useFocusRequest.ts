import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { RestaurantOperationCapabilities } from "../staff/operationCapabilities";
import { type BoardFilters, findFiltersFor, firstFilters, listAreaOrders, listTickets } from "./boardFilters";
import type { OperationsBoardProps } from "./boardProps";
import type { FocusFailure, OperationFocusRequest, RestaurantTable } from "./operationsState";
import { orderMatchesTable } from "./tables/occupiedTables";

interface FocusOptions
  extends Pick<OperationsBoardProps, "focusRequest" | "onFocusShown" | "onFocusUnavailable" | "onFindClosedOrder"> {
  now: number;
  advancedOperationsEnabled: boolean;
  orders: readonly RestaurantOrder[];
  tables: readonly RestaurantTable[];
  capabilities: RestaurantOperationCapabilities;
  showFilters: (filters: BoardFilters) => void;
  selectTable: (tableId: string) => void;
  /** Missing if the profile may not take payments. Then closed orders can't be opened. */
  openAccount: ((order: RestaurantOrder) => void) | undefined;
}

interface FocusedOrder {
  orderId: string;
  /** True until the order's card has been brought into view. */
  isSought: boolean;
}

const NOBODY: FocusedOrder = { orderId: "", isSought: false };

/** Shows the one order or table that another page or a notice asks for, or says once why an order can't be shown. */
export function useFocusRequest(options: FocusOptions) {
  const { focusRequest, orders, tables, capabilities } = options;
  const [focused, setFocused] = useState(NOBODY);
  const applied = useRef("");
  const reported = useRef("");
  const sought = useRef("");

  const settle = (nonce: string) => {
    applied.current = nonce;
    options.onFocusShown?.();
  };
  const showTable = ({ tableId, nonce }: OperationFocusRequest) => {
    if (applied.current === nonce || !tableId || !tables.some(({ id }) => id === tableId)) return;
    settle(nonce);
    setFocused(NOBODY);
    options.showFilters({ ...firstFilters, area: "tables" });
    options.selectTable(tableId);
  };
  const follow = useEffectEvent(() => {
    if (focusRequest?.tableId) return showTable(focusRequest);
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
      // The order comes with the next reading. If it doesn't, the search has said why.
      sought.current = nonce;
      void onFindClosedOrder(orderNumber).then((found) => found && found.id !== orderId && report("not_loaded"));
      return;
    }
    if (applied.current === nonce) return;
    const filters = findFiltersFor(order, capabilities);
    if (order.restaurantStatus === "closed" && openAccount) {
      settle(nonce);
      setFocused(NOBODY);
      openAccount(order);
    } else if (order.restaurantStatus === "closed") report("closed");
    else if (!filters) report("unsupported_source");
    // A cook asks for what has left the kitchen, or isn't due there yet.
    else if (listTickets(listAreaOrders([order], filters), filters, options).length === 0) report("not_loaded");
    else {
      settle(nonce);
      reported.current = "";
      const table = tables.find((known) => orderMatchesTable(order, known));
      options.showFilters({ ...filters, tableId: table?.id ?? "" });
      setFocused({ orderId, isSought: true });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is asked for may come with any of them
  useEffect(follow, [focusRequest, orders, tables, capabilities]);

  const onFound = useCallback(() => setFocused(({ orderId }) => ({ orderId, isSought: false })), []);
  return { ...focused, onFound };
}
