/*
 * Draws a horizontal line and an empty gap from the owner's settings, with defaults for missing
 * values.
 */
import type { SectionProps } from "../storefrontProps";

export function DividerLine({ settings }: SectionProps<"divider">) {
  // Thickness applies to the top border alone: 3 gives "3px 0 0".
  const { width = 80, thickness = 1, style = "solid", color = "#d1d5db" } = settings ?? {};
  return (
    <hr
      data-premium-builder-public-element="divider"
      className="mx-auto my-6"
      style={{ width: `${width}%`, borderWidth: `${thickness}px 0 0`, borderStyle: style, borderColor: color }}
    />
  );
}

export const EmptySpace = ({ settings }: SectionProps<"spacer">) => (
  <div aria-hidden data-premium-builder-public-element="spacer" style={{ height: settings?.height ?? 64 }} />
);
