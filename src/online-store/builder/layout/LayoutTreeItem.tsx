/*
 * Draws a node as a row, followed by its children one level deeper. The rows have no handlers of
 * their own: their data attributes tell the surrounding tree which node an event belongs to and
 * whether the remove button was hit. Selection, tab stop and drop mark are read from the shared
 * store with narrow selectors, so a row redraws only when its own answer changes. The remaining
 * props are plain values or stable objects, which lets `memo` skip branches that stayed the same.
 */
import {
  Box,
  Columns3,
  GripVertical,
  Image,
  type LucideIcon,
  PanelTop,
  Shapes,
  SquareMousePointer,
  TextInitial,
  Trash2,
} from "lucide-react";
import { memo } from "react";
import { useStore } from "zustand";
import type { PremiumLayoutNode } from "../../../store-design/layoutTree";
import { getLayoutChildren, getLayoutNodeName, getPremiumLayoutNodeBadge } from "./layoutNodes";
import type { LayoutDropTarget, TreeMarksStore } from "./treeMarks";

interface LayoutTreeItemProps {
  node: PremiumLayoutNode;
  /** The level in the tree, counted from 1. */
  level: number;
  /** The place among its siblings, counted from 1. */
  place: number;
  siblingCount: number;
  disabled: boolean;
  /**
   * Has to be the same store on every render, or `memo` would no longer skip anything.
   */
  marks: TreeMarksStore;
}

/** Draws one row and the rows within it. The tree around them handles keys and the pointer. */
export const LayoutTreeItem = memo((props: LayoutTreeItemProps) => {
  const { node, level, disabled, marks } = props;
  const children = getLayoutChildren(node);
  // Gives null for every node but the one under the pointer, so a moving mark redraws only the
  // item it leaves and the item it reaches. The mark is read here and not in the row, because the
  // line before or after is placed against the whole branch, children included.
  const drop = useStore(marks, (state) => (state.drop?.nodeId === node.id ? state.drop : null));
  return (
    <div className="relative" data-premium-layout-tree-branch={node.id}>
      <TreeRow {...props} drop={drop} />
      {children.length > 0 && (
        // biome-ignore lint/a11y/useSemanticElements: no fieldset stands in a tree.
        <div role="group">
          {children.map((child, index) => (
            <LayoutTreeItem
              key={child.id}
              node={child}
              level={level + 1}
              place={index + 1}
              siblingCount={children.length}
              disabled={disabled}
              marks={marks}
            />
          ))}
        </div>
      )}
      {drop?.allowed && drop.edge !== "inside" && (
        <span
          aria-hidden
          className={`pointer-events-none absolute right-0 z-1 h-0.75 rounded-full bg-info ${drop.edge === "before" ? "-top-0.5" : "-bottom-0.5"}`}
          style={{ left: indent(level) }}
        />
      )}
    </div>
  );
});

const INDENT_PX = 16;
/**
 * Level 1 starts at 0 and level 3 at 32 pixels. The row and the drop line both use this, so they
 * begin at the same place.
 */
const indent = (level: number) => (level - 1) * INDENT_PX;

interface TreeRowProps extends LayoutTreeItemProps {
  drop: LayoutDropTarget | null;
}

/**
 * Both selectors return a boolean, so a new selection redraws two rows: the one that loses it and
 * the one that gets it. The remove button is kept out of the tab order, since the tree has a
 * single tab stop and the Delete key does the same. A locked node can't be dragged and has no such
 * button. Sections and containers are always drawn open, hence the fixed `aria-expanded`.
 */
function TreeRow({ node, level, place, siblingCount, disabled, marks, drop }: TreeRowProps) {
  const isSelected = useStore(marks, ({ selectedId }) => selectedId === node.id);
  const isTabStop = useStore(marks, ({ tabStopId }) => tabStopId === node.id);
  const name = getLayoutNodeName(node);
  const badge = getPremiumLayoutNodeBadge(node);
  const Icon = getIcon(node);
  // The muted colour is left out on a selected row, so that its texts take the colour meant for
  // the chosen background.
  const quiet = isSelected ? "" : "text-muted";
  const ground = isSelected ? "bg-chosen text-on-chosen" : "hover:bg-surface-2";
  return (
    <div
      role="treeitem"
      aria-label={[name, badge, node.locked ? "bloqueado" : ""].filter(Boolean).join(", ")}
      aria-level={level}
      aria-posinset={place}
      aria-setsize={siblingCount}
      aria-selected={isSelected}
      aria-expanded={node.nodeType === "element" ? undefined : true}
      tabIndex={isTabStop ? 0 : -1}
      draggable={!disabled && !node.locked}
      data-premium-layout-tree-node={node.id}
      data-premium-layout-node-type={node.nodeType}
      data-premium-layout-drop-edge={drop?.edge}
      className={`group flex min-h-8 [contain-intrinsic-block-size:auto_32px] [content-visibility:auto] cursor-pointer items-center gap-1.5 rounded-control pr-1 text-small outline-offset-[-2px] focus-visible:outline-2 focus-visible:outline-info pointer-coarse:min-h-11 ${ground} ${getDropRing(drop)}`}
      style={{ marginLeft: indent(level) }}
    >
      <GripVertical
        size={14}
        aria-hidden
        className={`shrink-0 ${quiet} ${node.locked ? "invisible" : "cursor-grab"}`}
      />
      <Icon size={15} aria-hidden className="shrink-0" />
      <span className="min-w-0 flex-1 truncate">{name}</span>
      <span className={`shrink-0 text-caption ${quiet}`}>{badge}</span>
      {node.locked && <span className="shrink-0 text-caption">Bloqueado</span>}
      {!node.locked && !disabled && (
        <button
          type="button"
          tabIndex={-1}
          aria-label={`Eliminar ${name}`}
          title={`Eliminar ${name}`}
          data-premium-layout-remove={node.id}
          className="grid size-7 shrink-0 place-items-center rounded-control invisible group-focus-within:visible group-hover:visible pointer-coarse:visible pointer-coarse:size-11"
        >
          <Trash2 size={14} aria-hidden />
        </button>
      )}
    </div>
  );
}

/**
 * A forbidden drop gets the same ring for every edge. An allowed one gets a ring only for
 * "inside"; for "before" and "after", `LayoutTreeItem` draws a line instead.
 */
function getDropRing(drop: LayoutDropTarget | null): string {
  if (!drop) return "";
  if (!drop.allowed) return "ring-2 ring-bad ring-inset";
  return drop.edge === "inside" ? "ring-2 ring-info ring-inset" : "";
}

/**
 * The keys mix node types and kinds of elements, since `getIcon` looks up an element by its kind
 * and anything else by its type. A kind without an entry, such as a divider, falls back to
 * `Shapes`.
 */
const ICONS: Partial<Record<string, LucideIcon>> = {
  section: PanelTop,
  container: Columns3,
  text: TextInitial,
  image: Image,
  button: SquareMousePointer,
};

const getIcon = (node: PremiumLayoutNode) =>
  ICONS[node.nodeType === "element" ? node.kind : node.nodeType] ?? (node.nodeType === "element" ? Shapes : Box);
