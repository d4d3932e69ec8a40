import type { ComponentProps, ReactNode } from "react";
import { FieldFrame, FieldInput } from "./FieldFrame";
import { FIELD_STYLE } from "./fieldStyle";

export interface FloatingFieldProps {
  label: string;
  /** The text of the empty field, if it says more than the label. */
  placeholder?: string;
  className?: string;
}

/**
 * A field for places where a label above it would take too much room. The label stands in the empty field, and small
 * above what is typed.
 */
export function QuorviFloatingField({
  label,
  placeholder = label,
  className,
  ...input
}: FloatingFieldProps & ComponentProps<"input">) {
  return (
    <FloatingFrame label={label} className={className}>
      <FieldInput {...input} aria-label={label} placeholder={placeholder} className={FLOATING_STYLE} />
    </FloatingFrame>
  );
}

/** The style of the control in a floating frame. */
export const FLOATING_STYLE = `peer ${FIELD_STYLE} min-h-13 not-placeholder-shown:pt-4`;

export function FloatingFrame({ label, className, children }: FloatingFieldProps & { children: ReactNode }) {
  return (
    <FieldFrame className={className}>
      <span className="relative flex">
        {children}
        <span
          aria-hidden
          className="pointer-events-none absolute inset-x-3 top-1.5 truncate text-caption text-muted peer-placeholder-shown:hidden"
        >
          {label}
        </span>
      </span>
    </FieldFrame>
  );
}
