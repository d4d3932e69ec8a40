import type { PremiumPalette } from "../../../store-design/builderTheme";

const COLORS = ["primary", "accent", "background"] as const;

/** Shows the main colours of a look, each named in a data attribute. */
export function PaletteSwatches({ palette }: { palette: PremiumPalette }) {
  return (
    <span aria-hidden className="flex shrink-0 gap-1">
      {COLORS.map((color) => (
        <span
          key={color}
          title={color}
          className="size-5 rounded-full border border-line"
          style={{ backgroundColor: palette[color] }}
        />
      ))}
    </span>
  );
}
