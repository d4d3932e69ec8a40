/*
 * Checks how a sale settles after it changes, with a real sale store under a mounted component and
 * mocks for the shell's notifications and dialogs. openCounter seeds the store, draws the
 * component that runs the effects, and returns the cart actions together with read and change. The
 * store's subscribers settle a change synchronously, so a test can read the outcome right after
 * it. Totals are mostly round, such as 40,000, so that the expected percentages can be worked out
 * by hand.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { type CartActions, useCartActions } from "../cart/useCartActions";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings, PosShell } from "../sale/posShell";
import { computePosTotals } from "../sale/posTotals";
import { PosSaleProvider } from "./PosSaleProvider";
import { usePosEffects } from "./posEffects";

const show = prepareTestPage();
const showNotification = vi.fn();
/**
 * Unlike showNotification, this mock isn't reset between tests, so a test that needs a dialog has
 * to look at the last call.
 */
const setConfirmDialog = vi.fn<PosShell["actions"]["setConfirmDialog"]>();
beforeEach(() => showNotification.mockReset());

/**
 * The stock of 3 is what the test of quick taps runs into with its fourth unit.
 */
const soap: InventoryProduct = { id: "soap", name: "Jabón", price: 10_000, stock: 3 };
const cheese: InventoryProduct = { id: "cheese", name: "Queso", price: 8_000, stock: 3, weightPricingEnabled: true };
/**
 * Costs nothing, so adding it changes the cart without changing the total that shipping
 * percentages are computed from.
 */
const bag: InventoryProduct = { id: "bag", name: "Bolsa", price: 0, stock: 5 };
const settings = {
  restaurantMode: false,
  customOrdersEnabled: false,
  promotionCampaignsEnabled: false,
  freeShippingEnabled: false,
  cardSurchargeEnabled: false,
  cardSurchargePercent: 0,
  cashierMaxDiscount: 100,
  restaurantPaymentMethods: [] as readonly string[],
  restaurantDiscountsEnabled: true,
  backdatedSaleDate: "",
} as PosSettings;

/**
 * Passes the cart actions out at each draw, since hooks can't be called from a test's own body.
 */
function Counter({ onDraw }: { onDraw: (actions: CartActions) => void }) {
  usePosEffects();
  onDraw(useCartActions());
  return null;
}

/**
 * The initial state is in the store before the effects mount, and they settle it at once. What
 * read returns first may therefore differ already from what was passed in. The shell holds just
 * the data, settings and actions listed here, hence the cast.
 */
function openCounter(initial: Partial<PosSaleState> = {}, changes: Partial<PosSettings> = {}) {
  const sale = createPosSaleStore(initial);
  const shell = {
    data: { activeInventory: [soap, cheese, bag], discountRequests: [], catalogOrders: [] } as Partial<
      PosShell["data"]
    >,
    settings: { ...settings, ...changes },
    actions: { showNotification, setConfirmDialog, onClearBackdatedSaleDate() {} },
  } as unknown as PosShell;
  const drawn: CartActions[] = [];
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <Counter onDraw={(actions) => drawn.push(actions)} />
    </PosSaleProvider>,
  );
  // Tests keep the actions of the first draw and call them after later changes. That works only as
  // long as the actions read the store when they run, not when they were drawn.
  const [actions] = drawn;
  if (!actions) throw new Error("The counter wasn't drawn");
  return { ...actions, read: sale.getState, change: (state: Partial<PosSaleState>) => act(() => sale.setState(state)) };
}

