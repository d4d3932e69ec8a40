import { withTimeout } from "../../core/runtime/timeLimits";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import type { CartLine } from "../cart/cartLine";
import { getCartLineKey } from "../cart/cartLines";
import { clearPosCart } from "../cart/clearPosCart";
import type { SaleItem } from "../records/saleItems";
import type { SaleRecord } from "../records/saleRecords";
import type { PosStores, SaleIdentity } from "../sale/posSaleState";
import { getRecordId } from "../sale/saleIdentity";
import { LIMIT_MESSAGE, LIMIT_MS } from "./localSaleCommit";

/**
 * The last look for it. Whoever charges a cart waits for that: in a large store it comes after much else. A device whose
 * storage doesn't open is as unable to keep a sale, and says so as soon.
 */
let search: Promise<unknown> = Promise.resolve();

export const waitForSoldCart = () => withTimeout(search, LIMIT_MS, LIMIT_MESSAGE);

/**
 * Browsers write a draft later than a sale: after a power cut the cart of a sale that was just made can be back. Another
 * window can show one that was sold here. What was sold is taken away, and whoever sells is told that it is safe.
 */
export function clearSoldCart(stores: PosStores): void {
  if (!stores.sale.getState().isProcessing) search = removeSoldLines(stores).catch(() => {});
}

async function removeSoldLines(stores: PosStores): Promise<void> {
  const { identity } = stores.sale.getState();
  const stored = identity && (await findStoredTransaction(identity));
  if (stored) takeSoldLines(stores, stored);
}

export function takeSoldLines({ sale, shell }: PosStores, sold: SoldTransaction): void {
  const cart = sale.getState().cart.flatMap((line) => leaveUnsold(line, sold.items));
  clearPosCart({ sale });
  sale.setState({ cart });
  shell.getState().actions.showNotification(`${sold.orderNumber} ya quedó guardado en este dispositivo.`);
}

/** The next customer's things may lie in it already. */
function leaveUnsold(line: CartLine, soldItems: readonly SaleItem[]): CartLine[] {
  const sold = soldItems.find((item) => getCartLineKey(item) === getCartLineKey(line));
  const quantity = line.quantity - (sold?.quantity ?? 0);
  return quantity > 0 ? [{ ...line, quantity }] : [];
}

type SoldTransaction = Pick<SaleRecord, "orderNumber" | "items">;

async function findStoredTransaction(identity: SaleIdentity): Promise<SoldTransaction | null | undefined> {
  const records = await Promise.all([
    getLocalDbRecord<SoldTransaction>("sales", getRecordId(identity, "sale")),
    getLocalDbRecord<SoldTransaction>("orders", getRecordId(identity, "order")),
    getLocalDbRecord<SoldTransaction>("layaways", getRecordId(identity, "layaway")),
  ]);
  return records.find((record) => record !== null);
}
