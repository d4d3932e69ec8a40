/*
 * Exercises the life of a component in a registry: deriving what uses may change, creating,
 * restructuring, adding variants, refusing and detaching. The operations return a new registry
 * instead of changing the one they are given, so each test passes the registry and definition from
 * one result on to the next call. The helpers at the top build small layouts, so that a case
 * states only the elements that matter to it.
 */
import { expect, test } from "vitest";
import { createPremiumComponentInstance } from "../../../store-design/componentInstances";
import { getPremiumComponentDefinition, type PremiumComponentRegistry } from "../../../store-design/components";
import { normalizePremiumLayoutTree } from "../../../store-design/layoutTree";
import { derivePremiumComponentContract, listMissingSlots } from "./componentContract";
import { addVariant, createComponent, detachInstance, replaceStructure, setVariantValue } from "./componentLibrary";

/**
 * Wraps the elements in one section and one container, then normalizes them, which fills in what
 * the short literals leave out.
 */
const layoutOf = (...children: object[]) =>
  normalizePremiumLayoutTree([{ nodeType: "section", children: [{ id: "box", nodeType: "container", children }] }]);
const text = (id: string, words = id) => ({ id, kind: "text", props: { text: words } });
const slot = (slotId: string) => ({ id: `place-${slotId}`, kind: "slot", props: { slotId, emptyLabel: "Ofertas" } });

const empty: PremiumComponentRegistry = { version: 1, components: [] };
/**
 * Throws on a refusal, so that a test which needs a component stops with the reason and gets a
 * definition that can't be null.
 */
function create(layout: ReturnType<typeof layoutOf>, registry = empty, name = "Tarjeta") {
  const { definition, ...change } = createComponent(registry, name, layout);
  if (!definition) throw new Error(change.refusal);
  return { ...change, definition };
}

test("uses may change the first text, picture and button of a layout, and fill its places", () => {
  // 60 lines of 19 characters, less the trimmed last break, make 1139. That is above the usual
  // 500, so the property's maximum length has to grow with the text.
  const long = "Pan de masa madre.\n".repeat(60).trim();
  const layout = layoutOf(
    text("a", long),
    text("b"),
    { id: "go", kind: "button", props: {} },
    slot("more"),
    slot("more"),
  );
  const { properties, bindings, slots } = derivePremiumComponentContract(layout);
  expect(properties).toMatchObject([
    { id: "text", defaultValue: long },
    { id: "buttonLabel", defaultValue: "Boton" },
    { id: "buttonHref", defaultValue: "#" },
  ]);
  // Only "a" is bound although "b" is a text too: the first element of a kind wins. The one button
  // yields two bindings, for its label and its destination.
  expect(bindings.map(({ nodeId, target }) => `${nodeId} ${target}`)).toEqual([
    "a props.text",
    "go props.label",
    "go props.href",
  ]);
  // Both places share the id "more", so they count as one slot.
  expect(slots).toMatchObject([{ id: "more", label: "Ofertas", maxItems: 12 }]);
  // A text that is longer than usual isn't cut, and keeps its lines.
  expect(create(layout).definition.properties[0]?.defaultValue).toBe(long);
});

test("components of one name have their own ids, and one without a name is called something", () => {
  const first = create(layoutOf(text("a")));
  // The second component goes into the registry that the first call returned; with the empty one,
  // "tarjeta" would still be free.
  const { definition } = create(layoutOf(text("a")), first.registry);
  expect([first.definition.id, definition.id]).toEqual(["tarjeta", "tarjeta-2"]);
  expect(create(layoutOf(), empty, " ").definition).toMatchObject({
    name: "Componente global",
    revision: 1,
    defaultVariantId: "base",
  });
});

