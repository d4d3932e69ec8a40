/*
 * Runs the checks that come before charging, without storing or sending anything. A helper builds
 * a sale state and a shell, turns them into a commit and hands back the first problem, or
 * undefined if the sale may go on. Its defaults are a cart with a large unit discount and an
 * approved request that covers it, so a test changes only what it is about. The later tests turn
 * to parcels: what a carrier collects, when shipping needs a price or a new quote, and whose
 * address is needed.
 */
import { expect, test } from "vitest";
import type { CartLine } from "../../sales/records/cartLine";
import { describeGoods, GOODS_CHANGED } from "../../shipping/quotes/quotedGoods";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { readSaleInCommit } from "../sale/saleInCommit";
import { createTestShell } from "../testing/posShell";
import { findSaleProblem } from "./saleChecks";

const soap: CartLine = { id: "soap", name: "Jabón", price: 7_000, cost: 2_000, quantity: 2, cartKey: "soap" };
/**
 * 3.000 off 10.000 is 30 % per unit, above the cashier's limit unless a request covers it.
 */
const cheapSoap = { ...soap, originalUnitPrice: 10_000, unitDiscountAmount: 3_000 };
/**
 * Agreed for exactly the two soaps of cheapSoap, with 15 % off the cart on top. Only the fields
 * that matter here are filled in, hence the cast.
 */
const approved = { id: "r1", status: "approved", approvedDiscount: 15, cartItems: [cheapSoap] } as DiscountRequest;

/**
 * The given state comes last, so it can replace the default cart or drop the request with an empty
 * id.
 */
function check(state: Partial<PosSaleState>, request = approved, settings: Partial<PosSettings> = {}) {
  const sale = createPosSaleStore({ cart: [cheapSoap], loadedDiscountRequestId: "r1", ...state }).getState();
  return findSaleProblem(readSaleInCommit(sale, createTestShell({ data: { discountRequests: [request] }, settings })));
}

test("a discount that needs somebody's agreement is asked for", () => {
  const selectedCustomer = { id: "ana", name: "Ana Ruiz" };
  // 20 % is more than the 15 % agreed on. With a registered customer the dialog opens without a
  // message; without one there is only a message.
  expect(check({ discountPercent: 20, selectedCustomer })).toEqual({ message: "", opens: "discount-approval" });
  expect(check({ discountPercent: 20 })?.message).toMatch(/^Solo clientes registrados/);
  // Exactly the agreed 15 % passes, and needs no customer.
  expect(check({ discountPercent: 15 })).toBeUndefined();
  const more = { ...soap, id: "salt", cartKey: "salt" };
  // Same percentage, but a line has joined the cart that the agreement wasn't made on, so it has
  // to be asked for again.
  expect(check({ discountPercent: 15, selectedCustomer, cart: [cheapSoap, more] })?.opens).toBe("discount-approval");
  // So much stays whatever comes into the cart.
  expect(check({ discountPercent: 5, cart: [soap, more] }, approved, { cashierMaxDiscount: 0 })).toBeUndefined();
});

test("free shipping lets a cashier give away its price, and not a peso more", () => {
  // Shipping costs 100 and is given for free, which leaves 100 pesos that may be taken off as a
  // discount.
  const shipped = { hasShipping: true, shippingAmount: "100", cartFreeShippingEnabled: true };
  // The unit is already 10 % cheaper, so the discount on the cart comes on top of one the cashier
  // has given.
  const cart = [{ ...soap, price: 90_000, quantity: 1, originalUnitPrice: 100_000, unitDiscountAmount: 10_000 }];
  // No request is loaded, so an agreement can't be what lets the discount through.
  const sale = { cart, ...shipped, loadedDiscountRequestId: "" };
  // 100 of 90.000 as a percentage, about 0.11 %, which is the price of the shipping and nothing
  // beyond. The next line takes 10 %, or 9.000, and is refused.
  expect(check({ ...sale, discountPercent: (100 / 90_000) * 100 })).toBeUndefined();
  expect(check({ ...sale, discountPercent: 10 })?.message).toContain("límite de tu perfil");
});

