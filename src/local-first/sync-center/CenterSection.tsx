import type { ReactNode } from "react";

interface CenterSectionProps {
  title: string;
  /** How it stands, for whoever doesn't open it. */
  status?: ReactNode;
  children: ReactNode;
}

/** Closed until somebody wants it: what waits for the cloud comes first on a small screen. */
export function CenterSection({ title, status, children }: CenterSectionProps) {
  return (
    <details className="rounded-card border border-line px-4">
      <summary className="flex min-h-11 cursor-pointer flex-wrap items-center justify-between gap-x-3 py-2">
        <span className="font-semibold">{title}</span>
        {status && <span className="text-muted text-small">{status}</span>}
      </summary>
      <div className="flex flex-col gap-4 pb-4">{children}</div>
    </details>
  );
}

export function Tiles({ tiles }: { tiles: readonly (readonly [label: string, value: ReactNode])[] }) {
  return (
    <dl className="grid grid-cols-2 gap-2 sm:grid-cols-3">
      {tiles.map(([label, value]) => (
        <div key={label} className="min-w-0 rounded-control bg-surface-2 px-3 py-2">
          <dt className="text-muted text-small">{label}</dt>
          <dd className="wrap-anywhere font-medium tabular-nums">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
