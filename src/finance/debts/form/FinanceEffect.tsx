/*
 * Edits how payments count in the finances: a switch, a choice of destination and, for some
 * charges, a separate destination for the interest. Each later control appears only when the
 * earlier answers make it meaningful. Hiding a control doesn't reset its field, so the earlier
 * choice is back when the control returns.
 */
import { QuorviRadioRows } from "../../../ui/controls/QuorviRadioRows";
import { QuorviCheckbox, QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { debtFinanceApplications } from "../records/debtOptions";
import type { FinanceApplication } from "../records/debtRecord";
import { type DebtFormPart, debtFormTexts } from "./debtFormPart";

/** Chooses whether payments appear in the store's finances, and under which balance. */
export function FinanceEffect({ form, change }: DebtFormPart) {
  const texts = debtFormTexts[form.direction];
  // Typed as a full `Record`, so an application added to the type doesn't compile until it has a
  // description here.
  const descriptions: Record<FinanceApplication, string> = {
    capital: `${texts.application} capital.`,
    profit: `${texts.application} ganancias.`,
    ask: "Quorvi pedira el destino cada vez que registres un pago.",
  };
  // Only a credit charge whose money goes to capital has interest to send elsewhere. With "profit"
  // the interest already goes there together with the rest, and with "ask" the destination is
  // chosen at each payment.
  const splitsInterest = form.direction === "charge" && form.mode === "credit" && form.financeApplication === "capital";
  return (
    <>
      <QuorviSwitch
        label={texts.affectsFinance}
        description={texts.affectsFinanceHelp}
        checked={form.affectsFinance}
        onChange={({ target }) => change({ affectsFinance: target.checked })}
      />
      {form.affectsFinance && (
        <>
          <QuorviRadioRows
            name="debt-finance-application"
            label="Aplicacion en finanzas"
            value={form.financeApplication}
            onChange={(financeApplication) => change({ financeApplication })}
            options={(Object.keys(debtFinanceApplications) as FinanceApplication[]).map((value) => ({
              value,
              label: debtFinanceApplications[value],
              description: descriptions[value],
            }))}
          />
          {splitsInterest && (
            <QuorviCheckbox
              label="Intereses como ganancias"
              description="El capital entra a capital y los intereses a ganancias."
              checked={form.interestAsProfit}
              onChange={({ target }) => change({ interestAsProfit: target.checked })}
            />
          )}
        </>
      )}
    </>
  );
}
