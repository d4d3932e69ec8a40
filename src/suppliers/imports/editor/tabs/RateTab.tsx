/*
 * Edits the exchange rate of an import and shows the effective rate that follows from it. The
 * draft keeps the values as they were typed, and each render normalizes them to get the rate to
 * show. Changes go back to the draft through one helper, which also decides whether a manual rate
 * still applies.
 */
import { useStore } from "zustand";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviNumberField } from "../../../../ui/controls/QuorviNumberField";
import { QuorviNumberInput } from "../../../../ui/controls/QuorviNumberInput";
import { ImportsDropdownSelect } from "../../ImportsDropdownSelect";
import { normalizeImportExchangeRate } from "../../importCosts";
import { formatRate } from "../../importFormats";
import type { ImportExchangeRate, Typed } from "../../importRecord";
import { toFieldValue } from "../fieldValue";
import { changeImport } from "../importDraft";
import type { ImportPartProps } from "../importPanel";

/**
 * These are the two types that `normalizeImportExchangeRate` tells apart. It takes any value other
 * than "fixed_cop" as a percentage, so a new option here needs a case there too.
 */
const SPREAD_TYPES = [
  { value: "percentage", label: "%" },
  { value: "fixed_cop", label: "COP fijo" },
] as const;

export function RateTab({ panel }: ImportPartProps) {
  // The inputs show this typed version, not the normalized one, so that normalizing doesn't
  // rewrite a number while somebody is still typing it.
  const typed = useStore(panel.store, ({ draft }) => draft.exchangeRate);
  // With an official rate of 4000, a surcharge of 2 gives 4080 as a percentage and 4002 as fixed
  // pesos. The type is read from here as well, so the dropdown has a valid choice even when the
  // draft has none.
  const rate = normalizeImportExchangeRate(typed);
  // `fields` is spread last, so the manual rate's own `manualOverride: true` wins over the `false`
  // set here. After a change to another field, the typed manual rate stays in the draft but is
  // ignored, and its input shows empty.
  const change = (fields: Typed<ImportExchangeRate>) =>
    // Changing the official rate or the bank's surcharge means that the effective rate is to be computed again.
    changeImport(panel, { exchangeRate: { ...typed, manualOverride: false, ...fields } });
  // Emptying the manual rate leaves `manualOverride` true in the draft, yet the normalized rate
  // goes back to the computed one, because an override needs a rate above 0.
  return (
    <>
      <div className="grid gap-4 sm:grid-cols-2">
        <QuorviNumberField
          allowDecimal
          isMoney
          label="TRM oficial"
          placeholder="Ej. 3440,75"
          value={toFieldValue(typed.officialTrm)}
          onChange={({ target }) => change({ officialTrm: target.value })}
        />
        <LabelledField label="Sobrecosto bancario">
          <div className="grid grid-cols-[1fr_8rem] gap-2">
            <QuorviNumberInput
              allowDecimal
              isMoney={rate.bankSpreadType === "fixed_cop"}
              aria-label="Sobrecosto bancario"
              placeholder="(Opcional)"
              value={toFieldValue(typed.bankSpreadValue)}
              onChange={({ target }) => change({ bankSpreadValue: target.value })}
            />
            <ImportsDropdownSelect
              ariaLabel="Tipo de sobrecosto"
              value={rate.bankSpreadType}
              options={SPREAD_TYPES}
              onChange={(bankSpreadType) => change({ bankSpreadType })}
            />
          </div>
        </LabelledField>
        <QuorviNumberField
          allowDecimal
          isMoney
          label="Tasa efectiva manual"
          hint="Usa este valor si el banco te da una tasa real diferente."
          placeholder="(Opcional)"
          value={typed.manualOverride ? toFieldValue(typed.effectiveRate) : ""}
          onChange={({ target }) => change({ effectiveRate: target.value, manualOverride: true })}
        />
      </div>
      <section className="rounded-card border border-line bg-surface-2 p-4">
        <h3 className="text-muted text-small">Tasa efectiva Quorvi</h3>
        <p className="font-bold text-title tabular-nums">{formatRate(rate.effectiveRate)}</p>
        <p className="mt-1 max-w-prose text-muted text-small">
          Es la TRM oficial más el sobrecosto del banco. Consulta la TRM en las publicaciones de la Superintendencia
          Financiera o en el portal nacional de datos abiertos. Si falla la conexión, usa la tasa manual.
        </p>
      </section>
    </>
  );
}
