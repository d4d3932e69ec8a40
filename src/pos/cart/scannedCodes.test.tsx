import { act } from "react";
import { expect, test, vi } from "vitest";
import * as sounds from "../../core/runtime/sounds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductByCode } from "../../goods/stock/findProduct";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { CartPromptDialogs } from "../products/configurator/CartPromptDialogs";
import { normalizePromotionCampaigns } from "../promotions/promotionCampaigns";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { CodeField } from "../scanning/CodeField";
import { PosSaleProvider, usePosSale } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { getCartLineKey } from "./cartLines";
import { describeRefusedArticles } from "./refusedArticles";
import { useCartActions } from "./useCartActions";

const show = prepareTestPage();
const inventory: InventoryProduct[] = [
  {
    id: "tuna",
    name: "Atún",
    stock: 3,
    internalQrCode: "A-QR",
    barcodes: [
      { code: "A-1", quantity: 2 },
      { code: "A-2", quantity: 1 },
    ],
  },
  {
    id: "soap",
    name: "Jabón",
    stock: 5,
    barcode: "J-0",
    barcodes: [
      { code: "J-1", quantity: 1 },
      { code: "J-2", quantity: 1 },
    ],
  },
  {
    id: "shirt",
    name: "Camiseta",
    barcode: "C-0",
    variants: [
      { id: "s", name: "S", stock: 4, barcode: "C-1" },
      { id: "m", name: "M", stock: 2, barcodes: [{ code: "C-2", quantity: 2 }] },
      { id: "l", name: "L", stock: 5, barcode: "C-3", barcodes: [{ code: "C-4", quantity: 1 }] },
    ],
  },
  {
    id: "breakfast",
    name: "Desayuno",
    stock: 3,
    barcodes: [{ code: "D-1", quantity: 3 }],
    addons: [{ id: "balloon", name: "Globo", price: 9_000 }],
  },
  {
    id: "cheese",
    name: "Queso",
    stock: 9,
    barcode: "Q-0",
    weightPricingEnabled: true,
    weightPricingUnit: "kg" as const,
  },
  { id: "salt", name: "Sal", stock: 5 },
  { id: "wax", name: "Cera", stock: 0, barcode: "S-0" },
].map((product) => ({ price: 10_000, ...product }));

/** Stands for a product's card, and for the plus beside its line in the cart. */
function ProductButtons() {
  const { addProduct, changeQuantity } = useCartActions();
  const [salt] = inventory.filter(({ id }) => id === "salt");
  const line = usePosSale(({ cart }) => cart.find(({ id }) => id === "salt"));
  return (
    <>
      <button type="button" onClick={() => salt && addProduct(salt)}>
        Sal
      </button>
      <button type="button" onClick={() => line && changeQuantity(getCartLineKey(line), 1)}>
        Otra
      </button>
    </>
  );
}

/** Types a code while the camera is open, which reads on unless a dialog follows. */
function openCounter(state: Partial<PosSaleState> = {}, settings: Partial<PosSettings> = {}) {
  const notices: string[] = [];
  const sale = createPosSaleStore({ dialog: "scanner", ...state });
  const actions = { showNotification: (text: string) => notices.push(text) };
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { activeInventory: inventory }, settings, actions })}>
      <CodeField />
      <ProductButtons />
      <CartPromptDialogs />
    </PosSaleProvider>,
  );
  const enter = (code: string) => {
    insert(find<HTMLInputElement>("input"), code);
    act(() => find<HTMLFormElement>("form").requestSubmit());
  };
  return { sale, notices, enter };
}

test.each([
  { what: "one of a product's codes", code: " A-2 ", line: { name: "Atún", barcodeCode: "A-2" }, dialog: "scanner" },
  { what: "a variant's own code", code: "C-1", line: { variantName: "S", barcodeCode: "" }, dialog: "scanner" },
  { what: "one of a variant's codes", code: "C-2", line: { variantName: "M", barcodeCode: "C-2" }, dialog: "scanner" },
  { what: "the code of a product with add-ons", code: "D-1", line: { addonIds: [] }, dialog: null },
])("$what says all there is to know", ({ code, line, dialog }) => {
  const { sale, enter } = openCounter();
  enter(code);
  expect(sale.getState()).toMatchObject({ cart: [line], prompt: null, dialog });
});

test.each([
  { codes: ["J-1", "J-0", "J-2", "J-0", "J-0"], sold: { "J-1": 1, "": 3, "J-2": 1 } },
  { codes: ["C-3", "C-4", "C-3", "C-4", "C-3"], sold: { "": 4, "C-4": 1 } },
])(
  "all units are sold by $codes, where the first code stands on those that the others don't count",
  ({ codes, sold }) => {
    const { sale, notices, enter } = openCounter();
    codes.forEach(enter);
    expect(notices).toEqual([]);
    expect(sale.getState().prompt).toBeNull();
    expect(Object.fromEntries(sale.getState().cart.map((line) => [line.barcodeCode, line.quantity]))).toEqual(sold);
    enter(codes[0] ?? "");
    expect(notices).toHaveLength(1);
  },
);

test("the code of a product with variants asks for one of them", () => {
  const { sale, enter } = openCounter();
  enter("C-0");
  expect(sale.getState()).toMatchObject({ cart: [], prompt: { kind: "configurator" }, dialog: null });
});

