/*
 * Shows the store's custom orders as a list of cards, with a header, a filter bar and the windows
 * that work on a single order. The props go into useCustomOrdersView, which gives back the filter,
 * the orders found and the means to read the present view. The page itself keeps only which window
 * is open. Cards ask for a window through the shared show function, and that state reaches
 * CustomOrderWindows, which is drawn once beside the list. Sharing of shipping guides is offered
 * only where there is a guideStore.
 */
import { useMemo, useState } from "react";
import type { StoreRow } from "../../../core/rules/storeRow";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { ReachableDrawer } from "../../../finance/drawer/reachableDrawers";
import { useGuideInPreparation } from "../../../shipping/guideImages/guideShareTasks";
import type { ShippingStore } from "../../../shipping/quotes/askCarriers";
import { EmptyList } from "../../../ui/EmptyList";
import { EmptyPlace, showAll } from "../../../ui/EmptyPlace";
import { CardList } from "../../../ui/longList/CardList";
import { GuideShareNotices } from "../../sharing/GuideShareNotices";
import { customOrderGuideTexts, shareGuideImage } from "../../sharing/guideSharing";
import type { CustomOrderChanges } from "../changes/customOrderChanges";
import type { WorkPayment } from "../takeWorkPayment";
import { CustomOrderCard, type CustomOrderCardPage } from "./CustomOrderCard";
import { CustomOrderFilterBar } from "./CustomOrderFilterBar";
import { type CustomOrderSearch, CustomOrdersHeader } from "./CustomOrdersHeader";
import { CustomOrderWindows, type OpenCustomOrderWindow } from "./CustomOrderWindows";
import { createChatLinks } from "./chatLinks";
import type { CustomOrderPaymentShell } from "./confirmFinalPayment";
import { type CustomOrdersViewOptions, type CustomOrderViewState, useCustomOrdersView } from "./useCustomOrdersView";

interface CustomOrdersPageProps extends CustomOrdersViewOptions {
  /**
   * Used in three places: for the chat links, in the windows and in the notices about shared
   * guides.
   */
  activeCustomers: readonly CustomerRecord[];
  changes: CustomOrderChanges;
  getPaymentShell: () => CustomOrderPaymentShell;
  onAddMadeToOrderPayment: (payment: WorkPayment) => Promise<unknown>;
  /** The drawers that are open in the store: a colleague may have taken a customer's cash. */
  drawers?: readonly ReachableDrawer[];
  /** Missing if the store sends no parcels. */
  guideStore?: ShippingStore;
  /** Missing if the store isn't in the cloud. */
  onRefreshData?: () => Promise<unknown>;
  /**
   * The view comes along with the order, so the caller knows how the page stood when the person
   * left it.
   */
  onOpenOrder: (order: StoreRow, view: CustomOrderViewState) => void;
  onOpenCustomer: (order: StoreRow, view: CustomOrderViewState) => void;
}

