/*
 * Frames a recovery section: the title and an optional action share a row that wraps, the
 * explanation and content follow, and the title also names the region for assistive technology.
 */
import type { ReactNode } from "react";

interface RecoveryPanelProps {
  title: string;
  text: string;
  action?: ReactNode;
  children: ReactNode;
}

export function RecoveryPanel({ title, text, action, children }: RecoveryPanelProps) {
  return (
    <section aria-label={title} className="flex min-w-0 flex-col gap-3 rounded-card border border-line p-4">
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-2">
        <h3 className="font-semibold">{title}</h3>
        {action}
      </div>
      <p className="text-muted text-small">{text}</p>
      {children}
    </section>
  );
}
