import type { ReactNode } from "react";

/** Adds a label to a control that has none of its own. */
export function Labelled({ text, children }: { text: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is what it is given
    <label className="flex min-w-0 flex-col gap-1.5">
      <span className="font-medium text-small">{text}</span>
      {children}
    </label>
  );
}
