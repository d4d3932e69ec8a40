/*
 * Shows one figure for a period that the person can change in kind or move back and forth. The
 * card keeps no state: choosing and shifting go through the period object passed in, and the
 * caller supplies the matching amount. The figure itself and the link below it both call onOpen,
 * so they lead to the same place.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { formatMoney, isNothingShown } from "../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import { FINANCE_PERIOD_LABELS, FINANCE_PERIOD_OPTIONS, formatFinancePeriodCaption } from "../periods";
import type { FinancePeriodChoice } from "../viewChoices";
import { CardLink } from "./CardLink";

interface PeriodCardProps {
  /** What the figure is about, such as "Ventas". */
  subject: string;
  /**
   * Carries the current kind and offset together with the functions that change them. The caller
   * must calculate amount and onCredit for this same period, or the caption would describe another
   * one.
   */
  period: FinancePeriodChoice;
  /**
   * A node instead of a number, so that the caller can pass a placeholder while the figure is
   * being calculated.
   */
  amount: ReactNode;
  /** What the figure leaves out because customers still owe it. */
  onCredit: number | undefined;
  link: string;
  /** Shows the sales behind the figure. */
  onOpen: () => void;
}

/** Shows what a day, a week, a month or a year brought in. */
export function PeriodCard({ subject, period, amount, onCredit = 0, link, onOpen }: PeriodCardProps) {
  // An undefined onCredit has already become 0 by its default, which keeps the note about credit
  // hidden until that sum is known.
  const label = FINANCE_PERIOD_LABELS[period.kind];
  const name = label.toLowerCase();
  // Spanish needs "de la" before the feminine "semana", while day, month and year take "del".
  // Another kind with a feminine name would have to join this condition. The arrow for the next
  // period is disabled at offset 0, so this card can't move past the current one.
  const title = `${subject} ${period.kind === "week" ? "de la" : "del"} ${name}`;
  return (
    <section aria-label={subject} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
      <QuorviSegmentedControl
        aria-label={`Período de ${subject.toLowerCase()}`}
        value={period.kind}
        onChange={period.choose}
        options={FINANCE_PERIOD_OPTIONS}
      />
      <div className="flex items-center gap-2">
        <QuorviSecondaryButton
          icon={ChevronLeft}
          aria-label={`${label} anterior`}
          onClick={() => period.shift(-1)}
          className="w-11 px-0!"
        />
        <button type="button" onClick={onOpen} className="min-w-0 flex-1 rounded-control py-1 hover:bg-surface-2">
          <span className="block font-semibold">{title}</span>
          <span className="block text-muted text-small">{formatFinancePeriodCaption(period)}</span>
          <ResponsiveNumber className="font-bold text-amount tabular-nums">{amount}</ResponsiveNumber>
        </button>
        <QuorviSecondaryButton
          icon={ChevronRight}
          aria-label={`Volver a ${name} siguiente`}
          disabled={period.offset === 0}
          onClick={() => period.shift(1)}
          className="w-11 px-0!"
        />
      </div>
      {onCredit > 0 && !isNothingShown(onCredit) && (
        <p className="text-center text-muted text-small tabular-nums">
          Sin contar: {formatMoney(onCredit)} en fiados. Cuentan cuando se pagan del todo.
        </p>
      )}
      <CardLink onClick={onOpen}>{link}</CardLink>
    </section>
  );
}
