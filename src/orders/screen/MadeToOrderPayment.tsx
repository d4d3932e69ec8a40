import { useState } from "react";
import type { StoreRow } from "../../core/rules/storeRow";
import type { ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import type { ShowNotification } from "../../ui/feedback/notification";
import { CustomOrderPaymentDialog } from "../customOrders/CustomOrderPaymentDialog";
import type { WorkPayment } from "../customOrders/takeWorkPayment";
import { explainOrderFailure } from "../flow/orderRefusals";

interface MadeToOrderPaymentProps {
  order: StoreRow;
  /** Takes a part of what is left to pay for something that is being made. */
  onAddMadeToOrderPayment: (payment: WorkPayment) => Promise<unknown>;
  /** The name of the account that a transfer goes to. */
  transferAccountName: string;
  /** The drawers that are open in the store. */
  drawers?: readonly ReachableDrawer[];
  showNotification: ShowNotification;
  onClose: () => void;
}

/** Takes a further payment for what is being made, one at a time. What fails leaves the dialog open. */
export function MadeToOrderPayment(props: MadeToOrderPaymentProps) {
  const { order, onAddMadeToOrderPayment, showNotification, onClose } = props;
  const [isPaying, setIsPaying] = useState(false);
  const submitCustomOrderPartialPayment = async (payment: WorkPayment) => {
    if (isPaying) return;
    setIsPaying(true);
    try {
      await onAddMadeToOrderPayment(payment);
      showNotification("Abono registrado correctamente.", "success");
      onClose();
    } catch (error) {
      showNotification(explainOrderFailure(error, "No se pudo registrar el abono."), "error");
    } finally {
      setIsPaying(false);
    }
  };
  return (
    <CustomOrderPaymentDialog
      order={order}
      busy={isPaying}
      onClose={onClose}
      onSubmit={submitCustomOrderPartialPayment}
      transferAccountName={props.transferAccountName}
      drawers={props.drawers ?? []}
      showNotification={showNotification}
    />
  );
}
