import { excludeManualCartItems } from "../cart/manual/manualCartItems";
import type { SaleItem } from "../records/saleItems";
import type { PosOutboxPayload } from "../records/saleRecords";
import type { PosStores } from "../sale/posSaleState";
import { beginAttempt, toSaleAttempt } from "../sale/saleIdentity";
import type { SaleInCommit } from "../sale/saleInCommit";
import { commitSaleLocally } from "./localSaleCommit";
import { buildLocalTransaction, getTransactionType, takesStockNow } from "./transactionPayload";
import type { UnstoredPayload } from "./transactionRecords";

/** Stores the cart as a sale of its own. The cloud follows, with or without a network now. */
export async function storeSale({ sale }: Pick<PosStores, "sale">, commit: SaleInCommit): Promise<PosOutboxPayload> {
  const identity = beginAttempt(sale.getState().identity);
  sale.setState({ identity });
  const transactionType = getTransactionType(commit);
  const attempt = toSaleAttempt(identity, transactionType);
  let asked: UnstoredPayload | undefined;
  const stored = await commitSaleLocally(commit.shell, {
    clientMutationId: attempt.clientMutationId,
    transactionType,
    lines: takesStockNow(commit) ? excludeManualCartItems(commit.sale.cart) : [],
    build() {
      asked = buildLocalTransaction(commit, attempt);
      return asked;
    },
  });
  if (sellsTheSame(stored, asked)) return stored;
  // The same cart was open in another window, and sold there before it became this one.
  sale.setState({ identity: null });
  return storeSale({ sale }, commit);
}

/** What the first says that it sold is what the second sells. */
export function sellsTheSame(stored: UnstoredPayload, asked: UnstoredPayload | undefined): boolean {
  const [soldItems, items] = [stored, asked].map((payload) => (payload?.sale ?? payload?.order)?.items);
  return soldItems === items || JSON.stringify(soldItems?.map(readLine)) === JSON.stringify(items?.map(readLine));
}

const readLine = ({ productId, name, variantId, quantity, price }: SaleItem) => ({
  productId,
  name,
  variantId,
  quantity,
  price,
});
