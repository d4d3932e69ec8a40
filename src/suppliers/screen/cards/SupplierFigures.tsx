import type { ReactNode } from "react";
import { formatMoney } from "../../../core/rules/money";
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
  const { supplierCount, totalDebt, activeDebtCount, recentPurchaseCount } = summary;
  return (
    <dl className="grid grid-cols-2 gap-2 sm:grid-cols-3 sm:gap-4">
      <Figure name={texts.supplierMetric} note="Activos" isKnown={data.areSuppliersKnown}>
        {supplierCount}
      </Figure>
      <Figure
        name="Deuda activa"
        note={`${activeDebtCount} cuenta(s)`}
        isKnown={data.areDebtsKnown}
        className={`max-sm:order-first max-sm:col-span-2 ${!data.areDebtsKnown ? "" : totalDebt > 0 ? "text-bad" : "text-good"}`}
      >
        {formatMoney(totalDebt)}
      </Figure>
      <Figure name={texts.recentPurchasesMetric} note={texts.recentPurchasesDetail} isKnown={data.arePurchasesKnown}>
        {recentPurchaseCount}
      </Figure>
    </dl>
  );
}

interface FigureProps {
  name: string;
  note: string;
  /** False until the store's records were read. An empty list doesn't mean 0 before that. */
  isKnown: boolean;
  className?: string;
  children: ReactNode;
}

function Figure({ name, note, isKnown, className = "", children }: FigureProps) {
  return (
    <div className={`min-w-0 rounded-card border border-line bg-surface p-3 sm:p-4 ${className}`}>
      <dt className="text-muted text-small">{name}</dt>
      <dd>
        <ResponsiveNumber align="left" className="font-bold text-title tabular-nums">
          {isKnown ? children : "…"}
        </ResponsiveNumber>
        <span className="text-muted text-small">{isKnown ? note : "Cargando..."}</span>
      </dd>
    </div>
  );
}
