import type { PremiumPalette } from "../../../store-design/builderTheme";

const COLORS = ["primary", "accent", "background"] as const;

/** The colours by which a look is known, each named in the markup. */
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
