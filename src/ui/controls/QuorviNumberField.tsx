import type { ComponentProps } from "react";
import { FieldFrame } from "./FieldFrame";
import { QuorviNumberInput } from "./QuorviNumberInput";

interface NumberFieldProps extends Omit<ComponentProps<typeof QuorviNumberInput>, "className"> {
  label: string;
  hint?: string;
}

/** A number with its name above it. */
export function QuorviNumberField({ label, hint, ...input }: NumberFieldProps) {
  return (
    <FieldFrame label={label} hint={hint}>
      <QuorviNumberInput {...input} />
    </FieldFrame>
  );
}
