/*
 * Draws an amount field for each total from one table of labels. A change goes through
 * changeTotals, which merges it with the other totals, and the ids come from getTotalsFieldId, so
 * that a finding can move the focus here.
 */
import { useStore } from "zustand";
import { changeTotals, type EditedInvoiceDraft, type EditedPartProps } from "./editedDraft";
import { getTotalsFieldId } from "./faultyFields";
import { InvoiceAmountField } from "./InvoiceAmountField";

const labels: Readonly<Record<keyof EditedInvoiceDraft["totals"], string>> = {
  subtotal: "Subtotal",
  discount: "Descuentos",
  tax: "Impuestos",
  charges: "Otros cargos",
  total: "Total",
};

/**
 * The order of `labels` is the order on the screen. "total" belongs at the end, because the narrow
 * layout gives the last field both columns.
 */
const names = Object.keys(labels) as (keyof typeof labels)[];

/** Edits the totals that the invoice names. */
export function InvoiceTotals({ store, disabled }: Pick<EditedPartProps, "store" | "disabled">) {
  const totals = useStore(store, (draft) => draft.totals);
  return (
    <section className="@container">
      <div className="grid grid-cols-2 gap-x-3 gap-y-4 *:last:col-span-2 @2xl:grid-cols-5 @2xl:*:last:col-span-1">
        {names.map((name) => (
          <InvoiceAmountField
            key={name}
            id={getTotalsFieldId(name)}
            label={labels[name]}
            isMoney
            disabled={disabled}
            value={totals[name]}
            onChange={(amount) => changeTotals(store, { [name]: amount })}
          />
        ))}
      </div>
    </section>
  );
}
