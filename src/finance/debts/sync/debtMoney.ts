import { wasEnteredBy } from "../../../core/rules/closedBooks";
import { keepDeletion, type PendingDeletion } from "../../../local-first/deleteWithUndo";
import { writeLocalDb } from "../../../local-first/localTransaction";
import { announceOutboxChange, createClientMutationId, createOutboxOperation } from "../../../local-first/outbox";
import type { OutboxOperationInput } from "../../../local-first/outboxTypes";
import { listCachedStoreScopedRecords, prepareRecord } from "../../../local-first/recordCache";
import { isRestoredCopy, markWaiting } from "../../../local-first/recordStamps";
import type { FinanceChanges, FinanceRecord } from "../../records/financeRecord";
import { keepDebts } from "./keptDebts";
import { copyDebts } from "./recoverDebts";

/** What the application around it brings. */
interface DebtMoneyShell {
  /** Says who works where right now. A change that ends in another account isn't shown there. */
  beginLocalChange(): {
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: "finances", ...records: FinanceRecord[]): void;
  };
  /** Whose account the store is of. */
  getOwnerUid(): string;
  /** Takes what was deleted out of the pages, and lets the cloud follow. */
  onDeletionsKept(deletions: readonly PendingDeletion[]): void;
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

export function createDebtMoneyActions(shell: DebtMoneyShell) {
  /**
   * What changed payments do to the finances, in one commit with the debts as the device's list has them by now. Rejects when
   * the device couldn't keep it.
   */
  async function keepDebtMoney(storeId: string, debtIds: readonly string[], money: FinanceChanges): Promise<void> {
    const { author, show } = shell.beginLocalChange();
    const debts = copyDebts(storeId, debtIds);
    const saved = money.saved.map((given) => {
      const clientMutationId = createClientMutationId("finance");
      const times = { createdAt: given.createdAt || given.date, updatedAt: new Date().toISOString() };
      // Other devices would take a record that says so for a change of their own, and never read it again.
      const shared = { ...given, ...times, storeId, ...(given.localOnly === true && { localOnly: false }) };
      const waiting = markWaiting(shared, "upsert", clientMutationId);
      const finance = prepareRecord<FinanceRecord>("finances", storeId, waiting);
      const change = { storeId, entityType: "finance", operationType: "upsert", entityId: given.id } as const;
      return {
        finance,
        operation: createOutboxOperation({ ...change, ...author, clientMutationId, payload: { finance } }),
      };
    });
    const deletions = money.removed.map((finance): PendingDeletion => {
      const place = { ownerUid: shell.getOwnerUid(), storeId, collectionName: "finances", id: finance.id } as const;
      return { ...place, itemData: finance, dueAt: Date.now() };
    });
    await writeLocalDb(["settings", "finances", "outbox"], async (transaction) => {
      await keepDebts(transaction, debts);
      for (const { finance, operation } of saved) {
        await transaction.put("finances", finance);
        await transaction.put("outbox", operation);
      }
      for (const deletion of deletions) {
        await keepDeletion(transaction, deletion);
        await transaction.delete("finances", deletion.id);
      }
    });
    if (saved.length) announceOutboxChange();
    show("finances", ...saved.map(({ finance }) => finance));
    if (deletions.length) shell.onDeletionsKept(deletions);
    shell.sendNow();
  }

  /**
   * Older versions kept what payments moved on the device that took them. It goes to the others too, except for years that are
   * closed: those records went with them everywhere else. What a backup brought stays here, like all of it.
   */
  async function shareOldDebtMoney(storeId: string, financesClosedAt: unknown): Promise<void> {
    const finances = await listCachedStoreScopedRecords<FinanceRecord>("finances", storeId);
    const old = finances.filter(
      (finance) => finance.localOnly === true && (finance.debtId || finance.chargeId) && !isRestoredCopy(finance),
    );
    if (!old.length) return;
    const isClosed = (finance: FinanceRecord) => wasEnteredBy(finance, financesClosedAt);
    await keepDebtMoney(storeId, [], {
      saved: old.filter((finance) => !isClosed(finance)),
      removed: old.filter(isClosed),
    });
  }

  return { keepDebtMoney, shareOldDebtMoney };
}
