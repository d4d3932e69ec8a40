/*
 * Shows one payment as a row that unfolds to its split into capital, interest and insurance, its
 * source and the buttons for it. The unfolded row is remembered in `panel.windows`. Editing is
 * limited to the newest payment: the button looks refused for older ones, and pressing it gives
 * the reason instead of opening the dialog.
 */
import { Pencil, Share2, Trash2 } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import type { DebtPanel } from "../debtPanel";
import { shareDebtMovementImage } from "../files/shareReceipt";
import { deleteDebtPayment } from "../operations/deleteDebtPayment";
import { chargeIncomeSources, creditChargeIncomeSources, debtPaymentSources } from "../records/debtOptions";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { getPaymentCapital, getPaymentInsurance, getPaymentInterest } from "../records/paymentSplit";
import { MovementAction, MovementActions } from "./MovementAction";
import { AmountParts, MovementRow } from "./MovementRow";
import { formatMovementMoment, isNewestPayment } from "./movementOrder";

/** What the person reads for each place in the finances that a payment can have gone to. */
const SOURCES: Readonly<Record<string, string>> = {
  ...chargeIncomeSources,
  ...creditChargeIncomeSources,
  ...debtPaymentSources,
  none: "Sin finanzas",
};

interface DebtPaymentRowProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  payment: DebtPayment;
}

export function DebtPaymentRow({ panel, record, payment }: DebtPaymentRowProps) {
  const { unfolded } = panel.windows;
  // Compared by id, so the row stays unfolded when the payment is replaced by a new object with
  // the same id.
  const isUnfolded = unfolded.paymentId === payment.id;
  // A source without a text in `SOURCES` is shown as it is stored, so the line isn't left empty.
  const parts: [string, string][] = [
    ["Capital", formatMoney(getPaymentCapital(payment))],
    ["Interes", formatMoney(getPaymentInterest(payment))],
    ["Seguro", formatMoney(getPaymentInsurance(payment))],
    ["Fuente", SOURCES[payment.source] ?? payment.source],
  ];
  // The excess gets a line only when there is one.
  if (payment.overAmount > 0) parts.push(["Excedente", formatMoney(payment.overAmount)]);
  // Only editing is refused for older payments here; deleting and sharing are offered for each
  // one.
  return (
    <MovementRow
      title={payment.note || (record.direction === "charge" ? "Cobro recibido" : "Pago aplicado")}
      details={[[formatMovementMoment(payment)]]}
      amount={formatMoney(payment.amount)}
      isUnfolded={isUnfolded}
      onToggle={() => panel.show({ unfolded: { ...unfolded, paymentId: isUnfolded ? "" : payment.id } })}
    >
      <AmountParts parts={parts} />
      <MovementActions>
        <MovementAction icon={Trash2} label="Eliminar pago" onClick={() => deleteDebtPayment(panel, record, payment)} />
        <MovementAction
          icon={Pencil}
          label="Editar pago"
          isRefused={!isNewestPayment(record, payment)}
          onClick={() => openPaymentEdit(panel, record, payment)}
        />
        <MovementAction
          icon={Share2}
          label="Compartir pago"
          onClick={() => shareDebtMovementImage(panel, record, { kind: "payment", movement: payment })}
        />
      </MovementActions>
    </MovementRow>
  );
}

/**
 * Tests again for the newest payment because a refused button still reacts to a press. `show` is
 * taken off the panel and called on its own, so it must work without `this`.
 */
function openPaymentEdit({ shell, show }: DebtPanel, record: FinanceDebtRecord, payment: DebtPayment): void {
  if (isNewestPayment(record, payment)) show({ paymentEdit: { debtId: record.id, payment } });
  else shell.showNotification("Solo puedes editar la ultima cuota pagada.", "error");
}
