import type { ComponentProps } from "react";
import { QuorviNumberInput } from "./QuorviNumberInput";

interface NumberFieldProps extends Omit<ComponentProps<typeof QuorviNumberInput>, "className"> {
  label: string;
  hint?: string;
}

/** A number with its name above it. */
export function QuorviNumberField({ label, hint, ...input }: NumberFieldProps) {
  return (
    <label className="flex min-w-0 flex-col gap-1.5">
      <span className="font-medium text-small">{label}</span>
      <QuorviNumberInput {...input} />
      {hint && <span className="text-muted text-small">{hint}</span>}
    </label>
  );
}
