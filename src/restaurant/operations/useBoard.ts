import { useCallback, useDeferredValue, useMemo, useRef, useState } from "react";
import { normalizeKitchenStations } from "../kitchen/stations";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { isOperationAllowed } from "../staff/operationCapabilities";
import { type BoardFilters, firstFilters, listAreaOrders, listTickets } from "./boardFilters";
import type { OperationsBoardProps } from "./boardProps";
import type { BoardDialog, BoardView } from "./boardView";
import { countOpenOrders, findArea, listAllowedAreas } from "./operationAreas";
import type { RestaurantTable } from "./operationsState";
import { orderMatchesTable } from "./tables/occupiedTables";
import { useBoardActions } from "./useBoardActions";
import { useBoardClock } from "./useBoardClock";
import { useFocusRequest } from "./useFocusRequest";
import { useReleasedOrders } from "./useReleasedOrders";

const NO_ORDERS: readonly RestaurantOrder[] = [];
const NO_TABLES: readonly RestaurantTable[] = [];
const ALL_ALLOWED = {};

/** What the board shows of the orders, and what somebody has opened on it. */
export function useBoard(props: OperationsBoardProps) {
  const { orders = NO_ORDERS, tables = NO_TABLES, capabilities = ALL_ALLOWED } = props;
  const { advancedOperationsEnabled = false, isOnline = true } = props;
  const [chosen, setChosen] = useState(firstFilters);
  const [dialog, openDialog] = useState<BoardDialog>();
  const now = useBoardClock(props.serverLeadMs ?? 0);
  useReleasedOrders({ orders, now, capabilities, onNews: props.onNews });
  const actions = useBoardActions(props);
  const takesPayments = props.accounts !== undefined;
  const mayCollect = takesPayments && isOperationAllowed(capabilities, "accounts");
  const showAccount = useCallback((order: RestaurantOrder) => openDialog({ name: "account", order }), []);
  const openAccount = mayCollect ? showAccount : undefined;
  const queueHead = useRef<HTMLElement>(null);
  const selectTable = useCallback((tableId: string) => {
    setChosen((before) => ({ ...before, tableId }));
    if (!tableId) return;
    requestAnimationFrame(() => queueHead.current?.scrollIntoView({ behavior: "smooth" }));
  }, []);
  const focused = useFocusRequest({
    ...props,
    orders,
    tables,
    capabilities,
    now,
    advancedOperationsEnabled,
    showFilters: setChosen,
    selectTable,
    openAccount,
  });

  // A card answers the finger first, and the sums follow.
  const countedOrders = useDeferredValue(orders);

  const areas = useMemo(() => listAllowedAreas(capabilities), [capabilities]);
  const area = findArea(chosen.area, areas);
  const filters = useMemo(() => ({ ...chosen, area: area.id }), [chosen, area.id]);
  const table = tables.find(({ id }) => id === chosen.tableId);
  // A table that is gone is no longer chosen, even if it comes back.
  if (chosen.tableId && !table) setChosen({ ...chosen, tableId: "" });
  const shownTable = area.id === "tables" ? table : undefined;
  const areaOrders = useMemo(() => {
    const found = listAreaOrders(orders, filters);
    return shownTable ? found.filter((order) => orderMatchesTable(order, shownTable)) : found;
  }, [orders, filters, shownTable]);
  const tickets = useMemo(
    () => listTickets(areaOrders, filters, { now, advancedOperationsEnabled }),
    [areaOrders, filters, now, advancedOperationsEnabled],
  );
  const stations = useMemo(() => normalizeKitchenStations(props.stations), [props.stations]);
  const { stationId } = chosen;
  const view = useMemo<BoardView>(
    () => ({
      area: area.id,
      stations,
      stationId,
      capabilities,
      advancedOperationsEnabled,
      isOnline,
      takesPayments,
      actions,
      openDialog,
    }),
    [area.id, stations, stationId, capabilities, advancedOperationsEnabled, isOnline, takesPayments, actions],
  );
  return {
    area,
    areas,
    counts: useMemo(() => countOpenOrders(countedOrders), [countedOrders]),
    filters,
    changeFilters: useCallback(
      (changes: Partial<BoardFilters>) => setChosen((before) => ({ ...before, ...changes })),
      [],
    ),
    /** The kitchen follows each line, and looks at them in ways of its own. */
    kitchenMode: area.id === "kitchen" && advancedOperationsEnabled ? chosen.kitchenMode : undefined,
    areaOrders: useDeferredValue(areaOrders),
    tables,
    /** The one whose orders are shown. */
    shownTable,
    selectTable,
    queueHead,
    countedOrders,
    tickets,
    view,
    focused,
    now,
    dialog: dialog && withLatestOrder(dialog, orders),
    openAccount,
    closeDialog: () => openDialog(undefined),
  };
}

/**
 * The courier's window and the account stay open while the order changes. What is asked about the others was asked of the order as it
 * stood. The account of an order that was paid and closed has nothing more to ask.
 */
function withLatestOrder(dialog: BoardDialog, orders: readonly RestaurantOrder[]): BoardDialog | undefined {
  if (dialog.name === "account") {
    const order = orders.find(({ id }) => id === dialog.order.id);
    return order && { ...dialog, order };
  }
  if (dialog.name !== "courier") return dialog;
  return { ...dialog, order: orders.find(({ id }) => id === dialog.order.id) ?? dialog.order };
}

export type Board = ReturnType<typeof useBoard>;
