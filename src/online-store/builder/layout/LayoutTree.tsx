/*
 * Shows the layout as a tree that can be walked, rearranged and pruned by keyboard, pointer or
 * dragging. One set of handlers on the tree finds the row an event came from by its data
 * attribute, and passes the node's id to the callbacks. The callbacks tell whether the tree has
 * changed, and if it has, the focus is set again once the new tree is drawn. Selection, tab stop
 * and drop mark go through a small store that the rows subscribe to, so a change of them needn't
 * redraw every row.
 */
import { Plus } from "lucide-react";
import { type DragEvent, type KeyboardEvent, type MouseEvent, useLayoutEffect, useRef, useState } from "react";
import type { PremiumLayoutTree } from "../../../store-design/layoutTree";
import { PanelButton } from "../controls/PanelButton";
import { LayoutTreeItem } from "./LayoutTreeItem";
import {
  buildPremiumLayoutDragPayload,
  getPremiumLayoutDropEdge,
  type PremiumLayoutDragPayload,
  type PremiumLayoutDropEdge,
  premiumLayoutNodeMime,
  readPremiumLayoutDragPayload,
  validatePremiumLayoutDrop,
} from "./layoutDrag";
import type { PremiumLayoutRefusal } from "./layoutEdits";
import { getLayoutChildren, listPremiumLayoutNodes, locatePremiumLayoutNode } from "./layoutNodes";
import { createTreeMarks } from "./treeMarks";

interface LayoutTreeProps {
  tree: PremiumLayoutTree;
  selectedId: string;
  /** The id of the node that has, or last had, the keyboard focus. */
  focusedId: string;
  disabled: boolean;
  /** The id of the text that explains how rows are moved. */
  hintId: string;
  onFocus: (nodeId: string) => void;
  onSelect: (nodeId: string) => void;
  /** This function and the next three return whether the tree has changed. */
  onCreateFirst: () => boolean;
  /**
   * `key` is the name of the arrow key, Home or End that was pressed together with Alt.
   */
  onMove: (nodeId: string, key: string) => boolean;
  onRemove: (nodeId: string) => boolean;
  onDrop: (payload: PremiumLayoutDragPayload, targetId: string, edge: PremiumLayoutDropEdge) => boolean;
  /** Called when a dragged node can't be dropped where it is. */
  onRefuse: (reason: PremiumLayoutRefusal) => void;
}

/**
 * `LayoutTreeItem` writes this attribute out by hand, so both places have to use the same name.
 */
const ROW = "data-premium-layout-tree-node";
/**
 * Finds the row for anything inside it, or for the row itself. Between rows there is none, and
 * `getRowId` then gives an empty string.
 */
const findRow = (target: EventTarget) => (target as Element).closest<HTMLElement>(`[${ROW}]`);
const getRowId = (row: HTMLElement | null) => row?.getAttribute(ROW) ?? "";

const NAVIGATION_KEYS = new Set(["ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight", "Home", "End"]);

/**
 * Handles the keys and the pointer of all rows in one place: with 120 rows, a listener for each would cost more than
 * drawing it.
 */
