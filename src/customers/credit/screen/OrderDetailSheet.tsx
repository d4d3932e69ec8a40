import { MoreVertical } from "lucide-react";
import { toFields } from "../../../core/rules/cloudValues";
import { formatMoney } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { firstText, toValidDate } from "../../../core/rules/text";
import { listSoldLines } from "../../../goods/stock/soldLines";
import { AmountLine } from "../../../ui/AmountLine";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { type CreditEntry, openLayawayOrderDetail } from "../creditList";
import { getLayawayEditBlockReason } from "../layawayTotalEdit";
import type { CreditRecord } from "../paymentActions";

interface OrderDetailSheetProps {
  /** The order of a credit, or another order of the same customer. */
  shown: { credit: CreditEntry } | { order: CreditRecord };
  showNotification: ShowNotification;
  onEditLayawayOrder?: (layaway: CreditRecord, order: CreditRecord | null) => unknown;
  onOpenLayawayOrderActions?: (order: CreditRecord) => void;
  onClose: () => void;
}

/** Shows what was bought, and how much of it is paid. */
export function OrderDetailSheet({ shown, showNotification, onClose, ...actions }: OrderDetailSheetProps) {
  const credit = "credit" in shown ? shown.credit : null;
  const order = "credit" in shown ? openLayawayOrderDetail(shown.credit) : shown.order;
  const { onEditLayawayOrder: edit, onOpenLayawayOrderActions: openActions } = actions;
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Detalle del pedido"
      mobileFull
      backLayerId="fiados:order-detail"
      backLayerLabel="Detalle del pedido"
      backLayerPriority={920}
    >
      <div className="flex flex-col gap-4">
        <header className="flex items-start justify-between gap-3">
          <div className="min-w-0 tabular-nums">
            <CopyableOrderNumber
              value={firstText(order.orderNumber, order.id)}
              showNotification={showNotification}
              as="p"
              className="wrap-anywhere font-semibold"
            />
            <p>{firstText(order.customerName) || "Cliente Final"}</p>
            <p className="text-muted text-small">
              {toValidDate(order.createdAt || order.date || new Date()).toLocaleString()} ·{" "}
              {firstText(order.paymentMethod) || "Pedido"}
            </p>
            <p className="text-muted text-small">
              Cajero: {firstText(order.sellerName, order.profileName, order.cashierName) || "Sin perfil registrado"}
            </p>
          </div>
          {openActions && (
            <QuorviSecondaryButton
              icon={MoreVertical}
              title="Opciones del pedido"
              aria-label="Opciones del pedido"
              aria-haspopup="menu"
              onClick={() => {
                onClose();
                openActions(credit?.order ?? order);
              }}
              className="w-11 shrink-0 px-0!"
            />
          )}
        </header>
        <ItemLines order={order} />
        <Amounts order={order} isCredit={credit !== null} />
        {credit && edit && getLayawayEditBlockReason(credit.layaway) === "" && (
          <QuorviPrimaryButton
            onClick={() => {
              onClose();
              return edit(credit.layaway, credit.order);
            }}
          >
            Editar en carrito
          </QuorviPrimaryButton>
        )}
      </div>
    </QuorviModal>
  );
}

function ItemLines({ order }: { order: CreditRecord }) {
  const lines = listSoldLines(order);
  if (lines.length === 0) return <p className="text-muted">Este pedido no tiene productos registrados.</p>;
  return (
    <div className="flex flex-col gap-2">
      {lines.map(({ label, amount }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of an order have no ids of their own
        <AmountLine key={place} className="" label={label}>
          {formatMoney(amount)}
        </AmountLine>
      ))}
    </div>
  );
}

function Amounts({ order, isCredit }: { order: CreditRecord; isCredit: boolean }) {
  const { amount, city } = toFields(order.shipping);
  return (
    <div className="flex flex-col gap-1 rounded-control bg-surface-2 p-3">
      <AmountLine label={["Envío", firstText(city)].filter(Boolean).join(" · ")}>
        {formatMoney(toAmount(amount))}
      </AmountLine>
      {isCredit && (
        <>
          <AmountLine label="Pagado" className="text-good">
            {formatMoney(order.paidAmount)}
          </AmountLine>
          <AmountLine label="Saldo" className="text-bad">
            {formatMoney(order.remainingBalance)}
          </AmountLine>
        </>
      )}
      <AmountLine label="Total" className="font-bold">
        {formatMoney(order.total)}
      </AmountLine>
    </div>
  );
}
