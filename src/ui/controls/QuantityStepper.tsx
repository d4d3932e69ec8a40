import { Minus, Plus } from "lucide-react";
import type { ComponentProps } from "react";
import { QuantityStepperInput } from "./QuantityStepperInput";

interface QuantityStepperProps extends Omit<ComponentProps<"div">, "onChange"> {
  /** What is counted, for those who can't see where it stands. */
  name: string;
  quantity: number;
  /** Below it there is no less. */
  min?: number;
  /** What there is, shown while somebody types; null for no limit. */
  available?: number | null;
  onChange: (quantity: number) => void;
}

/** How many of a line: counted with a finger, or typed in between. */
export function QuantityStepper({ name, quantity, min = 0, available, onChange, ...row }: QuantityStepperProps) {
  const button =
    "grid size-10 place-items-center rounded-control enabled:hover:bg-surface-2 disabled:opacity-40 pointer-coarse:size-11";
  return (
    <div {...row} className="flex items-center rounded-control border border-line bg-surface">
      <button
        type="button"
        aria-label={`Quitar una unidad de ${name}`}
        disabled={quantity <= min}
        onClick={() => onChange(Math.max(min, quantity - 1))}
        className={button}
      >
        <Minus size={16} aria-hidden />
      </button>
      <QuantityStepperInput
        value={quantity}
        ariaLabel={`Cantidad de ${name}`}
        available={available}
        onCommit={onChange}
        className="h-10 rounded-control font-semibold"
      />
      <button
        type="button"
        aria-label={`Agregar una unidad de ${name}`}
        onClick={() => onChange(quantity + 1)}
        className={button}
      >
        <Plus size={16} aria-hidden />
      </button>
    </div>
  );
}
