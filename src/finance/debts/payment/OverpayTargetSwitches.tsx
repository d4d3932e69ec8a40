import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { overpayTargets } from "../records/debtOptions";
import type { DebtPayment } from "../records/debtRecord";

type OverpayTarget = DebtPayment["overpayTarget"];

interface OverpayTargetSwitchesProps {
  value: OverpayTarget;
  /** What can be done with the excess. */
  targets?: readonly Exclude<OverpayTarget, "">[];
  onChange: (target: OverpayTarget) => void;
}

/** Where more than the installment goes. With one chosen the other is out of sight, until it is taken back. */
export function OverpayTargetSwitches({
  value,
  targets = ["capital", "next_installment"],
  onChange,
}: OverpayTargetSwitchesProps) {
  return targets
    .filter((target) => !value || target === value)
    .map((target) => (
      <QuorviSwitch
        key={target}
        label={overpayTargets[target]}
        checked={target === value}
        onChange={({ target: input }) => onChange(input.checked ? target : "")}
      />
    ));
}
