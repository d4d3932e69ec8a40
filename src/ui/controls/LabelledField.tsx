import type { ReactNode } from "react";

interface LabelledFieldProps {
  label: string;
  hint?: string;
  className?: string;
  children: ReactNode;
}

/** For controls that have a name of their own, such as those that open a sheet. */
export function LabelledField({ label, hint, className = "", children }: LabelledFieldProps) {
  return (
    <div className={`flex min-w-0 flex-col gap-1.5 ${className}`}>
      <span className="font-medium text-small">{label}</span>
      {children}
      {hint && <span className="text-muted text-small">{hint}</span>}
    </div>
  );
}