// The order is released when the cart is empty and the buyer is gone, both at once. The first two
// changes fulfil one condition each, with the link intact after them, and the third fulfils both.
test("a buyer's order leaves the sale with the last of its goods and its buyer, and not before", () => {
  const order = { id: "o1", createdAt: "2026-03-01" };
  const buyer = { id: "b1", name: "Eva", isCatalogOrderCustomerDraft: true };
  const line = { id: "soap", name: "Jabón", price: 10_000, cost: 0, quantity: 1, cartKey: "soap" };
  const link = { loadedCatalogOrderId: "o1", loadedCatalogOrder: order };
  const { read, change } = openCounter({ ...link, cart: [line], selectedCustomer: buyer });
  change({ selectedCustomer: null });
  change({ cart: [], selectedCustomer: buyer });
  expect(read()).toMatchObject(link);
  change({ selectedCustomer: null });
  expect(read()).toMatchObject({ loadedCatalogOrderId: "", loadedCatalogOrder: null });
});

// Both taps run inside one act, with no draw between them, so the second must see the first one's
// cart. The discount ends with the first tap, which is why there is a single warning. Of the next
// two taps, one brings the quantity to 3 and the other is refused by the stock.
test("two quick taps are two units, and a discount that was agreed on for another cart ends", () => {
  const { addProduct, changeQuantity, read } = openCounter({ discountPercent: 10 });
  act(() => {
    addProduct(soap);
    addProduct(soap);
  });
  expect(read()).toMatchObject({ cart: [{ quantity: 2 }], discountPercent: 0 });
  const ended = "El descuento del 10% se quitó porque cambió el carrito.";
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(ended, "warning");
  act(() => {
    addProduct(soap);
    addProduct(soap);
  });
  expect(read().cart).toMatchObject([{ quantity: 3 }]);
  expect(showNotification.mock.calls.slice(1)).toEqual([["Límite de stock alcanzado: Jabón", "error"]]);
  act(() => changeQuantity(read().cart[0]?.cartKey ?? "", -3));
  expect(read().cart).toEqual([]);
});

// The last unit is taken away with changeQuantity, not clearCart, so the reset has to come from
// settling the sale. The refused article was read just now, which rules out its age as the reason
// why it goes.
test("a cart that is emptied line by line leaves nothing to the next customer", () => {
  const wax = { productId: "wax", name: "Cera", unitsBefore: 0, readAt: Date.now() };
  const { addProduct, changeQuantity, change, read } = openCounter();
  act(() => addProduct(soap));
  change({ isDraftRestored: true, refusedArticles: [wax], cartCampaignDecision: "skip" });
  act(() => changeQuantity(read().cart[0]?.cartKey ?? "", -1));
  expect(read()).toMatchObject({ isDraftRestored: false, refusedArticles: [], cartCampaignDecision: "" });
});

// The cart is empty when the counter opens, and the first product begins it. A refusal 5 seconds
// old outlives that moment and one of 60 seconds doesn't, so the limit lies somewhere between.
test.each([
  { what: "is still missing in the cart that begins right after it", secondsAgo: 5, count: 1 },
  { what: "was somebody else's where the cart begins much later", secondsAgo: 60, count: 0 },
])("an article that was refused $what", ({ secondsAgo, count }) => {
  const wax = { productId: "wax", name: "Cera", unitsBefore: 0, readAt: Date.now() - secondsAgo * 1_000 };
  const { addProduct, read } = openCounter({ refusedArticles: [wax] });
  act(() => addProduct(soap));
  expect(read().refusedArticles).toHaveLength(count);
});

// While isProcessing is set, adding and removing both do nothing: the quantity stays 1 instead of
// going to 2 or to an empty cart.
test("what is being charged stays as it is", () => {
  const { addProduct, changeQuantity, change, read } = openCounter();
  act(() => addProduct(soap));
  change({ isProcessing: true });
  act(() => addProduct(soap));
  act(() => changeQuantity(read().cart[0]?.cartKey ?? "", -1));
  expect(read().cart).toMatchObject([{ quantity: 1 }]);
});

