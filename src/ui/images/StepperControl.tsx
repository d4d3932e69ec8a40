import { ChevronDown, ChevronUp } from "lucide-react";

interface StepperControlProps {
  value: number;
  min: number;
  max: number;
  step?: number;
  onChange: (value: number) => void;
  /** The name of what is counted, in lower case, since it stands within the buttons' names. */
  label: string;
  formatValue?: (value: number) => string;
}

/** Changes a value by single steps, which a finger on a slider misses. */
export function StepperControl({
  value,
  min,
  max,
  step = 1,
  onChange,
  label,
  formatValue = String,
}: StepperControlProps) {
  const stepBy = (difference: number) => {
    const precision = step < 1 ? 100 : 1;
    const next = Math.round((value + difference) * precision) / precision;
    onChange(Math.min(max, Math.max(min, next)));
  };
  const style =
    "grid size-9 place-items-center text-muted hover:bg-surface-2 hover:text-ink active:bg-surface-2 pointer-coarse:size-11";
  return (
    <div className="flex items-center overflow-hidden rounded-control border border-line">
      <output aria-label={label} className="w-14 text-center text-small tabular-nums">
        {formatValue(value)}
      </output>
      <button type="button" aria-label={`Bajar ${label}`} onClick={() => stepBy(-step)} className={style}>
        <ChevronDown size={18} aria-hidden />
      </button>
      <button type="button" aria-label={`Subir ${label}`} onClick={() => stepBy(step)} className={style}>
        <ChevronUp size={18} aria-hidden />
      </button>
    </div>
  );
}
