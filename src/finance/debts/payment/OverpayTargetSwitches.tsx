import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { overpayTargets } from "../records/debtOptions";
import type { DebtPayment } from "../records/debtRecord";

type OverpayTarget = DebtPayment["overpayTarget"];

interface OverpayTargetSwitchesProps {
  value: OverpayTarget;
  /** What the excess can be used for; all uses when missing. */
  targets?: readonly Exclude<OverpayTarget, "">[];
  onChange: (target: OverpayTarget) => void;
}

/** Chooses what the excess is used for. The switch that isn't chosen is hidden until the choice is taken back. */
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
