/*
 * Shows a window in which a registered payment gets a new amount and, where the debt has
 * installments, a choice for what exceeds the installment. What is typed stays in local state
 * until the window is submitted; then it goes with the panel to the saving operation, which gets
 * no payment from here. Closing only clears `paymentEdit` in the panel.
 */
import { useState } from "react";
import { roundMoney } from "../../../core/rules/money";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtPanel } from "../debtPanel";
import { getExcess } from "../operations/paymentFigures";
import { saveDebtPaymentEdit } from "../operations/saveDebtPaymentEdit";
import { OverpayTargetSwitches } from "../payment/OverpayTargetSwitches";
import { CAPITAL_REDUCTIONS } from "../payment/overpayOptions";
import { toDebtAmount } from "../records/debtAmounts";
import type { DebtPaymentForm } from "../records/debtForms";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { formatMovementMoment } from "./movementOrder";

/**
 * The fields of a payment form that an edit carries. The amount is the typed text, not yet a
 * number.
 */
type PaymentEdit = Pick<DebtPaymentForm, "amount" | "overpayTarget" | "overpayReduction">;

interface PaymentEditDialogProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  payment: DebtPayment;
}

export function PaymentEditDialog({ panel, record, payment }: PaymentEditDialogProps) {
  // Filled once, when the window is mounted: a later change of `payment` doesn't reach the fields.
  // Any mode but "capital_payment" starts as "capital_term".
  const [form, setForm] = useState<PaymentEdit>(() => ({
    amount: String(roundMoney(payment.amount)),
    overpayTarget: payment.overpayTarget,
    overpayReduction: payment.mode === "capital_payment" ? "capital_payment" : "capital_term",
  }));
  // Merges into the latest state, so two changes in a row don't overwrite each other.
  const change = (fields: Partial<PaymentEdit>) => setForm((current) => ({ ...current, ...fields }));
  return (
    <FormDialog
      tellsFaults
      title="Editar pago"
      maxWidth="sm:max-w-md"
      backLayerId="finance:debt-payment-edit"
      backLayerPriority={956}
      onSubmit={() => saveDebtPaymentEdit(panel, form)}
      onClose={() => panel.show({ paymentEdit: null })}
    >
      <div>
        <p className="wrap-anywhere font-medium">{payment.note || "Pago registrado"}</p>
        <p className="text-muted">{formatMovementMoment(payment)}</p>
      </div>
      <QuorviNumberField
        mustBePositive
        autoFocus
        isMoney
        label="Nuevo valor"
        placeholder="0"
        value={form.amount}
        onChange={({ target }) => change({ amount: target.value })}
      />
      {record.installmentsEnabled && <Excess payment={payment} form={form} change={change} />}
    </FormDialog>
  );
}

interface ExcessProps {
  payment: DebtPayment;
  form: PaymentEdit;
  change: (fields: Partial<PaymentEdit>) => void;
}

/** Asks how the part of a payment above its installment changes the plan. */
function Excess({ payment, form, change }: ExcessProps) {
  const isForCapital = payment.kind === "capital";
  // Without a scheduled amount, or with 0, the payment's present amount is the measure: one of
  // 90,000 is compared with 90,000.
  const isOver = getExcess(toDebtAmount(form.amount), payment.scheduledAmount || payment.amount) > 0;
  // A payment to capital is asked about at any amount. Its target switches are hidden, so choosing
  // a reduction also sets the target to "capital".
  if (!isForCapital && !isOver) return null;
  return (
    <section className="flex flex-col gap-2">
      <h3 className="font-medium text-small">{isForCapital ? "Aplicacion del abono" : "Excedente detectado"}</h3>
      {!isForCapital && (
        <OverpayTargetSwitches value={form.overpayTarget} onChange={(overpayTarget) => change({ overpayTarget })} />
      )}
      {(isForCapital || form.overpayTarget === "capital") && (
        <QuorviSegmentedControl
          aria-label="Aplicacion del abono"
          value={form.overpayReduction}
          onChange={(overpayReduction) => change({ overpayReduction, overpayTarget: "capital" })}
          options={CAPITAL_REDUCTIONS}
        />
      )}
    </section>
  );
}
