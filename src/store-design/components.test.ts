/*
 * Pins down how components and their uses behave when data is odd, repeated or too large. The
 * first tests send raw definitions and registries through normalization. The later ones share a
 * "card" component and follow its uses from creation through edits and a newer revision to
 * detaching. They can share one registry because a write returns its result and leaves the given
 * registry as it is.
 */
import { expect, test } from "vitest";
import {
  createPremiumComponentInstance,
  detachPremiumComponentInstance,
  getPremiumComponentInstanceStatus,
  normalizePremiumComponentInstanceAgainstRegistry,
  resolvePremiumComponentInstance,
  updatePremiumComponentInstance,
} from "./componentInstances";
import {
  getPremiumComponentDefinition,
  normalizePremiumComponentDefinition,
  normalizePremiumComponentRegistry,
  upsertPremiumComponentDefinition,
} from "./components";
import { measurePremiumLayoutBytes } from "./layoutTree";

/**
 * Wraps the nodes in one section with one container, the depth at which show and the size test
 * read them back.
 */
const layoutOf = (...children: object[]) => [
  { nodeType: "section", children: [{ id: "box", nodeType: "container", children }] },
];
const text = (id: string, words = "") => ({ id, kind: "text", props: { text: words } });
/** Creates texts that take about this many bytes. */
const wordsOf = (bytes: number, id: string) =>
  Array.from({ length: Math.floor(bytes / 5_000) }, (_, index) => text(`${id}-${index}`, "a".repeat(4_200)));

// Only the listed fields are compared. A maximum below the minimum is raised to it, so 10 and 5
// give a maximum of 10, and the default of 7 is then clamped up to 10. A select without a default
// takes its first option.
test.each([
  { given: { type: "date" }, read: { type: "text", defaultValue: "", id: "property-1", label: "Propiedad 1" } },
  { given: { type: "number", min: 10, max: 5, defaultValue: 7 }, read: { max: 10, defaultValue: 10 } },
  { given: { type: "number", min: 500, defaultValue: 700 }, read: { max: 100, defaultValue: 100 } },
  { given: { type: "number", min: 5 }, read: { defaultValue: 0 } },
  {
    given: { type: "select", options: ["S", "M"] },
    read: { options: [{ id: "S", label: "S" }, { id: "M" }], defaultValue: "S" },
  },
  { given: { type: "color", defaultValue: "$color.primary" }, read: { defaultValue: "" } },
  { given: { type: "url", defaultValue: "javascript:alert(1)" }, read: { defaultValue: "" } },
])("reads the property $given", ({ given, read }) => {
  expect(normalizePremiumComponentDefinition({ properties: [given] }).properties[0]).toMatchObject(read);
});

test("repeated names are counted on, slots take what they may, and bindings lead somewhere", () => {
  const definition = normalizePremiumComponentDefinition({
    properties: [{ id: "x" }, { id: "x" }, { id: "x" }],
    variants: [{ id: "v" }, { id: "v" }, { id: "v", propertyValues: { x: "hola", y: 1 } }],
    slots: [{ accepts: ["slot", "video"], maxItems: 30, minItems: 40, defaultNodes: [text("a"), { kind: "image" }] }],
    bindings: [
      { nodeId: "title", target: "props.text", propertyId: "x-3" },
      { nodeId: "title", target: "props.title", propertyId: "x" },
      { nodeId: "title", target: "props.text", propertyId: "y" },
    ],
  });
  expect(definition.properties.map(({ id }) => id)).toEqual(["x", "x-2", "x-3"]);
  expect(definition.variants.map(({ id }) => id)).toEqual(["v", "v-2", "v-2-3"]);
  // The value for "y" is dropped, since no property has that id.
  expect(definition.variants[2]?.propertyValues).toEqual({ x: "hola" });
  // Neither "slot" nor "video" is known as slot content, so the slot accepts text, and the image
  // goes. The maximum of 30 is cut to 24, and the minimum of 40 then to that maximum.
  expect(definition.slots[0]).toMatchObject({
    accepts: ["text"],
    maxItems: 24,
    minItems: 24,
    defaultNodes: [{ id: "a" }],
  });
  expect(definition.slots[0]?.defaultNodes).toHaveLength(1);
  // The second binding has a target that isn't listed, and the third names a property that doesn't
  // exist.
  expect(definition.bindings).toEqual([{ nodeId: "title", target: "props.text", propertyId: "x-3" }]);
  // Normalizing a result again must change nothing. If "x-3" were renamed on a second reading, the
  // binding to it would break.
  expect(normalizePremiumComponentDefinition(structuredClone(definition))).toEqual(definition);
});

test("a component that is too large loses its variants and slots, not its layout", () => {
  const layout = layoutOf(...wordsOf(50_000, "a"));
  // The layout has 10 texts of 4,200 letters, 42,000 in all. Three slots with 8 such texts each
  // add 100,800, which passes the limit of 131,072 bytes even after a variant is dropped, so a
  // slot has to go too.
  const slots = ["1", "2", "3"].map((id) => ({ id, maxItems: 24, defaultNodes: wordsOf(40_000, id) }));
  const definition = normalizePremiumComponentDefinition({ layout, slots, variants: [{ id: "v" }, { id: "w" }] });
  expect(definition.layout.sections[0]?.children[0]?.children).toHaveLength(10);
  expect(definition.variants).toHaveLength(1);
  expect(definition.slots.length).toBeLessThan(3);
  expect(measurePremiumLayoutBytes(definition)).toBeLessThanOrEqual(128 * 1_024);
});

