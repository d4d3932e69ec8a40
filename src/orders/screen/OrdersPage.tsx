import { ClipboardList, List, Users } from "lucide-react";
import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import type { TeamProfile } from "../../core/rules/profiles";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductByCode } from "../../goods/stock/findProduct";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { isOnItsWay, type ListCompleteness } from "../../ui/EmptyList";
import type { ShowNotification } from "../../ui/feedback/notification";
import { PageHead } from "../../ui/PageHead";
import type { StoreTransactions } from "../list/orderList";
import type { OrderReader } from "../list/orderReader";
import type { OrderSortMode } from "../list/orderSorting";
import type { ReceiptStore } from "../sharing/purchaseReceipts";
import { usePrintedGuides } from "../shipping/printing/pendingGuides";
import { ShippingMenu } from "../shipping/ShippingMenu";
import { ShippingWindows } from "../shipping/ShippingWindows";
import type { ShippingDesk, ShippingShell } from "../shipping/shippingDesk";
import { useShippingDesk } from "../shipping/useShippingDesk";
import { AllOrdersDialog } from "./AllOrdersDialog";
import { NO_WINDOWS, type OpenWindows, OrderWindows } from "./OrderWindows";
import { getOrderPermissions } from "./orderPermissions";
import { chooseSortMode, createOrdersPageState, openAllOrders, openRequestedDetail } from "./ordersPageState";
import type { OrdersShell } from "./ordersShell";
import { PendingOrdersPanel } from "./PendingOrdersPanel";
import { useOrderActions } from "./useOrderActions";
import { useOrderCards } from "./useOrderCards";
import { useOrderRows } from "./useOrderRows";
import { useOrderTasks } from "./useOrderTasks";

interface OrdersPageProps extends StoreTransactions, ReceiptStore {
  activeStoreId: string;
  ordersOnDevice: ListCompleteness;
  /** The same for all that was ever sold: orders, sales and store credit. */
  historyOnDevice: ListCompleteness;
  /** This store's reader, kept between two visits. */
  reader: OrderReader;
  shell: OrdersShell;
  /** The drawers that are open in the store: a colleague may have taken a customer's cash. */
  drawers?: readonly ReachableDrawer[];
  /** Missing if the store sends no parcels. */
  shippingShell?: ShippingShell;
  selectedProfile: TeamProfile;
  isMatrixAdmin: boolean;
  profiles: readonly TeamProfile[];
  customers: readonly CustomerRecord[];
  activeInventory: readonly InventoryProduct[];
  showNotification: ShowNotification;
  /** Administrators change an order in the sale screen's cart. */
  onEditOrderInCart?: (order: OrderListEntry) => unknown;
  onOpenCustomers?: () => void;
  onOpenCustomer?: (order: Fields) => void;
  /** An order that another page wants to see here. */
  restoreOrderDetail: Fields | null;
  onRestoreOrderDetailConsumed: () => void;
  /** Takes the tab from which the order was asked for that is closed now. */
  onReturnFromOrderDetail: (tab: string) => void;
}

