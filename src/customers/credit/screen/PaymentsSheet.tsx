/*
 * Renders a modal for one credit, with its number, customer and balance above a list of rows
 * worked out again from that credit on each render. The sheet holds no state of its own: a
 * deletion goes to the actions in `payments`, and the busy state comes back through the same
 * object. That state is asked per credit, so the delete buttons of all paid rows show it together.
 */
import { Trash2 } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import { isVoid } from "../../../core/rules/orderState";
import { firstText, toValidDate } from "../../../core/rules/text";
import { parseIsoDateAtNoon } from "../../../ui/controls/calendarDates";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { type CreditEntry, getShownLayaway } from "../creditList";
import { getLayawayRemainingBalance } from "../layawayPayments";
import { buildLayawayPaymentRows, type PaymentRow } from "../paymentRows";
import type { Payments } from "./usePayments";

interface PaymentsSheetProps {
  entry: CreditEntry;
  payments: Payments;
  showNotification: ShowNotification;
  onClose: () => void;
}

/** Lists payments and due dates. A mistaken payment can be removed here. */
export function PaymentsSheet({ entry, payments, showNotification, onClose }: PaymentsSheetProps) {
  const { layaway, order } = entry;
  // Paid rows and others share this list, so a row's position in it needn't be that of its
  // payment. Deleting therefore passes `row.index` together with the same credit that the rows
  // were built from.
  const rows = buildLayawayPaymentRows(layaway);
  // A void credit still lists its rows and balance, but its paid rows lose the delete button.
  const takesPayments = !isVoid(getShownLayaway(entry));
  // The credit's own number comes before that of the order, which can be missing. With neither,
  // the heading reads "Pedido #sin número".
  const number = firstText(layaway.orderNumber, order?.orderNumber);
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Pagos del fiado"
      backLayerId="fiados:payments"
      backLayerLabel="Pagos del fiado"
      backLayerPriority={900}
    >
      <div className="flex flex-col gap-3">
        <div className="tabular-nums">
          <CopyableOrderNumber
            value={number}
            showNotification={showNotification}
            as="p"
            className="text-muted text-small"
          >
            Pedido #{number || "sin número"}
          </CopyableOrderNumber>
          <p className="font-semibold">{firstText(layaway.customerName) || "Cliente"}</p>
          <p>Saldo: {formatMoney(getLayawayRemainingBalance(layaway))}</p>
        </div>
        {rows.length === 0 && <EmptyPlace text="No hay pagos registrados todavía." />}
        <ul className="flex flex-col gap-2">
          {rows.map((row) => (
            <li
              key={row.id}
              className={`flex items-center gap-3 rounded-control px-3 py-2 tabular-nums ${row.kind === "paid" ? "bg-good-ground" : "bg-warn-ground"}`}
            >
              <RowText row={row} />
              {row.kind === "paid" && takesPayments && (
                <QuorviSecondaryButton
                  icon={Trash2}
                  title="Eliminar pago o abono"
                  aria-label={`Eliminar ${row.label}`}
                  loading={payments.isBusy(layaway)}
                  onClick={() => payments.actions.confirmDeleteLayawayPayment(layaway, row.index)}
                  className="w-11 shrink-0 px-0!"
                />
              )}
            </li>
          ))}
        </ul>
      </div>
    </QuorviModal>
  );
}

function RowText({ row }: { row: PaymentRow }) {
  const isPaid = row.kind === "paid";
  // A paid row shows date and time, any other row only the day. Parsing a plain "2025-03-01" with
  // `new Date` would mean midnight UTC, which is still February 28 in Colombia; noon keeps the
  // day. Without a due date the result is undefined, and the fallback text appears.
  const date = isPaid ? toValidDate(row.date).toLocaleString() : parseIsoDateAtNoon(row.date)?.toLocaleDateString();
  return (
    <>
      <div className="min-w-0 flex-1">
        <p className="font-medium">{row.label}</p>
        <p className="text-muted text-small">{date ?? "Sin fecha programada"}</p>
        {isPaid && row.manner && <p className="text-muted text-small">{row.manner}</p>}
        {isPaid && row.receivedBy && <p className="text-muted text-small">Recibido por {row.receivedBy}</p>}
      </div>
      <div className="text-right">
        <p className="font-semibold">{formatMoney(row.amount)}</p>
        <p className={`text-small ${isPaid ? "text-good" : "text-warn"}`}>{row.status}</p>
      </div>
    </>
  );
}
