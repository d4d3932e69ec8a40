import type { PosOutboxPayload } from "../../../sales/records/saleRecords";
import { runPosFollowUpStep } from "../../afterSale/postSaleSteps";
import { excludeManualCartItems } from "../../cart/manual/manualCartItems";
import { describeBuyerCustomer } from "../../inbox/buyers/buyerCustomers";
import type { PosStores } from "../../sale/posSaleState";
import { beginAttempt, toSaleAttempt } from "../../sale/saleIdentity";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { getSoldSavedCartId } from "../soldSavedCart";
import { buildLocalTransaction, getTransactionType } from "../transactionPayload";
import { findSoldCart, getSoldRecord } from "./findSoldCart";
import { commitSaleLocally } from "./localSaleCommit";
import { takeSoldLines } from "./soldCart";

/**
 * Stores the cart as a sale. The cloud follows, with or without a network now. Undefined when another window that shows
 * the same cart was faster: what it hasn't sold stays here, for somebody to look at and charge.
 */
export async function storeSale(stores: PosStores, commit: SaleInCommit): Promise<PosOutboxPayload | undefined> {
  const { sale } = stores;
  const identity = beginAttempt(sale.getState().identity);
  sale.setState({ identity });
  const transactionType = getTransactionType(commit);
  const attempt = toSaleAttempt(identity, transactionType);
  const buyer = describeBuyerCustomer(commit, attempt.startedAt);
  const charged = buyer ? { ...commit, customer: buyer.customer } : commit;
  const { stored, isKnown } = await commitSaleLocally(commit.shell, {
    clientMutationId: attempt.clientMutationId,
    transactionType,
    lines: excludeManualCartItems(commit.sale.cart),
    build: () => buildLocalTransaction(charged, attempt),
    findKnown: (transaction) => findSoldCart(identity, transaction.get),
    savedCartId: getSoldSavedCartId(commit),
  });
  if (!isKnown) {
    const { onPersistCustomer } = commit.shell.actions;
    const added = buyer?.added;
    if (added) await runPosFollowUpStep("buyer-customer", () => onPersistCustomer(added));
    return stored;
  }
  takeSoldLines(stores, getSoldRecord(stored), true);
  return undefined;
}
