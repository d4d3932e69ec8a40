/*
 * Feeds raw objects to the layout reader and checks the normalized tree that comes out. Small
 * builders make sections, containers and texts with most fields absent, so the reader's defaults
 * are exercised as well. The cases go from nesting and ids to single fields, settings per screen,
 * object identity after an edit, and the limits on depth, count and bytes. Several tests read a
 * result a second time, since normalizing must leave its own output unchanged.
 */
import { expect, test } from "vitest";
import {
  countPremiumLayoutNodes,
  createDefaultPremiumLayoutTree,
  getPremiumContainerSettings,
  measurePremiumLayoutBytes,
  normalizePremiumLayoutNode,
  normalizePremiumLayoutTree,
  type PremiumContainerNode,
  type PremiumLayoutNode,
  type PremiumSectionNode,
  premiumLayoutLimits,
} from "./layoutTree";

const section = (...children: object[]) => ({ nodeType: "section", children });
const container = (...children: object[]) => ({ nodeType: "container", children });
/**
 * Without a nodeType the reader falls back to "element", so this needs only a kind.
 */
const text = (words: string, rest = {}) => ({ kind: "text", props: { text: words }, ...rest });

/**
 * The parent must be "container", because the default parent, the root, accepts only sections and
 * would give null here.
 */
const readElement = (stored: object) => normalizePremiumLayoutNode(stored, "container");
/**
 * Lists a parent before its children, the same order in which the reader hands out ids.
 */
const listIds = (nodes: PremiumLayoutNode[]): string[] =>
  nodes.flatMap((node) => [node.id, ...("children" in node ? listIds(node.children) : [])]);

test("a tree holds only what may stand where it stands, each under a name of its own", () => {
  const tree = normalizePremiumLayoutTree([
    text("at the top"),
    container(text("no section around it")),
    section(text("in no container"), container(text("a", { id: "hero" }), text("b", { id: "hero" }))),
    { type: "section", id: "-a", children: [container({ ...text("c"), id: "x".repeat(120) })] },
  ]);
  // A generated number is one more than the count of accepted nodes, so refused nodes use none:
  // the first section is node 1 and becomes "section-2". The second "hero" gets a suffix, and "-a"
  // gives way to a generated id.
  expect(listIds(tree.sections)).toEqual([
    ...["section-2", "container-3", "hero", "hero-2"],
    ...["section-6", "container-7", "x".repeat(96)],
  ]);
  // The clone consists of new objects, so each node is read in full again instead of being
  // recognized as already normalized.
  expect(normalizePremiumLayoutTree(structuredClone(tree))).toEqual(tree);
});

test.each([
  {
    given: text(" Lunes\r\n\nmartes\tcerrado\n", { label: "Dos\nlíneas" }),
    read: { label: "Dos líneas", props: { text: "Lunes\n\nmartes cerrado", as: "p" } },
  },
  { given: { kind: "text" }, read: { label: "Elemento", props: { text: "" } } },
  { given: { kind: "video", label: "" }, read: { kind: "text", label: "" } },
  {
    given: { elementKind: "button", props: { href: "javascript:alert(1)" } },
    read: { props: { href: "#", label: "Boton" } },
  },
  { given: { kind: "image", props: { src: "data:image/png,a" } }, read: { props: { src: "" } } },
  { given: { kind: "link", props: { href: "TEL:300" } }, read: { props: { href: "TEL:300" } } },
  { given: { kind: "productCollection", props: { limit: "", columns: 9 } }, read: { props: { limit: 1, columns: 6 } } },
  { given: text("", { style: { color: "$color.primary", padding: { top: 999 } } }), read: { style: { color: "" } } },
  {
    given: { ...container(), mode: "grid", settings: { columns: 3.6, gap: 10, direction: "column" } },
    read: { settings: { columns: 4, minColumnWidth: 240, gap: 10, rowGap: 10, align: "stretch" } },
  },
])("reads $given", ({ given, read }) => {
  expect(readElement(given)).toMatchObject(read);
});

/**
 * Holds every flex setting, since only a complete set counts as the older format, in which values
 * equal to the computer's are dropped.
 */
const COLUMN = { direction: "column", wrap: "wrap", justify: "start", align: "stretch", gap: 40 };

