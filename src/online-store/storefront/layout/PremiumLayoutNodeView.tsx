import { type HTMLAttributes, type KeyboardEvent, memo, type SyntheticEvent, useMemo, useState } from "react";
import type { PremiumBreakpoint, PremiumRecipeState } from "../../../store-design/designSystem/recipes";
import type { PremiumLayoutNode } from "../../../store-design/layoutTree";
import { useSame } from "../../../ui/useSame";
import { buildPremiumContainerLayoutStyle } from "./containerStyles";
import type { LayoutDrawing } from "./layoutDrawing";
import { buildPremiumNodeStyleVariables, type Grounds, layGrounds, resolvePremiumNodeStyle } from "./nodeStyles";
import { getElementStyle, PremiumLayoutElement } from "./PremiumLayoutElement";

interface PremiumLayoutNodeViewProps {
  node: PremiumLayoutNode;
  drawing: LayoutDrawing;
  /** True when the node stands in a row beside others. */
  isInRow?: boolean;
  /** The colours behind the node. */
  grounds?: Grounds;
}

/**
 * Draws one node and those within it. `memo` spares the inner ones from being redrawn when somebody points at the outer
 * one.
 */
export const PremiumLayoutNodeView = memo((props: PremiumLayoutNodeViewProps) => {
  const { node, drawing, grounds } = props;
  const [state, setState] = useState<PremiumRecipeState>("base");
  const ownGrounds = useGrounds(node, drawing, grounds);
  const { breakpoint } = drawing;
  if (breakpoint !== "auto" && breakpoint !== "desktop" && node.responsive[breakpoint].hidden) return null;

  const attributes = {
    ...markNode(node, state, breakpoint),
    ...styleNode(props, state),
    ...watchNode(setState),
    ...(drawing.mode === "canvas" && selectNode(node, drawing)),
  };
  if (node.nodeType === "element")
    return <PremiumLayoutElement node={node} drawing={drawing} attributes={attributes} />;
  const Box = node.nodeType === "section" ? node.semantic : "div";
  const isRow = node.nodeType === "container" && "direction" in node.settings && node.settings.direction === "row";
  return (
    <Box {...attributes}>
      {node.children.map((child) => (
        <PremiumLayoutNodeView key={child.id} node={child} drawing={drawing} isInRow={isRow} grounds={ownGrounds} />
      ))}
    </Box>
  );
});

/**
 * Returns the same object while the colours stay the same, so that a change of one text doesn't redraw the nodes beside
 * it.
 */
function useGrounds(node: PremiumLayoutNode, drawing: LayoutDrawing, below?: Grounds): Grounds | undefined {
  const laid = useMemo(() => {
    if (node.nodeType === "element") return undefined;
    return layGrounds(node, drawing.design, { ...drawing, state: "base" }, below);
  }, [node, drawing, below]);
  return useSame(laid);
}

type NodeAttributes = HTMLAttributes<HTMLElement>;

function markNode(node: PremiumLayoutNode, state: string, breakpoint: LayoutDrawing["breakpoint"]): NodeAttributes {
  const marks: Record<string, string> = {
    "data-premium-layout-render-node": node.id,
    "data-premium-layout-render-type": node.nodeType,
    "data-premium-layout-render-state": state,
  };
  if (node.nodeType === "element") marks["data-premium-layout-render-kind"] = node.kind;
  if (node.nodeType === "container") marks["data-premium-layout-container-mode"] = node.mode;
  const hidden = breakpoint === "auto" ? "data-premium-layout-auto-hidden" : "data-premium-layout-hidden";
  for (const screen of ["tablet", "mobile"] as const) {
    if (node.responsive[screen].hidden) marks[`${hidden}-${screen}`] = "true";
  }
  return marks;
}

/** Builds the node's style. Its layout always overrides its look. */
function styleNode(
  { node, drawing, isInRow = false, grounds }: PremiumLayoutNodeViewProps,
  state: PremiumRecipeState,
): NodeAttributes {
  const { design, breakpoint } = drawing;
  const resolve = (screen: PremiumBreakpoint) =>
    resolvePremiumNodeStyle(node, design, screen, { ...drawing, state }, grounds?.[screen]);
  const fixed = getFixedStyle(node, breakpoint, isInRow);
  const selected = drawing.mode === "canvas" && node.id === drawing.selectedId ? SELECTED : {};
  if (breakpoint !== "auto") return { style: { ...resolve(breakpoint), ...fixed, ...selected } };

  const looks = { desktop: resolve("desktop"), tablet: resolve("tablet"), mobile: resolve("mobile") };
  const { names, style } = buildPremiumNodeStyleVariables(looks, fixed);
  const marks = { "data-premium-layout-auto-style": "true", "data-premium-layout-auto-names": names };
  return { ...marks, style: { ...style, ...fixed, ...selected } };
}

function getFixedStyle(node: PremiumLayoutNode, breakpoint: LayoutDrawing["breakpoint"], isInRow: boolean) {
  if (node.nodeType === "section") return {};
  if (node.nodeType === "element") return getElementStyle(node);
  const layout = buildPremiumContainerLayoutStyle(node, breakpoint);
  // A grid takes all the available space. Without this, it would be only as wide as one of its columns when it stands
  // in a row.
  return isInRow && node.mode === "grid" ? { ...layout, flexGrow: 1 } : layout;
}

const SELECTED = { outlineColor: "#2563eb", outlineStyle: "solid", outlineWidth: 2, outlineOffset: 2 };

/**
 * Tracks the pointer and the focus. A press or a focus only counts for the innermost node, not for the boxes around it.
 */
function watchNode(setState: (state: PremiumRecipeState) => void): NodeAttributes {
  const takeOwn = (state: PremiumRecipeState) => (event: SyntheticEvent) => {
    const pressed = (event.target as Element).closest("[data-premium-layout-render-node]");
    if (pressed === event.currentTarget) setState(state);
  };
  return {
    onPointerEnter: () => setState("hover"),
    onPointerLeave: () => setState("base"),
    onPointerDown: takeOwn("active"),
    onPointerUp: takeOwn("hover"),
    onFocus: takeOwn("focusVisible"),
    onBlur: takeOwn("base"),
  };
}

/** In the editor, a press selects the node instead of following its link. */
function selectNode(node: PremiumLayoutNode, { onSelect }: LayoutDrawing): NodeAttributes {
  const select = (event: SyntheticEvent) => {
    event.preventDefault();
    if (!onSelect) return;
    event.stopPropagation();
    onSelect(node.id, node, event);
  };
  return {
    onClick: select,
    onKeyDown(event: KeyboardEvent) {
      const isPress = event.key === "Enter" || event.key === " ";
      if (isPress && event.target === event.currentTarget) select(event);
    },
    tabIndex: onSelect && 0,
  };
}
