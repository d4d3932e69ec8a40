/*
 * Draws a labelled slider with its current number beside it, and passes each new value to the
 * parent, which has to hand it back for the number to change.
 */
import { TouchSafeRangeInput } from "../../../ui/controls/TouchSafeRangeInput";

interface PremiumRangeFieldProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  suffix?: string;
  onChange?: (value: number) => void;
}

/**
 * The suffix is only for display next to the number; onChange receives the bare number. The
 * visible label is a plain span, so the slider gets the same text as its aria-label.
 */
export function PremiumRangeField({ label, value, min, max, step = 1, suffix = "", onChange }: PremiumRangeFieldProps) {
  return (
    <div className="min-w-0">
      <div className="flex items-center justify-between gap-2 text-small">
        <span>{label}</span>
        <span className="rounded-full bg-surface-2 px-2 text-caption tabular-nums">
          {value}
          {suffix}
        </span>
      </div>
      <TouchSafeRangeInput
        aria-label={label}
        value={value}
        min={min}
        max={max}
        step={step}
        onChangeValue={(next) => onChange?.(next)}
        className="h-9 w-full pointer-coarse:h-11"
      />
    </div>
  );
}
