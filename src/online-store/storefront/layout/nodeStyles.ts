import { computePremiumContrastRatio, getPremiumReadableTextColor } from "../../../store-design/designSystem/contrast";
import type { PremiumDesignSystem } from "../../../store-design/designSystem/designSystem";
import {
  type PremiumBreakpoint,
  type PremiumRecipeName,
  type PremiumRecipeState,
  type RecipeChoice,
  type ResolvedStyle,
  resolvePremiumRecipeStyle,
} from "../../../store-design/designSystem/recipes";
import { USUAL_FONT_FAMILY } from "../../../store-design/designSystem/tokens";
import type { PerBreakpoint, PremiumLayoutNodeStyle } from "../../../store-design/layoutNodes";
import type { PremiumLayoutNode } from "../../../store-design/layoutTree";

export interface StyleOptions {
  state: PremiumRecipeState;
  /**
   * How the settings for one screen apply to the general ones: "sparse" overrides only values that differ from the
   * default, "complete" replaces all of them.
   */
  styleMode: "sparse" | "complete";
  reducedMotion: boolean;
}

function getPremiumNodeRecipe(node: PremiumLayoutNode): PremiumRecipeName | undefined {
  if (node.nodeType !== "element") return node.nodeType;
  if (node.kind === "productCollection") return "productCard";
  return node.kind === "button" || node.kind === "link" || node.kind === "image" ? node.kind : undefined;
}

/** Returns how a node looks on one kind of screen. The owner's settings override the general look of its kind. */
export function resolvePremiumNodeStyle(
  node: PremiumLayoutNode,
  design: PremiumDesignSystem,
  breakpoint: PremiumBreakpoint,
  { state, styleMode, reducedMotion }: StyleOptions,
  ground: Ground = {},
): ResolvedStyle {
  const look = getUsualLook(node, design, { breakpoint, state, reducedMotion });
  const settings = breakpoint === "desktop" ? [node.style] : [node.style, node.responsive[breakpoint].style];
  const own: ResolvedStyle = Object.assign({}, ...settings.map((style) => toPremiumNodeCss(style, styleMode)));
  const isLine = node.nodeType === "element" && node.kind === "divider";
  if (isLine || own.width === "100%") {
    const margin = settings.findLast((style) => styleMode === "complete" || hasSides(style.margin))?.margin;
    own.width = writeFullWidth(margin);
  }
  const style = { ...look, ...own };
  return "color" in own ? style : keepReadable(style, ground);
}

/** Subtracts the margins: they lie outside the box, which would otherwise be wider than a phone's screen. */
function writeFullWidth({ left, right } = { left: 0, right: 0 }): string {
  return left + right > 0 ? `calc(100% - ${left + right}px)` : "100%";
}

/**
 * The colour of a section reaches from edge to edge, while its contents are as wide as those of the store's other
 * sections.
 */
const SECTION_INSET = "calc(16px + max(0px, (100% - var(--premium-section-width, 72rem)) / 2))";

/** Returns the general look of this kind of node. */
function getUsualLook(node: PremiumLayoutNode, design: PremiumDesignSystem, choice: Omit<RecipeChoice, "recipe">) {
  const recipe = getPremiumNodeRecipe(node);
  if (!recipe) return {};
  // Each product reacts to the pointer by itself. If the whole list rose, too, it would only look restless.
  const state = recipe === "productCard" ? "base" : choice.state;
  const look: ResolvedStyle = resolvePremiumRecipeStyle(design, { ...choice, state, recipe });
  // Uses the font that the store has chosen for all its pages.
  if (look.fontFamily === USUAL_FONT_FAMILY) look.fontFamily = "inherit";
  if (recipe === "section") return joinPadding({ paddingInline: SECTION_INSET, ...look });
  if (recipe !== "button" && recipe !== "link") return joinPadding(look);
  // Keeps a button as large as its text, even among stretched neighbours.
  return joinPadding({ width: "fit-content", height: "fit-content", textAlign: "center", ...look });
}

/**
 * Writes the padding as one value, like that of a node itself. As separate sides, the values for computers would
 * override those for phones.
 */
function joinPadding({ paddingBlock, paddingInline, ...look }: ResolvedStyle): ResolvedStyle {
  if (paddingBlock === undefined && paddingInline === undefined) return look;
  const padding = [paddingBlock, paddingInline].map((side = 0) => toCssValue("padding", side)).join(" ");
  return { ...look, padding };
}

const LEAST_CONTRAST = 3;

/**
 * Corrects texts that can't be read on their background: somebody who chooses a yellow or dark store seldom thinks of
 * the texts on its buttons and cards.
 */
function keepReadable(style: ResolvedStyle, ground: Ground): ResolvedStyle {
  const { color, backgroundColor } = { ...ground, ...style };
  const contrast = computePremiumContrastRatio(color, backgroundColor) ?? LEAST_CONTRAST;
  return contrast < LEAST_CONTRAST ? { ...style, color: getPremiumReadableTextColor(backgroundColor) } : style;
}

