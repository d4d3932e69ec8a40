import { formatMoney } from "../../core/rules/money";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";

interface ShownWallet {
  id: string;
  name: string;
  /** Shown beside the name. Missing where people choose who may not see the store's money. */
  balance?: number;
}

interface WalletFieldProps {
  /** Whether the money leaves the account or comes into it. */
  money: keyof typeof TEXTS;
  wallets: readonly ShownWallet[];
  value: string;
  onChange: (walletId: string) => void;
}

const TEXTS = {
  leaves: { label: "Cuenta de donde sale el dinero", title: "Seleccionar cuenta de origen" },
  arrives: { label: "Cuenta a la que llega el dinero", title: "Seleccionar cuenta de destino" },
};

/** Chooses the account. Hidden when there is only one. */
export function WalletField({ money, wallets, ...select }: WalletFieldProps) {
  if (!wallets.length) return null;
  const { label, title } = TEXTS[money];
  return (
    <LabelledField label={label}>
      <QuorviSelect
        {...select}
        ariaLabel={label}
        modalTitle={title}
        options={wallets.map(({ id, name, balance }) => ({
          value: id,
          label: balance === undefined ? name : `${name} · ${formatMoney(balance)}`,
        }))}
      />
    </LabelledField>
  );
}