// Here 5% survives a change that ended 10% in the test of quick taps. The 20% is larger still, but
// stays because editingLayaway holds a sale.
test.each([
  { name: "A small discount", state: { discountPercent: 5 }, kept: 5 },
  {
    name: "The discount of a sale that is being corrected",
    state: { discountPercent: 20, editingLayaway: { transactionKind: "sale" as const, items: [] } },
    kept: 20,
  },
])("$name stays when the cart changes", ({ state, kept }) => {
  const { addProduct, read } = openCounter(state);
  act(() => addProduct(soap));
  expect(read().discountPercent).toBe(kept);
  expect(showNotification).not.toHaveBeenCalled();
});

// Submitting without a weight leaves the question open. Then "0,5", with a decimal comma, makes
// 0.5 × 8,000 = 4,000.
test("a question closes with its answer, and gives back the one that it came up in", () => {
  const { addProduct, setWeightInput, submitWeight, closePrompt, read } = openCounter();
  act(() => addProduct(cheese));
  act(() => submitWeight());
  expect(read().prompt?.kind).toBe("weight");
  act(() => setWeightInput("0,5"));
  act(() => submitWeight());
  expect(read()).toMatchObject({ prompt: null, cart: [{ price: 4_000 }] });

  // Two barcodes on one variant make the choice of M ambiguous, which raises a second question on
  // top of the configurator.
  const barcodes = ["A", "B"].map((code) => ({ code, quantity: 1 }));
  const shirt = { ...soap, id: "shirt", variants: [{ name: "M", stock: 2, barcodes }] };
  act(() => addProduct(shirt));
  act(() => addProduct(shirt));
  // Adding the shirt twice must not stack the configurator on itself, or closing it would show the
  // same question again.
  expect(read().prompt).toMatchObject({ kind: "configurator", behind: undefined });
  act(() => addProduct(shirt, { variantId: "M" }));
  expect(read().prompt).toMatchObject({ kind: "code-choice", behind: { kind: "configurator" } });
  act(() => closePrompt());
  expect(read().prompt?.kind).toBe("configurator");
});

// Settling turns shipping on with this method. Leaving the method turns it off again if the amount
// is empty, whereas a typed "9.000" keeps it on under another method.
test("cash on delivery is shipped, and stays so only where a price was typed", () => {
  const { change, read } = openCounter();
  change({ paymentMethod: "Contra entrega" });
  expect(read().hasShipping).toBe(true);
  change({ paymentMethod: "Efectivo" });
  expect(read()).toMatchObject({ hasShipping: false, shippingAmount: "" });
  change({ paymentMethod: "Contra entrega", shippingAmount: "9.000" });
  change({ paymentMethod: "Tarjeta" });
  expect(read()).toMatchObject({ hasShipping: true, shippingAmount: "9.000" });
});

// The goods come to 2 × 20,000 = 40,000, so shipping of 10,000 is 25% and 5,000 is 12.5%. The
// earlier 3% is set aside, not added, and returns when free shipping ends.
test("free shipping takes its price off the products for as long as it lasts", () => {
  const cart = [{ id: "soap", name: "Jabón", price: 20_000, cost: 0, quantity: 2 }];
  const { addProduct, change, read } = openCounter({ cart, discountPercent: 3 });
  change({ hasShipping: true, shippingAmount: "10.000", cartFreeShippingEnabled: true });
  expect(read().discountPercent).toBe(25);
  change({ shippingAmount: "5.000" });
  expect(read().discountPercent).toBe(12.5);
  // A change of the cart ends other discounts, and this one isn't among them.
  act(() => addProduct(bag));
  expect(read()).toMatchObject({ cart: [{ id: "soap" }, { id: "bag" }], discountPercent: 12.5 });
  expect(showNotification).not.toHaveBeenCalled();
  change({ cartFreeShippingEnabled: false });
  expect(read().discountPercent).toBe(3);
});

