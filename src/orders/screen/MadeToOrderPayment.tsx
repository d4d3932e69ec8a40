import { useState } from "react";
import type { StoreRow } from "../../pos/sale/posShell";
import { findCurrentEntry } from "../cancellation/currentRecords";
import { CustomOrderPaymentDialog } from "../customOrders/CustomOrderPaymentDialog";
import { explainOrderFailure } from "../flow/orderRefusals";
import type { OrderListEntry } from "../list/orderRow";
import type { OrdersShell } from "./ordersShell";

interface MadeToOrderPaymentProps {
  entry: OrderListEntry;
  shell: OrdersShell;
  onClose: () => void;
}

/** Takes a further payment for what is being made, one at a time. What fails leaves the dialog open. */
export function MadeToOrderPayment({ entry, shell, onClose }: MadeToOrderPaymentProps) {
  const [isPaying, setIsPaying] = useState(false);
  const { showNotification, onAddMadeToOrderPayment } = shell.actions;
  const addMadeToOrderPaymentFromOrders = async (payment: { order: StoreRow; amount: number }) => {
    if (isPaying || !onAddMadeToOrderPayment) return;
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
      order={findCurrentEntry(shell, entry)}
      busy={isPaying}
      onClose={onClose}
      onSubmit={addMadeToOrderPaymentFromOrders}
      showNotification={showNotification}
    />
  );
}
