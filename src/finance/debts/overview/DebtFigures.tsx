/*
 * Turns one debt summary into four labelled figures, set in two columns on narrow screens and four
 * on wide ones. DebtFigures does the formatting and the choice of fallback texts, then hands plain
 * strings to Figure, which leaves the note out when it is empty. The caller passes the summary
 * together with the texts of the side it belongs to, as nothing here checks that the two match.
 */
import { formatMoney } from "../../../core/rules/money";
import { toValidDate } from "../../../core/rules/text";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import type { DebtSummary } from "../records/debtSummaries";
import { getInstallmentDue } from "../records/loanSchedule";
import type { debtSectionTexts } from "./sectionTexts";

interface DebtFiguresProps {
  summary: DebtSummary;
  texts: (typeof debtSectionTexts)["debts"];
}

/** The total, the amount a month, the remaining months and the next due date. */
export function DebtFigures({ summary, texts }: DebtFiguresProps) {
  const { totalDebt, monthlyAverage, remainingMonths, nextPayment } = summary;
  // Without a next payment this is falsy, and the note falls back: a total of 0 invites to create
  // the first debt, while 50,000 owed without dates leaves the note out.
  const dueDate = nextPayment && toValidDate(nextPayment.dueDate).toLocaleDateString("es-CO");
  return (
    <dl className="grid grid-cols-2 gap-2 sm:gap-4 lg:grid-cols-4">
      <Figure name={texts.total} value={formatMoney(totalDebt)} />
      <Figure name="TOTAL CUOTAS" value={formatMoney(monthlyAverage)} />
      <Figure name="Tiempo restante" value={`${remainingMonths} meses`} />
      <Figure
        name={texts.next}
        value={nextPayment ? formatMoney(getInstallmentDue(nextPayment)) : "Sin pagos"}
        // A debt without fixed dates has no next payment, and is a debt all the same.
        note={dueDate || (totalDebt > 0 ? undefined : texts.createFirst)}
      />
    </dl>
  );
}

function Figure({ name, value, note }: { name: string; value: string; note?: string }) {
  return (
    <div className="min-w-0 rounded-card border border-line bg-surface p-3 sm:p-4">
      <dt className="text-muted text-small">{name}</dt>
      <dd>
        <ResponsiveNumber align="left" className="font-bold text-title tabular-nums">
          {value}
        </ResponsiveNumber>
        {note && <span className="text-muted text-small tabular-nums">{note}</span>}
      </dd>
    </div>
  );
}
