import type { ReactNode } from "react";
import { formatMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { getOwedAmount } from "../../payables";
import type { SupplierPurchaseRecord } from "../../purchases";
import type { SuppliersPanel } from "../suppliersPanel";

const MOST_SHOWN = 8;

interface SupplierMovementsProps {
  panel: SuppliersPanel;
  recentPurchases: readonly SupplierPurchaseRecord[];
}

/** What is to be paid next, and what came in last. */
export function SupplierMovements({ panel: { shell, openPayables, show }, recentPurchases }: SupplierMovementsProps) {
  const { areDebtsKnown, arePurchasesKnown } = shell.data;
  return (
    <>
      <MovementSection
        title="Deudas a proveedor"
        emptyText={areDebtsKnown ? "Sin deudas activas." : "Cargando..."}
        className="max-lg:order-first"
      >
        {openPayables.slice(0, MOST_SHOWN).map((payable) => (
          <li key={payable.id}>
            <button
              type="button"
              onClick={() => show({ paymentOf: payable })}
              className="flex min-h-14 w-full flex-col justify-center px-4 py-2 text-left hover:bg-surface-2"
            >
              <span className="wrap-anywhere font-medium">
                {firstText(payable.supplierNameSnapshot) || "Proveedor"}
              </span>
              <span className="text-bad text-small tabular-nums">{formatMoney(getOwedAmount(payable))} pendiente</span>
            </button>
          </li>
        ))}
      </MovementSection>
      <MovementSection
        title="Compras recientes"
        emptyText={arePurchasesKnown ? "Sin compras registradas." : "Cargando..."}
      >
        {recentPurchases.map(({ id, supplierNameSnapshot, total, paymentStatus }) => (
          <li key={id} className="flex min-h-14 flex-col justify-center px-4 py-2">
            <span className="wrap-anywhere font-medium">{firstText(supplierNameSnapshot) || "Proveedor"}</span>
            <span className="text-muted text-small tabular-nums">
              {formatMoney(total)} · {paymentStatus === "credit" ? "Crédito" : "Pagada"}
            </span>
          </li>
        ))}
      </MovementSection>
    </>
  );
}

interface MovementSectionProps {
  title: string;
  emptyText: string;
  className?: string;
  children: readonly ReactNode[];
}

function MovementSection({ title, emptyText, className = "", children }: MovementSectionProps) {
  return (
    <section
      aria-label={title}
      className={`min-w-0 overflow-hidden rounded-card border border-line bg-surface ${className}`}
    >
      <h2 className="px-4 pt-4 pb-2 font-semibold">{title}</h2>
      {children.length > 0 ? (
        <ul className="divide-y divide-line border-line border-t">{children}</ul>
      ) : (
        <p className="px-4 pb-4 text-muted">{emptyText}</p>
      )}
    </section>
  );
}
