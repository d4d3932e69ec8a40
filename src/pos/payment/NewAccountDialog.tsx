import { useState } from "react";
import { BankChoices } from "../../finance/wallets/BankChoices";
import { colombianBankPresets } from "../../finance/wallets/bankPresets";
import { DEFAULT_WALLET_COLOR } from "../../finance/wallets/paymentWallets";
import { createWalletAccountId } from "../../finance/wallets/walletAccountRecord";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { useClickGuard } from "../../ui/controls/useClickGuard";
import { ColorPicker } from "../../ui/images/ColorPicker";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosStores } from "../state/PosSaleProvider";
import { createPosTransferAccount, type TransferAccountForm } from "./createTransferAccount";

const emptyForm: TransferAccountForm = {
  name: "",
  color: DEFAULT_WALLET_COLOR,
  iconLabel: "TR",
  openingBalance: "",
};

/** A bank or wallet account that the store already has, for Quorvi to know. */
export function NewAccountDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const [id] = useState(createWalletAccountId);
  const [form, setForm] = useState(emptyForm);
  const change = (fields: Partial<TransferAccountForm>) => setForm((current) => ({ ...current, ...fields }));
  const { pending, handleClick: create } = useClickGuard(async () => {
    if (await createPosTransferAccount(stores, id, form)) onClose();
  });
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Nueva cuenta"
      maxWidth="sm:max-w-md"
      backLayerId="pos:transfer-wallet-create"
      backLayerLabel="Crear cuenta"
      backLayerPriority={940}
    >
      <CheckedForm tellsFaults onSubmit={() => create(undefined)} className="flex flex-col gap-4">
        <BankChoices
          banks={colombianBankPresets}
          onChoose={({ name, color, iconLabel }) => change({ name, color, iconLabel })}
        />
        <QuorviTextField
          label="Nombre"
          required
          maxLength={80}
          autoComplete="off"
          value={form.name}
          onChange={({ target }) => change({ name: target.value })}
        />
        <div className="flex gap-4">
          <div className="flex flex-col gap-1.5">
            <span className="font-medium text-small">Color de la tarjeta</span>
            <ColorPicker label="Color de la tarjeta" value={form.color} onChange={(color) => change({ color })} />
          </div>
          <QuorviNumberField
            isMoney
            label="Saldo actual"
            hint="Solo lo que había antes de usar Quorvi."
            placeholder="0"
            value={form.openingBalance}
            onChange={({ target }) => change({ openingBalance: target.value })}
          />
        </div>
        <div data-quorvi-modal-actions="true">
          <QuorviPrimaryButton type="submit" loading={pending} className="w-full">
            Crear cuenta
          </QuorviPrimaryButton>
        </div>
      </CheckedForm>
    </QuorviModal>
  );
}
