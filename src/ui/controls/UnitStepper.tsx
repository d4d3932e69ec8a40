import { Minus, Plus } from "lucide-react";
import { QuorviNumberInput } from "./QuorviNumberInput";

interface UnitStepperProps {
  /** What is counted, for those who can't see where it stands. */
  name: string;
  /** As it is typed. */
  value: string;
  min?: number;
  /** For what isn't counted in whole units. */
  allowDecimal?: boolean;
  placeholder?: string;
  /** What its buttons and its field are called where they don't count units of `name`. */
  labels?: Record<"less" | "amount" | "more", string>;
  autoFocus?: boolean;
  onChange: (value: string) => void;
  /** The field is left. */
  onBlur?: () => void;
}

/** Units that are typed, or counted with a finger. */
export function UnitStepper({ name, value, min = 0, allowDecimal = false, onChange, ...props }: UnitStepperProps) {
  const { labels, ...field } = props;
  const units = Math.max(min, Number(value) || 0);
  // Differences of decimals carry traces of binary fractions.
  const write = (amount: number) => onChange(String(Number(Math.max(min, amount).toFixed(6))));
  const button =
    "grid size-11 shrink-0 place-items-center enabled:hover:bg-surface-2 disabled:cursor-not-allowed disabled:text-muted disabled:opacity-50";
  return (
    <fieldset
      aria-label={`Cantidad de ${name}`}
      className="flex min-w-0 items-center rounded-control border border-line bg-surface"
    >
      <button
        type="button"
        aria-label={labels?.less ?? `Quitar una unidad de ${name}`}
        disabled={units <= min}
        onClick={() => write(units - 1)}
        className={button}
      >
        <Minus size={18} aria-hidden />
      </button>
      <QuorviNumberInput
        {...field}
        aria-label={labels?.amount ?? `Unidades de ${name}`}
        allowDecimal={allowDecimal || value.includes(".")}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onFocus={({ target }) => target.select()}
        className="h-11 w-full min-w-10 rounded-control bg-transparent text-center font-semibold text-input tabular-nums"
      />
      <button
        type="button"
        aria-label={labels?.more ?? `Agregar una unidad de ${name}`}
        onClick={() => write(units + 1)}
        className={button}
      >
        <Plus size={18} aria-hidden />
      </button>
    </fieldset>
  );
}
