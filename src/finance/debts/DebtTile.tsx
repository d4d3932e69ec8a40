import type { ReactNode } from "react";
import { ResponsiveNumber } from "../../ui/feedback/ResponsiveNumber";

interface DebtTileProps {
  name: string;
  /** Of the value: how large it is, and in which colour. */
  className?: string;
  children: ReactNode;
}

/** A value under its name, in a `dl`. A long amount grows smaller rather than lose a digit. */
export function DebtTile({ name, className = "", children }: DebtTileProps) {
  return (
    <div className="min-w-0 rounded-control bg-surface-2 px-3 py-2">
      <dt className="text-caption text-muted">{name}</dt>
      <dd>
        <ResponsiveNumber align="left" className={`font-semibold tabular-nums ${className}`}>
          {children}
        </ResponsiveNumber>
      </dd>
    </div>
  );
}
