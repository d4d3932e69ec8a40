import { SALES, stockShelves } from "../kit/saleGoods";
import { findProducts, sortProductsForSale } from "../src/goods/model/productListing";
import type { Figure } from "./figure";

const ROUNDS = 50;
/** Searches for a name, a variant, a code, and something that doesn't exist. */
const SEARCHES = ["sol", "grande", "9521000019", "zzz"];

/** Measures a complete search against a loop that only compares the names of the same products. */
export const productSearch: Figure = {
  name: "Searching 20,000 products four times, against a bare loop over their names",
  unit: "ms",
  async measure() {
    const shop = { restaurantMode: false, customOrdersEnabled: true };
    const products = sortProductsForSale(stockShelves("large"), SALES, shop);
    const names = products.map(({ name }) => name.toLowerCase());
    const ours: number[] = [];
    const baseline: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      ours.push(time(() => SEARCHES.map((search) => findProducts(products, search))));
      baseline.push(time(() => SEARCHES.map((search) => names.filter((name) => name.includes(search)))));
    }
    return { ours, baseline };
  },
};

function time(run: () => unknown): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}
