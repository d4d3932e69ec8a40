import type { ComponentProps } from "react";
import { QuantityStepperInput } from "./QuantityStepperInput";
import { Stepper } from "./Stepper";

interface QuantityStepperProps extends Omit<ComponentProps<"div">, "onChange"> {
  /** What is counted, for those who can't see where it stands. */
  name: string;
  quantity: number;
  /** Below it there is no less. */
  min?: number;
  /** Above it there is no more. */
  max?: number;
  /** What there is, shown while somebody types; null for no limit. */
  available?: number | null;
  onChange: (quantity: number) => void;
}

/** How many of a line: counted with a finger, or typed in between. */
export function QuantityStepper(props: QuantityStepperProps) {
  const { name, quantity, min = 0, max = Number.POSITIVE_INFINITY, available, onChange, ...row } = props;
  return (
    <Stepper
      {...row}
      name={name}
      onLess={quantity > min ? () => onChange(Math.max(min, quantity - 1)) : undefined}
      onMore={quantity < max ? () => onChange(quantity + 1) : undefined}
    >
      <QuantityStepperInput
        value={quantity}
        ariaLabel={`Cantidad de ${name}`}
        available={available}
        onCommit={onChange}
        className="h-10 rounded-control font-semibold"
      />
    </Stepper>
  );
}