/** The background behind a node, and the text colour there. */
type Ground = Partial<Pick<ResolvedStyle, "color" | "backgroundColor">>;
export type Grounds = PerBreakpoint<Ground>;

/** Returns the colours behind the nodes within this one. */
export function layGrounds(
  node: PremiumLayoutNode,
  design: PremiumDesignSystem,
  options: StyleOptions,
  below: Grounds = { desktop: {}, tablet: {}, mobile: {} },
): Grounds {
  const lay = (screen: PremiumBreakpoint) => {
    const look = resolvePremiumNodeStyle(node, design, screen, options, below[screen]);
    const { color, backgroundColor } = { ...below[screen], ...look };
    return { color, backgroundColor };
  };
  return { desktop: lay("desktop"), tablet: lay("tablet"), mobile: lay("mobile") };
}

const hasSides = (sides: PremiumLayoutNodeStyle["padding"]) => Object.values(sides).some((side) => side !== 0);
const writeSides = ({ top, right, bottom, left }: PremiumLayoutNodeStyle["padding"]) =>
  `${top}px ${right}px ${bottom}px ${left}px`;

function toPremiumNodeCss(style: PremiumLayoutNodeStyle, styleMode: StyleOptions["styleMode"]): ResolvedStyle {
  const css: ResolvedStyle = {};
  const write = (name: string, value: string | number, isSet: boolean) => {
    if (isSet) css[name] = value;
  };
  const isComplete = styleMode === "complete";
  write("width", WIDTHS[style.width], isComplete || style.width !== "auto");
  write("maxWidth", style.maxWidth, style.maxWidth > 0);
  write("minHeight", style.minHeight, style.minHeight > 0);
  write("padding", writeSides(style.padding), isComplete || hasSides(style.padding));
  write("margin", writeSides(style.margin), isComplete || hasSides(style.margin));
  write("backgroundColor", style.backgroundColor, style.backgroundColor !== "");
  write("color", style.color, style.color !== "");
  write("borderColor", style.borderColor, style.borderColor !== "");
  write("borderWidth", style.borderWidth, isComplete || style.borderWidth > 0);
  write("borderStyle", style.borderWidth > 0 ? "solid" : "none", isComplete || style.borderWidth > 0);
  write("borderRadius", style.borderRadius, isComplete || style.borderRadius > 0);
  write("opacity", style.opacity, isComplete || style.opacity < 1);
  write("overflow", style.overflow, isComplete || style.overflow !== "visible");
  return css;
}

const WIDTHS = { auto: "auto", full: "100%", content: "fit-content" };

/** The properties that can differ between kinds of screen. */
export const premiumLayoutStyleProperties = [
  "backgroundColor",
  "color",
  "borderColor",
  "outlineColor",
  "borderWidth",
  "outlineWidth",
  "borderStyle",
  "borderRadius",
  "padding",
  "margin",
  "width",
  "maxWidth",
  "minHeight",
  "opacity",
  "overflow",
  "boxShadow",
  "fontFamily",
  "fontSize",
  "fontWeight",
  "lineHeight",
  "letterSpacing",
  "textAlign",
  "textDecoration",
  "transform",
  "display",
  "flexDirection",
  "alignItems",
  "justifyContent",
  "transitionProperty",
  "transitionDuration",
  "transitionDelay",
  "transitionTimingFunction",
] as const;

export const toCssName = (property: string) => property.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

const UNITLESS = new Set<string>(["opacity", "fontWeight", "lineHeight"]);
const toCssValue = (property: string, value: string | number) =>
  typeof value === "number" && !UNITLESS.has(property) ? `${value}px` : `${value}`;

/**
 * Writes a node's look for all kinds of screen as variables, so that the page's styles can choose without a script.
 * `names` lists the properties that these styles may set. A screen without a value gets "initial", since it would
 * otherwise inherit its parent's value.
 */
export function buildPremiumNodeStyleVariables(looks: Record<PremiumBreakpoint, ResolvedStyle>, fixed: ResolvedStyle) {
  const hasValue = (value: unknown) => value !== undefined && value !== "";
  const screens = Object.entries(looks);
  const properties = premiumLayoutStyleProperties.filter(
    (property) => !(property in fixed) && screens.some(([, look]) => hasValue(look[property])),
  );
  const variables = properties.flatMap((property) =>
    screens.map(([screen, look]) => {
      const value = look[property] ?? "";
      return [
        `--premium-node-${screen}-${toCssName(property)}`,
        hasValue(value) ? toCssValue(property, value) : "initial",
      ];
    }),
  );
  return {
    names: properties.map(toCssName).join(" "),
    style: { ...looks.desktop, ...Object.fromEntries(variables) } as ResolvedStyle,
  };
}
