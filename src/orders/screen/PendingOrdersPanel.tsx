import { useDeferredValue, useMemo } from "react";
import { normalizeSearchText } from "../../core/rules/search";
import { countOrders } from "../../sales/records/orderCount";
import type { NamedProfile } from "../../sales/records/orderLabels";
import { QuorviTabs } from "../../ui/controls/QuorviSegmentedControl";
import { EmptyList, type ListCompleteness } from "../../ui/EmptyList";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import type { OrderReader } from "../list/orderReader";
import type { OrderRow } from "../list/orderRow";
import type { OrderSortMode } from "../list/orderSorting";
import {
  getPendingOrderView,
  listPendingOrders,
  type PendingOrderViewId,
  pendingOrderViews,
} from "../list/pendingOrderViews";
import { OrderCards, type OrderCardsState } from "./OrderCards";
import { PendingOrdersFilter } from "./PendingOrdersFilter";

interface PendingOrdersPanelProps {
  /** All rows of the page, sorted. */
  rows: readonly OrderRow[];
  ordersOnDevice: ListCompleteness;
  pendingView: PendingOrderViewId;
  sortMode: OrderSortMode;
  searchText: string;
  profiles: readonly NamedProfile[];
  reader: OrderReader;
  cards: OrderCardsState;
  onChooseView: (view: PendingOrderViewId) => void;
  onChooseSortMode: (mode: OrderSortMode) => void;
  onSearch: (text: string) => void;
}

/** What waits for the store: to be sent or handed over, and to be paid at the door. */
export function PendingOrdersPanel(props: PendingOrdersPanelProps) {
  const { rows, ordersOnDevice, pendingView, profiles, reader, cards, onChooseView } = props;
  // The text may also be typed in the list of all orders, which lies over this one.
  const text = useDeferredValue(props.searchText);
  const pending = useMemo(() => listPendingOrders(rows), [rows]);
  const found = useMemo(() => {
    const find = (orders: readonly OrderRow[]) => reader.search.find(orders, { text, profiles });
    return { shipping: find(pending.shipping), delivery: find(pending.delivery) };
  }, [reader, pending, text, profiles]);
  const view = getPendingOrderView(pendingView);
  const shown = found[view.id];
  const isSearching = normalizeSearchText(text) !== "";
  /** There is no "0" before all orders are here. */
  const mayCount = (orders: readonly OrderRow[]) => orders.length > 0 || ordersOnDevice === "whole";
  return (
    <section aria-label="Pedidos pendientes" className="flex flex-col gap-3">
      <QuorviTabs
        aria-label="Vistas de pedidos pendientes"
        value={view.id}
        onChange={onChooseView}
        options={pendingOrderViews.map(({ id, title, shortTitle }) => ({
          value: id,
          label: (
            <>
              <span className="sm:hidden">{shortTitle}</span>
              <span className="max-sm:hidden">{title}</span>
            </>
          ),
          count: mayCount(found[id]) ? found[id].length : undefined,
        }))}
      />
      <header className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold">{view.title}</h2>
          <p className="text-muted text-small">{view.description}</p>
          {mayCount(shown) && <p className="text-muted text-small tabular-nums">{countOrders(shown.length)}</p>}
        </div>
        <PendingOrdersFilter {...props} isSearching={isSearching} />
      </header>
      <OrderCards rows={shown} place={view.id} cards={cards} />
      {shown.length === 0 && (
        <EmptyList completeness={ordersOnDevice} loadingText="Cargando pedidos...">
          <EmptyPlace
            text={isSearching ? "No hay pedidos que coincidan con la búsqueda." : view.emptyText}
            action={isSearching && showAll(() => props.onSearch(""))}
          />
        </EmptyList>
      )}
    </section>
  );
}
