/*
 * Checks how units of a cart line split off and merge by their kitchen details, and how wishes
 * enter and leave a comma-separated note.
 */
import { expect, test } from "vitest";
import type { CartLine } from "../../sales/records/cartLine";
import { changeKitchenDetails, describeKitchenDetails, toggleWish } from "./kitchenDetails";

const soup: CartLine = { id: "soup", name: "Sopa", price: 10_000, cost: 0, quantity: 3 };
const plain = { notes: "", seatLabel: "" };
const describe = (cart: readonly CartLine[]) =>
  cart.map(({ quantity, notes: note, seatLabel }) => `${quantity} ${describeKitchenDetails({ note, seatLabel })}`);

test("a note for one of three dishes makes it a line of its own, and equal lines become one again", () => {
  const noted = changeKitchenDetails([soup], soup, { notes: "Sin sal", seatLabel: "2" }, 1);
  expect(describe(noted)).toEqual(["2 ", "1 Asiento 2 · Sin sal"]);
  const [others, unsalted] = noted as [CartLine, CartLine];
  // One of the two plain soups moves to the noted line, whose merge key is the same: 2 - 1 = 1 and
  // 1 + 1 = 2.
  const alike = changeKitchenDetails(noted, others, { notes: "Sin sal", seatLabel: "2" }, 1);
  expect(describe(alike)).toEqual(["1 ", "2 Asiento 2 · Sin sal"]);
  // Without `units` the whole line changes. Empty details reduce its key to the plain one, so 1
  // joins 2.
  expect(describe(changeKitchenDetails(noted, unsalted, plain))).toEqual(["3 "]);
});

test("wishes are added to a note, and taken out of it", () => {
  expect(toggleWish("Papas aparte", "Sin sal")).toBe("Papas aparte, Sin sal");
  expect(toggleWish("Papas aparte, Sin sal", "Sin sal")).toBe("Papas aparte");
});