test.each([
  { stored: undefined, own: {}, name: "nothing of its own" },
  { stored: { gap: 8, columns: 2 }, own: { gap: 8 }, name: "a distance of its own" },
  { stored: { gap: 40 }, own: { gap: 40 }, name: "the same distance as now" },
  { stored: { ...COLUMN, gap: 8 }, own: { gap: 8 }, name: "all settings, as older versions stored them" },
])("a phone with $name follows the computer in the rest, also later", ({ stored, own }) => {
  const responsive = { mobile: { settings: stored } };
  const read = readElement({ ...container(), settings: { direction: "column", gap: 40 }, responsive });
  expect(read?.responsive.mobile).toMatchObject({ settings: own });
  // Spreading makes a new object, so the changed settings are read again. A phone that stored gap
  // 40 keeps it while the computer moves to 60.
  const later = readElement({ ...read, settings: { ...COLUMN, direction: "row", gap: 60 } }) as PremiumContainerNode;
  expect(getPremiumContainerSettings(later, "mobile")).toEqual({ ...COLUMN, direction: "row", gap: 60, ...own });
  expect(getPremiumContainerSettings(later, "desktop")).toMatchObject({ gap: 60 });
});

test("what an edit doesn't touch stays the same object, under the same limits", () => {
  const tree = normalizePremiumLayoutTree([section(container(text("a")), container(text("b")))]);
  const [top] = tree.sections as [PremiumSectionNode];
  const [first, second] = top.children as [PremiumContainerNode, PremiumContainerNode];
  const edited = normalizePremiumLayoutTree([{ ...top, children: [{ ...first, label: "Otra" }, second, second] }]);
  expect(edited.sections[0]?.children[1]).toBe(second);
  // The repeated container needs a new id, so it becomes a copy, while its first occurrence keeps
  // its identity.
  expect(edited.sections[0]?.children[2]).toMatchObject({ id: `${second.id}-2`, children: [{ props: { text: "b" } }] });
  // The section, the first container and its text use up the three nodes, so the second container
  // is left out.
  expect(normalizePremiumLayoutTree([top], { maxNodes: 3 }).sections[0]?.children).toMatchObject([{ children: [{}] }]);
  expect(top.children).toHaveLength(2);
});

test("what goes beyond the limits is left out", () => {
  const nested = (levels: number): object => (levels > 0 ? container(nested(levels - 1)) : text("end"));
  // One section, six containers and the text fill all eight levels. With seven containers the text
  // would be on level nine and is dropped.
  expect(countPremiumLayoutNodes([section(nested(6))])).toBe(8);
  expect(countPremiumLayoutNodes([section(nested(7))])).toBe(8);

  const many = Array.from({ length: 100 }, () => text("a"));
  // 80 of the 100 texts remain, plus the section and the container.
  expect(countPremiumLayoutNodes([section(container(...many))])).toBe(82);
  expect(countPremiumLayoutNodes([section(container(...many), container(...many))])).toBe(premiumLayoutLimits.maxNodes);

  // Each "ñ" takes two bytes in UTF-8, so one text exceeds 10,000 bytes and the byte limit is
  // reached long before the node limit.
  const long = Array.from({ length: 60 }, () => text("ñ".repeat(5_000)));
  const tree = normalizePremiumLayoutTree([section(container(...long)), section(container(...long))]);
  const size = measurePremiumLayoutBytes(tree);
  expect(size).toBeLessThanOrEqual(premiumLayoutLimits.maxSerializedBytes);
  // A limit equal to the exact size must remove nothing, which shows that the sum per node matches
  // the real JSON. One byte less costs exactly one text.
  expect(normalizePremiumLayoutTree({ ...tree }, { maxSerializedBytes: size })).toEqual(tree);
  expect(countPremiumLayoutNodes(normalizePremiumLayoutTree({ ...tree }, { maxSerializedBytes: size - 1 }))).toBe(
    countPremiumLayoutNodes(tree) - 1,
  );
  expect(size).toBeGreaterThan(premiumLayoutLimits.maxSerializedBytes - 12_000);
  // The second section lost all its contents and was removed, too.
  expect(tree.sections).toHaveLength(1);
  expect(measurePremiumLayoutBytes(undefined)).toBe(2);
});

test("a new free section holds its title in one column", () => {
  const tree = createDefaultPremiumLayoutTree();
  expect(listIds(tree.sections)).toEqual(["layout-section", "layout-container", "layout-title"]);
  const [container] = tree.sections[0]?.children ?? [];
  // The phone has no settings of its own, so these come from the computer's.
  expect(container && getPremiumContainerSettings(container, "mobile")).toMatchObject({ direction: "column", gap: 16 });
});
