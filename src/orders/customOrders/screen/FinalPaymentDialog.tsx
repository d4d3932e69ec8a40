/*
 * Asks how the customer paid the rest of a custom order and has that payment recorded. The balance
 * is read from the order and can't be edited here; the chosen method decides whether the money
 * counts as cash for a drawer. On submit, order, method and drawer go to
 * confirmCustomOrderFinalPayment, which also tells the person the outcome. The dialog closes only
 * if the payment was recorded.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { getCustomOrderBalanceDue } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { PaymentMethodField } from "../../../customers/credit/screen/PaymentMethodField";
import { DrawerField } from "../../../finance/drawer/DrawerField";
import type { ReachableDrawer } from "../../../finance/drawer/reachableDrawers";
import { getLastWorkMethod } from "../../../finance/wallets/saleWallets";
import { isBalancePaidAtDoor } from "../../../sales/customOrders/customOrderState";
import { AmountLine } from "../../../ui/AmountLine";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { OrderHeading } from "../changes/OrderHeading";
import { explainGuideCollection } from "../guideCollection";
import { useTakenCash } from "../useTakenCash";
import { type CustomOrderPaymentShell, confirmCustomOrderFinalPayment } from "./confirmFinalPayment";

interface FinalPaymentDialogProps {
  order: StoreRow;
  /**
   * Called at each render for the texts and once more on submit, so the payment uses the shell as
   * it is at that moment.
   */
  getPaymentShell: () => CustomOrderPaymentShell;
  /** The drawers that are open in the store. */
  drawers?: readonly ReachableDrawer[];
  onClose: () => void;
}

/** The customer takes the finished work, and has paid the rest of it. */
export function FinalPaymentDialog({ order, getPaymentShell, drawers = [], onClose }: FinalPaymentDialogProps) {
  // The function runs only for the first render. A later change of the order doesn't overwrite
  // what the person has chosen.
  const [paymentMethod, setPaymentMethod] = useState(() => getLastWorkMethod(order));
  const [isPaying, setIsPaying] = useState(false);
  const { showNotification, transferAccount } = getPaymentShell();
  const balance = getCustomOrderBalanceDue(order);
  // Only "Efectivo" counts as cash. Its field result is drawn below, and its taken result joins
  // the payment.
  const cash = useTakenCash(drawers, { amount: balance, isCash: paymentMethod === "Efectivo" });
  // Either entry may have nothing to say. Empty ones are filtered out when drawn, and with none
  // left the whole box is missing.
  const advice = [
    isBalancePaidAtDoor(order) &&
      `El comprador paga ${formatMoney(balance)} al recibir. Confirma solo si ya te los pagó.`,
    explainGuideCollection(order),
  ];
  // While this runs, isPaying disables the method field and keeps the dialog from being closed.
  const pay = async () => {
    setIsPaying(true);
    // The drawer's fields are spread last, so they win over fields of the same name in the shell.
    // A refused or failed payment comes back as false and not as an exception, so the lines below
    // still run and unlock the dialog.
    const isPaid = await confirmCustomOrderFinalPayment(order, paymentMethod, { ...getPaymentShell(), ...cash.taken });
    setIsPaying(false);
    // After a failure the dialog stays open with the chosen method, ready for another try.
    if (isPaid) onClose();
  };
  return (
    <FormDialog
      title="Confirmar pagado"
      submitLabel="Confirmar pagado"
      backLayerId="custom-orders:final-payment"
      backLayerLabel="Confirmar pagado"
      backLayerPriority={900}
      isSaving={isPaying}
      onSubmit={pay}
      onClose={() => !isPaying && onClose()}
    >
      <OrderHeading order={order} showNotification={showNotification} />
      <AmountLine label="Saldo pendiente" className="font-semibold">
        {formatMoney(balance)}
      </AmountLine>
      <PaymentMethodField
        id="custom-orders:final-payment-method"
        backLayerPriority={950}
        method={paymentMethod}
        onChange={setPaymentMethod}
        transferAccountName={transferAccount.name}
        disabled={isPaying}
      />
      <DrawerField {...cash.field} />
      {advice.some(Boolean) && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">{advice.filter(Boolean).join(" ")}</p>
      )}
    </FormDialog>
  );
}
