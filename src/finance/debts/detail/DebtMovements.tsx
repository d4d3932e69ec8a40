/*
 * Draws the three lists at the foot of a debt's detail: raised balances, payments made and
 * installments still to come. Raises and payments are sorted newest first, while installments keep
 * the order in which the schedule gives them. A list without rows vanishes together with its
 * heading, except that a debt without fixed installments explains why it has none. The lists share
 * one frame, `Movements`.
 */
import { type ReactNode, useState } from "react";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { CardLink } from "../../panel/cards/CardLink";
import type { DebtPanel } from "../debtPanel";
import { DebtBalanceAdjustmentRow } from "../movements/DebtBalanceAdjustmentRow";
import { DebtPaymentRow } from "../movements/DebtPaymentRow";
import { sortNewestFirst } from "../movements/movementOrder";
import { DebtInstallmentRow } from "../payment/DebtInstallmentRow";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";

interface DebtMovementsProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
}

export function BalanceIncreases({ panel, record }: DebtMovementsProps) {
  const increases = sortNewestFirst(record.balanceAdjustments);
  if (!increases.length) return null;
  return (
    <Movements title="Aumentos de saldo">
      {increases.map((increase) => (
        <DebtBalanceAdjustmentRow key={increase.id} panel={panel} record={record} adjustment={increase} />
      ))}
    </Movements>
  );
}

/** Shows the newest payment, and the others on demand. */
export function Payments({ panel, record }: DebtMovementsProps) {
  // Lives as long as the component stays mounted, so the caller has to give it a new key when the
  // debt changes.
  const [areAllShown, setAreAllShown] = useState(false);
  const payments = sortNewestFirst(record.payments);
  // With three payments this is 2, the number named on the link. It is -1 for an empty list, but
  // then the next line returns before it is used.
  const olderCount = payments.length - 1;
  // Has to stay below `useState`, since React needs the same hooks on each drawing, with or
  // without payments.
  if (!payments.length) return null;
  // `slice(0, undefined)` gives the whole list and `slice(0, 1)` just the newest payment. The link
  // is itself a list item, because it stands inside the frame's `ul`.
  return (
    <Movements title={record.direction === "charge" ? "Cuotas recibidas" : "Cuotas pagadas"}>
      {payments.slice(0, areAllShown ? undefined : 1).map((payment) => (
        <DebtPaymentRow key={payment.id} panel={panel} record={record} payment={payment} />
      ))}
      {olderCount > 0 && (
        <li className="flex flex-col">
          <CardLink onClick={() => setAreAllShown(!areAllShown)}>
            {areAllShown ? "Ocultar pagos anteriores" : describeOlder(olderCount)}
          </CardLink>
        </li>
      )}
    </Movements>
  );
}

const describeOlder = (count: number): string =>
  count === 1 ? "Ver 1 pago anterior" : `Ver ${count} pagos anteriores`;

export function PendingInstallments({ panel, record }: DebtMovementsProps) {
  // Tested before the schedule is read, so that a freely paid debt gets the explanation rather
  // than an empty place.
  if (!record.installmentsEnabled) {
    return (
      <EmptyPlace text="Este registro no tiene cuotas fijas. Puedes registrar abonos por el valor y fecha que decidas." />
    );
  }
  const installments = getUpcomingInstallments(record);
  // Fixed installments with none left to pay need no explanation, so nothing is drawn.
  if (!installments.length) return null;
  return (
    <Movements title="Cuotas pendientes">
      {installments.map((installment) => (
        <DebtInstallmentRow key={installment.id} panel={panel} record={record} installment={installment} />
      ))}
    </Movements>
  );
}

/**
 * The children go straight into a `ul`, so callers have to pass list items. The title also names
 * the section for screen readers.
 */
function Movements({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h3 className="mb-2 font-semibold">{title}</h3>
      <ul className="flex flex-col gap-2">{children}</ul>
    </section>
  );
}
