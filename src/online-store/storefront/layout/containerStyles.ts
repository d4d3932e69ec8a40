import type { PremiumBreakpoint, ResolvedStyle } from "../../../store-design/designSystem/recipes";
import {
  normalizePremiumContainerSettings,
  type PremiumContainerMode,
  type PremiumContainerSettings,
} from "../../../store-design/layoutNodes";
import { getPremiumContainerSettings, type PremiumContainerNode } from "../../../store-design/layoutTree";

/**
 * As many columns as were wished, and fewer where they would become narrower than they may: on a phone the last one is as
 * wide as the phone.
 */
const writeColumns = (columns: string, minWidth: string, gap: string) =>
  `repeat(auto-fill, minmax(max(min(100%, ${minWidth}), calc((100% - (${columns} - 1) * ${gap}) / ${columns})), 1fr))`;

const toFlexPlace = (place: string) => (place === "start" || place === "end" ? `flex-${place}` : place);

/** A container's settings as the page's styles read them. */
function writeSettings(settings: PremiumContainerSettings): Record<string, string> {
  const places = { align: toFlexPlace(settings.align), gap: `${settings.gap}px` };
  if ("direction" in settings) {
    // A column never wraps, being as high as what stands in it. Told to, browsers measure its parts at another width than they
    // get, and what follows a list of products would stand upon it.
    const wrap = settings.direction === "column" ? "nowrap" : settings.wrap;
    return { ...places, direction: settings.direction, wrap, justify: toFlexPlace(settings.justify) };
  }
  const { columns, minColumnWidth, rowGap } = settings;
  return { ...places, columns: `${columns}`, "min-column-width": `${minColumnWidth}px`, "row-gap": `${rowGap}px` };
}

/** The names of those settings, by what a container is. */
export const containerSettingNames = {
  flex: Object.keys(writeSettings(normalizePremiumContainerSettings({}, "flex"))),
  grid: Object.keys(writeSettings(normalizePremiumContainerSettings({}, "grid"))),
};

/** How a container lays out what stands in it. With "auto" the page's styles choose between the screens' settings. */
export function buildPremiumContainerLayoutStyle(
  node: PremiumContainerNode,
  breakpoint: PremiumBreakpoint | "auto",
): ResolvedStyle {
  if (breakpoint !== "auto") {
    const values = writeSettings(getPremiumContainerSettings(node, breakpoint));
    return writeLayout(node.mode, (name) => values[name] ?? "");
  }
  const levels = { base: "desktop", tablet: "tablet", mobile: "mobile" } as const;
  const variables = Object.entries(levels).flatMap(([level, screen]) =>
    Object.entries(writeSettings(getPremiumContainerSettings(node, screen))).map(([name, value]) => [
      `--premium-layout-${level}-${name}`,
      value,
    ]),
  );
  const layout = writeLayout(
    node.mode,
    (name) => `var(--premium-layout-active-${name}, var(--premium-layout-base-${name}))`,
  );
  return { ...layout, ...Object.fromEntries(variables) };
}

function writeLayout(mode: PremiumContainerMode, read: (name: string) => string): ResolvedStyle {
  if (mode === "grid") {
    return {
      display: "grid",
      gridTemplateColumns: writeColumns(read("columns"), read("min-column-width"), read("gap")),
      gap: `${read("row-gap")} ${read("gap")}`,
      alignItems: read("align"),
    };
  }
  return {
    display: "flex",
    flexDirection: read("direction"),
    flexWrap: read("wrap"),
    justifyContent: read("justify"),
    alignItems: read("align"),
    gap: read("gap"),
  };
}
