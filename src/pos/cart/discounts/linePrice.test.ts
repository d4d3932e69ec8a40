/*
 * Checks how the price of one cart line is changed, by a typed unit price or by a promotion
 * campaign, against a real sale store and a test shell. A refused change shows as a notice and
 * leaves the line and the loaded discount request alone; an accepted one replaces the line and
 * drops that request. The campaign test chains its steps, since a change can give the line a new
 * key that the next call has to use.
 */
import { expect, test } from "vitest";
import { createStore } from "zustand";
import type { TeamProfile } from "../../../core/rules/profiles";
import type { CartLine } from "../../../sales/records/cartLine";
import { normalizePromotionCampaigns } from "../../promotions/promotionCampaigns";
import { createPosSaleStore } from "../../sale/posSaleState";
import { createTestShell } from "../../testing/posShell";
import { applyLineCampaign, applyLinePrice } from "./linePrice";

const cashier: TeamProfile = { id: "luz", storeId: "store", name: "Luz", role: "sales", permissions: [] };
const soap: CartLine = { id: "soap", cartKey: "soap", name: "Jabón", price: 1_000, cost: 850, quantity: 3 };

const salt: CartLine = { ...soap, id: "salt", cartKey: "salt", name: "Sal" };

function openCart(line: CartLine, selectedProfile = cashier) {
  const notices: string[] = [];
  // Salt stands before the line under test, so a change that hit the wrong line would show at
  // index 0, and readLine reads index 1.
  const sale = createPosSaleStore({ cart: [salt, line], loadedDiscountRequestId: "r1" });
  const promotionCampaigns = normalizePromotionCampaigns([{ id: "june", name: "Junio", percentage: 10 }]);
  const shell = createTestShell({
    settings: { selectedProfile, cashierMaxDiscount: 10, promotionCampaignsEnabled: true, promotionCampaigns },
    actions: { showNotification: (text) => notices.push(text) },
  });
  const readLine = () => sale.getState().cart[1] as CartLine;
  return { sale, stores: { sale, shell: createStore(() => shell) }, notices, readLine };
}

// Three units cost 2,550 and list at 3,000. 2,700 is exactly the cashier's 10 percent; 2,400 is
// below cost; 2,650 covers the cost but takes off about 11.7 percent, which a cashier may not give
// and a master may.
test.each([
  { total: 2_700, says: /^$/ },
  { total: 2_400, says: /capital/ },
  { total: 2_650, says: /límite de tu perfil/ },
  { total: 2_650, profile: { ...cashier, role: "master" as const, permissions: undefined }, says: /^$/ },
])("three units for $total", ({ total, profile, says }) => {
  const { sale, stores, notices, readLine } = openCart(soap, profile);
  applyLinePrice(stores, "soap", total / 3);
  expect(notices.join()).toMatch(says);
  const isChanged = notices.length === 0;
  expect(readLine()).toMatchObject({ price: isChanged ? total / 3 : 1_000, cartKey: "soap" });
  expect(sale.getState().cart[0]).toBe(salt);
  // What was approved for the cart was approved for other prices.
  expect(sale.getState().loadedDiscountRequestId).toBe(isChanged ? "" : "r1");
});

test("a line takes a campaign's price, gives it back, and never merges with what is added later", () => {
  const { stores, readLine } = openCart(soap);
  applyLineCampaign(stores, "soap", "unknown");
  // An unknown campaign changes nothing, so the very same object is still in the cart.
  expect(readLine()).toBe(soap);
  applyLineCampaign(stores, "soap", "june");
  expect(readLine()).toMatchObject({ price: 900, promotionCampaignId: "june" });
  const { cartKey = "" } = readLine();
  expect(cartKey).toMatch(/::campaign:june::manual:\w+$/);

  // 950 is 5 percent off, within the cashier's limit. The line had a campaign's price, so its
  // present key gets a second manual part.
  applyLinePrice(stores, cartKey, 950);
  expect(readLine()).toMatchObject({ price: 950, originalUnitPrice: 1_000 });
  expect(readLine()).not.toHaveProperty("promotionCampaignId");
  expect(readLine().cartKey).toMatch(/::manual:\w+::manual:\w+$/);

  // Without a campaign id the line returns to its original 1,000.
  applyLineCampaign(stores, readLine().cartKey ?? "");
  expect(readLine()).toMatchObject({ price: 1_000, unitDiscountAmount: 0 });
  expect(readLine().cartKey).toMatch(/::campaign:regular::manual:\w+$/);
});