// A percentage rounded to 0.6144 would give 18,432 on 3,000,000, one peso short of the shipping.
// The discount must be 18,433, so that goods plus shipping minus discount come to exactly
// 3,000,000. Without shipping nothing remains of it, because no part was a discount of its own.
test("free shipping costs the customer of a large sale nothing, to the peso, also in a cart of an earlier version", () => {
  const cart = [{ id: "soap", name: "Jabón", price: 3_000_000, cost: 0, quantity: 1 }];
  const shipping = { hasShipping: true, shippingAmount: "18.433", cartFreeShippingEnabled: true };
  const { change, read } = openCounter({ cart, ...shipping, discountPercent: 0.6144 });
  expect(computePosTotals(read(), settings)).toMatchObject({ discountAmount: 18_433, cartTotal: 3_000_000 });
  change({ hasShipping: false });
  expect(read().discountPercent).toBe(0);
});

// Of the 30%, shipping accounts for 10,000 / 40,000 = 25%, which leaves 5% that was given besides.
// That 5% has to stay through each change: 12.5 + 5 = 17.5 at the lower price, and 5 alone without
// shipping.
test("a sale with free shipping and a discount besides keeps both while it is changed", () => {
  const cart = [{ id: "soap", name: "Jabón", price: 20_000, cost: 0, quantity: 2 }];
  const editingLayaway = { transactionKind: "sale" as const, items: [], shipping: { amount: 10_000 } };
  const shipping = { hasShipping: true, shippingAmount: "10.000", cartFreeShippingEnabled: true };
  const { change, read } = openCounter();
  change({ cart, ...shipping, discountPercent: 30, editingLayaway });
  expect(read().discountPercent).toBe(30);
  change({ shippingAmount: "5.000" });
  expect(read().discountPercent).toBe(17.5);
  change({ hasShipping: false });
  expect(read().discountPercent).toBe(5);
});

// The store's setting would suggest 25% off here, but the corrected sale carries its own shipping
// amount of 10,000. Adding the bag makes the sale settle once more, and the discount must still be
// 0.
test("a sale whose buyer has paid the shipping isn't cheaper because the store pays it by now", () => {
  const cart = [{ id: "soap", name: "Jabón", price: 20_000, cost: 0, quantity: 2 }];
  const sold = { hasShipping: true, shippingAmount: "10.000" };
  const editingLayaway = { transactionKind: "sale" as const, items: [], shipping: { amount: 10_000 } };
  const { addProduct, read } = openCounter({ cart, ...sold, editingLayaway }, { freeShippingEnabled: true });
  act(() => addProduct(bag));
  expect(read().discountPercent).toBe(0);
});

// The same holds for a loaded order whose own shipping has an amount: the price agreed on there
// outweighs the store's setting.
test("who has ordered a parcel for a price pays it at the door, though the till sends others free", () => {
  const cart = [{ id: "soap", name: "Jabón", price: 20_000, cost: 0, quantity: 2 }];
  const loadedCatalogOrder = { id: "o1", createdAt: "", shipping: { enabled: true, amount: 10_000 } };
  const sent = { cart, loadedCatalogOrder, hasShipping: true, shippingAmount: "10.000" };
  const { addProduct, read } = openCounter(sent, { freeShippingEnabled: true });
  act(() => addProduct(bag));
  expect(read().discountPercent).toBe(0);
});

// The store starts with the 25% already in place, so no earlier discount is on record. Since
// 10,000 / 40,000 explains all of it, nothing is left to restore.
test("free shipping from before a reload leaves no discount behind", () => {
  const cart = [{ id: "soap", name: "Jabón", price: 10_000, cost: 0, quantity: 4 }];
  const shipping = { hasShipping: true, shippingAmount: "10.000", cartFreeShippingEnabled: true };
  const { change, read } = openCounter({ cart, ...shipping, discountPercent: 25 });
  change({ hasShipping: false });
  expect(read().discountPercent).toBe(0);
});

