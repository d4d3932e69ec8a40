/*
 * Draws the dark card at the top of the detail: the balance, the conditions, the original capital,
 * and links to the contact and the interest summary. `RecordActions` adds the menu and the buttons
 * for deleting and editing. Nothing is changed here directly: the actions open another window
 * through the panel or start an operation with the record.
 */
import { BellPlus, EllipsisVertical, Pencil, Trash2, TrendingDown } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import { MenuEntries } from "../../../ui/menu/MenuEntries";
import { DebtContactLink } from "../contacts/DebtContactLink";
import { DebtMenu } from "../DebtMenu";
import type { DebtPanel } from "../debtPanel";
import { openDebtEditor } from "../operations/openDebtEditor";
import { openDebtPaymentDialog } from "../payment/openDebtPaymentDialog";
import { getDebtInitialBalance } from "../records/debtAmounts";
import { amountTextSizeClass } from "../records/debtDisplay";
import { debtRateTypes } from "../records/debtOptions";
import type { FinanceDebtRecord } from "../records/debtRecord";

interface DebtStateCardProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
}

/** What is still owed, and the conditions of the debt. */
export function DebtStateCard({ panel, record }: DebtStateCardProps) {
  const { currentBalance, installmentsEnabled, annualRate, rateType } = record;
  // A freely paid debt at 0% gives "Abonos libres", "Sin fechas fijas" and "0% EM", when its rate
  // type is abbreviated so. The texts also serve as React keys in the list below, so no two of
  // them may be equal.
  const facts = [
    installmentsEnabled ? `Cuota ${formatMoney(record.installmentAmount)}` : "Abonos libres",
    installmentsEnabled ? `${record.remainingInstallments} cuotas` : "Sin fechas fijas",
    `${rateStyle.format(annualRate)}% ${debtRateTypes[rateType].shortLabel}`,
  ];
  // The amount never wraps, so its text size is chosen from the balance to make long sums fit.
  return (
    <section
      aria-label="Estado"
      className="flex flex-col gap-2 rounded-card border border-line bg-ink p-4 text-app dark:bg-surface-2 dark:text-ink"
    >
      <RecordActions panel={panel} record={record} />
      <p className="text-small">{record.direction === "charge" ? "Saldo por cobrar" : "Saldo actual"}</p>
      <p className={`whitespace-nowrap font-bold tabular-nums ${amountTextSizeClass(currentBalance, "text-amount")}`}>
        {formatMoney(currentBalance)}
      </p>
      <ul className="flex flex-wrap gap-2 text-small tabular-nums">
        {facts.map((fact) => (
          <li key={fact} className="rounded-control bg-current/15 px-2 py-1">
            <span>{fact}</span>
          </li>
        ))}
      </ul>
      <p className="text-small tabular-nums">Capital original {formatMoney(getDebtInitialBalance(record))}</p>
      <div className="flex flex-wrap items-center justify-between gap-x-4">
        <DebtContactLink panel={panel} record={record} />
        <button
          type="button"
          onClick={() => panel.show({ interestSummary: true })}
          className="min-h-11 text-left text-small underline"
        >
          Resumen de intereses
        </button>
      </div>
    </section>
  );
}

/**
 * Writes rates the Colombian way, with a decimal comma and at most four decimals: 1.5 becomes
 * "1,5" and 26.82419 becomes "26,8242". Made once for the module, as building a formatter costs
 * far more than using it.
 */
const rateStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 4 });

/**
 * The tints derive from the current text color, so the buttons suit the card in both the light and
 * the dark theme, where its colors are swapped.
 */
const ROUND_BUTTON = "grid size-11 place-items-center rounded-full bg-current/15 outline-current hover:bg-current/25";

/**
 * Gathers what is needed less often than paying. The bin only sets `deletionId` and so opens a
 * window; it deletes nothing by itself.
 */
function RecordActions({ panel, record }: DebtStateCardProps) {
  // Goes into the hidden labels and tooltips of the two icon buttons, which have no text of their
  // own.
  const kind = record.direction === "charge" ? "cobro" : "deuda";
  return (
    <div className="flex justify-end gap-2">
      <DebtMenu
        id="finance:debt-detail-options"
        label="Mas opciones"
        button={<EllipsisVertical size={18} aria-hidden />}
        className={ROUND_BUTTON}
      >
        {(close) => (
          <MenuEntries
            onClose={close}
            entries={[
              {
                label: "Abono a capital",
                icon: TrendingDown,
                isDisabled: !record.currentBalance,
                // A payment to the capital belongs to no installment, hence the null. A settled
                // debt has no capital left to reduce, so the entry is disabled at a balance of
                // zero.
                open: () => openDebtPaymentDialog(panel, record, null, "capital"),
              },
              { label: "Crear recordatorio", icon: BellPlus, open: () => panel.show({ reminderId: record.id }) },
            ]}
          />
        )}
      </DebtMenu>
      <button
        type="button"
        aria-label={`Eliminar ${kind}`}
        title={`Eliminar ${kind}`}
        onClick={() => panel.show({ deletionId: record.id })}
        className={ROUND_BUTTON}
      >
        <Trash2 size={18} aria-hidden />
      </button>
      <button
        type="button"
        aria-label={`Editar ${kind}`}
        title={`Editar ${kind}`}
        onClick={() => openDebtEditor(panel, record)}
        className={ROUND_BUTTON}
      >
        <Pencil size={18} aria-hidden />
      </button>
    </div>
  );
}
