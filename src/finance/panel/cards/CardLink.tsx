import type { ReactNode } from "react";

/** Leads from a figure to what it consists of. */
export function CardLink({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <button type="button" onClick={onClick} className="-my-2 min-h-11 self-center px-3 text-small underline">
      {children}
    </button>
  );
}