export function LayoutTree(props: LayoutTreeProps) {
  const { tree, selectedId, focusedId, disabled, hintId, onFocus, onSelect, onCreateFirst, onMove, onRemove } = props;
  const root = useRef<HTMLDivElement>(null);
  // Created once and kept, because the rows are memoized: a new store on each render would redraw
  // all of them.
  const [marks] = useState(createTreeMarks);
  const getRow = (nodeId: string) => root.current?.querySelector<HTMLElement>(`[${ROW}="${nodeId}"]`);

  // Only one row can be reached with Tab. It is the row that had the focus, if that node still
  // exists, otherwise the selected one, otherwise the first section. After a removal this is how
  // the place for the focus is found.
  const tabStopId =
    [focusedId, selectedId].find((id) => locatePremiumLayoutNode(tree, id)) ?? tree.sections[0]?.id ?? "";
  // The store merges what it is given, so a drop mark that is being shown stays.
  useLayoutEffect(() => marks.setState({ selectedId, tabStopId }), [marks, selectedId, tabStopId]);

  // A row that moves into another box is created anew, and a removed one is gone, so the focus has to be set again.
  const isFocusLost = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the tree has changed.
  useLayoutEffect(() => {
    if (!isFocusLost.current) return;
    isFocusLost.current = false;
    // An empty tree has no rows, so the focus goes to the button that creates the first section.
    const next = getRow(tabStopId) ?? root.current?.querySelector<HTMLElement>("button");
    next?.focus();
  }, [tree]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once something else is selected.
  useLayoutEffect(() => showWithin(root.current, getRow(selectedId)), [selectedId]);

  // Moves the focus and the selection together. At either end of the tree there is no next id, and
  // both stay where they are.
  const navigate = (nodeId: string, key: string) => {
    const next = findNextId(tree, nodeId, key);
    if (!next || next === nodeId) return;
    getRow(next)?.focus();
    onSelect(next);
  };
  const pressKey = (event: KeyboardEvent) => {
    const { key, altKey, target } = event;
    const nodeId = getRowId(findRow(target));
    // Keys pressed on the remove button inside a row are left to that button. Combinations with
    // Ctrl or the command key stay with the browser.
    if (target !== findRow(target) || event.ctrlKey || event.metaKey) return;
    if (NAVIGATION_KEYS.has(key)) {
      // Without Alt the key walks through the tree, with Alt it moves the node. Walking also works
      // in a disabled tree. The flag is raised only if the node really moved, since otherwise its
      // row still has the focus.
      if (!altKey) navigate(nodeId, key);
      else if (!disabled) isFocusLost.current = onMove(nodeId, key);
    } else if ((key === "Enter" || key === " ") && !altKey) {
      onSelect(nodeId);
    } else if (key === "Delete" || key === "Backspace") {
      if (!disabled) isFocusLost.current = onRemove(nodeId);
    } else {
      // Returning here skips `preventDefault`, so keys the tree has no use for, such as Tab, keep
      // their normal effect.
      return;
    }
    event.preventDefault();
  };
  // The remove button lies inside a row, so it has to be checked first; otherwise a click on it
  // would select the node instead of removing it.
  const press = ({ target }: MouseEvent) => {
    const nodeId = getRowId(findRow(target));
    if ((target as Element).closest("[data-premium-layout-remove]")) isFocusLost.current = onRemove(nodeId);
    else if (nodeId) onSelect(nodeId);
  };
  const drag = useTreeDrag(props, marks, (isChanged) => {
    isFocusLost.current = isChanged;
  });

  return (
    <div ref={root} className="max-h-[45vh] min-h-0 overflow-y-auto overscroll-contain">
      {tree.sections.length === 0 ? (
        <PanelButton
          icon={Plus}
          disabled={disabled}
          onClick={() => {
            isFocusLost.current = onCreateFirst();
          }}
          data-premium-layout-empty="true"
          className="w-full border-dashed!"
        >
          Crear la primera sección
        </PanelButton>
      ) : (
        <div
          role="tree"
          aria-label="Estructura de la página"
          aria-describedby={hintId}
          data-premium-layout-tree="true"
          onFocus={({ target }) => onFocus(getRowId(findRow(target)))}
          onClick={press}
          onKeyDown={pressKey}
          {...drag}
          className="py-0.5"
        >
          {tree.sections.map((section, index) => (
            <LayoutTreeItem
              key={section.id}
              node={section}
              level={1}
              place={index + 1}
              siblingCount={tree.sections.length}
              disabled={disabled}
              marks={marks}
            />
          ))}
        </div>
      )}
    </div>
  );
}

/** Scrolls only the tree, so that the form around it stays in place. */
function showWithin(frame: HTMLElement | null, row: HTMLElement | null | undefined): void {
  if (!frame || !row) return;
  const [seen, wanted] = [frame.getBoundingClientRect(), row.getBoundingClientRect()];
  // With a frame from 100 to 400 and a row from 420 to 450, the tree scrolls down by 50, just far
  // enough to show the row. A row already in view causes no scrolling.
  if (wanted.top < seen.top) frame.scrollTop -= seen.top - wanted.top;
  else if (wanted.bottom > seen.bottom) frame.scrollTop += wanted.bottom - seen.bottom;
}

/**
 * Left goes to the parent and Right to the first child; the other keys use the flat list of all
 * nodes. A step past either end reads outside the array and gives undefined, which `navigate`
 * takes as no move.
 */
function findNextId(tree: PremiumLayoutTree, nodeId: string, key: string): string | null | undefined {
  const found = locatePremiumLayoutNode(tree, nodeId);
  if (key === "ArrowLeft") return found?.parentId;
  if (key === "ArrowRight") return found && getLayoutChildren(found.node)[0]?.id;
  const ids = listPremiumLayoutNodes(tree).map(({ id }) => id);
  if (key === "Home") return ids[0];
  if (key === "End") return ids.at(-1);
  return ids[ids.indexOf(nodeId) + (key === "ArrowDown" ? 1 : -1)];
}

/**
 * Uses the browser's own dragging. The tree also remembers what is dragged, since some browsers only tell that on
 * dropping.
 */
function useTreeDrag(
  { tree, disabled, onDrop, onRefuse }: LayoutTreeProps,
  marks: ReturnType<typeof createTreeMarks>,
  onDropped: (isChanged: boolean) => void,
) {
  const dragged = useRef<PremiumLayoutDragPayload>(null);
  // Writes only if there is a mark, so that repeated calls during a drag don't wake the subscribed
  // rows.
  const clearDrop = () => marks.getState().drop && marks.setState({ drop: null });
  const readPayload = (event: DragEvent) =>
    disabled ? null : (dragged.current ?? readPremiumLayoutDragPayload(event));
  const findEdge = ({ clientY }: DragEvent, row: HTMLElement) => {
    const node = locatePremiumLayoutNode(tree, getRowId(row))?.node;
    return node && getPremiumLayoutDropEdge({ clientY, currentTarget: row }, node);
  };
  // Marks the row and edge under the pointer. `preventDefault` is what makes an element accept a
  // drop in the browser, so it is called only over a row other than the dragged one and with a
  // known edge. A forbidden place is marked too, with the effect "none", so that the owner sees
  // the refusal.
  const showDrop = (event: DragEvent) => {
    const payload = readPayload(event);
    const row = findRow(event.target);
    const nodeId = getRowId(row);
    const edge = row && findEdge(event, row);
    if (!payload || !edge || nodeId === payload.nodeId) return clearDrop();
    event.preventDefault();
    let { drop } = marks.getState();
    // `dragover` keeps firing while the pointer rests, so the drop is checked, and a refusal
    // reported, only when the row or the edge differs from the last one.
    if (drop?.nodeId !== nodeId || drop.edge !== edge) {
      const { allowed, reason } = validatePremiumLayoutDrop(tree, payload, nodeId, edge);
      drop = { nodeId, edge, allowed };
      marks.setState({ drop });
      if (reason) onRefuse(reason);
    }
    event.dataTransfer.dropEffect = drop.allowed ? "move" : "none";
  };
  return {
    onDragStart: (event: DragEvent) => {
      // A disabled tree, or a node for which no payload is built, cancels the drag before it
      // begins.
      dragged.current = disabled ? null : buildPremiumLayoutDragPayload(tree, getRowId(findRow(event.target)));
      if (!dragged.current) return event.preventDefault();
      event.dataTransfer.setData(premiumLayoutNodeMime, JSON.stringify(dragged.current));
      event.dataTransfer.effectAllowed = "move";
    },
    // Dragging over a row begins with this event, and not with `dragover`.
    onDragEnter: showDrop,
    onDragOver: showDrop,
    onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
      // This event also fires on the way from one row to the next. The mark is cleared only when
      // the pointer enters something outside the tree or nothing at all.
      if (!currentTarget.contains(relatedTarget as Node | null)) clearDrop();
    },
    onDrop: (event: DragEvent) => {
      const payload = readPayload(event);
      const row = findRow(event.target);
      const { drop } = marks.getState();
      // Uses the edge that was last shown for this row, so that the node lands where the mark was.
      // The pointer is measured again only if the mark is missing or belongs to another row.
      const edge = row && (drop?.nodeId === getRowId(row) ? drop.edge : findEdge(event, row));
      // The payload and the mark have been read above, so both can be cleared here, whether or not
      // the drop goes on.
      dragged.current = null;
      clearDrop();
      if (!payload || !row || !edge) return;
      event.preventDefault();
      onDropped(onDrop(payload, getRowId(row), edge));
    },
    // Also comes after a drag that was cancelled, for instance with Escape, when there was no drop
    // to clear the state.
    onDragEnd: () => {
      dragged.current = null;
      clearDrop();
    },
  };
}
