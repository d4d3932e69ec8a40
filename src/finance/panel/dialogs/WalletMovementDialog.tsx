import { useState } from "react";
import { formatMoney, parseMoneyInput } from "../../../core/rules/money";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { DrawerField } from "../../drawer/DrawerField";
import type { FinancePanel, OpenFinanceWindows } from "../financePanel";
import { registerWalletMovement } from "../operations/walletMovement";
import { useWalletDrawer } from "./useWalletDrawer";

interface WalletMovementDialogProps {
  panel: FinancePanel;
  movement: NonNullable<OpenFinanceWindows["walletMovement"]>;
}

export function WalletMovementDialog({ panel, movement }: WalletMovementDialogProps) {
  const [form, setForm] = useState({ ...movement, amount: "", note: "" });
  const change = (fields: Partial<typeof form>) => setForm((current) => ({ ...current, ...fields }));
  const { canRegisterWalletIncome } = panel.shell.settings;
  const wallet = panel.figures.paymentWallets.find(({ id }) => id === form.walletId);
  const money = form.direction === "credit" ? "arrives" : "leaves";
  const drawer = useWalletDrawer(panel, { money, walletId: form.walletId, amount: form.amount });
  // What comes in by a movement has no sale or debt that it could have come from, and would count as a difference for ever.
  const lacksOpening = form.direction === "credit" && wallet?.configurable && !wallet.openingBalance;
  const enterAsOpening = () => {
    const openingBalance = parseMoneyInput(form.amount);
    const walletAccount = wallet ? ({ ...wallet, openingBalance, beginsAtOpening: true } as const) : null;
    panel.show({ walletMovement: null, walletAccount });
  };
  const kind = form.direction === "credit" ? "ingreso" : "retiro";
  return (
    <SavingFormDialog
      tellsFaults
      title="Movimiento de cuenta"
      backLayerId="finance:payment-wallet-adjustment"
      backLayerLabel="Movimiento de saldo"
      backLayerPriority={950}
      submitLabel={`Registrar ${kind}`}
      save={() => registerWalletMovement(panel, { ...form, shiftId: drawer.shiftId })}
      onClose={() => panel.show({ walletMovement: null })}
    >
      <div className="flex flex-col gap-1.5">
        <QuorviSegmentedControl
          aria-label="Tipo de movimiento"
          value={form.direction}
          onChange={(direction) => change({ direction })}
          options={[
            { value: "credit", label: "Ingresar", disabled: !canRegisterWalletIncome },
            { value: "debit", label: "Retirar" },
          ]}
        />
        {!canRegisterWalletIncome && (
          <p className="text-muted text-small">Los ingresos solo están disponibles para administradores.</p>
        )}
      </div>
      <div className="rounded-card bg-surface-2 px-4 py-3">
        <p className="text-muted text-small">Cuenta</p>
        <p className="wrap-anywhere font-semibold text-input">{wallet?.name || "Cuenta"}</p>
        <p className="text-muted tabular-nums">Saldo: {formatMoney(wallet?.balance)}</p>
      </div>
      <QuorviNumberField
        mustBePositive
        autoFocus
        isMoney
        label={`Valor del ${kind}`}
        placeholder="0"
        value={form.amount}
        onChange={({ target }) => change({ amount: target.value })}
      />
      {lacksOpening && (
        <button type="button" onClick={enterAsOpening} className="min-h-11 text-left text-muted text-small">
          ¿Ya estaba antes de usar Quorvi? <span className="text-ink underline underline-offset-4">Saldo inicial</span>
        </button>
      )}
      <DrawerField {...drawer} />
      <QuorviTextField
        label="Nota"
        placeholder="Opcional"
        value={form.note}
        onChange={({ target }) => change({ note: target.value })}
      />
    </SavingFormDialog>
  );
}
