import { type Fields, isRecord, toFields } from "../core/rules/cloudValues";
import { getUtf8ByteLength } from "../core/rules/recordSize";
import { asArray } from "../core/rules/text";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import type { PremiumBreakpoint } from "./designSystem/recipes";
import {
  LONGEST_LAYOUT_TEXT,
  normalizePremiumContainerSettings,
  normalizePremiumLayoutNodeStyle,
  type PerBreakpoint,
  type PremiumContainerMode,
  type PremiumContainerSettings,
  type PremiumLayoutElementKind,
  type PremiumLayoutElementProps,
  type PremiumLayoutNodeStyle,
  perBreakpoint,
  readContainerMode,
  readElementKind,
  readElementProps,
  readScreenSettings,
} from "./layoutNodes";
import { readOnce } from "./readOnce";
import { choiceOf, flagOf, idOf, type Reader, recordOf, textOf, wholeOf } from "./settingReaders";

/**
 * The contents of a free section, which the owner builds from nested boxes:
 *
 *   tree > section > container > container or element
 */
export interface PremiumLayoutTree {
  version: 1;
  sections: PremiumSectionNode[];
}

interface NodeBase {
  id: string;
  /** The name in the editor. */
  label: string;
  /** True when the editor must not move or remove it. */
  locked: boolean;
  style: PremiumLayoutNodeStyle;
}

interface NodeOverride {
  hidden: boolean;
  style: PremiumLayoutNodeStyle;
}

export interface PremiumSectionNode extends NodeBase {
  nodeType: "section";
  semantic: ReturnType<typeof readSemantic>;
  responsive: PerBreakpoint<NodeOverride>;
  children: PremiumContainerNode[];
}

interface ContainerNode<Mode extends PremiumContainerMode> extends NodeBase {
  nodeType: "container";
  mode: Mode;
  settings: PremiumContainerSettings<Mode>;
  responsive: PerBreakpoint<NodeOverride & { settings: Partial<PremiumContainerSettings<Mode>> }>;
  children: (PremiumContainerNode | PremiumElementNode)[];
}

export type PremiumContainerNode = ContainerNode<"flex"> | ContainerNode<"grid">;

interface ElementNode<Kind extends PremiumLayoutElementKind> extends NodeBase {
  nodeType: "element";
  kind: Kind;
  props: PremiumLayoutElementProps[Kind];
  responsive: PerBreakpoint<NodeOverride>;
}

export type PremiumElementNode = { [Kind in PremiumLayoutElementKind]: ElementNode<Kind> }[PremiumLayoutElementKind];

export type PremiumLayoutNode = PremiumSectionNode | PremiumContainerNode | PremiumElementNode;
export type PremiumLayoutNodeType = PremiumLayoutNode["nodeType"];
/** "root" is the tree itself. */
export type PremiumLayoutParentType = "root" | PremiumLayoutNodeType;

export const premiumLayoutLimits = {
  /** The number of levels, of which sections are the first. */
  maxDepth: 8,
  maxNodes: 120,
  maxChildren: 80,
  maxTextLength: LONGEST_LAYOUT_TEXT,
  maxLabelLength: 120,
  maxSerializedBytes: 160 * 1_024,
};

const readLimits = recordOf({
  maxDepth: wholeOf(2, 12, premiumLayoutLimits.maxDepth),
  maxNodes: wholeOf(1, premiumLayoutLimits.maxNodes, premiumLayoutLimits.maxNodes),
  maxSerializedBytes: wholeOf(
    16 * 1_024,
    premiumLayoutLimits.maxSerializedBytes,
    premiumLayoutLimits.maxSerializedBytes,
  ),
});

type LayoutLimits = Partial<ReturnType<typeof readLimits>>;

const MAY_HOLD: Record<PremiumLayoutParentType, readonly PremiumLayoutNodeType[]> = {
  root: ["section"],
  section: ["container"],
  container: ["container", "element"],
  element: [],
};

export function canNestPremiumLayoutNode(parent: PremiumLayoutParentType, child: PremiumLayoutNodeType): boolean {
  return MAY_HOLD[parent].includes(child);
}

/** Turns any value into a tree within its limits. What doesn't fit is left out. */
export function normalizePremiumLayoutTree(stored: unknown, limits?: LayoutLimits): PremiumLayoutTree {
  return limits ? readTree(stored, limits) : readUsualTree(stored);
}

