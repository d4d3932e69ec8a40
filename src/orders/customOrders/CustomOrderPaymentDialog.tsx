import { useState } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import { formatMoney, parseAmount } from "../../core/rules/money";
import { getCustomOrderBalanceDue } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { PaymentMethodField } from "../../customers/credit/screen/PaymentMethodField";
import { DrawerField } from "../../finance/drawer/DrawerField";
import type { ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import { getLastWorkMethod } from "../../finance/wallets/saleWallets";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { CopyableOrderNumber } from "../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../ui/feedback/notification";
import { FormDialog } from "../../ui/modal/FormDialog";
import { explainGuideCollection } from "./guideCollection";
import type { WorkPayment } from "./takeWorkPayment";
import { useTakenCash } from "./useTakenCash";

interface CustomOrderPaymentDialogProps<Order extends Fields> {
  order: Order;
  /** The payment is on its way. */
  busy: boolean;
  onClose: () => void;
  onSubmit: (payment: WorkPayment<Order>) => unknown;
  /** The name of the account that a transfer goes to. */
  transferAccountName: string;
  /** The drawers that are open in the store. */
  drawers: readonly ReachableDrawer[];
  showNotification: ShowNotification;
}

/** Takes a part of what is still to be paid, or all of it. Who pays all of it for finished work takes that along. */
export function CustomOrderPaymentDialog<Order extends Fields>(props: CustomOrderPaymentDialogProps<Order>) {
  const { order, busy, onClose, onSubmit, transferAccountName, showNotification } = props;
  const [typed, setTyped] = useState("");
  const [paymentMethod, setPaymentMethod] = useState(() => getLastWorkMethod(order));
  const balance = getCustomOrderBalanceDue(order);
  const amount = parseAmount(typed);
  const cash = useTakenCash(props.drawers, { amount, isCash: paymentMethod === "Efectivo" });
  const guideAdvice = explainGuideCollection(order);
  return (
    <FormDialog
      title="Abonar al pedido"
      submitLabel="Registrar abono"
      backLayerId="made-to-order:partial-payment"
      backLayerLabel="Abonar al pedido"
      backLayerPriority={970}
      canSubmit={amount > 0 && amount <= balance}
      isSaving={busy}
      onSubmit={() => onSubmit({ order, amount, paymentMethod, ...cash.taken })}
      onClose={() => !busy && onClose()}
    >
      <section className="rounded-card border border-line p-3">
        <h3 className="text-muted text-small">Pedido</h3>
        <CopyableOrderNumber
          as="p"
          value={firstText(order.orderNumber, order.id)}
          showNotification={showNotification}
          className="font-semibold text-input tabular-nums wrap-anywhere"
        />
        <p className="wrap-anywhere">{getOrderCustomerName(order) || "Cliente"}</p>
      </section>
      <QuorviNumberField
        autoFocus
        label="Valor del abono"
        isMoney
        placeholder="0"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <PaymentMethodField
        id="made-to-order:payment-method"
        backLayerPriority={980}
        method={paymentMethod}
        onChange={setPaymentMethod}
        transferAccountName={transferAccountName}
        disabled={busy}
      />
      <DrawerField {...cash.field} />
      <div className="flex flex-col gap-1.5">
        <AmountLine label="Saldo pendiente">{formatMoney(balance)}</AmountLine>
        <AmountLine label="Nuevo abono">{formatMoney(amount)}</AmountLine>
        <AmountLine label="Saldo despues del abono" className="font-semibold">
          {formatMoney(Math.max(0, balance - amount))}
        </AmountLine>
      </div>
      {guideAdvice && <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">{guideAdvice}</p>}
      {amount > balance && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          El abono no puede superar el saldo pendiente.
        </p>
      )}
    </FormDialog>
  );
}
