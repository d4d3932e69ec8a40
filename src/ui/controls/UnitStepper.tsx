import { QuorviNumberInput } from "./QuorviNumberInput";
import { Stepper } from "./Stepper";

interface UnitStepperProps {
  /** The name of what is counted, for screen readers. */
  name: string;
  /** The amount as it is typed. */
  value: string;
  min?: number;
  /** Allows amounts that aren't whole. */
  allowDecimal?: boolean;
  isCount?: boolean;
  placeholder?: string;
  /** Names of the buttons and the field, if they don't count units of `name`. */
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
  return (
    <Stepper
      name={name}
      labels={labels}
      onLess={units > min ? () => write(units - 1) : undefined}
      onMore={() => write(units + 1)}
    >
      <QuorviNumberInput
        {...field}
        aria-label={labels?.amount ?? `Unidades de ${name}`}
        allowDecimal={allowDecimal || value.includes(".")}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onFocus={({ target }) => target.select()}
        className="h-11 w-full min-w-10 rounded-control bg-transparent text-center font-semibold text-input tabular-nums"
      />
    </Stepper>
  );
}
