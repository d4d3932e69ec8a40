import { expect, test } from "vitest";
import { createStore } from "zustand";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { getPosTotals } from "../sale/posTotals";
import { createTestShell } from "../testing/posShell";
import { applyDeclaredValueToCart, prorateCartPrices } from "./declaredValue";
import { applyTargetSaleValue, previewSaleValue } from "./saleValue";

const line = (price: number, quantity = 1) => ({ id: `p${price}`, name: "Producto", price, cost: 0, quantity });

function openSale(state: Partial<PosSaleState>) {
  const notices: string[] = [];
  const sale = createPosSaleStore({ dialog: "sale-value", discountPercent: 3, ...state });
  const shell = createTestShell({
    settings: {
      selectedProfile: { id: "luz", storeId: "store", name: "Luz", role: "sales", permissions: [] },
      discountMaxVisible: 25,
    },
    actions: { showNotification: (text) => notices.push(text.replaceAll("\u00a0", " ")) },
  });
  return { sale, stores: { sale, shell: createStore(() => shell) }, notices };
}

const customer = { selectedCustomer: { id: "ana", name: "Ana Ruiz" } };
const shipped = { hasShipping: true, shippingAmount: "10.000" };
test.each<{
  typed: string;
  state?: Partial<PosSaleState>;
  withShipping?: boolean;
  becomes?: Partial<PosSaleState>;
  says: string;
}>([
  {
    typed: "99.000",
    state: { ...shipped, ...customer },
    withShipping: true,
    becomes: { discountPercent: 11, extraProfitAmount: 0 },
    says: "Descuento calculado: 11% sobre productos. El envio no se descuenta.",
  },
  {
    typed: "112500",
    becomes: { discountPercent: 0, extraProfitAmount: 12_500 },
    says: "Extra aplicado: $ 12.500. Se contabilizará como ganancia.",
  },
  {
    typed: "110.000",
    state: shipped,
    withShipping: true,
    becomes: { discountPercent: 0, extraProfitAmount: 0 },
    says: "Valor de venta restablecido al subtotal de productos.",
  },
  { typed: "", says: "Ingresa un valor de venta valido." },
  { typed: "5000", state: { cart: [] }, says: "Agrega productos antes de cambiar el valor de venta." },
  { typed: "5000", state: shipped, withShipping: true, says: "El valor final no puede ser menor que el envio." },
  { typed: "70000", state: customer, says: "Ese valor requiere un descuento de 30.00%. El maximo configurado es 25%." },
  { typed: "90000", says: "Solo clientes registrados pueden acceder a descuentos superiores al 5%." },
])("«$typed» for a cart of 100.000: $says", ({ typed, state, withShipping = false, becomes, says }) => {
  const { sale, stores, notices } = openSale({ cart: [line(100_000)], ...state });
  applyTargetSaleValue(stores, typed, withShipping);
  expect(notices).toEqual([says]);
  expect(sale.getState()).toMatchObject(
    becomes ? { ...becomes, dialog: null } : { discountPercent: 3, dialog: "sale-value" },
  );
});

test("whoever types a value sees what the customer will pay, with the shipping and the card's surcharge", () => {
  const card = { paymentMethod: "Tarjeta" };
  const { stores } = openSale({ cart: [line(100_000)], ...shipped, ...card });
  stores.shell.setState(({ settings }) => ({
    settings: { ...settings, cardSurchargeEnabled: true, cardSurchargePercent: 5 },
  }));
  expect(previewSaleValue(stores, "90.000", false)).toBe(105_000);
  expect(previewSaleValue(stores, "90.000", true)).toBe(94_500);
  expect(previewSaleValue(stores, "", false)).toBeUndefined();
});

test("a typed value beside the price of free shipping counts as it was typed", () => {
  const free = { hasShipping: true, shippingAmount: "20.000", cartFreeShippingEnabled: true };
  const { sale, stores } = openSale({ cart: [line(10_000_000)], ...free });
  applyTargetSaleValue(stores, "9.979.500", false);
  expect(getPosTotals(sale.getState(), stores.shell.getState())).toMatchObject({ productsNet: 9_979_500 });
});

test.each([
  { lines: [line(10_000), line(5_000, 2)], target: 30_000, prices: [15_000, 7_500] },
  { lines: [line(10_000), line(3_333, 3)], target: 25_000, prices: [12_502, 4_166] },
  { lines: [line(0)], target: 5_000, prices: [0] },
])("lines that are to be worth $target cost $prices", ({ lines, target, prices }) => {
  expect(prorateCartPrices(lines, target).map(({ price }) => price)).toEqual(prices);
});

const quote = { declaredValue: 0, estimatedPrice: 12_000, quoteRequest: {}, quoteAccounting: {} };
test.each([
  { declaredValue: 150_000, price: 138_000, percent: 0, adjustment: { targetProductSubtotal: 138_000 } },
  { declaredValue: 125_000, price: 120_000, percent: 5.8333, adjustment: { discountAmount: 7_000 } },
  { declaredValue: 110_000, price: 120_000, percent: 0 },
])("a parcel declared at $declaredValue", ({ declaredValue, price, percent, adjustment }) => {
  const { sale, stores } = openSale({ cart: [line(120_000)], discountPercent: 0 });
  const adjusted = applyDeclaredValueToCart(stores, { ...quote, declaredValue });
  expect(sale.getState()).toMatchObject({ cart: [{ price }], discountPercent: percent });
  if (adjustment) expect(adjusted).toMatchObject({ cartDeclaredValueAdjustment: adjustment });
  else expect(adjusted).toEqual({ ...quote, declaredValue });
});

test.each([[line(0.37, 200_000)], [line(333.33, 199), line(1_250, 4)]])(
  "the customer pays what the carrier collects, however little each of the goods costs",
  (...cart) => {
    const { sale, stores } = openSale({ cart, discountPercent: 0 });
    applyDeclaredValueToCart(stores, { ...quote, declaredValue: 100_000 });
    const { cartTotal } = getPosTotals(sale.getState(), stores.shell.getState());
    expect(Math.round(cartTotal + quote.estimatedPrice)).toBe(100_000);
  },
);

test.each([
  { cart: [line(5_000)], says: "El valor declarado no alcanza a cubrir el envio seleccionado.", declaredValue: 11_000 },
  { cart: [], says: "Agrega productos antes de ajustar el valor declarado.", declaredValue: 50_000 },
])("no parcel joins the cart: $says", ({ cart, says, declaredValue }) => {
  const { sale, stores, notices } = openSale({ cart });
  expect(applyDeclaredValueToCart(stores, { ...quote, declaredValue })).toBeNull();
  expect(notices).toEqual([says]);
  expect(sale.getState()).toMatchObject({ cart, discountPercent: 3 });
});
