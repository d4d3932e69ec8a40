/*
 * Shows the next installment of each open debt that has one, on up to twelve cards, with buttons
 * to settle it whole or in part. listUpcomingInstallments picks and orders them, and each entry
 * keeps the record beside its installment, because the payment functions need both. Without any
 * card, a single message takes their place.
 */
import { Plus } from "lucide-react";
import { useMemo } from "react";
import { formatMoney } from "../../../core/rules/money";
import { toValidDate } from "../../../core/rules/text";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { DebtContactLink } from "../contacts/DebtContactLink";
import type { DebtPanel } from "../debtPanel";
import { openDebtPaymentDialog } from "../payment/openDebtPaymentDialog";
import { payDebtInstallment } from "../payment/payDebtInstallment";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getInstallmentRest, getSplitTotal } from "../records/loanSchedule";
import { listSectionRecords } from "../records/sectionRecords";
import { DebtCard } from "./DebtCard";
import { listUpcomingInstallments, type UpcomingInstallment } from "./nextInstallments";
import { debtSectionTexts } from "./sectionTexts";

interface UpcomingInstallmentsProps {
  panel: DebtPanel;
  activeDebts: readonly FinanceDebtRecord[];
  /** True while the cloud hasn't answered a device that has no debts yet. */
  isReading: boolean;
}

/** What has to be paid or collected next. */
export function UpcomingInstallments({ panel, activeDebts, isReading }: UpcomingInstallmentsProps) {
  const texts = debtSectionTexts[panel.section];
  // The badge counts all active debts, not the cards: 15 debts with dates read "15 activas" above
  // 12 cards, and a debt without dates is counted but gets no card.
  const upcoming = useMemo(() => listUpcomingInstallments(activeDebts), [activeDebts]);
  // Looks at the panel's records rather than the active debts, and waits for the reading to end.
  // Otherwise a new device would be offered a first debt while its debts may still be arriving
  // from the cloud.
  const hasNothing = !isReading && listSectionRecords(panel.records, panel.section).length === 0;
  // For the empty place, reading outranks the other messages. After it, one open debt without
  // dates is enough for "Sin fechas fijas.", and the text for no debts is left for when none is
  // open.
  return (
    <section aria-label={texts.upcoming} className="flex flex-col gap-3">
      <div className="flex items-center justify-between gap-2">
        <h2 className="font-semibold">{texts.upcoming}</h2>
        <QuorviStatusBadge>{activeDebts.length} activas</QuorviStatusBadge>
      </div>
      {upcoming.length > 0 ? (
        <ul className="grid gap-2 md:grid-cols-2 xl:grid-cols-3">
          {upcoming.map((due) => (
            <UpcomingCard key={due.record.id} panel={panel} {...due} />
          ))}
        </ul>
      ) : (
        <EmptyPlace
          text={isReading ? texts.reading : activeDebts.length > 0 ? "Sin fechas fijas." : texts.none}
          action={hasNothing && { label: texts.createFirst, icon: Plus, open: () => panel.show({ form: "new" }) }}
        />
      )}
    </section>
  );
}

/**
 * Receives the pair from the list as separate props. Paying whole goes straight to
 * payDebtInstallment, while paying in part opens the dialog with the "partial" kind.
 */
function UpcomingCard({ panel, record, installment }: UpcomingInstallment & { panel: DebtPanel }) {
  const texts = debtSectionTexts[panel.section];
  // Missing until part of the installment has been paid, and then the "Abonado" text is left out.
  const { received } = installment;
  // What is still open, split into its parts. With 30,000 received of 100,000, the card's total
  // reads 70,000, and the capital shown is that of the rest, not of the full installment.
  const due = getInstallmentRest(installment);
  const dueDate = toValidDate(installment.dueDate).toLocaleDateString("es-CO");
  // The row of buttons is `relative` because the name's press area covers the whole card; without
  // it, a press on a payment button would open the debt instead.
  return (
    <DebtCard
      panel={panel}
      record={record}
      aside={<span className="whitespace-nowrap font-bold tabular-nums">{formatMoney(getSplitTotal(due))}</span>}
    >
      <div className="flex flex-wrap justify-between gap-x-3 text-muted text-small tabular-nums">
        <span>
          {dueDate} · cuota {installment.index}
        </span>
        <span>Capital {formatMoney(due.capital)}</span>
      </div>
      <DebtContactLink panel={panel} record={record} />
      <p className="text-small tabular-nums">
        {texts.balance} {formatMoney(record.currentBalance)}
        {received && ` · Abonado ${formatMoney(getSplitTotal(received))}`}
      </p>
      <div className="relative mt-auto grid grid-cols-2 gap-2">
        <QuorviSecondaryButton className="px-2!" onClick={() => payDebtInstallment(panel, record, installment)}>
          {texts.pay}
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          className="px-2!"
          onClick={() => openDebtPaymentDialog(panel, record, installment, "partial")}
        >
          {texts.payPart}
        </QuorviSecondaryButton>
      </div>
    </DebtCard>
  );
}
