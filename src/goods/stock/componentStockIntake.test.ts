/*
 * Checks what receiving composite units plans for their components, which intakes are refused, and
 * how scarce components are listed. All tests share one group of parts and one kit that draws on
 * it, and vary them through spread copies, so the tests do not affect each other. The refusals are
 * told apart by their messages alone, so rewording one in the code breaks its case here.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../model/productRecord";
import { planComponentStockIntake } from "./componentStockIntake";
import { getLowComponentAlerts } from "./lowComponentAlerts";

/**
 * The group's stock of 30 differs on purpose from the 51 its items add up to, so a recalculated
 * total would show. Two items share the name "Tapa", which makes that name ambiguous as a
 * reference.
 */
const parts: InventoryProduct = {
  id: "parts",
  storeId: "s1",
  name: "Partes",
  stock: 30,
  componentGroup: true,
  componentItems: [
    { id: "screw", name: "Tornillo", stock: 20 },
    { id: "glue", name: "Pegante", stock: 10 },
    { id: "red", name: "Tapa", stock: 21 },
    { id: "blue", name: "Tapa", stock: 0 },
  ],
};

/**
 * The recipe lines name no group, so they rely on the kit's componentGroupId.
 */
const kit: InventoryProduct = {
  id: "kit",
  storeId: "s1",
  name: "Kit",
  componentStockEnabled: true,
  componentGroupId: "parts",
  componentRequirements: [
    { componentId: "screw", quantity: 2 },
    { componentId: "glue", quantity: 0.1 },
  ],
};

test("received kits raise their components and the group", () => {
  const updates = planComponentStockIntake({
    product: kit,
    quantity: 3,
    inventoryItems: [parts],
    createdAt: "2026-03-05",
  });
  // Three kits need 3 * 2 = 6 screws and 3 * 0.1 = 0.3 glue, 6.3 in all, and the group goes from
  // 30 to 36.3. The two items outside the recipe come back unchanged.
  expect(updates).toEqual([
    {
      groupId: "parts",
      stockDelta: 6.3,
      componentItemDeltas: [
        { componentId: "screw", delta: 6 },
        { componentId: "glue", delta: 0.3 },
      ],
      group: {
        ...parts,
        updatedAt: "2026-03-05",
        stock: 36.3,
        componentItems: [
          { id: "screw", name: "Tornillo", stock: 26 },
          { id: "glue", name: "Pegante", stock: 10.3 },
          ...(parts.componentItems ?? []).slice(2),
        ],
      },
    },
  ]);
});

const variants = [
  { id: "a", name: "A" },
  { id: "own", name: "Propia", componentStockEnabled: false },
];

// For the last case, 0.000001 kits still need 0.000002 screws, which passes, but the 0.0000001 of
// glue rounds to 0 and is refused.
test.each<{ fields?: Partial<InventoryProduct>; quantity?: number; variantId?: string; message: string }>([
  { quantity: 0, message: "Ingresa una cantidad válida para el producto compuesto." },
  { fields: { componentStockEnabled: false }, message: "Ingresa una cantidad válida para el producto compuesto." },
  { fields: { variants }, message: "Selecciona una variable válida." },
  { fields: { variants }, variantId: "own", message: "Esta variable tiene stock propio; usa el ingreso normal." },
  {
    fields: { componentRequirements: [] },
    message: "Este producto no tiene componentes configurados para sumar stock.",
  },
  { fields: { storeId: "s2" }, message: "Falta un grupo de componentes de este producto. Revisa su receta." },
  {
    fields: { componentRequirements: [{ componentId: "Tapa", quantity: 1 }] },
    message: "No se pudo identificar un componente de la receta sin ambigüedad.",
  },
  { quantity: 0.000001, message: "La cantidad del componente no es válida." },
])("an intake is refused: $message", ({ fields, quantity = 1, variantId, message }) => {
  const product = { ...kit, ...fields };
  expect(() => planComponentStockIntake({ product, quantity, variantId, inventoryItems: [parts] })).toThrow(message);
});

test("components that run out are listed, the scarcest first", () => {
  const cables = { ...parts, id: "cables", name: "Cables", componentItems: [{ id: "usb", stock: 10 }] };
  const alerts = getLowComponentAlerts({ inventoryItems: [parts, kit, cables] });
  // The red "Tapa" with 21 is left out, while the screws with 20 are listed. Of the two at 10,
  // cables comes first although parts precedes it in the inventory, so ties do not follow the
  // input order.
  expect(alerts.map(({ id, stock }) => [id, stock])).toEqual([
    ["component-alert:parts:blue", 0],
    ["component-alert:cables:usb", 10],
    ["component-alert:parts:glue", 10],
    ["component-alert:parts:screw", 20],
  ]);
});
