import type { ReactNode } from "react";

interface AmountLineProps {
  label: ReactNode;
  className?: string;
  children: ReactNode;
}

/** An amount at the end of the line that says what it is for. */
export function AmountLine({ label, className = "text-muted", children }: AmountLineProps) {
  return (
    <p className={`flex justify-between gap-3 tabular-nums ${className}`}>
      <span className="min-w-0">{label}</span>
      <span className="whitespace-nowrap">{children}</span>
    </p>
  );
}
