/*
 * Draws two sales side by side under one shell and compares the totals shown, which usePosTotals
 * shares between components.
 */
import { expect, test } from "vitest";
import { formatMoney } from "../../core/rules/money";
import type { CartLine } from "../../sales/records/cartLine";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { PosSaleProvider } from "./PosSaleProvider";
import { usePosTotals } from "./usePosTotals";

const show = prepareTestPage();

function Total() {
  return <p>{formatMoney(usePosTotals().cartTotal)}</p>;
}

test("two carts on one page have their own totals", () => {
  // With the same settings and discount requests for both, only the sale itself can tell the
  // remembered totals apart.
  const shell = createTestShell();
  const carts = [12_000, 5_000].map((price) =>
    createPosSaleStore({ cart: [{ id: "coffee", cartKey: "coffee", name: "Café", price, quantity: 2 } as CartLine] }),
  );
  show(
    carts.map((sale, place) => (
      <PosSaleProvider key={String(place)} sale={sale} shell={shell}>
        <Total />
      </PosSaleProvider>
    )),
  );
  // Two units each: 2 × 12,000 = 24,000 and 2 × 5,000 = 10,000, in the order drawn.
  expect(document.body.textContent).toBe(formatMoney(24_000) + formatMoney(10_000));
});
