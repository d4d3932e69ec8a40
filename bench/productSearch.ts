import { SALES, stockShelves } from "../kit/saleGoods";
import { findProducts, sortProductsForSale } from "../src/goods/model/productListing";
import type { Figure } from "./figure";

const ROUNDS = 50;
/** By name, by a variant, by a code, and in vain. */
const SEARCHES = ["sol", "grande", "9521000019", "zzz"];

/** All that a search goes through, against a loop over the same products that looks at nothing but their names. */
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
