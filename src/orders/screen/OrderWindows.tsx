import { useMemo } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import type { NamedProfile } from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { ShippingStore } from "../../shipping/quotes/askCarriers";
import type { ShowNotification } from "../../ui/feedback/notification";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { AskChangeDialog, type WantedChange } from "../cancellation/AskChangeDialog";
import { CancelOrderDialog } from "../cancellation/CancelOrderDialog";
import { findCurrentEntry } from "../cancellation/currentRecords";
import { mayAskForEdit } from "../card/menuEntries";
import { createFormAnswerSharing } from "../detail/formAnswerSharing";
import { OrderDetailView } from "../detail/OrderDetailView";
import { OrderFormAnswersModal } from "../detail/OrderFormAnswersModal";
import CashOnDeliveryEditDialog from "../edit/CashOnDeliveryEditDialog";
import type { OrderRow } from "../list/orderRow";
import { GuideShareNotices } from "../sharing/GuideShareNotices";
import { orderGuideTexts } from "../sharing/guideSharing";
import { ReceiptShareNotice, type SharedReceipt } from "../sharing/ReceiptShareNotice";
import { CancellationAuditDialog } from "./CancellationAuditDialog";
import { MadeToOrderPayment } from "./MadeToOrderPayment";
import type { OrderCardsState } from "./OrderCards";
import { followOpenEntry, type OpenOrderDetail } from "./ordersPageState";
import type { OrdersShell } from "./ordersShell";

/** The windows that are open over the lists. */
export interface OpenWindows {
  /** The key of the open menu; empty without one. */
  menuKey: string;
  detail: Pick<OpenOrderDetail, "entry" | "originTab"> | null;
  /** The cancelled order of which somebody asks who did it. */
  audited: Fields | null;
  /** The order whose buyer filled in a form. */
  answered: Fields | null;
  /** For each of these orders a dialog is open, which its field names. */
  cancelled: OrderListEntry | null;
  edited: OrderListEntry | null;
  paid: OrderListEntry | null;
  /** The completed sale that somebody can't change or void alone. */
  asked: WantedChange | null;
  shared: SharedReceipt | null;
}

export const NO_WINDOWS: OpenWindows = {
  menuKey: "",
  detail: null,
  audited: null,
  answered: null,
  cancelled: null,
  edited: null,
  paid: null,
  asked: null,
  shared: null,
};

interface OrderWindowsProps {
  windows: OpenWindows;
  show: (change: Partial<OpenWindows>) => void;
  /** All rows of the page. */
  rows: readonly OrderRow[];
  /** False while only the newest sales are loaded. */
  hasAllSales: boolean;
  shell: OrdersShell;
  /** The drawers that are open in the store. */
  drawers?: readonly ReachableDrawer[];
  /** Missing if the store sends no parcels. */
  guideStore?: ShippingStore;
  cards: OrderCardsState;
  profiles: readonly NamedProfile[];
  customers: readonly CustomerRecord[];
  showNotification: ShowNotification;
  onOpenCustomer?: (order: Fields) => void;
  onReturnFromOrderDetail: (tab: string) => void;
}

export function OrderWindows(props: OrderWindowsProps) {
  const { windows, show, rows, cards, guideStore, showNotification } = props;
  const { detail, audited, answered, cancelled, edited, paid, asked, shared } = windows;
  const { onAddMadeToOrderPayment, getTransferAccount } = props.shell.actions;
  const formAnswers = useMemo(() => createFormAnswerSharing(showNotification), [showNotification]);
  const shownOrder = useMemo(() => detail && followOpenEntry(detail.entry, rows), [detail, rows]);
  const closeOrderDetail = () => {
    show({ detail: null, menuKey: "" });
    if (detail?.originTab) props.onReturnFromOrderDetail(detail.originTab);
  };
  return (
    <>
      <QuorviModal
        isOpen={shownOrder !== null}
        onClose={closeOrderDetail}
        title="Detalle de pedido y cliente"
        maxWidth="sm:max-w-3xl"
        mobileFull
        entryAnimation="center-expand"
        backLayerId="orders:detail"
        backLayerLabel="Detalle de pedido"
        backLayerPriority={940}
      >
        {shownOrder && (
          <OrderDetailView
            order={shownOrder}
            rows={rows}
            hasAllSales={props.hasAllSales}
            cards={cards}
            onOpenCustomer={props.onOpenCustomer}
          />
        )}
      </QuorviModal>
      {audited && (
        <CancellationAuditDialog
          order={audited}
          profiles={props.profiles}
          showNotification={showNotification}
          onClose={() => show({ audited: null })}
        />
      )}
      <OrderFormAnswersModal
        record={answered}
        isOpen={answered !== null}
        onClose={() => show({ answered: null })}
        onCopy={formAnswers.copyFormAnswerText}
        onShare={formAnswers.shareFormAnswerText}
        showNotification={showNotification}
      />
      {cancelled && (
        <CancelOrderDialog entry={cancelled} shell={props.shell} onClose={() => show({ cancelled: null })} />
      )}
      {asked && (
        <AskChangeDialog
          {...asked}
          shell={props.shell}
          isEditable={mayAskForEdit(asked.entry, { ...cards.page, ...cards.openMenu })}
          onClose={() => show({ asked: null })}
        />
      )}
      {edited && <CashOnDeliveryEditDialog entry={edited} shell={props.shell} onClose={() => show({ edited: null })} />}
      {paid && (
        <MadeToOrderPayment
          order={findCurrentEntry(props.shell, paid)}
          onAddMadeToOrderPayment={onAddMadeToOrderPayment}
          transferAccountName={getTransferAccount().name}
          drawers={props.drawers}
          showNotification={showNotification}
          onClose={() => show({ paid: null })}
        />
      )}
      {shared && (
        <ReceiptShareNotice
          {...shared}
          customers={props.customers}
          showNotification={showNotification}
          onClose={() => show({ shared: null })}
        />
      )}
      {/* They have the same place. A receipt's notice goes soon. */}
      {guideStore && !shared && (
        <GuideShareNotices
          store={guideStore}
          texts={orderGuideTexts}
          customers={props.customers}
          findOrder={(orderId) => rows.find(({ id }) => id === orderId)?.entry}
          showNotification={showNotification}
        />
      )}
    </>
  );
}