/** What waits for the store, and everything that it ever sold. */
export function OrdersPage(props: OrdersPageProps) {
  const { activeStoreId, reader, profiles } = props;
  const [state, setState] = useState(() => createOrdersPageState(activeStoreId));
  const [areAllOpen, setAreAllOpen] = useState(false);
  const [windows, setWindows] = useState(NO_WINDOWS);
  const show = useCallback((change: Partial<OpenWindows>) => setWindows((before) => ({ ...before, ...change })), []);
  const { read, searchable, lacksSales, isComplete } = useOrderRows(reader, props, state.sortMode, profiles);
  const { rows } = read;
  const isHistoryAwaited = isOnItsWay(props.historyOnDevice);
  const listed = state.searchText.trim() ? searchable : read;
  const { selectedProfile, isMatrixAdmin } = props;
  const hasCart = props.onEditOrderInCart !== undefined;
  const permissions = useMemo(
    () => getOrderPermissions(selectedProfile, { isMatrixAdmin, hasCart }),
    [selectedProfile, isMatrixAdmin, hasCart],
  );
  const guideStore = props.shippingShell?.settings;
  const { tasks, running } = useOrderTasks(guideStore);
  const shippingDesk = useShippingDesk(props.shippingShell);
  const { actions, prefetchOrderReceiptImage } = useOrderActions({ ...props, permissions, tasks, show, shippingDesk });
  const { menuKey } = windows;
  const cards = useOrderCards({
    ...props,
    permissions,
    actions,
    running,
    printedGuides: usePrintedGuides(shippingDesk),
    menuKey,
    show,
    onMenuOpened: prefetchOrderReceiptImage,
  });

  const { restoreOrderDetail, onRestoreOrderDetailConsumed } = props;
  const consumeRequest = useEffectEvent(onRestoreOrderDetailConsumed);
  useEffect(() => {
    const detail = restoreOrderDetail && openRequestedDetail(restoreOrderDetail, rows, isComplete);
    if (!detail) return;
    show({ detail, menuKey: detail.openMenuKey });
    consumeRequest();
  }, [restoreOrderDetail, rows, isComplete, show]);

  const { sortMode, searchText } = state;
  const lists = {
    rows,
    ordersOnDevice: props.ordersOnDevice,
    sortMode,
    searchText,
    profiles,
    reader,
    cards,
    onChooseSortMode: (mode: OrderSortMode) => setState(chooseSortMode(state, activeStoreId, mode)),
    // "Ver todo" changes filters and search with one press.
    onSearch: (searchText: string) => setState((before) => ({ ...before, searchText })),
  };
  return (
    <div data-quorvi-orders-root="true" className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <OrdersHeader
        shippingDesk={guideStore?.hasEnvios99 ? shippingDesk : undefined}
        onOpenCustomers={props.onOpenCustomers}
        onOpenAllOrders={() => {
          setState(openAllOrders(state, activeStoreId));
          setAreAllOpen(true);
        }}
      />
      <PendingOrdersPanel
        {...lists}
        pendingView={state.pendingView}
        onChooseView={(pendingView) => setState({ ...state, pendingView })}
      />
      {areAllOpen && (
        <AllOrdersDialog
          {...lists}
          rows={listed.rows}
          hasAllSales={!isHistoryAwaited && !lacksSales(listed)}
          historyOnDevice={props.historyOnDevice}
          choices={searchable.choices}
          // On what somebody brings back stands its product's code.
          onCode={(code) => lists.onSearch(findProductByCode(props.activeInventory, code)?.name ?? code)}
          filters={state.filters}
          onFilter={(filters) => setState((before) => ({ ...before, filters }))}
          onClose={() => {
            show({ menuKey: "" });
            setAreAllOpen(false);
          }}
        />
      )}
      <OrderWindows
        {...props}
        windows={windows}
        show={show}
        rows={rows}
        hasAllSales={!isHistoryAwaited && !lacksSales(read)}
        cards={cards}
        guideStore={guideStore}
      />
      {shippingDesk && <ShippingWindows desk={shippingDesk} />}
    </div>
  );
}

interface OrdersHeaderProps {
  onOpenAllOrders: () => void;
  onOpenCustomers?: () => void;
  shippingDesk?: ShippingDesk;
}

function OrdersHeader({ onOpenAllOrders, onOpenCustomers, shippingDesk }: OrdersHeaderProps) {
  return (
    <PageHead
      data-quorvi-orders-header="true"
      data-quorvi-page-head="buttons-below"
      icon={ClipboardList}
      title="Pedidos"
      text="Gestiona pendientes de envío, contra entrega y el historial completo."
      actions={
        // A phone has room for all three, but not for their icons.
        <div className="flex grow flex-wrap gap-2 max-sm:[&>button>svg]:hidden max-sm:[&>div>button>svg]:hidden">
          <QuorviPrimaryButton icon={List} onClick={onOpenAllOrders} className="grow px-3! max-sm:px-2!">
            Todos los pedidos
          </QuorviPrimaryButton>
          {onOpenCustomers && (
            <QuorviSecondaryButton icon={Users} onClick={onOpenCustomers} className="grow px-3! max-sm:px-2!">
              Clientes
            </QuorviSecondaryButton>
          )}
          {shippingDesk && <ShippingMenu desk={shippingDesk} />}
        </div>
      }
    />
  );
}
