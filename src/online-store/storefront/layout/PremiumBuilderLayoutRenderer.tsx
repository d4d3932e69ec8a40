/*
 * Draws a stored layout tree for one kind of screen or, with "auto", for whichever screen the
 * visitor has. Stored values are normalized first, then everything that the nodes need is gathered
 * in one drawing object and passed down with each section. For "auto" it also writes a style sheet
 * whose rules are tied to this instance by a scope name.
 */
import { useId, useMemo } from "react";
import { normalizePremiumDesignSystem } from "../../../store-design/designSystem/designSystem";
import { premiumBreakpoints } from "../../../store-design/designSystem/recipes";
import { normalizePremiumLayoutTree } from "../../../store-design/layoutTree";
import { choiceOf } from "../../../store-design/settingReaders";
import type { LayoutDrawing } from "./layoutDrawing";
import { PremiumLayoutNodeView } from "./PremiumLayoutNodeView";
import { buildPremiumLayoutResponsiveCss } from "./responsiveCss";

interface PremiumBuilderLayoutRendererProps
  extends Partial<
    Pick<LayoutDrawing, "reducedMotion" | "selectedId" | "onSelect" | "completeHref" | "renderProductCollection">
  > {
  /** The tree and the design system as they are stored. */
  value?: unknown;
  designSystem?: unknown;
  /** The kind of screen to draw for; "auto" follows the visitor's screen. */
  breakpoint?: string;
  /** With "canvas", places that are still empty are shown, too. */
  mode?: string;
  /**
   * With "sparse", a screen's own style only replaces what it sets; with "complete", the general
   * style doesn't fill its gaps.
   */
  styleMode?: string;
  className?: string;
}

/**
 * Unknown names become "desktop". The two readers below name no fallback and end up with the first
 * choice of their list.
 */
const readBreakpoint = choiceOf([...premiumBreakpoints, "auto"], "desktop");
const readMode = choiceOf(["canvas", "storefront"]);
const readStyleMode = choiceOf(["sparse", "complete"]);

/** Draws a section that the owner has built freely. */
export function PremiumBuilderLayoutRenderer(props: PremiumBuilderLayoutRendererProps) {
  const { value, designSystem, reducedMotion = false, selectedId = "", className = "" } = props;
  const { onSelect, completeHref, renderProductCollection } = props;
  // Compared by identity: a caller that builds a new value on each render has the whole tree
  // normalized again.
  const tree = useMemo(() => normalizePremiumLayoutTree(value), [value]);
  const design = useMemo(() => normalizePremiumDesignSystem(designSystem), [designSystem]);
  const breakpoint = readBreakpoint(props.breakpoint);
  const mode = readMode(props.mode);
  const styleMode = readStyleMode(props.styleMode);
  // Stays the same object until one of its entries changes. A callback written inline by the
  // caller is new each time and so renews it.
  const drawing = useMemo(
    () => ({
      design,
      breakpoint,
      mode,
      styleMode,
      reducedMotion,
      selectedId,
      onSelect,
      completeHref,
      renderProductCollection,
    }),
    [design, breakpoint, mode, styleMode, reducedMotion, selectedId, onSelect, completeHref, renderProductCollection],
  );

  // Removes the characters of React's id that would need escaping in a selector: ":r1:" becomes
  // "premium-r1". The same name goes into the data attribute and the style sheet, and each
  // renderer on a page has its own.
  const scope = `premium-${useId().replace(/[^\w-]/g, "") || "layout"}`;
  const isAuto = breakpoint === "auto";
  // Taken out as single values, so the style sheet is only rebuilt when a width changes and not
  // with every new design object.
  const { desktop, tablet } = design.breakpoints;
  const styles = useMemo(
    () => (isAuto ? buildPremiumLayoutResponsiveCss(scope, { desktop, tablet }) : ""),
    [isAuto, scope, desktop, tablet],
  );
  return (
    <div
      className={`${isAuto ? "premium-layout-auto " : ""}${className}`}
      data-premium-layout-scope={scope}
      data-premium-layout-renderer="true"
      data-premium-layout-breakpoint={breakpoint}
      data-premium-layout-mode={mode}
      data-premium-layout-style-mode={styleMode}
    >
      {isAuto && <style data-premium-layout-auto-styles="true">{styles}</style>}
      {tree.sections.map((section) => (
        <PremiumLayoutNodeView key={section.id} node={section} drawing={drawing} />
      ))}
    </div>
  );
}
