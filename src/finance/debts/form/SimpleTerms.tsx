/*
 * Edits a debt without interest. The switch decides whether there is a plan: when on, the number
 * of installments, their amount and the due date appear below the principal; when off, the
 * principal is the only number asked for.
 */
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { DueDateField } from "./DueDateField";
import { type DebtFormPart, debtFormTexts } from "./debtFormPart";

/** The conditions of a debt without interest: equal installments, or free payments. */
export function SimpleTerms({ form, change }: DebtFormPart) {
  // Turning the switch off removes the inputs but not their values: `remainingInstallments`,
  // `installmentAmount` and `nextDueDate` stay in the form. Code that reads them has to look at
  // `installmentsEnabled` first, as `previewDebt` does.
  return (
    <>
      <QuorviSwitch
        label="Habilitar cuotas"
        description="Si esta desactivado, los abonos quedan a tu discrecion."
        checked={form.installmentsEnabled}
        onChange={({ target }) => change({ installmentsEnabled: target.checked })}
      />
      <QuorviNumberField
        mustBePositive
        isMoney
        label={debtFormTexts[form.direction].simplePrincipal}
        value={form.principal}
        onChange={({ target }) => change({ principal: target.value })}
      />
      {form.installmentsEnabled && (
        <>
          <div className="grid grid-cols-2 gap-3">
            <QuorviNumberField
              mustBePositive
              label="Cuotas restantes"
              value={form.remainingInstallments}
              onChange={({ target }) => change({ remainingInstallments: target.value })}
            />
            <QuorviNumberField
              mustBePositive
              isMoney
              label="Valor cuota"
              value={form.installmentAmount}
              onChange={({ target }) => change({ installmentAmount: target.value })}
            />
          </div>
          <DueDateField form={form} change={change} />
        </>
      )}
    </>
  );
}
