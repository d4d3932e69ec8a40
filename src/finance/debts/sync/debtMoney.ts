import { pickChangedFields } from "../../../core/rules/changedFields";
import { wasEnteredBy } from "../../../core/rules/closedBooks";
import { keepDeletion, type PendingDeletion } from "../../../local-first/deleteWithUndo";
import { writeLocalDb } from "../../../local-first/localTransaction";
import { announceOutboxChange, createClientMutationId, createOutboxOperation } from "../../../local-first/outbox";
import type { OutboxOperationInput } from "../../../local-first/outboxTypes";
import { listCachedStoreScopedRecords, prepareRecord } from "../../../local-first/recordCache";
import { isMissingInCloud, isRestoredCopy, markWaiting } from "../../../local-first/recordStamps";
import { sendRestoredRecords } from "../../../local-first/restoredRecords";
import type { FinanceChanges, FinanceRecord } from "../../records/financeRecord";
import { listDebtFinances } from "../operations/paymentFinances";
import { keepDebts } from "./keptDebts";
import { copyDebts } from "./recoverDebts";
import { forgetUnkeptMoney } from "./unkeptMoney";

type Author = Pick<OutboxOperationInput, "profileId" | "userId">;

/** What the surrounding application provides. */
interface DebtMoneyShell {
  /**
   * Returns who is working where right now. If another account is open when the change is saved, it isn't shown there.
   */
  beginLocalChange(): {
    author: Author;
    show(collection: "finances", ...records: FinanceRecord[]): void;
  };
  /** The account that owns the store. */
  getOwnerUid(): string;
  listFinances(): readonly FinanceRecord[];
  /** Removes the deleted records from the pages, and has the cloud delete them. */
  onDeletionsKept(deletions: readonly PendingDeletion[]): void;
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

export function createDebtMoneyActions(shell: DebtMoneyShell) {
  /**
   * Saves what changed payments do to the finances, in one transaction with the debts as the device's list has them
   * now. Rejects when the device couldn't keep it.
   */
  async function keepDebtMoney(storeId: string, debtIds: readonly string[], money: FinanceChanges): Promise<void> {
    const { author, show } = shell.beginLocalChange();
    show("finances", ...(await sendRestoredMoney(storeId, debtIds, money, author)));
    const debts = copyDebts(storeId, debtIds);
    const saved = money.saved.map((given) => {
      const clientMutationId = createClientMutationId("finance");
      const times = { createdAt: given.createdAt || given.date, updatedAt: new Date().toISOString() };
      // With `localOnly` still set, other devices would take the record for one of their own and never read it again.
      const shared = { ...given, ...times, storeId, ...(given.localOnly === true && { localOnly: false }) };
      const waiting = markWaiting(shared, "upsert", clientMutationId);
      const finance = prepareRecord<FinanceRecord>("finances", storeId, waiting);
      const change = { storeId, entityType: "finance", operationType: "upsert", entityId: given.id } as const;
      return { finance, change: { ...change, ...author, clientMutationId } };
    });
    const deletions = money.removed.map((finance): PendingDeletion => {
      const place = { ownerUid: shell.getOwnerUid(), storeId, collectionName: "finances", id: finance.id } as const;
      return { ...place, itemData: finance, dueAt: Date.now() };
    });
    await writeLocalDb(["settings", "finances", "outbox"], async (transaction) => {
      await keepDebts(transaction, debts);
      for (const { finance, change } of saved) {
        const held = await transaction.get<FinanceRecord>("finances", finance.id);
        await transaction.put("finances", finance);
        await transaction.put("outbox", createOutboxOperation({ ...change, payload: describeChange(finance, held) }));
      }
      for (const deletion of deletions) {
        await keepDeletion(transaction, deletion);
        await transaction.delete("finances", deletion.id);
      }
    });
    forgetUnkeptMoney(storeId, money.saved);
    if (saved.length) announceOutboxChange();
    show("finances", ...saved.map(({ finance }) => finance));
    if (deletions.length) shell.onDeletionsKept(deletions);
    shell.sendNow();
  }

  /** What was paid of these debts before, and only a backup has brought back, counts on all devices from now on. */
  async function sendRestoredMoney(
    storeId: string,
    debtIds: readonly string[],
    { saved, removed }: FinanceChanges,
    author: Author,
  ): Promise<FinanceRecord[]> {
    const changedIds = [...saved, ...removed].map(({ id }) => id);
    const restored = debtIds
      .flatMap((id) => listDebtFinances(shell.listFinances(), id))
      .filter((finance) => isMissingInCloud(finance) && !changedIds.includes(finance.id))
      .map((record) => ({ collection: "finances", record }) as const);
    const returning = await sendRestoredRecords(restored, storeId, author);
    return returning.map(({ record }) => record as FinanceRecord);
  }

  /**
   * Older versions kept these finance records only on the device that made them. Shares them with the others, except
   * those of closed years, whose records were deleted everywhere else. What a backup restored stays on this device.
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

/** Somebody may have deleted the money meanwhile, together with its payment: a correction doesn't bring it back. */
function describeChange(finance: FinanceRecord, held: FinanceRecord | undefined): Record<string, unknown> {
  if (!held) return { finance };
  const staysDeleted = held.localOnly !== true && !isMissingInCloud(held);
  return { finance: { ...pickChangedFields(finance, held), id: finance.id }, staysDeleted };
}
