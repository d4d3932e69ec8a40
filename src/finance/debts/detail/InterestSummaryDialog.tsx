/*
 * Shows five interest figures of one debt as tiles. They are worked out from the record on each
 * drawing, so a payment saved meanwhile shows up once the new record arrives. The dialog merely
 * decides between an amount and "No aplica", and leaves the arithmetic to
 * `getDebtInterestSummary`.
 */
import { formatMoney } from "../../../core/rules/money";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getDebtInterestSummary } from "../records/interestSummary";

interface InterestSummaryDialogProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
}

/** What a loan costs in interest, and how much was saved by paying ahead. */
export function InterestSummaryDialog({ panel, record }: InterestSummaryDialogProps) {
  const summary = getDebtInterestSummary(record);
  // Keeps "does not apply" apart from zero. A debt with interest that has saved nothing yet shows
  // a formatted 0, while one to which the summary doesn't apply shows "No aplica" in all five
  // tiles.
  const show = (amount: number) => (summary.applicable ? amount : null);
  // The back priority of 945 is above the detail's 930, because this window opens over the detail
  // and has to be closed before it.
  return (
    <QuorviModal
      isOpen
      title="Resumen de intereses"
      maxWidth="sm:max-w-md"
      backLayerId="finance:debt-interest-summary"
      backLayerPriority={945}
      onClose={() => panel.show({ interestSummary: false })}
    >
      <dl className="grid grid-cols-2 gap-2">
        <Tile name="Intereses totales sin abonos" amount={show(summary.originalInterest)} />
        <Tile
          name={record.direction === "charge" ? "Intereses cobrados" : "Intereses pagados"}
          amount={show(summary.paidInterest)}
        />
        <Tile name="Intereses pendientes estimados" amount={show(summary.pendingInterest)} />
        <Tile name="Intereses totales estimados despues de abonos" amount={show(summary.estimatedInterest)} />
        <Tile
          name="Total ahorrado con abonos a capital:"
          amount={show(summary.savedInterest)}
          className="col-span-2 bg-good-ground text-good"
        />
      </dl>
    </QuorviModal>
  );
}

interface TileProps {
  name: string;
  /** Null for a debt without installments, which bears no interest. */
  amount: number | null;
  /**
   * Replaces the default ground instead of adding to it, so a caller that passes classes has to
   * include a background, as the tile for the savings does.
   */
  className?: string;
}

/**
 * Compares with null rather than testing for a falsy value, since 0 is an amount to be shown.
 */
function Tile({ name, amount, className = "bg-surface-2" }: TileProps) {
  return (
    <div className={`flex min-w-0 flex-col justify-between gap-1 rounded-control p-3 ${className}`}>
      <dt className="text-small">{name}</dt>
      <dd>
        <ResponsiveNumber align="left" className="font-semibold text-title tabular-nums">
          {amount === null ? "No aplica" : formatMoney(amount)}
        </ResponsiveNumber>
      </dd>
    </div>
  );
}
