/*
 * Checks the components panel and the field for a single property from the outside: the tests
 * render, type and click, then read the texts, the field values and what the callbacks were given.
 * Callbacks write to the shared list told, which is emptied before each test, and open keeps the
 * last normalised registry in a shared variable. The panel doesn't store the registry itself, so
 * open renders it again after a registry change, as a parent would.
 */
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import {
  createPremiumComponentInstance,
  type PremiumComponentInstance,
} from "../../../store-design/componentInstances";
import type { PremiumComponentProperty, PremiumComponentValue } from "../../../store-design/componentProperties";
import {
  normalizePremiumComponentDefinition,
  normalizePremiumComponentRegistry,
  type PremiumComponentRegistry,
} from "../../../store-design/components";
import { createDefaultPremiumLayoutTree, type PremiumLayoutTree } from "../../../store-design/layoutTree";
import {
  click,
  find,
  findButton,
  insert,
  prepareTestPage,
  type TextField,
} from "../../../ui/controls/testing/testPage";
import { PremiumComponentPropertyField } from "./PremiumComponentPropertyField";
import { PremiumGlobalComponentsPanel } from "./PremiumGlobalComponentsPanel";

const show = prepareTestPage();
const layout = createDefaultPremiumLayoutTree();
let registry: PremiumComponentRegistry;
let told: unknown[];

beforeEach(() => {
  told = [];
});

/**
 * Renders the panel with the normalised components. A registry change leads back here with the
 * changed components, while the selection and the layout stay the same. told isn't emptied here,
 * so its entries add up when one test calls this several times.
 */
function open(
  components: object[],
  selectedInstance?: PremiumComponentInstance,
  sourceLayout: PremiumLayoutTree = layout,
) {
  registry = normalizePremiumComponentRegistry({ components });
  show(
    <PremiumGlobalComponentsPanel
      registry={registry}
      selectedInstance={selectedInstance}
      sourceLayout={sourceLayout}
      onRegistryChange={(changed, { type }) => {
        told.push(type);
        open(changed.components, selectedInstance, sourceLayout);
      }}
      onInsertInstance={({ instanceId }) => told.push(instanceId)}
      onInstanceChange={(_, { type }) => told.push(type)}
      onDetach={({ sourceComponentId }) => told.push(sourceComponentId)}
    />,
  );
}

/**
 * Selects the old text first, so that the inserted text replaces it. The field keeps the focus,
 * because leaving it is a step of its own that a test may want to check.
 */
function type(field: TextField, text: string): void {
  act(() => field.focus());
  act(() => field.select());
  insert(field, text);
}

const readPage = () => document.body.textContent ?? "";

test("a name stays where there is no room for another component, with the reason", () => {
  // One place is left below the limit of 24: Banner becomes number 24, and Otro banner is refused.
  const components = Array.from({ length: 23 }, (_, place) => ({ id: `c${place}`, name: `Tarjeta ${place}` }));
  open(components);
  // Looked up once and used across several renders, so the same input has to stay mounted when the
  // registry changes.
  const name = find<TextField>('[aria-label="Nombre del nuevo componente"]');
  type(name, "Banner");
  click(findButton("Crear"));
  expect(name.value).toBe("");
  expect(readPage()).toContain("Banner se agregó a componentes globales.");
  type(name, "Otro banner");
  click(findButton("Crear"));
  expect(name.value).toBe("Otro banner");
  expect(readPage()).toContain("«Otro banner» no se agregó: ya tienes 24 componentes globales");
  // The refusal has to clear the earlier announcement as well, or a success would still be read
  // out beside the warning.
  expect(readPage()).not.toContain("Banner se agregó");
  expect(registry.components).toHaveLength(24);
});

test("a structure is replaced once its owner has confirmed it, and never from a linked use or without a place", () => {
  const card = { id: "tarjeta", name: "Tarjeta", layout };
  open([card]);
  click(findButton("Actualizar estructura"));
  // The first click only asks for confirmation, so no callback may have run yet.
  expect(told).toEqual([]);
  click(findButton("Confirmar actualización"));
  expect(told).toEqual(["update-layout"]);
  expect(registry.components[0]?.revision).toBe(2);

  open([card], createPremiumComponentInstance(card));
  expect(findButton("Actualizar estructura").disabled).toBe(true);
  expect(readPage()).toContain("Una instancia vinculada no puede reemplazar su propia definición.");
  // No use is selected now, so the slot that the layout lacks is what disables the button.
  open([{ ...card, slots: [{ id: "mas", label: "Ofertas" }] }]);
  expect(findButton("Actualizar estructura").disabled).toBe(true);
  expect(readPage()).toContain("no contiene los slots Ofertas.");
});

test("a use whose component is gone can still go its own way", () => {
  // The registry is empty, but the default layout is still passed in, and detaching needs only
  // that and the use. The id that is told comes from the use.
  open([], createPremiumComponentInstance({ id: "tarjeta" }));
  expect(readPage()).toContain("Componente no disponible");
  click(findButton("Desacoplar"));
  expect(told).toEqual(["tarjeta"]);
});

// An undefined becomes means that the callback must not run. An emptied link is a valid value and
// is passed on as an empty text, whereas pan/dulce and azul can't be read as a link or a colour.
test.each<{ type: PremiumComponentProperty["type"]; value: PremiumComponentValue; typed: string; becomes: unknown }>([
  { type: "text", value: "Hoy", typed: "Luz del Sur", becomes: "Luz del Sur" },
  { type: "url", value: "/pan", typed: "", becomes: "" },
  { type: "url", value: "/pan", typed: "pan/dulce", becomes: undefined },
  { type: "color", value: "#2563eb", typed: "azul", becomes: undefined },
  { type: "color", value: "#2563eb", typed: "rgb(1, 2, 3)", becomes: "rgb(1, 2, 3)" },
])("$typed as $type counts once the field is left, if it can be taken", ({ type: kind, value, typed, becomes }) => {
  const [definition] = normalizePremiumComponentDefinition({ properties: [{ id: "p", type: kind }] }).properties;
  if (!definition) throw new Error("No property was read.");
  show(
    <PremiumComponentPropertyField
      definition={definition}
      value={value}
      overridden={false}
      onChange={(next) => told.push(next)}
      onReset={() => {}}
    />,
  );
  const field = find<TextField>("#premium-component-property-instance-p");
  act(() => field.focus());
  type(field, typed);
  expect(told).toEqual([]);
  act(() => field.blur());
  expect(told).toEqual(becomes === undefined ? [] : [becomes]);
  // The callback only records and the value prop never changes, so the field goes back to the old
  // value even when the typed one was accepted.
  expect(field.value).toBe(String(value));
});
