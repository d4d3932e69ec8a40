import type { PremiumDesignSystem } from "../../../store-design/designSystem/designSystem";
import { containerSettingNames } from "./containerStyles";
import { premiumLayoutStyleProperties, toCssName } from "./nodeStyles";

type Breakpoints = Pick<PremiumDesignSystem["breakpoints"], "desktop" | "tablet">;

/**
 * Writes styles that adapt the nodes to the width of the page without a script. Each node has the look for computers, and
 * those for the other screens as variables. These styles choose between them:
 *
 *   phone       below the tablet's width     the phone's value, else the tablet's, else the computer's
 *   tablet      below the computer's width   the tablet's value, else the computer's
 */
export function buildPremiumLayoutResponsiveCss(scope: string, breakpoints: Breakpoints): string {
  const root = `[data-premium-layout-scope="${scope}"]`;
  const tabletEnd = breakpoints.desktop - 1;
  const phoneEnd = breakpoints.tablet - 1;
  const hide = (screen: string) => `${root} [data-premium-layout-auto-hidden-${screen}="true"]{display:none!important}`;
  return [
    `@media (max-width:${tabletEnd}px){${writeRules(root, ["tablet"])}}`,
    `@media (max-width:${phoneEnd}px){${writeRules(root, ["mobile", "tablet"])}}`,
    // The limit isn't a whole number, since a zoomed page can be 767.5 pixels wide.
    `@media (min-width:${phoneEnd + 0.02}px) and (max-width:${tabletEnd}px){${hide("tablet")}}`,
    `@media (max-width:${phoneEnd}px){${hide("mobile")}}`,
  ].join("\n");
}

/** `screens` begins with the preferred screen, followed by those to fall back on. */
function writeRules(root: string, screens: string[]): string {
  const firstOf = (names: string[]) => names.reduceRight((rest, name) => `var(${name}${rest && `, ${rest}`})`, "");
  // `!important` overrides the nodes' own styles. `:where` keeps the rules weaker than those for visitors who ask for
  // less motion.
  const looks = premiumLayoutStyleProperties.map(toCssName).map((name) => {
    const value = firstOf([...screens, "desktop"].map((screen) => `--premium-node-${screen}-${name}`));
    return `:where(${root} [data-premium-layout-auto-names~="${name}"]){${name}:${value}!important}`;
  });
  const layouts = Object.entries(containerSettingNames).map(([mode, names]) => {
    const settings = names.map((name) => {
      const value = firstOf([...screens, "base"].map((level) => `--premium-layout-${level}-${name}`));
      return `--premium-layout-active-${name}:${value}`;
    });
    return `${root} [data-premium-layout-container-mode="${mode}"]{${settings.join(";")}}`;
  });
  return [...looks, ...layouts].join("");
}
