import { expect, test } from "vitest";
import { createStore } from "zustand";
import { shallow } from "zustand/shallow";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { CartLine } from "../../sales/records/cartLine";
import { buildDiscountRequest } from "../cart/discounts/sendDiscountRequest";
import { applyTargetSaleValue } from "../cart/saleValue";
import { loadTransactionForEdit } from "../commit/corrections/transactionEditLoader";
import { buildSaleRecord } from "../commit/saleRecord";
import { loadApprovedDiscountRequest } from "../history/loadApprovedDiscountRequest";
import { loadSavedCartIntoCart } from "../savedCarts/loadSavedCart";
import { getSavedCartTotal } from "../savedCarts/savedCart";
import { describeCart } from "../savedCarts/savedCartRecord";
import { loadCartDraft, saveCartDraft } from "../storage/cartDraft";
import { createTestShell } from "../testing/posShell";
import { createPosSaleStore, type PosSaleState } from "./posSaleState";
import { getPosTotals } from "./posTotals";
import { readSaleInCommit } from "./saleInCommit";
import { settleSale } from "./saleRules";

const soap: InventoryProduct = { id: "soap", storeId: "store", name: "Jabón", price: 40_000, cost: 6_000, stock: 5 };
const alma = { id: "alma", name: "Alma", role: "master", storeId: "store" } as const;
const line: CartLine = { id: "soap", productId: "soap", name: "Jabón", price: 40_000, cost: 6_000, quantity: 1 };
const shipping = { hasShipping: true, shippingAmount: "10.000" };
const attempt = { clientMutationId: "v1", orderNumber: "QV-1", startedAt: "2026-03-05T15:00:00.000Z" };

function openTill(freeShippingEnabled: boolean, initial: Partial<PosSaleState> = {}) {
  const sale = createPosSaleStore(initial);
  const settings = { freeShippingEnabled, selectedProfile: alma };
  const shell = createStore(() => createTestShell({ data: { activeInventory: [soap] }, settings }));
  let settled = sale.getState();
  function settle(): void {
    const state = sale.getState();
    settled = settleSale(state, settled, shell.getState());
    if (!shallow(settled, state)) sale.setState(settled);
  }
  settle();
  sale.subscribe(settle);
  return { sale, shell, readTotal: () => getPosTotals(sale.getState(), shell.getState()).cartTotal };
}
type Till = ReturnType<typeof openTill>;

const SCOPE = "alma:store:till";

function reload({ sale, shell }: Till): Till {
  saveCartDraft(SCOPE, sale.getState());
  return openTill(shell.getState().settings.freeShippingEnabled, loadCartDraft(SCOPE) ?? {});
}

function takeUpSavedCart({ sale, shell }: Till, next: Till): Till {
  loadSavedCartIntoCart(next, describeCart(readSaleInCommit(sale.getState(), shell.getState()), "c1"));
  return next;
}

function continueApprovedSale({ sale, shell }: Till, next: Till): Till {
  const request = buildDiscountRequest(sale.getState(), shell.getState());
  loadApprovedDiscountRequest(next, { ...request, status: "approved" });
  return next;
}

function changeSoldCart({ sale, shell }: Till, next: Till): Till {
  loadTransactionForEdit(next, { ...buildSaleRecord(readSaleInCommit(sale.getState(), shell.getState()), attempt) });
  return next;
}

test.each([
  { how: "after a reload", bringBack: reload },
  { how: "from the saved carts", bringBack: takeUpSavedCart },
  { how: "from an approval", bringBack: continueApprovedSale },
  { how: "to be changed once it is sold", bringBack: changeSoldCart },
  {
    how: "to be changed, and after a reload",
    bringBack: (till: Till, next: Till) => reload(changeSoldCart(till, next)),
  },
])("a cart with free shipping comes back $how at the total that was agreed on", ({ bringBack }) => {
  for (const isFreeForAll of [true, false]) {
    for (const agreed of [38_000, 40_000, 45_000, 50_000]) {
      const till = openTill(isFreeForAll);
      till.sale.setState({ cart: [line], ...shipping, cartFreeShippingEnabled: !isFreeForAll });
      expect(till.readTotal()).toBe(40_000);
      applyTargetSaleValue(till, String(agreed), true);
      const next = bringBack(till, openTill(isFreeForAll));
      next.sale.setState({ orderNote: "Timbre 2" });
      expect(next.readTotal(), `free for all: ${isFreeForAll}`).toBe(agreed);
    }
  }
});

test("the list of saved carts says what the customer pays for goods that are sent for nothing", () => {
  const { sale, shell } = openTill(true, { cart: [line], ...shipping });
  const saved = describeCart(readSaleInCommit(sale.getState(), shell.getState()), "c1");
  expect(getSavedCartTotal(saved)).toBe(40_000);
});

test.each([
  { how: "after a reload", bringBack: reload },
  { how: "from the saved carts", bringBack: takeUpSavedCart },
])("goods that come back $how without their shipping, whose price has expired, cost what they did", ({ bringBack }) => {
  const quotedAt = new Date(Date.now() - 2 * 86_400_000).toISOString();
  const shippingQuoteSnapshot = { provider: "99envios", quotedAt };
  const till = openTill(true, { cart: [line], ...shipping, shippingQuoteSnapshot });
  expect(till.sale.getState().discountPercent).toBe(25);
  expect(bringBack(till, openTill(true)).sale.getState()).toMatchObject({ hasShipping: false, discountPercent: 0 });
});
