import type { PosStores } from "../state/PosSaleProvider";
import { clearedCart } from "../state/posSaleState";

/** Ends the sale: nothing of it stays for the next customer. */
export function clearPosCart({ sale }: Pick<PosStores, "sale">): void {
  sale.setState(clearedCart);
}
