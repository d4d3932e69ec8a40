import { Check, Plus } from "lucide-react";
import { useState } from "react";
import { WalletBadge } from "../../finance/wallets/WalletBadge";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { NewAccountDialog } from "./NewAccountDialog";
import { listTransferAccounts } from "./paymentRouting";
import {
  changeTransferAccountMode,
  readDefaultTransferAccount,
  readTransferAccountMode,
  rememberTransferAccount,
  type TransferAccountMode,
} from "./transferAccountMemory";
import { useTransferAccount } from "./useTransferAccount";

const MODES: { value: TransferAccountMode; label: string }[] = [
  { value: "last", label: "Última usada" },
  { value: "default", label: "Predeterminada" },
];

interface TransferAccountDialogProps {
  onClose: () => void;
  /** The account receives a part of the payment only. */
  isForShare?: boolean;
}

/** Chooses the account for the transfer, and the one with which the next sale starts. */
export function TransferAccountDialog({ onClose, isForShare = false }: TransferAccountDialogProps) {
  const { sale } = usePosStores();
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const data = usePosShell((shell) => shell.data);
  const inUse = useTransferAccount();
  const [mode, setMode] = useState(() => readTransferAccountMode(storeId));
  const [isCreating, setIsCreating] = useState(false);
  if (isCreating) return <NewAccountDialog onClose={() => setIsCreating(false)} />;

  const defaultId = readDefaultTransferAccount(storeId);
  const accounts = listTransferAccounts(data, storeId);
  const changeMode = (next: TransferAccountMode) => {
    changeTransferAccountMode(storeId, next, inUse.id);
    setMode(next);
  };
  const select = (financeWalletId: string) => {
    sale.setState({ financeWalletId });
    rememberTransferAccount(storeId, financeWalletId);
    onClose();
  };
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={isForShare ? "Cuenta para la transferencia" : "Cuenta de transferencia"}
      maxWidth="sm:max-w-md"
      backLayerId="pos:transfer-wallet"
      backLayerLabel="Cuenta transferencia"
      backLayerPriority={950}
    >
      <div className="flex flex-col gap-4">
        {isForShare && <p className="text-muted">Elige la cuenta que recibirá la parte pagada por transferencia.</p>}
        <QuorviSegmentedControl label="Comportamiento" value={mode} onChange={changeMode} options={MODES} />
        <ul className="flex flex-col gap-1">
          {accounts.map((account) => {
            const isInUse = account.id === inUse.id;
            return (
              <li key={account.id}>
                <button
                  type="button"
                  aria-pressed={isInUse}
                  onClick={() => select(account.id)}
                  className={`flex min-h-14 w-full items-center gap-3 rounded-control px-3 text-left ${isInUse ? "bg-chosen text-on-chosen" : "hover:bg-surface-2"}`}
                >
                  <WalletBadge {...account} />
                  <span className="min-w-0 flex-1">
                    <span className="block font-medium">{account.name}</span>
                    <span className={`block text-small ${isInUse ? "opacity-75" : "text-muted"}`}>
                      {account.id === defaultId ? "Predeterminada" : "Cuenta de transferencia"}
                    </span>
                  </span>
                  {isInUse && <Check size={18} aria-hidden className="shrink-0" />}
                </button>
              </li>
            );
          })}
        </ul>
        <QuorviSecondaryButton icon={Plus} onClick={() => setIsCreating(true)}>
          Crear cuenta
        </QuorviSecondaryButton>
      </div>
    </QuorviModal>
  );
}
