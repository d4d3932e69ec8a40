import { expect, test } from "vitest";
import {
  countPremiumLayoutNodes,
  createDefaultPremiumLayoutTree,
  measurePremiumLayoutBytes,
  normalizePremiumLayoutNode,
  normalizePremiumLayoutTree,
  type PremiumLayoutNode,
  premiumLayoutLimits,
} from "./layoutTree";

const section = (...children: object[]) => ({ nodeType: "section", children });
const container = (...children: object[]) => ({ nodeType: "container", children });
const text = (words: string, rest = {}) => ({ kind: "text", props: { text: words }, ...rest });

const readElement = (stored: object) => normalizePremiumLayoutNode(stored, "container");
const listIds = (nodes: PremiumLayoutNode[]): string[] =>
  nodes.flatMap((node) => [node.id, ...("children" in node ? listIds(node.children) : [])]);

test("a tree holds only what may stand where it stands, each under a name of its own", () => {
  const tree = normalizePremiumLayoutTree([
    text("at the top"),
    container(text("no section around it")),
    section(text("in no container"), container(text("a", { id: "hero" }), text("b", { id: "hero" }))),
    { type: "section", id: "-a", children: [container({ ...text("c"), id: "x".repeat(120) })] },
  ]);
  expect(listIds(tree.sections)).toEqual([
    ...["section-2", "container-3", "hero", "hero-2"],
    ...["section-6", "container-7", "x".repeat(96)],
  ]);
  expect(normalizePremiumLayoutTree(structuredClone(tree))).toEqual(tree);
});

test.each([
  { given: text("una\nlínea"), read: { label: "Elemento", props: { text: "una línea", as: "p" } } },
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

test("a column stays a column on a phone, also where the phone has its own distances", () => {
  const responsive = { tablet: { settings: { gap: 8 } } };
  const column = readElement({ ...container(), settings: { direction: "column", gap: 40 }, responsive });
  expect(column?.responsive).toMatchObject({
    tablet: { settings: { direction: "column", gap: 8 } },
    mobile: { settings: { direction: "column", gap: 40 } },
  });
});

test("what goes beyond the limits is left out", () => {
  const nested = (levels: number): object => (levels > 0 ? container(nested(levels - 1)) : text("end"));
  expect(countPremiumLayoutNodes([section(nested(6))])).toBe(8);
  expect(countPremiumLayoutNodes([section(nested(7))])).toBe(8);

  const many = Array.from({ length: 100 }, () => text("a"));
  expect(countPremiumLayoutNodes([section(container(...many))])).toBe(82);
  expect(countPremiumLayoutNodes([section(container(...many), container(...many))])).toBe(premiumLayoutLimits.maxNodes);

  const long = Array.from({ length: 60 }, () => text("ñ".repeat(5_000)));
  const tree = normalizePremiumLayoutTree([section(container(...long)), section(container(...long))]);
  const size = measurePremiumLayoutBytes(tree);
  expect(size).toBeLessThanOrEqual(premiumLayoutLimits.maxSerializedBytes);
  expect(size).toBeGreaterThan(premiumLayoutLimits.maxSerializedBytes - 12_000);
  // The second section was emptied, and went too.
  expect(tree.sections).toHaveLength(1);
  expect(measurePremiumLayoutBytes(undefined)).toBe(2);
});

test("a new free section holds its title in one column", () => {
  const tree = createDefaultPremiumLayoutTree();
  expect(listIds(tree.sections)).toEqual(["layout-section", "layout-container", "layout-title"]);
  expect(tree.sections[0]?.children[0]?.responsive.mobile.settings).toMatchObject({ direction: "column", gap: 16 });
});
