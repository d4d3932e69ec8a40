import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import type { PaymentWalletLedger } from "../../wallets/walletLedgers";

interface SourceWalletFieldProps {
  wallets: readonly PaymentWalletLedger[];
  getLabel: (wallet: PaymentWalletLedger) => string;
  value: string;
  onChange: (walletId: string) => void;
}

/** Which account the money leaves. Nothing to choose from, nothing to ask. */
export function SourceWalletField({ wallets, getLabel, ...select }: SourceWalletFieldProps) {
  if (!wallets.length) return null;
  return (
    <LabelledField label="Cuenta de donde sale el dinero">
      <QuorviSelect
        {...select}
        ariaLabel="Cuenta de donde sale el dinero"
        modalTitle="Seleccionar cuenta de origen"
        options={wallets.map((wallet) => ({ value: wallet.id, label: getLabel(wallet) }))}
      />
    </LabelledField>
  );
}