test.each([
  { code: "A-2", line: { quantity: 1, barcodeCode: "A-2" } },
  { code: "A-QR", line: { quantity: 1, barcodeCode: "" } },
  { code: "J-0", line: { quantity: 1, barcodeCode: "" } },
])("$code is the answer when it is read while a dialog asks for one", ({ code, line }) => {
  const product = findProductByCode(inventory, code);
  if (!product) throw new Error("No product has the code");
  const selection = { addonIds: ["none"], campaignPriceDecision: "skip" };
  const { sale, enter } = openCounter({ prompt: { kind: "code-choice", product, selection } });
  enter(code);
  expect(sale.getState()).toMatchObject({ cart: [line], prompt: null });
});

const promotionCampaigns = normalizePromotionCampaigns([
  { id: "ten", name: "Diez", type: "automatic", percentage: 10, scope: "all", status: "active" },
]);

test.each([
  { answer: "Sí, aplicar", price: 9_000 },
  { answer: "No", price: 10_000 },
])("whatever is scanned while a campaign's price is asked for goes into the cart with one answer: $answer", (given) => {
  const { sale, enter } = openCounter({}, { promotionCampaigns, promotionCampaignsEnabled: true });
  for (const code of ["C-1", "C-2", "C-2", "J-1"]) enter(code);
  expect(sale.getState().cart).toEqual([]);
  expect(document.querySelectorAll('[role="dialog"]')).toHaveLength(1);
  click(findButton(given.answer));
  const lines = sale
    .getState()
    .cart.map(({ barcodeCode, variantName, quantity }) => [variantName || barcodeCode, quantity]);
  expect(lines).toEqual([
    ["S", 1],
    ["M", 2],
    ["J-1", 1],
  ]);
  expect(sale.getState().cart.every(({ price }) => price === given.price)).toBe(true);
  expect(sale.getState().prompt).toBeNull();
});

test("a double tap on a product asks for its campaign's price once, and sells one unit", () => {
  const { sale } = openCounter({}, { promotionCampaigns, promotionCampaignsEnabled: true });
  for (const _tap of [1, 2]) click(findButton("Sal"));
  click(findButton("No"));
  expect(sale.getState()).toMatchObject({ cart: [{ name: "Sal", quantity: 1 }], prompt: null });
});

test("what is chosen or weighed after a code, while its campaign's price is asked for, is sold with it", () => {
  const { sale, enter } = openCounter({}, { promotionCampaigns, promotionCampaignsEnabled: true });
  enter("C-1");
  enter("C-0");
  click(findButton("Agregar una unidad de S"));
  for (const weight of ["1", "2"]) {
    enter("Q-0");
    insert(find<HTMLInputElement>('input[placeholder="Ej. 0,5"]'), weight);
    click(findButton("Agregar"));
  }
  click(findButton("No"));
  expect(sale.getState().cart).toMatchObject([
    { variantName: "S", quantity: 2 },
    { weightQuantity: 1 },
    { weightQuantity: 2 },
  ]);
});

test("an article that is refused sounds low, and is named when its sale is charged", () => {
  const playRefusal = vi.spyOn(sounds, "playRefusal").mockImplementation(() => {});
  const { sale, notices, enter } = openCounter({}, { canCreateInventoryFromScan: false });
  const readMissing = () => describeRefusedArticles(sale.getState());
  for (const code of ["C-2", "C-2", "S-0", "X-1"]) enter(code);
  expect(notices).toEqual(["Producto sin stock: Cera", NOT_FOUND]);
  expect(readMissing()).toBe("No entró: Cera, X-1.");
  enter("C-2");
  expect(playRefusal).toHaveBeenCalledTimes(3);
  expect(readMissing()).toBe("No entró: Cera, X-1, otra unidad de Camiseta.");
});

test("an article whose code no product has isn't missing once it is found by name, or is one more of the same", () => {
  const { sale, enter } = openCounter({}, { canCreateInventoryFromScan: false });
  for (const code of ["S-0", "X-1"]) enter(code);
  for (const _tap of [1, 2]) click(findButton("Sal"));
  expect(describeRefusedArticles(sale.getState())).toBe("No entró: Cera.");
  enter("X-1");
  click(findButton("Otra"));
  expect(describeRefusedArticles(sale.getState())).toBe("No entró: Cera.");
});

test("a slip in a typed code isn't an article that is missing in the sale", () => {
  const { sale, enter } = openCounter({}, { canCreateInventoryFromScan: false });
  for (const code of ["A-3", "A-1"]) enter(code);
  expect(describeRefusedArticles(sale.getState())).toBe("");
});

const NOT_FOUND = "No se encontro un producto con este código: X-1";
const NONE_FOUND = [NOT_FOUND, NOT_FOUND.replace("X-1", "X-2"), NOT_FOUND];

test.each([
  { settings: {}, unknownCodes: ["X-1", "X-2"], notices: [] },
  { settings: { canCreateInventoryFromScan: false }, unknownCodes: [], notices: NONE_FOUND },
  { settings: { restaurantMode: true }, unknownCodes: [], notices: NONE_FOUND },
])("each unknown code is a question where products can be added: $settings", ({ settings, unknownCodes, notices }) => {
  const counter = openCounter({}, settings);
  for (const code of ["X-1", "X-2", "X-1"]) counter.enter(code);
  expect(counter.sale.getState().unknownCodes).toEqual(unknownCodes);
  expect(counter.notices).toEqual(notices);
});

test("the next customer's article isn't cleared away with the cart that is being stored", () => {
  const { sale, enter } = openCounter({
    isProcessing: true,
    cart: [{ id: "x", name: "X", price: 1, cost: 0, quantity: 1 }],
  });
  enter("A-1");
  expect(sale.getState().cart).toHaveLength(1);
  sale.setState({ isProcessing: false, cart: [] });
  expect(sale.getState().cart).toMatchObject([{ name: "Atún" }]);
});
