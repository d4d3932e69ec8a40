import { ImageUp, Landmark } from "lucide-react";
import { useState } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { useFileChooser } from "../../../ui/controls/useFileChooser";
import { ColorPicker } from "../../../ui/images/ColorPicker";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { BankChoices } from "../../wallets/BankChoices";
import { getBankPresets } from "../../wallets/bankPresets";
import { cashWallet } from "../../wallets/paymentWallets";
import { WalletBadge } from "../../wallets/WalletBadge";
import type { FinancePanel, OpenFinanceWindows } from "../financePanel";
import {
  chooseBank,
  createWalletAccountForm,
  editWalletAccount,
  loadWalletImage,
  nameWalletAccount,
  saveWalletAccount,
  type WalletAccountForm,
} from "../operations/walletAccount";

interface WalletAccountDialogProps {
  panel: FinancePanel;
  account: NonNullable<OpenFinanceWindows["walletAccount"]>;
}

function getTitle(account: WalletAccountDialogProps["account"]): string {
  if (account === "new") return "Crear cuenta financiera";
  // Its form has no name that would say whose balance it is.
  return account.id === cashWallet.id ? "Configurar efectivo" : "Configurar cuenta";
}

/** Sets an account's name, the look of its card and what was in it at first. Cash has the last of them alone. */
export function WalletAccountDialog({ panel, account }: WalletAccountDialogProps) {
  const { countryCode, canRegisterWalletIncome } = panel.shell.settings;
  const [form, setForm] = useState(() => (account === "new" ? createWalletAccountForm() : editWalletAccount(account)));
  const change = (fields: Partial<WalletAccountForm>) => setForm((current) => ({ ...current, ...fields }));
  return (
    <SavingFormDialog
      tellsFaults
      title={getTitle(account)}
      backLayerId="finance:payment-wallet-config"
      backLayerLabel="Configurar cuenta"
      backLayerPriority={950}
      submitLabel="Guardar cuenta"
      save={() => saveWalletAccount(panel, form)}
      onClose={() => panel.show({ walletAccount: null })}
    >
      {form.id !== cashWallet.id && (
        <>
          <BankChoices banks={getBankPresets(countryCode)} onChoose={(bank) => change(chooseBank(bank))} />
          <QuorviTextField
            label="Nombre"
            required
            maxLength={80}
            autoComplete="off"
            value={form.name}
            onChange={({ target }) => change(nameWalletAccount(target.value, countryCode))}
          />
          <div className="flex flex-wrap gap-x-4 gap-y-3 whitespace-nowrap">
            <div className="flex flex-col gap-1.5">
              <span className="font-medium text-small">Color de la tarjeta</span>
              <ColorPicker label="Color de la tarjeta" value={form.color} onChange={(color) => change({ color })} />
            </div>
            <ImageField panel={panel} form={form} onChange={change} />
          </div>
        </>
      )}
      {canRegisterWalletIncome && (
        <QuorviNumberField
          isMoney
          autoFocus={account !== "new" && account.beginsAtOpening}
          label="Saldo inicial"
          hint="Lo que había antes de usar Quorvi, o al empezar el año."
          placeholder="0"
          value={form.openingBalance}
          onChange={({ target }) => change({ openingBalance: target.value })}
        />
      )}
    </SavingFormDialog>
  );
}

interface ImageFieldProps {
  panel: FinancePanel;
  form: WalletAccountForm;
  onChange: (fields: Partial<WalletAccountForm>) => void;
}

function ImageField({ panel, form, onChange }: ImageFieldProps) {
  const { chooseFile, input } = useFileChooser({
    label: "Imagen",
    accept: "image/png,image/jpeg,image/webp",
    onChoose: async (file) => onChange((await loadWalletImage(panel, file)) ?? {}),
  });
  const hasLook = form.imageDataUrl || form.imageUrl || form.iconLabel;
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <span className="font-medium text-small">Imagen</span>
      <div className="flex items-center gap-2">
        {hasLook ? (
          <WalletBadge {...form} />
        ) : (
          <span className="grid size-9 shrink-0 place-items-center rounded-control border border-line border-dashed text-muted">
            <Landmark size={18} aria-hidden />
          </span>
        )}
        <QuorviSecondaryButton icon={ImageUp} onClick={chooseFile}>
          Subir imagen
        </QuorviSecondaryButton>
        {input}
      </div>
    </div>
  );
}
