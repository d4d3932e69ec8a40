/*
 * Checks the order in which a till lists its products while stock, sales, search and cart change
 * around it. Each till has its own sale store and is rendered again with new data, so the list's
 * remembered order is put to the test as well. The second test covers what one till leaves in
 * local storage for the next.
 */
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { clearedCart, createPosSaleStore } from "../sale/posSaleState";
import type { PosData } from "../sale/posShell";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { useProductList } from "./useProductList";

const show = prepareTestPage();
// Best sellers outlast a till, so without this one test's sales would set the order in another.
beforeEach(() => localStorage.clear());

const goods = ["Arroz", "Leche", "Pan"].map((name) => ({ id: name, name, price: 2_600, stock: 5 }));
const sell = (id: string, quantity: number) => ({ id: `${quantity} ${id}`, items: [{ productId: id, quantity }] });

function Names() {
  return useProductList()
    .products.map(({ name }) => name)
    .join(" ");
}

/** A till from its start on: what it lists after each change of what the store has. */
function openTill() {
  const sale = createPosSaleStore();
  // The key stays the same through all calls of `list`, so React keeps the state that holds the
  // order. Another till has another key and starts afresh, as after a reload.
  const start = crypto.randomUUID();
  const list = (data: Partial<PosData>) => {
    show(
      <PosSaleProvider key={start} sale={sale} shell={createTestShell({ data })}>
        <Names />
      </PosSaleProvider>,
    );
    return document.body.textContent;
  };
  return { sale, list };
}

test("no product changes its place under a finger, until somebody searches or the sale is over", () => {
  const { sale, list } = openTill();
  const storeSales = [sell("Pan", 3)];
  expect(list({ activeInventory: goods })).toBe("Arroz Leche Pan");
  // With something in the cart a sale is under way, and the sales of Pan that arrive next must not
  // move it to the front.
  act(() => sale.setState({ cart: [{ ...goods[0], cartKey: "1", quantity: 1 }] as never }));
  expect(list({ activeInventory: goods, storeSales })).toBe("Arroz Leche Pan");
  // Ají comes first in the new data but is new to the list, so it goes last. Leche is gone, and
  // the others keep their order.
  const changed = [{ id: "Ají", name: "Ají", stock: 9 }, ...goods.filter(({ id }) => id !== "Leche")];
  expect(list({ activeInventory: changed, storeSales })).toBe("Arroz Pan Ají");
  // A search is a new choice, so the order is made anew, and now the 3 sold units put Pan first.
  act(() => sale.setState({ productSearch: "a" }));
  expect(document.body.textContent).toBe("Pan Ají Arroz");

  // Pan is sold out but holds its place until the cart is cleared; then it goes last.
  const soldOut = changed.map((product) => (product.id === "Pan" ? { ...product, stock: 0 } : product));
  expect(list({ activeInventory: soldOut, storeSales })).toBe("Pan Ají Arroz");
  act(() => sale.setState(clearedCart));
  expect(document.body.textContent).toBe("Ají Arroz Pan");
});

test("after a reload the till lists what sells most first, before it has read its sales", () => {
  // The first till sees the sales and leaves their order behind; the second gets only the goods.
  openTill().list({ activeInventory: goods, storeSales: [sell("Pan", 3), sell("Leche", 1)] });
  const { list } = openTill();
  expect(list({})).toBe("");
  expect(list({ activeInventory: goods })).toBe("Pan Leche Arroz");
});
