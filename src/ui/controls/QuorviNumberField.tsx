/*
 * Puts a label on the number input in two ways: above it, with a hint and an error, or floating
 * inside it. All else passes through to QuorviNumberInput.
 */
import type { ComponentProps, ReactNode } from "react";
import { FieldFrame } from "./FieldFrame";
import { FLOATING_STYLE, type FloatingFieldProps, FloatingFrame } from "./QuorviFloatingField";
import { QuorviNumberInput } from "./QuorviNumberInput";

interface NumberFieldProps extends Omit<ComponentProps<typeof QuorviNumberInput>, "className"> {
  label: string;
  hint?: ReactNode;
  /** Shown at once, whether or not the form was sent. */
  error?: string | false;
}

/** A number with its name above it. */
export function QuorviNumberField({ label, hint, error, ...input }: NumberFieldProps) {
  return (
    <FieldFrame label={label} hint={hint} error={error}>
      <QuorviNumberInput {...input} />
    </FieldFrame>
  );
}

/**
 * `className` goes to the frame here, as the input needs FLOATING_STYLE: its `peer` class hides
 * the small label while the placeholder shows.
 */
export function QuorviFloatingNumberField({
  label,
  placeholder = label,
  className,
  ...input
}: FloatingFieldProps & ComponentProps<typeof QuorviNumberInput>) {
  return (
    <FloatingFrame label={label} className={className}>
      <QuorviNumberInput {...input} aria-label={label} placeholder={placeholder} className={FLOATING_STYLE} />
    </FloatingFrame>
  );
}