// Setting an empty cart directly must reset these fields too, not just the clearCart action. The
// note is written into a cart that is already empty, and clearCart still has to remove it.
test("an emptied cart asks about campaigns again, and forgets the cash received", () => {
  const { addProduct, clearCart, change, read } = openCounter();
  act(() => addProduct(soap));
  change({ cartCampaignDecision: "skip", cashReceived: "20.000" });
  change({ cart: [] });
  expect(read()).toMatchObject({ cartCampaignDecision: "", cashReceived: "" });
  change({ orderNote: "Sin bolsa" });
  act(() => clearCart());
  expect(read().orderNote).toBe("");
});

// Six lines are enough for the offer to bring a cleared list back, and five aren't. The offer must
// do nothing while another cart has begun, and still work once that one is empty.
test("a long list that was emptied by mistake comes back, and takes nobody else's place", () => {
  const cart = Array.from({ length: 6 }, (_, place) => ({
    ...soap,
    price: 3_000,
    cost: 0,
    quantity: 1,
    id: `s${place}`,
  }));
  const list = { cart, discountPercent: 5, orderNote: "Lista de Sofía" };
  const { clearCart, change, read } = openCounter(list);
  act(() => clearCart());
  // The notification's third argument carries the button. Its last call is looked up at each
  // click, so no other notification may come in between.
  const bringBack = () => act(() => showNotification.mock.lastCall?.[2].onClick());
  change({ cart: cart.slice(0, 1) });
  bringBack();
  expect(read().cart).toHaveLength(1);
  change({ cart: [] });
  bringBack();
  expect(read()).toMatchObject(list);

  change({ cart: cart.slice(0, 5) });
  // Forgets the earlier offer, so that the next check sees only what clearing five lines does.
  showNotification.mockReset();
  act(() => clearCart());
  expect(showNotification).not.toHaveBeenCalled();
});

// With an unanswered identity, clearCart asks first and leaves the line in place. Running the
// action of that dialog stands for the cashier's confirmation, and it removes the identity along
// with the cart.
test("a cart whose sale may stand already is emptied once somebody knows", () => {
  const identity = { mark: "m1", orderNumber: "QV-1", startedAt: "10:00", isUnanswered: true };
  const { clearCart, read } = openCounter({ cart: [{ ...soap, price: 3_000, cost: 0, quantity: 1 }], identity });
  act(() => clearCart());
  expect(read().cart).toHaveLength(1);
  act(() => void setConfirmDialog.mock.lastCall?.[0].action?.());
  expect(read()).toMatchObject({ cart: [], identity: null });
});

// Mounting alone has to correct this state: the card isn't accepted, neither as the method nor in
// the split payment, and discounts are switched off.
test("a restaurant keeps to the payments that it accepts, and ships nothing", () => {
  const card = { method: "Tarjeta", baseAmount: "5000" };
  const { change, read } = openCounter(
    { paymentMethod: "Tarjeta", paymentBreakdown: [card], discountPercent: 10 },
    {
      restaurantMode: true,
      restaurantPaymentMethods: ["Efectivo"],
      restaurantDiscountsEnabled: false,
      tableServiceEnabled: true,
      counterServiceEnabled: true,
    },
  );
  // With both services enabled, the table is the default. These values are compared again below,
  // so later changes mustn't disturb them.
  const kept = { paymentMethod: "Efectivo", paymentBreakdown: [], discountPercent: 0, serviceMode: "table" };
  expect(read()).toMatchObject(kept);
  change({ paymentMethod: "Fiado" });
  expect(read()).toMatchObject({ ...kept, hasShipping: false });
  // An earlier sale that is corrected is no order of a table.
  change({ editingLayaway: { transactionKind: "sale", id: "s1" } });
  expect(read().serviceMode).toBe("counter");
  change({ cart: [], editingLayaway: null });
  expect(read().serviceMode).toBe("table");
  // Cash on delivery stays although the accepted list doesn't name it, but here it doesn't turn
  // shipping on as it does outside restaurants.
  change({ paymentMethod: "Contra entrega" });
  expect(read()).toMatchObject({ ...kept, paymentMethod: "Contra entrega", hasShipping: false });
});