test("a registry keeps what fits, and a component without room there takes nobody else's", () => {
  const large = (id: string) => ({ id, layout: layoutOf(...wordsOf(55_000, id)) });
  const full = normalizePremiumComponentRegistry({
    components: [...["a", "b", "c", "d", "e"].map(large), { id: "a" }, { id: "small" }],
  });
  // The fifth large component would pass the registry's limit and is skipped, but the two small
  // ones after it still fit. The second "a" is renamed to "a-2".
  expect(full.components.map(({ id }) => id)).toEqual(["a", "b", "c", "d", "a-2", "small"]);
  // toBe asks for the very same object, so a refused write must hand back the registry that it was
  // given.
  expect(upsertPremiumComponentDefinition(full, large("e"))).toBe(full);
  // This id exists, but its larger version no longer fits behind the first four.
  expect(upsertPremiumComponentDefinition(full, large("a-2"))).toBe(full);

  const many = { components: Array.from({ length: 30 }, (_, index) => ({ id: `c${index}` })) };
  // Only 24 of the 30 are read, so "new" would be the 25th and is refused.
  expect(upsertPremiumComponentDefinition(many, { id: "new" }).components).toHaveLength(24);
  // The component is replaced in its place, and its revision goes from 1 to 2.
  const renamed = upsertPremiumComponentDefinition(many, { id: "c3", name: "Tarjeta" });
  expect(renamed.components[3]).toMatchObject({ name: "Tarjeta", revision: 2 });
});

/**
 * The slot's default text repeats the id "title", and the property "limit" holds words where a
 * number belongs. Both show what normalizing does after the layout is filled.
 */
const card = {
  id: "card",
  layout: layoutOf(
    text("title", "?"),
    { id: "goods", kind: "productCollection" },
    { kind: "slot", props: { slotId: "more" } },
  ),
  properties: [
    { id: "title", defaultValue: "Hola" },
    { id: "limit", type: "text", defaultValue: "muchos" },
  ],
  variants: [{ id: "sale", propertyValues: { title: "Rebajas" } }],
  slots: [{ id: "more", maxItems: 3, defaultNodes: [text("title", "usual")] }],
  bindings: [
    { nodeId: "title", target: "props.text", propertyId: "title" },
    { nodeId: "goods", target: "props.limit", propertyId: "limit" },
  ],
};
const registry = normalizePremiumComponentRegistry({ components: [card] });
const definition = getPremiumComponentDefinition(registry, "card");
/**
 * Gives an empty list when the use resolves to an empty layout.
 */
const show = (instance: unknown) =>
  resolvePremiumComponentInstance(registry, instance).layout.sections[0]?.children[0]?.children ?? [];

test("a use shows its own values over the variant's, and its own contents in the slots", () => {
  const plain = createPremiumComponentInstance(definition);
  // The only variant is also the default, so its "Rebajas" hides the property's "Hola". The slot's
  // own "title" keeps its text, as bindings don't reach into slots.
  expect(show(plain)).toMatchObject([
    { props: { text: "Rebajas" } },
    { props: { limit: 12 } },
    { id: "title-2", props: { text: "usual" } },
  ]);

  const slots = { more: Array.from({ length: 30 }, (_, index) => text(`n${index}`)), other: [] };
  // The component has no "color" property and no "other" slot, so both are dropped, and maxItems
  // cuts the 30 texts to 3.
  const own = createPremiumComponentInstance(definition, { props: { title: "Nuevo", color: "red" }, slots });
  expect(own).toMatchObject({ instanceId: "instance-card", variantId: "sale", componentRevision: 1 });
  expect(own.props).toEqual({ title: "Nuevo" });
  expect(show(own).map(({ id }) => id)).toEqual(["title", "goods", "n0", "n1", "n2"]);
  expect(show(own)[0]).toMatchObject({ props: { text: "Nuevo" } });
  // The explicit empty list hides the default nodes, which leaves the title and the goods.
  expect(show(updatePremiumComponentInstance(definition, own, { slots: { more: [] } }))).toHaveLength(2);
});

test("a use falls behind its component, catches up, or goes its own way", () => {
  const instance = createPremiumComponentInstance(definition);
  const changed = upsertPremiumComponentDefinition(registry, { ...card, name: "Otra" });
  const edited = updatePremiumComponentInstance(getPremiumComponentDefinition(changed, "card"), instance, {
    props: {},
  });
  // The edit was made with revision 2 of the component but keeps the use at 1. That matches the
  // old registry and not the changed one.
  expect(getPremiumComponentInstanceStatus(registry, edited)).toBe("current");
  expect(getPremiumComponentInstanceStatus(changed, edited)).toBe("outdated");
  const caughtUp = normalizePremiumComponentInstanceAgainstRegistry(changed, edited);
  expect(getPremiumComponentInstanceStatus(changed, caughtUp)).toBe("current");

  const detached = detachPremiumComponentInstance(changed, instance);
  // The use was made at revision 1, but its frozen layout comes from revision 2.
  expect(detached).toMatchObject({ detached: true, sourceComponentId: "card", sourceComponentRevision: 2 });
  expect(getPremiumComponentInstanceStatus(undefined, detached)).toBe("detached");
  expect(resolvePremiumComponentInstance(undefined, detached)).toMatchObject({
    status: "detached",
    layout: detached.layout,
  });

  expect(getPremiumComponentInstanceStatus({}, instance)).toBe("missing");
  // Without a component there is no layout to keep, so no detached use is made.
  expect(detachPremiumComponentInstance({}, instance)).toEqual({
    status: "missing_component",
    layout: { version: 1, sections: [] },
  });
});
