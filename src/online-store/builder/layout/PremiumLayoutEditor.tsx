/*
 * Shows a layout tree and turns the owner's actions into new trees. The helpers work out each edit
 * from the normalized tree and return a result; apply or update reports a refusal, or hands the
 * new tree to onChange. The editor keeps no copy of the tree, so an edit shows once the parent
 * passes it back as value. Selection and screen belong to the parent when it provides them,
 * otherwise to the editor. A single notice serves both screen readers and the visible refusal.
 */
import { useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import {
  normalizePremiumLayoutTree,
  type PremiumLayoutNode,
  type PremiumLayoutTree,
} from "../../../store-design/layoutTree";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { SectionEditing } from "../inspector/sections/sectionEditing";
import { LayoutNodeInspector, type LayoutNodePatch } from "./LayoutNodeInspector";
import { LayoutToolbar } from "./LayoutToolbar";
import { LayoutTree } from "./LayoutTree";
import { addToLayout, type LayoutAddition } from "./layoutAdditions";
import { layoutRefusalTexts, type PremiumLayoutChange } from "./layoutChange";
import { applyPremiumLayoutDrop, validatePremiumLayoutDrop } from "./layoutDrag";
import {
  applyPremiumLayoutKeyboardMove,
  type PremiumLayoutEditResult,
  type PremiumLayoutRefusal,
  patchPremiumLayoutNode,
  removePremiumLayoutNode,
} from "./layoutEdits";
import { getLayoutNodeName, listPremiumLayoutNodes, locatePremiumLayoutNode } from "./layoutNodes";

interface PremiumLayoutEditorProps {
  /** A layout tree in any stored form. */
  value: unknown;
  /**
   * Called only when an edit changed something, with the whole new tree.
   */
  onChange: (tree: PremiumLayoutTree, change: PremiumLayoutChange) => void;
  /** When missing, the editor keeps the selection itself. */
  selectedId?: string;
  /**
   * The node is null when the tree doesn't contain the id. Edits that give a focusId call this
   * too, right after onChange.
   */
  onSelect?: (nodeId: string, node: PremiumLayoutNode | null) => void;
  /** The screen for which a container is edited. When missing, the editor keeps it itself. */
  breakpoint?: PremiumBreakpoint;
  /**
   * Once given, this replaces the editor's own setter, so the parent must then also pass
   * breakpoint.
   */
  onBreakpoint?: (breakpoint: PremiumBreakpoint) => void;
  disabled?: boolean;
  /** The products and categories that a list can show. */
  catalog?: SectionEditing["catalog"];
  className?: string;
}

/**
 * Without refusedAt, as after a move, the text is only for screen readers. With it, the text also
 * appears on screen.
 */
interface Notice {
  text: string;
  /** The id of the selected node when a change was refused. The refusal is shown while that node stays selected. */
  refusedAt?: string;
  /** Counts the notices, so that screen readers also read a repeated text. */
  number: number;
}

/** Builds a section from nested boxes. It shows them as a tree, and below it the settings of the selected one. */
export function PremiumLayoutEditor(props: PremiumLayoutEditorProps) {
  const { value, onChange, onSelect, disabled = false, className = "" } = props;
  const tree = useMemo(() => normalizePremiumLayoutTree(value), [value]);
  const [ownSelectedId, setOwnSelectedId] = useState("");
  const [ownBreakpoint, setOwnBreakpoint] = useState<PremiumBreakpoint>("desktop");
  const [focusedId, setFocusedId] = useState("");
  const [notice, setNotice] = useState<Notice>();
  const hintId = useId();
  // An empty string from the parent still counts as its choice; only a missing selectedId falls
  // back to the editor's own.
  const selectedId = props.selectedId ?? ownSelectedId;
  const selected = locatePremiumLayoutNode(tree, selectedId)?.node;

  // A field that is closed still passes on the letters typed last, when the tree has already changed.
  const latestTree = useRef(tree);
  // A layout effect runs within the commit, so the ref already holds the new tree before the
  // browser paints.
  useLayoutEffect(() => {
    latestTree.current = tree;
  }, [tree]);

  // After an edit, the tree of this render doesn't have the new node yet. The caller then passes
  // the new tree as within, or onSelect would get null for a node just added.
  const select = (nodeId: string, within = tree) => {
    setFocusedId(nodeId);
    setOwnSelectedId(nodeId);
    onSelect?.(nodeId, locatePremiumLayoutNode(within, nodeId)?.node ?? null);
  };
  const say = (text: string, refusedAt?: string) =>
    setNotice((last) => ({ text, refusedAt, number: (last?.number ?? 0) + 1 }));
  // A reason without a text leaves the current notice as it is.
  const refuse = (reason: PremiumLayoutRefusal) => {
    const text = layoutRefusalTexts[reason];
    if (text) say(text, selectedId);
  };
  // Last step of each edit except those from the inspector. onChange comes before select, so the
  // parent has the new tree before it hears of a selection in it. Returns whether anything
  // changed.
  const apply = (result: PremiumLayoutEditResult, describe: (focusId: string) => PremiumLayoutChange): boolean => {
    if (result.reason) refuse(result.reason);
    if (!result.changed) return false;
    const change = describe(result.focusId);
    // The place is read from the new tree, where the node has already moved: index 0 is announced
    // as position 1.
    const moved = change.type === "move" && locatePremiumLayoutNode(result.tree, result.focusId);
    if (moved) say(`${getLayoutNodeName(moved.node)} movido a la posicion ${moved.index + 1}.`);
    else setNotice(undefined);
    onChange(result.tree, change);
    if (result.focusId) select(result.focusId, result.tree);
    return true;
  };

  // Boxes created to hold the addition count as well. A text added to a tree without sections
  // brings a section and a flex container: createdIds then has three ids, and parentId is that of
  // the container.
  const add = (addition: LayoutAddition) => {
    const result = addToLayout(tree, addition, selectedId);
    const { createdIds, parentId } = result;
    const place = addition.nodeType === "section" ? {} : { parentId };
    return apply(result, (focusId) => ({
      type: "insert",
      source: "toolbar",
      ...addition,
      ...place,
      createdIds,
      focusId,
    }));
  };
  // Starts from the latest tree, not that of this render, so that letters passed on late don't
  // undo an edit made in between. It doesn't call select either, so a late patch can't pull the
  // selection back to the node it came from.
  const update = (nodeId: string, { patch, field, breakpoint }: LayoutNodePatch) => {
    if (disabled) return;
    const result = patchPremiumLayoutNode(latestTree.current, nodeId, patch);
    if (result.reason) refuse(result.reason);
    if (!result.changed) return;
    setNotice(undefined);
    onChange(result.tree, { type: "update", source: "inspector", nodeId, field, breakpoint, focusId: nodeId });
  };

  return (
    <div data-premium-layout-editor="true" className={`flex min-w-0 flex-col gap-3 ${className}`}>
      <header className="flex items-start justify-between gap-2">
        <div className="min-w-0">
          <p className="font-medium text-caption text-muted uppercase tracking-wide">Estructura</p>
          <h3 className="font-semibold text-small">Árbol de layout</h3>
          <p id={hintId} className="text-caption text-muted">
            Arrastra o usa Alt + flechas para reorganizar.
          </p>
        </div>
        <QuorviStatusBadge title="Nodos" label={listPremiumLayoutNodes(tree).length} />
      </header>
      <LayoutToolbar disabled={disabled} onAdd={add} />
      <div
        role="status"
        aria-live="polite"
        aria-atomic
        data-premium-layout-tree-announcement="true"
        className="sr-only"
      >
        <span key={notice?.number}>{notice?.text}</span>
      </div>
      <LayoutTree
        tree={tree}
        selectedId={selectedId}
        focusedId={focusedId}
        disabled={disabled}
        hintId={hintId}
        onFocus={setFocusedId}
        onSelect={select}
        onCreateFirst={() => add({ nodeType: "section" })}
        onMove={(nodeId, key) => {
          // The tree passes on only the key, so Alt is set here.
          const result = applyPremiumLayoutKeyboardMove(tree, { nodeId, key, altKey: true });
          return apply(result, (focusId) => ({ type: "move", source: "keyboard", nodeId, key, focusId }));
        }}
        onRemove={(nodeId) =>
          apply(removePremiumLayoutNode(tree, nodeId), (focusId) => ({
            type: "remove",
            source: "tree",
            nodeId,
            focusId,
          }))
        }
        onDrop={(payload, targetId, edge) => {
          const result = applyPremiumLayoutDrop(tree, payload, targetId, edge);
          // The result doesn't say where the node went, so the same check runs again on the old
          // tree. Its index still counts the dragged node: in a box with a and b, dropping a after
          // b gives 2, though a ends up at index 1. The nulls below don't reach onChange, since a
          // refused drop changes nothing.
          const check = validatePremiumLayoutDrop(tree, payload, targetId, edge);
          const { parentId, index } = check.allowed ? check : { parentId: null, index: null };
          const { nodeId } = payload;
          return apply(result, (focusId) => ({
            type: "move",
            source: "drag",
            nodeId,
            targetId,
            edge,
            parentId,
            index,
            focusId,
          }));
        }}
        onRefuse={refuse}
      />
      {notice?.refusedAt === selectedId && (
        <p
          aria-hidden
          data-premium-layout-refusal="true"
          className="pointer-events-none sticky top-2 bottom-2 z-10 rounded-control border border-warn/30 bg-warn-ground px-2.5 py-2 text-small text-warn"
        >
          {notice.text}
        </p>
      )}
      {selected && (
        <LayoutNodeInspector
          node={selected}
          disabled={disabled}
          catalog={props.catalog}
          breakpoint={props.breakpoint ?? ownBreakpoint}
          onBreakpoint={props.onBreakpoint ?? setOwnBreakpoint}
          onChange={(patch) => update(selected.id, patch)}
        />
      )}
    </div>
  );
}
