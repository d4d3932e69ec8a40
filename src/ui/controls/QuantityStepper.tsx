import type { ComponentProps } from "react";
import { QuantityStepperInput } from "./QuantityStepperInput";
import { Stepper } from "./Stepper";

interface QuantityStepperProps extends Omit<ComponentProps<"div">, "onChange"> {
  /** The name of what is counted, for screen readers. */
  name: string;
  quantity: number;
  /** The smallest amount. */
  min?: number;
  /** The largest amount. */
  max?: number;
  /** The available amount, shown while somebody types; null for no limit. */
  available?: number | null;
  onChange: (quantity: number) => void;
}

/** The quantity of a line, changed by buttons or typed between them. */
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
