/*
 * Lets the person say where the excess goes and shows the estimated effect of that choice. The
 * target and the way of reducing the plan both live in the dialog's form; this code only reads
 * them and sends changes up. Every change renders it again with a new projection, so the estimate
 * follows the switches, the menu and the typed amount.
 */
import { ChevronDown } from "lucide-react";
import { AmountLine } from "../../../ui/AmountLine";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { MenuChoices } from "../../../ui/menu/MenuChoices";
import { DebtMenu } from "../DebtMenu";
import type { PaymentFigures } from "../operations/paymentFigures";
import type { DebtPaymentForm } from "../records/debtForms";
import { capitalReductionModes } from "../records/debtOptions";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { OverpayTargetSwitches } from "./OverpayTargetSwitches";
import type { OpenDebtPayment } from "./openDebtPaymentDialog";
import { CAPITAL_REDUCTIONS } from "./overpayOptions";
import { projectDebtPayment } from "./projectDebtPayment";

interface ExcessChoiceProps {
  record: FinanceDebtRecord;
  payment: OpenDebtPayment;
  /**
   * Must belong to the same typed amount as the form, since the projection takes its amount and
   * base from here.
   */
  figures: PaymentFigures;
  form: DebtPaymentForm;
  change: (fields: Partial<DebtPaymentForm>) => void;
}

/** Asks what the part of a payment above the installment is meant for. */
export function ExcessChoice({ record, payment, figures, form, change }: ExcessChoiceProps) {
  const { overpayTarget } = form;
  // Projects a copy of the debt and saves nothing. With 194,560 typed against a base of 94,560,
  // the projected debt counts only 94,560 until a target is chosen, and the whole amount after
  // that. A payment of kind "capital" counts in full from the start.
  const effect = projectDebtPayment(record, payment, form, figures);
  return (
    <section aria-label="Excedente" className="flex flex-col gap-2 rounded-card border border-line px-4 py-2">
      <OverpayTargetSwitches
        value={overpayTarget}
        // A payment towards the capital covers no installment, so its excess can only go to the capital too.
        targets={payment.kind === "capital" ? ["capital"] : undefined}
        onChange={(target) => change({ overpayTarget: target })}
      />
      {overpayTarget === "next_installment" && (
        <p className="text-muted text-small">
          El excedente quedara aplicado a la siguiente cuota programada sin cambiar el plan original.
        </p>
      )}
      {overpayTarget === "capital" && <ReductionMenu form={form} change={change} />}
      <div className="border-line border-t pt-2">
        <p className="font-medium text-small">Efecto estimado</p>
        <AmountLine label={`${effect.label}:`}>{effect.value}</AmountLine>
      </div>
    </section>
  );
}

function ReductionMenu({ form, change }: Pick<ExcessChoiceProps, "form" | "change">) {
  // The button carries the label of the current choice, so overpayReduction must be one of the
  // keys of capitalReductionModes.
  const label = capitalReductionModes[form.overpayReduction];
  return (
    <DebtMenu
      id="finance:debt-overpay-reduction"
      label={label}
      button={
        <>
          {label}
          <ChevronDown size={16} aria-hidden className="text-muted" />
        </>
      }
      className={`flex items-center justify-between ${FIELD_STYLE}`}
    >
      {(close) => (
        <MenuChoices
          options={CAPITAL_REDUCTIONS}
          value={form.overpayReduction}
          onChoose={(overpayReduction) => change({ overpayReduction })}
          onClose={close}
        />
      )}
    </DebtMenu>
  );
}
