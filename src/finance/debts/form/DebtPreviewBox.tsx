import { formatMoney } from "../../../core/rules/money";
import { amountTextSizeClass } from "../records/debtDisplay";
import type { DebtForm } from "../records/debtForms";
import { previewDebt } from "./previewDebt";

/** It follows every key, so that people see what a rate or a month more means. */
export function DebtPreviewBox({ form }: { form: DebtForm }) {
  const preview = previewDebt(form);
  const interestName = form.direction === "charge" ? "Total de intereses a cobrar" : "Total de intereses a pagar";
  return (
    <section aria-label="Resumen general" className="rounded-card bg-surface-2 p-3">
      <h3 className="font-semibold">Resumen general</h3>
      <dl className="mt-2 flex flex-col gap-1">
        <Line name="Valor de cuota" amount={preview.installmentAmount} />
        <Line name="Cuotas pendientes" text={preview.pendingCount} />
        {preview.interest === null ? (
          <Line name={interestName} text="No aplica" />
        ) : (
          <Line name={interestName} amount={preview.interest} />
        )}
        <Line name="Seguro incluido" amount={preview.insurance} />
        <Line name="Total programado" amount={preview.total} />
      </dl>
    </section>
  );
}

interface LineProps {
  name: string;
  amount?: number;
  text?: string | number;
}

function Line({ name, amount, text }: LineProps) {
  return (
    <div className="flex items-baseline justify-between gap-3">
      <dt className="text-muted text-small">{name}</dt>
      <dd className={`whitespace-nowrap font-semibold tabular-nums ${amountTextSizeClass(amount, "text-input")}`}>
        {amount === undefined ? text : formatMoney(amount)}
      </dd>
    </div>
  );
}
