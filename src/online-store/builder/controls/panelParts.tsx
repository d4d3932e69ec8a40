import type { ComponentProps, ReactNode } from "react";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";

interface PanelHeadProps {
  /** What the panel is for, in a word or two. */
  eyebrow: string;
  title: ReactNode;
  text?: ReactNode;
}

/** The heading of every tool in the right column. */
export function PanelHead({ eyebrow, title, text }: PanelHeadProps) {
  return (
    <header>
      <p className="font-medium text-caption text-muted uppercase tracking-wide">{eyebrow}</p>
      <h2 className="break-words font-semibold text-body">{title}</h2>
      {text && <p className="mt-1 text-muted text-small">{text}</p>}
    </header>
  );
}

interface PanelCardProps extends Omit<ComponentProps<"section">, "title"> {
  title?: ReactNode;
  text?: ReactNode;
  /** Stands to the right of the title: a badge or a button. */
  aside?: ReactNode;
}

/** A box for what belongs together within a tool. */
export function PanelCard({ title, text, aside, children, className = "", ...attributes }: PanelCardProps) {
  return (
    <section {...attributes} className={`flex min-w-0 flex-col gap-3 rounded-card border border-line p-3 ${className}`}>
      {(title || aside) && (
        <div className="flex items-start justify-between gap-2">
          <div className="min-w-0">
            <h3 className="font-semibold text-small">{title}</h3>
            {text && <p className="text-caption text-muted">{text}</p>}
          </div>
          {aside && <div className="shrink-0">{aside}</div>}
        </div>
      )}
      {children}
    </section>
  );
}

/** Shows a number and what it counts. */
export function PanelFigure({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className="min-w-0 rounded-control bg-surface-2 px-2.5 py-2">
      <p className="font-semibold text-body tabular-nums">{value}</p>
      <p className="break-words text-caption text-muted">{label}</p>
    </div>
  );
}

interface ReadinessBadgeProps extends ComponentProps<"span"> {
  isReady: boolean;
  labels: readonly [ready: string, open: string];
}

/** Shows whether something is still to be done before buyers see the store. */
export function ReadinessBadge({ isReady, labels, ...attributes }: ReadinessBadgeProps) {
  return <QuorviStatusBadge {...attributes} tone={isReady ? "success" : "warning"} label={labels[isReady ? 0 : 1]} />;
}
