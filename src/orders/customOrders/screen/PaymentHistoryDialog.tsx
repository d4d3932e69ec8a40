/*
 * Shows what has been paid for a custom order and what is still owed, with the single payments
 * below. Everything is worked out from the order passed in, at each render, so nothing is loaded
 * or kept here.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { formatMoney } from "../../../core/rules/money";
import { getCustomOrderBalanceDue } from "../../../core/rules/orderState";
import { firstText } from "../../../core/rules/text";
import { getCustomOrderPaidAmount, getCustomOrderPaymentHistory } from "../../../sales/customOrders/customOrderState";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { QuorviModal } from "../../../ui/modal/QuorviModal";

interface PaymentHistoryDialogProps {
  /**
   * Plain fields are enough, as the order is only read.
   */
  order: Fields;
  onClose: () => void;
}

/** What was paid for something that is being made, when, and to whom. */
export function PaymentHistoryDialog({ order, onClose }: PaymentHistoryDialogProps) {
  // One entry for each payment: an order with 30 paid in advance and 70 at the end gives two rows.
  // Each entry needs an id of its own, which serves as the key of its row.
  const payments = getCustomOrderPaymentHistory(order);
  // The const assertion keeps each row a fixed triple, so that amount stays a number for the
  // comparison and formatMoney. The labels serve as keys and must differ. A tone is used only
  // above zero: with 30 paid and 70 owed both figures are coloured, while with 100 paid and 0 owed
  // the second one loses its red.
  const figures = [
    ["Saldo abonado", getCustomOrderPaidAmount(order), "text-good"],
    ["Saldo restante", getCustomOrderBalanceDue(order), "text-bad"],
  ] as const;
  // Each row falls back where a payment lacks something: the date gives way to createdAt and then
  // to "Fecha no disponible", and the wallet's name gives way to the payment method. If neither of
  // those two is there, the separator goes too. The line about who received the money appears only
  // with a name.
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Historial de abonos"
      backLayerId="custom-orders:payment-history"
      backLayerLabel="Historial de abonos"
      backLayerPriority={900}
    >
      <div className="flex flex-col gap-3">
        <dl className="flex flex-wrap justify-between gap-x-4 gap-y-2 rounded-control bg-surface-2 p-3">
          {figures.map(([label, amount, tone]) => (
            <div key={label}>
              <dt className="text-muted text-small">{label}</dt>
              <dd className={`whitespace-nowrap font-semibold tabular-nums ${amount > 0 ? tone : ""}`}>
                {formatMoney(amount)}
              </dd>
            </div>
          ))}
        </dl>
        {payments.length === 0 && <EmptyPlace text="No hay abonos registrados." />}
        <ul className="divide-y divide-line">
          {payments.map(({ id, label, date, createdAt, profileName, paymentMethod, financeWalletName, amount }) => (
            <li key={id} className="flex items-center justify-between gap-3 py-2 tabular-nums">
              <div className="min-w-0">
                <p className="font-medium">{label}</p>
                <p className="text-muted text-small">
                  {[
                    formatDateAndTime(date || createdAt, "Fecha no disponible"),
                    firstText(financeWalletName, paymentMethod),
                  ]
                    .filter(Boolean)
                    .join(" · ")}
                </p>
                {firstText(profileName) && <p className="text-muted text-small">Recibido por {profileName}</p>}
              </div>
              <p className="whitespace-nowrap font-semibold">{formatMoney(amount)}</p>
            </li>
          ))}
        </ul>
      </div>
    </QuorviModal>
  );
}
