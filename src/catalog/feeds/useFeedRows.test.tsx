/*
 * Checks which rows the hook reuses between renders. A small component hands the hook's result to
 * the test, which shows it three times with changed products or store and waits for new rows. The
 * component has to stay mounted in between, because the known rows live in its state.
 */
import { act } from "react";
import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { FeedBaseRow } from "./feedRows";
import { useFeedRows } from "./useFeedRows";

const show = prepareTestPage();
/**
 * One array for all renders: the hook's effect depends on the sales, so a new array would restart
 * the calculation at every render.
 */
const NO_SALES: [] = [];

interface FeedProps {
  store: StoreRecord;
  products: readonly InventoryProduct[];
  tell: (rows: readonly FeedBaseRow[] | undefined) => void;
}

function Feed({ store, products, tell }: FeedProps) {
  tell(useFeedRows({ store, goods: { products, sales: NO_SALES } }, true));
  return null;
}

const describeProduct = (name: string, stock = 2) => {
  return { id: name, name, price: 5, stock, images: ["https://fotos.example/a.jpg"] };
};

test("after a sale only what was sold is written anew for the networks", async () => {
  let rows: readonly FeedBaseRow[] = [];
  const readNext = async (store: StoreRecord, products: readonly InventoryProduct[]) => {
    const before = rows;
    // Undefined, while nothing is ready, counts as the rows from before, so the loop below waits
    // until another array arrives.
    show(<Feed store={store} products={products} tell={(told = before) => (rows = told)} />);
    while (rows === before) await act(() => new Promise((resolve) => setTimeout(resolve)));
    return rows;
  };
  const store = { id: "s1", name: "El Faro" };
  const salt = describeProduct("Sal");
  const first = await readNext(store, [describeProduct("Pan"), salt]);
  const afterSale = await readNext({ ...store }, [describeProduct("Pan", 1), salt]);
  expect(afterSale.map(({ row }) => row?.quantity_to_sell_on_facebook)).toEqual(["1", "2"]);
  // The very same object, not just equal cells: salt was passed on unchanged, and the copied store
  // has the same content.
  expect(afterSale[1]).toBe(first[1]);

  // Salt is still the same object, but its row contains the store's name, so the old row may not
  // be used again.
  const renamed = await readNext({ ...store, name: "La Luna" }, [salt]);
  expect(renamed[0]?.row?.brand).toBe("La Luna");
});