const readUsualTree = readOnce((stored) => readTree(stored, {}));

function readTree(stored: unknown, limits: LayoutLimits): PremiumLayoutTree {
  const walk = startWalk(limits);
  const sections = readChildren(Array.isArray(stored) ? stored : toFields(stored).sections, "root", 0, walk);
  const tree: PremiumLayoutTree = { version: 1, sections: sections.filter((node) => node.nodeType === "section") };
  const size = EMPTY_TREE_BYTES + measureNodes(tree.sections);
  return size > walk.maxSerializedBytes ? fitTree(tree, size, walk.maxSerializedBytes) : tree;
}

/** Normalizes a node with its contents. Returns null when it isn't allowed in this parent. */
export function normalizePremiumLayoutNode(
  stored: unknown,
  parent: PremiumLayoutParentType = "root",
  limits: LayoutLimits = {},
): PremiumLayoutNode | null {
  return readNode(stored, parent, 1, startWalk(limits)) ?? null;
}

interface Walk extends Required<LayoutLimits> {
  ids: Set<string>;
  /** How many nodes have been accepted so far. */
  count: number;
}

const startWalk = (limits: LayoutLimits): Walk => ({ ...readLimits(limits), ids: new Set(), count: 0 });

function readChildren(
  stored: unknown,
  parent: PremiumLayoutParentType,
  level: number,
  walk: Walk,
): PremiumLayoutNode[] {
  return asArray(stored)
    .slice(0, premiumLayoutLimits.maxChildren)
    .flatMap((child) => readNode(child, parent, level + 1, walk) ?? []);
}

const readNodeType = choiceOf(["element", "section", "container"]);
const readSemantic = choiceOf(["section", "header", "main", "aside", "footer"]);
const LABELS = { section: "Seccion", container: "Contenedor", element: "Elemento" };

/** Reads a value that is stored under one of two names. */
const readEither = <Value>(read: Reader<Value>, ...given: unknown[]) =>
  read(given.find((value) => read(value) === value));

/**
 * Nodes that were already normalized. Only their place in the tree has to be checked, and they stay the same objects,
 * so that they needn't be drawn again.
 */
const readNodes = new WeakSet<object>();

/** Reads a node before its contents, so that the limit on a large tree cuts off its last nodes and not its first. */
function readNode(
  stored: unknown,
  parent: PremiumLayoutParentType,
  level: number,
  walk: Walk,
): PremiumLayoutNode | undefined {
  if (!isRecord(stored) || walk.count >= walk.maxNodes || level > walk.maxDepth) return undefined;
  const nodeType = readEither(readNodeType, stored.nodeType, stored.type);
  if (!canNestPremiumLayoutNode(parent, nodeType)) return undefined;

  walk.count++;
  const id = takeId(idOf(`${nodeType}-${walk.count + 1}`)(stored.id), walk.ids);
  const own = readNodes.has(stored) ? stored : readOwn(stored, nodeType);
  const children = nodeType === "element" ? undefined : readChildren(stored.children, nodeType, level, walk);
  if (own === stored && id === stored.id && (!children || isSameList(children, stored.children))) {
    return stored as unknown as PremiumLayoutNode;
  }
  const node = children ? { ...own, id, children } : { ...own, id };
  readNodes.add(node);
  return node as unknown as PremiumLayoutNode;
}

const isSameList = (nodes: PremiumLayoutNode[], stored: unknown) =>
  asArray(stored).length === nodes.length && nodes.every((node, index) => node === asArray(stored)[index]);

/** Reads everything in a node except its children. */
function readOwn(stored: Fields, nodeType: PremiumLayoutNodeType): Fields {
  const label = textOf(premiumLayoutLimits.maxLabelLength, LABELS[nodeType])(stored.label);
  const base = { id: "", nodeType, label, locked: flagOf(false)(stored.locked) };
  if (nodeType === "element") return { ...base, ...readElement(stored) };
  return { ...base, ...(nodeType === "section" ? readSection(stored) : readContainer(stored)) };
}

const readOverride = recordOf({ hidden: flagOf(false), style: normalizePremiumLayoutNodeStyle });
const readOverrides = perBreakpoint(readOverride);

