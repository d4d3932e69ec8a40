import { useMemo } from "react";
import type { StoreRow } from "../../../core/rules/storeRow";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { ReachableDrawer } from "../../../finance/drawer/reachableDrawers";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { createFormAnswerSharing } from "../../detail/formAnswerSharing";
import { OrderFormAnswersModal } from "../../detail/OrderFormAnswersModal";
import { MadeToOrderPayment } from "../../screen/MadeToOrderPayment";
import { ChecklistDialog } from "../changes/ChecklistDialog";
import type { CustomOrderChanges } from "../changes/customOrderChanges";
import { DueDateDialog } from "../changes/DueDateDialog";
import { NoteDialog } from "../changes/NoteDialog";
import { StatusDialog } from "../changes/StatusDialog";
import type { WorkPayment } from "../takeWorkPayment";
import type { GetChatLink } from "./chatLinks";
import type { CustomOrderPaymentShell } from "./confirmFinalPayment";
import type { CustomOrderEntry } from "./customOrderEntries";
import { DeliveryAddressesDialog } from "./DeliveryAddressesDialog";
import { FinalPaymentDialog } from "./FinalPaymentDialog";
import { PaymentHistoryDialog } from "./PaymentHistoryDialog";

/** An open window. It holds the order's id and not the order, so that it always shows the present state. */
export interface OpenCustomOrderWindow {
  kind: "status" | "note" | "checklist" | "dueDate" | "payment" | "finalPayment" | "history" | "answers";
  orderId: string;
}

interface CustomOrderWindowsProps {
  open: OpenCustomOrderWindow | null;
  /** True if the window of addresses lies beneath, from which a buyer's answers open too. */
  areAddressesOpen: boolean;
  show: (window: OpenCustomOrderWindow | null) => void;
  onCloseAddresses: () => void;
  entries: readonly CustomOrderEntry[];
  customers: readonly CustomerRecord[];
  getChatLink: GetChatLink;
  changes: CustomOrderChanges;
  getPaymentShell: () => CustomOrderPaymentShell;
  onAddMadeToOrderPayment: (payment: WorkPayment) => Promise<unknown>;
  /** The drawers that are open in the store. */
  drawers?: readonly ReachableDrawer[];
  showNotification: ShowNotification;
}

export function CustomOrderWindows(props: CustomOrderWindowsProps) {
  const { open, show, entries, showNotification } = props;
  const formAnswers = useMemo(() => createFormAnswerSharing(showNotification), [showNotification]);
  const orders = useMemo(() => entries.map(({ order }) => order), [entries]);
  const order = open ? orders.find(({ id }) => id === open.orderId) : undefined;
  return (
    <>
      {props.areAddressesOpen && (
        <DeliveryAddressesDialog
          orders={orders}
          customers={props.customers}
          getChatLink={props.getChatLink}
          showNotification={showNotification}
          openAnswers={({ id }) => show({ kind: "answers", orderId: id })}
          onClose={props.onCloseAddresses}
        />
      )}
      <OrderFormAnswersModal
        record={order ?? null}
        isOpen={open?.kind === "answers"}
        onClose={() => show(null)}
        onCopy={formAnswers.copyFormAnswerText}
        onShare={formAnswers.shareFormAnswerText}
        showNotification={showNotification}
      />
      {open && order && <OrderWindow {...props} kind={open.kind} order={order} onClose={() => show(null)} />}
    </>
  );
}

interface OrderWindowProps
  extends Pick<
    CustomOrderWindowsProps,
    "changes" | "getPaymentShell" | "onAddMadeToOrderPayment" | "drawers" | "showNotification"
  > {
  kind: OpenCustomOrderWindow["kind"];
  order: StoreRow;
  onClose: () => void;
}

function OrderWindow({ kind, changes, ...props }: OrderWindowProps) {
  const { getPaymentShell, onAddMadeToOrderPayment, drawers, showNotification, ...window } = props;
  switch (kind) {
    case "status":
      return <StatusDialog {...window} changes={changes} />;
    case "note":
      return <NoteDialog {...window} changes={changes} />;
    case "checklist":
      return <ChecklistDialog {...window} changes={changes} />;
    case "dueDate":
      return <DueDateDialog {...window} changes={changes} />;
    case "payment":
      return (
        <MadeToOrderPayment
          {...window}
          onAddMadeToOrderPayment={onAddMadeToOrderPayment}
          transferAccountName={getPaymentShell().transferAccount.name}
          drawers={drawers}
          showNotification={showNotification}
        />
      );
    case "finalPayment":
      return <FinalPaymentDialog {...window} getPaymentShell={getPaymentShell} drawers={drawers} />;
    case "history":
      return <PaymentHistoryDialog {...window} />;
    case "answers":
      return null;
  }
}
