/*
 * Collects the amount and note of a balance increase, either a new one or a correction.
 * `adjustment` decides everything that differs: the starting values, the texts, the balance shown
 * and the function that saves. Closing sets `increase` to null on the panel, which is what
 * `DebtMovementDialogs` looks at to show this window.
 */
import { useState } from "react";
import { formatMoney, roundMoney } from "../../../core/rules/money";
import { QuorviTextArea } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtPanel } from "../debtPanel";
import { saveBalanceIncrease, saveBalanceIncreaseEdit } from "../operations/saveBalanceIncrease";
import { getDebtCurrentBalance } from "../records/debtAmounts";
import { emptyBalanceIncreaseDialog } from "../records/debtForms";
import type { DebtBalanceAdjustment, FinanceDebtRecord } from "../records/debtRecord";

interface BalanceIncreaseDialogProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  /** The increase that is being corrected, or null for a new one. */
  adjustment: DebtBalanceAdjustment | null;
}

/** Registers that more is owed than before. */
export function BalanceIncreaseDialog({ panel, record, adjustment }: BalanceIncreaseDialogProps) {
  // Runs once on mounting. The stored amount is rounded and turned into text, because the field
  // edits text.
  const [form, setForm] = useState(() =>
    adjustment ? { amount: String(roundMoney(adjustment.amount)), note: adjustment.note } : emptyBalanceIncreaseDialog,
  );
  const change = (fields: Partial<typeof form>) => setForm((current) => ({ ...current, ...fields }));
  // Both save functions receive the panel and the typed form, but neither the record nor the
  // adjustment. A correction shows the balance from before that increase, since the current
  // balance already includes it.
  return (
    <FormDialog
      tellsFaults
      {...(adjustment ? EDIT : describeNew(record))}
      maxWidth="sm:max-w-md"
      onSubmit={() => (adjustment ? saveBalanceIncreaseEdit : saveBalanceIncrease)(panel, form)}
      onClose={() => panel.show({ increase: null })}
    >
      <div>
        <p className="wrap-anywhere font-medium">{record.name}</p>
        <p className="text-muted tabular-nums">
          {adjustment
            ? `Saldo anterior: ${formatMoney(adjustment.balanceBefore)}`
            : `Saldo actual: ${formatMoney(getDebtCurrentBalance(record))}`}
        </p>
      </div>
      <QuorviNumberField
        mustBePositive
        autoFocus
        isMoney
        label={adjustment ? "Nuevo incremento" : "Saldo a añadir"}
        placeholder="0"
        value={form.amount}
        onChange={({ target }) => change({ amount: target.value })}
      />
      <QuorviTextArea
        label="Nota"
        rows={3}
        placeholder={adjustment ? undefined : "Motivo del aumento"}
        value={form.note}
        onChange={({ target }) => change({ note: target.value })}
      />
    </FormDialog>
  );
}

/**
 * A function, because the title depends on the direction of the record. Like `EDIT`, it is
 * declared below the component, which works because it is read only on rendering, when the module
 * has finished loading.
 */
const describeNew = ({ direction }: FinanceDebtRecord) => ({
  title: direction === "charge" ? "Aumentar cobro" : "Aumentar deuda",
  submitLabel: "Guardar aumento",
  backLayerId: "finance:debt-balance-top-up",
  backLayerLabel: "Aumentar saldo",
  backLayerPriority: 955,
});

/**
 * A correction reads the same for debts and charges, so a constant is enough.
 */
const EDIT = {
  title: "Editar aumento de saldo",
  submitLabel: "Guardar cambios",
  backLayerId: "finance:debt-balance-adjustment-edit",
  backLayerLabel: "Editar aumento",
  backLayerPriority: 956,
};
