import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";

interface WalletFieldProps<Wallet> {
  /** Whether the money leaves the account or comes into it. */
  money: keyof typeof TEXTS;
  wallets: readonly Wallet[];
  getLabel: (wallet: Wallet) => string;
  value: string;
  onChange: (walletId: string) => void;
}

const TEXTS = {
  leaves: { label: "Cuenta de donde sale el dinero", title: "Seleccionar cuenta de origen" },
  arrives: { label: "Cuenta a la que llega el dinero", title: "Seleccionar cuenta de destino" },
};

/** Chooses the account. Hidden when there is only one. */
export function WalletField<Wallet extends { id: string }>(props: WalletFieldProps<Wallet>) {
  const { money, wallets, getLabel, ...select } = props;
  if (!wallets.length) return null;
  const { label, title } = TEXTS[money];
  return (
    <LabelledField label={label}>
      <QuorviSelect
        {...select}
        ariaLabel={label}
        modalTitle={title}
        options={wallets.map((wallet) => ({ value: wallet.id, label: getLabel(wallet) }))}
      />
    </LabelledField>
  );
}
