/*
 * Renders the log of manual stock changes page by page. StockHistory takes the entries and the
 * loading state from useStockHistory and hands each entry to HistoryEntry, together with the
 * product and its present lots. Those two serve only to give names: a change stores a scope, which
 * is looked up in them when it is drawn, so a thing that has since been removed gets a substitute
 * name.
 */
import { ArrowRight } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findVariantByKey } from "../../../goods/model/selectableVariants";
import { LOT_SCOPE, PRODUCT_SCOPE, type StockAuditChange, type StockAuditEntry } from "../../../goods/stock/stockAudit";
import type { StockLotEntry } from "../../../goods/stock/stockLotBreakdown";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { formatStock } from "../../counts/countTexts";
import { nameLot, writeMoment } from "./lotTexts";
import { type LoadStockHistory, useStockHistory } from "./useStockHistory";

/**
 * The product and lots as they are now, not as they were when an entry was written.
 */
interface ChangedThings {
  product: InventoryProduct;
  lots: readonly StockLotEntry[];
}

/** Shows who changed what by hand, newest first. */
export function StockHistory({ load, ...things }: ChangedThings & { load: LoadStockHistory }) {
  // The list, the alert and the button are shown independently, so a page that fails leaves the
  // earlier entries in place. The same loadMore serves to retry and to go on, while the empty text
  // waits until nothing is loading and nothing has failed.
  const { entries, isLoading, fault, hasMore, loadMore } = useStockHistory(load);
  return (
    <>
      <p className="text-muted text-small">
        Cambios de cantidades ingresadas, capital y precio. Se conservan durante tres meses. Las ventas mantienen su
        propio registro. La limpieza automática se realiza en el servidor.
      </p>
      {entries.length === 0 && !isLoading && !fault && (
        <EmptyPlace text="Todavía no hay cambios registrados en este período." />
      )}
      <ul className="flex flex-col gap-3">
        {entries.map((entry) => (
          <HistoryEntry key={entry.id} entry={entry} {...things} />
        ))}
      </ul>
      {isLoading && (
        <p role="status" className="py-4 text-center text-muted">
          Cargando historial…
        </p>
      )}
      {fault && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {fault}
        </p>
      )}
      {!isLoading && (fault || hasMore) && (
        <QuorviSecondaryButton onClick={loadMore}>{fault ? "Reintentar" : "Ver más"}</QuorviSecondaryButton>
      )}
    </>
  );
}

function HistoryEntry({ entry, ...things }: ChangedThings & { entry: StockAuditEntry }) {
  const { createdAt, actor, actorReference, changes } = entry;
  // Scope and field together form the key of a change, so an entry must not hold two changes of
  // the same field in the same scope.
  return (
    <li className="flex flex-col gap-2 rounded-card border border-line bg-surface p-3">
      <div>
        <p className="font-semibold">{actorReference ? `${actor} · ${actorReference}` : actor}</p>
        <p className="text-muted text-small">{writeMoment(createdAt)}</p>
      </div>
      <ul className="flex flex-col gap-1">
        {changes.map((change) => (
          <li key={`${change.scope} ${change.field}`} className="flex flex-wrap justify-between gap-x-3">
            <span>
              {nameScope(change.scope, things)} · {FIELD_NAMES[change.field] ?? STOCK_NAME}:
            </span>
            <span className="flex items-center gap-1.5 font-medium tabular-nums">
              {writeAmount(change, change.before)}
              <ArrowRight size={14} className="text-muted" aria-label="→" />
              {writeAmount(change, change.after)}
            </span>
          </li>
        ))}
      </ul>
    </li>
  );
}

/** Names what was changed. A lot is called the same as in the list of the current stock. */
function nameScope(scope: string, { product, lots }: ChangedThings): string {
  // The order of the checks matters: whatever is neither the product nor a lot is taken for the
  // key of a variant.
  if (scope === PRODUCT_SCOPE) return "Producto";
  if (scope.startsWith(LOT_SCOPE)) {
    const id = scope.slice(LOT_SCOPE.length);
    // The name depends on the position, so the lots must come in the same order as in the stock
    // list. With lot b at index 2, "lot:b" becomes "Ingreso 3"; a lot that is gone, as in
    // "lot:gone", shows its bare id.
    const place = lots.findIndex((lot) => lot.id === id);
    return place < 0 ? id : nameLot(place);
  }
  return findVariantByKey(product, scope)?.name ?? "Variante";
}

/**
 * Stands in for any field that the table below doesn't list.
 */
const STOCK_NAME = "Stock disponible";
/**
 * Partial makes a lookup possibly undefined in the types, which keeps the fallback in HistoryEntry
 * meaningful to the compiler.
 */
const FIELD_NAMES: Partial<Record<string, string>> = {
  quantity: "Cantidad ingresada",
  cost: "Capital unitario",
  price: "Venta unitaria",
};

/**
 * Both amounts are plain numbers, so the field alone decides the format: cost and price are money,
 * and everything else counts as units.
 */
function writeAmount({ field }: StockAuditChange, amount: number): string {
  return field === "cost" || field === "price" ? formatMoney(amount) : formatStock(amount);
}
