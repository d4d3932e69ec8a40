import { playRefusal } from "../../core/runtime/sounds";
import { countCartUnits } from "../products/cartUnits";
import type { PosSaleState, PosSaleStore, RefusedArticle } from "../sale/posSaleState";

/** The reader beeps for it as for any other, and whoever reads the next one looks at no notice. */
export function reportRefusedArticle(sale: PosSaleStore, productId: string, name: string): void {
  playRefusal();
  noteRefusedArticle(sale, productId, name);
}

/** Until its sale is charged. */
export function noteRefusedArticle(sale: PosSaleStore, productId: string, name: string): void {
  sale.setState(({ cart, refusedArticles }) => {
    const unitsBefore = countCartUnits(cart).get(productId) ?? 0;
    return { refusedArticles: [...refusedArticles, { productId, name, unitsBefore, readAt: Date.now() }] };
  });
}

/**
 * Something was added by hand: most likely the article whose code no product had. What was read now is that one if its code holds the
 * other, since readers lose a part of some codes.
 */
export function settleUnknownCode(sale: PosSaleStore, readCode?: string): void {
  const last = sale.getState().refusedArticles.at(-1);
  if (last?.productId !== "" || readCode?.includes(last.name) === false) return;
  sale.setState(({ refusedArticles }) => ({ refusedArticles: refusedArticles.slice(0, -1) }));
}

/** The longest time from an article to the next one of the same customer. */
const SAME_CUSTOMER_MS = 15_000;

/** Of what was refused before a cart's first article: nothing, if the customer who came for it alone has left since. */
export function keepOwnRefusals(refused: readonly RefusedArticle[]): readonly RefusedArticle[] {
  const last = refused.at(-1);
  return last && Date.now() - last.readAt > SAME_CUSTOMER_MS ? [] : refused;
}

/** The end of the sale's notice: what goes over the counter without being paid for. */
export function describeRefusedArticles({
  cart,
  refusedArticles,
}: Pick<PosSaleState, "cart" | "refusedArticles">): string {
  const units = countCartUnits(cart);
  const missing = refusedArticles.filter(({ productId, unitsBefore }) => (units.get(productId) ?? 0) <= unitsBefore);
  // Where only the second box was refused, the first one is paid for.
  const names = new Set(missing.map(({ productId, name }) => (units.has(productId) ? `otra unidad de ${name}` : name)));
  return names.size > 0 ? `No entró: ${[...names].join(", ")}.` : "";
}
