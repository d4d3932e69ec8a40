import { formatMoney } from "../../../core/rules/money";
import { listSoldLines } from "../../../goods/stock/soldLines";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { FinanceSale } from "../../records/financeRecord";

interface SaleItemLinesProps {
  sale: FinanceSale;
  onOpenSale: (sale: FinanceSale) => void;
}

/** Lists what was sold, and leads to the sale's detail. */
export function SaleItemLines({ sale, onOpenSale }: SaleItemLinesProps) {
  return (
    <>
      <ul className="flex flex-col gap-1">
        {listSoldLines(sale).map(({ label, amount }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a sale have no ids of their own
          <li key={place} className="flex justify-between gap-3 tabular-nums">
            <span className="min-w-0">{label}</span>
            <span className="whitespace-nowrap">{formatMoney(amount)}</span>
          </li>
        ))}
      </ul>
      <QuorviSecondaryButton onClick={() => onOpenSale(sale)} className="self-start">
        Ver detalles
      </QuorviSecondaryButton>
    </>
  );
}
