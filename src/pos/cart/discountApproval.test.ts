/*
 * Tries the cart's discount rules against a real sale store and a shell made for tests. The table
 * of percentages goes through applyCartDiscount and compares what the sale holds afterwards and
 * what the cashier is told. The later tests call the helpers around it directly: whether an
 * approval is awaited, when a request keeps its identity, whom a restaurant's discount is for, and
 * which percentages the menu lists. Those helpers take plain state, so they need no shell store.
 */
import { expect, test } from "vitest";
import { createStore } from "zustand";
import type { TeamProfile } from "../../core/rules/profiles";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { createTestShell } from "../testing/posShell";
import { applyCartDiscount, awaitsDiscountApproval, getServiceIdentity } from "./discountApproval";
import { listDiscountOptions } from "./discounts/discountOptions";
import type { DiscountRequest } from "./discounts/discountRequest";
import { buildDiscountRequest } from "./discounts/sendDiscountRequest";

const cashier: TeamProfile = { id: "luz", storeId: "store", name: "Luz", role: "sales", permissions: [] };
/**
 * Spreads the cashier, so both profiles share the id "luz" and differ in role and permissions
 * alone.
 */
const master: TeamProfile = { ...cashier, role: "master", permissions: undefined };
const cart = [{ id: "soap", name: "Jabón", price: 100_000, cost: 0, quantity: 1 }];
const selectedCustomer = { id: "ana", name: "Ana Ruiz" };

/**
 * Tries one percentage on a fresh sale and gives back what the sale then holds, with the notices
 * joined to one text. Silence comes out as an empty text.
 */
function choose(percent: number, state: Partial<PosSaleState>, settings: Partial<PosSettings>) {
  const notices: string[] = [];
  // Starts from values that no case asks for, 1 % and an extra of 500, so that an untouched sale
  // can be told from one that was set to zero.
  const sale = createPosSaleStore({ cart, discountPercent: 1, extraProfitAmount: 500, ...state });
  const shell = createTestShell({
    settings: { selectedProfile: cashier, discountMaxVisible: 25, cashierMaxDiscount: 10, ...settings },
    actions: { showNotification: (text) => notices.push(text) },
  });
  applyCartDiscount({ sale, shell: createStore(() => shell) }, percent);
  const { discountPercent, extraProfitAmount } = sale.getState();
  return { percent: discountPercent, extra: extraProfitAmount, says: notices.join() };
}

const quoted = /^Descuento aplicado para cotizar/;
// A case without "becomes" expects the sale to stay as it was, and one without "says" expects
// silence. The empty cart is given a limit of 0, so that its 5 % would need an approval: that is
// what makes it end without a change or a word. The 130 % of the master is cut to 100 before it is
// judged.
test.each<{
  what: string;
  percent: number;
  state?: Partial<PosSaleState>;
  settings?: Partial<PosSettings>;
  becomes?: number;
  says?: RegExp;
}>([
  { what: "within the limit", percent: 5, becomes: 5 },
  { what: "within the limit, and more than a stranger gets", percent: 8, says: /^Solo clientes registrados/ },
  {
    what: "for General, who is nobody",
    percent: 8,
    state: { selectedCustomer: { id: "g", name: "General" } },
    says: /^Solo/,
  },
  { what: "for a customer", percent: 8, state: { selectedCustomer }, becomes: 8 },
  { what: "above the limit", percent: 15, state: { selectedCustomer }, becomes: 15, says: quoted },
  { what: "above a limit of nothing", percent: 5, settings: { cashierMaxDiscount: 0 }, becomes: 5, says: quoted },
  {
    what: "above the maximum",
    percent: 30,
    state: { selectedCustomer },
    says: /maximo configurado para el carrito es 25%/,
  },
  { what: "of somebody who decides", percent: 130, settings: { selectedProfile: master }, becomes: 100 },
  { what: "of an empty cart", percent: 5, state: { cart: [] }, settings: { cashierMaxDiscount: 0 } },
  { what: "while the sale is charged", percent: 5, state: { isProcessing: true } },
  {
    what: "of a guest without a name",
    percent: 15,
    settings: { restaurantMode: true },
    becomes: 15,
    says: /al pedido/,
  },
])("a discount of $percent % $what", ({ percent, state = {}, settings = {}, becomes, says = /^$/ }) => {
  const { says: notice, ...discount } = choose(percent, state, settings);
  // An accepted percentage also clears the extra of 500, since a sale is either lowered or raised.
  // A refused one has to leave both values alone.
  expect(discount).toEqual(becomes === undefined ? { percent: 1, extra: 500 } : { percent: becomes, extra: 0 });
  expect(notice).toMatch(says);
});

