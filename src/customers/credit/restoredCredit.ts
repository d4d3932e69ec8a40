import type { StoreRow } from "../../core/rules/storeRow";
import { writeLocalDb } from "../../local-first/localTransaction";
import { announceOutboxChange, createClientMutationId, createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { isMissingInCloud, markReturning } from "../../local-first/recordStamps";

interface RestoredCredit {
  layaway: StoreRow;
  relatedOrder: StoreRow | null;
}

/**
 * Called before a credit is changed. If it was restored from a backup or from the device's history, it is first sent to
 * the cloud unchanged, with its order. That moves no stock, since the goods left the shop long ago.
 */
export async function sendRestoredCredit(
  { layaway, relatedOrder }: RestoredCredit,
  storeId: string,
  author: Pick<OutboxOperationInput, "profileId" | "userId">,
): Promise<void> {
  if (!isMissingInCloud(layaway)) return;
  const clientMutationId = createClientMutationId("restored-credit");
  await writeLocalDb(["layaways", "orders", "outbox"], async (transaction) => {
    const findReturning = async (storeName: "layaways" | "orders", known: StoreRow | null) => {
      const stored = known && ((await transaction.get<StoreRow>(storeName, known.id)) ?? known);
      if (!stored || !isMissingInCloud(stored)) return null;
      const returning = prepareRecord(storeName, storeId, markReturning(stored, "create", clientMutationId));
      await transaction.put(storeName, returning);
      return returning;
    };
    const returning = await findReturning("layaways", layaway);
    // Another window has sent it meanwhile.
    if (!returning) return;
    const change = { storeId, entityType: "layaway", operationType: "create", entityId: layaway.id } as const;
    const payload = { isRestored: true, layaway: returning, order: await findReturning("orders", relatedOrder) };
    const idempotencyKey = clientMutationId;
    await transaction.put(
      "outbox",
      createOutboxOperation({ ...change, ...author, clientMutationId, idempotencyKey, payload }),
    );
  });
  announceOutboxChange();
}
