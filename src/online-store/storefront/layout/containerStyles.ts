import type { PremiumBreakpoint, ResolvedStyle } from "../../../store-design/designSystem/recipes";
import {
  normalizePremiumContainerSettings,
  type PremiumContainerMode,
  type PremiumContainerSettings,
} from "../../../store-design/layoutNodes";
import { getPremiumContainerSettings, type PremiumContainerNode } from "../../../store-design/layoutTree";

/**
 * Writes as many columns as the owner wants, or fewer where they would be narrower than the minimum. On a phone, one
 * column can take the whole width.
 */
const writeColumns = (columns: string, minWidth: string, gap: string) =>
  `repeat(auto-fill, minmax(max(min(100%, ${minWidth}), calc((100% - (${columns} - 1) * ${gap}) / ${columns})), 1fr))`;

const toFlexPlace = (place: string) => (place === "start" || place === "end" ? `flex-${place}` : place);

/** Returns a container's settings as values for the page's styles. */
function writeSettings(settings: PremiumContainerSettings): Record<string, string> {
  const places = { align: toFlexPlace(settings.align), gap: `${settings.gap}px` };
  if ("direction" in settings) {
    // A column never wraps, since it is as high as its contents. With wrapping, browsers would measure its parts at
    // another width than they get, and a list of products would overlap what follows it.
    const wrap = settings.direction === "column" ? "nowrap" : settings.wrap;
    return { ...places, direction: settings.direction, wrap, justify: toFlexPlace(settings.justify) };
  }
  const { columns, minColumnWidth, rowGap } = settings;
  return { ...places, columns: `${columns}`, "min-column-width": `${minColumnWidth}px`, "row-gap": `${rowGap}px` };
}

/** The names of these settings for each mode of a container. */
export const containerSettingNames = {
  flex: Object.keys(writeSettings(normalizePremiumContainerSettings({}, "flex"))),
  grid: Object.keys(writeSettings(normalizePremiumContainerSettings({}, "grid"))),
};

/**
 * Returns the style that arranges a container's contents. With "auto", the page's styles choose the settings for the
 * visitor's screen.
 */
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