test("one request waits at a time, and only for who asked", () => {
  const pending = { id: "r1", cashierId: "luz", status: "pending" } as DiscountRequest;
  // Asks as the given profile while the shell holds a single request, by default the pending one
  // of "luz".
  const ask = (selectedProfile: TeamProfile, request = pending) =>
    awaitsDiscountApproval(createTestShell({ data: { discountRequests: [request] }, settings: { selectedProfile } }));
  expect(ask(cashier)).toBe(true);
  expect(ask(cashier, { ...pending, status: "approved" })).toBe(false);
  expect(ask({ ...cashier, id: "eva" })).toBe(false);
  // The master has the same id as the cashier who asked, so it is the right to approve that ends
  // the waiting here, not the owner of the request.
  expect(ask(master)).toBe(false);
});

test("a request whose answer got lost is sent again as the same one, unless it asks for something else", () => {
  const shell = createTestShell({ settings: { selectedProfile: cashier } });
  const sale = createPosSaleStore({ cart, discountPercent: 15 }).getState();
  const unansweredDiscountRequest = buildDiscountRequest(sale, shell);
  const again = { ...sale, unansweredDiscountRequest };
  // Compares by identity: the very same object has to come back, and with it the id under which it
  // was first sent.
  expect(buildDiscountRequest(again, shell)).toBe(unansweredDiscountRequest);
  // Going from 15 % to 20 % asks for something else, so the request needs an id of its own.
  expect(buildDiscountRequest({ ...again, discountPercent: 20 }, shell).id).not.toBe(unansweredDiscountRequest.id);
});

test("a restaurant's discount is for what is being served", () => {
  const shell = createTestShell({ settings: { restaurantMode: true, selectedProfile: cashier } });
  const sale = createPosSaleStore({ serviceMode: "counter", serviceTableId: "t7" });
  // The table t7 is still set, but the counter mode passes over it, and the id is built from the
  // mode and the cashier's profile.
  expect(getServiceIdentity(sale.getState(), shell)).toEqual({ id: "restaurant-counter:luz", name: "Cobro inmediato" });
  sale.setState({ serviceMode: "table" });
  // The sale was given no list of tables to look t7 up in, so the name falls back to the general
  // one.
  expect(getServiceIdentity(sale.getState(), shell)).toEqual({ id: "restaurant-table:t7", name: "Mesa seleccionada" });
});

// The current percentage is listed in its place even when it is off the steps, as 12.5 between 10
// and 15. A step of 0 counts as 5, and a step larger than the maximum leaves just 0.
test.each([
  { maximum: 25, step: 5, current: 12.5, options: [0, 5, 10, 12.5, 15, 20, 25] },
  { maximum: 22, step: 5, current: 22, options: [0, 5, 10, 15, 20, 22] },
  { maximum: 10, step: 0, current: 5, options: [0, 5, 10] },
  { maximum: 10, step: 20, current: 0, options: [0] },
])("up to $maximum in steps of $step, with $current", ({ options, ...choice }) => {
  expect(listDiscountOptions(choice)).toEqual(options);
});
