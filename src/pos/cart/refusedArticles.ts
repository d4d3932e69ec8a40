import { playRefusal } from "../../core/runtime/sounds";
import { countCartUnits } from "../products/cartUnits";
import type { PosSaleState, PosSaleStore } from "../sale/posSaleState";

/** The reader beeps for it as for any other, and whoever reads the next one looks at no notice. */
export function noteRefusedArticle(sale: PosSaleStore, productId: string, name: string): void {
  playRefusal();
  sale.setState(({ cart, refusedArticles }) => {
    const unitsBefore = countCartUnits(cart).get(productId) ?? 0;
    return { refusedArticles: [...refusedArticles, { productId, name, unitsBefore }] };
  });
}

/** The end of the sale's notice: what goes over the counter without being paid for. */
export function describeRefusedArticles({
  cart,
  refusedArticles,
}: Pick<PosSaleState, "cart" | "refusedArticles">): string {
  const units = countCartUnits(cart);
  const missing = refusedArticles.filter(({ productId, unitsBefore }) => (units.get(productId) ?? 0) <= unitsBefore);
  const names = new Set(missing.map(({ name }) => name));
  return names.size > 0 ? `No entró: ${[...names].join(", ")}.` : "";
}