// The cart's 30 % unit discount passes only while the agreement covers it. Quantity, price and
// lines are each changed alone: 3 units for 2, 6.000 for 7.000, a second line with another key.
test.each<{ what: string; state?: Partial<PosSaleState>; request?: DiscountRequest; isCovered: boolean }>([
  { what: "the lines that it was made on", isCovered: true },
  { what: "no unit more", state: { cart: [{ ...cheapSoap, quantity: 3 }] }, isCovered: false },
  { what: "no lower price", state: { cart: [{ ...cheapSoap, price: 6_000 }] }, isCovered: false },
  { what: "no other line", state: { cart: [cheapSoap, { ...cheapSoap, cartKey: "salt" }] }, isCovered: false },
  { what: "nothing once it was dropped", state: { loadedDiscountRequestId: "" }, isCovered: false },
  { what: "nothing before it was given", request: { ...approved, status: "pending" }, isCovered: false },
])("an agreement covers $what", ({ state = {}, request, isCovered }) => {
  expect(check(state, request)?.message).toEqual(
    isCovered ? undefined : expect.stringContaining("límite de tu perfil"),
  );
});

const cake: CartLine = { ...soap, id: "cake", cartKey: "cake", price: 90_000, quantity: 1, madeToOrder: true };
/**
 * 45.000 with 10.000 for shipping is 55.000, too little for a carrier to collect.
 */
const smallCart = { cart: [{ ...cake, price: 45_000 }] };

// The cake and its shipping come to 100.000. After an advance of 40.000 the carrier collects
// 60.000, which is enough; after 40.001 it is 59.999, which isn't. An advance of 100.000 leaves
// nothing to collect and is fine again, as is a method that is paid at once.
test.each<{ what: string; state: Partial<PosSaleState>; problem?: string }>([
  { what: "the whole price", state: {} },
  { what: "enough after an advance", state: { downPaymentOrderDraft: "40.000" } },
  { what: "too little after an advance", state: { downPaymentOrderDraft: "40.001" }, problem: "el saldo tiene" },
  { what: "nothing, as all was paid in advance", state: { downPaymentOrderDraft: "100.000" } },
  { what: "too little of a cart that became smaller", state: smallCart, problem: "Tu carrito tiene" },
  { what: "nothing of a cart that is paid at once", state: { ...smallCart, paymentMethod: "Efectivo" } },
])("a carrier that was asked to collect money gets $what", ({ state, problem }) => {
  // The quote was made for a parcel with money to collect, so the amount matters.
  const shippingQuoteSnapshot = { provider: "99envios", quoteRequest: { AplicaContrapago: true } };
  const parcel = { hasShipping: true, shippingAmount: "10.000", shippingQuoteSnapshot };
  const selectedCustomer = { id: "ana", name: "Ana Ruiz", phone: "3001112233", email: "ana@correo.co" };
  // Without an expected problem this compares with undefined, so any other refusal fails the row
  // too.
  expect(check({ cart: [cake], ...parcel, selectedCustomer, paymentMethod: "Contra entrega", ...state })).toEqual(
    problem && { message: expect.stringContaining(problem), opens: "shipping-quote" },
  );
});

// The typed price is empty in each row and there is no quote. It is missed only if the order's own
// shipping had a price and went through the carrier service; an amount of 0 or no envios99 entry
// means there is nothing to ask for.
test.each([
  { what: "another town, without a new price", ordered: { amount: 9_000, envios99: {} }, isAsked: true },
  { what: "where the store sends it for nothing", ordered: { amount: 0, envios99: {} }, isAsked: false },
  { what: "where the shop's own courier brings it", ordered: { amount: 9_000 }, isAsked: false },
])("a buyer's order that goes to $what asks for a price: $isAsked", ({ ordered, isAsked }) => {
  const loadedCatalogOrder = { id: "o1", shipping: { enabled: true, ...ordered } };
  const problem = check({ loadedCatalogOrder, hasShipping: true, shippingAmount: "", shippingQuoteSnapshot: null });
  expect(problem?.message).toBe(isAsked ? "El envío esta marcado; ingresa el valor del envío." : undefined);
});

/**
 * Unlike the cake it comes off the shelf and has a weight, so a quote can depend on how many there
 * are.
 */
