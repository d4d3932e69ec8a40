/*
 * Shows the three figures above the suppliers: how many there are, what is owed and how much was
 * bought lately. The numbers come from the summary, and the data only tells whether all the
 * records behind each number have arrived. Each figure is judged by its own list, so one can be
 * ready while another still waits.
 */
import type { ReactNode } from "react";
import { formatMoney } from "../../../core/rules/money";
import { describeAwaited, type ListCompleteness } from "../../../ui/EmptyList";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import type { SupplierSummary } from "../../supplierSummary";
import type { SuppliersShell } from "../suppliersShell";
import type { SuppliersText } from "../suppliersText";

interface SupplierFiguresProps {
  summary: SupplierSummary;
  data: SuppliersShell["data"];
  texts: SuppliersText;
}

export function SupplierFigures({ summary, data, texts }: SupplierFiguresProps) {
  // On narrow screens the debt moves to the front and fills both columns, with the other two side
  // by side below it. It is red above 0 and green at 0, but has no colour until all debts are
  // here, since a green 0 would be a false promise.
  const { supplierCount, totalDebt, activeDebtCount, recentPurchaseCount } = summary;
  return (
    <dl className="grid grid-cols-2 gap-2 sm:grid-cols-3 sm:gap-4">
      <Figure name={texts.supplierMetric} note="Activos" onDevice={data.suppliersOnDevice}>
        {supplierCount}
      </Figure>
      <Figure
        name="Deuda activa"
        note={`${activeDebtCount} cuenta(s)`}
        onDevice={data.debtsOnDevice}
        className={`max-sm:order-first max-sm:col-span-2 ${data.debtsOnDevice !== "whole" ? "" : totalDebt > 0 ? "text-bad" : "text-good"}`}
      >
        {formatMoney(totalDebt)}
      </Figure>
      <Figure name={texts.recentPurchasesMetric} note={texts.recentPurchasesDetail} onDevice={data.purchasesOnDevice}>
        {recentPurchaseCount}
      </Figure>
    </dl>
  );
}

interface FigureProps {
  name: string;
  note: string;
  /** How many of the counted records are here. An empty list doesn't mean 0 until all are. */
  onDevice: ListCompleteness;
  className?: string;
  /**
   * The number, already formatted. The caller passes it even while records are missing, and Figure
   * decides whether it shows.
   */
  children: ReactNode;
}

/**
 * Until the list is whole, "…" takes the place of the number and the note tells what is awaited,
 * because a note such as "0 cuenta(s)" would mislead as much as the number.
 */
function Figure({ name, note, onDevice, className = "", children }: FigureProps) {
  return (
    <div className={`min-w-0 rounded-card border border-line bg-surface p-3 sm:p-4 ${className}`}>
      <dt className="text-muted text-small">{name}</dt>
      <dd>
        <ResponsiveNumber align="left" className="font-bold text-title tabular-nums">
          {onDevice === "whole" ? children : "…"}
        </ResponsiveNumber>
        <span className="text-muted text-small">{onDevice === "whole" ? note : describeAwaited(onDevice)}</span>
      </dd>
    </div>
  );
}