/** What the shop is making for its customers: how far it is, until when, and what they still have to pay. */
export function CustomOrdersPage(props: CustomOrdersPageProps) {
  const { activeCustomers, today, ordersOnDevice, changes, guideStore, showNotification } = props;
  // The list draws found, while the windows get entries. The two must not be swapped: the empty
  // text depends on found having no rows.
  const { page, header, filter, entries, found, readView } = useCustomOrdersView(props);
  // Null while no window is open. The address list isn't one of these windows: it concerns all
  // orders instead of one, and has its own flag below.
  const [openWindow, show] = useState<OpenCustomOrderWindow | null>(null);
  const [areAddressesOpen, setAreAddressesOpen] = useState(false);
  // createChatLinks builds an index of the customers by id. It is built again only when the list
  // of customers is a new one, not at each render.
  const getChatLink = useMemo(() => createChatLinks(activeCustomers), [activeCustomers]);
  // What all cards share. Without a guideStore, shareGuide is undefined, but useGuideInPreparation
  // is called even then: React needs the same hooks in the same order at each render, so that call
  // must not become conditional.
  const cardPage: CustomOrderCardPage = {
    today,
    show,
    showNotification,
    getChatLink,
    changes,
    // readView runs at the click and not while rendering, so the view handed over is the one of
    // that moment.
    openOrder: (order) => props.onOpenOrder(order, readView()),
    openCustomer: (order) => props.onOpenCustomer(order, readView()),
    shareGuide: guideStore && ((order) => shareGuideImage(guideStore, order, customOrderGuideTexts, showNotification)),
    guideInPreparation: useGuideInPreparation(guideStore),
  };
  // The ref belongs to the inner div around the list, while the rest of the swipe props are spread
  // on the outermost div. Left among them, it would land on the wrong element as an unknown
  // attribute.
  const { transitionTargetRef, ...swipe } = filter.swipe;
  // The history is an ordinary filter choice and no state of its own. Switching it off in the
  // header selects "active", whichever filter was chosen before the history.
  const isHistory = filter.activeId === "completed_recent";
  return (
    <div {...swipe} ref={page} className="mx-auto flex min-h-full max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <CustomOrdersHeader
        {...header}
        isHistory={isHistory}
        onShowHistory={(isOn) => filter.select(isOn ? "completed_recent" : "active")}
        onOpenAddresses={() => setAreAddressesOpen(true)}
        onRefreshData={props.onRefreshData}
      />
      <CustomOrderFilterBar filter={filter} />
      <div ref={transitionTargetRef} data-quorvi-filter-transition-content="custom-orders">
        {found.length === 0 && (
          <EmptyList completeness={ordersOnDevice} loadingText="Cargando encargos...">
            <NothingListed isHistory={isHistory} {...header} />
          </EmptyList>
        )}
        <CardList items={found} readKey={({ order }) => order.id}>
          {(entry) => <CustomOrderCard entry={entry} page={cardPage} />}
        </CardList>
      </div>
      <CustomOrderWindows
        show={show}
        entries={entries}
        getChatLink={getChatLink}
        changes={changes}
        showNotification={showNotification}
        areAddressesOpen={areAddressesOpen}
        open={openWindow}
        customers={activeCustomers}
        getPaymentShell={props.getPaymentShell}
        onAddMadeToOrderPayment={props.onAddMadeToOrderPayment}
        drawers={props.drawers}
        onCloseAddresses={() => setAreAddressesOpen(false)}
      />
      {guideStore && (
        <GuideShareNotices
          store={guideStore}
          texts={customOrderGuideTexts}
          customers={activeCustomers}
          findOrder={(orderId) => props.orders.find(({ id }) => id === orderId)}
          showNotification={showNotification}
        />
      )}
    </div>
  );
}

/**
 * The search and its setter arrive with the header's props, which the page spreads here as well.
 */
interface NothingListedProps {
  isHistory: boolean;
  search: CustomOrderSearch;
  onSearch: (search: CustomOrderSearch) => void;
}

/**
 * Chooses among three texts for an empty list. A search comes first, because then the orders may
 * exist and merely not match.
 */
function NothingListed({ isHistory, search, onSearch }: NothingListedProps) {
  // Spaces alone don't count as a search: "  " becomes "" here, and the text for the history or
  // the active orders follows.
  if (search.text.trim()) {
    // The way out clears the text and closes the search field in one step.
    return <EmptyPlace text="Ningún encargo coincide." action={showAll(() => onSearch({ isOpen: false, text: "" }))} />;
  }
  const [title, text] = isHistory
    ? ["Sin historial reciente", "Los encargos completados de la ultima semana apareceran aqui."]
    : [
        "Sin encargos activos",
        "Los pedidos con productos por encargo apareceran aqui para seguimiento de produccion, notas y vencimientos.",
      ];
  return <EmptyPlace title={title} text={text} />;
}
