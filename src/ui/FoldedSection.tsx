import type { ReactNode } from "react";

interface FoldedSectionProps {
  title: string;
  /** A text about the content. */
  text?: string;
  /** The content's state, for people who don't open it. */
  status?: ReactNode;
  /** Attributes by which other parts find the section. */
  marks?: Readonly<Record<`data-${string}`, string>>;
  children: ReactNode;
}

/** Closed until somebody wants it: what the page is for comes first on a small screen. */
export function FoldedSection({ title, text, status, marks, children }: FoldedSectionProps) {
  return (
    <details {...marks} className="rounded-card border border-line px-4">
      <summary className="flex min-h-11 cursor-pointer flex-wrap items-center justify-between gap-x-3 py-2">
        <span>
          <span className="font-semibold">{title}</span>
          {text && <span className="block text-muted text-small">{text}</span>}
        </span>
        {status && <span className="text-muted text-small">{status}</span>}
      </summary>
      <div className="flex flex-col gap-4 pb-4">{children}</div>
    </details>
  );
}
