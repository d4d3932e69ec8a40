/*
 * Shows the given banks as a grid of buttons, each with its badge and name, and hands the whole
 * preset to onChoose when one is pressed.
 */
import type { BankPreset } from "./bankPresets";
import { WalletBadge } from "./WalletBadge";

interface BankChoicesProps {
  /**
   * Names must differ within the list, because they are the buttons' keys.
   */
  banks: readonly BankPreset[];
  onChoose: (bank: BankPreset) => void;
}

/** Most accounts are at one of these banks. */
export function BankChoices({ banks, onChoose }: BankChoicesProps) {
  return (
    <div className="grid grid-cols-2 gap-2">
      {banks.map((bank) => (
        <button
          key={bank.name}
          type="button"
          onClick={() => onChoose(bank)}
          className="flex min-h-11 min-w-0 items-center gap-2 rounded-control border border-line p-1 text-left hover:border-ink"
        >
          <WalletBadge color={bank.color} iconLabel={bank.iconLabel} />
          <span className="min-w-0 text-small">{bank.name}</span>
        </button>
      ))}
    </div>
  );
}
