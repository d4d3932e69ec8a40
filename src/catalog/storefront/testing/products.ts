import type { SnapshotProduct } from "../../snapshot/snapshotRecord";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import type { StorefrontProduct } from "../storefrontProps";

/** Creates products in the form in which buyers' pages read them from a publication. */
export function createProducts(...published: Partial<SnapshotProduct>[]): StorefrontProduct[] {
  const products = published.map((product) => ({ id: product.name, stock: 1, price: 1_000, ...product }));
  return toStorefrontCatalog({ products: products as SnapshotProduct[] }).items;
}