function readSection({ semantic, style, responsive }: Fields) {
  return {
    semantic: readSemantic(semantic),
    style: normalizePremiumLayoutNodeStyle(style),
    responsive: readOverrides(responsive),
  };
}

function readContainer(stored: Fields) {
  const mode = readContainerMode(stored.mode);
  const settings = normalizePremiumContainerSettings(stored.settings, mode);
  const readScreen = (screen: unknown) => {
    const { hidden, style } = readOverride(screen);
    return { hidden, settings: readScreenSettings(toFields(screen).settings, settings, mode), style };
  };
  const style = normalizePremiumLayoutNodeStyle(stored.style);
  return { mode, settings, style, responsive: perBreakpoint(readScreen)(stored.responsive) };
}

function readElement({ kind: given, elementKind, props, style, responsive }: Fields) {
  const kind = readEither(readElementKind, given, elementKind);
  return {
    kind,
    props: readElementProps(props, kind),
    style: normalizePremiumLayoutNodeStyle(style),
    responsive: readOverrides(responsive),
  };
}

/** Returns how a container arranges its contents on one kind of screen. */
export function getPremiumContainerSettings(
  { settings, responsive }: PremiumContainerNode,
  breakpoint: PremiumBreakpoint,
): PremiumContainerSettings {
  if (breakpoint === "desktop") return settings;
  return { ...settings, ...responsive[breakpoint].settings } as PremiumContainerSettings;
}

const LONGEST_NUMBERED_ID = 95;

function takeId(id: string, taken: Set<string>): string {
  let free = id;
  for (let number = 2; taken.has(free); number++) {
    const suffix = `-${number}`;
    free = id.slice(0, LONGEST_NUMBERED_ID - suffix.length) + suffix;
  }
  taken.add(free);
  return free;
}

/** Removes the last and deepest nodes until the rest is small enough to be stored. */
function fitTree(whole: PremiumLayoutTree, wholeSize: number, maxBytes: number): PremiumLayoutTree {
  const tree = structuredClone(whole);
  let size = wholeSize;
  while (size > maxBytes && tree.sections.length > 0) {
    let siblings: PremiumLayoutNode[] = tree.sections;
    for (let last = siblings.at(-1); last && "children" in last && last.children.length > 0; last = siblings.at(-1)) {
      siblings = last.children;
    }
    const comma = siblings.length > 1 ? 1 : 0;
    size -= measurePremiumLayoutBytes(siblings.pop()) + comma;
  }
  return tree;
}

const EMPTY_TREE_BYTES = '{"version":1,"sections":[]}'.length;

/** Returns the size of the nodes as JSON, including the commas between them. */
const measureNodes = (nodes: readonly PremiumLayoutNode[]): number =>
  nodes.reduce((total, node) => total + measureNode(node), Math.max(0, nodes.length - 1));

const measureNode = rememberPerRecord((node: PremiumLayoutNode): number =>
  "children" in node
    ? measurePremiumLayoutBytes({ ...node, children: [] }) + measureNodes(node.children)
    : measurePremiumLayoutBytes(node),
);

/** Returns the size of the value in bytes, as it is stored. */
export function measurePremiumLayoutBytes(value: unknown): number {
  return getUtf8ByteLength(JSON.stringify(value ?? {}));
}

export function countPremiumLayoutNodes(stored: unknown): number {
  const count = (nodes: PremiumLayoutNode[]): number =>
    nodes.reduce((total, node) => total + 1 + ("children" in node ? count(node.children) : 0), 0);
  return count(normalizePremiumLayoutTree(stored).sections);
}

/** Returns the contents of a new free section. */
export function createDefaultPremiumLayoutTree(): PremiumLayoutTree {
  const title = {
    id: "layout-title",
    nodeType: "element",
    label: "Titulo",
    kind: "text",
    props: { as: "h2", text: "Bienvenidos a nuestra tienda", align: "left" },
  };
  const container = {
    id: "layout-container",
    nodeType: "container",
    label: "Contenedor principal",
    mode: "flex",
    settings: { direction: "column", gap: 16 },
    children: [title],
  };
  const section = { id: "layout-section", nodeType: "section", label: "Seccion libre", children: [container] };
  return normalizePremiumLayoutTree([section]);
}
