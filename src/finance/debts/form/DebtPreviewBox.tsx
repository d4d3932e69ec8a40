/*
 * Shows the result of `previewDebt` as a list of names and values. It keeps no state and works
 * everything out again on each render, so it follows the form without an effect.
 */
import { formatMoney } from "../../../core/rules/money";
import type { DebtForm } from "../records/debtForms";
import { previewDebt } from "./previewDebt";

/** Recalculates with every key, so that people see what a higher rate or another month means. */
export function DebtPreviewBox({ form }: { form: DebtForm }) {
  const { installmentAmount, pendingCount, interest, insurance, total } = previewDebt(form);
  const interestName = form.direction === "charge" ? "Total de intereses a cobrar" : "Total de intereses a pagar";
  // The names double as React keys and so must differ from one another. An interest of null reads
  // "No aplica", while an interest of 0 is still shown as an amount. The count is left as a plain
  // number, since it isn't money.
  const lines = [
    ["Valor de cuota", formatMoney(installmentAmount)],
    ["Cuotas pendientes", pendingCount],
    [interestName, interest === null ? "No aplica" : formatMoney(interest)],
    ["Seguro incluido", formatMoney(insurance)],
    ["Total programado", formatMoney(total)],
  ];
  return (
    <section aria-label="Resumen general" className="rounded-card bg-surface-2 p-3">
      <h3 className="font-semibold">Resumen general</h3>
      <dl className="mt-2 flex flex-col gap-1">
        {lines.map(([name, value]) => (
          <div key={name} className="flex items-baseline justify-between gap-3">
            <dt className="text-muted text-small">{name}</dt>
            <dd className="whitespace-nowrap font-semibold text-input tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
