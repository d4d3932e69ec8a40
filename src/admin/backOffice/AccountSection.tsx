/*
 * Lays out one titled block of an account page and tints single figures inside it. Both components
 * are stateless and only arrange what they are given, so the caller decides on buttons, content
 * and colour.
 */
import type { ReactNode } from "react";

interface AccountSectionProps {
  title: string;
  text?: string;
  /**
   * Stands beside the title, and wraps onto its own line when the row gets too narrow for both.
   */
  actions?: ReactNode;
  children: ReactNode;
}

/** Shows one topic of an account. */
export function AccountSection({ title, text, actions, children }: AccountSectionProps) {
  return (
    <section aria-label={title} className="flex flex-col gap-3 rounded-card border border-line p-4">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <div className="min-w-0 flex-1 basis-56">
          <h3 className="font-semibold">{title}</h3>
          {text && <p className="max-w-prose text-muted text-small">{text}</p>}
        </div>
        {actions}
      </div>
      {children}
    </section>
  );
}

/** Shows a figure, in a colour if it needs attention. */
export const Marked = ({ tone, children }: { tone: "text-warn" | "text-bad" | false; children: ReactNode }) => (
  <span className={tone || undefined}>{children}</span>
);
