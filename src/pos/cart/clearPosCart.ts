import type { PosStores } from "../sale/posSaleState";
import { clearedCart } from "../sale/posSaleState";

/** Ends the sale: nothing of it stays for the next customer. */
export function clearPosCart({ sale }: Pick<PosStores, "sale">): void {
  sale.setState(clearedCart);
}
