import { useState } from "react";
import type { BalanceAccount } from "../../../core/rules/financeMovements";
import { FilterChip } from "../../../ui/controls/FilterChip";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { DrawerField } from "../../drawer/DrawerField";
import { pickSourceWallet } from "../../wallets/paymentWallets";
import { WalletField } from "../../wallets/WalletField";
import { readCapitalWithdrawalReasons } from "../../withdrawalReasons";
import type { FinancePanel } from "../financePanel";
import { registerFinanceWithdrawal, type WithdrawalForm } from "../operations/withdrawal";
import { listReasonSuggestions } from "../operations/withdrawalHistory";
import { BalanceBox } from "./BalanceBox";
import { useWalletDrawer } from "./useWalletDrawer";
import { WithdrawnAmountField } from "./WithdrawnAmountField";

interface WithdrawalFormDialogProps {
  panel: FinancePanel;
  /** The balance that the form was opened for. The person may choose the other one. */
  account: BalanceAccount;
}

export function WithdrawalFormDialog({ panel, account }: WithdrawalFormDialogProps) {
  const { figures, shell } = panel;
  const [form, setForm] = useState<WithdrawalForm>(() => {
    return {
      account,
      amount: "",
      reason: "",
      keepsReason: false,
      sourceWalletId: pickSourceWallet(figures.paymentWallets),
    };
  });
  const change = (fields: Partial<WithdrawalForm>) => setForm((current) => ({ ...current, ...fields }));
  const drawer = useWalletDrawer(panel, { money: "leaves", walletId: form.sourceWalletId, amount: form.amount });
  const profitLabel = shell.settings.restaurantMode ? "Utilidad" : "Ganancia";
  const isCapital = form.account === "capital";
  const available = isCapital ? figures.availableCapital : figures.availableProfit;
  return (
    <SavingFormDialog
      tellsFaults
      title="Registrar Retiro"
      backLayerId="finance:withdraw"
      backLayerLabel="Registrar retiro"
      backLayerPriority={940}
      submitLabel="Confirmar"
      save={() => registerFinanceWithdrawal(panel, { ...form, shiftId: drawer.shiftId })}
      onClose={() => panel.show({ withdrawalForm: null })}
    >
      <QuorviSegmentedControl
        aria-label="Cuenta"
        value={form.account}
        onChange={(chosen) => change({ account: chosen, ...(chosen === "profit" && { keepsReason: false }) })}
        options={[
          { value: "profit", label: profitLabel },
          { value: "capital", label: "Capital" },
        ]}
      />
      <BalanceBox label={isCapital ? "Capital disponible" : `${profitLabel} disponible`} amount={available} />
      <WithdrawnAmountField
        label="Monto *"
        available={available}
        value={form.amount}
        onChange={(amount) => change({ amount })}
      />
      <WalletField
        money="leaves"
        wallets={figures.paymentWallets}
        value={form.sourceWalletId}
        onChange={(sourceWalletId) => change({ sourceWalletId })}
      />
      <DrawerField {...drawer} />
      <ReasonField storeId={shell.settings.activeStoreId} form={form} onChange={change} />
    </SavingFormDialog>
  );
}

interface ReasonFieldProps {
  storeId: string;
  form: WithdrawalForm;
  onChange: (fields: Partial<WithdrawalForm>) => void;
}

/** People take out capital for the same few reasons, so these can be saved and chosen again. */
function ReasonField({ storeId, form, onChange }: ReasonFieldProps) {
  const { account, reason, keepsReason } = form;
  const [savedReasons] = useState(() => readCapitalWithdrawalReasons(storeId));
  const isCapital = account === "capital";
  const suggestions = isCapital ? listReasonSuggestions(savedReasons, reason) : [];
  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex items-center justify-between">
        <span className="font-medium text-small">Motivo</span>
        {isCapital && (
          <QuorviSwitch
            label="Guardar"
            checked={keepsReason}
            onChange={({ target }) => onChange({ keepsReason: target.checked })}
          />
        )}
      </div>
      {suggestions.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {suggestions.map((suggestion) => (
            <FilterChip key={suggestion} onClick={() => onChange({ reason: suggestion })}>
              {suggestion}
            </FilterChip>
          ))}
        </div>
      )}
      <QuorviTextField
        aria-label="Motivo"
        placeholder="Sin motivo"
        autoComplete="off"
        value={reason}
        onChange={({ target }) => onChange({ reason: target.value })}
        hint={isCapital && keepsReason && "Se guardará este motivo como recurrente para próximos retiros."}
      />
    </div>
  );
}
