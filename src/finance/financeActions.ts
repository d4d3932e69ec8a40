import { pickChangedFields } from "../core/rules/changedFields";
import { generateShortId } from "../core/rules/codes";
import { firstText } from "../core/rules/text";
import type { LocalWork } from "../local-first/localWork";
import { buildOutboxIdempotencyKey, commitOutboxOperation, createClientMutationId } from "../local-first/outbox";
import type { OutboxOperationInput } from "../local-first/outboxTypes";
import { prepareRecord } from "../local-first/recordCache";
import { markWaiting } from "../local-first/recordStamps";
import type { FinanceRecord } from "./records/financeRecord";

/** What the surrounding application provides. */
interface FinanceShell {
  /**
   * Returns who is working where right now. If another account is open when the change is saved, it isn't shown there.
   */
  beginLocalChange(): {
    storeId: string;
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: "finances", ...records: FinanceRecord[]): void;
  };
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

export function createFinanceActions(shell: FinanceShell) {
  /**
   * Saves a record on the device, in one transaction with the change that the cloud has to learn of. A window that
   * corrects a record says how it had `shown` it, so that others' changes to the rest stay. Rejects when the device
   * couldn't keep it.
   */
  async function persistFinanceLocalFirst(given: Partial<FinanceRecord>, shown?: object): Promise<FinanceRecord> {
    const { author, show, ...open } = shell.beginLocalChange();
    const id = firstText(given.id) || generateShortId();
    const storeId = firstText(given.storeId, open.storeId);
    if (!storeId) throw new Error("finance-local-first-id-required");
    const now = new Date().toISOString();
    const times = { createdAt: given.createdAt || given.date || now, updatedAt: given.updatedAt || now };
    const clientMutationId = createClientMutationId("finance");
    const changes = shown ? pickChangedFields(given, shown) : given;
    const finance: FinanceRecord = markWaiting({ ...changes, id, storeId, ...times }, "upsert", clientMutationId);

    let saved = finance;
    const keep: LocalWork<object> = async (transaction) => {
      const held = (await transaction.get<FinanceRecord>("finances", id)) ?? given;
      saved = prepareRecord<FinanceRecord>("finances", storeId, { ...held, ...finance });
      await transaction.put("finances", saved);
      return { finance };
    };
    const change = { storeId, entityType: "finance", operationType: "upsert", entityId: id } as const;
    const idempotencyKey = buildOutboxIdempotencyKey({ ...change, provider: clientMutationId });
    // Works even before the sign-in has been confirmed: the change waits until the cloud knows who sends it.
    await commitOutboxOperation({ ...change, ...author, clientMutationId, idempotencyKey }, ["finances"], keep);
    show("finances", saved);
    shell.sendNow();
    return saved;
  }

  return { persistFinanceLocalFirst };
}