const box = { ...cake, shippingPackageEnabled: true, shippingWeightKg: 1, madeToOrder: false };
/**
 * Six boxes, where the quote below is made for one.
 */
const more = [{ ...box, quantity: 6 }];
const order = { id: "o1", transactionKind: "order" } as const;
/**
 * Once a guide exists, the parcel is no longer quoted anew when the order changes.
 */
const withGuide = { ...order, shipping: { envios99: { guideNumber: "77" } } };

// A new quote is asked for only where one can be made: it takes a network and a connected account.
// A change of price alone leaves the parcel the same, and a snapshot without its goods gives
// nothing to compare with.
test.each<{ what: string; state: Partial<PosSaleState>; settings?: Partial<PosSettings>; isRefused: boolean }>([
  { what: "the same at another price", state: { cart: [{ ...box, price: 1 }] }, isRefused: false },
  { what: "more", state: { cart: more }, isRefused: true },
  { what: "more, in an order that is changed", state: { cart: more, editingLayaway: order }, isRefused: true },
  { what: "more, once its guide is made", state: { cart: more, editingLayaway: withGuide }, isRefused: false },
  { what: "more, without a network", state: { cart: more }, settings: { isOnline: false }, isRefused: false },
  {
    what: "more, without an account",
    state: { cart: more },
    settings: { isEnvios99Connected: false },
    isRefused: false,
  },
  {
    what: "less than carriers collect, in an order that is changed",
    state: { cart: [{ ...box, quantity: 2, price: 20_000 }], editingLayaway: order, paymentMethod: "Contra entrega" },
    isRefused: false,
  },
  {
    what: "more, after a quote of an older version",
    state: { cart: more, shippingQuoteSnapshot: {} },
    isRefused: false,
  },
])("a parcel with $what is to be quoted anew: $isRefused", ({ state, settings, isRefused }) => {
  const shippingQuoteSnapshot = { provider: "99envios", quotedGoods: describeGoods([box]) };
  const parcel = { hasShipping: true, shippingAmount: "10.000", shippingQuoteSnapshot, paymentMethod: "Efectivo" };
  const problem = { message: GOODS_CHANGED, opens: "shipping-quote" };
  const connected = { envios99Enabled: true, isEnvios99Connected: true, ...settings };
  const found = check({ loadedDiscountRequestId: "", ...parcel, ...state }, approved, connected);
  // Other problems may turn up, as no customer is selected here. They count as undefined, so a row
  // answers one question: was the cashier told that the goods have changed?
  expect(found?.message === GOODS_CHANGED ? found : undefined).toEqual(isRefused ? problem : undefined);
});

// An address typed for the quote stands in for the customer's own, unless the shop requires
// customer data for shipping. Delivery to an office needs no address, with the same exception.
test.each<{ deliveryType: string; requireCustomerForShipping: boolean; typed?: string; isAsked: boolean }>([
  { deliveryType: "address", requireCustomerForShipping: false, isAsked: true },
  { deliveryType: "address", requireCustomerForShipping: false, typed: "Calle 5", isAsked: false },
  { deliveryType: "address", requireCustomerForShipping: true, typed: "Calle 5", isAsked: true },
  { deliveryType: "office", requireCustomerForShipping: false, isAsked: false },
  { deliveryType: "office", requireCustomerForShipping: true, isAsked: true },
])(
  "a parcel ($deliveryType $typed) asks for its customer's address: $isAsked",
  ({ isAsked, deliveryType, typed, ...settings }) => {
    const quoteRequest = { deliveryType, destinoAddress: typed };
    const shippingQuoteSnapshot = { provider: "99envios", quoteId: "q1", dryRun: false, quoteRequest };
    const parcel = { hasShipping: true, shippingAmount: "10.000", shippingQuoteSnapshot };
    // Has a city but no address, so the address is the one thing that can be missing.
    const selectedCustomer = { id: "ana", name: "Ana Ruiz", phone: "3001112233", email: "ana@correo.co", city: "Cali" };
    const problem = check({ ...parcel, selectedCustomer, paymentMethod: "Efectivo" }, approved, settings);
    expect(problem?.message).toBe(
      isAsked ? "El cliente debe tener ciudad y direccion para pedidos con envío." : undefined,
    );
  },
);
