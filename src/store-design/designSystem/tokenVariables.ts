import { normalizePremiumDesignSystem } from "./designSystem";

type Variables = Record<`--premium-${string}`, string>;

/** Returns the store's shared values as variables for the page's styles. Those for typography have no unit. */
export function buildPremiumDesignTokenVariables(design: unknown): Variables {
  const { color, spacing, radius, shadow, typography } = normalizePremiumDesignSystem(design).tokens;
  const variables: Variables = {};
  const write = (group: string, tokens: Record<string, string | number>, unit = "") => {
    for (const [name, value] of Object.entries(tokens)) variables[`--premium-${group}-${name}`] = `${value}${unit}`;
  };
  write("color", color);
  write("spacing", spacing, "px");
  write("radius", radius, "px");
  write("shadow", shadow);
  for (const [style, properties] of Object.entries(typography)) write(`typography-${style}`, properties);
  return variables;
}
