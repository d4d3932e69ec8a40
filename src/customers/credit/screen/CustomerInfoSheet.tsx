import { useMemo } from "react";
import { formatMoney } from "../../../core/rules/money";
import { firstText, toValidDate } from "../../../core/rules/text";
import { CopyableOrderNumber, CopyableText } from "../../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { type CreditEntry, listCustomerOrderHistory } from "../creditList";
import { getLayawayRemainingBalance } from "../layawayPayments";
import type { CreditRecord } from "../paymentActions";

interface CustomerInfoSheetProps {
  entry: CreditEntry;
  /** What the customer owes for all credits. */
  debt: string;
  orders: readonly CreditRecord[];
  showNotification: ShowNotification;
  onOpenOrder: (order: CreditRecord) => void;
  onClose: () => void;
}

/** Shows how to reach the customer, and what else they have bought. */
export function CustomerInfoSheet(props: CustomerInfoSheetProps) {
  const { layaway, customer } = props.entry;
  const { showNotification, onClose } = props;
  const rows = [
    ["Teléfono", firstText(customer?.phone, layaway.customerPhone)],
    ["Documento", firstText(customer?.document)],
    ["Correo", firstText(customer?.email)],
    ["Dirección", firstText(customer?.address)],
    ["Ciudad", firstText(customer?.city)],
    ["Saldo de este fiado", formatMoney(getLayawayRemainingBalance(layaway))],
    ["Debe en total", props.debt],
  ] as const;
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Información del cliente"
      backLayerId="fiados:customer-info"
      backLayerLabel="Informacion del cliente"
      backLayerPriority={900}
    >
      <div className="flex flex-col gap-4">
        <div>
          <p className="text-muted text-small">Cliente</p>
          <CopyableText
            as="p"
            value={firstText(customer?.name, layaway.customerName)}
            label="Nombre"
            emptyText="Sin cliente registrado"
            showNotification={showNotification}
            className="font-semibold"
          />
        </div>
        {!customer && (
          <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
            Este fiado no tiene ficha de cliente completa asociada.
          </p>
        )}
        <div className="divide-y divide-line rounded-card border border-line px-3">
          {rows.map(([label, value]) => (
            <CopyableText
              key={label}
              as="p"
              value={value}
              label={label}
              showNotification={showNotification}
              className="break-words py-2 tabular-nums"
            >
              <span className="text-muted">{label}: </span>
              {value || "Sin registrar"}
            </CopyableText>
          ))}
        </div>
        <OrderHistory {...props} />
      </div>
    </QuorviModal>
  );
}

function OrderHistory({ entry: { layaway }, orders, showNotification, onOpenOrder }: CustomerInfoSheetProps) {
  const history = useMemo(() => listCustomerOrderHistory(layaway, orders), [layaway, orders]);
  return (
    <section>
      <h3 className="mb-2 font-semibold">Historial de pedidos</h3>
      {history.length === 0 && <p className="text-muted">Sin pedidos relacionados cargados en esta vista.</p>}
      <ul className="flex flex-col gap-2">
        {history.map((order) => (
          <li key={order.id}>
            <button
              type="button"
              onClick={() => onOpenOrder(order)}
              className="flex w-full items-center justify-between gap-3 rounded-control border border-line px-3 py-2 text-left tabular-nums hover:border-ink"
            >
              <span className="min-w-0">
                <CopyableOrderNumber
                  value={firstText(order.orderNumber, order.id)}
                  showNotification={showNotification}
                  className="block truncate font-medium"
                />
                <span className="block text-muted text-small">
                  {toValidDate(order.createdAt || order.date || new Date()).toLocaleDateString()} ·{" "}
                  {firstText(order.paymentMethod) || "Pedido"}
                </span>
              </span>
              <span className="shrink-0 text-right">
                <span className="block font-semibold">{formatMoney(order.total)}</span>
                <span className="block text-muted text-small underline">Ver pedido</span>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
