/*
 * Checks how `normalizeProductVariants` turns edited variants into the records saved with their
 * product: which id, stock, price, internal code and components each one gets, partly depending on
 * the variants as they were opened.
 */
import { expect, test } from "vitest";
import { normalizeProductVariants } from "./productVariants";

const three = { code: "A", quantity: 3 };

/**
 * Opened and saved unchanged, it keeps its 7: 3 under the code and 4 without one. Nothing says
 * that its cost and price are its own, so both are saved empty.
 */
const small = {
  id: "v1",
  name: "talla s",
  stock: 7,
  barcodes: [three],
  cost: 5,
  price: 8,
  images: ["1", "2", "3", "4"],
};

test("a variant is saved with its own stock, price and type, and the placeholder isn't", () => {
  const variants = [small, { name: "Sin variable", stock: 4 }, { name: "rojo", type: "Otro", customType: " Tela " }];
  expect(normalizeProductVariants(variants, { opened: [small] })).toMatchObject([
    { id: "v1", name: "Talla S", type: "Talla", stock: 7, cost: "", price: "", image: "1", images: ["1", "2", "3"] },
    { id: expect.stringMatching(/^[0-9a-z]{9}$/), name: "Rojo", type: "Tela", stock: 0 },
  ]);
});

test("an old variant without an id stays the one that its lots and sales name", () => {
  // Having no id, it is matched by name, and that name becomes its id. "M" wasn't there before, so
  // it gets a generated one.
  const named = { name: "S", stock: 3 };
  expect(normalizeProductVariants([named, { name: "M" }], { opened: [named] })).toMatchObject([
    { id: "S" },
    { id: expect.stringMatching(/^[0-9a-z]{9}$/) },
  ]);
});

test("an old variant's internal code counts also where nothing says so, and survives another's edit", () => {
  const variants = [
    { name: "S", internalQrCode: "QR-S" },
    { name: "M", internalQrCode: "QR-M", internalQrEnabled: false },
  ];
  expect(normalizeProductVariants(variants)).toMatchObject([
    { internalQrEnabled: true, internalQrCode: "QR-S" },
    { internalQrEnabled: false, internalQrCode: "" },
  ]);
});

test("a variant is made of components as its product is, unless it has units of its own", () => {
  const composed = { ...small, componentRequirements: [{ componentId: "tela", quantity: 2 }] };
  // Its `false` outweighs the product's setting. Without an opened variant no uncoded units are
  // known, so the stock is the code's 3, not 7.
  const counted = { ...composed, hasDifferentCost: true, componentStockEnabled: false };
  expect(normalizeProductVariants([composed, counted], { componentStockEnabled: true })).toMatchObject([
    { componentStockEnabled: true, stock: 0, componentRequirements: composed.componentRequirements },
    { componentStockEnabled: false, stock: 3, componentRequirements: [], cost: 5, price: 8 },
  ]);
});
