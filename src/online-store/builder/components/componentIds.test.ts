/*
 * Checks how names become component ids and which layout a use shows. The id cases run from plain
 * text to the registry, where ids already in use force a number; the last test walks the order of
 * fallback for layouts.
 */
import { expect, test } from "vitest";
import { createDefaultPremiumLayoutTree } from "../../../store-design/layoutTree";
import { resolvePremiumInstanceLayout, slugifyPremiumComponentId, uniquePremiumComponentId } from "./componentIds";

test.each([
  { name: "  Árbol de PRECIOS ¡ya!!", id: "arbol-de-precios-ya" },
  { name: "¡!", id: "componente" },
  { name: "a".repeat(100), id: "a".repeat(72) },
])("a component called $name has the id $id", ({ name, id }) => {
  // A name with nothing usable still gets an id, and 100 letters are cut to 72.
  expect(slugifyPremiumComponentId(name)).toBe(id);
});

test("two components of one name have their own ids", () => {
  const registry = { components: [{ id: "tarjeta" }, { id: "tarjeta-2" }] };
  expect(uniquePremiumComponentId(registry, "Tarjeta")).toBe("tarjeta-3");
});

test("a use shows its own layout before its component's", () => {
  const component = { id: "tarjeta", layout: createDefaultPremiumLayoutTree() };
  const registry = { components: [component] };
  const own = { sections: [{ id: "own", nodeType: "section" }] };
  const use = { componentId: "tarjeta" };
  const readTop = (instance: object | null) => resolvePremiumInstanceLayout(registry, instance)?.sections[0]?.id;
  expect(readTop({ ...use, layout: own })).toBe("own");
  // A stored layout without sections counts as none, so the next candidate is taken.
  expect(readTop({ ...use, layout: { sections: [] }, resolvedLayout: own })).toBe("own");
  expect(readTop(use)).toBe("layout-section");
  expect(readTop({ componentId: "gone" })).toBeUndefined();
  expect(readTop(null)).toBeUndefined();
});