test("a new structure keeps what its uses set, and no text takes the words of another", () => {
  const { registry, definition } = create(layoutOf(text("title", "Hoy"), slot("more")));
  expect(listMissingSlots(definition, layoutOf(text("title"))).map(({ label }) => label)).toEqual(["Ofertas"]);

  // The new text stands before the title. Picking the first text without regard to the known
  // binding would move the property to "above".
  const wider = layoutOf(text("above", "Nuevo"), text("title", "Mañana"), slot("more"), { id: "pic", kind: "image" });
  const { definition: changed, refusal } = replaceStructure(registry, definition, wider);
  expect(refusal).toBe("");
  // The picture adds its address and its alternative text, hence two further properties after the
  // text.
  expect(changed).toMatchObject({ revision: 2, properties: [{ id: "text", defaultValue: "Mañana" }, {}, {}] });
  expect(changed?.bindings.filter(({ propertyId }) => propertyId === "text")).toMatchObject([{ nodeId: "title" }]);
  // When a component's text is gone, its property takes the next text.
  const other = replaceStructure(registry, definition, layoutOf(text("other"), slot("more"))).definition;
  // The node "title" no longer exists, so its binding is dropped and the derived one for "other"
  // takes its place.
  expect(other?.bindings).toMatchObject([{ nodeId: "other" }]);
  expect(other?.properties).toMatchObject([{ defaultValue: "other" }]);
});

test("a variant sets what the component leaves open, until it is reset", () => {
  const { registry, definition } = create(layoutOf(text("title", "Hoy")));
  const added = addVariant(registry, definition, " Oscura ");
  // The same name again gets its own id, since ids have to tell the variants of a component apart.
  const again = addVariant(added.registry, added.definition ?? definition, "Oscura");
  expect([added.variantId, again.variantId]).toEqual(["oscura", "oscura-2"]);
  const set = setVariantValue(again.registry, again.definition ?? definition, "oscura", "text", "Rebajas");
  // Index 1 is "oscura", as the base variant from creation comes first.
  expect(set.definition?.variants[1]?.propertyValues).toEqual({ text: "Rebajas" });
  const reset = setVariantValue(set.registry, set.definition ?? definition, "oscura", "text");
  // Creation gives revision 1, and two variants, one value and one reset add four. The reset
  // removes the key itself rather than storing an empty value.
  expect(reset.definition).toMatchObject({ revision: 5, variants: [{}, { propertyValues: {} }, {}] });
});

/**
 * Texts of 4,200 characters each: nine make 37,800 and twenty make 84,000, which lets the cases
 * below reach the size limits with few elements.
 */
const words = (count: number) => Array.from({ length: count }, (_, n) => text(`t${n}`, "a".repeat(4_200)));
/**
 * Each round starts from the registry of the round before. A refusal here would go unnoticed,
 * because the registry then comes back as it was.
 */
const fill = (count: number, layout = layoutOf(text("a"))) =>
  Array.from({ length: count }).reduce<PremiumComponentRegistry>(
    (registry) => createComponent(registry, "Tarjeta", layout).registry,
    empty,
  );

test.each([
  { name: "a 25th component", registry: fill(24), layout: layoutOf(text("a")), reason: "el máximo" },
  {
    name: "one too many for them all",
    registry: fill(5, layoutOf(...words(9))),
    layout: layoutOf(...words(9)),
    reason: "todo el espacio",
  },
  {
    name: "one that would lose its last texts",
    registry: empty,
    layout: layoutOf(...words(20)),
    reason: "perdería contenido",
  },
])("$name is refused whole, with a reason", ({ registry, layout, reason }) => {
  const change = createComponent(registry, "Otra", layout);
  expect(change.refusal).toContain(reason);
  // The registry must come back with its old contents, and there is no definition because the
  // refused id was never written.
  expect(change).toMatchObject({ registry, definition: null });
});

test("a 13th variant is refused, and the component stays at its version", () => {
  let { registry, definition } = create(layoutOf(text("a")));
  // The base variant is the first, so counting starts at 2 and the round for 13 is the one
  // refused.
  for (let count = 2; count <= 13; count++) {
    const change = addVariant(registry, definition, `Variante ${count}`);
    expect(change.refusal !== "").toBe(count === 13);
    registry = change.registry;
    definition = change.definition ?? definition;
  }
  // Eleven accepted variants on top of revision 1 give 12; the refused one must not raise it.
  expect(getPremiumComponentDefinition(registry, definition.id)).toMatchObject({ revision: 12 });
});

test("a use whose component is gone goes its own way with what it shows", () => {
  const { definition } = create(layoutOf(text("a")));
  const instance = createPremiumComponentInstance(definition);
  const shown = layoutOf(text("kept"));
  // The registry is empty, so the layout can only come from the third argument.
  expect(detachInstance(empty, instance, shown)).toMatchObject({
    status: "detached",
    sourceComponentId: "tarjeta",
    layout: shown,
  });
});
