import { useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { PosActions, StoreRow } from "../../../pos/sale/posShell";
import { CardList } from "../../../ui/longList/CardList";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import type { CustomOrderChanges } from "../changes/customOrderChanges";
import type { CustomOrderStatus } from "../customOrderStatuses";
import { CustomOrderCard, type CustomOrderCardPage } from "./CustomOrderCard";
import { CustomOrderFilterBar } from "./CustomOrderFilterBar";
import { CustomOrdersHeader } from "./CustomOrdersHeader";
import { CustomOrderWindows, type OpenCustomOrderWindow } from "./CustomOrderWindows";
import { type CustomOrderPaymentShell, confirmCustomOrderFinalPayment } from "./confirmFinalPayment";
import { createCustomOrderReader } from "./customOrderEntries";
import {
  type CustomOrderSortMode,
  type CustomOrderStatusFilter,
  filterCustomOrders,
  listCustomOrderChips,
  sortCustomOrders,
} from "./customOrderFilters";
import { useCustomOrderFilter } from "./useCustomOrderFilter";

/** How somebody left the page, to find it so again. */
export interface CustomOrderViewState {
  statusFilter: CustomOrderStatusFilter;
  listSortMode: CustomOrderSortMode;
  searchTerm: string;
  isSearchOpen: boolean;
  /** In pixels. */
  scrollTop: number;
}

export interface CustomOrdersPageProps {
  activeStoreId: string;
  profileId: string;
  orders: readonly StoreRow[];
  /** The store's own, normalised. */
  customOrderStatuses: readonly CustomOrderStatus[];
  activeCustomers: readonly CustomerRecord[];
  /** YYYY-MM-DD. */
  today: string;
  /** False while an empty list can also mean that the store wasn't read yet. */
  isListKnown: boolean;
  changes: CustomOrderChanges;
  getPaymentShell: () => CustomOrderPaymentShell;
  onAddMadeToOrderPayment: (payment: { order: StoreRow; amount: number }) => Promise<unknown>;
  showNotification: PosActions["showNotification"];
  /** For a store that is in the cloud. */
  onRefreshData?: () => Promise<unknown>;
  onOpenOrder: (order: StoreRow, view: CustomOrderViewState) => void;
  onOpenCustomer: (order: StoreRow, view: CustomOrderViewState) => void;
  /** For whoever comes back from there. */
  restoreViewState: CustomOrderViewState | null;
}

/** What the shop is making for its customers: how far it is, until when, and what they still have to pay. */
export function CustomOrdersPage(props: CustomOrdersPageProps) {
  const { orders, customOrderStatuses, today, isListKnown, restoreViewState, showNotification } = props;
  const page = useRef<HTMLDivElement>(null);
  const [reader] = useState(createCustomOrderReader);
  const [sortMode, setSortMode] = useState<CustomOrderSortMode>(restoreViewState?.listSortMode ?? "recent");
  const [search, setSearch] = useState({
    isOpen: restoreViewState?.isSearchOpen ?? false,
    text: restoreViewState?.searchTerm.trim() ?? "",
  });
  const [openWindow, show] = useState<OpenCustomOrderWindow | null>(null);
  const [areAddressesOpen, setAreAddressesOpen] = useState(false);

  const entries = useMemo(
    () => sortCustomOrders(reader.read(orders, customOrderStatuses), sortMode),
    [reader, orders, customOrderStatuses, sortMode],
  );
  const filter = useCustomOrderFilter({
    chips: useMemo(() => listCustomOrderChips(customOrderStatuses, entries), [customOrderStatuses, entries]),
    isListKnown,
    storeId: props.activeStoreId,
    profileId: props.profileId,
    restored: restoreViewState?.statusFilter,
    showNotification,
  });
  // After the filters, which scroll to the chosen one.
  useRestoredScroll(page, restoreViewState?.scrollTop);
  const { activeId, historySince } = filter;
  const listed = useMemo(
    () => filterCustomOrders(entries, activeId, { today, completedSince: historySince }),
    [entries, activeId, today, historySince],
  );
  // Letters come faster than a long list is drawn.
  const text = useDeferredValue(search.text);
  const found = useMemo(() => (text.trim() ? reader.search(listed, text) : listed), [reader, listed, text]);

  const readView = (): CustomOrderViewState => ({
    ...{ statusFilter: activeId, listSortMode: sortMode, searchTerm: search.text, isSearchOpen: search.isOpen },
    scrollTop: findScroller(page.current)?.scrollTop ?? 0,
  });
  const cardPage: CustomOrderCardPage = {
    ...{ today, show, showNotification, changes: props.changes, customers: props.activeCustomers },
    openOrder: (order) => props.onOpenOrder(order, readView()),
    openCustomer: (order) => props.onOpenCustomer(order, readView()),
    confirmFinalPayment: (order) => confirmCustomOrderFinalPayment(order, props.getPaymentShell()),
  };
  const { transitionTargetRef, ...swipe } = filter.swipe;
  const isHistory = activeId === "completed_recent";
  return (
    <div {...swipe} ref={page} className="mx-auto flex min-h-full max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <CustomOrdersHeader
        sortMode={sortMode}
        onSort={setSortMode}
        search={search}
        onSearch={setSearch}
        isHistory={isHistory}
        onShowHistory={(isOn) => filter.select(isOn ? "completed_recent" : "active")}
        onOpenAddresses={() => setAreAddressesOpen(true)}
        onRefreshData={props.onRefreshData}
      />
      <CustomOrderFilterBar filter={filter} />
      <div ref={transitionTargetRef} data-quorvi-filter-transition-content="custom-orders">
        {found.length === 0 && (isListKnown ? <Empty isHistory={isHistory} /> : <ScreenLoading label={LOADING} />)}
        <CardList items={found} readKey={({ order }) => order.id}>
          {(entry) => <CustomOrderCard entry={entry} page={cardPage} />}
        </CardList>
      </div>
      <CustomOrderWindows
        open={openWindow}
        show={show}
        areAddressesOpen={areAddressesOpen}
        onCloseAddresses={() => setAreAddressesOpen(false)}
        entries={entries}
        customers={props.activeCustomers}
        changes={props.changes}
        onAddMadeToOrderPayment={props.onAddMadeToOrderPayment}
        showNotification={showNotification}
      />
    </div>
  );
}

const LOADING = "Cargando encargos...";

function Empty({ isHistory }: { isHistory: boolean }) {
  const [title, text] = isHistory
    ? ["Sin historial reciente", "Los encargos completados de la ultima semana apareceran aqui."]
    : [
        "Sin encargos activos",
        "Los pedidos con productos por encargo apareceran aqui para seguimiento de produccion, notas y vencimientos.",
      ];
  return (
    <div className="mx-auto max-w-md py-10 text-center">
      <h2 className="font-semibold">{title}</h2>
      <p className="text-muted">{text}</p>
    </div>
  );
}

/** The page scrolls within the application's own frame. */
const findScroller = (page: HTMLElement | null) => page?.closest("main");

function useRestoredScroll(page: React.RefObject<HTMLElement | null>, scrollTop = 0): void {
  const [restored] = useState(scrollTop);
  useEffect(() => {
    if (restored <= 0) return;
    const frame = requestAnimationFrame(() => findScroller(page.current)?.scrollTo({ top: restored }));
    return () => cancelAnimationFrame(frame);
  }, [page, restored]);
}
